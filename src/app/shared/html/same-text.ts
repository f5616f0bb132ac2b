/** Whether what a server sent back is what somebody typed. It may have made HTML of it, with lines of its own. */
export function isSameText(html: string | null | undefined, typed: string): boolean {
  const shown = new DOMParser().parseFromString(html ?? '', 'text/html').body.textContent;
  const letters = (text: string) => text.replace(/\s/g, '');
  return [html ?? '', shown].some((text) => letters(text) === letters(typed));
}
