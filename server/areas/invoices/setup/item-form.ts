import type { chargeRow, ItemForm } from '../../../../src/app/invoice-item-form/item-form.ts';
import { field, type FieldsOf } from '../../../platform/fields.ts';
import { linkableContacts, linkableStays } from '../../records/records.service.ts';
import { amountField, figureField } from '../invoices.service.ts';
import { metadata } from './metadata.ts';
import { ownListItems } from './setup.service.ts';

/** A date field with a limited range. A typing error in the year would cause a huge bill and a long calculation. */
export const dayField = () => field.day().must('a day of this century', (day) => day >= '2000' && day < '2100');

export const priceTypeField = field.choice(metadata.priceTypes, 'pricetypeId', 'pricetypename');

export const itemForm = {
  invoiceitemname: field.text(300).titled('Name'),
  ratetypeId: field.choice(metadata.rateTypes, 'ratetypeId', 'ratetypename').titled('Rate Type'),
  pricetypeId: priceTypeField.titled('Price Type'),
  baseprice: figureField().titled('Base Price'),
  quantity: field.number(-99_999, 99_999).optional().titled('Quantity'),
  price: amountField().titled('Price'),
  startdate: dayField().titled('Start Date'),
  enddate: dayField().titled('End Date'),
  invoicestartdate: dayField().optional(),
  invoiceenddate: dayField().optional(),
  // Access to these records is checked only if they change.
  payeeId: field.id().optional(),
  assignedguestinstanceId: field.id().optional(),
  taxable: field.flag().map(Boolean),
  taxratetypeIds: field.list(field.choice(metadata.taxRateTypes, 'reftaxratetypeId', 'taxrateTypeName'), 20),
  taxableThreshold: field.wholeNumber().optional(),
  financiallist: field.list(field.idOf(ownListItems), 200),
  comment: field.text(2000).optional(),
} satisfies FieldsOf<ItemForm['controls'], 'charges'>;

/** What each payee owes of an item, as the form sends it. */
export const sentShares = field
  .list(
    {
      chargeId: field.id().optional(),
      chargename: field.text(300).titled('Charge Name'),
      comment: field.text(2000).optional(),
      price: amountField().titled('Price'),
      payeeId: field.id().optional(),
      taxrates: field.list({ taxrateId: field.id().optional(), tax: field.number().optional() }, 50),
    } satisfies FieldsOf<ReturnType<typeof chargeRow>['controls'], 'stored' | 'weight'>,
    100,
  )
  .sentAs('charges');

/** The record of a new item: a stay, a contact, or neither. */
export const itemRecord = {
  stayId: field.idOf(linkableStays).optional().sentAs('customerguestinstanceId'),
  contactId: field.idOf(linkableContacts).optional().sentAs('guestMasterId'),
};
