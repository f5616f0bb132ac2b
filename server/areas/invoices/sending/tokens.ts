/*
 * Fills in the placeholders of invoice messages. Simple values come from a table of getters, while
 * the charges and the rates need code of their own and are added as a second set under the same
 * name. Most values are read from the invoice in `About`, but a rate is looked up from the stay
 * and works without an invoice.
 */
import { CustomerMessageType } from '../../../../src/app/guest-messages/stored-message.model.ts';
import { may } from '../../../../src/app/core/session/rights.model.ts';
import { dayNumber } from '../../../../src/app/invoices/pricing/pricing.model.ts';
import { shownMoney } from '../../../../src/app/shared/money/money.model.ts';
import { shownDay, todayOf } from '../../../platform/days.ts';
import type { Server } from '../../../platform/server.ts';
import type { Store } from '../../../platform/store.ts';
import { addTokens, tokenTable, type About } from '../../guest-messages/render.service.ts';
import { ratesForStay } from '../../rates/stay-rates.service.ts';
import { itemsFor, remainingNow, statusName, statusNow, type StoredInvoice } from '../invoices.service.ts';
import type { Period } from '../schedules/periods.service.ts';
import { invoiceLines, invoiceSums, linesAsHtml } from './document.ts';

/**
 * Extends the type where it is declared, without any effect at run time. The field is optional
 * because other messages are rendered with the same type.
 */
declare module '../../guest-messages/render.service.ts' {
  interface About {
    invoice?: StoredInvoice;
  }
}

export function addInvoiceTokens(server: Server): void {
  const { store } = server;
  const module = [CustomerMessageType.invoice];
  // Status and remaining amount are worked out when the message is rendered; the other values are
  // read from the stored invoice.
  addTokens(
    server,
    tokenTable('invoice', { title: 'Invoice', module }, ({ invoice }) => invoice, {
      number: ['Invoice Number', ({ id }) => id],
      status: ['Invoice Status', (invoice) => statusName(statusNow(store, invoice))],
      duedate: ['Due Date', ({ duedate }) => shownDay(duedate)],
      subtotal: ['Subtotal', ({ price }) => shownMoney(price)],
      tax: ['Tax', ({ tax }) => shownMoney(tax)],
      total: ['Total', ({ total }) => shownMoney(total)],
      paid: ['Paid', ({ paid }) => shownMoney(paid)],
      remaining: ['Remaining', (invoice) => shownMoney(remainingNow(store, invoice))],
    }),
  );
  addTokens(server, {
    name: 'invoice',
    offers: () => [
      { title: 'Invoice', module, values: [{ title: 'Table of Charges', value: '[invoice.charges]', module }] },
      { title: 'Financials', values: [{ title: 'Rate', value: '[invoice.rate:_ratetypeId|_timeframe]' }] },
    ],
    fill(field, about) {
      if (field.startsWith('rate:')) return rateOf(store, about, field.slice('rate:'.length));
      if (field !== 'charges') return undefined;
      if (!about.invoice) return '';
      // Empty cells are dropped from the plain text: "Room", "" and "400" become "Room  400".
      const lines = [...invoiceLines(store, about.invoice), ...invoiceSums(store, about.invoice)].map((line) =>
        line.filter(Boolean).join('  '),
      );
      return { html: linesAsHtml(store, about.invoice), text: lines.join('\n') };
    },
  });
}

/**
 * The text for a rate placeholder: the stay's own rate, or else the base price that it is charged. Examples: "1" is rate type 1
 * today, "1|30" in 30 days, "1|2030-01-15" on that day, "1|LATEST" the last one.
 */
function rateOf(store: Store, { stay, sender, customer }: About, asked: string): string {
  // The right is checked only if there is a sender. Without one, the rate is shown.
  if (!stay || (sender && !may(sender, 'invoices'))) return '';
  const [type, when = '0'] = asked.split('|');
  // If two rates are valid on the same day, the first one counts. Of two charges, it is the one that begins later.
  const own = ratesForStay(store, stay, Number(type)).filter(({ stayId }) => stayId);
  // Charges with a price of zero or less don't count. If two begin on the same day, the one with
  // the higher id comes first.
  const items = itemsFor(store, stay.id)
    .filter(({ ratetypeId, price }) => ratetypeId === Number(type) && price > 0)
    .sort((a, b) => b.startdate.localeCompare(a.startdate) || b.id - a.id);
  // A whole number counts days from today and may be negative: "-7" is a week ago. Other text is
  // read as a day, but for "LATEST" that result is not used.
  const day = /^-?\d+$/.test(when) ? dayNumber(todayOf(store, customer.id)) + Number(when) : dayNumber(when);
  // "LATEST" looks for the day on which the last period of the given list begins. An empty list
  // finds nothing, which lets the next source have its turn.
  const holding = <T extends Period>(periods: T[]) => {
    const lastStart = Math.max(...periods.map(({ startdate }) => dayNumber(startdate)));
    const wanted = when === 'LATEST' ? lastStart : day;
    return periods.find(({ startdate, enddate }) => dayNumber(startdate) <= wanted && wanted <= dayNumber(enddate));
  };
  // The stay's own rate wins even if a charge begins later, also for "LATEST".
  return shownMoney(holding(own)?.price ?? holding(items)?.baseprice);
}
