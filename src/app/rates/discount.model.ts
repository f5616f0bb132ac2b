/** A stay of so many days gets the percentage or the flat fee off; the other of the two is 0. */
export interface DiscountRange {
  startday: number | null;
  endday: number | null;
  percentage: number;
  flatfee: number;
}

/** As it is listed. */
export interface DiscountTemplate {
  discounttemplateId: number;
  discountemplatename: string;
  default: number;
  range: DiscountRange[];
  /** The rates that use it, or how many they are. */
  rates?: number | unknown[] | null;
}

/** As it is saved. */
export interface SentDiscountTemplate {
  discounttemplateId?: number | string;
  name: string;
  default: number | boolean;
  range: DiscountRange[];
}

/** What is wrong with these ranges, a sentence each. An empty day counts as 0. */
export function rangeProblems(ranges: readonly Pick<DiscountRange, 'startday' | 'endday'>[]): string[] {
  const days = ranges.map(({ startday, endday }) => ({ start: startday ?? 0, end: endday ?? 0 }));
  const overlaps = days.some((one) =>
    days.some((other) => one !== other && [one.start, one.end].some((day) => other.start <= day && day <= other.end)),
  );
  return [
    ...(days.some(({ start, end }) => start >= end) ? ['The start day must be before the end day'] : []),
    ...(overlaps ? ['The day ranges must not overlap'] : []),
  ];
}
