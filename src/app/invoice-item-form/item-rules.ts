import type { AbstractControl } from '@angular/forms';
import type { DateTime } from 'luxon';
import { pairwise, startWith } from 'rxjs';

import { PriceType } from '../invoices/billing-setup.model';
import type { InvoiceItem } from '../invoices/invoice-item.model';
import { filledFor, unfilled } from '../invoices/pricing/naming.model';
import { calculateInvoiceItem, endOfUnit, isByTime } from '../invoices/pricing/pricing.model';
import { pickedDay } from '../shared/dates/days';
import { amountText, enteredItem, handDown, type ItemForm } from './item-form';

/** Emits the old and the new value at each change. */
const changesOf = <T>({ value, valueChanges }: AbstractControl<T>) => valueChanges.pipe(startWith(value), pairwise());

/** Keeps the fields of an item consistent: dates, quantity, base price and price. */
export class ItemRules {
  readonly #form: ItemForm;
  readonly #fields: ItemForm['controls'];
  readonly #opened: () => Partial<InvoiceItem>;
  #isWriting = false;
  /** True if the price stays when the dates change, and the base price follows. Otherwise, the base price stays. */
  #keepsPrice = false;
  /** True if the user has entered the price itself, and no base price or quantity after it. */
  #isPriceEntered = false;
  /**
   * What was entered before the price type was changed. Each price type is calculated from it, because the arrow keys go through
   * all of them.
   */
  #former: (Pick<InvoiceItem, 'pricetypeId'> & { prices: object; keepsPrice: boolean }) | undefined;
  /** The end date that was filled in. It follows the start date and the price type until the user enters another one. */
  #filledEnd: DateTime | null | undefined;
  /** Names and comments with the item's dates, as placeholders. They follow the dates until the user edits them. */
  #patterns: { control: AbstractControl<string | null>; pattern: string; filled: string }[] = [];

