export const escapeHtml = (text: string): string =>
  text.replace(/[&<>"']/g, (character) => `&#${character.charCodeAt(0)};`);

/** Escapes text for use in HTML and keeps its line breaks. */
export const textAsHtml = (text: string): string => escapeHtml(text).replace(/\r?\n/g, '<br>');

/**
 * Removes event handlers (`onclick="…"`). The content security policy blocks them anyway, but the browser reports each one in
 * its console, and real violations would be overlooked among these.
 */
export const withoutHandlers = (html: string): string =>
  html.replace(/<[a-z](?:"[^"]*"|'[^']*'|[^"'<>])*>/gi, (tag) =>
    tag.replace(
      /("[^"]*"|'[^']*')|(?<![\w-])on[a-z]+\s*=\s*(?:"[^"]*"|'[^']*'|[^\s"'>]*)/gi,
      (_found, value: string | undefined) => value ?? '',
    ),
  );

const entities: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'", nbsp: ' ' };

/** Decodes HTML entities. */
export const withoutEntities = (html: string): string =>
  html.replace(/&(#\d{1,5}|[a-z]{2,6});/g, (whole, name: string) =>
    name.startsWith('#')
      ? String.fromCodePoint(Number(name.slice(1)))
      : Object.hasOwn(entities, name)
        ? entities[name]!
        : whole,
  );

const attributeOf = (tag: string, name: string): string | undefined =>
  new RegExp(`\\s${name}\\s*=\\s*(?:"([^"]*)"|'([^']*)'|([^\\s"'<>]+))`, 'i').exec(tag)?.slice(1).find(Boolean);

/** HTML as plain text. Lines are kept; pictures become their alternative text, and links show their address. */
export const htmlAsText = (html: string): string =>
  withoutEntities(
    html
      .replace(/<(style|script|title)\b[^<>]*>[^<]*/gi, '')
      .replace(/<(br|hr|\/p|\/div|\/tr|\/li|\/h\d)\b[^<>]*>\n?/gi, '\n')
      .replace(/<\/t[dh]>/gi, '  ')
      .replace(/<img\b[^<>]*>/gi, (picture) => attributeOf(picture, 'alt') ?? '')
      // All tags but links are removed here, so that the next step finds plain text inside each link.
      .replace(/<(?!\/?a\b)(\/?[a-z]|![a-z[-])[^<>]*>/gi, '')
      .replace(/(<a\s[^<>]*>)([^<]*)<\/a>/gi, (_link, tag: string, words: string) => {
        const address = attributeOf(tag, 'href')?.replace(/^(mailto|tel):/i, '');
        const shown = words.trimEnd();
        if (!address || shown.trim() === address) return words;
        return (shown.trim() ? `${shown} (${address})` : address) + words.slice(shown.length);
      })
      .replace(/<\/?a\b[^<>]*>/gi, ''),
  ).trim();
