/**
 * Whether the server's text is the one that the user has typed. The server may have turned it into HTML or changed its lines.
 */
export function isSameText(html: string | null | undefined, typed: string): boolean {
  const shown = new DOMParser().parseFromString(html ?? '', 'text/html').body.textContent;
  const letters = (text: string) => text.replace(/\s/g, '');
  return [html ?? '', shown].some((text) => letters(text) === letters(typed));
}
