import type { Cell } from '../../../shared/files/spreadsheet';
import type { Direction, Slice } from '../pivot.model';

export interface SheetCell {
  text: string;
  /** For a spreadsheet, where it holds more than text. */
  value?: Cell;
  /** How many levels it stands in. */
  indent?: number;
  /** A head that says again what the one before it says. */
  repeats?: boolean;
  /** What the user can do with it: each gives the slice that follows. */
  fold?: { isOpen: boolean; toggled(): Slice };
  sort?: { direction: Direction | undefined; toggled(): Slice };
}

/** A report laid out, for the grid and the exports alike. A cell is reckoned when it is asked for. */
export interface Sheet {
  headCount: number;
  lineCount: number;
  columnCount: number;
  /** Its last line is the grand total. */
  hasTotal: boolean;
  head(row: number, column: number): SheetCell;
  cell(line: number, column: number): SheetCell;
  holdsFigures(column: number): boolean;
  /** Whether it adds others up. */
  isTotalLine(line: number): boolean;
  isTotalColumn(column: number): boolean;
}

export const grandTotal = 'Grand Total';
