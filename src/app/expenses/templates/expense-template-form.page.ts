import { Component, inject, input } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { Router } from '@angular/router';
import { forkJoin, map } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { LoadedList, withRows } from '../../core/requests/loaded-list';
import { FinancialFormControlComponent } from '../../invoices/financial-lists/financial-form-control.component';
import { FinancialListsService } from '../../invoices/financial-lists/financial-lists.service';
import { injectFirstOrLeave } from '../../invoices/first-or-leave';
import { askedForPrice, priceControls, PriceFieldsComponent } from '../../invoices/templates/price-fields.component';
import { LabelValueType, ModuleId } from '../../labels/label.model';
import { LabelsService } from '../../labels/labels.service';
import { PlaceholderInsertComponent } from '../../placeholders/placeholder-insert.component';
import { askedWhile } from '../../shared/forms/asked-while';
import { optional, required } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { changes } from '../../shared/forms/sent-values';
import { type ExpenseTemplate, priceSourceOf } from '../expense.model';
import { ExpenseService } from '../expense.service';
import { injectHasFinancialLists } from '../form/expense-form-parts';
import { VendorFieldsComponent } from '../form/vendor-fields.component';

@Component({
  selector: 'app-expense-template-form',
  imports: [
    FinancialFormControlComponent,
    formParts,
    PlaceholderInsertComponent,
    PriceFieldsComponent,
    VendorFieldsComponent,
  ],
  templateUrl: './expense-template-form.page.html',
})
export class ExpenseTemplateFormComponent {
  readonly #labelsService = inject(LabelsService);
  readonly #notices = inject(NoticeService);
  readonly #router = inject(Router);
  readonly #service = inject(ExpenseService);
  protected readonly listAddress = '/main/invoices/expenses/templates';
  readonly #first = injectFirstOrLeave<ExpenseTemplate>('Template Unavailable', this.listAddress);

  readonly id = input<string>();

  protected readonly methods = this.#service.choices('paymentMethod');
  protected readonly types = this.#service.choices('refExpenseType');
  protected readonly expenseTypes = this.#service.choices('expenseType');
  protected readonly financialLists = inject(FinancialListsService).financialListWithData;
  protected readonly showFinancialListInput = injectHasFinancialLists();

  /** A label of two kinds of record is listed once. */
  readonly #labels = new LoadedList(() =>
    forkJoin(
      [ModuleId.stay, ModuleId.room, ModuleId.label].map((kind) => this.#labelsService.getCustomerLabelsDirect([kind])),
    ).pipe(map((lists) => [...new Map(lists.flat().map((label) => [label.tagId, label])).values()])),
  );
  protected readonly numberLabels = this.#labelsOf(LabelValueType.number);
  protected readonly listLabels = this.#labelsOf(LabelValueType.list);

  readonly form = new FormGroup({
    expensetemplatename: required(),
    vendorId: required<number>(),
    vendorcontactId: optional<number>(),
    paymentmethodId: optional<number>(),
    typeId: required<number>(),
    expensenotes: optional(),
    description: required(),
    ratetypeId: required<number>(),
    financiallist: optional<number[]>(),
    ...priceControls(),
    lineitemnotes: optional(),
  });
  readonly editor = new Editor({
    form: this.form,
    values: (template: ExpenseTemplate) => ({ ...template, priceFrom: priceSourceOf(template) }),
    captions: () => ({ vendorId: 'Vendor', vendorcontactId: 'Vendor Contact', financiallist: 'Financial Lists' }),
    load: () => (this.id() ? this.#service.getExpenseTemplates(Number(this.id()) || -1).pipe(this.#first) : undefined),
    save: (values, stored) =>
      this.#service.saveExpenseTemplate({ ...stored, ...changes(values, stored ?? {}), priceFrom: values.priceFrom }),
    saved: ({ expensetemplateId }) => {
      void this.#notices.show('Expense Saved');
      if (!this.id()) void this.#router.navigate([this.listAddress, expensetemplateId ?? ''], { replaceUrl: true });
    },
  });

  constructor() {
    askedWhile(this.form, askedForPrice);
    this.form.patchValue({ priceFrom: 'label' });
    this.#service.getJournalMeta();
    this.#labels.load();
  }

  #labelsOf(type: number) {
    return withRows(this.#labels, () => this.#labels.rows().filter(({ tagValueTypeId }) => tagValueTypeId === type));
  }
}
