/** The discount for stays of a certain length. Either the percentage or the flat fee is set; the other is 0. */
export interface DiscountRange {
  startday: number | null;
  endday: number | null;
  percentage: number;
  flatfee: number;
}

/** A discount template as the server lists it. */
export interface DiscountTemplate {
  discounttemplateId: number;
  discountemplatename: string;
  default: number;
  range: DiscountRange[];
  /** The rates that use this template, or their number. */
  rates?: number | unknown[] | null;
}

/** A discount template as a save request sends it. */
export interface SentDiscountTemplate {
  discounttemplateId?: number | string;
  name: string;
  default: number | boolean;
  range: DiscountRange[];
}

/** The errors in these ranges, one sentence for each. An empty day counts as 0. */
export function rangeProblems(ranges: readonly Pick<DiscountRange, 'startday' | 'endday'>[]): string[] {
  const days = ranges.map(({ startday, endday }) => ({ start: startday ?? 0, end: endday ?? 0 }));
  const overlaps = days.some((range) =>
    days.some(
      (other) => range !== other && [range.start, range.end].some((day) => other.start <= day && day <= other.end),
    ),
  );
  return [
    ...(days.some(({ start, end }) => start >= end) ? ['The start day must be before the end day'] : []),
    ...(overlaps ? ['The day ranges must not overlap'] : []),
  ];
}
