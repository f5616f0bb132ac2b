import { shownMoney } from '../../../src/app/shared/money/money.model.ts';
import type { Asker } from '../../platform/owned.ts';
import { rateTypeName } from '../core/rate-types.service.ts';
import { sharesOn } from '../invoices/invoices.service.ts';
import { typesWithoutSchedule } from '../invoices/room-billing/unbilled-rooms.service.ts';
import { personName, type Stay } from '../records/records.service.ts';
import { payeesWithoutSchedule, runningSchedules } from './reach.ts';

/** What staff have to do by hand for a stay, in sentences: prices that no schedule charges, charges that no schedule invoices. */
export function billingHints(asker: Asker, stay: Stay): string[] {
  const prices = typesWithoutSchedule(asker.store, stay).map(rateTypeName).join(' and ');
  const open = sharesOn(asker.store, { stayId: stay.id, contactId: null }).filter(({ invoiceId }) => !invoiceId);
  // If staff invoice all guests by hand, they would read the second hint everywhere.
  const invoicesGuests = runningSchedules(asker).some(({ guestschedule }) => guestschedule);
  const payees = invoicesGuests ? payeesWithoutSchedule(asker, open) : [];
  return [
    prices && `There is a price for ${prices}, but no schedule charges it. Add a schedule under "Schedule Charges".`,
    ...payees.map(
      (payee) =>
        `No schedule invoices ${personName(payee)}: ${shownMoney(payee.openAmount)} open. Tick the charges, and press ` +
        '"Add Charges to Invoice".',
    ),
  ].filter(Boolean);
}
