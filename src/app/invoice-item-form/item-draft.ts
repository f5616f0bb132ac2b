import type { InvoiceItem } from '../invoices/invoice-item.model';
import { asText, type Draft } from '../shared/forms/draft';
import { product, sum } from '../shared/money/money.model';
import { chargeRow, fillCharges, formValues, handDown, type ItemForm } from './item-form';
import type { ItemRules } from './item-rules';

/** These follow each other: one person's are never mixed with another's. */
const pricing = ['baseprice', 'pricetypeId', 'startdate', 'enddate', 'quantity', 'price'] as const;

const pricingOf = (values: object): Record<string, unknown> =>
  Object.fromEntries(pricing.map((name) => [name, (values as Record<string, unknown>)[name] ?? null]));

type Values = Pick<ReturnType<ItemForm['getRawValue']>, 'invoiceitemname' | 'payeeId' | 'charges'>;

/** Another price is another matter once a colleague has put it on an invoice. */
const price = (values: Values): string =>
  JSON.stringify([
    ...Object.values(pricingOf(values)).map(asText),
    ...new Set(values.charges.flatMap(({ stored }) => stored.invoiceId ?? [])),
  ]);

/** Who pays which part. What a charge only has from its item, like the name or a new price, is no entry of its own. */
function split({ invoiceitemname, payeeId, charges }: Values): string {
  const whole = sum(charges.map(({ weight }) => weight));
  const own = <T>(value: T, ofItem: T) => (value === ofItem ? '' : asText(value));
  return JSON.stringify(
    charges.map((charge) => [
      charge.stored.chargeId,
      charge.stored.invoiceId ?? null,
      product([charge.weight], { per: whole, digits: 3 }),
      own(charge.chargename, invoiceitemname),
      own(charge.payeeId, payeeId),
      asText(charge.comment),
    ]),
  );
}

/** The price of an item and its split among payees, as the editor's draft. */
export class ItemDraft implements Draft<InvoiceItem> {
  readonly #form: ItemForm;
  readonly #rules: ItemRules;

  /** What an `Editor` needs to know of it. */
  readonly options;

  constructor(form: ItemForm, rules: ItemRules) {
    this.#form = form;
    this.#rules = rules;
    this.options = {
      drafts: [this],
      derived: [...pricing, 'charges'],
      values: (item: InvoiceItem) => formValues(item),
      captions: () => ({
        payeeId: 'Payee',
        assignedguestinstanceId: 'Assigned Record',
        financiallist: 'Financial Lists',
      }),
    };
  }

  entered() {
    const values = this.#form.getRawValue();
    return { pricing: price(values), split: split(values) };
  }

  stored(item: InvoiceItem) {
    const charges = item.charges.map((charge) => chargeRow(charge).getRawValue());
    const { invoiceitemname, payeeId = null } = item;
    const values = { ...formValues(item), invoiceitemname, payeeId, charges };
    return { pricing: price(values), split: split(values) };
  }

  open(item: InvoiceItem | undefined): void {
    if (item) this.take(item, new Set());
  }

  take(item: InvoiceItem, kept: ReadonlySet<string>): void {
    if (!kept.has('pricing')) this.#rules.fill(pricingOf(formValues(item)));
    if (!kept.has('split')) {
      fillCharges(this.#form, item);
      return handDown(this.#form, { payeeId: item.payeeId, invoiceitemname: item.invoiceitemname });
    }
    // Whatever else has happened to a charge, like its invoice, is nobody's entry.
    for (const { controls } of this.#form.controls.charges.controls) {
      const newer = item.charges.find(({ chargeId }) => chargeId === controls.stored.value.chargeId);
      if (newer) controls.stored.setValue(newer);
    }
  }

  caption(name: string): string | undefined {
    return { pricing: 'the price and its dates', split: 'the split among payees' }[name];
  }
}
