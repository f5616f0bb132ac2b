/*
 * Lets the user pick a discount template for one unit and saves it when the select field reports
 * that it is finished, so there is no save button. The control belongs to a small form group that
 * the shared editor fills from the rate and compares with the stored version. Clearing the choice
 * goes through the same request as changing it, and only the notice differs.
 */
import { Component, inject, input, output } from '@angular/core';
import { FormGroup } from '@angular/forms';

import { optional } from '../../shared/forms/controls';
import { formParts } from '../../shared/forms/form-parts';
import { DiscountService } from '../discount.service';
import { RateTemplateService } from '../rate-template.service';
import type { Rate } from '../rate.model';
import { type NewestRate, rateEditor } from './rate-field';

/** Chooses the discount template of a unit's rate. The choice is saved immediately. */
@Component({
  selector: 'app-rate-discount',
  imports: [formParts],
  host: { class: 'field' },
  template: `
    <app-select-field
      label="Discount Template"
      none="None"
      [control]="template"
      [options]="discounts"
      optionValue="discounttemplateId"
      optionText="discountemplatename"
      (finished)="editor.leave()"
    />
    <app-unsaved-entry [editor]="editor" />
  `,
})
export class RateDiscountComponent {
  readonly #rates = inject(RateTemplateService);
  protected readonly discounts = inject(DiscountService).templateList;

  readonly rate = input.required<Rate>();
  readonly newest = input.required<NewestRate>();
  readonly saved = output();

  protected readonly template = optional<number>();
  /**
   * Needs the control above for its form, and rate, newest and saved for loading and reporting, so
   * it must stay below them.
   */
  protected readonly editor = rateEditor(this, {
    form: new FormGroup({ discounttemplateId: this.template }),
    captions: () => ({ discounttemplateId: `Discount Template of ${this.rate().locationNumber}` }),
    // A rate without a discount template gives undefined, which leaves the field empty.
    values: ({ discountTemplate }) => ({ discounttemplateId: discountTemplate?.discounttemplateId }),
    // The stored rate already contains a nested discountTemplate, so the new id is written there
    // as well as at the top level. Otherwise the request would carry the old id in one place and
    // the new one in the other.
    save: ({ discounttemplateId }, stored) =>
      this.#rates.setDiscount({ ...stored, discounttemplateId, discountTemplate: { discounttemplateId } }),
    // Reads the control when the notice is shown: an id means that a template was set, and an
    // empty value means that it was removed.
    notice: () => (this.template.value ? 'Discount Template Updated' : 'Discount Template Deleted'),
  });
}
