import type { Cell } from '../../shared/files/spreadsheet';
import { ListView } from '../../shared/lists/list-view';
import { shownMoney } from '../../shared/money/money.model';
import type { TableOptions } from '../report-card.model';
import type { ReportRow } from '../report.model';

export interface TableColumn {
  label: string;
  isFigure: boolean;
  /** The longest text of the column, for its width. */
  longest: string;
  text(row: ReportRow): string;
}

/** The number of rows that are examined for the type and the width of a column. */
const sampleSize = 500;

/** The rows of a report, in the order that the user has chosen. */
export class TableRows {
  readonly columns: TableColumn[];
  readonly list: ListView<ReportRow>;
  /** The row with the totals. It is always the last one. */
  readonly totals: ReportRow | undefined;

  constructor(labels: string[], rows: ReportRow[], { moneyColumns = [], totals }: TableOptions = {}) {
    this.totals = totals;
    const sample = rows.slice(0, sampleSize);
    this.columns = labels.map((label) => {
      const text = (row: ReportRow) =>
        moneyColumns.includes(label) ? shownMoney(cellOf(row[label])) : String(cellOf(row[label]));
      const filled = sample.map((row) => cellOf(row[label])).filter((cell) => cell !== '');
      const texts = [...sample, totals ?? []].flat().map(text);
      return {
        label,
        text,
        isFigure: filled.length > 0 && filled.every((cell) => typeof cell === 'number'),
        longest: texts.reduce((longest, cell) => (cell.length > longest.length ? cell : longest), ''),
      };
    });
    const sortValues = Object.fromEntries(labels.map((label) => [label, (row: ReportRow) => sortValue(row[label])]));
    this.list = new ListView(() => rows, { sortValues });
  }

  /** The heading and all rows for spreadsheets. Numbers and dates are real values, not texts. */
  cells(): Cell[][] {
    return this.#lines<Cell>((row, { label }) => dayOf(row[label]) ?? cellOf(row[label]));
  }

  texts(): string[][] {
    return this.#lines((row, column) => column.text(row));
  }

  #lines<T>(cell: (row: ReportRow, column: TableColumn) => T): (T | string)[][] {
    const rows = [...this.list.rows(), this.totals ?? []].flat();
    const body = rows.map((row) => this.columns.map((column) => cell(row, column)));
    return [this.columns.map(({ label }) => label), ...body];
  }
}

function cellOf(value: unknown): string | number {
  if (typeof value === 'number' || typeof value === 'string') return value;
  return value === null || value === undefined ? '' : JSON.stringify(value);
}

/** Reads a date that a report contains as text, such as "01/05/2031". */
function dayOf(value: unknown): Date | undefined {
  const day = typeof value === 'string' && /^(\d\d)\/(\d\d)\/(\d{4})$/.exec(value);
  return day ? new Date(Date.UTC(Number(day[3]), Number(day[1]) - 1, Number(day[2]))) : undefined;
}

const sortValue = (value: unknown): unknown => dayOf(value)?.getTime() ?? value;
