import type { InvoiceItem } from '../invoices/invoice-item.model';
import { asText, type Draft } from '../shared/forms/draft';
import { product, sum } from '../shared/money/money.model';
import { chargeRow, fillCharges, formValues, handDown, type ItemForm } from './item-form';
import type { ItemRules } from './item-rules';

/** The price fields depend on each other, so the changes of two people can't be merged. One person's fields win as a whole. */
const pricing = ['baseprice', 'pricetypeId', 'startdate', 'enddate', 'quantity', 'price'] as const;

const pricingOf = (values: object): Record<string, unknown> =>
  Object.fromEntries(pricing.map((name) => [name, (values as Record<string, unknown>)[name] ?? null]));

type Values = Pick<ReturnType<ItemForm['getRawValue']>, 'invoiceitemname' | 'payeeId' | 'charges'>;

/** Contains the invoices, because a colleague who puts the item on an invoice must cause a conflict with a new price. */
const price = (values: Values): string =>
  JSON.stringify([
    ...Object.values(pricingOf(values)).map(asText),
    ...new Set(values.charges.flatMap(({ stored }) => stored.invoiceId ?? [])),
  ]);

/** Who pays which part, for comparison. A name or payee that a charge takes over from the item isn't a change of its own. */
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

/** The price of an item and its division among payees, as the `Editor` reads and writes them. */
export class ItemDraft implements Draft<InvoiceItem> {
  readonly #form: ItemForm;
  readonly #rules: ItemRules;

  /** The options that the dialog passes to its `Editor`. */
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
    if (!kept.has('pricing')) this.#rules.take(pricingOf(formValues(item)));
    if (!kept.has('split')) {
      fillCharges(this.#form, item);
      handDown(this.#form, { payeeId: item.payeeId, invoiceitemname: item.invoiceitemname });
    }
    // Other changes to a charge, e.g. its invoice, never come from the user. They are always taken over.
    for (const { controls } of this.#form.controls.charges.controls) {
      const newer = item.charges.find(({ chargeId }) => chargeId === controls.stored.value.chargeId);
      if (newer) controls.stored.setValue(newer);
    }
    this.#rules.takePatterns();
  }

  caption(name: string): string | undefined {
    return { pricing: 'the price and its dates', split: 'the split among payees' }[name];
  }
}
