import { FormGroup } from '@angular/forms';

import { askedWhile } from '../../shared/forms/asked-while';
import { optional, preset, required } from '../../shared/forms/controls';
import { amountFormat } from '../../shared/money/amount-rules';
import { type InvoiceItemTemplate, PayeeType } from '../billing-setup.model';

export function templateForm() {
  const form = new FormGroup({
    invoiceitemtemplatename: required(),
    invoiceitemname: required(),
    ratetypeId: required<number>(),
    financiallist: optional<number[]>(),
    priceFrom: optional<InvoiceItemTemplate['priceFrom']>(),
    price: required<number>(amountFormat(4)),
    pricelabelId: required<number>(),
    priceratetypeId: required<number>(),
    pricetypelabelId: optional<number>(),
    pricetypeId: required<number>(),
    payeetypeId: required<number>(),
    payeelabelId: required<number>(),
    fixedpayeeId: optional<number>(),
    taxable: preset(false),
    taxablelabelId: optional<number>(),
    taxratetypeIds: required<number[]>(),
    comment: optional(),
  });
  askedWhile(form, ({ priceFrom, pricetypelabelId, payeetypeId, taxable, taxablelabelId }) => ({
    price: priceFrom === 'fixed',
    pricelabelId: priceFrom === 'label',
    priceratetypeId: priceFrom === 'rate',
    pricetypelabelId: priceFrom !== 'rate',
    pricetypeId: priceFrom !== 'rate' && !pricetypelabelId,
    payeelabelId: payeetypeId === PayeeType.label,
    fixedpayeeId: payeetypeId === PayeeType.fixed,
    taxablelabelId: !taxable,
    taxratetypeIds: taxable || taxablelabelId,
  }));
  return form;
}

/** Where the price comes from follows from what is filled in. */
export function templateValues(template: InvoiceItemTemplate): InvoiceItemTemplate {
  const sources = [
    ['fixed', template.price],
    ['label', template.pricelabelId],
    ['rate', template.priceratetypeId],
  ] as const;
  return {
    ...template,
    taxable: Boolean(template.taxable),
    priceFrom: sources.find(([, value]) => value)?.[0] ?? null,
  };
}
