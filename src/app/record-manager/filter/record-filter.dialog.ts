import { Component, computed, DestroyRef, inject, signal } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { FormGroup } from '@angular/forms';
import { forkJoin, map, type Observable, of, type Subscription } from 'rxjs';

import { CompanySelectComponent } from '../../companies/company-select.component';
import { ConfigService } from '../../core/config.service';
import { failureText } from '../../core/notices/failure-text';
import { NoticeService } from '../../core/notices/notice.service';
import { LoginService } from '../../core/session/login.service';
import { TranslationService } from '../../core/translation.service';
import { labelFilterText } from '../../label-filter/label-filter-text';
import { LabelFilterComponent } from '../../label-filter/label-filter.component';
import { bracketProblem, type LabelFilter } from '../../label-filter/label-filter.model';
import type { Label } from '../../labels/label.model';
import { LabelsService } from '../../labels/labels.service';
import type { CustomerStatus } from '../../record-views/record-view.model';
import { RecordViewService } from '../../record-views/record-view.service';
import { ContactFieldComponent } from '../../records/contact-field/contact-field.component';
import { BuildingFilterComponent } from '../../records/filters/building-filter.component';
import type { RecordFilter } from '../../records/filters/record-filters.model';
import { type LoadedFilter, readSavedFilter, SavedFiltersService } from '../../records/filters/saved-filters.service';
import { recordFilter, storeRecordFilter } from '../../records/filters/stored-filters';
import { GuestStatusService } from '../../records/guest-status.service';
import { RecordTypesService } from '../../records/record-types.service';
import { RecordsService } from '../../records/records.service';
import { RoomsService } from '../../rooms/rooms.service';
import { injectDialog } from '../../shared/dialogs/dialog';
import { optional } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { changes } from '../../shared/forms/sent-values';
import { injectNarrowScreen } from '../../shared/page/narrow-screen';
import { dayFilters, filterOf, recordFilterForm, showFilter } from './record-filter-form';

/**
 * Edits a copy of the active record view's filter, which can also be saved under a name. It returns true when the filter has
 * been stored.
 */
type OpenedFilter = ReturnType<typeof readSavedFilter>;

