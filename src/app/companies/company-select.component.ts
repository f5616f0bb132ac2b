/*
 * Lets users search for companies and choose one or several, or create one in a dialog. The base
 * class `Picker` holds the selection and works with the template's picker component. This class
 * supplies the list, decides which companies are offered, and passes choices on through its
 * outputs. Creating asks for the list again before the new company is chosen.
 */
import { Component, inject, input, output } from '@angular/core';

import { LoginService } from '../core/session/login.service';
import { RecordViewService } from '../record-views/record-view.service';
import { injectDialogs, lazyDialog } from '../shared/dialogs/dialogs';
import { Picker, type PickerTag, type PickerValue } from '../shared/pickers/picker';
import { PickerComponent } from '../shared/pickers/picker.component';
import type { CompanyRecord } from './company.model';
import { CompanyService } from './company.service';

const newCompanyDialog = lazyDialog(() => import('./new-company.dialog'));

export type CompanyFieldTag = PickerTag & { companyTypeId?: number | null };

/** Selects one or several companies. Use it as a form control, or with `selectedId` and `companySelected`. */
@Component({
  selector: 'app-company-select',
  imports: [PickerComponent],
  template: `
    <app-picker
      label="Company"
      noneText="None"
      icon="apartment"
      linkText="View Company"
      [picker]="this"
      [link]="opensCompanies && '/main/manage/company/update/' + row()?.companyId"
      [createText]="offersNew() && views.seesWholeHouse ? 'New Company' : ''"
      (create)="create()"
    />
  `,
})
export class CompanySelectComponent extends Picker<CompanyRecord, CompanyFieldTag> {
  readonly #service = inject(CompanyService);
  readonly #dialogs = injectDialogs();
  protected readonly views = inject(RecordViewService);
  protected readonly opensCompanies = inject(LoginService).may('manage');

  readonly selectedId = input<PickerValue>();
  /** Whether users can create a company here. Switch it off in filters, because a new company has no records to find. */
  readonly offersNew = input(true);
  readonly companySelected = output<CompanyRecord | null>();
  readonly companyRemoved = output<CompanyRecord>();

  readonly list = this.#service.companyList;

  constructor() {
    super();
    // Each picker requests the list when it is created, so a host need not load it first.
    this.#service.getCompany();
    this.follow(this.selectedId);
  }

  protected choiceOf({ companyId, companyname }: CompanyRecord) {
    return { id: companyId!, text: companyname };
  }

  /**
   * Limits what is offered, not what can be shown: an inactive company that is already selected
   * keeps its name. Without a type, or with type 0, all active companies are offered. Both sides
   * are converted, so "4" matches 4.
   */
  protected override offers({ active, companytypeId }: CompanyRecord): boolean {
    const type = this.tag()?.companyTypeId;
    return Number(active) === 1 && (!type || Number(companytypeId) === Number(type));
  }

  /**
   * Receives null when the user chooses "None".
   */
  protected override picked(company: CompanyRecord | null): void {
    this.companySelected.emit(company);
  }

  protected override removed(company: CompanyRecord): void {
    this.companyRemoved.emit(company);
  }

  protected async create(): Promise<void> {
    const company = await this.#dialogs.open(newCompanyDialog);
    // Closing the dialog without a company leaves the selection and the list as they are.
    if (!company) return;
    // The list was loaded before this company existed, so it is requested again. The choice does
    // not wait for the reply.
    this.#service.getCompany();
    this.choose(company);
  }
}
