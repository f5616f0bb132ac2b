import { Component, effect, inject, input, output } from '@angular/core';
import { FormGroup, Validators } from '@angular/forms';

import { applyIf, optional } from '../../shared/forms/controls';
import { formParts } from '../../shared/forms/form-parts';
import { wholeDays } from '../rate-controls';
import { RateTemplateService } from '../rate-template.service';
import type { Rate, RateLimit } from '../rate.model';
import { hasRates, type NewestRate, rateEditor } from './rate-field';

/** The price or a limit of a unit's rate, or the price that a group of them shares. */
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
    /* Its own button stands where the browser's arrows would. */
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

  /** Without one it is the price. */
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
      // Units that differ in price keep theirs for as long as the field stays empty.
      const isNeeded = Number.isFinite(rate.price) ? [Validators.required] : [];
      this.value.setValidators(this.limit() ? wholeDays : [Validators.min(0), ...isNeeded]);
      applyIf(hasRates(rate), this.value);
    });
  }
}
