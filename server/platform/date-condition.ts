import type { DateFilterOption } from '../../src/app/shared/dates/date-filter.model.ts';
import { field, type FieldsOf, type Sent } from './fields.ts';

const day = field.day().optional();

/** The date part of a filter, such as "before 05/01/2027". */
export const dateCondition = field
  .group({
    dateType: field.oneOf(['before', 'after', 'between', 'equals']).optional(),
    date: day,
    dateStart: day,
    dateEnd: day,
  } satisfies FieldsOf<DateFilterOption>)
  .optional();

/** A record without a day meets no condition. An empty bound sets no limit. */
export function meets(value: string | null | undefined, asked: Sent<typeof dateCondition>): boolean {
  if (!asked?.dateType) return true;
  if (!value) return false;
  const { dateType, date, dateStart, dateEnd } = asked;
  if (dateType === 'between') return value >= (dateStart ?? value) && value <= (dateEnd ?? value);
  return !date || (dateType === 'equals' ? value === date : dateType === 'before' ? value < date : value > date);
}