  /** `opened` returns the item without the user's changes: the stored one, or what a template has filled in. */
  constructor(form: ItemForm, opened: () => Partial<InvoiceItem>) {
    this.#form = form;
    const fields = (this.#fields = form.controls);
    this.#opened = opened;
    const onChange = (controls: AbstractControl[], follow: () => void) => {
      for (const { valueChanges } of controls) valueChanges.subscribe(() => this.#isWriting || follow());
    };
    changesOf(fields.pricetypeId).subscribe(([previous, pricetypeId]) => {
      if (this.#isWriting) return;
      const { baseprice, quantity, price } = form.getRawValue();
      this.#former ??= { prices: { baseprice, quantity, price }, pricetypeId: previous, keepsPrice: this.#keepsPrice };
      const isOtherUnit = isByTime(this.#former) !== isByTime({ pricetypeId });
      // An entered price stays, and a stored item still costs what was agreed. Only the unit of the base price changes.
      const isAgreed = this.#isPriceEntered || Boolean(this.#entered().invoiceitemId);
      this.#keepsPrice = this.#former.keepsPrice || (isOtherUnit && isAgreed);
      // The quantity was a number of nights or months, which a fixed price doesn't have.
      this.#fill({ ...this.#former.prices, ...(isOtherUnit && !isByTime({ pricetypeId }) && { quantity: 1 }) });
    });
    onChange([fields.startdate, fields.pricetypeId], () => {
      if (fields.enddate.value === this.#filledEnd) this.fillEnd();
    });
    onChange([fields.baseprice, fields.quantity], () => {
      this.#keepsPrice = false;
      this.#isPriceEntered = false;
    });
    onChange([fields.price], () => (this.#isPriceEntered = true));
    const priced = [fields.baseprice, fields.quantity, fields.price, fields.startdate, fields.enddate];
    onChange(priced, () => (this.#former = undefined));
    onChange([fields.baseprice], () => this.updatePrice());
    onChange([fields.price], () => this.updatePrice('base'));
    onChange([fields.quantity, fields.pricetypeId, fields.startdate, fields.enddate], () => this.reprice());
    onChange([fields.pricetypeId, fields.startdate, fields.enddate], () => this.fillPatterns());

    changesOf(fields.payeeId).subscribe(([payeeId]) => handDown(form, { payeeId }));
    changesOf(fields.invoiceitemname).subscribe(([before]) => handDown(form, { invoiceitemname: before ?? '' }));
    const askForTypes = () => fields.taxratetypeIds[fields.taxable.value ? 'enable' : 'disable']();
    fields.taxable.valueChanges.subscribe(askForTypes);
    askForTypes();
  }

  #entered(): InvoiceItem {
    return enteredItem(this.#form, this.#opened());
  }

  /** Shows the price and the dates of a stored item. It keeps its end date, unless it has a single date. */
  take(stored: Parameters<ItemForm['patchValue']>[0]): void {
    this.#fill(stored);
    this.#keepsPrice = false;
    this.#former = undefined;
    const { startdate, enddate } = this.#entered();
    this.#filledEnd = startdate === enddate ? this.#fields.enddate.value : undefined;
  }

  /** Fills in the end date for one unit of the price, e.g. a month. A new item that becomes "Full" keeps its template's unit. */
  fillEnd(): void {
    const [item, { enddate }] = [this.#entered(), this.#fields];
    const { pricetypeId } = isByTime(item) || item.invoiceitemId ? item : this.#opened();
    this.#filledEnd = item.startdate ? pickedDay(endOfUnit({ ...item, pricetypeId })) : enddate.value;
    enddate.setValue(this.#filledEnd);
  }

  /** Sets values that are already consistent, without calculating them again. */
  #fill(values: Parameters<ItemForm['patchValue']>[0]): void {
    this.#isWriting = true;
    this.#form.patchValue(values);
    this.#isWriting = false;
  }

  /** Calculates the price from the base price. If the price stays, the reverse. */
  reprice(): void {
    const { baseprice, price } = this.#fields;
    // The price was entered before its dates. It must also stay while they are being typed: "1/20" is first read as "1/2".
    if (price.value && !baseprice.value) this.#keepsPrice = true;
    this.updatePrice(this.#keepsPrice ? 'base' : undefined);
  }

  /** Calculates the price from the base price, or with "base" the base price from the price. */
  updatePrice(mode?: 'base'): void {
    const item = this.#entered();
    const { baseprice, price, quantity } = this.#fields;
    if (!item.pricetypeId || (item.pricetypeId !== PriceType.full && !(item.startdate && item.enddate))) return;
    // A base price of 1 is assumed, because without one not even the quantity would be calculated.
    const priced = calculateInvoiceItem({ ...item, baseprice: item.baseprice || 1 }, mode);
    this.#isWriting = true;
    if (priced.quantity !== item.quantity) quantity.setValue(priced.quantity ?? null);
    if (mode && price.valid && (priced.quantity || item.pricetypeId === PriceType.full))
      baseprice.setValue(amountText(item.price && priced.baseprice));
    if (!mode && baseprice.valid) price.setValue(amountText(item.baseprice ? priced.price : 0));
    this.#isWriting = false;
  }

  /** Call it after a stored item or a template has filled in the names and comments. */
  takePatterns(): void {
    const item = this.#entered();
    const { invoiceitemname, comment, charges } = this.#fields;
    const controls = [invoiceitemname, comment, ...charges.controls.map((row) => row.controls.chargename)];
    this.#patterns = controls.map((control) => {
      const filled = control.value ?? '';
      return { control, filled, pattern: unfilled(filled, item) };
    });
  }

  fillPatterns(): void {
    const item = this.#entered();
    if (!item.startdate || !item.enddate) return;
    for (const text of this.#patterns.filter(({ control, filled }) => control.value === filled)) {
      text.filled = filledFor(text.pattern, item);
      text.control.setValue(text.filled);
    }
  }
}
