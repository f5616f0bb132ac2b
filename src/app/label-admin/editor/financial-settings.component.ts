/*
 * Supplies the choices for the billing fields of a label. Rate and price types come from the
 * invoices service, while the labels to choose from are filtered out of the loaded label list by
 * their value type. The form and its values belong to the parent, and no request to save them is
 * made here.
 */
import { Component, computed, inject, input } from '@angular/core';

import { CompanySelectComponent } from '../../companies/company-select.component';
import { InvoicesService } from '../../invoices/invoices.service';
import { LabelAdminService } from '../../labels/label-admin.service';
import { LabelValueType, ModuleId } from '../../labels/label.model';
import { formParts } from '../../shared/forms/form-parts';
import type { LabelForm, LabelFormValues } from './label-form';

/** The fields for the billing of a financial label. */
@Component({
  selector: 'app-financial-settings',
  imports: [CompanySelectComponent, formParts],
  templateUrl: './financial-settings.component.html',
})
export class FinancialSettingsComponent {
  readonly #invoices = inject(InvoicesService);
  readonly #labels = inject(LabelAdminService).customList.rows;

  readonly form = input.required<LabelForm>();
  readonly values = input.required<LabelFormValues>();

  readonly rateTypes = this.#invoices.choices('rateTypes');
  readonly subRateTypes = this.#invoices.choices('subRateTypes');
  readonly priceTypes = this.#invoices.choices('priceTypes');
  readonly dateLabels = computed(() => this.#ofType(LabelValueType.date));
  readonly listLabels = computed(() => this.#ofType(LabelValueType.list));
  /**
   * This is undefined, not false, while no module is set, so test it for truth only.
   */
  readonly isForGuests = computed(() => this.values().moduleId?.includes(ModuleId.stay));

  /**
   * It reads the list's signal inside the computed values above, so both lists follow later
   * changes to the labels.
   */
  #ofType(type: number) {
    return this.#labels().filter(({ tagValueTypeId }) => tagValueTypeId === type);
  }
}
