const tagOrBracket = /<!--.*?-->|<\/?([a-z][a-z\d]*)(?:\s+[\w:-]+=(?:"[^"]*"|'[^']*'|[^\s"'>][^\s>]*))*\s*\/?>|</gis;

/**
 * Text that is shown as HTML, though people type it: a "<" that begins no element of HTML is a sign, as in
 * "Ann <ann@example.com>". Read as a tag, it would swallow the words behind it.
 */
export const asMarkup = (text: string | null | undefined): string =>
  (text ?? '').replace(tagOrBracket, (found, name?: string) =>
    found.startsWith('<!') || (name && !(document.createElement(name) instanceof HTMLUnknownElement))
      ? found
      : `&lt;${found.slice(1)}`,
  );

/** The same text as it was typed, for a field or wherever else it is no HTML. */
export function asTyped(markup: string | null | undefined): string {
  const lines = asMarkup(markup).replace(/<br\s*\/?>\n?|<\/(p|div|li)>/gi, '\n');
  // Behind a start tag, the spaces of the first line are kept.
  return new DOMParser().parseFromString(`<body>${lines}`, 'text/html').body.textContent;
}
