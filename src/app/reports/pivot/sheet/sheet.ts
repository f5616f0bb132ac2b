import type { Cell } from '../../../shared/files/spreadsheet';
import type { Direction, Slice } from '../../pivot.model';

export interface SheetCell {
  text: string;
  /** The value for spreadsheets, if it is a number or a date. */
  value?: Cell;
  /** The level of indentation. */
  indent?: number;
  /** Whether this heading has the same text as the one before it. */
  repeats?: boolean;
  /** What the user can change with this cell. `toggled` returns the changed definition. */
  fold?: { isOpen: boolean; toggled(): Slice };
  sort?: { direction: Direction | undefined; toggled(): Slice };
}

/** A report as a table, for the screen and for exports. Each cell is calculated when it is needed. */
export interface Sheet {
  headCount: number;
  lineCount: number;
  columnCount: number;
  /** Whether the last line contains the grand total. */
  hasTotal: boolean;
  head(row: number, column: number): SheetCell;
  cell(line: number, column: number): SheetCell;
  holdsFigures(column: number): boolean;
  /** Whether this line contains totals. */
  isTotalLine(line: number): boolean;
  isTotalColumn(column: number): boolean;
}

export const grandTotal = 'Grand Total';
