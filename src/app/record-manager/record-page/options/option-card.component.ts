/*
 * Edits one stored option in a form that follows the `deal` input and the newest loaded list. The
 * editor compares and saves against the stored option, runs the booking check beforehand, and
 * loads the history again after a save.
 */
import { Component, inject, input, viewChild } from '@angular/core';

import { ArchiveFieldsComponent } from '../../../labels/history/archive-fields.component';
import { LabelDraft } from '../../../labels/label-draft';
import { DealsService } from '../../../records/deals.service';
import type { Deal } from '../../../records/open-record.model';
import { shownRow } from '../../../shared/forms/edited-row';
import { Editor } from '../../../shared/forms/editor';
import { formParts } from '../../../shared/forms/form-parts';
import { changes } from '../../../shared/forms/sent-values';
import { injectBookingCheck } from './booking-check';
import { OptionFieldsComponent } from './option-fields.component';
import { optionForm, optionValues, sentEntries } from './option-form';

/** The form of a stored option. Unsaved input is kept when the list is reloaded. */
@Component({
  selector: 'app-option-card',
  imports: [ArchiveFieldsComponent, formParts, OptionFieldsComponent],
  template: `
    <form [formGroup]="form" [appForm]="editor">
      <app-option-fields [form]="form" [labels]="labels" />
      <app-archive-fields [OptionId]="deal().dealId" />
      <app-save-bar label="SUBMIT" [editor]="editor" />
    </form>
  `,
})
export class OptionCardComponent {
  readonly #deals = inject(DealsService);
  /** Created now, because the list may hold the options of another record when this one is saved. */
  readonly #newest = this.#deals.list.newest();

  readonly deal = input.required<Deal>();
  private readonly history = viewChild(ArchiveFieldsComponent);

  readonly form = optionForm();
  readonly labels = new LabelDraft((deal: Deal) => deal.labelValues);
  /**
   * `values` must be the same conversion that `save` uses for its comparison, so that stored dates
   * and entered dates have the same type on both sides.
   */
  readonly editor = new Editor({
    form: this.form,
    drafts: [this.labels],
    ...shownRow<Deal>(this.deal, 'dealId', () => this.#newest),
    values: optionValues,
    captions: () => ({ customerTabletId: 'Room' }),
    prepare: injectBookingCheck(),
    // The stored option is the base and the changed values are laid over it, so properties without
    // a form control are sent back as stored. If `notes` stays the same and `realSize` goes from 5
    // to 6, the request has the stored notes and 6.
    save: (values, stored, asked) =>
      this.#deals.saveDeal({
        ...stored,
        ...sentEntries(changes(values, optionValues(stored!))),
        labels: this.labels.allValues(),
        ...asked,
      }),
    saved: () => this.history()?.entries.retry(),
  });
}
