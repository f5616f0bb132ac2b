/** Text that stands in HTML as what it is. */
export const escapeHtml = (text: string): string =>
  text.replace(/[&<>"']/g, (character) => `&#${character.charCodeAt(0)};`);

/** The same, with its line breaks. */
export const textAsHtml = (text: string): string => escapeHtml(text).replace(/\r?\n/g, '<br>');

/**
 * Without event handlers. No page of ours would run them, but the browser reports each one to its console, where a real
 * breach of the content policy has to be seen.
 */
export const withoutHandlers = (html: string): string =>
  html.replace(/<[a-z](?:"[^"]*"|'[^']*'|[^"'<>])*>/gi, (tag) =>
    tag.replace(
      /("[^"]*"|'[^']*')|(?<![\w-])on[a-z]+\s*=\s*(?:"[^"]*"|'[^']*'|[^\s"'>]*)/gi,
      (_found, value: string | undefined) => value ?? '',
    ),
  );

const entities: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'", nbsp: ' ' };

/** Text that stood in HTML, as it reads. */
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

/** HTML as it reads: with its lines, what its pictures are called, and the addresses of its links. */
export const htmlAsText = (html: string): string =>
  withoutEntities(
    html
      .replace(/<(style|script|title)\b[^<>]*>[^<]*/gi, '')
      .replace(/<(br|hr|\/p|\/div|\/tr|\/li|\/h\d)\b[^<>]*>\n?/gi, '\n')
      .replace(/<\/t[dh]>/gi, '  ')
      .replace(/<img\b[^<>]*>/gi, (picture) => attributeOf(picture, 'alt') ?? '')
      // Whatever a link holds is text by now.
      .replace(/<(?!\/?a\b)(\/?[a-z]|![a-z[-])[^<>]*>/gi, '')
      .replace(/(<a\s[^<>]*>)([^<]*)<\/a>/gi, (_link, tag: string, words: string) => {
        const address = attributeOf(tag, 'href')?.replace(/^(mailto|tel):/i, '');
        const shown = words.trimEnd();
        if (!address || shown.trim() === address) return words;
        return (shown.trim() ? `${shown} (${address})` : address) + words.slice(shown.length);
      })
      .replace(/<\/?a\b[^<>]*>/gi, ''),
  ).trim();
