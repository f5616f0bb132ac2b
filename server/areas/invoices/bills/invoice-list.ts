/*
 * Answers the request for the invoice list: it finds the matching invoices, cuts out the page and
 * turns each invoice into a row with its payee's company and its linked stays. The filtering is
 * left to findInvoices, so paging applies to the filtered list.
 */
import type { InvoiceRow, LinkedStay } from '../../../../src/app/invoices/invoice.model.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { field } from '../../../platform/fields.ts';
import type { Asker } from '../../../platform/owned.ts';
import { companies } from '../../companies/companies.service.ts';
import { contactOf, contacts, linkableStays } from '../../records/records.service.ts';
import { findBuilding, realRoom } from '../../rooms/rooms.service.ts';
import { itemOf, shares, stayIdOf, type StoredInvoice } from '../invoices.service.ts';
import { findInvoices, invoiceFilter } from './invoice-filter.service.ts';
import { invoiceHead, pageOf } from './replies.ts';

const invoicesAPage = 50;

/**
 * The page is added to the filter's own fields, so one request carries both and `call.sent` can be
 * passed on as the filter.
 */
export const invoiceListRequest = { ...invoiceFilter, page: field.wholeNumber(1).optional() };

/** A page of the matching invoices, or all of them if no page is given. */
export function listInvoices(call: Call<typeof invoiceListRequest>): InvoiceRow[] {
  const { page } = call.sent;
  const found = findInvoices(call, call.sent);
  // Without a page, everything is one page as long as the list. An empty list would give a page
  // size of 0, so 1 is used instead.
  return pageOf(found, page ?? 1, page ? invoicesAPage : found.length || 1, (invoice) => row(call, invoice));
}

/**
 * The payee has to exist, while a company is optional: a payee without one is looked up as company
 * 0, and the name is left undefined if there is none.
 */
function row(asker: Asker, invoice: StoredInvoice): InvoiceRow {
  const { price, tax, total, paid, payeeId } = invoice;
  const payee = contacts(asker.store).get(payeeId)!;
  return {
    ...invoiceHead(asker.store, invoice),
    price,
    tax,
    total,
    paymentamount: paid,
    companyname: companies(asker.store).get(payee.companyId ?? 0)?.companyname,
    stripeCustomerId: Number(payee.stripeCustomer) ? `cus_local_${payeeId}` : null,
    linked: linkedStays(asker, invoice),
  };
}

/**
 * Goes from the invoice's shares to their items and on to the stays. The path is needed because an
 * invoice can bill several stays.
 */
function linkedStays(asker: Asker, invoice: StoredInvoice): LinkedStay[] {
  const { store } = asker;
  const items = shares(store)
    .by('invoiceId', invoice.id)
    .map((share) => itemOf(store, share));
  // Two charges of one stay give the same id twice, and the set keeps one. Stays that the user
  // can't access are dropped, so a row may list fewer stays than the invoice bills.
  return [...new Set(items.map(stayIdOf))]
    .flatMap((id) => linkableStays.find(asker, id) ?? [])
    .map((stay) => {
      const { firstName, lastName } = contactOf(store, stay);
      // A stay may have no room, and a room no known building or address. The row then has null in
      // those places.
      const room = realRoom(store, stay);
      const building = findBuilding(store, room);
      return {
        customerGuestInstanceId: stay.id,
        firstname: firstName,
        lastname: lastName,
        LocationNumber: room?.LocationNumber ?? null,
        buildingName: building?.valuename ?? null,
        buildingLocation: building?.address?.city ?? null,
      };
    });
}
