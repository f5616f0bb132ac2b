/*
 * Loads the stored contact filter into separate pieces of state and puts them together again on
 * submit. Plain fields live in a form group, labels and the task filter in signals, and the
 * invoice filter in a private field. The child filters report their changes through the update
 * methods, and the selected tab decides whether the task or the invoice part is stored. Nothing is
 * written until the editor runs its prepare step, after which the dialog closes with true.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { FormGroup } from '@angular/forms';
import { MatTabsModule } from '@angular/material/tabs';

import { CompanySelectComponent } from '../../companies/company-select.component';
import { LoginService } from '../../core/session/login.service';
import { isOn } from '../../core/stored-values.model';
import type { InvoiceFilter } from '../../invoices/invoice.model';
import { InvoiceFilterComponent } from '../../invoices/list/invoice-filter.component';
import { LabelFilterComponent } from '../../label-filter/label-filter.component';
import { bracketProblem, type LabelFilter } from '../../label-filter/label-filter.model';
import { type Label, ModuleId } from '../../labels/label.model';
import { LabelsService } from '../../labels/labels.service';
import { CustomerMessageService } from '../../message-templates/customer-message.service';
import { ContactFieldComponent } from '../../records/contact-field/contact-field.component';
import type { ContactFilter } from '../../records/filters/record-filters.model';
import { storeContactFilter } from '../../records/filters/stored-filters';
import { GuestStatusService } from '../../records/guest-status.service';
import { RecordTypesService } from '../../records/record-types.service';
import { injectDialog } from '../../shared/dialogs/dialog';
import { type ControlsOf, optional, preset } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { TaskFilterComponent } from '../../tasks/filter/task-filter.component';
import type { TaskFilter } from '../../tasks/filter/task-filter.model';

const Tab = { none: 0, task: 1, invoice: 2 };

/** Edits a copy of the contact list's filter. It returns true when the filter has been stored. */
@Component({
  selector: 'app-record-contact-filter',
  imports: [
    CompanySelectComponent,
    ContactFieldComponent,
    formParts,
    InvoiceFilterComponent,
    LabelFilterComponent,
    MatTabsModule,
    TaskFilterComponent,
  ],
  templateUrl: './contact-filter.dialog.html',
  styles: '[mat-tab-link] { border: 0; background: none; }',
})
export class ContactFilterDialog {
  readonly #login = inject(LoginService);
  readonly #statuses = inject(GuestStatusService);
  readonly dialog = injectDialog<ContactFilter, boolean>();
  protected readonly messages = inject(CustomerMessageService);

