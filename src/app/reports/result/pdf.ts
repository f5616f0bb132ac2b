import { jsPDF } from 'jspdf';
import { autoTable } from 'jspdf-autotable';

import { picturedCells } from './pictured-cells';

/**
 * The margin of a chart's page is in the page's unit; so many pixels of the canvas go on one, for the page and for the picture.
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

/** Columns beyond these go on further pages, which repeat the first. */
const columnsAPage = 12;

/** A4, landscape. The first `headRows` of the lines stand on every page. */
export async function tablePdf(
  lines: string[][],
  { isFigure, headRows = 1 }: { isFigure: boolean[]; headRows?: number },
): Promise<Blob> {
  const pdf = new jsPDF({ format: 'a4', orientation: 'landscape', compress: true });
  // The fonts that every reader brings know Western letters only.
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

/** In base 64. */
async function font(): Promise<string> {
  const reply = await fetch('assets/pdf/DejaVuSans.ttf').catch(() => undefined);
  if (!reply?.ok) throw new Error("The font for the PDF couldn't be loaded");
  return btoa(Array.from(new Uint8Array(await reply.arrayBuffer()), (byte) => String.fromCharCode(byte)).join(''));
}
