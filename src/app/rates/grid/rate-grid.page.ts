/*
 * Shows rates page by page for the current filter and starts the dialogs that change them. Loading
 * runs through one list: #ask requests a page and records the paging, then the groups are
 * unwrapped and the ticks are adjusted. The filter signal is the precondition for this, so without
 * one nothing is requested. Ticked groups supply the rate ids for the bulk actions, after which
 * the ticks are cleared or the list is loaded again. A marked group is tracked separately from the
 * ticks, by a key that doesn't depend on object identity.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { firstValueFrom, map, type Observable, of, switchMap, tap } from 'rxjs';

import { CompanyService } from '../../companies/company.service';
import { NoticeService } from '../../core/notices/notice.service';
import { AppServerService } from '../../core/requests/app-server.service';
import { LoadedList } from '../../core/requests/loaded-list';
import { LoginService } from '../../core/session/login.service';
import { injectRateChoices } from '../../invoices/rate-choices';
import { shownPeriod } from '../../shared/dates/shown-date.model';
import { injectDialogs, lazyDialog } from '../../shared/dialogs/dialogs';
import { listParts } from '../../shared/lists/list-parts';
import { Ticks } from '../../shared/lists/ticks';
import { EmptyStateComponent } from '../../shared/page/empty-state.component';
import { injectNarrowScreen } from '../../shared/page/narrow-screen';
import { PageComponent } from '../../shared/page/page.component';
import { DiscountService } from '../discount.service';
import { RateTemplateService } from '../rate-template.service';
import type { Rate, RateFilter, RateGroup, RatePage } from '../rate.model';
import { injectRateChange } from './rate-changes';
import { RateDaysComponent } from './rate-days.component';
import { RateNumberComponent } from './rate-number.component';
import { RateUnitsComponent } from './rate-units.component';
import { storedFilter } from './stored-filter';

/**
 * Each import() runs inside a function, so the code of a dialog is fetched when it is needed and
 * not together with the page.
 */
const rateFilterDialog = lazyDialog(() => import('./rate-filter.dialog'));
const addRatesDialog = lazyDialog(() => import('./add-rates.dialog'));
const rateBulkUpdateDialog = lazyDialog(() => import('./rate-bulk-update.dialog'));

/**
 * Replies wrap each group in an object with a group property. The page unwraps it right after
 * loading and works with the inner type.
 */
type Group = RateGroup['group'];

/** Identifies a group after the list was loaded again. */
const groupKey = ({ common: { building, rateIds } }: Group): string => `${building.tagvalueId} ${rateIds[0]}`;

/** The rate grid: the prices of all units by building. A filter selects the types and the period. */
@Component({
  selector: 'app-rates-listing',
  imports: [EmptyStateComponent, listParts, PageComponent, RateDaysComponent, RateNumberComponent, RateUnitsComponent],
  templateUrl: './rate-grid.page.html',
  styleUrl: './rate-grid.page.scss',
})
export class RateGridComponent {
  readonly #change = injectRateChange();
  readonly #choices = injectRateChoices();
  readonly #appServer = inject(AppServerService);
  readonly #companies = inject(CompanyService);
  readonly #dialogs = injectDialogs();
  readonly #discount = inject(DiscountService);
  readonly #notices = inject(NoticeService);
  readonly #rate = inject(RateTemplateService);
  protected readonly isAdmin = inject(LoginService).may('admin');

