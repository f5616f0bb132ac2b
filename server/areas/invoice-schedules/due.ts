import { DateTime } from 'luxon';

import { PaymentFrequency, type InvoiceSchedule } from '../../../src/app/invoice-schedules/invoice-schedule.model.ts';
import { dayIn, dayPlus, daysBetween } from '../../platform/days.ts';

type Timing = Pick<
  InvoiceSchedule,
  'paymentfrequencytypeId' | 'dayofinterval' | 'startdate' | 'enddate' | 'sendinvoicetime'
>;

/** The last day since the moment `since` on which invoices were due. Several missed days are combined into one. */
export function lastDueDay(schedule: Timing, zone: string, since: string): string | undefined {
  const { startdate, enddate, sendinvoicetime } = schedule;
  const first = [startdate, dayIn(zone, since)].sort()[1]!;
  for (let day = [enddate, dayIn(zone)].sort()[0]!; day >= first; day = dayPlus(day, { days: -1 })) {
    const dueAt = DateTime.fromISO(`${day}T${sendinvoicetime}`, { zone }).toMillis();
    if (dueAt <= Date.parse(since)) return undefined;
    if (dueAt <= Date.now() && isDueDay(schedule, day)) return day;
  }
  return undefined;
}

/** If no "Day of interval" is set, the day of the start date is used. */
function isDueDay({ paymentfrequencytypeId, dayofinterval, startdate }: Timing, day: string): boolean {
  const weekday = (of: string) => new Date(of).getUTCDay();
  const isItsWeekday = weekday(day) === (dayofinterval ?? weekday(startdate));
  switch (paymentfrequencytypeId) {
    case PaymentFrequency.weekly:
      return isItsWeekday;
    case PaymentFrequency.biWeekly:
      return isItsWeekday && Math.floor(daysBetween(startdate, day) / 7) % 2 === 0;
    case PaymentFrequency.monthly: {
      const lastOfMonth = DateTime.fromISO(day).daysInMonth!;
      return Number(day.slice(8)) === Math.min(dayofinterval ?? Number(startdate.slice(8)), lastOfMonth);
    }
    default:
      return paymentfrequencytypeId === PaymentFrequency.atDeparture;
  }
}
