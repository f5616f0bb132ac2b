/*
 * Defines which fields a request for an expense may carry and how their values are checked. The
 * small groups for target, vendor and booking are spread into the larger form, so that an expense
 * and its lines follow the same rules. Fields that concern stored data, such as ids, are checked
 * against the collections of other areas. The satisfies clauses tie the names to the controls of
 * the app's form, so a mismatch there becomes a type error.
 */
import type { ExpenseDraft } from '../../../src/app/expenses/form/expense-draft.ts';
import { field, type FieldsOf } from '../../platform/fields.ts';
import { anyCompanies } from '../companies/companies.service.ts';
import { figureField } from '../invoices/invoices.service.ts';
import { paymentMethodField } from '../invoices/setup/payment-methods.service.ts';
import { ownListItems } from '../invoices/setup/setup.service.ts';
import { buildingLabel, listValues, ownListValues } from '../labels/labels.service.ts';
import { anyContacts, anyStays, linkableStays } from '../records/records.service.ts';
import { ownRooms } from '../rooms/rooms.service.ts';
import { journalMeta } from './choices.ts';

export const stayId = field.idOf(linkableStays).optional();
export const roomId = field.idOf(ownRooms).optional();
/**
 * Being an own list value isn't enough: it must belong to the label that the user's customer uses
 * for buildings. The `!` relies on idOf having accepted the id first.
 */
export const buildingId = field
  .idOf(ownListValues)
  .must(
    'a building',
    (id, { store, user }) => listValues(store).get(id)!.tagId === buildingLabel(store, user.customerId)?.id,
  )
  .optional()
  .like(null);

/**
 * The stay is looser here than in stayId, so that an expense can keep a stay that can no longer be
 * chosen. For lines, checkNamed in journals.ts then refuses new stays that aren't linkable.
 */
const target = {
  moduleId: field.choice(journalMeta.journalEntryFor, 'moduleId', 'entryFor'),
  customerguestinstanceId: field.idOf(anyStays).optional(),
  customerTabletid: roomId,
  tagvalueId: buildingId,
};

/** The fields that expenses and their templates share. */
export const vendor = {
  vendorId: field.idOf(anyCompanies).titled('Vendor'),
  vendorcontactId: field.idOf(anyContacts).optional().titled('Vendor Contact'),
  paymentmethodId: paymentMethodField.optional(),
};

/**
 * In the form these belong to a line, not to the expense, so one expense can mix types.
 */
export const booking = {
  ratetypeId: field.choice(journalMeta.expenseType, 'expenseTypeId', 'expenseTypeName').titled('Expense Type'),
  financiallist: field.list(field.idOf(ownListItems), 200),
};

/** The fields of an expense in requests. Totals and review data are missing, because only the server sets them. */
export const journalForm = {
  ...target,
  ...vendor,
  entryStatusId: field.choice(journalMeta.journalStatus, 'journalstatusId', 'journalstatusname').titled('Status'),
  paymentDate: field.day().optional().titled('Payment Date'),
  dueDate: field.day().optional().titled('Due Date'),
  entryComment: field.text(4000).optional().titled('Comment'),
  lineItems: field
    .list(
      {
        ...target,
        ...booking,
        startDate: field.day().optional().titled('Start date'),
        endDate: field.day().optional().titled('End date'),
        entryDetails: field.text(1000).titled('Description'),
        amount: figureField().titled('Amount'),
        tax: figureField().optional().titled('Tax'),
        journalEntryNote: field.text(4000).optional().titled('Notes'),
      } satisfies FieldsOf<ExpenseDraft['lines']['controls'][number]['controls']>,
      200,
    )
    .must('at least one line', ({ length }) => length),
} satisfies FieldsOf<ExpenseDraft['form']['controls']>;
