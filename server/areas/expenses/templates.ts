/*
 * Lists and saves the expense templates of a customer. The form checks the fields one by one, and
 * the save handler then checks what depends on several of them, namely where the price comes from
 * and whether it needs a price type. One endpoint both creates and changes templates, depending on
 * whether the request names a stored one.
 */
import type { ExpenseTemplate } from '../../../src/app/expenses/expense.model.ts';
import { priceSourceOf } from '../../../src/app/expenses/expense.model.ts';
import { PriceType } from '../../../src/app/invoices/billing-setup.model.ts';
import { LabelValueType } from '../../../src/app/labels/label.model.ts';
import { field, type FieldsOf } from '../../platform/fields.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import { figureField } from '../invoices/invoices.service.ts';
import { rateTypes } from '../core/rate-types.service.ts';
import { labelField } from '../labels/label-field.service.ts';
import { journalMeta } from './choices.ts';
import { expenseTemplates, ownExpenseTemplates } from './expenses.service.ts';
import { booking, vendor } from './forms.ts';
import { savingTexts } from '../guest-messages/saved-texts.service.ts';

/**
 * The price fields are all optional here because they are alternatives. Which combination is
 * enough is decided in the save handler. The satisfies clause makes the compiler report a template
 * member that has no matching field.
 */
const form = {
  stored: field.record(ownExpenseTemplates).optional().sentAs('expensetemplateId'),
  expensetemplatename: field.text(200).titled('Expense Template Name'),
  ...vendor,
  typeId: field.choice(journalMeta.refExpenseType, 'typeId', 'typeName').titled('Type'),
  expensenotes: field.text(4000).optional().titled('Expense Notes'),
  description: field.text(1000).titled('Description'),
  ...booking,
  lineitemnotes: field.text(4000).optional().titled('Line Item Notes'),
  price: figureField().optional().titled('Fixed Price'),
  pricelabelId: labelField(LabelValueType.number, 'Price Label'),
  priceratetypeId: field.choice(rateTypes, 'ratetypeId', 'ratetypename').optional(),
  pricetypeId: field.oneOf(Object.values(PriceType)).optional(),
  pricetypelabelId: labelField(LabelValueType.list, 'Price Type Label'),
} satisfies FieldsOf<ExpenseTemplate, 'expensetemplateId' | 'priceFrom'>;

export function addTemplates(server: Server): void {
  // Without an id in the request, each template is compared with its own id and so passes. An id
  // that isn't among the customer's templates gives an empty list, not a refusal.
  server.post('/accountPayable/getExpenseTemplates', 'invoices', { expensetemplateId: field.id().optional() }, (call) =>
    ownExpenseTemplates
      .list(call)
      .filter(({ id }) => id === (call.sent.expensetemplateId ?? id))
      .map(({ id, ...template }) => ({ ...template, expensetemplateId: id })),
  );

  savingTexts(server).post('/accountPayable/saveExpenseTemplate', 'invoices', form, (call) => {
    // Splits off the stored record, so that it isn't written into the template as a member.
    const { stored, ...template } = call.sent;
    const source = priceSourceOf(template);
    if (!source) throw new Refusal(400, 'Choose where the price comes from');
    // A price taken from a rate is accepted without a price type. With another source, a fixed
    // type or a label that supplies it must be there.
    if (source !== 'rate' && !template.pricetypeId && !template.pricetypelabelId)
      throw new Refusal(400, 'Choose a price type or a price type label');
    // The customer is set only on creation. A change leaves the owner as it is.
    const { id } = stored
      ? expenseTemplates(call.store).update(stored.id, template)
      : expenseTemplates(call.store).insert({ ...template, customerId: call.customer.id });
    return { expensetemplateId: id };
  });
}
