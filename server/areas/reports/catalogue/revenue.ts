/*
 * Adds up the invoiced shares by month and rate type, with the tax in its own column, and lists
 * the shares behind a clicked month. Both views use months, which dates the shares of all invoices
 * that aren't void and groups them by calendar month. The columns are not fixed but come from the
 * rate types found in the chosen months.
 */
import { DateTime } from 'luxon';

import { sum } from '../../../../src/app/shared/money/money.model.ts';
import { calendarOf, shownDay } from '../../../platform/days.ts';
import type { Asker } from '../../../platform/owned.ts';
import { rateTypeName } from '../../core/rate-types.service.ts';
import { billedAt, itemOf, ownInvoices, shares } from '../../invoices/invoices.service.ts';
import type { Chosen, Report } from '../report.ts';
import { span } from './calendar.ts';
import { invoiceCells, invoiceLink } from './invoice-rows.ts';

const past = span(41, 'Months', 'Counted back from this one', 60);

export const revenue: Report = {
  reportId: 4,
  reportname: 'Revenue by Month',
  reportdescription: "Invoiced money by rate type, and the taxes. Void invoices don't count.",
  access: 'invoices',
  parameters: [past.parameter],
  chart: { reporttypename: 'Stacked Column Chart', axis: 'Invoiced', unit: 'money' },
  compute(asker, chosen) {
    const all = months(asker, chosen);
    // The set keeps the order in which the types first appear, beginning with the oldest month. A
    // type without charges in the period gets no column.
    const types = [...new Set(all.flatMap(({ rows }) => rows.map((row) => row['Rate Type'])))];
    return {
      labels: ['Month', ...types, 'Tax'],
      moneyColumns: [...types, 'Tax'],
      tabulardata: all.map(({ month, rows }) => {
        const priceOf = (type: string) => sum(rows.filter((row) => row['Rate Type'] === type).map((row) => row.Price));
        // Each month gets a price for every type, even one that it has no charges for, so that all
        // rows fit the same columns.
        const prices = Object.fromEntries(types.map((type) => [type, priceOf(type)]));
        return { Month: month, ...prices, Tax: sum(rows.map((row) => row.Tax)) };
      }),
    };
  },
  detail: {
    reportId: 104,
    reportname: 'Invoiced Charges',
    link: invoiceLink,
    // The months are built again from the chosen values, and the category is matched with their
    // shown names.
    compute: (asker, category, chosen) => ({
      labels: ['Invoice', 'Date', 'Payee', 'Charge', 'Rate Type', 'Price', 'Tax', 'Company'],
      moneyColumns: ['Price', 'Tax'],
      tabulardata: months(asker, chosen).find(({ month }) => month === category)?.rows ?? [],
    }),
  },
};

/** The months with their charges, beginning with the oldest. */
function months(asker: Asker, chosen: Chosen) {
  const { store } = asker;
  const dayOf = calendarOf(asker);
  const standing = ownInvoices.list(asker).filter(({ isVoid }) => !isVoid);
  const billed = standing.flatMap((invoice) =>
    shares(store)
      .by('invoiceId', invoice.id)
      .map((share) => ({ invoice, share, day: dayOf(billedAt(share, invoice)) })),
  );
  // The key is the year and month of the day: 2024-05-17 becomes 2024-05, the same form as yyyy-MM
  // below.
  const byMonth = Map.groupBy(billed, ({ day }) => day.slice(0, 7));
  // Luxon falls back to the last day of a shorter month, so one month before 2024-03-31 is
  // 2024-02-29 and no month is skipped. The fixed locale keeps the names of months the same in the
  // report and in its detail.
  return past
    .steps(asker, chosen)
    .reverse()
    .map((step) => DateTime.fromISO(dayOf(), { locale: 'en' }).minus({ months: step }))
    .map((month) => ({
      month: month.toFormat('MMM yyyy'),
      rows: (byMonth.get(month.toFormat('yyyy-MM')) ?? []).map(({ invoice, share, day }) => ({
        ...invoiceCells(store, invoice),
        Date: shownDay(day),
        Charge: share.chargename,
        'Rate Type': rateTypeName(itemOf(store, share).ratetypeId),
        Price: share.price,
        Tax: share.tax,
      })),
    }));
}
