/*
 * Turns the filter fields of a request into tests and returns the invoices that pass them. Each
 * field that was filled in gives one test, and an invoice has to pass them all. The dates and the
 * amounts are each combined into a single test, filed under startDate and invoiceAmount1, and the
 * other fields only shape these two. What the user may see is decided by ownInvoices before a test
 * runs.
 */
import { amountComparisons, type InvoiceFilter } from '../../../../src/app/invoices/invoice.model.ts';
import { writtenAmount } from '../../../../src/app/shared/money/written-amount.model.ts';
import { todayOf, withinDays, zoneOf } from '../../../platform/days.ts';
import { field, type FieldsOf, type Sent } from '../../../platform/fields.ts';
import { passes, type TestsOf } from '../../../platform/lists.ts';
import type { Asker } from '../../../platform/owned.ts';
import { Refusal } from '../../../platform/refusal.ts';
import { contacts } from '../../records/records.service.ts';
import { ownInvoices, statusOf, type StoredInvoice } from '../invoices.service.ts';

export const invoiceFilter = {
  payeeId: field.id().optional(),
  invoicestatusId: field.id().optional(),
  invoiceId: field.text(100).optional(),
  dateType: field.oneOf(['created', 'paid']).or('created'),
  startDate: field.day().optional(),
  endDate: field.day().optional(),
  searchByAmt: field.oneOf(amountComparisons).or('EqualTo'),
  invoiceAmount1: field.text(100).optional().like('1'),
  invoiceAmount2: field.text(100).optional().like('1'),
  companyIds: field.list(field.id()),
} satisfies FieldsOf<InvoiceFilter, 'companyId' | 'companies' | 'guestId' | 'serviceItemId'>;

type Filter = Sent<typeof invoiceFilter>;
type Test = (invoice: StoredInvoice) => boolean;
/** Fields that only say how the day or the amount is tested. */
type OtherField = 'dateType' | 'endDate' | 'searchByAmt' | 'invoiceAmount2';

/** The invoices that match the filter and that the user may see, newest first. */
export function findInvoices(asker: Asker, filter: Filter): StoredInvoice[] {
  const { store, user } = asker;
  const { payeeId, invoicestatusId, invoiceId, companyIds } = filter;
  const [today, people] = [todayOf(store, user.customerId), contacts(store)];
  // Made before the search, so an amount that isn't a number is refused even if there are no
  // invoices.
  const fitsAmount = amountTest(filter);

  // An empty field gives a falsy value instead of a test and so doesn't restrict the list. The
  // status is worked out for today, since an invoice can become past due without being saved. An
  // id may be typed as "#12" or "12", and other text becomes NaN, which equals no id. A payee
  // without a company counts as company 0.
  const tests: TestsOf<typeof invoiceFilter, Test, OtherField> = {
    payeeId: payeeId && ((invoice) => invoice.payeeId === payeeId),
    invoicestatusId: invoicestatusId && ((invoice) => statusOf(invoice, today) === invoicestatusId),
    invoiceId: invoiceId && (({ id }) => id === Number(invoiceId.replace('#', ''))),
    companyIds: companyIds.length && ((invoice) => companyIds.includes(people.get(invoice.payeeId)!.companyId ?? 0)),
    startDate: dayTest(asker, filter),
    invoiceAmount1: ({ total }) => fitsAmount(total),
  };
  // `filter` makes a new array, so reversing it leaves the listed one as it was.
  return ownInvoices.list(asker).filter(passes(tests)).reverse();
}

/** Whether a moment lies between two days in the customer's time zone. Both days are included. */
function dayTest({ store, user }: Asker, { dateType, startDate, endDate }: Filter): Test {
  // One of the days is enough, so an end date also works without a start date.
  if (!startDate && !endDate) return () => true;
  const isWithin = withinDays(zoneOf(store, user.customerId), startDate, endDate);
  return ({ createdDate, paidOn }) => {
    const moment = dateType === 'paid' ? paidOn : createdDate;
    // An invoice without a payment date fits no period when the dates are about payments.
    return moment !== null && isWithin(moment);
  };
}

/**
 * Between includes both limits, and a missing one is open: 500 without a second amount means 500
 * or more. GreaterThan and LessThan exclude the amount itself. Without a first amount, the other
 * comparisons let everything pass.
 */
function amountTest({ searchByAmt, invoiceAmount1, invoiceAmount2 }: Filter): (total: number) => boolean {
  const first = typedAmount(invoiceAmount1);
  if (searchByAmt === 'Between') {
    // Read only here, so an unreadable second amount doesn't matter to the other comparisons.
    const second = typedAmount(invoiceAmount2);
    return (total) => total >= (first ?? -Infinity) && total <= (second ?? Infinity);
  }
  if (first === null) return () => true;
  if (searchByAmt === 'EqualTo') return (total) => total === first;
  return searchByAmt === 'GreaterThan' ? (total) => total > first : (total) => total < first;
}

/**
 * Null means that nothing was typed. "1,000" becomes 1000, and text that gives no finite number is
 * refused with 400.
 */
function typedAmount(text: string | null): number | null {
  if (text === null) return null;
  const amount = writtenAmount(text);
  if (!Number.isFinite(amount)) throw new Refusal(400, `The filter's invoice amount "${text}" is not a number`);
  return amount;
}
