/*
 * Shows the schedule of an automatic message and sums it up in words. The controls belong to the
 * form of the parent; this component adds the choices for them and computes the summary from their
 * current values. Days are identified by the keys of `anchorKey`, in the choices as well as in the
 * form, so a key from the form can be looked up among the choices to get its text.
 */
import { Component, computed, inject, input } from '@angular/core';

import { CompanyRowsComponent } from '../../companies/company-rows.component';
import { LabelRowsComponent } from '../../label-filter/label-rows.component';
import { type Label, ValueOperator } from '../../labels/label.model';
import { controlValue } from '../../shared/fields/field';
import { formParts } from '../../shared/forms/form-parts';
import { CustomerMessageService } from '../customer-message.service';
import { messageTimes, nightOperators, once, rateCodeMatches } from '../template-lists.model';
import type { MessageForm } from './message-controls';
import { anchorKey } from './message-shapes';
import { scheduleWords } from './schedule-words';

/** The fields for when an automatic message is sent, and to which stays. */
@Component({
  selector: 'message-schedule',
  imports: [CompanyRowsComponent, formParts, LabelRowsComponent],
  templateUrl: './message-schedule.component.html',
  styles: `
    .sentence {
      margin-top: 0.875rem;
    }
    h3 {
      margin: 1.25rem 0 0.875rem;
      color: var(--mat-sys-on-surface-variant);
      font: var(--mat-sys-title-small);
    }
    app-label-rows {
      display: block;
      margin-top: 0.875rem;
    }
  `,
})
export class MessageScheduleComponent {
  protected readonly service = inject(CustomerMessageService);

  readonly form = input.required<MessageForm>();
  readonly labels = input.required<Label[]>();

  protected readonly values = controlValue(this.form);
  /**
   * The server's days and date labels share one list. A day with the id 5 gets the key "s5", a
   * label with the same id "t5".
   */
  protected readonly anchors = computed(() => [
    { value: '-', text: '-' },
    ...this.service
      .meta()
      .scheduledDayList.map(({ id, title, isTag }) => ({ value: anchorKey(id, isTag), text: title })),
  ]);

  protected readonly summary = computed(() => {
    const values = this.values();
    // No day gives undefined, but a day that isn't in the list gives "…". So the summary can still
    // tell that a day is chosen, for example while the list is loading.
    const dayNamed = (key: string) =>
      key === '-' ? undefined : (this.anchors().find(({ value }) => value === key)?.text ?? '…');
    return scheduleWords(values, {
      startDay: dayNamed(values.startAnchor),
      endDay: dayNamed(values.endAnchor),
      interval: this.service.messageInterval.rows().find((interval) => interval.refIntervalId === values.refIntervalId)
        ?.Description,
    });
  });

  protected readonly once = once;
  protected readonly between = ValueOperator.between;
  protected readonly messageTimeList = messageTimes;
  protected readonly units = [
    { value: 1, text: 'Days' },
    { value: 2, text: 'Weeks' },
  ];
  protected readonly operators = nightOperators;
  protected readonly rateCodeMatches = rateCodeMatches;

  intervalChange(): void {
    const { refIntervalId, fixedEndDate } = this.form().controls;
    // A message that is sent once has no end. Setting the value also makes the form apply its
    // rules again, which disables `endDateOffset`.
    if (refIntervalId.value === once) fixedEndDate.setValue(false);
  }
}
