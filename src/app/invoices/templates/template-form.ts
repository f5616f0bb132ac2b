/*
 * Builds the form for an invoice item template and converts a stored template to its values. The
 * price controls and their rule come from the price fields and are merged with the rules for payee
 * and taxes.
 */
import { FormGroup } from '@angular/forms';

import { askedWhile } from '../../shared/forms/asked-while';
import { optional, preset, required } from '../../shared/forms/controls';
import { type InvoiceItemTemplate, PayeeType } from '../billing-setup.model';
import { askedForPrice, priceControls } from './price-fields.component';

export function templateForm() {
  const form = new FormGroup({
    invoiceitemtemplatename: required(),
    invoiceitemname: required(),
    ratetypeId: required<number>(),
    financiallist: optional<number[]>(),
    ...priceControls(),
    payeetypeId: required<number>(),
    payeelabelId: required<number>(),
    fixedpayeeId: optional<number>(),
    taxable: preset(false),
    taxablelabelId: optional<number>(),
    taxratetypeIds: required<number[]>(),
    comment: optional(),
  });
  // A template is either taxable or may name a label for it, so the label is asked for while
  // taxable is off. Tax rate types are needed in both cases, but not if neither is set.
  askedWhile(form, ({ payeetypeId, taxable, taxablelabelId, ...values }) => ({
    ...askedForPrice(values),
    payeelabelId: payeetypeId === PayeeType.label,
    fixedpayeeId: payeetypeId === PayeeType.fixed,
    taxablelabelId: !taxable,
    taxratetypeIds: taxable || taxablelabelId,
  }));
  return form;
}

/** Adds the source of the price (`priceFrom`), which isn't stored. It is the field that has a value, or else a price of 0. */
export function templateValues(template: InvoiceItemTemplate): InvoiceItemTemplate {
  // The order matters if several have a value: price, then label, then rate type. A price of 0
  // doesn't count at first, so price 0 with a pricelabelId gives "label", and price 0 alone gives
  // "fixed". With nothing set, the source is null.
  const sources = [
    ['fixed', template.price],
    ['label', template.pricelabelId],
    ['rate', template.priceratetypeId],
  ] as const;
  return {
    ...template,
    taxable: Boolean(template.taxable),
    priceFrom: sources.find(([, value]) => value)?.[0] ?? (template.price === 0 ? 'fixed' : null),
  };
}
