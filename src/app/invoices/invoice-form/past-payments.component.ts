/*
 * Shows one table row for each payment, in the order in which the input gives them, without
 * loading or adding up anything itself. Dates are shown as days in UTC, so the user's time zone
 * can't move a payment to a neighbouring day.
 */
import { ChangeDetectionStrategy, Component, input } from '@angular/core';

import { ShownDatePipe } from '../../shared/dates/shown-date.pipe';
import { TableComponent } from '../../shared/lists/table.component';
import { MoneyPipe } from '../../shared/money/money.pipe';
import type { InvoicePayment } from '../invoice.model';

/** What has been paid on an invoice and given back. */
@Component({
  selector: 'app-past-payments',
  imports: [MoneyPipe, ShownDatePipe, TableComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <section>
      <h2>Past Payments</h2>
      <app-table class="small">
        <tbody>
          @for (payment of payments(); track payment.invoicepaymentId) {
            <tr>
              <td>{{ payment.invoicedatetypename }} {{ payment.sourceName }}</td>
              <td>{{ payment.paymentdate | shownDate: 'day' : 'utc' }}</td>
              <td class="figure">{{ payment.paymentamount | money }}</td>
            </tr>
          }
        </tbody>
      </app-table>
    </section>
  `,
})
export class PastPaymentsComponent {
  /**
   * Rows are tracked by `invoicepaymentId`, which should therefore be unique.
   */
  readonly payments = input.required<InvoicePayment[]>();
}
