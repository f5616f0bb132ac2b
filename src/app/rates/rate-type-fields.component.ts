/*
 * Shows the three type controls of a rate as select fields, with options from the shared rate
 * choices. It holds no rules of its own: the controls from `typeControls` enable, clear and
 * validate themselves.
 */
import { Component, input } from '@angular/core';

import { injectRateChoices } from '../invoices/rate-choices';
import { formParts } from '../shared/forms/form-parts';
import { type typeControls } from './rate-controls';

/** A form row for rate type, sub type and price type. */
@Component({
  selector: 'app-rate-type-fields',
  imports: [formParts],
  host: { class: 'field-row' },
  template: `
    <app-select-field
      label="Rate Type"
      [none]="none()"
      [control]="fields().ratetypeId"
      [options]="choices.rateTypes"
      optionValue="ratetypeId"
      optionText="ratetypename"
    />
    <app-select-field
      label="Sub Rate Type"
      [none]="none()"
      [control]="fields().ratesubtypeId"
      [options]="choices.subRateTypes"
      optionValue="ratesubtypeId"
      optionText="ratesubtypename"
    />
    <app-select-field
      label="Price Type"
      [control]="fields().pricetypeId"
      [options]="choices.priceTypes"
      optionValue="pricetypeId"
      optionText="pricetypename"
    />
  `,
})
export class RateTypeFieldsComponent {
  /**
   * Typed by what `typeControls` returns, so the two can't drift apart. A form with more controls
   * fits too, as in the rate template form, which passes all of its controls.
   */
  readonly fields = input.required<ReturnType<typeof typeControls>>();
  /** The text of the option for "no type". */
  readonly none = input('');

  protected readonly choices = injectRateChoices();
}
