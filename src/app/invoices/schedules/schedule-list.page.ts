/*
 * Shows the stored schedules in a table whose rows link to the form, with another link for a new
 * schedule. The constructor requests the schedules and the payment terms, and `list` presents what
 * the service holds. Schedules contain only the ids of their frequency and payment term, so two
 * methods look up the names for each row.
 */
import { Component, inject } from '@angular/core';

import { listParts } from '../../shared/lists/list-parts';
import { ListView } from '../../shared/lists/list-view';
import { InvoicesService } from '../invoices.service';
import type { InvoiceItemSchedule } from '../schedule.model';

/** Lists the customer's financial schedules. */
@Component({
  selector: 'app-invoice-item-schedule-list',
  imports: [listParts],
  template: `
    <app-list-page
      heading="Financial Schedules"
      what="schedules"
      icon="schedule"
      emptyText="A financial schedule says when and how often charges are made."
      [list]="list"
    >
      <a pageActions matButton="filled" routerLink="new"><mat-icon svgIcon="add" />New Schedule</a>
      <a whenEmpty matButton="tonal" routerLink="new">Enter the first schedule</a>
      <app-table [list]="list">
        <thead>
          <tr>
            <th sortBy="invoiceitemschedulename">Name</th>
            <th>Frequency</th>
            <th>Payment Term</th>
          </tr>
        </thead>
        <tbody>
          @for (schedule of list.shown(); track schedule.invoiceitemscheduleId) {
            <tr>
              <td>
                <a class="opens" [routerLink]="[schedule.invoiceitemscheduleId]">{{
                  schedule.invoiceitemschedulename
                }}</a>
              </td>
              <td>{{ frequency(schedule) }}</td>
              <td>{{ term(schedule) }}</td>
            </tr>
          }
        </tbody>
      </app-table>
    </app-list-page>
  `,
})
export class InvoiceItemScheduleListComponent {
  readonly #service = inject(InvoicesService);
  readonly #frequencies = this.#service.choices('invoiceItemScheduleFrequencies');
  /**
   * Wraps the service's own list, so the request in the constructor needs no result handling here.
   */
  readonly list = new ListView(this.#service.invoiceItemSchedules);

  constructor() {
    // Called without an id, this requests the whole list; the form passes an id to the same method
    // to get one schedule.
    this.#service.getInvoiceItemSchedules();
    this.#service.termList.loadOnce();
  }

  /**
   * Gives undefined while the frequencies are not loaded or if none has this id. Angular renders
   * that as an empty cell, so the table can appear before the names do.
   */
  protected frequency({ invoiceitemschedulefrequencyId: id }: InvoiceItemSchedule): string | undefined {
    return this.#frequencies.rows().find((frequency) => frequency.invoiceitemschedulefrequencyId === id)
      ?.invoiceitemschedulefrequencyname;
  }

  /**
   * Works like `frequency`, but depends on the payment terms that the constructor requests.
   */
  protected term({ paymenttermId }: InvoiceItemSchedule): string | undefined {
    return this.#service.termList.rows().find((term) => term.paymenttermId === paymenttermId)?.paymenttermname;
  }
}