@Component({
  selector: 'app-record-filter',
  imports: [BuildingFilterComponent, CompanySelectComponent, ContactFieldComponent, formParts, LabelFilterComponent],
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
  /** `labels` contains the controls of the label filter. */
  readonly form = new FormGroup({ fields: this.fields, labels: new FormGroup({}) });
  readonly editor = new Editor({
    form: this.form,
    problem: () => this.#labelProblem(),
    newest: () => this.#newestFilter(),
    save: (_values, stored) => this.getGuests(stored),
    saved: (filter) => storeRecordFilter(this.#viewId, filter).then(() => this.dialog.close(true)),
  });
  /** The filter that was loaded into the form. It also contains fields that the form doesn't show. */
  readonly filterOptions = signal<RecordFilter>({});
  /**
   * The same filter after it was read back from the form, and its number of label rows. A save compares with it to find the
   * user's changes.
   */
  #opened: { filter: RecordFilter; count?: number } = { filter: {} };
  readonly guestLabels = signal<LabelFilter>({ labels: [] });
  /** The selected entry of the field "Saved Filter". */
  readonly savedGuestFilter = optional<number>();
  #pickedFilter: number | null = null;
  /** The saved filter that the user has loaded in this dialog. */
  readonly guestfilter = signal<LoadedFilter>({});
  #picking: Subscription | undefined;

  readonly #labels = inject(LabelsService);
  readonly labelLists = this.#labels.lists;
  readonly labelList = toSignal(this.#labels.filteredLabelsObservable(1, -1, true), { initialValue: [] });
  readonly labels = computed(() => this.labelList() as Label[]);
  readonly instanceTypes = inject(RecordTypesService).instanceTypeList;
  readonly savedFilters = toSignal(this.saved.savedFilters, { requireSync: true });
  readonly customerStatuses = signal<CustomerStatus[]>([]);
  readonly #allStatuses = toSignal(inject(GuestStatusService).customerStatuses, { requireSync: true });
  /** The statuses of the view, and those of the loaded filter, which may have been saved in another view. */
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
  readonly statusHint = computed(() => {
    const defaults = this.defaultStatusList().join(', ');
    return defaults && !this.editor.values().fields.guestStatus?.length
      ? `If you choose no status, these are shown: ${defaults}`
      : '';
  });
  readonly failure = signal('');
  readonly dayFilters = dayFilters;
  readonly payee = { tagName: 'Payee' };
  readonly comparisons = ['before', 'on', 'after', 'between'];

  /**
   * The label filter as text. It is shown on narrow screens, which have no room for the rows of the label filter, because the
   * filter still applies.
   */
  readonly #narrow = injectNarrowScreen(650);
  readonly hiddenLabels = computed(() =>
    this.#narrow() ? labelFilterText(this.guestLabels().labels ?? [], () => undefined) : '',
  );

  /** Tells whether saving under this name creates a filter or overwrites one. */
  readonly nameHint = computed(() => {
    const name = this.editor.values().fields.FilterName.trim();
    if (!name) return '';
    if (name === this.guestfilter().guestfilterName) return 'This changes the saved filter';
    const taken = this.savedFilters().some(({ savedguestfiltername }) => savedguestfiltername === name);
    return taken ? 'Filter Name already exists' : 'This saves a new filter';
  });

  constructor() {
    this.#config.get();
    this.rooms.get();
    void recordFilter(this.#viewId).then((stored) => {
      this.#edit(stored, { labels: Array.isArray(stored.labels) ? stored.labels : [] });
      this.#showPicked(stored.lnksavedguestfilterId ?? null);
      this.load();
    });
  }

  /** Loads the choices of the fields. */
  load(): void {
    this.failure.set('');
    forkJoin([this.#views._getCustomerStatusesByRecordView(this.#viewId), this.saved.load()])
      .pipe(takeUntilDestroyed(this.#destroyed))
      .subscribe({
        next: ([statuses]) => {
          this.customerStatuses.set(statuses);
          // If the filter has no statuses, the view's default statuses are selected.
          const { guestStatus } = this.fields.controls;
          if (this.filterOptions().customerrecordviewId && guestStatus.value) return;
          guestStatus.setValue(this.#defaults().map(({ statusflag }) => statusflag));
        },
        error: (failure: unknown) => this.failure.set(failureText(failure)),
      });
  }

  onSeleSaveGuest(choice: number | null): void {
    const before = this.#pickedFilter;
    this.#showPicked(choice);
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
          this.#showPicked(before);
          this.#notices.failed(failure);
        },
      });
  }

  /** Resets the form to the default filter. The list changes only when the user submits it. */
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

  /** Returns the filter for the list. If it has a name, it is first saved under this name for everybody. */
  getGuests(stored?: OpenedFilter): Observable<RecordFilter> {
    const entered: RecordFilter = {
      ...this.filterOptions(),
      ...filterOf(this.fields),
      customerrecordviewId: this.#viewId,
    };
    const [labels, loaded] = [this.guestLabels(), this.guestfilter()];
    if (!entered.FilterName) return of({ ...entered, labels: labels.labels });
    if (!stored) return this.saved.saveGuestFilter(entered, loaded, labels);
    const hasOwnLabels = this.form.controls.labels.dirty || labels.labels?.length !== this.#opened.count;
    const filter = { ...entered, ...stored.filter, ...changes(entered, this.#opened.filter) };
    return this.saved.saveGuestFilter(filter, stored.loaded, hasOwnLabels ? labels : stored.labels);
  }

  /**
   * Loads the newest version of the saved filter that will be overwritten (optimistic locking). Undefined if a new filter will
   * be created.
   */
  #newestFilter(): Observable<OpenedFilter> | undefined {
    const { lnksavedguestfilterId: id, guestfilterName } = this.guestfilter();
    const { FilterName } = { ...this.filterOptions(), ...filterOf(this.fields) };
    return id && FilterName === guestfilterName ? this.saved.setSavedFilter(id).pipe(map(readSavedFilter)) : undefined;
  }

  #labelProblem(): string {
    if (this.form.controls.labels.invalid) return 'Please complete each row under "Labels"';
    return bracketProblem(this.guestLabels().labels ?? []);
  }

  #showPicked(id: number | null): void {
    this.#pickedFilter = id;
    this.savedGuestFilter.setValue(id);
  }

  #edit(filter: RecordFilter, labels: LabelFilter): void {
    this.filterOptions.set(filter);
    this.guestLabels.set(labels);
    showFilter(this.fields, filter);
    this.form.controls.labels.markAsPristine();
    this.#opened = { filter: { ...filter, ...filterOf(this.fields) }, count: labels.labels?.length };
  }
}
