/*
 * Registers a source of journey entries that turns invoices into timeline rows. For each request
 * it collects invoice ids from the shares of the stays and, without a single stay, from the
 * contact's own shares and the invoices that the contact pays. It then loads these invoices for
 * the user and builds one entry for each.
 */
import { may } from '../../../../src/app/core/session/rights.model.ts';
import type { JourneyEntry } from '../../../../src/app/records/open-record.model.ts';
import { escapeHtml } from '../../../platform/html.ts';
import type { Server } from '../../../platform/server.ts';
import { showInJourney } from '../../journey/timeline.service.ts';
import { invoices, itemOf, ownInvoices, remainingNow, shares, sharesOn } from '../invoices.service.ts';
import { invoiceHead } from './replies.ts';

/**
 * Adds invoices to the journeys of the records that they bill. A contact's journey also shows invoices that the contact pays.
 */
export function addToJourneys(server: Server): void {
  const { store } = server;
  showInJourney(server, ({ stay, stays, contact }, { user }) => {
    // Both rights are needed. Without them the journey simply gets no invoice entries, not an
    // error.
    if (!may(user, 'invoices') || !may(user, 'recordJourney')) return [];
    const billed = stays.flatMap(({ id }) => sharesOn(store, { stayId: id, contactId: null }));
    if (!stay) billed.push(...sharesOn(store, { stayId: null, contactId: contact.id }));
    const paid = stay ? [] : invoices(store).by('payeeId', contact.id);
    const ids = [...billed.map(({ invoiceId }) => invoiceId), ...paid.map(({ id }) => id)];
    // An invoice can be reached through several shares and through its payee, but the set lets it
    // appear once. Ids for which `find` has no invoice for this user drop out.
    return [...new Set(ids)]
      .flatMap((id) => ownInvoices.find({ store, user }, id) ?? [])
      .map((invoice): JourneyEntry => {
        const { name, invoicestatusName, duedate } = invoiceHead(store, invoice);
        // Takes all shares of the invoice, not just those that led to it, so the entry can also
        // name items of other people on the same invoice.
        const lines = shares(store).by('invoiceId', invoice.id);
        return {
          type: 'invoice',
          id: invoice.id,
          status: 1,
          timestamp: invoice.createdDate,
          name: escapeHtml([...new Set(lines.map((share) => itemOf(store, share).invoiceitemname))].join('\n')),
          invoiceStatus: invoicestatusName,
          invoiceTotal: invoice.total,
          unpaidAmt: remainingNow(store, invoice),
          payeeName: name,
          invoiceDueDate: duedate,
        };
      });
  });
}
