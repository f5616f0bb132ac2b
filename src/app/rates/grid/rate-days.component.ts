/*
 * Edits the start and end day of a single rate or of a whole group and saves both together. The
 * shared editor takes the current rate from the input, fills the two controls, and calls prepare
 * with the entered and the stored values to settle overlaps, while save sends the stored rate with
 * the new days. An effect adapts the controls whenever the rate changes, depending on whether it
 * has any rates behind it.
 */
import { Component, effect, inject, input, output } from '@angular/core';
import { FormGroup } from '@angular/forms';
import type { DateTime } from 'luxon';

import { dayText, pickedDay } from '../../shared/dates/days';
import { applyIf } from '../../shared/forms/controls';
import { formParts } from '../../shared/forms/form-parts';
import { timeFrameControls } from '../rate-controls';
import { RateTemplateService } from '../rate-template.service';
import type { Rate } from '../rate.model';
import { hasRates, type NewestRate, rateEditor } from './rate-field';
import { injectReplaceQuestion, spanOf } from './replaced-rates';

/**
 * Both dates must be set, because the exclamation marks don't check for null.
 */
const daysOf = ({ startdate, enddate }: Record<'startdate' | 'enddate', DateTime | null>) => ({
  startdate: dayText(startdate!),
  enddate: dayText(enddate!),
});

/** The period of a group of rates, as a field in the grid. */
@Component({
  selector: 'app-rate-days',
  imports: [formParts],
  host: { class: 'field' },
  template: `
    <app-date-range-field
      coming
      label="Time Frame"
      [start]="form.controls.startdate"
      [end]="form.controls.enddate"
      (keydown.enter)="editor.changed() && editor.save()"
    >
      @if (hasRates(rate())) {
        <app-own-save fieldEnd icon="check" label="Save Time Frame" [editor]="editor" />
      }
    </app-date-range-field>
    <app-clash [editor]="editor" />
  `,
  styles: 'app-date-range-field { min-width: min(17rem, 100%) !important; }',
})
export class RateDaysComponent {
  readonly #mayReplace = injectReplaceQuestion();
  readonly #rates = inject(RateTemplateService);

  readonly rate = input.required<Rate>();
  readonly newest = input.required<NewestRate>();
  readonly saved = output();

  protected readonly hasRates = hasRates;
  protected readonly form = new FormGroup(timeFrameControls());
  /**
   * The editor takes rate, newest and saved from this component as soon as it is created, so those
   * three fields and the form must be declared above it.
   */
  protected readonly editor = rateEditor(this, {
    form: this.form,
    values: ({ startdate, enddate }) => ({ startdate: pickedDay(startdate), enddate: pickedDay(enddate) }),
    captions: () => ({ startdate: 'Time Frame', enddate: 'Time Frame' }),
    // Compares two states of the same entry, one with the stored days and one with the entered
    // days. A group with rateIds 7 and 8 is represented by 7, and a single rate without rateIds by
    // its own rateId. Everything except the days is equal on both sides, so only the period can
    // make a difference.
    prepare: (values, stored) => {
      const group = { rateId: stored!.rateIds?.[0] ?? stored!.rateId, unitId: undefined, companyId: null };
      const [before, after] = [spanOf([stored!]), daysOf(values)].map((days) => [{ ...group, ...days }]);
      return this.#mayReplace(before!, after!, 'noOverlap');
    },
    // The new days follow the stored rate in the object, so they replace its old ones.
    save: (values, stored) => this.#rates.updateRate({ ...stored, ...daysOf(values), mode: 'noOverlap' }),
    notice: () => 'Rate Grid Updated',
  });

  constructor() {
    // Reading the rate inside the effect makes it run again when the grid supplies another one.
    effect(() => applyIf(hasRates(this.rate()), ...Object.values(this.form.controls)));
  }
}
