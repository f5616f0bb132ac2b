import { ChangeDetectionStrategy, Component, computed, DestroyRef, inject, signal } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { FormGroup, ReactiveFormsModule } from '@angular/forms';
import { MatButton } from '@angular/material/button';
import { MatCheckbox } from '@angular/material/checkbox';
import { MatDatepickerModule } from '@angular/material/datepicker';
import { MatInputModule } from '@angular/material/input';
import { MatSelectModule } from '@angular/material/select';
import { forkJoin, map, type Subscription } from 'rxjs';

import { CompanySelectComponent } from '../../companies/company-select.component';
import { ConfigService } from '../../core/config.service';
import { LoginService } from '../../core/login.service';
import { TranslationService } from '../../core/translation.service';
import { LabelFilterComponent } from '../../label-filter/label-filter.component';
import { bracketsNest, bracketValidation, type LabelFilter } from '../../label-filter/label-filter.model';
import { labelFilterText } from '../../label-filter/label-filter-text';
import type { Label } from '../../labels/label.model';
import { LabelsService } from '../../labels/labels.service';
import type { CustomerStatus } from '../../record-views/record-view.model';
import { RecordViewService } from '../../record-views/record-view.service';
import { BuildingFilterComponent } from '../../records/building-filter.component';
import { ContactFieldComponent } from '../../records/contact-field/contact-field.component';
import { GuestStatusService } from '../../records/guest-status.service';
import type { RecordFilter } from '../../records/record-filters.model';
import { RecordTypesService } from '../../records/record-types.service';
import { RecordsService } from '../../records/records.service';
import { type LoadedFilter, readSavedFilter, SavedFiltersService } from '../../records/saved-filters.service';
import { recordFilter, storeRecordFilter } from '../../records/stored-filters';
import { RoomsService } from '../../rooms/rooms.service';
import { failureText } from '../../core/notices/failure-text';
import { injectNarrowScreen } from '../../shared/page/narrow-screen';
import { NoticeService } from '../../core/notices/notice.service';
import { injectDialog } from '../../shared/dialogs/dialog';
import { DialogComponent } from '../../shared/dialogs/dialog.component';
import { dayFilters, filterOf, recordFilterForm, showFilter } from './record-filter-form';

