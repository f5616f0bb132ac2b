import { shownDate } from '../../../shared/dates/shown-date.model';
import { inWords } from '../../../shared/lists/in-words';
import { isFigure, type Member, type PivotColumn, type PivotData, type Slice, type SliceField } from '../pivot.model';
import { fieldsIn, listOf, zones } from './slice';

const names = new Intl.Collator('en', { numeric: true, sensitivity: 'base' });

/** How a stored definition names a member. */
export const keyOf = (member: Member | undefined): string => String(member ?? '');

/**
 * A field of the data. All work is done on its `codes`: each record's member as a small whole number. Loops over records count
 * by hand: they run once, before the engine has made iterators and callbacks cheap.
 */
export class DataField {
  readonly name: string;
  readonly type: PivotColumn['type'];
  readonly members: Member[];
  readonly codes: Int32Array;
  #sorted: number[] | undefined;

  /** An instant stands for its day, so many hours ahead of UTC. */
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

  /** The codes in the order of their members, the blank one last. */
  get sorted(): number[] {
    if (this.#sorted) return this.#sorted;
    const { members } = this;
    const compare = isFigure(this)
      ? (one: number, other: number) => Number(members[one]) - Number(members[other])
      : (one: number, other: number) => names.compare(members[one] as string, members[other] as string);
    const { filled = [], blank = [] } = Object.groupBy(members.keys(), (code) =>
      members[code] === null ? 'blank' : 'filled',
    );
    return (this.#sorted = filled.sort(compare).concat(blank));
  }

  /** Where a member stands for a group or a choice, and can't be left out. */
  heading(code: number): string {
    return this.caption(code) || '(blank)';
  }

  /** Empty for a blank member. */
  caption(code: number): string {
    const key = keyOf(this.members[code]);
    return this.type === 'date' ? shownDate(key) : key;
  }

  /** For a spreadsheet: a number or a day; nothing for what is only text. */
  value(code: number): number | Date | undefined {
    const member = this.members[code];
    if (this.type === 'date') return member ? new Date(member) : undefined;
    return typeof member === 'number' ? member : undefined;
  }

  /** For each code, whether the filter lets it pass. */
  passing(filter: SliceField['filter']): boolean[] {
    const [only, not] = [filter?.members && new Set(listOf(filter.members)), new Set(listOf(filter?.exclude))];
    return this.members.map(keyOf).map((key) => (only?.has(key) ?? true) && !not.has(key));
  }

  /** The members that the filter names and the data doesn't have: they may be called otherwise by now. */
  missing(filter: SliceField['filter']): string[] {
    const known = new Set(this.members.map(keyOf));
    const named = [...listOf(filter?.members), ...listOf(filter?.exclude)];
    return named.filter((key) => key && !known.has(key)).map((key) => (this.type === 'date' ? shownDate(key) : key));
  }

  /** Those of these records whose member passes the filter. */
  filter(records: Int32Array, filter: SliceField['filter']): Int32Array {
    const [passes, kept] = [this.passing(filter), new Int32Array(records.length)];
    let count = 0;
    for (let at = 0; at < records.length; at++) if (passes[this.codes[records[at]!]!]) kept[count++] = records[at]!;
    return kept.subarray(0, count);
  }

  /** These records in the order of this field; those with the same member keep theirs. */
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

/** A field of a slice, with its data. */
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

  /** Without those that the data doesn't have. */
  used(entries: SliceField[]): UsedField[] {
    return entries.flatMap((entry) => {
      const field = this.fields.get(entry.uniqueName);
      return field ? [{ entry, field }] : [];
    });
  }

  /** What the filters of the slice name in vain, by field. */
  missing(slice: Slice): string[] {
    return this.#filtered(slice).flatMap(({ entry, field }) => {
      const names = field.missing(entry.filter);
      return names.length ? `${field.name} ${inWords(names.map((name) => `"${name}"`))}` : [];
    });
  }

  /** The records that pass every filter of the slice. */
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
