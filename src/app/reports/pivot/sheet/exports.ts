/*
 * Turns a sheet into a file or sends it to the printer. Both ways check the size first, because
 * the cells are calculated while they are written. The writers get their content from `linesOf`,
 * which puts the head rows before the lines and converts each cell to a text or a value. The HTML
 * file and the printed page share `tableOf` and `pageOf`, while the picture is drawn on a canvas.
 */
import { csvOf, spreadsheetOf } from '../../../shared/files/spreadsheet';
import type { Sheet, SheetCell } from './sheet';

export type ExportType = 'html' | 'csv' | 'excel' | 'image' | 'pdf';

/**
 * How one type of file is named, limited and written. The record of formats needs an entry for
 * each `ExportType`.
 */
interface Format {
  ending: string;
  /** The maximum size of an export, so that the browser can create it in a few seconds and the file format allows it. */
  most: { cells: number; lines: number; columns: number };
  /**
   * Expects a sheet within `most`. The writers don't check the size themselves.
   */
  write(sheet: Sheet, name: string): Blob | Promise<Blob>;
}

const formats: Record<ExportType, Format> = {
  html: {
    ending: 'html',
    most: { cells: 500_000, lines: Infinity, columns: 1000 },
    write: (sheet, name) => new Blob([pageOf(name, [tableOf(sheet, upTo(sheet.columnCount))])], { type: 'text/html' }),
  },
  csv: {
    ending: 'csv',
    most: { cells: 3_000_000, lines: Infinity, columns: Infinity },
    write: (sheet) => csvOf(valuesOf(sheet)),
  },
  excel: {
    ending: 'xlsx',
    most: { cells: 1_500_000, lines: 1_000_000, columns: 16_384 },
    write: (sheet, name) => spreadsheetOf(valuesOf(sheet), name),
  },
  image: { ending: 'png', most: { cells: 10_000, lines: 500, columns: 50 }, write: pictureOf },
  pdf: {
    ending: 'pdf',
    most: { cells: 50_000, lines: Infinity, columns: 200 },
    async write(sheet) {
      // Imported on demand, so that the PDF code is loaded when the first PDF is made.
      const { tablePdf } = await import('../../result/pdf');
      const isFigure = upTo(sheet.columnCount).map((column) => sheet.holdsFigures(column));
      return tablePdf(linesOf(sheet, indented), { isFigure, headRows: sheet.headCount });
    },
  },
};

/**
 * Exports a report as it is shown, with all its lines. It throws an error with a text for the user if the report is too large.
 */
export async function exported(
  sheet: Sheet,
  type: ExportType,
  name: string,
): Promise<{ file: Blob; fileName: string }> {
  const format = formats[type];
  // As the function is async, a refusal reaches the caller as a rejected promise. In `print` it is
  // thrown directly.
  refuseBeyond(sheet, format.most);
  return { file: await format.write(sheet, name), fileName: `${name}.${format.ending}` };
}

export function print(sheet: Sheet, name: string): void {
  refuseBeyond(sheet, formats.pdf.most);
  // Removes the frame of an earlier print, which is still there if its `afterprint` event hasn't
  // come.
  document.querySelector('iframe.printed-report')?.remove();
  const frame = Object.assign(document.createElement('iframe'), {
    className: 'printed-report',
    srcdoc: printedPage(sheet, name),
  });
  // The frame is invisible, but must not have `display: none`. Browsers would then print an empty page.
  frame.style.cssText = 'position: fixed; width: 0; height: 0; border: 0; visibility: hidden';
  // Set before the frame is appended, since appending starts the loading. Printing must wait until
  // the page in `srcdoc` is there.
  frame.onload = () => {
    // The timeout lets the event finish before its own frame is removed.
    frame.contentWindow!.onafterprint = () => setTimeout(() => frame.remove());
    frame.contentWindow!.print();
  };
  document.body.append(frame);
}

/**
 * All three limits must hold. 600 lines of 1000 columns are refused as HTML, because 600,000 cells
 * exceed 500,000. The head rows aren't counted.
 */
function refuseBeyond({ lineCount, columnCount }: Sheet, { cells, lines, columns }: Format['most']): void {
  if (lineCount * columnCount <= cells && lineCount <= lines && columnCount <= columns) return;
  const size = `${lineCount.toLocaleString('en')} lines of ${columnCount.toLocaleString('en')} columns`;
  throw new Error(`${size} are too many for this format. Filter or fold the report first.`);
}

/**
 * The numbers from 0 up to, but without, `count`: 3 gives 0, 1, 2.
 */
const upTo = (count: number): number[] => [...Array(count).keys()];

/**
 * Callers rely on the order: a row below `headCount` is a head row, and the others are lines
 * shifted by `headCount`. With a choice of columns, a position in the result is no longer the
 * column number of the sheet.
 */
function linesOf<T>(sheet: Sheet, turn: (cell: SheetCell) => T, columns = upTo(sheet.columnCount)): T[][] {
  return [
    ...upTo(sheet.headCount).map((row) => columns.map((column) => turn(sheet.head(row, column)))),
    ...upTo(sheet.lineCount).map((line) => columns.map((column) => turn(sheet.cell(line, column)))),
  ];
}

/**
 * Three no-break spaces for each level, because HTML would collapse ordinary ones.
 */
const indented = ({ text, indent = 0 }: SheetCell): string => '\u00a0\u00a0\u00a0'.repeat(indent) + text;
/**
 * Keeps numbers and dates as values, including 0. A cell without a value falls back to its text,
 * and an empty text becomes null.
 */