/** Edits a copy of the active record view's filter, which can be saved by name as well. Gives true once it is stored. */
@Component({
  selector: 'app-record-filter',
  imports: [
    BuildingFilterComponent,
    CompanySelectComponent,
    ContactFieldComponent,
    DialogComponent,
    LabelFilterComponent,
    MatButton,
    MatCheckbox,
    MatDatepickerModule,
    MatInputModule,
    MatSelectModule,
    ReactiveFormsModule,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './record-filter.dialog.html',
  styleUrl: './record-filter.dialog.scss',
})
export class RecordFilterDialog {
  readonly #config = inject(ConfigService);
  readonly #destroyed = inject(DestroyRef);
  readonly dialog = injectDialog<void, boolean>();
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);
  readonly #records = inject(RecordsService);
  readonly #views = inject(RecordViewService);
  readonly rooms = inject(RoomsService);
  readonly saved = inject(SavedFiltersService);
  readonly translate = inject(TranslationService);

  readonly #viewId = this.#records.activeRecordViewId!;
  readonly view = this.#views.recordViews.find(({ customerrecordviewId }) => customerrecordviewId === this.#viewId)
    ?.recordViewName;
  readonly fields = recordFilterForm();
  /** In `labels` stand the controls of the label filter. */
  readonly form = new FormGroup({ fields: this.fields, labels: new FormGroup({}) });
  readonly #formChange = toSignal(this.form.events);
  /** What the form was filled with; it also holds what no field shows. */
  readonly filterOptions = signal<RecordFilter>({});
  readonly guestLabels = signal<LabelFilter>({ labels: [] });
  /** The choice in "Saved Filter". */
  readonly savedGuestFilter = signal<number | null>(null);
  /** The saved filter that was picked here. */
  readonly guestfilter = signal<LoadedFilter>({});
  #picking: Subscription | undefined;

  readonly labelList = toSignal(inject(LabelsService).filteredLabelsObservable(1, -1, true), { initialValue: [] });
  readonly labels = computed(() => this.labelList() as Label[]);
  readonly instanceTypes = toSignal(inject(RecordTypesService).instanceTypes, { requireSync: true });
  readonly savedFilters = toSignal(this.saved.savedFilters, { requireSync: true });
  readonly customerStatuses = signal<CustomerStatus[]>([]);
  readonly #allStatuses = toSignal(inject(GuestStatusService).customerStatuses, { requireSync: true });
  /** Those of the view, and those that a filter saved in another view names. */
  readonly filteredCustomerStatuses = computed(() => {
    const named = this.filterOptions().guestStatus ?? [];
    const offered = [
      ...this.customerStatuses(),
      ...this.#allStatuses().filter(({ statusflag }) => named.includes(statusflag)),
    ];
    return [...new Map(offered.toReversed().map((status) => [status.statusflag, status])).values()].reverse();
  });
  readonly #defaults = computed(() =>
    this.customerStatuses().filter(({ defaultstatus }) => Number(defaultstatus) === 1),
  );
  readonly defaultStatusList = computed(() => this.#defaults().map(({ statusFlagDesc }) => statusFlagDesc));
  readonly failure = signal('');
  readonly dayFilters = dayFilters;
  readonly payee = { tagName: 'Payee' };
  readonly comparisons = ['before', 'on', 'after', 'between'];

  /** Where the window is too narrow for the label filter's rows, they still apply. */
  readonly #narrow = injectNarrowScreen(650);
  readonly hiddenLabels = computed(() =>
    this.#narrow() ? labelFilterText(this.guestLabels().labels ?? [], () => undefined) : '',
  );

  /** Why the filter can't be applied as it stands. */
  readonly problem = computed(() => {
    this.#formChange();
    const { controls } = this.fields;
    if (controls.companyId.invalid) return 'Company: choose one from the list';
    if (controls.payeeId.invalid) return 'Payee: choose one from the list';
    for (const { name, from, to } of dayFilters) {
      if (controls[to].hasError('matDatepickerMin')) return `${name}: the second date is before the first`;
      if (controls[from].invalid || controls[to].invalid) return `${name}: a date is missing or can't be read`;
    }
    if (this.form.controls.labels.invalid) return 'Labels: a row is not complete';
    const rows = this.guestLabels().labels ?? [];
    return bracketValidation(rows).message ?? (bracketsNest(rows) ? '' : 'Labels: a bracket closes before it opens');
  });

  /** What becomes of the name that the filter is given. */
  readonly nameHint = computed(() => {
    this.#formChange();
    const name = this.fields.controls.FilterName.value.trim();
    if (!name) return '';
    if (name === this.guestfilter().guestfilterName) return 'Changes the saved filter';
    const taken = this.savedFilters().some(({ savedguestfiltername }) => savedguestfiltername === name);
    return taken ? 'Filter Name already exists' : 'Saves a new filter';
  });

  constructor() {
    this.#config.get();
    this.rooms.get();
    void recordFilter(this.#viewId).then((stored) => {
      this.#edit(stored, { labels: Array.isArray(stored.labels) ? stored.labels : [] });
      this.savedGuestFilter.set(stored.lnksavedguestfilterId ?? null);
      this.load();
    });
  }

  /** What the fields offer. */
  load(): void {
    this.failure.set('');
    forkJoin([this.#views._getCustomerStatusesByRecordView(this.#viewId), this.saved.load()])
      .pipe(takeUntilDestroyed(this.#destroyed))
      .subscribe({
        next: ([statuses]) => {
          this.customerStatuses.set(statuses);
          // A filter that names no statuses starts from those that the view lists anyway.
          const { guestStatus } = this.fields.controls;
          if (this.filterOptions().customerrecordviewId && guestStatus.value) return;
          guestStatus.setValue(this.#defaults().map(({ statusflag }) => statusflag));
        },
        error: (failure: unknown) => this.failure.set(failureText(failure)),
      });
  }

  onSeleSaveGuest(choice: number | null): void {
    const before = this.savedGuestFilter();
    this.savedGuestFilter.set(choice);
    this.#picking?.unsubscribe();
    if (choice === null) return;
    this.#picking = this.saved
      .setSavedFilter(choice)
      .pipe(map(readSavedFilter), takeUntilDestroyed(this.#destroyed))
      .subscribe({
        next: ({ loaded, filter, labels }) => {
          this.guestfilter.set(loaded);
          this.#edit(filter, labels);
        },
        error: (failure: unknown) => {
          this.savedGuestFilter.set(before);
          this.#notices.failed(failure);
        },
      });
  }

  /** Takes effect with the next submit. */
  resetFilter(): void {
    const filterBy =
      this.#login.getConfig('"Show Me" Default') ||
      this.#config.check('SETTINGS_DEFAULTFILTER_SHOWME') ||
      'currentlyStaying';
    this.#edit(
      { filterBy, orderBy: 'lastName', buildingFilter: [], customerrecordviewId: this.#viewId },
      { labels: [] },
    );
  }

  async getGuests(): Promise<void> {
    if (this.problem()) return;
    const labels = this.guestLabels();
    let filter: RecordFilter = {
      ...this.filterOptions(),
      ...filterOf(this.fields),
      customerrecordviewId: this.#viewId,
    };
    if (filter.FilterName) filter = this.saved.saveGuestFilter(filter, this.guestfilter(), labels);
    await storeRecordFilter(this.#viewId, { ...filter, labels: labels.labels });
    this.dialog.close(true);
  }

  #edit(filter: RecordFilter, labels: LabelFilter): void {
    this.filterOptions.set(filter);
    this.guestLabels.set(labels);
    showFilter(this.fields, filter);
  }
}
