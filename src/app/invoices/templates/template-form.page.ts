/*
 * Edits one invoice item template, or creates one if the route's id is "new". The editor loads the
 * template, fills the form through templateValues and sends the stored template with the changes
 * on top. Which fields are asked for is decided in templateForm; the handlers here empty those
 * that a choice has made pointless. After the first save, the page moves on to the address of the
 * new template.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Router } from '@angular/router';

import { NoticeService } from '../../core/notices/notice.service';
import { injectLabels } from '../../labels/inject-labels';
import { LabelValueType } from '../../labels/label.model';
import { PlaceholderInsertComponent } from '../../placeholders/placeholder-insert.component';
import type { PlaceholderGroup } from '../../placeholders/placeholder.model';
import { ContactFieldComponent } from '../../records/contact-field/contact-field.component';
import { followedControls } from '../../shared/forms/asked-while';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { changes } from '../../shared/forms/sent-values';
import type { InvoiceItemTemplate } from '../billing-setup.model';
import { FinancialFormControlComponent } from '../financial-lists/financial-form-control.component';
import { FinancialListsService } from '../financial-lists/financial-lists.service';
import { injectFirstOrLeave } from '../first-or-leave';
import { InvoicesService } from '../invoices.service';
import { PriceFieldsComponent } from './price-fields.component';
import { templateForm, templateValues } from './template-form';

/**
 * Selects the labels with one type of value. It injects, so it has to be called while the
 * component is being constructed, as in the field initializers below.
 */
const labelsOf = (type: number) => injectLabels(({ tagValueTypeId }) => tagValueTypeId === type);

/** The form for an invoice item template. The id "new" creates one. */
@Component({
  selector: 'app-invoice-item-template',
  imports: [
    ContactFieldComponent,
    FinancialFormControlComponent,
    formParts,
    PlaceholderInsertComponent,
    PriceFieldsComponent,
  ],
  templateUrl: './template-form.page.html',
})
export class InvoiceItemTemplateFormComponent {
  readonly #notices = inject(NoticeService);
  readonly #router = inject(Router);
  readonly #service = inject(InvoicesService);
  readonly #financialLists = inject(FinancialListsService);
  /**
   * Has to stand above #first, whose initializer reads it. It is also the base of the address
   * after creating a template.
   */
  protected readonly listAddress = '/main/invoices/templates';
  readonly #first = injectFirstOrLeave<InvoiceItemTemplate>('Template Unavailable', this.listAddress);

  readonly invoiceItemTemplateId = input.required<string>();
  protected readonly isNew = computed(() => this.invoiceItemTemplateId() === 'new');

  protected readonly rateTypes = this.#service.choices('rateTypes');
  protected readonly payeeTypes = this.#service.choices('payeeTypes');
  protected readonly taxRateTypes = this.#service.choices('taxRateTypes');
  protected readonly financialLists = this.#financialLists.financialListWithData;
  protected readonly hasFinancialLists = this.#financialLists.isFieldShown;
  protected readonly labels = {
    yesNo: labelsOf(LabelValueType.yesNo),
    number: labelsOf(LabelValueType.number),
    list: labelsOf(LabelValueType.list),
    contact: labelsOf(LabelValueType.contact),
  };
  protected readonly tokens: PlaceholderGroup[] = [
    {
      title: 'Invoice Items',
      values: [
        { title: 'Invoice Item Start Date', value: '[invoiceitem.startdate]' },
        { title: 'Invoice Item End Date', value: '[invoiceitem.enddate]' },
      ],
    },
  ];

  /**
   * The editor and the followed controls below take this form in their initializers, so it has to
   * come before them.
   */
  readonly form = templateForm();
  readonly editor = new Editor({
    form: this.form,
    values: templateValues,
    captions: () => ({ financiallist: 'Financial Lists', fixedpayeeId: 'Fixed Payee' }),
    // A new template has nothing to load. For the others, #first picks the template out of the
    // response.
    load: () =>
      this.isNew() ? undefined : this.#service.getInvoiceItemTemplates(this.invoiceItemTemplateId()).pipe(this.#first),
    // Later entries win: the stored template comes first, then what was changed. priceFrom is set
    // last, so the request names the source of the price even if the user didn't touch it.
    save: (values, stored) =>
      this.#service.saveInvoiceItemTemplate({
        ...stored,
        ...changes(values, stored ?? {}),
        priceFrom: values.priceFrom,
      }),
    saved: ({ invoiceitemtemplateId }) => this.#saved(invoiceitemtemplateId),
  });
  protected readonly fields = followedControls(this.form);

  constructor() {
    this.#financialLists.getFinancialListWithData();
  }

  /**
   * Relies on askedWhile having already enabled the field that fits the new payee type. That one
   * keeps its value, the disabled ones are emptied. A type that is neither "label" nor "fixed"
   * empties both.
   */
  protected payeeTypeChosen(): void {
    this.#empty(...(['payeelabelId', 'fixedpayeeId'] as const).filter((name) => this.form.controls[name].disabled));
  }

  /**
   * The label goes first, because a chosen label keeps the tax rate types enabled. When taxable is
   * switched off, both conditions are then gone and the types are emptied too. When it is switched
   * on, they stay enabled and keep their value.
   */
  protected taxableToggled(): void {
    this.#empty('taxablelabelId');
    this.taxableLabelChosen();
  }

  protected taxableLabelChosen(): void {
    const { taxratetypeIds } = this.form.controls;
    // Resets to an empty list and not to null, so the value remains a list.
    if (taxratetypeIds.disabled) taxratetypeIds.reset([]);
  }

  #empty(...names: (keyof typeof this.form.controls)[]): void {
    for (const name of names) this.form.controls[name].reset();
  }

  /**
   * The id in the address is still "new" at this point, so isNew() tells creating from updating.
   * replaceUrl takes the "new" page out of the history, so that Back doesn't lead to an empty form
   * again.
   */
  #saved(id: number): void {
    void this.#notices.show(this.isNew() ? 'Invoice Item Template Added' : 'Invoice Item Template Updated');
    if (this.isNew()) void this.#router.navigate([this.listAddress, id], { replaceUrl: true });
  }
}
