import { Component, effect, inject, input, output } from '@angular/core';
import { FormGroup, Validators } from '@angular/forms';

import { applyIf, optional } from '../../shared/forms/controls';
import { formParts } from '../../shared/forms/form-parts';
import { wholeDays } from '../rate-controls';
import { RateTemplateService } from '../rate-template.service';
import type { Rate, RateLimit } from '../rate.model';
import { hasRates, type NewestRate, rateEditor } from './rate-field';

/** A field in the grid for a price or a limit, of a single rate or of all rates in a group. */
@Component({
  selector: 'app-rate-number',
  imports: [formParts],
  host: { class: 'field' },
  template: `
    <app-text-field
      [type]="limit() ? 'number' : 'amount'"
      [label]="label()"
      [prefix]="limit() || !hasRates(rate()) ? '' : '$'"
      [hint]="hint()"
      [control]="value"
      (keydown.enter)="editor.changed() && editor.save()"
    >
      @if (hasRates(rate())) {
        <app-own-save fieldEnd icon="check" [label]="'Save ' + (limit()?.caption ?? label())" [editor]="editor" />
      }
    </app-text-field>
    <app-clash [editor]="editor" />
  `,
  styles: `
    /* The cell's own button takes the place of the browser's arrows. */
    app-text-field ::ng-deep input {
      appearance: textfield;

      &::-webkit-inner-spin-button {
        display: none;
      }
    }
  `,
})
export class RateNumberComponent {
  readonly #rates = inject(RateTemplateService);

  /** The limit that is edited. If it isn't set, the field edits the price. */
  readonly limit = input<RateLimit>();
  readonly label = input.required<string>();
  readonly hint = input('');
  readonly rate = input.required<Rate>();
  readonly newest = input.required<NewestRate>();
  readonly saved = output();

  protected readonly hasRates = hasRates;
  protected readonly value = optional<number>();
  protected readonly editor = rateEditor(this, {
    form: new FormGroup({ value: this.value }),
    values: (rate) => ({ value: rate[this.limit()?.name ?? 'price'] }),
    save: ({ value }, stored) => {
      const limit = this.limit();
      return limit
        ? this.#rates.updateMinMaxDayDown({ rateIds: [stored!.rateId!], [limit.sentAs]: value })
        : this.#rates.updateRate({ ...stored, price: value, mode: 'noOverlap' });
    },
    notice: () => (this.limit() ? 'Rates Updated' : 'Rate Grid Updated'),
  });

  constructor() {
    effect(() => {
      const rate = this.rate();
      // If the units have different prices, the field may stay empty, and then each unit keeps its price.
      const isNeeded = Number.isFinite(rate.price) ? [Validators.required] : [];
      this.value.setValidators(this.limit() ? wholeDays : [Validators.min(0), ...isNeeded]);
      applyIf(hasRates(rate), this.value);
    });
  }
}
