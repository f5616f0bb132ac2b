/*
 * Creates or changes an invoice schedule, depending on whether the address has a number. The
 * `Editor` is given the callbacks for this: `load` fetches the stored schedule, `formValues`
 * converts it for the form, `save` updates or inserts, and `saved` returns to the list. The
 * constructor requests the payees, messages and frequencies to choose from, and the computed lists
 * follow when their rows change.
 */
import { Component, computed, inject, input, numberAttribute } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { MatButton } from '@angular/material/button';
import { Router, RouterLink } from '@angular/router';
import type { DateTime } from 'luxon';

import { EmployeeService } from '../../administration/users/employee.service';
import { withRows } from '../../core/loaded-list';
import { NoticeService } from '../../core/notices/notice.service';
import { GuestMessageService } from '../../guest-messages/guest-message.service';
import { CustomerMessageType } from '../../guest-messages/stored-message.model';
import { pickedDay } from '../../shared/dates/days';
import { askedWhile, followedControls } from '../../shared/forms/asked-while';
import { optional, preset, required } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { changes, filledIn } from '../../shared/forms/sent-values';
import { PageComponent } from '../../shared/page/page.component';
import { daysOf, type InvoiceSchedule } from './invoice-schedule.model';
import { InvoiceScheduleService } from './invoice-schedule.service';

/**
 * Converts the stored date strings to what the date fields hold. `save` uses it as well, so that
 * the form's values are compared with stored values of the same type.
 */
const formValues = (schedule: InvoiceSchedule) => ({
  ...schedule,
  startdate: pickedDay(schedule.startdate),
  enddate: pickedDay(schedule.enddate),
});

/** One payee's invoice schedule, or without a number in the address a new one. */
@Component({
  selector: 'app-invoice-schedule-form',
  imports: [formParts, RouterLink, MatButton, PageComponent],
  providers: [EmployeeService],
  templateUrl: './invoice-schedule-form.page.html',
  styles: `
    p {
      margin: 0 0 0.75rem 2.25rem;
      color: var(--mat-sys-on-surface-variant);
      font: var(--mat-sys-body-small);
    }
  `,
})
export class InvoiceScheduleFormComponent {
  /**
   * Provided by this component, so each opened form has its own instance and must request the
   * users itself.
   */
  readonly #employees = inject(EmployeeService);
  readonly #messages = inject(GuestMessageService);
  readonly #notices = inject(NoticeService);
  readonly #router = inject(Router);
  /**
   * Comes from the providers of `InvoiceSchedulePageComponent`, so the form shares it with the
   * other pages inside that one.
   */
  readonly invoiceSchedule = inject(InvoiceScheduleService);

  /**
   * Named like the route's parameter, and both must stay the same. A missing value or one that is
   * no number, such as "abc", becomes 0, which stands for a new schedule.
   */
  readonly invoicescheduleId = input(0, { transform: (id: unknown) => numberAttribute(id, 0) });

  protected readonly listAddress = '/main/manage/invoice-schedule';
  protected readonly payees = withRows(this.#employees.users, () =>
    this.#employees.users
      .rows()
      .filter(({ isinvoicepayee }) => Number(isinvoicepayee) === 1)
      .map(({ userId, firstName, lastName }) => ({ value: userId, text: `${firstName} ${lastName}` })),
  );
  /** One that was switched off sends nothing; a schedule that has it keeps it until another is chosen. */
  protected readonly messages = withRows(this.#messages.list, () =>
    this.#messages.list
      .rows()
      .filter(({ refCustomerMessageTypeId }) => refCustomerMessageTypeId === CustomerMessageType.invoice)
      .filter(
        ({ messageStatus, CustomerMessageId }) =>
          Number(messageStatus) === 1 || CustomerMessageId === this.editor.stored()?.sendinvoicemessageId,
      ),
  );

  readonly form = new FormGroup({
    userId: required<number>(),
    guestschedule: preset(false),
    paymentfrequencytypeId: required<number>(),
    dayofinterval: optional<number>(),
    startdate: required<DateTime>(),
    enddate: required<DateTime>(),
    sendinvoicetime: required(),
    sendinvoicemessageId: optional<number>(),
  });
  readonly editor = new Editor({
    form: this.form,
    values: formValues,
    // For 0 there is nothing to fetch, so the form starts without a stored schedule.
    load: () =>
      this.invoicescheduleId() ? this.invoiceSchedule.getInvoiceSchedule(this.invoicescheduleId()) : undefined,
    // An update starts from the stored record, so fields without a control, such as `userName`,
    // are sent back too. The changed values come last and override it.
    save: (values, stored) =>
      stored
        ? this.invoiceSchedule.updateInvoiceSchedule(
            { ...stored, ...changes(values, formValues(stored)) },
            this.invoicescheduleId(),
          )
        : this.invoiceSchedule.insertInvoiceSchedule(filledIn(values)),
    // Neither call is awaited, so going back to the list doesn't wait for the notice.
    saved: (notice) => {
      void this.#notices.show(notice);
      void this.#router.navigateByUrl(this.listAddress);
    },
  });
  protected readonly fields = followedControls(this.form);
  /**
   * Weekly and biweekly give the weekdays 0 to 6, monthly gives 1 to 30, and at departure gives
   * undefined.
   */
  protected readonly days = computed(() => daysOf(this.fields().paymentfrequencytypeId.value));

  constructor() {
    askedWhile(this.form, ({ guestschedule }) => ({ userId: !guestschedule }));
    this.#messages.get();
    this.#employees.getUsers();
    this.invoiceSchedule.getPaymentfrequencyList();
  }

  /** The third of the month is no Wednesday. */
  protected frequencyChosen(daysBefore: unknown): void {
    // Compares by identity, which works because `daysOf` returns the same array each time. From
    // weekly to biweekly a chosen 3 stays Wednesday; from weekly to monthly it would become the
    // third, so it is reset. The caller must pass the list from before the choice.
    if (this.days() !== daysBefore) this.form.controls.dayofinterval.reset();
  }
}
