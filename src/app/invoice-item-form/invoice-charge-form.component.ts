import { Component, computed, input } from '@angular/core';

import type { InvoiceItem } from '../invoices/invoice-item.model';
import { addChargeToInvoiceItem } from '../invoices/pricing/pricing.model';
import { rateText } from '../invoices/tax-rates/tax-rate.model';
import { ContactFieldComponent } from '../records/contact-field/contact-field.component';
import { formParts } from '../shared/forms/form-parts';
import { minus } from '../shared/money/money.model';
import { MoneyPipe } from '../shared/money/money.pipe';
import { chargeRow, type ItemForm } from './item-form';

/** Divides an invoice item among payees. Each row is a charge with its share of the price and its taxes. */
@Component({
  selector: 'app-invoice-charge-form',
  imports: [ContactFieldComponent, formParts, MoneyPipe],
  templateUrl: './invoice-charge-form.component.html',
  styleUrl: './invoice-charge-form.component.scss',
})
export class InvoiceChargeFormComponent {
  /** The item with its calculated prices and taxes. */
  readonly iItem = input.required<InvoiceItem>();
  /** True while tax rates are being loaded. */
  readonly pending = input(false);
  /** The form rows: one for each charge of the item. */
  readonly rows = input.required<ItemForm['controls']['charges']>();

  protected readonly rateText = rateText;
  protected readonly payee = { tagName: 'Payee', tagId: 'payee' };
  protected readonly difference = computed(() => minus(this.iItem().total, this.iItem().price));
  /** Once a charge is on an invoice, the price can no longer be divided differently. */
  protected readonly isBilled = computed(() => this.iItem().charges.some(({ invoiceId }) => invoiceId));

  /** Shows "…" while the rate is unknown, because 0.00 would look like a tax-free charge. */
  protected taxText(tax: number | undefined): string {
    return this.pending() ? '…' : (tax ?? 0).toFixed(2);
  }

  protected add(): void {
    const rows = this.rows();
    rows.markAsDirty();
    rows.push(chargeRow(addChargeToInvoiceItem(this.iItem()).at(-1)!));
    for (const row of rows.controls) row.controls.weight.setValue(1);
  }

  protected remove(index: number): void {
    this.rows().markAsDirty();
    this.rows().removeAt(index);
  }
}
