import { jsPDF } from 'jspdf';
import { autoTable } from 'jspdf-autotable';

import { picturedCells } from './pictured-cells';

/**
 * The sizes of a chart's PDF page. `unit` is the unit of the page and of the margin. `page` and `picture` are how many pixels
 * of the canvas correspond to one unit, for the size of the page and of the picture.
 */
const chartPages = {
  card: { unit: 'px', page: 1, picture: 1.5 },
  dialog: { unit: 'mm', page: 3.79, picture: 3.79 },
} as const;
const margin = 15;

export function chartPdf(canvas: HTMLCanvasElement, place: keyof typeof chartPages): Blob {
  const { width, height } = canvas;
  const { unit, page, picture } = chartPages[place];
  const format = [width / page + 2 * margin, height / page + 2 * margin];
  return new jsPDF({ unit, format, orientation: width > height ? 'landscape' : 'portrait', compress: true })
    .addImage(canvas.toDataURL('image/png', 1), 'PNG', margin, margin, width / picture, height / picture)
    .output('blob');
}

/** The number of columns on a page. Further columns go on further pages, which repeat the first column. */
const columnsAPage = 12;

/** Creates a PDF of a table, in A4 landscape. The first `headRows` lines are repeated on every page. */
export async function tablePdf(
  lines: string[][],
  { isFigure, headRows = 1 }: { isFigure: boolean[]; headRows?: number },
): Promise<Blob> {
  const pdf = new jsPDF({ format: 'a4', orientation: 'landscape', compress: true });
  // The standard fonts of PDF readers contain only Western letters.
  pdf.addFileToVFS('DejaVuSans.ttf', await font());
  pdf.addFont('DejaVuSans.ttf', 'DejaVu', 'normal');
  pdf.setFont('DejaVu');
  const pictured = picturedCells(pdf);
  autoTable(pdf, {
    head: lines.slice(0, headRows),
    body: lines.slice(headRows),
    styles: { font: 'DejaVu', fontSize: 8, textColor: 30 },
    headStyles: { fontStyle: 'normal', fillColor: '#006a6a', textColor: 255 },
    horizontalPageBreak: isFigure.length > columnsAPage,
    horizontalPageBreakRepeat: 0,
    rowPageBreak: 'avoid',
    didParseCell: (data) => {
      if (isFigure[data.column.index]) data.cell.styles.halign = 'right';
      pictured.parsed(data);
    },
    willDrawCell: pictured.willDraw,
    didDrawCell: pictured.didDraw,
  });
  return pdf.output('blob');
}

/** Loads the font as base64 text. */
async function font(): Promise<string> {
  const reply = await fetch('assets/pdf/DejaVuSans.ttf').catch(() => undefined);
  if (!reply?.ok) throw new Error("The font for the PDF couldn't be loaded");
  return btoa(Array.from(new Uint8Array(await reply.arrayBuffer()), (byte) => String.fromCharCode(byte)).join(''));
}
