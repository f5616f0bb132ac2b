import isDrawable from './is-drawable.ts';

/** Other styles are removed: the converter would pass them to the PDF library as options, even "image" and "font". */
const knownStyle =
  /^(color|background-color|font-(size|weight|style)|text-(align|decoration|indent)|line-height|white-space|list-style-type|width|height|margin(-(top|right|bottom|left))?|border(-(top|right|bottom|left))?(-(color|width))?)$/;

const knownAttributes = new Set('style href src width height colspan rowspan border start type color'.split(' '));

/** Block elements that the converter treats as inline text. They become `<div>`. */
const otherBlocks =
  'address, article, aside, blockquote, caption, center, dd, dl, dt, fieldset, figcaption, figure, footer, form, header, hr, main, nav, pre, section';

const block = /^(BODY|DIV|P|H[1-6]|TABLE|TD|TH|UL|OL|LI)$/;

/** In points, for text of the normal size. */
const [letterWidth, cellPadding] = [6.5, 8.5];

/** Cleans a document so that the PDF library draws all its text, doesn't throw, and loads nothing from elsewhere. */
export function prepare(document: Document, width: number): void {
  const each = <E extends Element = HTMLElement>(selector: string, change: (element: E) => void) =>
    document.body.querySelectorAll<E>(selector).forEach(change);

  applyStyleSheets(document);
  each('script, style, template, title, iframe, object, embed, video, audio, [hidden], svg image', (e) => e.remove());
  each<HTMLInputElement>('input, select, textarea', (field) => field.replaceWith(shownValue(field)));
  each(
    'img',
    (picture) =>
      isDrawable(picture.getAttribute('src') ?? '') || picture.replaceWith(picture.getAttribute('alt') ?? ''),
  );
  each('a[href]', (link) => /^(https?|mailto|tel):/i.test(link.getAttribute('href')!) || link.removeAttribute('href'));
  each('caption', (caption) => caption.parentElement!.before(caption));
  each('tr:not(:has(td, th))', (row) => row.remove());
  each('table:not(:has(tr)), ul:not(:has(li)), ol:not(:has(li))', (empty) => empty.replaceWith(empty.textContent));
  each('*', (element) => element.style?.display === 'none' && element.remove());
  each(otherBlocks, (element) => {
    const wrapper = document.createElement('div');
    if (element.localName === 'center') wrapper.setAttribute('align', 'center');
    element.replaceWith(wrapper);
    wrapper.append(element);
  });
  for (const element of [document.body, ...document.body.querySelectorAll<HTMLElement>('*')]) {
    keepKnownAttributes(element);
    if (!element.closest('pre')) dropBlanksAroundBlocks(element);
  }
  each<HTMLTableElement>('table', (table) => breakLongWords(table, width));
}

/**
 * If the longest words of a table's columns don't fit beside each other, allows breaks within them. Nine or more underscores
 * are a line to write on. It is made shorter instead, but not below five. Shorter ones belong to a date or an address, and
 * stay.
 */
function breakLongWords(table: HTMLTableElement, width: number): void {
  const longest: number[] = [];
  for (const { cells } of table.rows)
    [...cells].forEach((cell, column) => {
      const letters = textsIn(cell).flatMap(({ data }) => data.split(/[\s-]/).map((word) => word.length));
      longest[column] = Math.max(longest[column] ?? 0, ...letters);
    });
  const room = (width - longest.length * cellPadding) / letterWidth;
  let most = Math.floor(room);
  while (most > 1 && longest.reduce((sum, letters) => sum + Math.min(letters, most), 0) > room) most -= 1;
  const fitted = (word: string) => {
    const textContent = word.replace(/_{9,}/, (line) => line.slice(0, Math.max(5, line.length - word.length + most)));
    if (textContent.length <= most) return textContent;
    const breakable = table.ownerDocument.createElement('span');
    return Object.assign(breakable, { textContent, style: 'word-break:break-all' });
  };
  const tooLong = new RegExp(`([^\\s-]{${most + 1},})`);
  for (const text of textsIn(table))
    text.replaceWith(...text.data.split(tooLong).map((part, index) => (index % 2 ? fitted(part) : part)));
}

const textsIn = (node: Node): Text[] =>
  node.nodeType === node.TEXT_NODE ? [node as Text] : [...node.childNodes].flatMap(textsIn);

function applyStyleSheets(document: Document): void {
  const rules = [...document.styleSheets].flatMap((sheet) => [...sheet.cssRules]) as CSSStyleRule[];
  // Goes from the last rule to the first, and puts each before the existing styles. So a later rule wins over an earlier one,
  // and an element's own style wins over all rules.
  for (const { selectorText, style } of rules.reverse()) {
    for (const element of matching(document, selectorText)) {
      element.setAttribute('style', `${style.cssText};${element.getAttribute('style') ?? ''}`);
    }
  }
}

function matching(document: Document, selector: string | undefined): Iterable<Element> {
  try {
    return selector ? document.querySelectorAll(selector) : [];
  } catch {
    // Like a browser, it skips a rule with an unknown selector.
    return [];
  }
}

function shownValue(field: HTMLInputElement): string {
  if (field.localName === 'select') return (field as unknown as HTMLSelectElement).selectedOptions[0]?.text ?? '';
  if (field.type === 'checkbox') return field.checked ? '☑' : '☐';
  if (field.type === 'radio') return field.checked ? '◉' : '○';
  return ['hidden', 'password', 'submit', 'button', 'reset'].includes(field.type) ? '' : field.value;
}

function keepKnownAttributes(element: HTMLElement): void {
  const drawing = Boolean(element.closest('svg'));
  const style = element.getAttribute('style') ?? '';
  const align = element.localName === 'table' ? null : element.getAttribute('align');
  for (const name of element.getAttributeNames()) {
    if (drawing ? name.startsWith('data-') : !knownAttributes.has(name)) element.removeAttribute(name);
  }
  if (drawing) return;
  const known = style.split(';').filter((entry) => knownStyle.test(entry.split(':')[0]!.trim().toLowerCase()));
  if (align && /^\w+$/.test(align)) known.unshift(`text-align:${align}`);
  // Without "border:0", the converter would also draw the sides for which no border is set.
  const framed = element.closest('table')?.hasAttribute('border');
  if (!framed && known.some((entry) => /^\s*border-(top|right|bottom|left)/i.test(entry))) known.unshift('border:0');
  element.setAttribute('style', known.join(';'));
  const pageBreak = /break-(before|after)\s*:\s*(always|page)/i.exec(style)?.[1];
  if (pageBreak) element.setAttribute('data-page-break', pageBreak.toLowerCase());
}

/** Removes the whitespace of the HTML source, which would become empty lines in the PDF. */
function dropBlanksAroundBlocks(parent: Element): void {
  const isEdge = (sibling: Node | null) => block.test((sibling ?? parent).nodeName);
  for (const node of [...parent.childNodes]) {
    if (node.nodeType !== node.TEXT_NODE) continue;
    let text = node.textContent!.replace(/[ \t\r\n]+/g, ' ');
    if (/white-space\s*:\s*(pre|break)/i.test(parent.getAttribute('style') ?? '')) continue;
    if (isEdge(node.previousSibling)) text = text.replace(/^ /, '');
    if (isEdge(node.nextSibling)) text = text.replace(/ $/, '');
    node.textContent = text;
  }
}
