import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import type { Server } from '../../../platform/server.ts';
import { rates } from '../../rates/rates.service.ts';
import { contacts, stays } from '../../records/records.service.ts';
import { servedStay } from '../invoices.service.ts';
import { schedulesOf } from '../room-billing/room-schedules.service.ts';
import { addScheduledJob } from '../schedules/scheduled-job.service.ts';
import { scheduleLinks, scheduleOf, templateOf } from '../schedules/schedules.service.ts';
import { chargesFor } from '../stay-schedules/charged-days.ts';
import { chargesJob, nextCharge } from '../stay-schedules/linking.service.ts';
import { addItem } from './save-item.ts';

/** Adds the job that makes the charges of schedules on their day. */
export function addChargesJob(server: Server): void {
  const { store } = server;
  addScheduledJob(server, chargesJob, {
    links: scheduleLinks(store),
    // Guests in the house may want to pay now. With all others, staff may still agree on another price or payee.
    atOnce: () =>
      stays(store)
        .by('statusFlag', StayStatus.checkedIn)
        .flatMap((stay) => schedulesOf(store, stay)),
    nextOf(call, link) {
      const next = nextCharge(call, link);
      return next && { createOn: next.createOn, make: () => addItem(server, call, next.item) };
    },
    basisOf(link) {
      const [payer, guest] = [link.stayId, servedStay(link)].map((id) => stays(store).get(id ?? 0));
      return [
        ...[link, payer, guest, contacts(store).get(guest?.contactId ?? link.contactId ?? 0)],
        scheduleOf(store, link),
        templateOf(store, link),
        payer && rates(store).by('stayId', payer.id),
        payer && rates(store).by('roomId', payer.roomId),
        // What others have charged for the same stay, and which schedules it has and had.
        ...chargesFor(store, link),
      ];
    },
    placeOf(link) {
      const { stayId, contactId } = link;
      const { invoiceitemtemplatename } = templateOf(store, link);
      const { invoiceitemschedulename } = scheduleOf(store, link);
      return {
        ...(stayId ? { kind: 'stay', id: stayId } : { kind: 'contact', id: contactId! }),
        what: `"${invoiceitemtemplatename}" is not charged on the schedule "${invoiceitemschedulename}".`,
        wayOut:
          'Somebody who may see the charges has to check "Schedule Charges" and "Set Financials" under "Payments".',
      };
    },
  });
}
