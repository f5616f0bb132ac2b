/*
 * Lays out the inputs for one rate on a form that the host creates and passes in. The class keeps
 * no copy of the rate and has no outputs, so the host learns of changes by watching that form.
 */
import { booleanAttribute, Component, input } from '@angular/core';

import { CompanySelectComponent } from '../../companies/company-select.component';
import { InvoiceItemAssigneeComponent } from '../../invoice-item-form/invoice-item-assignee.component';
import { injectRateChoices } from '../../invoices/rate-choices';
import { ContactFieldComponent } from '../../records/contact-field/contact-field.component';
import { formParts } from '../../shared/forms/form-parts';
import { RateBillingFieldsComponent } from '../rate-billing-fields.component';
import type { RateForm } from './rate-form';

/** The fields of one rate in a timeline. The host adds the button as content. */
@Component({
  selector: 'app-rate-fields',
  imports: [
    CompanySelectComponent,
    ContactFieldComponent,
    formParts,
    InvoiceItemAssigneeComponent,
    RateBillingFieldsComponent,
  ],
  templateUrl: './rate-fields.component.html',
  styles: `
    :host {
      display: block;
      container-type: inline-size;
    }
    app-date-range-field {
      min-width: 15rem;
    }
    .last {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: 0.25rem 0.75rem;
    }
    .act {
      margin-inline-start: auto;
    }
  `,
})
export class RateFieldsComponent {
  readonly form = input.required<RateForm>();
  readonly roomRates = input(false);
  readonly stayId = input<number | null>();
  /**
   * The bare attribute `isNew` counts as true here, whereas `roomRates` has no transform and needs
   * a bound boolean.
   */
  readonly isNew = input(false, { transform: booleanAttribute });

  /**
   * This injects, so it has to run while the component is being created, as a field initializer
   * does.
   */
  protected readonly choices = injectRateChoices();
  protected readonly payor = { tagName: 'Payor' };
}
