const lineEnd = '\uE000';

/** The visible text of an HTML page as lines. The given document is changed. */
export function linesOf({ body }: Document): string[] {
  for (const unseen of body.querySelectorAll('style, script, title')) unseen.remove();
  for (const cell of body.querySelectorAll('td, th')) cell.append(' ');
  for (const line of body.querySelectorAll('br, p, div, tr, li, h1, h2, h3, h4')) line.after(lineEnd);
  return body.textContent.split(lineEnd).map((line) => line.replace(/\s+/g, ' ').trim());
}

/** HTML as plain text. The address of each link is added in brackets. */
export function htmlAsText(html: string): string {
  const page = new DOMParser().parseFromString(html, 'text/html');
  for (const link of page.querySelectorAll('a')) {
    const address = link.getAttribute('href')?.replace(/^(mailto|tel):/, '');
    if (address && address !== link.textContent.trim()) link.append(` (${address})`);
  }
  return linesOf(page)
    .join('\n')
    .replace(/\n{3,}/g, '\n\n')
    .trim();
}

/** Turns the `<body>` of a mail into a `<div>`, so that its styles are kept when the mail becomes a part of a page. */
export const bodyAsPart = (html: string): string => html.replace(/<(\/?)body\b/gi, '<$1div');
