import { Component, input } from '@angular/core';
import type { FormControl } from '@angular/forms';

import { formParts } from '../shared/forms/form-parts';
import { injectRateChoices } from './rate-controls';

/** The item template and the schedule by which a rate is billed, as one row of a form. Its host loads the two lists. */
@Component({
  selector: 'app-rate-billing-fields',
  imports: [formParts],
  host: { class: 'field-row' },
  template: `
    <app-select-field
      label="Invoice Item Template"
      none="None"
      [control]="fields().invoiceItemTemplateId"
      [options]="choices.templates"
      optionValue="invoiceitemtemplateId"
      optionText="invoiceitemtemplatename"
    />
    <app-select-field
      label="Invoice Item Schedule"
      none="None"
      [control]="fields().invoiceItemScheduleId"
      [options]="choices.schedules"
      optionValue="invoiceitemscheduleId"
      optionText="invoiceitemschedulename"
    />
  `,
  // Their captions differ only at the end.
  styles: 'app-select-field { min-width: min(13rem, 100%); }',
})
export class RateBillingFieldsComponent {
  readonly fields = input.required<Record<'invoiceItemTemplateId' | 'invoiceItemScheduleId', FormControl>>();

  protected readonly choices = injectRateChoices();
}
