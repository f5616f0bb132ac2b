import { shownMoney } from '../../../../src/app/shared/money/money.model.ts';
import { customers } from '../../../platform/accounts.ts';
import { shownDay } from '../../../platform/days.ts';
import { escapeHtml } from '../../../platform/html.ts';
import type { Store } from '../../../platform/store.ts';
import { contactName, contacts, personName } from '../../records/records.service.ts';
import { charges, itemOf, personOf, remainingNow, type StoredInvoice } from '../invoices.service.ts';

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
      const person = personOf(store, item);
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

/** What the payee gets as a PDF. */
export function invoicePage(store: Store, invoice: StoredInvoice, isVoid: boolean): string {
  const payee = contacts(store).get(invoice.payeeId)!;
  const town = [payee.city_home, payee.state_home, payee.postal_home].filter(Boolean).join(' ');
  const address = [personName(payee), payee.address1_home, town, payee.country_home].filter(Boolean);
  return [
    `<h2>${escapeHtml(customers(store).get(invoice.customerId)!.name)}</h2>`,
    `<h1>Invoice ${invoice.id}${isVoid ? ' (void)' : ''}</h1>`,
    `<p>${address.map((line) => escapeHtml(line!)).join('<br>')}</p>`,
    `<p>Due on ${shownDay(invoice.duedate)}</p>`,
    linesAsHtml(store, invoice),
  ].join('');
}
