/*
 * Creates or edits one schedule, depending on the id in the input. For an existing id, the editor
 * loads the stored schedule, `scheduleValues` converts it for the form, and `save` converts the
 * days back and sends the changes on top of the stored record. The form's own rules on which
 * fields are asked come from `scheduleForm`; this class adds the choices for the select fields and
 * the steps after saving. Field initializers run from top to bottom, so `form` must stay above
 * `editor`, `fields` and `#c`, and `#c` above `ends`.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Router } from '@angular/router';

import { NoticeService } from '../../core/notices/notice.service';
import { withRows } from '../../core/requests/loaded-list';
import { injectLabels } from '../../labels/inject-labels';
import { LabelValueType } from '../../labels/label.model';
import { utcMidnight } from '../../shared/dates/days';
import { followedControls } from '../../shared/forms/asked-while';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { changes } from '../../shared/forms/sent-values';
import { injectFirstOrLeave } from '../first-or-leave';
import { InvoicesService } from '../invoices.service';
import type { InvoiceItemSchedule } from '../schedule.model';
import { scheduleForm, scheduleValues } from './schedule-form';

/** The form for a financial schedule. The id "new" creates one. */
@Component({
  selector: 'app-invoice-item-schedule',
  imports: [formParts],
  templateUrl: './schedule-form.page.html',
  styles: `
    p {
      max-width: 38.25rem;
      margin: 0 0 0.75rem 2rem;
      color: var(--mat-sys-on-surface-variant);
      font: var(--mat-sys-body-small);
    }
  `,
})
export class InvoiceItemScheduleFormComponent {
  readonly #notices = inject(NoticeService);
  readonly #router = inject(Router);
  readonly #service = inject(InvoicesService);
  /**
   * Must be declared before `#first`, whose initializer reads it.
   */
  protected readonly listAddress = '/main/invoices/schedules';
  readonly #first = injectFirstOrLeave<InvoiceItemSchedule>('Schedule Unavailable', this.listAddress);

  readonly invoiceItemScheduleId = input.required<string>();
  protected readonly isNew = computed(() => this.invoiceItemScheduleId() === 'new');

  readonly form = scheduleForm();
  readonly editor = new Editor({
    form: this.form,
    values: scheduleValues,
    // A new schedule has nothing to load, which is why `save` also has to cope with a missing
    // `stored`.
    load: () =>
      this.isNew() ? undefined : this.#service.getInvoiceItemSchedules(this.invoiceItemScheduleId()).pipe(this.#first),
    // The pickers' dates become UTC midnights before the comparison, so that they are compared in
    // the form in which they are sent. An empty date is passed on as it is. Spreading `stored`
    // first keeps properties that the form has no control for. For a new schedule, the values are
    // compared with an empty object and the id is undefined.
    save: ({ startDate, endDate, ...values }, stored) => {
      const days = { startDate: startDate && utcMidnight(startDate), endDate: endDate && utcMidnight(endDate) };
      return this.#service.saveInvoiceItemSchedule(
        { ...stored, ...changes({ ...values, ...days }, stored ?? {}) },
        stored?.invoiceitemscheduleId,
      );
    },
    saved: ({ invoiceitemscheduleId }) => this.#saved(invoiceitemscheduleId),
  });
  protected readonly fields = followedControls(this.form);

  protected readonly frequencies = this.#service.choices('invoiceItemScheduleFrequencies');
  protected readonly dateSources = this.#service.choices('invoiceItemScheduleConfig');
  protected readonly terms = this.#service.termList;
  protected readonly dateLabels = injectLabels(({ tagValueTypeId }) => tagValueTypeId === LabelValueType.date);
  protected readonly yesNoLabels = injectLabels(({ tagValueTypeId }) => tagValueTypeId === LabelValueType.yesNo);
  readonly #units = this.#service.choices('invoiceItemScheduleFrequencyTypes');
  /**
   * The unit names follow the number entered beside them: 1 or an empty field leaves them as they
   * are, 2 appends an "s".
   */
  protected readonly units = withRows(this.#units, () => {
    const suffix = Number(this.fields().custominvoiceitemschedulefrequency.value) > 1 ? 's' : '';
    return this.#units.rows().map((unit) => ({
      value: unit.refinvoiceitemschedulefrequencytypeId,
      text: unit.refinvoiceitemschedulefrequencytypename + suffix,
    }));
  });
  readonly #c = this.form.controls;
  /**
   * Describes the start and the end in the same shape, so that one piece of markup can serve both.
   * The entries hold the form's own controls, not copies, so input lands directly in `form`.
   */
  protected readonly ends = [
    {
      name: 'Start',
      hint: 'With "Guest arrival/departure", the schedule starts on the arrival day.',
      type: this.#c.startdateconfigId,
      day: this.#c.startDate,
      label: this.#c.startdatelabelId,
    },
    {
      name: 'End',
      hint: 'With "Guest arrival/departure", the schedule ends on the departure day.',
      type: this.#c.enddateconfigId,
      day: this.#c.endDate,
      label: this.#c.enddatelabelId,
    },
  ];

  constructor() {
    this.#service.getPaymentTerms();
  }

  /**
   * Drops the answer about prorating once a label is chosen, because the form stops asking for it
   * then. Clearing the label changes nothing here.
   */
  protected prorateLabelChosen(): void {
    if (this.#c.proratelabelId.value) this.#c.prorate.reset();
  }

  #saved(id: number | undefined): void {
    void this.#notices.show(this.isNew() ? 'Financial Schedule Added' : 'Financial Schedule Saved');
    // Moves from "new" to the address of the created schedule. Replacing the history entry keeps
    // the back button from returning to an empty form.
    if (this.isNew()) void this.#router.navigate([this.listAddress, id], { replaceUrl: true });
  }
}
