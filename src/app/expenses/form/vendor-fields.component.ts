/*
 * Two linked fields: the vendor id held by the first control narrows the contacts offered by the
 * second. The parent owns both controls, and this component only derives the filter and the
 * readonly state from the vendor's value.
 */
import { Component, computed, input } from '@angular/core';
import { type FormControl, ReactiveFormsModule } from '@angular/forms';

import { CompanySelectComponent } from '../../companies/company-select.component';
import { ContactFieldComponent } from '../../records/contact-field/contact-field.component';
import { controlValue } from '../../shared/fields/field';

/** Chooses a vendor, and then a contact person of that vendor. */
@Component({
  selector: 'app-vendor-fields',
  imports: [CompanySelectComponent, ContactFieldComponent, ReactiveFormsModule],
  host: { class: 'field-row' },
  template: `
    <app-company-select required [tag]="{ tagName: 'Vendor' }" [formControl]="controls().vendorId" />
    <app-contact-field
      [tag]="{ tagName: 'Vendor Contact' }"
      [formControl]="controls().vendorcontactId"
      [companyFilter]="companies()"
      [readonly]="!companies().length"
    />
  `,
})
export class VendorFieldsComponent {
  readonly controls = input.required<Record<'vendorId' | 'vendorcontactId', FormControl<number | null>>>();

  /**
   * Passed as a computed because a required input can't be read yet while the fields are
   * initialised.
   */
  readonly #vendorId = controlValue(computed(() => this.controls().vendorId));
  /**
   * An id of 7 gives [7], and null gives [], which makes the contact field readonly.
   */
  protected readonly companies = computed(() => [this.#vendorId() ?? []].flat());
}
