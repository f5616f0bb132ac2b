import {
  afterNextRender,
  ApplicationRef,
  Component,
  computed,
  effect,
  inject,
  input,
  signal,
  viewChildren,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router, RouterLink } from '@angular/router';
import { debounceTime, Subject } from 'rxjs';

import { ConfigService } from '../../core/config.service';
import { LoginService } from '../../core/session/login.service';
import { TranslationService } from '../../core/translation.service';
import { RecordViewService } from '../../record-views/record-view.service';
import { anyStatus } from '../../records/filters/list-request';
import { narrowingFields } from '../../records/filters/narrowing-fields';
import type { RecordFilter, RecordQuickFilter } from '../../records/filters/record-filters.model';
import {
  contactFilter,
  contactQuickFilter,
  noContactSearch,
  noSearch,
  recordFilter,
  recordQuickFilter,
  storeContactFilter,
  storeContactQuickFilter,
  storeRecordFilter,
  storeRecordQuickFilter,
} from '../../records/filters/stored-filters';
import { RecordsService } from '../../records/records.service';
import { injectDialogs, lazyDialog } from '../../shared/dialogs/dialogs';
import { SearchFieldComponent } from '../../shared/lists/search-field.component';
import { buttonParts } from '../../shared/page/button-parts';
import type { ListOrder, OrderChoice } from './list-order';
import { RecordDisplay } from './record-display.service';

const contactFilterDialog = lazyDialog(() => import('../contact-filter/contact-filter.dialog'));
const recordFilterDialog = lazyDialog(() => import('../filter/record-filter.dialog'));
const listOptionsDialog = lazyDialog(() => import('./list-options.component'));

const isSame = (a: object, b: object) => JSON.stringify(a) === JSON.stringify(b);

/**
 * What the search bar of a record's page passes to that of the list. The list replaces the page while the user may still be
 * typing.
 */
interface Handover {
  from: RecordSearchBarComponent;
  /** The index of the field that has the focus. */
  field: number;
  toFirstRow: boolean;
}

/** The search bar of the list. It applies the search and the order at once, and stores them on this device. */
@Component({
  selector: 'app-record-search-bar',
  imports: [buttonParts, RouterLink, SearchFieldComponent],
  templateUrl: './record-search-bar.component.html',
  styleUrl: './record-search-bar.component.scss',
})
export class RecordSearchBarComponent {
  readonly #dialogs = injectDialogs();
  readonly #login = inject(LoginService);
  readonly #router = inject(Router);
  readonly #views = inject(RecordViewService);
  readonly records = inject(RecordsService);
  readonly config = inject(ConfigService);
  readonly display = inject(RecordDisplay);
  readonly translate = inject(TranslationService);

  /**
   * Whether the bar is on a record's page. There it has a link back to the list, and hides the options that concern the list.
   */
  readonly hideListOptions = input(false);

  /** The search as it is typed. `#applied` is the search that the list uses. */
  readonly quickFilter = signal(noSearch);
  readonly quickContactFilter = signal(noContactSearch);
  readonly #applied = signal({ stays: noSearch, contacts: noContactSearch });
  readonly #typed = new Subject<void>();
  readonly fields = viewChildren(SearchFieldComponent);
  /** Whether the search is being stored. The list is loaded after that. */
  readonly storing = signal(false);
  #wantsFirstRow = false;

  readonly #view = computed(() => this.records.activeRecordViewId ?? this.#login.user.defaultcustomerrecordviewId);
  readonly listAddress = computed(() => {
    if (this.records.contacts) return '/main/records/contacts';
    return this.#view() ? `/main/records/${this.#view()}/list` : '/main/records/list';
  });

