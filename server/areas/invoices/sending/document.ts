/*
 * Renders a stored invoice as one HTML string, reading the store without changing it.
 * `invoicePage` puts sender, payee and dates around the table from `linesAsHtml`, which in turn
 * gets its text from `invoiceLines` and `invoiceSums`. Lines, taxes and the sender's building all
 * come from the shares of the invoice. Values stay plain text until they are placed in the markup,
 * and are escaped there.
 */
import type { TaxRate } from '../../../../src/app/invoices/invoice-item.model.ts';
import { itemPeriod } from '../../../../src/app/invoices/pricing/naming.model.ts';
import { asPercent } from '../../../../src/app/invoices/tax-rates/tax-rate.model.ts';
import type { AddressRecord } from '../../../../src/app/labels/label.model.ts';
import { shownDate } from '../../../../src/app/shared/dates/shown-date.model.ts';
import { shownMoney, sum } from '../../../../src/app/shared/money/money.model.ts';
import { customers } from '../../../platform/accounts.ts';
import { dayIn, zoneOf } from '../../../platform/days.ts';
import { escapeHtml } from '../../../platform/html.ts';
import type { Store } from '../../../platform/store.ts';
import { companies } from '../../companies/companies.service.ts';
import { countries } from '../../core/countries.service.ts';
import { logoAddress } from '../../files/attachments.service.ts';
import { type Contact, contactName, contacts, personName } from '../../records/records.service.ts';
import { roomOn } from '../../records/room-nights.service.ts';
import { findBuilding, realRoom, type Room } from '../../rooms/rooms.service.ts';
import {
  itemOf,
  remainingNow,
  servedPerson,
  shares,
  stayFor,
  type StoredInvoice,
  type StoredItem,
} from '../invoices.service.ts';

const sharesOf = (store: Store, invoice: StoredInvoice) => shares(store).by('invoiceId', invoice.id);

/** The guest's room at the beginning of the item. */
function roomOf(store: Store, item: StoredItem): Room | undefined {
  // The room is the one on the item's first day, so a move during the period doesn't show on the
  // line. Without a stay there is no room, and the cell stays empty.
  const stay = stayFor(store, item);
  return stay && realRoom(store, { roomId: roomOn(stay, item.startdate) });
}

/** The lines of an invoice: the item, the room, the period and the amount. */
export const invoiceLines = (
  store: Store,
  invoice: StoredInvoice,
): [text: string, room: string, period: string, amount: string][] =>
  sharesOf(store, invoice).map((share) => {
    const item = itemOf(store, share);
    const { invoiceitemname } = item;
    // A share with its own name shows both: "Half" of the item "Rent" becomes "Rent (Half)".
    const name = share.chargename === invoiceitemname ? invoiceitemname : `${invoiceitemname} (${share.chargename})`;
    // A company that pays for several guests must see for whom each line is.
    const person = servedPerson(store, item);
    const text = person === invoice.payeeId ? name : `${name} for ${contactName(store, person)}`;
    const room = roomOf(store, item)?.LocationNumber ?? '';
    return [text, room, itemPeriod(item), shownMoney(share.price)];
  });

/**
 * The first rate that is set wins: percentage, then nightly, then daily.
 */
function rateText({ taxratepercentage, taxratenightly, taxratedaily }: TaxRate): string {
  if (taxratepercentage) return `${asPercent(taxratepercentage)}%`;
  return taxratenightly ? `${shownMoney(taxratenightly)} a night` : `${shownMoney(taxratedaily)} a day`;
}

/** The totals below the lines, with a line for each tax. The last one is the amount due. */
export function invoiceSums(store: Store, invoice: StoredInvoice): [text: string, amount: string][] {
  // The shown text is the key, so shares with the same tax name and rate are added up in one line:
  // 3 and 4.5 under "City tax (5%)" give 7.5. The same name with another rate gets its own line.
  // The lines keep the order in which the shares first mention them.
  const taxes = new Map<string, number[]>();
  for (const rate of sharesOf(store, invoice).flatMap(({ taxrates }) => taxrates)) {
    const text = `${rate.taxrateTypeName} tax (${rateText(rate)})`;
    taxes.set(text, [...(taxes.get(text) ?? []), rate.tax ?? 0]);
  }
  // Taxes that add up to zero are dropped. `linesAsHtml` prints the last entry in bold, so the
  // amount due must stay at the end.
  const sums: [string, number][] = [
    ['Subtotal', invoice.price],
    ...[...taxes].map(([text, parts]): [string, number] => [text, sum(parts)]).filter(([, tax]) => tax),
    ['Total', invoice.total],
    ['Paid', -invoice.paid],
    ['Amount due', remainingNow(store, invoice)],
  ];
  // Only "Paid" is left out when it is zero. The other sums are shown even then.
  return sums.filter(([text]) => text !== 'Paid' || invoice.paid).map(([text, amount]) => [text, shownMoney(amount)]);
}

