/*
 * Adds up the money paid on invoices for each day up to today and lists the payments behind a
 * clicked day. paymentRows gives each payment its day as shown text. This text connects the
 * payments with the days of the chart and with the clicked category, so all of them must be
 * formatted by shownDay.
 */
import { sum } from '../../../../src/app/shared/money/money.model.ts';
import { calendarOf, dayPlus, shownDay } from '../../../platform/days.ts';
import type { Asker } from '../../../platform/owned.ts';
import { isMoney, ownInvoices, payments } from '../../invoices/invoices.service.ts';
import { paymentMethodName } from '../../invoices/setup/payment-methods.service.ts';
import type { Report } from '../report.ts';
import { span } from './calendar.ts';
import { invoiceCells, invoiceLink } from './invoice-rows.ts';

const past = span(51, 'Days', 'Counted back from today', 366);

export const paymentsReceived: Report = {
  reportId: 5,
  reportname: 'Payments by Day',
  reportdescription: "Payments on invoices each day, minus refunds. Credit memos don't count.",
  access: 'invoices',
  parameters: [past.parameter],
  chart: { reporttypename: 'Bar Chart', axis: 'Paid', unit: 'money' },
  compute(asker, chosen) {
    const byDay = Map.groupBy(paymentRows(asker), (row) => row.Day);
    const today = calendarOf(asker)();
    // The steps count backwards: on 2024-05-10, a choice of 3 gives the 10th, 9th and 8th. They
    // are reversed below so that the oldest day comes first. Days without payments keep their row.
    const days = past.steps(asker, chosen).map((step) => shownDay(dayPlus(today, { days: -step })));
    return {
      labels: ['Day', 'Paid'],
      moneyColumns: ['Paid'],
      tabulardata: days.reverse().map((Day) => ({ Day, Paid: sum(byDay.get(Day)?.map((row) => row.Amount) ?? []) })),
    };
  },
  detail: {
    reportId: 105,
    reportname: 'Payments',
    link: invoiceLink,
    // The chosen number of days isn't needed, because the category already names the day.
    compute: (asker, category) => ({
      labels: ['Invoice', 'Payee', 'Method', 'Amount', 'Company'],
      moneyColumns: ['Amount'],
      tabulardata: paymentRows(asker).filter((row) => row.Day === category),
    }),
  },
};

/**
 * An invoice appears once for each of its payments. The time of a payment is first turned into a
 * day of the asker's calendar and then formatted.
 */
function paymentRows(asker: Asker) {
  const dayOf = calendarOf(asker);
  return ownInvoices.list(asker).flatMap((invoice) =>
    payments(asker.store)
      .by('invoiceId', invoice.id)
      .filter(isMoney)
      .map(({ paymentdate, paymentmethodId, paymentamount }) => ({
        ...invoiceCells(asker.store, invoice),
        Day: shownDay(dayOf(paymentdate)),
        Method: paymentMethodName(asker.store, paymentmethodId),
        Amount: paymentamount,
      })),
  );
}
