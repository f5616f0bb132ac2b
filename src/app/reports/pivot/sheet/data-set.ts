import { shownDate } from '../../../shared/dates/shown-date.model';
import { inWords } from '../../../shared/lists/in-words';
import {
  isFigure,
  type Member,
  type PivotColumn,
  type PivotData,
  type Slice,
  type SliceField,
} from '../../pivot.model';
import { fieldsIn, listOf, zones } from './slice';

const names = new Intl.Collator('en', { numeric: true, sensitivity: 'base' });

/** The key of a member, by which stored definitions name it. */
export const keyOf = (member: Member | undefined): string => String(member ?? '');

/**
 * A field of the data. Calculations use its `codes`, which give the member of each record as a small integer. Loops over
 * records use a counter, because they run only once, and iterators and callbacks are slow until the JavaScript engine has
 * optimised them.
 */
export class DataField {
  readonly name: string;
  readonly type: PivotColumn['type'];
  readonly members: Member[];
  readonly codes: Int32Array;
  #sorted: number[] | undefined;

  /** Points in time are converted to their day, with this offset from UTC. */
  constructor({ uniqueName, type, members, codes }: PivotColumn, hoursAhead: number) {
    this.name = uniqueName;
    this.type = type;
    this.members = members;
    this.codes = new Int32Array(codes);
    if (type !== 'date') return;
    const days = members.map((member) => dayOf(member, hoursAhead));
    this.members = [...new Set(days)];
    if (this.members.length === days.length) return;
    const places = new Map(this.members.map((day, place) => [day, place]));
    this.codes = this.codes.map((code) => places.get(days[code]!)!);
  }

  /** The codes, sorted by their members. The blank member comes last. */
  get sorted(): number[] {
    if (this.#sorted) return this.#sorted;
    const { members } = this;
    const compare = isFigure(this)
      ? (a: number, b: number) => Number(members[a]) - Number(members[b])
      : (a: number, b: number) => names.compare(members[a] as string, members[b] as string);
    const { filled = [], blank = [] } = Object.groupBy(members.keys(), (code) =>
      members[code] === null ? 'blank' : 'filled',
    );
    return (this.#sorted = filled.sort(compare).concat(blank));
  }

  /** The text of a member as the heading of a group, or as a choice. It is never empty. */
  heading(code: number): string {
    return this.caption(code) || '(blank)';
  }

  /** The text of a member. Empty for the blank member. */
  caption(code: number): string {
    const key = keyOf(this.members[code]);
    return this.type === 'date' ? shownDate(key) : key;
  }

  /** The value of a member for spreadsheets: a number or a date. Undefined for text. */
  value(code: number): number | Date | undefined {
    const member = this.members[code];
    if (this.type === 'date') return member ? new Date(member) : undefined;
    return typeof member === 'number' ? member : undefined;
  }

  /** Whether each code passes the filter. */
  passing(filter: SliceField['filter']): boolean[] {
    const [only, not] = [filter?.members && new Set(listOf(filter.members)), new Set(listOf(filter?.exclude))];
    return this.members.map(keyOf).map((key) => (only?.has(key) ?? true) && !not.has(key));
  }

  /** The members in the filter that don't exist in the data. They may have been renamed. */
  missing(filter: SliceField['filter']): string[] {
    const known = new Set(this.members.map(keyOf));
    const named = [...listOf(filter?.members), ...listOf(filter?.exclude)];
    return named.filter((key) => key && !known.has(key)).map((key) => (this.type === 'date' ? shownDate(key) : key));
  }

  /** Returns those records whose member passes the filter. */
  filter(records: Int32Array, filter: SliceField['filter']): Int32Array {
    const [passes, kept] = [this.passing(filter), new Int32Array(records.length)];
    let count = 0;
    for (let at = 0; at < records.length; at++) if (passes[this.codes[records[at]!]!]) kept[count++] = records[at]!;
    return kept.subarray(0, count);
  }

  /** Sorts records by this field. The sort is stable: records with the same member keep their order. */
  order(records: Int32Array, descending: boolean): Int32Array {
    const { codes } = this;
    const next = new Int32Array(this.members.length);
    for (let at = 0; at < records.length; at++) next[codes[records[at]!]!]!++;
    let start = 0;
    for (const code of descending ? this.sorted.toReversed() : this.sorted) {
      const count = next[code]!;
      next[code] = start;
      start += count;
    }
    const ordered = new Int32Array(records.length);
    for (let at = 0; at < records.length; at++) ordered[next[codes[records[at]!]!]!++] = records[at]!;
    return ordered;
  }
}

function dayOf(member: Member, hoursAhead: number): Member {
  if (member === null) return null;
  const isPlainDay = String(member).length === 10;
  return (
    new Date(new Date(member).getTime() + (isPlainDay ? 0 : hoursAhead * 3_600_000)).toJSON()?.slice(0, 10) ?? null
  );
}

/** A field that the report uses, with its data. */
export interface UsedField {
  entry: SliceField;
  field: DataField;
}

export class DataSet {
  readonly count: number;
  readonly fields: Map<string, DataField>;

  constructor({ count, fields }: PivotData, hoursAhead = 0) {
    this.count = count;
    this.fields = new Map(fields.map((column) => [column.uniqueName, new DataField(column, hoursAhead)]));
  }

  /** Adds the data to each field. Fields that don't exist in the data are left out. */
  used(entries: SliceField[]): UsedField[] {
    return entries.flatMap((entry) => {
      const field = this.fields.get(entry.uniqueName);
      return field ? [{ entry, field }] : [];
    });
  }

  /** The members in all filters of the report that don't exist in the data, with the names of their fields. */
  missing(slice: Slice): string[] {
    return this.#filtered(slice).flatMap(({ entry, field }) => {
      const names = field.missing(entry.filter);
      return names.length ? `${field.name} ${inWords(names.map((name) => `"${name}"`))}` : [];
    });
  }

  /** The records that pass all filters of the report. */
  select(slice: Slice): Int32Array {
    let records: Int32Array = new Int32Array(this.count);
    for (let record = 0; record < records.length; record++) records[record] = record;
    for (const { entry, field } of this.#filtered(slice)) records = field.filter(records, entry.filter);
    return records;
  }

  #filtered(slice: Slice): UsedField[] {
    return this.used(zones.flatMap((zone) => fieldsIn(slice, zone))).filter(({ entry }) => entry.filter);
  }
}

export const ordered = (records: Int32Array, by: UsedField[]): Int32Array =>
  by.reduceRight((all, { entry, field }) => field.order(all, entry.sort === 'desc'), records);
