import { field, type Sent } from './fields.ts';

const day = field.day().optional();

/** What a filter asks of a day. */
export const dateCondition = field
  .group({
    dateType: field.oneOf(['before', 'after', 'between', 'equals']).optional(),
    date: day,
    dateStart: day,
    dateEnd: day,
  })
  .optional();

/** A condition asks for a day to be there; a bound that it leaves empty sets no limit. */
export function meets(value: string | null | undefined, asked: Sent<typeof dateCondition>): boolean {
  if (!asked?.dateType) return true;
  if (!value) return false;
  const { dateType, date, dateStart, dateEnd } = asked;
  if (dateType === 'between') return value >= (dateStart ?? value) && value <= (dateEnd ?? value);
  return !date || (dateType === 'equals' ? value === date : dateType === 'before' ? value < date : value > date);
}
