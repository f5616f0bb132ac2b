import { round } from '../../../shared/money/money.model';
import { isFigure, type NumberFormat } from '../pivot.model';
import type { DataField, UsedField } from './data-set';

interface Aggregation {
  name: string;
  /** It works on any field, and gives a whole number. */
  counts?: boolean;
  /** Of members that aren't blank. */
  of(members: number[]): number;
}

const total = (figures: number[]) => figures.reduce((all, one) => all + one, 0);

const aggregations: Record<string, Aggregation> = {
  sum: { name: 'Sum', of: total },
  average: { name: 'Average', of: (figures) => total(figures) / figures.length },
  min: { name: 'Minimum', of: (figures) => figures.reduce((least, one) => Math.min(least, one)) },
  max: { name: 'Maximum', of: (figures) => figures.reduce((most, one) => Math.max(most, one)) },
  count: { name: 'Count', counts: true, of: (members) => members.length },
  distinctcount: { name: 'Distinct Count', counts: true, of: (members) => new Set(members).size },
};

/** The first is the one that it starts with. */
export const aggregationsFor = (field: DataField) =>
  Object.entries(aggregations)
    .filter(([, { counts }]) => counts || isFigure(field))
    .map(([key, { name }]) => ({ key, name }));

/** What is reckoned of a field in each cell. */
export class Measure {
  readonly field: DataField;
  readonly aggregation: string;
  readonly caption: string;
  /** How many decimals it is shown with. */
  readonly digits: number;

  constructor({ entry, field }: UsedField) {
    const offered = aggregationsFor(field);
    const { key, name } = offered.find((one) => one.key === entry.aggregation) ?? offered[0]!;
    this.field = field;
    this.aggregation = key;
    this.caption = `${name} of ${field.name}`;
    this.digits = key === 'average' ? 2 : aggregations[key]!.counts ? 0 : digitsOf(field);
  }

  /** Nothing where no record has a member. */
  of(records: Iterable<number>): number | null {
    const { codes, members, type } = this.field;
    const { counts, of } = aggregations[this.aggregation]!;
    // Whole cents add up without an error, however many they are.
    const scale = type === 'money' && !counts ? 100 : 1;
    const values: number[] = [];
    for (const record of records) {
      const code = codes[record]!;
      const member = members[code];
      if (member !== null)
        values.push(counts ? code : scale === 1 ? Number(member) : Math.round(Number(member) * scale));
    }
    return values.length ? round(of(values) / scale, this.digits) : null;
  }
}

export const digitsOf = ({ type, members }: DataField): number =>
  type === 'money' || members.some((member) => !Number.isInteger(member ?? 0)) ? 2 : 0;

export function shownFigure(figure: number | null, digits: number, { thousandsSeparator = ',' }: NumberFormat): string {
  return figure?.toFixed(digits).replace(/\d(?=(\d{3})+(\.|$))/g, (digit) => digit + thousandsSeparator) ?? '';
}
