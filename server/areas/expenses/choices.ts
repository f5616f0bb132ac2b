/*
 * Provides the lists from which expense forms choose. `journalMeta` holds the part that is the
 * same for everyone, `metaFor` adds the payment methods of the asker on each call, and
 * `expenseTypeName` searches the same constant list, so names and choices can't differ.
 */
import type { JournalMeta } from '../../../src/app/expenses/expense.model.ts';
import { PaymentMethod } from '../../../src/app/invoices/invoice.model.ts';
import { ModuleId } from '../../../src/app/labels/label.model.ts';
import { numbered } from '../../platform/lists.ts';
import type { Asker } from '../../platform/owned.ts';
import { paymentMethodsOf } from '../invoices/setup/payment-methods.service.ts';

/**
 * One id serves as both `journalEntryForId` and `moduleId` of an entry, so the choice also tells
 * the kind of record.
 */
const kinds = { Reservation: ModuleId.stay, Room: ModuleId.room, Building: ModuleId.building };

export const journalMeta: Omit<JournalMeta, 'paymentMethod'> = {
  journalEntryFor: Object.entries(kinds).map(([entryFor, id]) => ({ journalEntryForId: id, entryFor, moduleId: id })),
  journalStatus: numbered('journalstatusId', 'journalstatusname', ['Not Paid', 'Paid']),
  expenseType: numbered('expenseTypeId', 'expenseTypeName', [
    'Rent',
    'Utilities',
    'Cleaning',
    'Repairs',
    'Supplies',
    'Laundry',
    'Catering',
  ]),
  refExpenseType: numbered('typeId', 'typeName', ['Expense', 'Bill']),
};

/** The lists for expense forms. Credit memos are left out, because a vendor can't be paid with them. */
export const metaFor = (asker: Asker): JournalMeta => ({
  ...journalMeta,
  paymentMethod: paymentMethodsOf(asker).filter(({ paymentmethodId }) => paymentmethodId !== PaymentMethod.creditMemo),
});

/**
 * Gives undefined for an id that isn't in the list.
 */
export const expenseTypeName = (id: number): string | undefined =>
  journalMeta.expenseType.find(({ expenseTypeId }) => expenseTypeId === id)?.expenseTypeName;
