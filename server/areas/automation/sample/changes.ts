/*
 * Fills the history with plausible sample entries for stays that arrive within ten days before or
 * after today. Each stay gets a booking and a change of arrival, and a checked-in stay also gets a
 * check-in that names the welcome rule as its origin.
 */
import { LabelValueType } from '../../../../src/app/labels/label.model.ts';
import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import type { Server } from '../../../platform/server.ts';
import { dayAfter } from '../../core/sample/sample-values.service.ts';
import { transactions } from '../../history/history.service.ts';
import { stays } from '../../records/records.service.ts';

export const welcome = { rule: 'Welcome message when a guest checks in', action: 'Send Message' };

/** Adds history entries for the stays that arrive around today: booked, moved by a day, checked in. */
export function addSampleChanges({ store }: Server, today: Date): void {
  const [from, to] = [dayAfter(today, -10), dayAfter(today, 10)];
  const arriving = stays(store).filter(({ arrival }) => arrival >= from && arrival <= to);
  for (const { id, customerId, arrival, statusFlag, createdBy } of arriving) {
    // A time in UTC, capped at now so that no entry lies in the future, such as a check-in today
    // at 19:20. The hour needs two digits to parse.
    const before = (days: number, hour: number) =>
      new Date(Math.min(Date.parse(`${dayAfter(new Date(arrival), -days)}T${hour}:20Z`), Date.now())).toISOString();
    // Turns "2030-01-31" into "31-01-2030".
    const shown = (days: number) => dayAfter(new Date(arrival), days).split('-').reverse().join('-');
    const change = { customerId, subject: `stay ${id}`, created: false, userId: createdBy };
    const field = (
      fieldname: string,
      oldvalue: string | null,
      newvalue: string,
      tagvaluetypeId: number | null = null,
    ) => ({
      fieldname,
      oldvalue,
      newvalue,
      tagvaluetypeId,
    });
    const arrivalDay = (oldvalue: string | null, day: string) => field('Arrival', oldvalue, day, LabelValueType.date);
    transactions(store).insert({
      ...change,
      created: true,
      at: before(24, 15),
      details: [field('Status', null, 'Reserved'), arrivalDay(null, shown(1))],
    });
    // Ends at the stay's real arrival. For 31 January, the booking on 7 January says 1 February,
    // and this entry corrects it on 19 January.
    transactions(store).insert({ ...change, at: before(12, 18), details: [arrivalDay(shown(1), shown(0))] });
    if (statusFlag === StayStatus.checkedIn) {
      const details = [field('Status', 'Reserved', 'Checked In')];
      transactions(store).insert({ ...change, at: before(0, 19), details, origin: welcome });
    }
  }
}
