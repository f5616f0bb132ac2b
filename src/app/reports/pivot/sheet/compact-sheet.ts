/*
 * Lays out a pivot table as a grid whose cells are calculated on request. The constructor builds
 * both axes from the same records and lists the visible groups as lines and columns. `head` and
 * `cell` then translate positions in the grid to a group and a measure. The layout stays fixed
 * afterwards: folding and sorting return a changed `Slice`, from which a new sheet has to be
 * built.
 */
import type { NumberFormat, Slice } from '../../pivot.model';
import { Axis, type Group } from './axis';
import type { DataSet } from './data-set';
import { Measure } from './measure';
import { grandTotal, type Sheet, type SheetCell } from './sheet';
import { fieldsIn, listOf, nextDirection } from './slice';

type Side = 'rows' | 'columns';

/**
 * The compact layout: the first column contains the nested groups of the rows, the others each measure for each group of the
 * columns.
 */
export class CompactSheet implements Sheet {
  readonly #slice: Slice;
  readonly #format: NumberFormat;
  readonly #axes: Record<Side, Axis>;
  readonly #measures: Measure[];
  readonly #corner: string;
  /**
   * Undefined if no sorting is stored, or if its column or measure isn't found. The lines then
   * keep the order of the axis.
   */
  readonly #sortedBy: { group: Group; measure: Measure; turn: 1 | -1 } | undefined;
  /**
   * The visible row groups from top to bottom. The index is the line number that `cell` receives.
   */
  readonly #lines: Group[] = [];
  /**
   * The visible column groups from left to right. Each takes as many columns of the sheet as there
   * are measures, or one without measures.
   */
  readonly #columns: Group[] = [];
  /** A cache for cells with many records, which take long to calculate. */
  readonly #kept = new Map<number, number | null>();

  readonly headCount: number;
  readonly lineCount: number;
  readonly columnCount: number;
  readonly hasTotal: boolean;

  constructor(data: DataSet, records: Int32Array, slice: Slice, format: NumberFormat) {
    const axis = (side: Side) =>
      new Axis(
        records,
        data.count,
        data.used(fieldsIn(slice, side)),
        Boolean(slice.folds?.all),
        listOf(slice.folds?.[side]),
      );
    this.#slice = slice;
    this.#format = format;
    this.#axes = { rows: axis('rows'), columns: axis('columns') };
    this.#measures = data.used(fieldsIn(slice, 'measures')).map((used) => new Measure(used));
    this.#corner = data
      .used(fieldsIn(slice, 'rows'))
      .map(({ field }) => field.name)
      .join(' / ');
    // Needs the axes and the measures, and must be set before `#addLines`, which sorts by it.
    this.#sortedBy = this.#sorting();
    this.hasTotal = this.#measures.length > 0;

    const { rows, columns } = this.#axes;
    this.#addLines(rows.all);
    // The group of all records is the grand total. `#addLines` adds just the groups below it, so
    // it is appended here as the last line.
    if (this.hasTotal) this.#lines.push(rows.all);
    this.#addColumns(columns.all);
    // One row for each column field and one for the captions of the measures: two fields with
    // measures give 3 rows. At least one row remains for the corner.
    this.headCount = Math.max(1, columns.depth + Number(this.hasTotal));
    this.lineCount = this.#lines.length;
    // The first column holds the row groups. Three column groups with two measures give 1 + 3 * 2
    // = 7 columns.
    this.columnCount = 1 + this.#columns.length * (this.#measures.length || 1);
  }

