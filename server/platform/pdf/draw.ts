import { createRequire } from 'node:module';
import htmlToPdfmake from 'html-to-pdfmake';

import { prepare } from './prepare.ts';

interface Paper {
  title?: string;
  size?: 'LETTER' | 'A4';
  landscape?: boolean;
}

// These two packages have no type declarations.
const require = createRequire(import.meta.url);
const { JSDOM } = require('jsdom') as { JSDOM: new (html: string) => { window: Window } };
const pdfmake = require('pdfmake') as {
  setFonts(fonts: object): void;
  setLocalAccessPolicy(allows: (path: string) => boolean): void;
  setUrlAccessPolicy(allows: (address: string) => boolean): void;
  createPdf(definition: object): { getBuffer(): Promise<Buffer> };
};

const fontFile = (cut: string) => require.resolve(`dejavu-fonts-ttf/ttf/DejaVuSans${cut}.ttf`);
const font = {
  normal: fontFile(''),
  bold: fontFile('-Bold'),
  italics: fontFile('-Oblique'),
  bolditalics: fontFile('-BoldOblique'),
};
pdfmake.setFonts({ DejaVu: font });
pdfmake.setLocalAccessPolicy((path) => Object.values(font).includes(path));
pdfmake.setUrlAccessPolicy(() => false);

/** Paper sizes in points. All lengths in this file are in points. */
const sizes = { LETTER: [612, 792], A4: [595, 842] } as const;
const margin = 50;
const heading = (fontSize: number) => ({ fontSize, marginTop: 10, marginBottom: 6 });

export default async function draw(html: string, { title, size = 'LETTER', landscape }: Paper = {}): Promise<Buffer> {
  const [short, long] = sizes[size];
  const [width, height] = landscape ? [long, short] : [short, long];
  const room = { width: width - 2 * margin, height: height - 2 * margin };
  const { window } = new JSDOM(html);
  prepare(window.document, room.width);
  const content = htmlToPdfmake(window.document.body.outerHTML, {
    window,
    tableAutoSize: true,
    collapseMargins: true,
    defaultStyles: {
      ...Object.fromEntries([20, 16, 13, 11, 10, 10].map((points, index) => [`h${index + 1}`, heading(points)])),
      p: { margin: [0, 4, 0, 6] },
    },
    customTag: ({ element, ret }) => finish(ret, element, room),
  });
  window.close();
  return pdfmake
    .createPdf({
      content,
      info: title ? { title } : {},
      pageSize: { width, height },
      pageMargins: margin,
      defaultStyle: { font: 'DejaVu', fontSize: 10, lineHeight: 1.15 },
      footer: (page: number, pages: number) =>
        pages > 1 ? { text: `${page} / ${pages}`, alignment: 'center', fontSize: 8, marginTop: 16 } : '',
    })
    .getBuffer();
}

/** Adds what the converter from HTML doesn't support. */
function finish(node: htmlToPdfmake.Node, element: HTMLElement, room: { width: number; height: number }) {
  const pageBreak = element.getAttribute('data-page-break');
  if (pageBreak) node['pageBreak'] = pageBreak;
  if (element.localName === 'hr') node['canvas'] = [{ ...node['canvas'][0], x2: room.width, lineColor: '#999' }];
  // The library doesn't draw a horizontal rule inside a text, so the content becomes a stack of blocks.
  if (element.firstElementChild?.localName === 'hr' && node['text']) return { stack: node['text'] };
  if (element.localName === 'img') {
    const scale = Math.min(1, room.width / (Number(node['width']) || 1));
    for (const side of ['width', 'height']) node[side] = Number(node[side]) * scale || undefined;
    Object.assign(node, { maxWidth: room.width, maxHeight: room.height });
  }
  if (element.localName === 'table') {
    const table = element as HTMLTableElement;
    // Column widths that were chosen for a screen may be too wide for the paper.
    const widths: (number | string)[] = node['table'].widths;
    if (widths.reduce((sum: number, width) => sum + (Number(width) || 0), 0) > room.width) widths.fill('auto');
    node['table'].headerRows = table.tHead?.rows.length ?? 0;
    // As in a browser, cells have no border unless the table or the cell sets one.
    const defaultBorder = Number(table.getAttribute('border')) > 0;
    const [thin, padding] = [() => 0.5, () => 3];
    node['layout'] = { defaultBorder, hLineWidth: thin, vLineWidth: thin, paddingTop: padding, paddingBottom: padding };
  }
  return node;
}
