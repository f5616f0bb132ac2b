/*
 * Shows the names of the payment methods and lets the user fetch them again from QuickBooks. The
 * page loads its list when it opens. A refresh is a separate request, and the list is loaded again
 * after it ends, because the page doesn't take rows from the reply. The `refreshing` signal
 * disables the button in the meantime.
 */
import { Component, inject, signal } from '@angular/core';
import { finalize } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { LoadedList } from '../../core/requests/loaded-list';
import { listParts } from '../../shared/lists/list-parts';
import { AdministrationService } from '../administration.service';

/** Lists the payment methods for invoices and expenses. They are managed in the accounting system. */
@Component({
  selector: 'app-paymenttype-list',
  imports: [listParts],
  template: `
    <app-list-page
      heading="Payment Method List"
      what="payment methods"
      icon="payments"
      emptyText="Payment types come from QuickBooks."
      [list]="methods"
    >
      <button pageActions matButton="filled" [disabled]="refreshing()" (click)="refresh()">
        <mat-icon svgIcon="update" />Refresh from QuickBooks
      </button>
      <app-table>
        <thead>
          <tr>
            <th>Name</th>
          </tr>
        </thead>
        <tbody>
          @for (method of methods.rows(); track $index) {
            <tr>
              <td>{{ method.paymentmethodname }}</td>
            </tr>
          }
        </tbody>
      </app-table>
    </app-list-page>
  `,
  styles: `
    /* On two lines, the button leaves space for the title. */
    @media (width <= 30em) {
      button {
        width: 7.5rem;
        height: 2.5rem;
        padding: 0;
        line-height: 1rem;
      }
    }
  `,
})
export class PaymentTypeListComponent {
  readonly #administration = inject(AdministrationService);
  readonly #notices = inject(NoticeService);

  /**
   * The list belongs to this component, so each visit to the page starts with an empty list and a
   * new request.
   */
  protected readonly methods = new LoadedList(() => this.#administration.getPaymenttypeList());
  protected readonly refreshing = signal(false);

  constructor() {
    this.methods.load();
  }

  protected refresh(): void {
    // This must be set before the subscription, because `finalize` sets it back to false when the
    // request ends.
    this.refreshing.set(true);
    this.#administration
      .getlatestPMList()
      .pipe(
        finalize(() => {
          // `finalize` runs after success and after an error. The button therefore can't stay
          // disabled when a refresh fails, and the table is loaded again in both cases.
          this.methods.load();
          this.refreshing.set(false);
        }),
      )
      .subscribe(this.#notices.outcome());
  }
}
