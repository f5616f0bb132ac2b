/*
 * Shows the part of the company form that holds terms, discount and address. The parent passes in
 * the form group, and this component edits its controls in place. On creation it starts loading
 * the lists it needs from the company and documents services.
 */
import { Component, inject, input } from '@angular/core';

import { DocumentsService } from '../documents/documents.service';
import { InvoicesService } from '../invoices/invoices.service';
import { TaxRatesComponent } from '../invoices/tax-rates/tax-rates.component';
import { controlValue } from '../shared/fields/field';
import { formParts } from '../shared/forms/form-parts';
import { ManagementAddressFormComponent } from './address-form.component';
import type { CompanyForm } from './company-form';
import { CompanySelectComponent } from './company-select.component';
import { CompanyService } from './company.service';

/** The fields for a company's terms, discount and address. */
@Component({
  selector: 'app-company-details',
  imports: [CompanySelectComponent, formParts, ManagementAddressFormComponent, TaxRatesComponent],
  templateUrl: './company-details.component.html',
  // The sections become direct children of the form, so that its layout applies.
  styles: ':host { display: contents; }',
})
export class CompanyDetailsComponent {
  /**
   * Within the company form page this is the page's own instance, because that page lists the
   * service among its providers.
   */
  readonly service = inject(CompanyService);
  readonly #documents = inject(DocumentsService);
  readonly rateTypes = inject(InvoicesService).choices('rateTypes');
  readonly documents = this.#documents.templates;

  readonly form = input.required<CompanyForm>();
  /**
   * Receives the input itself rather than its value, because a required input cannot be read while
   * the fields are being initialised.
   */
  protected readonly entered = controlValue(this.form);

  constructor() {
    this.service.getCompanyType();
    this.service.getpaymentTerm();
    this.service.getCountryList();
    this.#documents.getDocuments(true);
  }
}