  /**
   * Row 0 shows the outermost column field. In the total column of 2023, with the fields year and
   * quarter, the rows read "2023", "Total" and the caption of the measure.
   */
  head(row: number, column: number): SheetCell {
    if (!column) return { text: row === this.headCount - 1 ? this.#corner : '' };
    const { columns } = this.#axes;
    const { group, measure } = this.#column(column);
    if (measure && row === columns.depth) return { text: measure.caption, sort: this.#sort(group, measure) };
    const shown = ancestor(group, row + 1);
    // Comparing objects is enough, because neighbouring columns share the parent groups created in
    // `#addColumns`. Column 1 is excluded, as the column before it has no group.
    const repeats = column > 1 && ancestor(this.#column(column - 1).group, row + 1) === shown;
    if (row < group.depth) return { ...columns.member(shown), repeats, fold: this.#fold('columns', shown) };
    const startsTotal = row === group.depth && columns.isOpen(group);
    return { text: startsTotal ? (group.depth ? 'Total' : grandTotal) : '', repeats };
  }

  cell(line: number, column: number): SheetCell {
    const row = this.#lines[line]!;
    if (!column) {
      return row.depth
        ? { ...this.#axes.rows.member(row), indent: row.depth - 1, fold: this.#fold('rows', row) }
        : { text: grandTotal };
    }
    const { group, measure } = this.#column(column);
    if (!measure) return { text: '' };
    const key = line * this.columnCount + column;
    // `has` is needed because null is a valid result, which would otherwise be calculated again.
    const figure = this.#kept.has(key) ? this.#kept.get(key)! : this.#figure(row, group, measure);
    if (row.to - row.from > 100) this.#kept.set(key, figure);
    return { value: figure, text: measure.shown(figure, this.#format) };
  }

  holdsFigures(column: number): boolean {
    return column > 0;
  }

  isTotalLine(line: number): boolean {
    // A folded group counts as a total as well, since its depth decides. The minimum of 1 keeps
    // the grand total a total line when there are no row fields.
    return this.#lines[line]!.depth < Math.max(1, this.#axes.rows.depth);
  }

  isTotalColumn(column: number): boolean {
    return column > 0 && this.#axes.columns.isOpen(this.#column(column).group);
  }

  #figure(row: Group, column: Group, measure: Measure): number | null {
    return measure.of(this.#axes.rows.crossing(row, this.#axes.columns, column));
  }

  /**
   * Expects a column from 1 on. With two measures, column 4 gives the group at index 1 and the
   * measure at index 1.
   */
  #column(column: number): { group: Group; measure: Measure | undefined } {
    const each = this.#measures.length || 1;
    return { group: this.#columns[Math.floor((column - 1) / each)]!, measure: this.#measures[(column - 1) % each] };
  }

  /** Adds the lines of a group. Each group comes before its subgroups. */
  #addLines(parent: Group): void {
    if (!this.#axes.rows.isOpen(parent)) return;
    for (const group of this.#inOrder(this.#axes.rows.children(parent))) {
      this.#lines.push(group);
      this.#addLines(group);
    }
  }

  /** Adds the columns of a group. Its total comes after its subgroups. */
  #addColumns(group: Group): void {
    const isOpen = this.#axes.columns.isOpen(group);
    if (isOpen) for (const child of this.#axes.columns.children(group)) this.#addColumns(child);
    // Without measures there are no totals, so just the folded and the innermost groups get a
    // column.
    if (this.hasTotal || (!isOpen && group.depth)) this.#columns.push(group);
  }

  /** Sorts lines by a measure. Lines without a value come last in both directions. */
  #inOrder(lines: Group[]): Group[] {
    if (!this.#sortedBy) return lines;
    const { group, measure, turn } = this.#sortedBy;
    // Calculates each figure once, not in each comparison. Two lines without a value compare as 0
    // and keep their order, because the sort is stable.
    return lines
      .map((line) => ({ line, figure: this.#figure(line, group, measure) }))
      .sort((a, b) => Number(a.figure === null) - Number(b.figure === null) || turn * (a.figure! - b.figure!))
      .map(({ line }) => line);
  }

  #sorting() {
    const by = this.#slice.sorting?.column;
    // The group is found even if it is inside a folded one, so the sorting outlasts folding. An
    // empty path gives the group of all records, which sorts by the grand total.
    const group = by && this.#axes.columns.find(listOf(by.tuple));
    const measure = this.#measures.find(
      ({ field, aggregation }) => field.name === by?.measure?.uniqueName && aggregation === by.measure.aggregation,
    );
    return group && measure && { group, measure, turn: by.type === 'desc' ? (-1 as const) : (1 as const) };
  }

  #sort(group: Group, measure: Measure): SheetCell['sort'] {
    const by = this.#sortedBy;
    // `find` creates new group objects, so identity can't be compared. Start and depth together
    // identify a group of an axis.
    const isSorted = by?.measure === measure && by.group.from === group.from && by.group.depth === group.depth;
    const direction = isSorted ? (by.turn === 1 ? 'asc' : 'desc') : undefined;
    const toggled = (): Slice => {
      const type = nextDirection(direction);
      const column = type && {
        type,
        tuple: this.#axes.columns.path(group),
        measure: { uniqueName: measure.field.name, aggregation: measure.aggregation },
      };
      // Changes a copy, because this sheet still uses its own slice. Without a next direction,
      // `column` is undefined and the sorting ends.
      return { ...this.#slice, sorting: { ...this.#slice.sorting, column } };
    };
    return { direction, toggled };
  }

  #fold(side: Side, group: Group): SheetCell['fold'] {
    const axis = this.#axes[side];
    const toggled = () => ({ ...this.#slice, folds: { ...this.#slice.folds, [side]: axis.toggled(group) } });
    return axis.canFold(group) ? { isOpen: axis.isOpen(group), toggled } : undefined;
  }
}

/**
 * Returns the group itself if it isn't deeper than `depth`. Each deeper group has a parent, since
 * just the group of all records lacks one.
 */
const ancestor = (group: Group, depth: number): Group => (group.depth > depth ? ancestor(group.parent!, depth) : group);
