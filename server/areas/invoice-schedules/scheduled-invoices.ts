/*
 * Registers a job that turns open shares into sent invoices, schedule by schedule. For a schedule
 * with a due day, it picks the shares without an invoice that `isDue` accepts, bills them payee by
 * payee, and finally moves `doneUntil` forward.
 */
import { zoneOf } from '../../platform/days.ts';
import { systemCall } from '../../platform/house.ts';
import type { JobStep } from '../../platform/jobs.ts';
import type { Server } from '../../platform/server.ts';
import { payingStay, shares } from '../invoices/invoices.service.ts';
import { billAndSend } from '../invoices/sending/bill-and-send.service.ts';
import { lastDueDay } from './due.ts';
import { isDue } from './reach.ts';
import { schedules, type StoredSchedule } from './schedules.ts';

export function addScheduledInvoices(server: Server): void {
  const { store } = server;
  server.jobs.add('scheduled invoices', function* () {
    for (const schedule of schedules(store).all()) {
      const day = lastDueDay(schedule, zoneOf(store, schedule.customerId), schedule.doneUntil);
      if (day) yield* dueSteps(server, schedule, day);
    }
  });
}

/**
 * Creates one invoice per payee, each in a step of its own. If the server stops in between, it continues with the remaining
 * shares.
 */
function* dueSteps(server: Server, schedule: StoredSchedule, day: string): Generator<JobStep> {
  const { store } = server;
  // Taken before the shares are picked, so that `doneUntil` doesn't cover time that passes while
  // the steps run.
  const now = new Date().toISOString();
  const due = shares(store)
    .by('invoiceId', null)
    .filter((share) => isDue(store, schedule, share, day));
  for (const own of Map.groupBy(due, ({ payeeId }) => payeeId).values()) {
    yield () => {
      // Reads the shares again, because they may have changed since they were picked. Deleted ones
      // drop out.
      const present = own.flatMap(({ id }) => shares(store).get(id) ?? []);
      billAndSend(server, systemCall(store, schedule.customerId), present, payingStay, schedule.sendinvoicemessageId);
    };
  }
  // Must stay last: an earlier update would mark the day as done while payees are still unbilled.
  yield () => void schedules(store).update(schedule.id, { doneUntil: now });
}