const valuesOf = (sheet: Sheet) => linesOf(sheet, (cell) => cell.value ?? (indented(cell) || null));
const isStrong = (sheet: Sheet, row: number): boolean =>
  row < sheet.headCount || sheet.isTotalLine(row - sheet.headCount);
/**
 * Replaces each mark by its character code, so "<" becomes "&#60;". A single pass doesn't escape
 * the inserted "&" again.
 */
const escaped = (text: string): string => text.replace(/[&<>"']/g, (mark) => `&#${mark.charCodeAt(0)};`);

const pageStyle = `body { font: 13px system-ui, sans-serif } table { border-collapse: collapse }
th, td { padding: 4px 10px; border: 1px solid #d7dbda; text-align: left }
thead, .total { background: #f1f4f3; font-weight: 600 } .figure { text-align: right }
table + table { margin-top: 2em } tr { break-inside: avoid }`;

/** How many columns fit on a page, besides the first one. Browsers cut off the rest. */
const paperColumns = { upright: 6, sideways: 14 };

/**
 * The report as a page for printing. A wide report is printed in landscape format, and split into several tables that repeat
 * the first column.
 */
export function printedPage(sheet: Sheet, name: string): string {
  const others = upTo(sheet.columnCount).slice(1);
  // 30 columns besides the first need 3 tables. They are then spread evenly, 10 in each, instead
  // of 14, 14 and 2. A sheet with nothing but the first column still gets one table.
  const tableCount = Math.ceil(others.length / paperColumns.sideways) || 1;
  const width = Math.ceil(others.length / tableCount);
  const tables = upTo(tableCount).map((at) => tableOf(sheet, [0, ...others.slice(at * width, (at + 1) * width)]));
  return pageOf(name, tables, others.length > paperColumns.upright ? '@page { size: landscape }' : '');
}

/**
 * Escapes the name itself, but inserts `tables` and `style` unchanged. Texts in the tables must
 * already be escaped, as `tableOf` does.
 */
function pageOf(name: string, tables: string[], style = ''): string {
  return `<!doctype html>
<html lang="en"><head><meta charset="utf-8"><title>${escaped(name)}</title><style>${pageStyle}${style}</style></head>
<body><h1>${escaped(name)}</h1>${tables.join('')}</body></html>`;
}

function tableOf(sheet: Sheet, columns: number[]): string {
  const rows = linesOf(sheet, indented, columns).map((texts, row) => {
    const tag = row < sheet.headCount ? 'th' : 'td';
    // `at` is a position in this table, so `columns` is needed to get back to the column of the
    // sheet.
    const cells = texts.map(
      (text, at) => `<${tag}${sheet.holdsFigures(columns[at]!) ? ' class="figure"' : ''}>${escaped(text)}</${tag}>`,
    );
    return `<tr${isStrong(sheet, row) ? ' class="total"' : ''}>${cells.join('')}</tr>\n`;
  });
  // Also removes the head rows from `rows`, so that just the lines remain for the body.
  const head = rows.splice(0, sheet.headCount);
  return `<table><thead>${head.join('')}</thead><tbody>${rows.join('')}</tbody></table>`;
}

function pictureOf(sheet: Sheet): Promise<Blob> {
  // All in pixels: the height of a line, the space on each side of a text, and the maximum width
  // of a column.
  const [height, padding, widest] = [28, 10, 320];
  const lines = linesOf(sheet, indented);
  const canvas = document.createElement('canvas');
  const pen = canvas.getContext('2d')!;
  const font = (isBold: boolean) => `${isBold ? 600 : 400} 14px ${getComputedStyle(document.body).fontFamily}`;
  // Measures all texts in the bold font, so that a column is also wide enough for its head and its
  // totals.
  pen.font = font(true);
  const widths = upTo(sheet.columnCount).map((column) =>
    Math.min(widest, 2 * padding + Math.ceil(Math.max(...lines.map((texts) => pen.measureText(texts[column]!).width)))),
  );
  // The extra pixel leaves room for the last border. Setting the size resets the canvas context,
  // so font, alignment and colours must be set after it.
  canvas.width = widths.reduce((all, width) => all + width, 1);
  canvas.height = lines.length * height + 1;
  pen.textBaseline = 'middle';
  pen.strokeStyle = '#d7dbda';
  for (const [row, texts] of lines.entries()) {
    const top = row * height;
    pen.font = font(isStrong(sheet, row));
    pen.fillStyle = isStrong(sheet, row) ? '#f1f4f3' : '#fff';
    pen.fillRect(0, top, canvas.width, height + 1);
    pen.fillStyle = '#181c1c';
    let left = 0;
    for (const [column, width] of widths.entries()) {
      const isFigure = sheet.holdsFigures(column);
      pen.textAlign = isFigure ? 'right' : 'left';
      // The last argument limits the width: a text too long for a column of 320 pixels is squeezed
      // instead of running into the next one.
      pen.fillText(
        texts[column]!,
        left + (isFigure ? width - padding : padding),
        top + height / 2,
        width - 2 * padding,
      );
      // The offset of half a pixel places the line of one pixel exactly on the pixel grid, so it
      // isn't blurred.
      pen.strokeRect(left + 0.5, top + 0.5, width, height);
      left += width;
    }
  }
  // `toBlob` reports failure by passing null, which is turned into a rejection here.
  return new Promise((resolve, reject) =>
    canvas.toBlob((picture) => (picture ? resolve(picture) : reject(new Error("The image couldn't be made")))),
  );
}
