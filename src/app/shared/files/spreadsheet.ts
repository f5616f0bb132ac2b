import { shownDate } from '../dates/shown-date';

/** A date is a day, at 00:00 UTC. A text is never taken for a number or a formula, whatever it starts with. */
export type Cell = string | number | Date | null | undefined;

const longestSheetName = 31;
const longestText = 32_767;

/** An .xlsx file of one sheet, its columns as wide as their first cells need. Save it with `UploadService.downloadFile`. */
export const spreadsheetOf = (rows: Cell[][], sheetName = 'Sheet1'): Promise<Blob> => workbookOf([[sheetName, rows]]);

/** The same with several sheets. */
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
    // Spreadsheet programs keep "History" for themselves.
    utils.book_append_sheet(book, sheet, /^(history)?$/i.test(name) ? 'Sheet1' : name);
  }
  const bytes = writeXLSX(book, { type: 'array', compression: true }) as ArrayBuffer;
  return new Blob([bytes], { type: 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet' });
}

/** With the mark at its start by which spreadsheet programs know UTF-8. */
export function csvOf(rows: Cell[][]): Blob {
  const lines = rows.map((row) => `${row.map(csvCell).join(',')}\r\n`);
  return new Blob(['\ufeff', lines.join('')], { type: 'text/csv;charset=utf-8' });
}

/** A spreadsheet program would run what starts like a formula; behind an apostrophe it is text. */
export const neverFormula = (text: string): string => (/^\s*[=+\-@]|^[\t\r]/.test(text) ? `'${text}` : text);

const textOf = (cell: Cell): string => (cell instanceof Date ? shownDate(cell, 'day', 'utc') : String(cell ?? ''));

function csvCell(cell: Cell): string {
  if (typeof cell !== 'string') return textOf(cell);
  const text = neverFormula(cell);
  return /[",;\t\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text;
}
