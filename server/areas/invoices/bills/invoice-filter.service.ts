import { amountComparisons } from '../../../../src/app/invoices/invoice.model.ts';
import { writtenAmount } from '../../../../src/app/shared/money/written-amount.model.ts';
import { todayOf, withinDays, zoneOf } from '../../../platform/days.ts';
import { field, type Sent } from '../../../platform/fields.ts';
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
};

type Filter = Sent<typeof invoiceFilter>;

/** The invoices that match the filter and that the user may see, newest first. */
export function findInvoices(asker: Asker, filter: Filter): StoredInvoice[] {
  const { store, user } = asker;
  const { payeeId, invoicestatusId, invoiceId, companyIds } = filter;
  const [today, people] = [todayOf(store, user.customerId), contacts(store)];
  const [fitsDays, fitsAmount] = [dayTest(asker, filter), amountTest(filter)];
  return ownInvoices
    .list(asker)
    .filter(
      (invoice) =>
        (!payeeId || invoice.payeeId === payeeId) &&
        (!invoicestatusId || statusOf(invoice, today) === invoicestatusId) &&
        (!invoiceId || invoice.id === Number(invoiceId.replace('#', ''))) &&
        (!companyIds.length || companyIds.includes(people.get(invoice.payeeId)!.companyId ?? 0)) &&
        fitsDays(invoice) &&
        fitsAmount(invoice.total),
    )
    .reverse();
}

/** Whether a moment lies between two days in the customer's time zone. Both days are included. */
function dayTest(
  { store, user }: Asker,
  { dateType, startDate, endDate }: Filter,
): (invoice: StoredInvoice) => boolean {
  if (!startDate && !endDate) return () => true;
  const isWithin = withinDays(zoneOf(store, user.customerId), startDate, endDate);
  return ({ createdDate, paidOn }) => {
    const moment = dateType === 'paid' ? paidOn : createdDate;
    return moment !== null && isWithin(moment);
  };
}

function amountTest({ searchByAmt, invoiceAmount1, invoiceAmount2 }: Filter): (total: number) => boolean {
  const first = typedAmount(invoiceAmount1);
  if (searchByAmt === 'Between') {
    const second = typedAmount(invoiceAmount2);
    return (total) => total >= (first ?? -Infinity) && total <= (second ?? Infinity);
  }
  if (first === null) return () => true;
  if (searchByAmt === 'EqualTo') return (total) => total === first;
  return searchByAmt === 'GreaterThan' ? (total) => total > first : (total) => total < first;
}

function typedAmount(text: string | null): number | null {
  if (text === null) return null;
  const amount = writtenAmount(text);
  if (!Number.isFinite(amount)) throw new Refusal(400, `The filter's invoice amount "${text}" is not a number`);
  return amount;
}
