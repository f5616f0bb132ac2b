/*
 * Lists and saves the templates from which charges and expenses get their price, payee and taxes.
 * The form checks each field by itself, and `checkComplete` then checks which fields are needed
 * together. Only after that is a template updated or inserted. Both endpoints answer through
 * `sentTemplate`, so stored and sent templates differ in the name of the id.
 */
import type { InvoiceItemTemplate } from '../../../../src/app/invoices/billing-setup.model.ts';
import { PayeeType } from '../../../../src/app/invoices/billing-setup.model.ts';
import { LabelValueType } from '../../../../src/app/labels/label.model.ts';
import { field, type Sent, type FieldsOf } from '../../../platform/fields.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import { savingTexts } from '../../guest-messages/saved-texts.service.ts';
import { labelField } from '../../labels/label-field.service.ts';
import { linkableContacts } from '../../records/records.service.ts';
import { demandFilled } from './demand-filled.ts';
import { itemForm } from './item-form.ts';
import { metadata } from './metadata.ts';
import { itemTemplates, ownItemTemplates, type StoredTemplate } from './setup.service.ts';

const { ratetypeId, financiallist, taxable, taxratetypeIds, comment } = itemForm;

/**
 * Many fields are optional here, because whether they are needed depends on others, such as
 * `priceFrom`. `checkComplete` decides that.
 */
const form = {
  ratetypeId,
  financiallist,
  taxable,
  taxratetypeIds,
  comment,
  invoiceitemtemplatename: field.text(200).titled('Template Name'),
  invoiceitemname: itemForm.invoiceitemname.titled('Invoice Item Name'),
  priceFrom: field.oneOf(['label', 'fixed', 'rate']).optional().titled('Price From'),
  price: itemForm.baseprice.optional().titled('Fixed Price'),
  pricelabelId: labelField(LabelValueType.number, 'Price Label'),
  priceratetypeId: ratetypeId.optional().titled('Price Rate Type'),
  pricetypeId: itemForm.pricetypeId.optional(),
  pricetypelabelId: labelField(LabelValueType.list, 'Price Type Label'),
  payeetypeId: field.choice(metadata.payeeTypes, 'payeetypeId', 'payeetypename').titled('Payee Type'),
  payeelabelId: labelField(LabelValueType.contact, 'Payee Label'),
  fixedpayeeId: field.idOf(linkableContacts).optional().titled('Fixed Payee'),
  taxablelabelId: labelField(LabelValueType.yesNo, 'Taxable Label'),
} satisfies FieldsOf<InvoiceItemTemplate, 'invoiceitemtemplateId'>;

/** Accepts any text as id. If no template has this id, the list is empty. */
const asked = { id: field.text(50).optional().sentAs('invoiceitemtemplateId') };
/**
 * Without an id, `stored` is empty and the template is inserted as a new one.
 */
const saving = { stored: field.record(ownItemTemplates).optional().sentAs('invoiceitemtemplateId'), ...form };

export function addTemplates(server: Server): void {
  // These rights are enough, because forms for room rates and the booking widget also offer the templates.
  server.post('/invoices/getInvoiceItemTemplates', ['invoices', 'manage', 'admin'], asked, (call) =>
    ownItemTemplates
      .list(call)
      .filter(({ id }) => call.sent.id === null || call.sent.id === String(id))
      .map(sentTemplate),
  );

  const texts = savingTexts(server, ['[invoiceitem.startdate]', '[invoiceitem.enddate]']);
  texts.post('/invoices/saveInvoiceItemTemplate', 'invoices', saving, (call) => {
    // `stored` is taken out, so that the old record isn't written into the template as a field.
    const { stored, ...template } = call.sent;
    checkComplete(template);
    const all = itemTemplates(call.store);
    // The customer is set only on insert, so an update can't move a template to another customer.
    return sentTemplate(
      stored ? all.update(stored.id, template) : all.insert({ ...template, customerId: call.customer.id }),
    );
  });
}

const sentTemplate = ({ id, ...template }: StoredTemplate) => ({ ...template, invoiceitemtemplateId: id });

/**
 * With "fixed" and no price type label, both `price` and `pricetypeId` are needed. With "rate",
 * only the rate type is, because `priceOfTemplate` takes amount and price type from the rate it is
 * given. A payee label is needed only if the payee type is "label".
 */
function checkComplete(template: Sent<typeof form>): void {
  const { priceFrom } = template;
  demandFilled(form, template, {
    price: priceFrom === 'fixed',
    pricelabelId: priceFrom === 'label',
    priceratetypeId: priceFrom === 'rate',
    pricetypeId: priceFrom !== 'rate' && !template.pricetypelabelId,
    payeelabelId: template.payeetypeId === PayeeType.label,
  });
  // A taxable label is enough to require a tax rate type, even if `taxable` itself is off, because
  // the label's value may differ from record to record.
  if ((template.taxable || template.taxablelabelId) && !template.taxratetypeIds.length)
    throw new Refusal(400, '"Tax Rate Type" is missing');
}
