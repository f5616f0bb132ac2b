const tagOrBracket = /<!--.*?-->|<\/?([a-z][a-z\d]*)(?:\s+[\w:-]+=(?:"[^"]*"|'[^']*'|[^\s"'>][^\s>]*))*\s*\/?>|</gis;

/**
 * Prepares a text that people type and that is shown as HTML. A "<" that begins no known HTML element is escaped, as in
 * "Ann <ann@example.com>". Otherwise the browser would take it for a tag, and the words would be missing.
 */
export const asMarkup = (text: string | null | undefined): string =>
  (text ?? '').replace(tagOrBracket, (found, name?: string) =>
    found.startsWith('<!') || (name && !(document.createElement(name) instanceof HTMLUnknownElement))
      ? found
      : `&lt;${found.slice(1)}`,
  );

/** The reverse of `asMarkup`: the text as it was typed, for a field or another place that doesn't show HTML. */
export function asTyped(markup: string | null | undefined): string {
  const lines = asMarkup(markup).replace(/<br\s*\/?>\n?|<\/(p|div|li)>/gi, '\n');
  // The parser drops spaces at the very beginning, but keeps them after a start tag.
  return new DOMParser().parseFromString(`<body>${lines}`, 'text/html').body.textContent;
}
