import { type AbstractControl, FormArray, FormGroup } from '@angular/forms';
import type { DateTime } from 'luxon';

import type { Charge, InvoiceItem } from '../invoices/invoice-item.model';
import { hasBorderNight, refreshInvoiceItemCharges } from '../invoices/pricing/pricing.model';
import { pickedDay, utcNoon } from '../shared/dates/days';
import { optional, preset, required } from '../shared/forms/controls';
import { changes } from '../shared/forms/sent-values';
import { amountFormat } from '../shared/money/amount-rules';

/** A charge in the form. The user enters its `weight`, from which its share of the item's price is calculated. */
export function chargeRow(charge: Charge) {
  const row = new FormGroup({
    stored: preset(charge),
    weight: preset(charge.price),
    chargename: required(),
    payeeId: optional<number>(),
    comment: optional(),
  });
  row.patchValue(charge);
  return row;
}

const itemForm = () =>
  new FormGroup({
    invoiceitemname: required(),
    ratetypeId: required<number>(),
    baseprice: required(amountFormat(4)),
    financiallist: optional<number[]>(),
    pricetypeId: required<number>(),
    startdate: required<DateTime>(),
    enddate: required<DateTime>(),
    quantity: required<number>(),
    price: required(amountFormat()),
    payeeId: optional<number>(),
    assignedguestinstanceId: optional<number>(),
    taxable: preset(false),
    taxratetypeIds: required<readonly number[]>(),
    comment: optional(),
    charges: new FormArray<ReturnType<typeof chargeRow>>([]),
  });

export type ItemForm = ReturnType<typeof itemForm>;

/** Formats an amount with two decimals. Base prices show up to four. */
export const amountText = (amount: number): string => amount.toFixed(4).replace(/0{1,2}$/, '');

/** Converts an item to the form's values. Fields that the item doesn't have are left out. */
export function formValues({
  charges: _charges,
  baseprice,
  price,
  startdate,
  enddate,
  taxable,
  ...item
}: Partial<InvoiceItem>) {
  return {
    ...item,
    ...(baseprice !== undefined && baseprice !== null && { baseprice: amountText(Number(baseprice)) }),
    ...((price || baseprice === 0) && { price: amountText(Number(price ?? 0)) }),
    ...(startdate && { startdate: pickedDay(startdate) }),
    ...(enddate && { enddate: pickedDay(enddate) }),
    ...(taxable !== undefined && { taxable: Boolean(taxable) }),
  };
}

export function filledForm(item: Partial<InvoiceItem>): ItemForm {
  const form = itemForm();
  form.patchValue({ ...(!item.invoiceitemId && { quantity: 1 }), ...formValues(item) });
  fillCharges(form, item);
  return form;
}

export function fillCharges({ controls }: ItemForm, item: Partial<InvoiceItem>): void {
  const charges = refreshInvoiceItemCharges({ invoiceitemname: '', price: 0, ...item, charges: item.charges ?? [] });
  controls.charges.clear();
  for (const charge of charges) controls.charges.push(chargeRow(charge));
}

const inCharges = { payeeId: 'payeeId', invoiceitemname: 'chargename' } as const;

/** When the item's payee or name changes, changes all charges that had the `former` value. Other charges keep theirs. */
export function handDown({ controls }: ItemForm, former: Partial<InvoiceItem>): void {
  for (const name of ['payeeId', 'invoiceitemname'] as const)
    for (const row of controls.charges.controls) {
      const control: AbstractControl<unknown> = row.controls[inCharges[name]];
      if (name in former && (control.value || null) === (former[name] || null)) control.setValue(controls[name].value);
    }
}

/** The item with the values of the form, before taxes are calculated. Invalid values count as empty. */
export function enteredItem(form: ItemForm, opened: Partial<InvoiceItem>): InvoiceItem {
  const { charges: rows, ...values } = form.getRawValue();
  const amount = (name: 'baseprice' | 'price') => (form.controls[name].valid ? Number(values[name]) : 0);
  const day = (name: 'startdate' | 'enddate') =>
    values[name] && form.controls[name].valid ? utcNoon(values[name]) : null;
  const enddate = day('enddate');
  const item = {
    ...opened,
    ...changes(values, opened),
    // The last item of a period ends the period, also with another end date. Otherwise one more night would be billed.
    ...(opened.invoiceenddate && !hasBorderNight(opened) && { invoiceenddate: enddate }),
    taxratetypeIds: values.taxratetypeIds ?? [],
    financiallist: values.financiallist ?? [],
    invoiceitemname: values.invoiceitemname ?? '',
    baseprice: amount('baseprice'),
    price: amount('price'),
    startdate: day('startdate'),
    enddate,
    charges: rows.map(({ stored, chargename, payeeId, comment }) => ({
      ...stored,
      ...changes({ payeeId, comment }, stored),
      chargename: chargename ?? '',
    })),
  };
  const weights = rows.map(({ weight }) => weight);
  return { ...item, charges: rows.length ? refreshInvoiceItemCharges(item, weights) : [] };
}
