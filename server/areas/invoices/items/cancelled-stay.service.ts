/*
 * Sums up the charges of a stay that have no invoice yet and sends them as notifications, without
 * changing any charge. The list is split by what the user may see: visible items are named with
 * their amounts, and for the others a general warning goes out under the rights for stays. Both
 * messages can be sent in one call, or none if everything is billed.
 */
import { may } from '../../../../src/app/core/rights.model.ts';
import type { RecordNotification } from '../../../../src/app/records/open-record.model.ts';
import { shownMoney, sum } from '../../../../src/app/shared/money/money.model.ts';
import { shownDay } from '../../../platform/days.ts';
import type { Call } from '../../../platform/endpoint.ts';
import type { Server } from '../../../platform/server.ts';
import { tellResults } from '../../records/announce.service.ts';
import { stayRights, type Stay } from '../../records/records.service.ts';
import { charges, itemsFor, ownItems } from '../invoices.service.ts';

/**
 * Tells the user which charges of a cancelled stay aren't billed. They stay, because some may be owed, e.g. a cancellation fee.
 */
export function tellUnbilled(server: Server, call: Call, stay: Stay): void {
  const { store, user } = call;
  const unbilled = itemsFor(store, stay.id).flatMap((item) => {
    const open = charges(store)
      .by('invoiceitemId', item.id)
      .filter(({ invoiceId }) => !invoiceId);
    // Only the open shares count: if one charge of 100 is on an invoice and another of 50 plus 5
    // tax isn't, the total is 55.
    return open.length ? { item, total: sum(open.flatMap(({ price, tax }) => [price, tax])) } : [];
  });
  const reaches = ownItems.reachedBy(call);
  const seen = may(user, 'invoices') ? unbilled.filter(({ item }) => reaches(item)) : [];
  const warn = (text: string): RecordNotification => ({ notificationtypeId: 2, icon: 'payments', text });
  if (seen.length) {
    const found = seen.map(({ item, total }) => {
      // The set merges equal dates, so an item of a single day shows one date instead of a range.
      const days = [...new Set([item.startdate, item.enddate])].map(shownDay).join(' - ');
      const text = `${item.invoiceitemname}, ${days}: ${shownMoney(total)} with tax`;
      return { notificationtypeId: 1, icon: 'receipt', text };
    });
    const heading = warn(
      "The stay is cancelled, but it still has charges without an invoice. Delete the charges that the guest doesn't owe.",
    );
    tellResults(server, call, 'invoices', stay.id, [heading, ...found]);
  }
  // This text gives no names or amounts, since its reader may lack the right to see them.
  if (seen.length < unbilled.length)
    tellResults(server, call, stayRights, stay.id, [
      warn('This stay has charges without an invoice. A colleague who may see the charges has to check them.'),
    ]);
}
