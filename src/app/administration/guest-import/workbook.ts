import { type CellObject, read, SSF, utils, type WorkSheet } from '@e965/xlsx';

import { isOn } from '../../core/stored-values.model';
import type { ImportRow } from './guest-import.model';

export interface ImportSheet {
  name: string;
  columns: string[];
  rows: ImportRow[];
  /** The first cell with a formula that has no stored result, e.g. "E2". */
  unsolved?: string;
}

/** The first bytes of .xlsx and .xls files. The check is needed because the library reads any text as a table. */
const signatures = ['80,75,3,4', '208,207,17,224'];

/** Reads the values of all sheets, without formulas, links or formatting. Undefined if the file isn't a workbook. */
export function readWorkbook(bytes: ArrayBuffer): ImportSheet[] | undefined {
  if (!signatures.includes(new Uint8Array(bytes.slice(0, 4)).join())) return undefined;
  try {
    const book = read(bytes, { dense: true, cellNF: true, sheetStubs: true, cellHTML: false });
    const { WBProps, CalcPr } = (book.Workbook ?? {}) as WorkbookSettings;
    // Some programs can't calculate formulas. They leave the result empty, or write 0 and request a recalculation.
    const isOpen = ({ t: type, f: formula, v: value }: CellObject) =>
      Boolean(formula) && (type === 'z' || (value === 0 && isOn(CalcPr?.fullCalcOnLoad)));
    return book.SheetNames.map((name) => {
      const sheet = book.Sheets[name]!;
      return { name, ...tableOf(sheet, Boolean(WBProps?.date1904)), unsolved: firstCell(sheet, isOpen) };
    });
  } catch {
    return undefined;
  }
}

interface WorkbookSettings {
  WBProps?: { date1904?: boolean };
  CalcPr?: { fullCalcOnLoad?: string };
}

function firstCell(sheet: WorkSheet, test: (cell: CellObject) => boolean): string | undefined {
  for (const [r, line] of (sheet['!data'] ?? []).entries()) {
    const c = (line ?? []).findIndex((cell) => cell && test(cell));
    if (c >= 0) return utils.encode_cell({ r, c });
  }
  return undefined;
}

/** Reads a sheet. The first line that isn't empty contains the column headers. Empty lines are skipped. */
function tableOf(sheet: WorkSheet, date1904: boolean): Omit<ImportSheet, 'name'> {
  const filled = (line: (CellObject | undefined)[]) =>
    line.flatMap((cell, column) => {
      const value = cell && valueOf(cell, date1904);
      return value === undefined || value === '' ? [] : [[column, value] as const];
    });
  const [first = [], ...lines] = (sheet['!data'] ?? [])
    .map((line) => filled(line ?? []))
    .filter(({ length }) => length);

  const heads = new Map<number, string>();
  const headOf = (column: number, text = '') => {
    // Columns whose header is missing or repeated get a name of their own, so that their values aren't lost.
    const own = text && ![...heads.values()].includes(text) ? text : `${text || 'Column'} ${utils.encode_col(column)}`;
    heads.set(column, own);
    return own;
  };
  for (const [column, text] of first) headOf(column, String(text));
  const rows = lines.map((line) =>
    Object.fromEntries(line.map(([column, value]) => [heads.get(column) ?? headOf(column), value])),
  );
  return { columns: [...heads.values()], rows };
}

const formats = SSF as {
  is_date(format: string): boolean;
  format(format: string, value: number, options: { date1904: boolean }): string;
};

function valueOf({ t: type, v: value, w: shown = '', z: format }: CellObject, date1904: boolean) {
  if (type === 'e') return shown;
  if (type === 'z') return undefined;
  if (typeof value !== 'number') return typeof value === 'string' ? value.trim() : (value as boolean | undefined);
  // Dates are converted directly from their number, so that time zones can't change the day.
  if (formats.is_date(String(format ?? '')))
    return formats.format(value < 1 ? 'hh:mm' : 'yyyy-mm-dd', value, { date1904 });
  // Leading zeros, e.g. in zip codes and room numbers, exist only in the cell's format.
  return /^0\d/.test(shown) ? shown : Number(value.toPrecision(15));
}
