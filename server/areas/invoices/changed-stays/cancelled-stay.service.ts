import { InvoiceStatus, isWrittenOff, mayBeVoided } from '../../../../src/app/invoices/invoice.model.ts';
import type { RecordNotification } from '../../../../src/app/records/open-record.model.ts';
import { shownMoney, sum } from '../../../../src/app/shared/money/money.model.ts';
import type { Call } from '../../../platform/endpoint.ts';
import type { Server } from '../../../platform/server.ts';
import type { Store } from '../../../platform/store.ts';
import { tellStaff } from '../../journey/open-points.service.ts';
import { tellResults, tellWarnings } from '../../records/announce.service.ts';
import type { Stay } from '../../records/records.service.ts';
import { readsAboutCharges } from '../changes.ts';
import {
  invoices,
  itemOf,
  itemsFor,
  ownInvoices,
  ownItems,
  servedStay,
  shares,
  statusNow,
  type StoredInvoice,
} from '../invoices.service.ts';
import { nameWithDays } from '../schedules/schedule-texts.service.ts';

const warn = (text: string): RecordNotification => ({ notificationtypeId: 2, icon: 'payments', text });

/** The open entry in the journey of a stay that has ended, if the user who ended it can't see the charges. */
export const uncheckedEnd = 'charges after the end';

/**
 * Tells the user which charges of a cancelled stay aren't billed, and which invoices it has. They stay, because some may be owed,
 * e.g. a cancellation fee. If the user can't see them, a colleague reads it in the journey.
 */
export function tellUnbilled(server: Server, call: Call, stay: Stay): void {
  const { store } = call;
  const unbilled = itemsFor(store, stay.id).flatMap((item) => {
    const open = shares(store)
      .by('invoiceitemId', item.id)
      .filter(({ invoiceId }) => !invoiceId);
    return open.length ? { item, total: sum(open.flatMap(({ price, tax }) => [price, tax])) } : [];
  });
  const billed = invoicesFor(store, stay).filter(
    (invoice) => !isWrittenOff(statusNow(store, invoice)) && invoice.total > 0,
  );
  const isRead = readsAboutCharges(call);
  const seenItems = isRead ? unbilled.filter(({ item }) => ownItems.reachedBy(call)(item)) : [];
  const seenInvoices = isRead ? billed.filter(ownInvoices.reachedBy(call)) : [];

  const found = seenItems.map(({ item, total }) => {
    const text = `${nameWithDays(item)}: ${shownMoney(total)} with tax`;
    return { notificationtypeId: 1, icon: 'receipt', text };
  });
  const heading = warn(
    "The stay is cancelled, but it still has charges without an invoice. Delete the charges that the guest doesn't owe.",
  );
  const told = [
    ...(found.length ? [heading, ...found] : []),
    ...seenInvoices.map((invoice) => warn(wayOut(store, stay, invoice))),
  ];
  tellResults(server, call, 'invoices', stay.id, told);

  if (seenItems.length < unbilled.length || seenInvoices.length < billed.length)
    tellStaff(server, 'stay', stay.id, {
      about: uncheckedEnd,
      text: 'The stay is cancelled, but it still has charges. Somebody who may see them has to open "Payments" on this page.',
    });
}

/**
 * Tells the user which invoices of a cancelled stay are void when it is booked again. Schedules leave out the days on these invoices, so
 * staff have to decide whether the guest owes them after all. If the user can't see an invoice, a colleague reads it in the journey.
 */
export function tellVoid(server: Server, call: Call, stay: Stay): void {
  const { store } = call;
  const isSeen = readsAboutCharges(call) ? ownInvoices.reachedBy(call) : () => false;
  const found = invoicesFor(store, stay).filter(({ isVoid, total }) => isVoid && total > 0);
  const seen = found.filter(isSeen);
  const textOf = (invoice: StoredInvoice) =>
    `Invoice ${invoice.id} is void. If the guest owes it after all, ` +
    `${billsOthers(store, stay, invoice) ? 'charge it anew' : 'reactivate it'}.`;
  tellWarnings(server, call, 'invoices', stay.id, 'payments', seen.map(textOf));
  if (seen.length < found.length)
    tellStaff(server, 'stay', stay.id, {
      about: 'void invoices',
      text:
        'The stay is booked again, but it has a void invoice. If the guest owes it after all, somebody who may see the ' +
        'charges has to reactivate it or charge it anew.',
    });
}

/** The invoices with charges for this stay, whoever has to pay them. */
function invoicesFor(store: Store, { id }: Stay): StoredInvoice[] {
  const billed = itemsFor(store, id).flatMap((item) => shares(store).by('invoiceitemId', item.id));
  return [...new Set(billed.map(({ invoiceId }) => invoiceId))].flatMap(
    (invoiceId) => invoices(store).get(invoiceId ?? 0) ?? [],
  );
}

/** Whether an invoice has charges for other stays, too. */
const billsOthers = (store: Store, stay: Stay, { id }: StoredInvoice): boolean =>
  shares(store)
    .by('invoiceId', id)
    .some((share) => servedStay(itemOf(store, share)) !== stay.id);

/** How to correct an invoice. Only a sent invoice without payments can be voided. */
function wayOut(store: Store, stay: Stay, invoice: StoredInvoice): string {
  const { id, paid } = invoice;
  const status = statusNow(store, invoice);
  if (status === InvoiceStatus.paid)
    return `Invoice ${id} is paid. If money has to be given back, refund it on the invoice.`;
  if (paid > 0) return `Invoice ${id} is only partly paid. If the guest doesn't owe the rest, lower its charges.`;
  const isSent = mayBeVoided(status, paid);
  const ways = isSent
    ? ['void it', 'void it, and bill the others anew']
    : ['delete it', 'remove the charges of this stay from it'];
  return `Invoice ${id} is not paid. If the guest doesn't owe it, ${ways[Number(billsOthers(store, stay, invoice))]}.`;
}
