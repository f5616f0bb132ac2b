/*
 * Reports the invoices with a balance other than zero, as a list and as sums by age. Both reports
 * and the detail take their rows from openRows, so they follow the same balances. ageOf puts each
 * row into one group, whose name is the label in the chart, the key of the sums and the category
 * that a click sends back.
 */
import { remainingOf } from '../../../../src/app/invoices/pricing/totals.model.ts';
import { sum } from '../../../../src/app/shared/money/money.model.ts';
import { calendarOf, daysBetween, shownDay } from '../../../platform/days.ts';
import type { Asker } from '../../../platform/owned.ts';
import { ownInvoices, statusName, statusOf } from '../../invoices/invoices.service.ts';
import type { Report, ReportTable } from '../report.ts';
import { invoiceCells, invoiceLink } from './invoice-rows.ts';

export const openInvoices: Report = {
  reportId: 6,
  reportname: 'Open Invoices',
  reportdescription:
    'Invoices that are not paid in full. The longest overdue come first. Invoices with too much money paid come last.',
  access: 'invoices',
  parameters: [],
  link: invoiceLink,
  compute: (asker) => table(openRows(asker)),
};

/**
 * This group is not one of the ages, because the sign of the balance decides it and not the number
 * of days.
 */
const paidTooMuch = 'Paid too much';

/** The groups of the report, each with its highest number of overdue days. */
const ages = Object.entries({
  'Not overdue': 0,
  '1–14 days': 14,
  '15–30 days': 30,
  '31–60 days': 60,
  'Over 60 days': Infinity,
});

export const receivables: Report = {
  reportId: 7,
  reportname: 'Receivables by Age',
  reportdescription: 'Unpaid money by the time that it is overdue, and money that was paid too much',
  access: 'invoices',
  parameters: [],
  chart: { reporttypename: 'Horizontal Bar Chart', axis: 'Balance', unit: 'money' },
  // The rows follow the fixed list of groups and not the invoices found, so a group without
  // invoices keeps its place in the chart.
  compute(asker) {
    const byAge = Map.groupBy(openRows(asker), ageOf);
    return {
      labels: ['Overdue', 'Balance'],
      moneyColumns: ['Balance'],
      tabulardata: [...ages.map(([age]) => age), paidTooMuch].map((age) => ({
        Overdue: age,
        Balance: sum(byAge.get(age)?.map((row) => row.Balance) ?? []),
      })),
    };
  },
  detail: {
    reportId: 107,
    reportname: 'Open Invoices',
    link: invoiceLink,
    compute: (asker, category) => table(openRows(asker).filter((row) => ageOf(row) === category)),
  },
};

type OpenRow = ReturnType<typeof openRows>[number];

/**
 * The ages must rise, because the first one that is high enough wins: 20 days pass by 0 and 14 and
 * stop at 30. Infinity makes sure that one is found. A negative balance is tested first, since its
 * days are 0 and it would otherwise count as not overdue.
 */
const ageOf = (row: OpenRow): string =>
  row.Balance < 0 ? paidTooMuch : ages.find(([, most]) => row['Days Overdue'] <= most)![0];

/**
 * Only the signs of the balances are compared, so amounts don't affect the order: 50 comes before
 * -20, and 50 and 900 are ordered by their due days.
 */
function openRows(asker: Asker) {
  const today = calendarOf(asker)();
  return ownInvoices
    .list(asker)
    .map((invoice) => {
      // The balance depends on the status, and the status on today, so the same day is used for
      // all invoices and for the overdue days.
      const status = statusOf(invoice, today);
      return { invoice, status, balance: remainingOf(invoice.total, invoice.paid, status) };
    })
    .filter(({ balance }) => balance)
    .sort((a, b) => Math.sign(b.balance) - Math.sign(a.balance) || a.invoice.duedate.localeCompare(b.invoice.duedate))
    .map(({ invoice, status, balance }) => ({
      ...invoiceCells(asker.store, invoice),
      Status: statusName(status),
      Due: shownDay(invoice.duedate),
      'Days Overdue': balance > 0 ? Math.max(0, daysBetween(invoice.duedate, today)) : 0,
      Total: invoice.total,
      Paid: invoice.paid,
      Balance: balance,
    }));
}

const table = (tabulardata: OpenRow[]): ReportTable => ({
  labels: ['Invoice', 'Payee', 'Status', 'Due', 'Days Overdue', 'Total', 'Paid', 'Balance', 'Company'],
  moneyColumns: ['Total', 'Paid', 'Balance'],
  tabulardata,
});
