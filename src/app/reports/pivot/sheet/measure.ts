import { round } from '../../../shared/money/money.model';
import { isFigure, type NumberFormat } from '../../pivot.model';
import type { DataField, UsedField } from './data-set';

interface Aggregation {
  name: string;
  /** Whether the calculation only counts. It then works with all types of field, and gives an integer. */
  counts?: boolean;
  of(tally: Tally): number;
}

/** The results for the members of a cell, without blank ones. */
interface Tally {
  count: number;
  sum: number;
  min: number;
  max: number;
  distinct: Set<number> | undefined;
}

const aggregations: Record<string, Aggregation> = {
  sum: { name: 'Sum', of: ({ sum }) => sum },
  average: { name: 'Average', of: ({ sum, count }) => sum / count },
  min: { name: 'Minimum', of: ({ min }) => min },
  max: { name: 'Maximum', of: ({ max }) => max },
  count: { name: 'Count', counts: true, of: ({ count }) => count },
  distinctcount: { name: 'Distinct Count', counts: true, of: ({ distinct }) => distinct!.size },
};

/** The calculations that a field allows. The first one is the default. */
export const aggregationsFor = (field: DataField) =>
  Object.entries(aggregations)
    .filter(([, { counts }]) => counts || isFigure(field))
    .map(([key, { name }]) => ({ key, name }));

/** A measure: a calculation over the members of a field in each cell. */
export class Measure {
  readonly field: DataField;
  readonly aggregation: string;
  readonly caption: string;
  /** The number of decimals to show. */
  readonly digits: number;

  constructor({ entry, field }: UsedField) {
    const offered = aggregationsFor(field);
    const { key, name } = offered.find((candidate) => candidate.key === entry.aggregation) ?? offered[0]!;
    this.field = field;
    this.aggregation = key;
    this.caption = `${name} of ${field.name}`;
    this.digits = key === 'average' ? 2 : aggregations[key]!.counts ? 0 : digitsOf(field);
  }

  shown(figure: number | null, format: NumberFormat): string {
    return shownFigure(figure, this.digits, format, this.field.type === 'money' && this.digits > 0);
  }

  /** The result for these records. Null if none of them has a value. */
  of(records: ArrayLike<number>): number | null {
    const { codes, members, type } = this.field;
    const { counts, of } = aggregations[this.aggregation]!;
    // Amounts are added in cents, which avoids rounding errors.
    const scale = type === 'money' && !counts ? 100 : 1;
    const distinct = this.aggregation === 'distinctcount' ? new Set<number>() : undefined;
    let [count, sum, min, max] = [0, 0, Infinity, -Infinity];
    for (let at = 0; at < records.length; at++) {
      const code = codes[records[at]!]!;
      if (members[code] === null) continue;
      count++;
      distinct?.add(code);
      if (counts) continue;
      const figure = scale === 1 ? Number(members[code]) : Math.round(Number(members[code]) * scale);
      sum += figure;
      min = Math.min(min, figure);
      max = Math.max(max, figure);
    }
    return count ? round(of({ count, sum, min, max, distinct }) / scale, this.digits) : null;
  }
}

export const digitsOf = ({ type, members }: DataField): number =>
  type === 'money' || members.some((member) => !Number.isInteger(member ?? 0)) ? 2 : 0;

export function shownFigure(
  figure: number | null,
  digits: number,
  { thousandsSeparator = ',' }: NumberFormat,
  isMoney = false,
): string {
  if (figure === null) return '';
  const amount = Math.abs(figure)
    .toFixed(digits)
    .replace(/\d(?=(\d{3})+(\.|$))/g, (digit) => digit + thousandsSeparator);
  return (figure < 0 ? '-' : '') + (isMoney ? '$' : '') + amount;
}
