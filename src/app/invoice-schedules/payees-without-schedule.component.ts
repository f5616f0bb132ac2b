/*
 * Loads the payees without a schedule when it is created and lists the first five, until the user
 * asks for all. Without rows, only the notice of a failed load can appear. The list belongs to the
 * nearest provided `InvoiceScheduleService`, on the list page that page's own.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';

import { LoadFailureComponent } from '../shared/lists/load-failure.component';
import { MoneyPipe } from '../shared/money/money.pipe';
import type { PayeeWithoutSchedule } from './invoice-schedule.model';
import { InvoiceScheduleService } from './invoice-schedule.service';

/** Warns of payees whose open charges no schedule would invoice. Those who owe the most come first. */
@Component({
  selector: 'app-payees-without-schedule',
  imports: [LoadFailureComponent, MatButton, MoneyPipe],
  template: `
    <app-load-failure what="payees without a schedule" [lists]="[payees]" />
    @if (payees.rows().length) {
      <div class="note">
        <ul>
          @for (payee of shown(); track payee.payeeId) {
            <li>No schedule invoices {{ nameOf(payee) }}: {{ payee.openAmount | money }} open</li>
          }
        </ul>
        @if (shown().length < payees.rows().length) {
          <button matButton type="button" (click)="showsAll.set(true)">
            Show all {{ payees.rows().length }} payees
          </button>
        }
        <p>
          "Payee is guest" covers what guests pay for themselves and their group. Any other payee needs a schedule of
          their own, or you can invoice them under "Invoice Items". If they aren't offered as a payee, an administrator
          can add a user under Administration, Users, with them as "Contact".
        </p>
      </div>
    }
  `,
  styles: `
    .note {
      margin-block-start: 0.75rem;
      padding: 0.5rem 0.75rem;
      border-radius: 0.5rem;
      color: var(--warning);
      background: var(--warning-container);
    }
    ul {
      margin: 0;
      padding: 0;
      list-style: none;
    }
    p {
      margin: 0.25rem 0 0;
      font: var(--mat-sys-body-small);
    }
  `,
})
export class PayeesWithoutScheduleComponent {
  readonly payees = inject(InvoiceScheduleService).payeesWithoutSchedule;
  protected readonly showsAll = signal(false);
  /**
   * An undefined end makes `slice` return all rows. With 7 payees, 5 are shown and the button
   * offers "Show all 7 payees"; with 5 or fewer, there is no button. Rows aren't sorted here, so
   * the largest debts come first only if the server sends them so.
   */
  protected readonly shown = computed(() => this.payees.rows().slice(0, this.showsAll() ? undefined : 5));

  constructor() {
    this.payees.load();
  }

  /**
   * If both names are empty, `trim` leaves an empty text, which the filter drops, so the company
   * stands alone without a leading comma.
   */
  protected nameOf({ firstName, lastName, companyname }: PayeeWithoutSchedule): string {
    return [`${firstName} ${lastName}`.trim(), companyname].filter(Boolean).join(', ');
  }
}
