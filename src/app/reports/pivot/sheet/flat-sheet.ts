/*
 * Lays out the selected records as a table with a column for each shown field. Columns, line order
 * and totals are worked out once, when the sheet is created. `head` and `cell` then look them up
 * by index: a line leads to a record, the record to a code, and the code to a member of the field.
 * Clicking a heading changes nothing here, because `toggled` returns a new slice from which the
 * caller builds another sheet.
 */
import { isFigure, type NumberFormat, type Slice } from '../../pivot.model';
import { type DataSet, ordered } from './data-set';
import { digitsOf, Measure, shownFigure } from './measure';
import { grandTotal, type Sheet } from './sheet';
import { fieldsIn, listOf, nextDirection } from './slice';

/**
 * The flat layout: a line for each record, and the totals in the last line. It shows all fields until the user chooses some.
 */
export function flatSheet(data: DataSet, records: Int32Array, slice: Slice, format: NumberFormat): Sheet {
  const groupings = data.used([...fieldsIn(slice, 'rows'), ...fieldsIn(slice, 'columns')]);
  const measured = data.used(fieldsIn(slice, 'measures'));
  const all = () => data.used([...data.fields.keys()].map((uniqueName) => ({ uniqueName })));
  const shown = groupings.length || measured.length ? [...groupings, ...measured] : all();
  // Measures are recognised by their place, so they must stay behind the groupings in `shown`.
  // With one grouping and one measure, place 1 is the measure. When all fields are shown,
  // `measured` is empty and no column gets a total.
  const columns = shown.map((used, place) => {
    const measure = measured.length && place >= groupings.length ? new Measure(used) : undefined;
    return {
      field: used.field,
      digits: isFigure(used.field) ? digitsOf(used.field) : undefined,
      measure,
      total: measure?.of(records) ?? null,
    };
  });
  // Stored sort fields that have no column are dropped, so the lines never follow an order that no
  // heading shows.
  const sortedBy = data
    .used(listOf(slice.flatSort))
    .filter(({ field }) => columns.some((column) => column.field === field));
  const lines = ordered(records, [...sortedBy, ...groupings]);
  const hasTotal = measured.length > 0;

  return {
    headCount: 1,
    lineCount: lines.length + Number(hasTotal),
    columnCount: columns.length,
    hasTotal,
    head(_row, column) {
      const { field, measure } = columns[column]!;
      const direction = sortedBy.find((candidate) => candidate.field === field)?.entry.sort;
      const sort = nextDirection(direction);
      // Replaces the whole list, so a click leaves at most one sort field. After a descending sort
      // the list becomes empty.
      const toggled = () => ({ ...slice, flatSort: sort ? [{ uniqueName: field.name, sort }] : [] });
      // The heading names the calculation if it isn't a sum. Otherwise users would take the last line for a sum.
      const text = measure && measure.aggregation !== 'sum' ? measure.caption : field.name;
      return { text, sort: { direction, toggled } };
    },
    cell(line, column) {
      const { field, digits, measure, total } = columns[column]!;
      // The index after the last record is the total line. It has no record, so this case must
      // come before the lookup in `lines`. If the first column is a measure, its total takes the
      // place of the label.
      if (line === lines.length) {
        return measure ? { value: total, text: measure.shown(total, format) } : { text: column ? '' : grandTotal };
      }
      const code = field.codes[lines[line]!]!;
      if (digits === undefined) return { value: field.value(code), text: field.caption(code) };
      // `Number(null)` would be 0, so a blank member stays null and gives an empty text.
      const figure = field.members[code] === null ? null : Number(field.members[code]);
      return { value: figure, text: shownFigure(figure, digits, format, field.type === 'money') };
    },
    holdsFigures: (column) => columns[column]!.digits !== undefined,
    isTotalLine: (line) => line === lines.length,
    isTotalColumn: () => false,
  };
}
