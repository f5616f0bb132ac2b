import { shownDate } from '../dates/shown-date.model';

/** A cell's value. A `Date` is a day at 00:00 UTC. A text stays a text, also if it looks like a number or a formula. */
export type Cell = string | number | Date | null | undefined;

const longestSheetName = 31;
const longestText = 32_767;

/** An .xlsx file with one sheet. Save it with `UploadService.downloadFile`. */
export const spreadsheetOf = (rows: Cell[][], sheetName = 'Sheet1'): Promise<Blob> => workbookOf([[sheetName, rows]]);

/** An .xlsx file with several sheets. The first rows decide how wide the columns are. */
export async function workbookOf(sheets: [name: string, rows: Cell[][]][]): Promise<Blob> {
  const { utils, writeXLSX } = await import('@e965/xlsx');
  const book = utils.book_new();
  for (const [sheetName, rows] of sheets) {
    const fitted = rows.map((row) => row.map((cell) => (typeof cell === 'string' ? cell.slice(0, longestText) : cell)));
    const sheet = utils.aoa_to_sheet(fitted, { dense: true, UTC: true, dateNF: 'mm/dd/yyyy' });
    const first = rows.slice(0, 200);
    sheet['!cols'] = rows[0]?.map((_cell, column) => ({
      wch: Math.min(60, 2 + Math.max(...first.map((row) => textOf(row[column]).length))),
    }));
    const name = sheetName
      .replace(/[\\/?*:[\]']/g, ' ')
      .slice(0, longestSheetName)
      .trim();
    // Spreadsheet programs refuse a sheet named "History".
    utils.book_append_sheet(book, sheet, /^(history)?$/i.test(name) ? 'Sheet1' : name);
  }
  const bytes = writeXLSX(book, { type: 'array', compression: true }) as ArrayBuffer;
  return new Blob([bytes], { type: 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet' });
}

/** A CSV file. It starts with a byte order mark, by which spreadsheet programs recognise UTF-8. */
export function csvOf(rows: Cell[][]): Blob {
  const lines = rows.map((row) => `${row.map(csvCell).join(',')}\r\n`);
  return new Blob(['\ufeff', lines.join('')], { type: 'text/csv;charset=utf-8' });
}

/**
 * Prevents formula injection: an apostrophe before a text that looks like a formula makes spreadsheet programs show it as text.
 */
export const neverFormula = (text: string): string => (/^\s*[=+\-@]|^[\t\r]/.test(text) ? `'${text}` : text);

const textOf = (cell: Cell): string => (cell instanceof Date ? shownDate(cell, 'day', 'utc') : String(cell ?? ''));

function csvCell(cell: Cell): string {
  if (typeof cell !== 'string') return textOf(cell);
  const text = neverFormula(cell);
  return /[",;\t\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text;
}
