import { EntryStatus, type ExpenseJournal, type ScheduledExpense } from '../expense.model';

/** Converts the preview of a schedule's next expense to a new expense for the form. */
export function previewedJournal({ lnkexpensetemplatescheduleId, validation: next }: ScheduledExpense): ExpenseJournal {
  const { customerId, moduleId, customerguestinstanceId, customertabletId: customerTabletid, tagvalueId } = next;
  const { paymentmethodId, vendorcontactId, vendorId, dueDate, ratetypeId, financiallist, price } = next;
  const target = { customerId, moduleId, customerguestinstanceId, customerTabletid, tagvalueId };
  return {
    ...target,
    paymentmethodId,
    vendorcontactId,
    vendorId,
    dueDate,
    expensetypeId: 1,
    entryStatusId: EntryStatus.open,
    rateTypeId: ratetypeId,
    totalAmt: price,
    paymentAccount: null,
    paymentDate: null,
    entryComment: '',
    lnkexpensetemplatescheduleId,
    nextexpensedate: next.nextexpensedate,
    nextexpenseenddate: next.nextexpenseenddate,
    lineItems: [
      {
        ...target,
        ratetypeId,
        financiallist,
        startDate: next.nextexpensedate,
        endDate: next.nextexpenseenddate,
        entryDetails: next.description,
        journalEntryNote: next.expensenotes,
        amount: price,
        tax: 0,
        lineTotalAmount: price,
      },
    ],
  };
}