  protected readonly fields = new FormGroup({
    contactStatus: optional<number[]>(),
    contactType: optional<number[]>(),
    contactActiveStatus: preset<0 | 1>(1),
    contactId: optional<number>(),
    messageChanneId: preset<number[]>([]),
    companyId: optional<number>(),
  } satisfies ControlsOf<ContactFilter>);
  /** `labels` contains the controls of the label filter. */
  protected readonly form = new FormGroup({ fields: this.fields, labels: new FormGroup({}) });
  protected readonly editor = new Editor({
    form: this.form,
    // The contact's own labels are checked first. The task's labels count only while the task tab
    // is selected, since otherwise they aren't stored.
    problem: () =>
      bracketProblem(this.contactLabels().labels ?? []) || bracketProblem(this.#chosenTask()?.labels ?? []),
    prepare: () => this.getContacts(),
    saved: () => this.dialog.close(true),
  });
  protected readonly contactLabels = signal<LabelFilter>({ labels: [] });

  /** The values with which the filters for tasks and invoices start. They are created only when their tab is opened. */
  protected readonly started = signal<{ task?: TaskFilter | null; invoice?: InvoiceFilter | null }>({});
  readonly #task = signal<TaskFilter>({});
  #invoice: InvoiceFilter = {};
  protected readonly selectedTab = signal(Tab.none);
  /**
   * Null outside the task tab, so that entries left behind on that tab neither block the form nor
   * get stored.
   */
  readonly #chosenTask = computed(() => (this.selectedTab() === Tab.task ? this.#task() : null));
  protected readonly tabs = [
    { tab: Tab.none, label: 'X', name: 'No search by task or invoice', isOffered: true },
    { tab: Tab.task, label: 'Search for Task', isOffered: this.#login.may(['taskManager', 'recordTasks']) },
    { tab: Tab.invoice, label: 'Search for Invoice', isOffered: this.#login.may('invoices') },
  ].filter(({ isOffered }) => isOffered);

  readonly #labels = inject(LabelsService);
  protected readonly labelLists = this.#labels.lists;
  readonly #allLabels = toSignal(this.#labels.filteredLabelsObservable(ModuleId.stay, -1, true), { initialValue: [] });
  /**
   * Keeps the labels that aren't marked as belonging to a guest instance, because this filter is
   * about contacts.
   */
  protected readonly labelList = computed(() =>
    (this.#allLabels() as Label[]).filter(({ isguestinstance }) => !isOn(isguestinstance)),
  );
  protected readonly contactStatuses = this.#statuses.contactStatusList;
  protected readonly contactTypes = inject(RecordTypesService).contactTypeList;
  protected readonly activeStatuses = [
    { value: 1, text: 'Active' },
    { value: 0, text: 'Inactive' },
  ];

  constructor() {
    this.#statuses.getContactStatuses();
    this.messages.getMetadata();
    this.contactTypes.loadOnce();
    const { task, invoice } = this.dialog.data;
    this.#edit(this.dialog.data);
    // A filter with both parts or with neither starts on the neutral tab; with just one part, it
    // starts on that part's tab.
    const stored = Boolean(task) === Boolean(invoice) ? Tab.none : task ? Tab.task : Tab.invoice;
    // A tab that the user's rights don't offer can't be selected, so the neutral one stays.
    if (this.tabs.some(({ tab }) => tab === stored)) this.selectedTab.set(stored);
  }

  protected updateTaskFields(filter: TaskFilter): void {
    this.#task.set(filter);
  }

  protected updateInvoiceFields(filter: InvoiceFilter): void {
    this.#invoice = filter;
  }

  /**
   * The child filters exist only while their tab is open. Handing them the current values before
   * the switch lets entries survive a visit to another tab.
   */
  protected chooseTab(tab: number): void {
    // A click on the open tab must not set new start values, because the signal would then notify
    // the filter that is in use.
    if (tab === this.selectedTab()) return;
    this.started.set({ task: this.#task(), invoice: this.#invoice });
    this.selectedTab.set(tab);
  }

  /** Clears the form. The list changes only when the user submits it. */
  protected resetFilter(): void {
    // An empty filter goes through the same path as a stored one, so all pieces of state are
    // cleared together.
    this.#edit({});
  }

  /**
   * Stores at most one of the task and invoice parts; the other is written as null. On the neutral
   * tab both are null.
   */
  getContacts(): Promise<void> {
    const values = this.fields.getRawValue();
    // A missing contact has two forms: null if the user touched the field and left it empty, and
    // an empty list if it was never touched. Resetting the form makes the field pristine again,
    // which leads back to the empty list.
    return storeContactFilter({
      ...values,
      contactId: values.contactId ?? (this.fields.controls.contactId.dirty ? null : []),
      labels: this.contactLabels().labels ?? [],
      task: this.#chosenTask(),
      invoice: this.selectedTab() === Tab.invoice ? this.#invoice : null,
    });
  }

  /**
   * The single way to fill the form, used at the start and for clearing. The start values must be
   * set last, because they are read from the task and invoice state.
   */
  #edit({ task, invoice, labels, contactId, ...filter }: ContactFilter): void {
    // The stored contact can be one id or a list, but the field holds one: 5 and [5, 8] both give
    // 5, and an empty list gives undefined.
    this.fields.reset({ ...filter, contactId: [contactId].flat()[0] });
    // The deep copy keeps edits of the labels from reaching the filter that was passed in.
    this.contactLabels.set({ labels: structuredClone(labels ?? []) });
    this.#task.set(task ?? {});
    this.#invoice = invoice ?? {};
    this.started.set({ task: this.#task(), invoice: this.#invoice });
  }
}
