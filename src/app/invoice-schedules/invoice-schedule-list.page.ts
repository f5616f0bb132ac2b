/*
 * Shows the schedules in a table whose rows link to the form, and below it the payees without a
 * schedule, if the user may see them. The component provides its own `InvoiceScheduleService`,
 * which hides the one of the parent page and is shared with the component below the table. So each
 * visit starts with empty lists and loads them again, and a schedule saved in the form appears on
 * return.
 */
import { Component, inject } from '@angular/core';

import { LoginService } from '../core/session/login.service';
import { RecordViewService } from '../record-views/record-view.service';
import { shownPeriod } from '../shared/dates/shown-date.model';
import { listParts } from '../shared/lists/list-parts';
import { ListView } from '../shared/lists/list-view';
import { daysOf, type InvoiceSchedule } from './invoice-schedule.model';
import { InvoiceScheduleService } from './invoice-schedule.service';
import { PayeesWithoutScheduleComponent } from './payees-without-schedule.component';

/** Lists the schedules by which invoices are sent to the payees. */
@Component({
  selector: 'app-invoice-schedule-list',
  imports: [listParts, PayeesWithoutScheduleComponent],
  providers: [InvoiceScheduleService],
  template: `
    <app-list-page
      heading="Invoice Schedules"
      what="invoice schedules"
      icon="schedule_send"
      emptyText="An invoice schedule sends invoices to a payee on certain days."
      [list]="list"
    >
      <a pageActions matButton="filled" routerLink="new"><mat-icon svgIcon="add" />New Schedule</a>
      @if (seesMoney) {
        <app-payees-without-schedule belowList />
      }
      <a whenEmpty matButton="tonal" routerLink="new">Enter the first schedule</a>
      <app-table [list]="list">
        <thead>
          <tr>
            <th>Payee and Frequency</th>
            <th>Day</th>
            <th>Time</th>
            <th>Period</th>
            <th class="row-actions"><span class="cdk-visually-hidden">Actions</span></th>
          </tr>
        </thead>
        <tbody>
          @for (schedule of list.shown(); track schedule.invoicescheduleId) {
            @let address = ['update', schedule.invoicescheduleId];
            <tr>
              <td>
                <a class="opens" [routerLink]="address">{{ title(schedule) }}</a>
              </td>
              <td class="named">{{ day(schedule) }}</td>
              <td>{{ schedule.sendinvoicetime }}</td>
              <td>{{ shownPeriod(schedule.startdate, schedule.enddate) }}</td>
              <td class="row-actions">
                <a matIconButton aria-label="Edit" tabindex="-1" [routerLink]="address"><mat-icon svgIcon="edit" /></a>
              </td>
            </tr>
          }
        </tbody>
      </app-table>
    </app-list-page>
  `,
})
export class InvoiceScheduleListComponent {
  readonly invoiceSchedule = inject(InvoiceScheduleService);
  /**
   * Must come after `invoiceSchedule`, because field initializers run in the order they are
   * written.
   */
  readonly list = new ListView(this.invoiceSchedule.invoiceScheduleList);
  protected readonly shownPeriod = shownPeriod;
  /**
   * Needs both the right to invoices and a view of the whole house. It is read once, when the page
   * is created. If false, the component for payees isn't created, so its request isn't sent
   * either.
   */
  protected readonly seesMoney = inject(LoginService).may('invoices') && inject(RecordViewService).seesWholeHouse;

  constructor() {
    this.invoiceSchedule.getInvoiceScheduleList();
  }

  /**
   * A guest schedule shows "Guest" even if it has a `userName`. Missing parts are dropped with
   * their dash: without a frequency name, only "Guest" is left.
   */
  protected title({ guestschedule, userName, paymentfrequencytypename }: InvoiceSchedule): string {
    return [guestschedule ? 'Guest' : userName, paymentfrequencytypename].filter(Boolean).join(' - ');
  }

  /**
   * The same number reads differently by frequency: 3 is "Wednesday" for weekly, but "3" for
   * monthly. At departure there are no days, so the cell stays empty. Sunday is 0, so
   * `dayofinterval` must not be tested for truthiness.
   */
  protected day({ paymentfrequencytypeId, dayofinterval }: InvoiceSchedule): string | undefined {
    return daysOf(paymentfrequencytypeId)?.find(({ value }) => value === dayofinterval)?.text;
  }
}
