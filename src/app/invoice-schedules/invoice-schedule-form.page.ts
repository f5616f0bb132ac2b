/*
 * Creates or edits one invoice schedule, depending on whether `invoicescheduleId` is 0. The
 * `editor` joins the steps: `load` fetches the stored record, `formValues` turns its dates into
 * picked days, `save` turns them back and sends an insert or an update, and `saved` leaves for the
 * list. The chosen frequency decides through `days` which days can be picked. The schedule service
 * comes from the parent page and outlives the form, while each form gets its own
 * `EmployeeService`.
 */
import { Component, computed, inject, input, numberAttribute } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { Router } from '@angular/router';
import type { DateTime } from 'luxon';

import { EmployeeService } from '../administration/users/employee.service';
import { NoticeService } from '../core/notices/notice.service';
import { withRows } from '../core/requests/loaded-list';
import { GuestMessageService } from '../guest-messages/guest-message.service';
import { CustomerMessageType } from '../guest-messages/stored-message.model';
import { pickedDay, utcMidnight } from '../shared/dates/days';
import { askedWhile, followedControls } from '../shared/forms/asked-while';
import { optional, preset, required } from '../shared/forms/controls';
import { Editor } from '../shared/forms/editor';
import { formParts } from '../shared/forms/form-parts';
import { changes, filledIn } from '../shared/forms/sent-values';
import { daysOf, type InvoiceSchedule } from './invoice-schedule.model';
import { InvoiceScheduleService } from './invoice-schedule.service';

const formValues = (schedule: InvoiceSchedule) => ({
  ...schedule,
  startdate: pickedDay(schedule.startdate),
  enddate: pickedDay(schedule.enddate),
});

/** The form for a payee's invoice schedule. Without a number in the address, it creates a new schedule. */
@Component({
  selector: 'app-invoice-schedule-form',
  imports: [formParts],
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
  readonly #employees = inject(EmployeeService);
  readonly #messages = inject(GuestMessageService);
  readonly #notices = inject(NoticeService);
  readonly #router = inject(Router);
  readonly invoiceSchedule = inject(InvoiceScheduleService);

  /**
   * Stays 0 on the "new" route, which has no such parameter. `numberAttribute` also falls back to
   * 0 for text that isn't a number, and 0 means a new schedule.
   */
  readonly invoicescheduleId = input(0, { transform: (id: unknown) => numberAttribute(id, 0) });

  protected readonly listAddress = '/main/manage/invoice-schedule';
  /**
   * `Number()` lets 1, "1" and true all count as a payee.
   */
  protected readonly payees = withRows(this.#employees.users, () =>
    this.#employees.users
      .rows()
      .filter(({ isinvoicepayee }) => Number(isinvoicepayee) === 1)
      .map(({ userId, firstName, lastName }) => ({ value: userId, text: `${firstName} ${lastName}` })),
  );
  /**
   * Messages that are switched off aren't offered, because they would send nothing. A schedule keeps such a message until the
   * user chooses another.
   */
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
  /**
   * The filter of `messages` reads this field, which is assigned after it, so that filter must not
   * run before the constructor does.
   */
  readonly editor = new Editor({
    form: this.form,
    values: formValues,
    load: () =>
      this.invoicescheduleId() ? this.invoiceSchedule.getInvoiceSchedule(this.invoicescheduleId()) : undefined,
    // An update starts from `stored`, so values that the form doesn't show are sent back as they
    // were, and the service can still derive the version from them. The dates are asserted as
    // filled, which relies on both controls being required.
    save: ({ startdate, enddate, ...values }, stored) => {
      const schedule = { ...values, startdate: utcMidnight(startdate!), enddate: utcMidnight(enddate!) };
      return stored
        ? this.invoiceSchedule.updateInvoiceSchedule(
            { ...stored, ...changes(schedule, stored) },
            this.invoicescheduleId(),
          )
        : this.invoiceSchedule.insertInvoiceSchedule(filledIn(schedule));
    },
    // The list page is created anew with its own service, so it loads rows that include what was
    // just saved.
    saved: (notice) => {
      void this.#notices.show(notice);
      void this.#router.navigateByUrl(this.listAddress);
    },
  });
  protected readonly fields = followedControls(this.form);
  protected readonly days = computed(() => daysOf(this.fields().paymentfrequencytypeId.value));

  constructor() {
    // The payee is only asked for while "guestschedule" is off, because a guest schedule ignores
    // `userId`.
    askedWhile(this.form, ({ guestschedule }) => ({ userId: !guestschedule }));
    this.#messages.get();
    this.#employees.getUsers();
    this.invoiceSchedule.getPaymentfrequencyList();
  }

  /** The day must be chosen again after a change of frequency: day 3 of a month is not the third day of a week. */
  protected frequencyChosen(daysBefore: unknown): void {
    // Compares the arrays by identity. `daysOf` returns the same array for weekly and biweekly, so
    // a change from 1 to 2 keeps the day, while 3 to 1 clears it. A `daysOf` that built new arrays
    // would clear it each time.
    if (this.days() !== daysBefore) this.form.controls.dayofinterval.reset();
  }
}
