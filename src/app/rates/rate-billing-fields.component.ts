import { Component, computed, inject, input, type Signal } from '@angular/core';
import type { FormControl } from '@angular/forms';

import { ConfigService } from '../core/config.service';
import { withRows } from '../core/requests/loaded-list';
import { injectRateChoices } from '../invoices/rate-choices';
import { controlValue } from '../shared/fields/field';
import { formParts } from '../shared/forms/form-parts';

/** A form row for the item template and the schedule that bill a rate. The host component loads both lists. */
@Component({
  selector: 'app-rate-billing-fields',
  imports: [formParts],
  host: { class: 'field-row' },
  template: `
    <app-select-field
      label="Invoice Item Template"
      none="None"
      [madeIn]="rateType() ? madeIn : ''"
      [hint]="rateType() ? ('rateTemplate' | fieldHint) : 'Choose the rate type first'"
      [control]="fields().invoiceItemTemplateId"
      [options]="templates"
      optionValue="invoiceitemtemplateId"
      optionText="invoiceitemtemplatename"
    />
    <app-select-field
      label="Invoice Item Schedule"
      none="None"
      [hint]="'rateSchedule' | fieldHint"
      [control]="fields().invoiceItemScheduleId"
      [options]="choices.schedules"
      optionValue="invoiceitemscheduleId"
      optionText="invoiceitemschedulename"
    />
  `,
  // The captions differ only at the end, so they must not be cut.
  styles: 'app-select-field { min-width: min(13rem, 100%); }',
})
export class RateBillingFieldsComponent {
  readonly fields =
    input.required<Record<'ratetypeId' | 'invoiceItemTemplateId' | 'invoiceItemScheduleId', FormControl>>();

  protected readonly choices = injectRateChoices();
  protected readonly madeIn = 'make one under "Invoice Item Templates", with "Price From": "Financial"';
  protected readonly rateType: Signal<unknown> = controlValue(computed(() => this.fields().ratetypeId));
  /** Only templates that take their price from the rate. Others would charge a different price. */
  protected readonly templates = withRows(
    this.choices.templates,
    computed(() => {
      const type = this.rateType();
      return type ? this.choices.templates.rows().filter(({ priceratetypeId }) => priceratetypeId === type) : [];
    }),
  );

  constructor() {
    // The schedule's hint depends on an automation rule, which a user may have switched off since the sign-in.
    inject(ConfigService).renewHints();
  }
}
