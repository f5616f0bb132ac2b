import { shownDate } from '../../../shared/dates/shown-date';
import { isFigure, type Member, type PivotColumn, type PivotData, type Slice, type SliceField } from '../pivot.model';
import { fieldsIn, listOf, zones } from './slice';

const names = new Intl.Collator('en', { numeric: true, sensitivity: 'base' });

/** How a stored definition names a member. */
export const keyOf = (member: Member | undefined): string => String(member ?? '');

/** A field of the data. All work is done on its `codes`: each record's member as a small whole number. */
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
    this.codes = Int32Array.from(codes);
    if (type !== 'date') return;
    const days = members.map((member) => dayOf(member, hoursAhead));
    this.members = [...new Set(days)];
    if (this.members.length === days.length) return;
    const places = new Map(this.members.map((day, place) => [day, place]));
    this.codes = this.codes.map((code) => places.get(days[code]!)!);
  }

  /** The codes in the order of their members, the blank one last. */
  get sorted(): number[] {
    const { members } = this;
    const compare = (one: Member, other: Member) => {
      if (one === null || other === null) return Number(one === null) - Number(other === null);
      return isFigure(this) ? Number(one) - Number(other) : names.compare(String(one), String(other));
    };
    return (this.#sorted ??= [...members.keys()].sort((one, other) => compare(members[one]!, members[other]!)));
  }

  /** Empty for a blank member. */
  caption(code: number): string {
    const key = keyOf(this.members[code]);
    return this.type === 'date' ? shownDate(key) : key;
  }

  /** For each code, whether the filter lets it pass. */
  passing(filter: SliceField['filter']): boolean[] {
    const [only, not] = [filter?.members && new Set(listOf(filter.members)), new Set(listOf(filter?.exclude))];
    return this.members.map(keyOf).map((key) => (only?.has(key) ?? true) && !not.has(key));
  }

  /** These records in the order of this field; those with the same member keep theirs. */
  order(records: Int32Array, descending: boolean): Int32Array {
    const { codes } = this;
    const next = new Int32Array(this.members.length);
    for (const record of records) next[codes[record]!]!++;
    let start = 0;
    for (const code of descending ? this.sorted.toReversed() : this.sorted) {
      const count = next[code]!;
      next[code] = start;
      start += count;
    }
    const ordered = new Int32Array(records.length);
    for (const record of records) ordered[next[codes[record]!]!++] = record;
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

  /** The records that pass every filter of the slice. */
  select(slice: Slice): Int32Array {
    let records = new Int32Array(this.count).map((_zero, record) => record);
    for (const { entry, field } of this.used(zones.flatMap((zone) => fieldsIn(slice, zone)))) {
      if (!entry.filter) continue;
      const passes = field.passing(entry.filter);
      records = records.filter((record) => passes[field.codes[record]!]);
    }
    return records;
  }
}

export const ordered = (records: Int32Array, by: UsedField[]): Int32Array =>
  by.reduceRight((all, { entry, field }) => field.order(all, entry.sort === 'desc'), records);
