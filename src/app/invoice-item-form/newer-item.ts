import type { InvoiceItem } from '../invoices/invoice-item.model';
import { asText } from '../shared/forms/draft';
import { fillCharges, fillForm, formValues, itemForm, type ItemForm } from './item-form';
import type { ItemRules } from './item-rules';

/** These follow each other, so one person's are never mixed with another's. */
const pricing = ['baseprice', 'pricetypeId', 'startdate', 'enddate', 'quantity', 'price'];
const entryOf = (name: string) => (pricing.includes(name) ? 'pricing' : name);

/** What the form holds, as texts that can be compared. */
function textsOf(form: ItemForm): Map<string, string> {
  const { charges, ...values } = form.getRawValue();
  const rows = charges.map(({ stored, weight, chargename, payeeId, comment }) =>
    [stored.chargeId, stored.invoiceId, weight, chargename, payeeId, comment].map(asText),
  );
  return new Map(Object.entries({ ...values, charges: rows }).map(([name, value]) => [name, asText(value)]));
}

function textsOfItem(item: Partial<InvoiceItem>): Map<string, string> {
  const form = itemForm();
  fillForm(form, item);
  return textsOf(form);
}

/**
 * Fills in what a colleague has saved since the item was as `before`, but for the user's own entries.
 * Gives whether there was anything.
 */
export function takeNewer(
  form: ItemForm,
  rules: ItemRules,
  before: Partial<InvoiceItem>,
  newest: InvoiceItem,
): boolean {
  const start = textsOfItem(before);
  const changedIn = (texts: Map<string, string>) =>
    new Set([...texts].filter(([name, text]) => text !== start.get(name)).map(([name]) => entryOf(name)));
  const [theirs, own] = [changedIn(textsOfItem(newest)), changedIn(textsOf(form))];
  if (!theirs.size) return false;

  const blank = itemForm().getRawValue();
  const newer = Object.entries({ ...blank, ...formValues(newest) }).filter(
    ([name]) => name !== 'charges' && theirs.has(entryOf(name)) && !own.has(entryOf(name)),
  );
  rules.fill(Object.fromEntries(newer));
  // The item's new name and payee have been handed down to them.
  if (!own.has('charges')) fillCharges(form, newest);
  return true;
}