  /** The filter of the active record view, and those of its fields that exclude stays. */
  readonly filter = signal<RecordFilter>({});
  readonly filteredBy = computed(() => {
    if (this.records.contacts) return [];
    const view = this.#views.recordViews.find((view) => view.customerrecordviewId === this.records.activeRecordViewId);
    return narrowingFields({ ...this.filter(), ...(this.searchesAllStatuses() && anyStatus) }, view);
  });
  readonly #contactCriteria = signal('');
  readonly contactsFilteredBy = computed(() => (this.records.contacts ? this.#contactCriteria() : ''));
  readonly isFiltered = computed(() => Boolean(this.filteredBy().length || this.contactsFilteredBy()));

  readonly searching = computed(() => {
    const { stays, contacts } = this.#applied();
    return Boolean(this.records.contacts ? contacts.contactName : stays.nameSearch || stays.confirmationNum);
  });
  readonly searchesAllStatuses = computed(() => !this.records.contacts && Boolean(this.#applied().stays.allStatuses));
  readonly order = computed((): ListOrder => (this.records.contacts ? this.quickContactFilter() : this.quickFilter()));
  readonly orderChoices = computed((): OrderChoice[] => {
    const { items } = this.translate;
    const byName: OrderChoice[] = [
      { value: 'lastName', name: 'Last Name' },
      { value: 'firstName', name: 'First Name' },
    ];
    if (this.records.contacts) return byName;
    return [
      ...byName,
      { value: 'arrival', name: items['arrivedAlt'] || 'Arrived On' },
      { value: 'departure', name: items['departedAlt'] || 'Departed On' },
      { value: 'locationNumber', name: items['roomAlt'] || 'Room Number' },
    ];
  });

  constructor() {
    // Users without access to stays see only contacts. For them, a request for stays would end the session.
    if (!this.#login.may('recordManager')) this.records.contacts = true;
    // Searches when the user pauses typing (debounce).
    this.#typed.pipe(debounceTime(500), takeUntilDestroyed()).subscribe(() => this.save());
    const { search } = Object(this.#router.currentNavigation()?.extras.info) as { search?: Handover };
    if (search) this.#takeOver(search);
    effect(() => {
      void this.#readFilter(this.records.activeRecordViewId);
      // Another tab may have stored a different search meanwhile, which the list then uses.
      void this.#readStored();
    });
    effect(() => this.records.contacts && void this.#readContactFilter());
  }

  typeStay(text: Partial<RecordQuickFilter>): void {
    this.quickFilter.update((filter) => ({ ...filter, ...text, allStatuses: undefined }));
    this.#typed.next();
  }

  /** Searches in all statuses, or only in the view's default ones. The next search text resets this. */
  searchStatuses(all: boolean): void {
    this.quickFilter.update((filter) => ({ ...filter, allStatuses: all || undefined }));
    this.save();
  }

  typeContact(contactName: string): void {
    this.quickContactFilter.update((filter) => ({ ...filter, contactName }));
    this.#typed.next();
  }

  sort(order: Partial<ListOrder>): void {
    if (this.records.contacts) this.quickContactFilter.update((filter) => ({ ...filter, ...order }));
    else this.quickFilter.update((filter) => ({ ...filter, ...order }));
    this.save();
  }

  async openFilter(): Promise<void> {
    if (this.records.contacts) return this.openContactFilter();
    if (await this.#dialogs.open(recordFilterDialog)) await this.#applyFilter();
  }

  async openContactFilter(): Promise<void> {
    if (await this.#dialogs.open(contactFilterDialog, await contactFilter())) await this.#applyContactFilter();
  }

  async clearFilter(): Promise<void> {
    if (this.records.contacts) return storeContactFilter().then(() => this.#applyContactFilter());
    await storeRecordFilter(this.records.activeRecordViewId!);
    await this.#applyFilter();
  }

  openOptions(click: Event): void {
    void this.#dialogs.popover(click, listOptionsDialog, {
      order: this.order,
      choices: this.orderChoices(),
      hideListOptions: this.hideListOptions(),
      sort: (order) => this.sort(order),
    });
  }

  clear(): void {
    if (this.records.contacts) this.typeContact('');
    else this.typeStay({ nameSearch: '', confirmationNum: '' });
    this.save();
  }

  save(): void {
    // When the session has expired, the user may still be typing while the login page loads. The next user must not get that text.
    if (!this.#login.user.userId) return;
    this.storing.set(true);
    void (this.records.contacts ? this.saveContactFilter() : this.saveFilter()).finally(() => this.storing.set(false));
  }

  /** Searches at once. On a record's page, this opens the list, even if the search text is unchanged. */
  showList(): void {
    this.#wantsFirstRow = true;
    const before = this.#applied();
    this.save();
    if (this.#applied() === before) this.#isOpen();
  }

  async saveFilter(): Promise<void> {
    const filter = this.quickFilter();
    if (isSame(filter, this.#applied().stays)) return;
    this.#applied.update((applied) => ({ ...applied, stays: filter }));
    await storeRecordQuickFilter(filter);
    if (this.#isOpen()) this.records.getRecords({ ...filter, customerrecordviewId: this.#view() });
  }

  async saveContactFilter(): Promise<void> {
    const filter = this.quickContactFilter();
    if (isSame(filter, this.#applied().contacts)) return;
    this.#applied.update((applied) => ({ ...applied, contacts: filter }));
    await storeContactQuickFilter(filter);
    if (this.#isOpen()) this.records.getRecords(filter);
  }

  /** Whether the list is shown. If not, it is opened and loads itself with the stored search. */
  #isOpen(): boolean {
    const open = this.#router.url.split(/[?;#]/)[0] === this.listAddress();
    if (open) return true;
    const field = this.fields().findIndex(({ box }) => box().nativeElement.matches(':focus'));
    const search: Handover = { from: this, field, toFirstRow: this.#wantsFirstRow };
    this.#wantsFirstRow = false;
    void this.#router.navigateByUrl(this.listAddress(), { replaceUrl: true, info: { search } });
    return false;
  }

  #takeOver({ from, field, toFirstRow }: Handover): void {
    this.#applied.set(from.#applied());
    this.quickFilter.set(from.quickFilter());
    this.quickContactFilter.set(from.quickContactFilter());
    this.#typed.next();
    afterNextRender(() => {
      const search = this.fields()[field];
      search?.box().nativeElement.focus();
      if (toFirstRow) search?.toFirstRow();
    });
    // Renders at once instead of in the next frame, so that no keystroke is lost between the two search bars.
    const application = inject(ApplicationRef);
    queueMicrotask(() => application.tick());
  }

  async #applyFilter(): Promise<void> {
    const customerrecordviewId = this.records.activeRecordViewId;
    this.records.getRecords({ ...this.quickFilter(), customerrecordviewId });
    await this.#readFilter(customerrecordviewId);
  }

  async #applyContactFilter(): Promise<void> {
    if (this.#isOpen()) this.records.getRecords(this.quickContactFilter());
    await this.#readContactFilter();
  }

  /** Loads the code that describes a filter only if there is a filter. */
  async #readContactFilter(): Promise<void> {
    const filter = await contactFilter();
    const words = Object.keys(filter).length > 1 ? await import('../contact-filter/contact-criteria') : undefined;
    this.#contactCriteria.set(words?.contactCriteria(filter).join(', ') ?? '');
  }

  async #readFilter(view: number | null): Promise<void> {
    const filter = await recordFilter(view);
    if (view === this.records.activeRecordViewId) this.filter.set(filter);
  }

  async #readStored(): Promise<void> {
    const [stays, contacts] = await Promise.all([recordQuickFilter(), contactQuickFilter()]);
    // The text that the user is typing is newer than the stored one, so it is kept.
    if (!isSame({ stays: this.quickFilter(), contacts: this.quickContactFilter() }, this.#applied())) return;
    const applied = { stays: { ...noSearch, ...stays }, contacts: { ...noContactSearch, ...contacts } };
    this.#applied.set(applied);
    this.quickFilter.set(applied.stays);
    this.quickContactFilter.set(applied.contacts);
  }
}
