/*
 * Shows an invoice's charges as rows with the totals below them, and tells the parent which charge
 * the user wants to remove. Data flows one way: rows and `sums` are both derived from the
 * `invoice` input, and a click only emits `remove`. The table changes when the parent passes in
 * another invoice.
 */
import { booleanAttribute, Component, computed, input, output } from '@angular/core';

import { shownPeriod } from '../shared/dates/shown-date.model';
import { TableComponent } from '../shared/lists/table.component';
import { MoneyPipe } from '../shared/money/money.pipe';
import type { Charge } from './invoice-item.model';
import type { Invoice } from './invoice.model';
import { invoiceTotals } from './pricing/totals.model';

/** The table of an invoice's charges and totals. */
@Component({
  selector: 'app-invoice-lines',
  imports: [MoneyPipe, TableComponent],
  template: `
    <app-table class="small">
      <thead>
        <tr>
          <th>Invoice Items</th>
          <th class="figure">{{ withTaxes() ? 'Price (Tax)' : 'Price' }}</th>
          @if (removable() !== undefined) {
            <th class="row-actions"><span class="cdk-visually-hidden">Remove</span></th>
          }
        </tr>
      </thead>
      <tbody>
        @for (charge of invoice().charges; track charge.chargeId) {
          <tr>
            <td>
              {{ charge.invoiceitemname }}
              @if (charge.chargename !== charge.invoiceitemname) {
                <span class="aside">({{ charge.chargename }})</span>
              }
              @if (charge.name && charge.name !== charge.payeeName) {
                for {{ charge.name }}
              }
              @if (charge.payeeName && !invoice().payeeId) {
                <span class="aside">&ngsp;charged to {{ charge.payeeName }}</span>
              } @else if (charge.payeeName && charge.payeeId !== invoice().payeeId) {
                <span class="badge warning">Charged to {{ charge.payeeName }}</span>
              }
              @if (!charge.invoiceId && invoice().invoiceId) {
                <span class="unsaved">Not saved yet</span>
              }
              <div class="aside">{{ shownPeriod(charge.startdate, charge.enddate) }}</div>
            </td>
            <td class="figure">
              {{ charge.price || 0 | money }}
              @if (withTaxes()) {
                <span class="aside">({{ charge.tax || 0 | money }})</span>
              }
            </td>
            @if (removable() !== undefined) {
              <td class="row-actions">
                <!--
                  A plain button is fast enough for hundreds of rows. Unsaved charges can always be removed: if a colleague has
                  put a charge on another invoice meanwhile, the list above no longer offers a way to deselect it.
                -->
                <button
                  type="button"
                  [attr.aria-label]="'Remove ' + charge.chargename"
                  [disabled]="!removable() && charge.invoiceId"
                  (click)="remove.emit(charge)"
                >
                  &times;
                </button>
              </td>
            }
          </tr>
        } @empty {
          <tr>
            <td class="aside" colspan="3">No charges yet</td>
          </tr>
        }
      </tbody>
      <tfoot>
        @for (line of sums(); track line.name) {
          <tr [class.main]="line.isMain">
            <th scope="row">{{ line.name }}</th>
            <td class="figure">{{ line.amount | money }}</td>
            @if (removable() !== undefined) {
              <td></td>
            }
          </tr>
        }
      </tfoot>
    </app-table>
  `,
  styleUrl: './invoice-lines.component.scss',
})
export class InvoiceLinesComponent {
  /**
   * Pass a new object after a change. `sums` is computed from this signal, so charges changed in
   * place would not make it run again. While `invoiceId` is 0, no row is marked as "Not saved
   * yet", because that mark is for charges added to an invoice that already exists.
   */
  readonly invoice =
    input.required<Pick<Invoice, 'invoiceId' | 'payeeId' | 'charges' | 'payments' | 'invoicestatusId'>>();
  /** Whether saved charges can be removed. If it isn't set, the table has no "Remove" buttons. */
  readonly removable = input<boolean>();
  /**
   * Adds the lines "Paid" and "Remaining" to the totals. The bare attribute is enough to switch it
   * on.
   */
  readonly withPayments = input(false, { transform: booleanAttribute });
  /**
   * Adds each charge's tax behind its price. The "Tax" line in the totals is shown either way.
   */
  readonly withTaxes = input(false, { transform: booleanAttribute });
  /**
   * Emits the charge as it stands in the invoice. The row stays until the parent passes in an
   * invoice without it.
   */
  readonly remove = output<Charge>();

  /**
   * Templates reach only members of their class, not imported functions.
   */
  protected readonly shownPeriod = shownPeriod;
  protected readonly sums = computed(() => {
    const { sub, tax, full, paid, remaining } = invoiceTotals(this.invoice());
    // The keys are the labels of the lines and their order here is the order in the table.
    const sums = {
      Subtotal: sub,
      Tax: tax,
      Total: full,
      ...(this.withPayments() && { Paid: paid, Remaining: remaining }),
    };
    // The emphasis depends on the label, so renaming a key above means renaming it here too.
    // Without payments only "Total" is emphasised, with them "Remaining" as well.
    return Object.entries(sums).map(([name, amount]) => ({
      name,
      amount,
      isMain: name === 'Total' || name === 'Remaining',
    }));
  });
}
