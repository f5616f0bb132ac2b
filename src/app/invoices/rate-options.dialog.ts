/*
 * Lets the user pick a rate type and at most one way to choose its date: a number of days, a date,
 * or the latest. Each change of the form reaches the subscription in the constructor, which
 * disables the two other ways while one is filled. On submit, the editor's `save` turns the values
 * into a `RateChoice` without sending a request, and `saved` closes the dialog with it, so the
 * caller gets the choice as the dialog's result.
 */
import { Component, inject } from '@angular/core';
import { FormGroup, Validators } from '@angular/forms';
import type { DateTime } from 'luxon';
import { of } from 'rxjs';

import { withRows } from '../core/requests/loaded-list';
import { type RateChoice, rateTimeframe } from '../placeholders/tokens';
import { injectDialog } from '../shared/dialogs/dialog';
import { optional, preset, required } from '../shared/forms/controls';
import { Editor } from '../shared/forms/editor';
import { formParts } from '../shared/forms/form-parts';
import { InvoicesService } from './invoices.service';

/** Asks which rate a placeholder shows, and optionally for which date. */
@Component({
  selector: 'app-placeholder-rate-options',
  imports: [formParts],
  template: `
    <app-dialog heading="Rate Options" size="small">
      <form [formGroup]="form" [appForm]="editor">
        <app-select-field
          label="Finance Type"
          optionValue="ratetypeId"
          optionText="ratetypename"
          [control]="form.controls.ratetypeId"
          [options]="rateTypes"
        />
        <div class="field-row">
          <app-text-field
            label="# of days"
            type="number"
            [control]="form.controls.numberOfDays"
            [errors]="{ pattern: 'Whole days only' }"
          />
          <app-date-field label="Date" [control]="form.controls.date" />
          <mat-checkbox formControlName="latest">Latest</mat-checkbox>
        </div>
      </form>
      <app-save-bar label="SUBMIT" [editor]="editor" />
    </app-dialog>
  `,
})
export class PlaceholderRateOptionsComponent {
  readonly dialog = injectDialog<void, RateChoice>();
  readonly #invoices = inject(InvoicesService);
  protected readonly rateTypes = withRows(this.#invoices.metadata, this.#invoices.choices('rateTypes').rows);

  /**
   * The pattern allows a minus sign but no decimals: -3 and 14 pass, 1.5 does not. An empty field
   * passes too, because Angular's pattern validator ignores empty values.
   */
  readonly form = new FormGroup({
    ratetypeId: required<number>(),
    numberOfDays: optional<number>(Validators.pattern(/^-?\d+$/)),
    date: optional<DateTime>(),
    latest: preset(false),
  });
  readonly editor = new Editor({
    form: this.form,
    // `of` wraps the choice because `save` has to return an observable, though there is nothing to
    // wait for here.
    save: (values) => of<RateChoice>({ ratetypeId: values.ratetypeId!, timeframe: rateTimeframe(values) }),
    saved: (choice) => this.dialog.close(choice),
  });

  constructor() {
    const { numberOfDays, date, latest } = this.form.controls;
    const ways = [numberOfDays, date, latest];
    this.form.valueChanges.subscribe(() => {
      for (const way of ways) {
        // A control's own value is left out, or a filled field would disable itself. With 7 days
        // entered, the date and the checkbox are ruled out; once the 7 is deleted, both open
        // again.
        const isRuledOut = ways.some((other) => other !== way && other.value);
        // Without `emitEvent: false`, disabling or enabling a control would emit `valueChanges`
        // again and re-enter this subscription. The comparison skips controls that are already in
        // the right state.
        if (isRuledOut !== way.disabled) way[isRuledOut ? 'disable' : 'enable']({ emitEvent: false });
      }
    });
  }
}
