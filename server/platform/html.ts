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

/** HTML as it reads: with its lines, and with the addresses of its links. */
export const htmlAsText = (html: string): string =>
  html
    .replace(/<a(\s[^<>]*)>([^<]*)<\/a>/gi, (_link, attributes: string, words: string) => {
      const address = /\shref="([^"]+)"/i.exec(attributes)?.[1];
      return !address || words === address ? words : `${words} (${address})`;
    })
    .replace(/<(br|hr|\/p|\/div|\/tr|\/li|\/h\d)\b[^<>]*>\n?/gi, '\n')
    .replace(/<\/t[dh]>/gi, '  ')
    .replace(/<\/?[a-z][^<>]*>/gi, '')
    .replace(/&(#\d{1,5}|[a-z]{2,6});/g, (whole, name: string) =>
      name.startsWith('#')
        ? String.fromCodePoint(Number(name.slice(1)))
        : Object.hasOwn(entities, name)
          ? entities[name]!
          : whole,
    )
    .trim();
