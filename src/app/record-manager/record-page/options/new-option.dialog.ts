/*
 * Collects the values of a new option in a dialog and saves them for the record that was open when
 * the dialog was created. The constructor fills in starting values, and both the status effect and
 * the save use `pristine` to tell these from the user's own input. The result of the booking check
 * reaches `save` as `asked` and is merged into the request last.
 */
import { Component, effect, inject } from '@angular/core';

import { ConfigService } from '../../../core/config.service';
import { LabelDraft } from '../../../labels/label-draft';
import { DealsService, ownerOf } from '../../../records/deals.service';
import type { Deal } from '../../../records/open-record.model';
import { OpenRecordService } from '../../../records/open-record.service';
import { momentInDays, today } from '../../../shared/dates/days';
import { startToday } from '../../../shared/dates/passing-days';
import { injectDialog } from '../../../shared/dialogs/dialog';
import { Editor } from '../../../shared/forms/editor';
import { formParts } from '../../../shared/forms/form-parts';
import { filledIn } from '../../../shared/forms/sent-values';
import { injectBookingCheck } from './booking-check';
import { OptionFieldsComponent } from './option-fields.component';
import { optionForm, sentEntries } from './option-form';

/**
 * The status id preselected for a new option, provided that the loaded statuses contain it.
 */
const openStatus = 1;

/** Creates an option (a room on offer) for the open record. */
@Component({
  selector: 'app-new-option',
  imports: [formParts, OptionFieldsComponent],
  template: `
    <app-dialog heading="New Option">
      <form [formGroup]="form" [appForm]="editor"><app-option-fields [form]="form" [labels]="labels" /></form>
      <app-save-bar label="SUBMIT" [editor]="editor" />
    </app-dialog>
  `,
})
export class NewOptionDialogComponent {
  readonly #deals = inject(DealsService);
  /**
   * A setting that is missing or not a number becomes 0, and then no expiration date is filled in:
   * '14' gives 14, 'abc' gives NaN and so 0.
   */
  readonly #expirationDateDays = Number(inject(ConfigService).check('DEAL_EXPIRATION_DAYS')) || 0;
  readonly #record = inject(OpenRecordService).record()!;
  readonly dialog = injectDialog();

  readonly form = optionForm();
  readonly labels = new LabelDraft((deal: Deal) => deal.labelValues);
  readonly editor = new Editor({
    form: this.form,
    drafts: [this.labels],
    prepare: injectBookingCheck(),
    // Later spreads win, so the two dates with a time of day must come after the form values.
    // Spreading `false`, 0 or undefined adds nothing, which leaves out the parts whose condition
    // fails.
    save: (values, _stored, asked) => {
      const { openedDate, expirationDate } = this.form.controls;
      const labels = this.labels.values();
      return this.#deals.saveDeal({
        // Another record may be open by now, because this save waits for earlier ones.
        ...ownerOf(this.#record),
        ...sentEntries(filledIn(values)),
        // Dates that the user hasn't changed are sent with the time of day.
        ...(openedDate.pristine && { openedDate: momentInDays(0) }),
        ...(expirationDate.pristine &&
          this.#expirationDateDays && { expirationDate: momentInDays(this.#expirationDateDays) }),
        ...(labels.length && { labels }),
        ...asked,
      });
    },
    saved: () => this.dialog.close(),
  });

  constructor() {
    const days = this.#expirationDateDays;
    const { openedDate, expirationDate } = this.form.controls;
    if (days) expirationDate.setValue(today().plus({ days }));
    startToday(openedDate, { reckoned: [expirationDate] });
    // The statuses may arrive after the form is shown, so the effect runs again when their rows
    // change. The `pristine` test keeps a status that the user has already chosen.
    effect(() => {
      const status = this.form.controls.dealStatusId;
      const isOffered = this.#deals.dealStatuses.rows().some(({ dealStatusId }) => dealStatusId === openStatus);
      if (isOffered && status.pristine) status.setValue(openStatus);
    });
  }
}
