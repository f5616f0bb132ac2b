import { PaymentFrequency } from '../../../src/app/invoices/invoice-schedules/invoice-schedule.model.ts';
import { StayStatus } from '../../../src/app/records/stay-status.model.ts';
import { users } from '../../platform/accounts.ts';
import { dayIn, zoneOf } from '../../platform/days.ts';
import { houseCall } from '../../platform/house.ts';
import type { JobStep } from '../../platform/jobs.ts';
import type { Server } from '../../platform/server.ts';
import type { Store } from '../../platform/store.ts';
import { charges, itemOf, servedStay, type StoredCharge } from '../invoices/invoices.service.ts';
import { billAndSend } from '../invoices/sending/bill-and-send.service.ts';
import { isBooked, stays } from '../records/records.service.ts';
import { lastDueDay } from './due.ts';
import { schedules, type StoredSchedule } from './schedules.ts';

export function addScheduledInvoices(server: Server): void {
  const { store } = server;
  server.jobs.add('scheduled invoices', function* () {
    for (const schedule of schedules(store).all()) {
      const zone = zoneOf(store, schedule.customerId);
      const day = lastDueDay(schedule, zone, schedule.doneUntil);
      if (day) yield* dueSteps(server, schedule, dayIn(zone, schedule.doneUntil), day);
    }
  });
}

/** One invoice for each payee. Should the server stop between two, it goes on with those whose charges are still open. */
function* dueSteps(server: Server, schedule: StoredSchedule, from: string, until: string): Generator<JobStep> {
  const { store } = server;
  const now = new Date().toISOString();
  const due = charges(store)
    .by('invoiceId', null)
    .filter((charge) => isDue(store, schedule, charge, from, until));
  for (const own of Map.groupBy(due, ({ payeeId }) => payeeId).values()) {
    yield () => {
      const present = own.flatMap(({ id }) => charges(store).get(id) ?? []);
      billAndSend(server, houseCall(store, schedule.customerId), present, schedule.sendinvoicemessageId);
    };
  }
  yield () => void schedules(store).update(schedule.id, { doneUntil: now });
}

/** What is still owed for a cancelled stay, or by a lead, is for staff to say. */
function isDue(store: Store, schedule: StoredSchedule, charge: StoredCharge, from: string, until: string): boolean {
  if (charge.customerId !== schedule.customerId) return false;
  const stay = stays(store).get(servedStay(itemOf(store, charge)) ?? 0);
  const payeeId = schedule.guestschedule ? stay?.contactId : users(store).get(schedule.userId ?? 0)?.contactId;
  if (charge.payeeId !== payeeId || (stay && !isBooked(stay))) return false;
  if (schedule.paymentfrequencytypeId !== PaymentFrequency.atDeparture) return true;
  // The day of the last run is looked at again: a guest may have left early after it, or have taken something more.
  return (
    Boolean(stay) && stay!.statusFlag !== StayStatus.reserved && stay!.departure >= from && stay!.departure <= until
  );
}