/**
 * The lines as HTML. Each cell has its own styles, because mail programs ignore style sheets. The preview of a mail in the journey
 * finds the table by its class.
 */
export function linesAsHtml(store: Store, invoice: StoredInvoice): string {
  const ruled = 'border-bottom:1px solid #999';
  const right = 'text-align:right';
  const row = (...cells: string[]) => `<tr>${cells.join('')}</tr>`;
  const heading = (text: string, style: string) => `<th style="text-align:left;${ruled};${style}">${text}</th>`;
  // Escapes its text, so it takes plain text only. `heading` doesn't escape, because its texts are
  // fixed.
  const cell = (text: string, style = '', columns = 1) =>
    `<td colspan="${columns}" style="${style}">${escapeHtml(text)}</td>`;

  const head = row(
    heading('Item', 'width:40%'),
    heading('Room', 'width:12%'),
    heading('Period', 'width:30%'),
    heading('Amount', `width:18%;${right}`),
  );
  const lines = invoiceLines(store, invoice).map(([text, room, period, amount]) =>
    row(cell(text, ruled), cell(room, ruled), cell(period, ruled), cell(amount, `${ruled};${right}`)),
  );
  const sums = invoiceSums(store, invoice).map(([text, amount], index, { length }) => {
    // The style must end with a semicolon, because `right` is appended to it directly.
    const style = index === length - 1 ? 'font-weight:bold;font-size:13pt;' : '';
    // One empty cell, one over two columns and the amount fill the four columns of the head.
    return row(cell(''), cell(text, style, 2), cell(amount, style + right));
  });
  return `<table class="invoice-lines" style="width:100%;margin-top:12px;border-collapse:collapse"><thead>${head}</thead><tbody>${lines.join('')}${sums.join('')}</tbody></table>`;
}

/**
 * The default covers undefined but not null, so callers turn null into undefined first.
 */
function addressLines(address: AddressRecord = {}): string[] {
  const { buildingName, streetAddress1, streetAddress2, streetAddress3, streetAddress4, countryId } = address;
  const streets = [buildingName, streetAddress1, streetAddress2, streetAddress3, streetAddress4];
  const town = [address.city, address.state, address.postal || address.zip].filter(Boolean).join(' ');
  const lines = [...streets, town].flatMap((line) => line || []);
  const country = countries.find((country) => country.countryId === countryId)?.countryName;
  // A country alone doesn't count as an address. The list stays empty then, and `payeeLines` falls
  // back to the home address.
  return lines.length && country ? [...lines, country] : lines;
}

/** The payee's address lines. A payee of a company gets the company's address, if it has one. */
function payeeLines(store: Store, payee: Contact): string[] {
  const company = companies(store).get(payee.companyId ?? 0);
  const lines = addressLines(company);
  const homeTown = [payee.city_home, payee.state_home, payee.postal_home];
  const home = [payee.address1_home, homeTown.filter(Boolean).join(' '), payee.country_home];
  // The company's name is shown even if its address is empty and the home address is used.
  return [company?.companyname, personName(payee), ...(lines.length ? lines : home)].flatMap((line) => line || []);
}

/** The invoice as HTML, from which the PDF is created. */
export function invoicePage(store: Store, stored: StoredInvoice, isVoid: boolean): string {
  // The flag comes from the caller, because the preview of a void message renders the page before
  // the invoice is void. `checkPages` in `send.ts` renders the page again and compares the HTML
  // exactly, so nothing here may depend on the current time: an unchanged invoice would be refused
  // as changed.
  const invoice = { ...stored, isVoid };
  const { name } = customers(store).get(invoice.customerId)!;
  // The first share that has a room decides which building is named as the sender.
  const [room] = sharesOf(store, invoice).flatMap((share) => roomOf(store, itemOf(store, share)) ?? []);
  const building = findBuilding(store, room);
  const sender = [name, building?.valuename, ...addressLines(building?.address ?? undefined)].flatMap(
    (line) => line || [],
  );
  // The day in the customer's time zone, which can differ from the UTC day around midnight.
  const day = dayIn(zoneOf(store, invoice.customerId), invoice.createdDate);
  // Escapes each text before joining, so that the line breaks remain markup. `columns` expects
  // finished HTML.
  const lines = (texts: string[]) => texts.map(escapeHtml).join('<br>');
  const columns = (left: string, right: string) =>
    `<table style="width:100%"><tr><td>${left}</td><td style="text-align:right">${right}</td></tr></table>`;
  return [
    columns(`<img src="${logoAddress}" alt="${escapeHtml(name)}" height="40">`, lines(sender)),
    `<h1>Invoice ${invoice.id}${isVoid ? ' (void)' : ''}</h1>`,
    columns(
      lines(payeeLines(store, contacts(store).get(invoice.payeeId)!)),
      `Invoice date: ${shownDate(day, 'longDay')}<br><b>Due on ${shownDate(invoice.duedate, 'longDay')}</b>`,
    ),
    linesAsHtml(store, invoice),
  ].join('');
}
