import { shownMoney } from '../../../../src/app/shared/money/money.model.ts';
import { customers } from '../../../platform/accounts.ts';
import { dayIn, shownDay, zoneOf } from '../../../platform/days.ts';
import { escapeHtml } from '../../../platform/html.ts';
import type { Store } from '../../../platform/store.ts';
import { companies } from '../../companies/companies.service.ts';
import { countries } from '../../core/countries.service.ts';
import { contactName, contacts, personName, type Contact } from '../../records/records.service.ts';
import { charges, itemOf, remainingNow, servedPerson, type StoredInvoice } from '../invoices.service.ts';

/** The lines and sums of an invoice: a caption, maybe a period, and an amount. */
export function invoiceLines(store: Store, invoice: StoredInvoice): [text: string, period: string, amount: string][] {
  const lines = charges(store)
    .by('invoiceId', invoice.id)
    .map((charge): [string, string, number] => {
      const item = itemOf(store, charge);
      const { invoiceitemname, startdate, enddate } = item;
      const name =
        charge.chargename === invoiceitemname ? invoiceitemname : `${invoiceitemname} (${charge.chargename})`;
      // A company that pays for several people has to see whose line it is.
      const person = servedPerson(store, item);
      const text = person === invoice.payeeId ? name : `${name} for ${contactName(store, person)}`;
      return [text, [...new Set([startdate, enddate])].map(shownDay).join(' to '), charge.price];
    });
  lines.push(['Subtotal', '', invoice.price], ['Tax', '', invoice.tax], ['Total', '', invoice.total]);
  if (invoice.paid) lines.push(['Paid', '', invoice.paid], ['Remaining', '', remainingNow(store, invoice)]);
  return lines.map(([text, period, amount]) => [text, period, shownMoney(amount)]);
}

export function linesAsHtml(store: Store, invoice: StoredInvoice): string {
  const rows = invoiceLines(store, invoice).map(([text, period, amount]) => {
    const caption = period ? escapeHtml(text) : `<b>${text}</b>`;
    return `<tr><td>${caption}</td><td>${period}</td><td style="text-align:right">${amount}</td></tr>`;
  });
  const head =
    '<tr><th style="text-align:left">Item</th><th style="text-align:left">Period</th><th style="text-align:right">Amount</th></tr>';
  return `<table style="width:100%">${head}${rows.join('')}</table>`;
}

/** Who pays for a company has its address on the invoice, unless that has none. */
function addressOf(store: Store, payee: Contact): string[] {
  const company = companies(store).get(payee.companyId ?? 0);
  const { buildingName, streetAddress1, streetAddress2, streetAddress3, streetAddress4 } = company ?? {};
  const streets = [buildingName, streetAddress1, streetAddress2, streetAddress3, streetAddress4];
  const town = [company?.city, company?.state, company?.postal || company?.zip];
  const country = countries.find(({ countryId }) => countryId === company?.countryId)?.countryName;
  const homeTown = [payee.city_home, payee.state_home, payee.postal_home];
  const lines = [...streets, ...town].some(Boolean)
    ? [...streets, town.filter(Boolean).join(' '), country]
    : [payee.address1_home, homeTown.filter(Boolean).join(' '), payee.country_home];
  return [company?.companyname, personName(payee), ...lines].flatMap((line) => line || []);
}

/** What the payee gets as a PDF. */
export function invoicePage(store: Store, invoice: StoredInvoice, isVoid: boolean): string {
  const address = addressOf(store, contacts(store).get(invoice.payeeId)!);
  const day = dayIn(zoneOf(store, invoice.customerId), invoice.createdDate);
  return [
    `<h2>${escapeHtml(customers(store).get(invoice.customerId)!.name)}</h2>`,
    `<h1>Invoice ${invoice.id}${isVoid ? ' (void)' : ''}</h1>`,
    `<p>${address.map(escapeHtml).join('<br>')}</p>`,
    `<p>Invoice date: ${shownDay(day)}<br>Due on ${shownDay(invoice.duedate)}</p>`,
    linesAsHtml(store, invoice),
  ].join('');
}