  /** The stored filter, or a filter that was applied without saving it. */
  protected readonly filter = signal(storedFilter());
  protected readonly pageSizes = [10, 20, 50, 100].map((size) => [size, `${size} a page`]);
  /**
   * The total comes from the latest reply. #allGroups uses it to ask for everything at once.
   */
  protected readonly paging = signal({ page: 1, size: 20, total: 0 });
  /**
   * The loader uses ticks, which is declared further down. That works because loading starts in
   * the constructor, after all fields exist.
   */
  protected readonly groups = new LoadedList((page: number, size: number) => {
    this.ticks.clear();
    return this.#ask(page, size).pipe(
      map(({ allGroups }) => allGroups.map(({ group }) => group)),
      tap((rows) => this.ticks.keepAmong(rows)),
    );
  });
  protected readonly ticks = new Ticks<Group>(groupKey);
  protected readonly companyList = this.#companies.companyList;

  protected readonly marked = signal<string | undefined>(undefined);
  readonly #showsUnits = signal(false);
  /**
   * Units are shown only for the marked group. While #showsUnits stays true, marking another group
   * moves the units there.
   */
  protected readonly opened = computed(() => (this.#showsUnits() ? this.marked() : undefined));

  protected readonly isPhone = injectNarrowScreen(480);
  /**
   * Parts without a value, such as the name of an unnamed filter, are dropped before joining, so
   * no separator is left over.
   */
  protected readonly summary = computed(() => {
    const filter = this.filter();
    if (!filter) return undefined;
    return [
      filter.savedguestfiltername,
      this.#choices.rateTypeName(filter.ratetypeId),
      this.#choices.priceTypeName(filter.pricetypeId),
      shownPeriod(filter.startdate, filter.enddate),
    ]
      .filter(Boolean)
      .join(' · ');
  });
  protected readonly groupKey = groupKey;
  protected readonly trunc = Math.trunc;

  constructor() {
    this.reload();
  }

  reload(): void {
    // Before the first filter is chosen there is nothing to ask for, and #ask relies on a filter
    // being set.
    if (!this.filter()) return;
    this.getRates();
    this.#discount.templateList.load();
    this.#companies.getCompany();
  }

  getRates(): void {
    this.onPaginate(this.paging().page);
  }

  onPaginate(page: number, size = this.paging().size): void {
    this.groups.load(page, size);
  }

  async openFilter(): Promise<void> {
    // Kept as text so that the content can be compared after the dialog has closed. If the dialog
    // returns nothing but the stored filter differs from this, the stored one is used. If it is
    // unchanged or was removed, the grid stays as it is.
    const before = JSON.stringify(storedFilter());
    const applied = await this.#dialogs.open(rateFilterDialog, this.filter());
    // The dialog stores a filter on this device even if the server refuses to save it.
    const filter = applied ?? (JSON.stringify(storedFilter()) === before ? undefined : storedFilter());
    if (!filter) return;
    this.filter.set(filter);
    // Removes the rows of the old filter right away, so they aren't shown under the new summary
    // while loading.
    this.groups.clear();
    this.ticks.clear();
    this.reload();
  }

  async addRate(): Promise<void> {
    const filter = this.filter()!;
    let groups = this.ticks.rows();
    try {
      // Without ticks, the dialog is meant for all groups of the filter, not just those on this
      // page. A failure while fetching them ends the action with a notice before the dialog opens.
      if (!groups.length) groups = await this.#allGroups(filter);
    } catch (failure) {
      return void this.#notices.failed(failure);
    }
    const selectedbuildings = groups.map(({ common }) => common.building.tagvalueId);
    // The first unit whose rate has an invoice item template, or undefined if there is none.
    const existing = groups.flatMap(({ individual }) => individual).find((rate) => rate.invoiceItemTemplateId);
    const isSaved = await this.#dialogs.open(addRatesDialog, { selectedbuildings, filter, existing });
    this.ticks.clear();
    if (isSaved) this.getRates();
  }

  async updateRateDialog(): Promise<void> {
    // The result of the dialog is ignored. Its rows are saved one by one, so rates may have
    // changed however it was closed, and the page is loaded again in any case.
    await this.#dialogs.open(rateBulkUpdateDialog, {
      selectedRateIds: this.tickedRates(),
      // Units without a rate are listed with the filter's period, which isn't theirs.
      timeFrames: this.ticks.rows().flatMap(({ common }) => (common.rateIds.length ? common : [])),
      filter: this.filter()!,
    });
    this.ticks.clear();
    this.getRates();
  }

  bulkDeleteRate(): Promise<void> {
    const buildings = this.ticks.rows().map(({ common }) => common.building.valuename);
    return this.deleteRate(this.tickedRates(), buildings.join(', '));
  }

  async deleteRate(rateIds: number[], name = ''): Promise<void> {
    // Three ids give "3 rates", and a single id gives "the rate".
    const what = rateIds.length > 1 ? `${rateIds.length} rates` : 'the rate';
    if (!(await this.#dialogs.confirm({ message: `Delete ${what} of ${name}?` }))) return;
    if (await this.#change(this.#rate.deleteRates({ rateIds }), 'Rate Deleted')) this.reload();
    // After a failure, the rates may have been deleted nevertheless, or a colleague may have deleted some of them.
    else this.groups.renew();
  }

  /** Loads the newest version of a unit's rate, or of a group's common values. */
  protected readonly newest = ({ rateId, rateIds }: Rate): Observable<Rate | undefined> => {
    // Requests the whole current page again instead of one rate, and puts the reply into the grid,
    // so the other rows are updated too. Page 3 with 20 rows starts at offset 40. A unit is found
    // by its rateId, and a group by containing the first of its rateIds, so the group must have at
    // least one. The result is undefined if the rate is no longer on this page.
    const { page, size } = this.paging();
    return this.#rate.groupRates({ ...this.filter()!, items: size, offset: size * (page - 1) }).pipe(
      map(({ allGroups }) => allGroups.map(({ group }) => group)),
      tap((groups) => this.groups.set(groups)),
      map((groups) =>
        rateId
          ? groups.flatMap(({ individual }) => individual).find((rate) => rate.rateId === rateId)
          : groups.find(({ common }) => common.rateIds.includes(rateIds![0]!))?.common,
      ),
    );
  };

  /** The lowest and the highest price, if the units of a group differ. */
  protected spanOf({ common, individual }: Group): string {
    // An empty array in flatMap drops units without a price, which would otherwise distort the
    // minimum.
    const prices = individual.flatMap(({ price }) => price ?? []);
    // Prices of 90 and 120 without a common price give "$90 – $120". A common price, or no prices
    // at all, gives an empty text. Without the length check, Math.min() of nothing would show
    // Infinity.
    return prices.length && !Number.isFinite(common.price) ? `$${Math.min(...prices)} – $${Math.max(...prices)}` : '';
  }

  protected tickedRates(): number[] {
    return this.ticks.rows().flatMap(({ common }) => common.rateIds);
  }

  protected companyOf({ companyId }: Rate): string {
    if (!companyId) return 'None';
    // The ellipsis stands in while the companies are still loading, or if the id isn't among them.
    return this.companyList.rows().find((company) => company.companyId === companyId)?.companyname ?? '…';
  }

  /** Selects a group, or deselects it. If units are shown, those of the newly selected group appear instead. */
  protected mark(group: Group, click: Event): void {
    // Clicks on the controls within a row have their own effect and must not mark the group as
    // well.
    if ((click.target as Element).closest('.tick, .field, a, button')) return;
    const key = groupKey(group);
    this.marked.update((marked) => (marked === key ? undefined : key));
  }

  protected expandRow(group: Group): void {
    // Unlike mark, this never toggles: the group ends up marked and its units visible, even if it
    // was marked before.
    this.#showsUnits.set(true);
    this.marked.set(groupKey(group));
  }

  protected closeRow(): void {
    // Both must be reset. Otherwise the next marked group would open its units immediately.
    this.#showsUnits.set(false);
    this.marked.set(undefined);
  }

  /** The groups of all pages, not only of the current one. */
  async #allGroups(filter: RateFilter): Promise<Group[]> {
    // A total of 57 asks for 57 groups from the start. If the total is still 0, one is requested,
    // so the page size is never zero.
    const everything = { ...filter, items: this.paging().total || 1, offset: 0 };
    const { allGroups } = await firstValueFrom(this.#appServer.blocking(this.#rate.groupRates(everything)));
    return allGroups.map(({ group }) => group);
  }

  /** Loads a page of the grid. If that page no longer exists, loads the last page. */
  #ask(page: number, size: number): Observable<RatePage> {
    return this.#rate.groupRates({ ...this.filter()!, items: size, offset: size * (page - 1) }).pipe(
      switchMap((reply) => {
        // 41 groups at 20 a page make 3 pages, and no groups still count as one page.
        const last = Math.max(1, Math.ceil(reply.totalCount / size));
        // If page 4 comes back empty although groups exist, page 3 is requested instead. The
        // repeated request is for a lower page each time, so this ends. Paging is set only for the
        // reply that is kept.
        if (!reply.allGroups.length && reply.totalCount && last < page) return this.#ask(last, size);
        this.paging.set({ page: Math.min(page, last), size, total: reply.totalCount });
        return of(reply);
      }),
    );
  }
}
