/*
 * Creates or edits a rate template from the values in the page's address. The id in the address
 * decides between the two: it sets the heading, whether there is a given template, and which
 * request saves the form. `Editor` connects the form with that template and with saving, and after
 * a save the notice text from the service goes along to the list page.
 */
import { Component, inject } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { ActivatedRoute } from '@angular/router';

import { basedOn } from '../../core/requests/version.model';
import { injectRateChoices } from '../../invoices/rate-choices';
import { optional, preset, required } from '../../shared/forms/controls';
import { editedRow } from '../../shared/forms/edited-row';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { RateBillingFieldsComponent } from '../rate-billing-fields.component';
import { typeControls } from '../rate-controls';
import { rateTemplateListAddress, RateTemplateService } from '../rate-template.service';
import { RateTypeFieldsComponent } from '../rate-type-fields.component';
import type { RateTemplate } from '../rate.model';

/**
 * Values from the address are texts. These must become numbers again, because ids are compared
 * strictly: with "3" instead of 3, `typeControls` wouldn't recognize the fee type and would clear
 * the sub type.
 */
const numbers = [
  'ratetypeId',
  'ratesubtypeId',
  'pricetypeId',
  'invoiceItemTemplateId',
  'invoiceItemScheduleId',
  'optional',
  'isExpense',
];

/** The form for a rate template. The address contains the template's values; without them, the form creates a new one. */
@Component({
  selector: 'app-rates-template-form',
  imports: [formParts, RateBillingFieldsComponent, RateTypeFieldsComponent],
  template: `
    <app-page [heading]="(ratetemplateId ? 'Edit' : 'Create') + ' Rate Template'" [detail]="storedName">
      @let fields = form.controls;
      <form autocomplete="off" [formGroup]="form" [appForm]="editor">
        <section>
          <h2>Rate</h2>
          <div class="field-row">
            <app-text-field label="Rate Template Name" [control]="fields.ratetemplatename" />
            <app-text-field class="long" label="Rate Template Description" [control]="fields.description" />
          </div>
          <app-rate-type-fields none="None" [fields]="fields" />
        </section>
        <section>
          <h2>Billing</h2>
          <app-rate-billing-fields [fields]="fields" />
          <div class="check-row">
            <mat-checkbox [formControl]="fields.optional">Optional</mat-checkbox>
            <mat-checkbox [formControl]="fields.isExpense">Expense</mat-checkbox>
          </div>
        </section>
        <app-save-bar [cancel]="listAddress" [editor]="editor" />
      </form>
    </app-page>
  `,
})
export class RateTemplateFormComponent {
  readonly #rate = inject(RateTemplateService);
  /**
   * A snapshot, read once when the page is created. Later changes to the query parameters don't
   * reach the form.
   */
  readonly #given = inject(ActivatedRoute).snapshot.queryParams as Record<string, string | undefined>;
  protected readonly ratetemplateId = this.#given['ratetemplateId'];
  protected readonly storedName = this.#given['ratetemplatename'];
  protected readonly listAddress = rateTemplateListAddress;

  readonly form = new FormGroup({
    ratetemplatename: required(),
    description: optional(),
    ...typeControls(),
    invoiceItemTemplateId: optional<number>(),
    invoiceItemScheduleId: optional<number>(),
    optional: preset<boolean | number>(false),
    isExpense: preset<boolean | number>(false),
  });
  /**
   * Must stay below `form`, because fields are initialized in order and the editor takes the form
   * at once.
   */
  readonly editor = new Editor({
    form: this.form,
    ...editedRow<RateTemplate>(
      () => this.#givenTemplate(),
      'ratetemplateId',
      () => this.#rate.getRateTemplate(),
    ),
    save: ({ ratetemplatename }, stored) => {
      // `form.value` leaves out disabled controls, so a sub type is sent only for the fee type.
      // For a new template, the id is undefined.
      const rate = basedOn(stored, {
        ...this.form.value,
        ratetemplatename: ratetemplatename!,
        ratetemplateId: this.ratetemplateId,
      });
      return this.ratetemplateId ? this.#rate.updateRateTemplate({ rate }) : this.#rate.addRateTemplate({ rate });
    },
    saved: (notice) => this.#rate.backToList(notice),
  });

  constructor() {
    // The billing row only shows its templates and schedules, so this page has to request them.
    injectRateChoices().loadBilling();
  }

  #givenTemplate(): RateTemplate | undefined {
    const given = this.#given;
    if (!this.ratetemplateId) return undefined;
    // Skips missing and empty values, which would become NaN and 0. The text "0" isn't empty, so
    // `optional=0` is kept and becomes the number 0.
    const read = numbers.filter((name) => given[name]).map((name) => [name, Number(given[name])] as const);
    // The numbers come last to replace the texts of the same name. The empty name only applies if
    // the address has none.
    return { ratetemplatename: '', ...given, ...Object.fromEntries(read) };
  }
}
