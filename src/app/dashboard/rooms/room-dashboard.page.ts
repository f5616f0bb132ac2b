/*
 * Keeps the timeline, the address and the dashboard service in step. Once `initialize()` is done,
 * `#followAddress()` turns the day in the address into a request for a period. In the other
 * direction, `updateCalendar` reports the period, and its first day is written into the address.
 * `#loaded` and `#followsAddress` are shared by both directions and stop them from triggering each
 * other endlessly. The remaining methods clear the filter and open dialogs and menus.
 */
import { Component, computed, DestroyRef, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router } from '@angular/router';

import { injectPageSettled } from '../../core/current/page-settled';
import { NoticeService } from '../../core/notices/notice.service';
import { keepCurrent } from '../../core/requests/keep-current';
import { TranslationService } from '../../core/translation.service';
import { RoomsService } from '../../rooms/rooms.service';
import { dayText, localMidnight, today } from '../../shared/dates/days';
import { goOnWithToday } from '../../shared/dates/passing-days';
import { shownPeriod } from '../../shared/dates/shown-date.model';
import { injectDialogs, lazyDialog } from '../../shared/dialogs/dialogs';
import { FilterBarComponent } from '../../shared/lists/filter-bar.component';
import { ListChoiceComponent } from '../../shared/lists/list-choice.component';
import { ListStateComponent, type ShownList } from '../../shared/lists/list-state.component';
import { LoadFailureComponent } from '../../shared/lists/load-failure.component';
import { SearchFieldComponent } from '../../shared/lists/search-field.component';
import { buttonParts } from '../../shared/page/button-parts';
import { injectNarrowScreen } from '../../shared/page/narrow-screen';
import { PageComponent } from '../../shared/page/page.component';
import { DashboardService, SearchType } from '../dashboard.service';
import { GuestViewService } from '../guests/guest-view.service';
import { addressOf, endOf, startDay } from '../period';
import { conditionsInWords, noConditions } from '../room-filter';
import { StatusLegendComponent } from '../timeline/status-legend.component';
import { TimelineComponent } from '../timeline/timeline.component';
import { SavedViews } from '../views/saved-views';
import { AddressSearchComponent } from './address-search.component';
import { BulkBarComponent } from './bulk-bar.component';
import { followWithFullScreen } from './full-screen';
import { PeriodControlsComponent } from './period-controls.component';

/**
 * The imports are wrapped in functions, so the code of these dialogs isn't loaded together with
 * the page.
 */
const dashboardFilterDialog = lazyDialog(() => import('./dashboard-filter.dialog'));
const dashboardConfigurationDialog = lazyDialog(() => import('../configuration/dashboard-configuration.dialog'));
const viewsMenu = lazyDialog(() => import('../views/views-menu.component'));
const legendDialog = lazyDialog(() => import('../legend.component'));

/** The timeline: a row for each unit, with its stays and tasks in the period. The address contains the first day. */
@Component({
  selector: 'app-room-dashboard',
  imports: [
    AddressSearchComponent,
    BulkBarComponent,
    buttonParts,
    FilterBarComponent,
    ListChoiceComponent,
    ListStateComponent,
    LoadFailureComponent,
    PageComponent,
    PeriodControlsComponent,
    SearchFieldComponent,
    StatusLegendComponent,
    TimelineComponent,
  ],
  providers: [SavedViews],
  host: { '[class.full-screen]': 'isFullScreen() && dashboard.condensedDashboard()' },
  templateUrl: './room-dashboard.page.html',
  styleUrl: './room-dashboard.page.scss',
})
export class RoomDashboardPage {
  readonly #destroyed = inject(DestroyRef);
  readonly #dialogs = injectDialogs();
  readonly #notices = inject(NoticeService);
  readonly #route = inject(ActivatedRoute);
  readonly #router = inject(Router);
  readonly #translate = inject(TranslationService);
  protected readonly dashboard = inject(DashboardService);
  protected readonly rooms = inject(RoomsService);
  protected readonly views = inject(SavedViews);
  /** The first day of the last period that was loaded on this page. */
  #loaded: string | undefined;
  /** Whether that period is being loaded because the address has changed. */
  #followsAddress = false;

  /**
   * Called in a field initializer because it uses `inject()` and `effect()`, which need an
   * injection context.
   */
  protected readonly isFullScreen = followWithFullScreen(this.dashboard.condensedDashboard);
  protected readonly isNarrow = injectNarrowScreen(600);
  protected readonly byAddress = computed(() => this.dashboard.searchType() === SearchType.address);
  protected readonly searchTypeOptions = [
    [SearchType.units, 'Units/Building'],
    [SearchType.address, 'Address'],
  ];
  /**
   * The end of the period is the day after the last one shown, so one day is subtracted.
   */
  protected readonly days = computed(() => {
    const period = this.dashboard.period();
    return shownPeriod(dayText(period.start), dayText(endOf(period).minus({ days: 1 })));
  });
  protected readonly conditions = computed(() =>
    conditionsInWords(this.dashboard.roomViewFilter(), this.#translate.items['roomAlt'] || 'Room'),
  );
  protected readonly list: ShownList = {
    ...this.dashboard.roomList,
    retry: () => this.dashboard.reload(),
    narrowed: () => Boolean(this.conditions() || this.dashboard.roomSearch()),
    // If rows are loaded, it is the search text that hides them, so that is emptied. Without rows
    // the filter is the cause, and it is cleared instead.
    showAll: () => (this.dashboard.rooms.rows().length ? this.dashboard.roomSearch.set('') : this.clearFilter()),
  };

  constructor() {
    // `popstate` means the browser's Back or Forward button. It is read here because the current
    // navigation is gone once it has ended. In that case the timeline starts where the user left
    // it, otherwise at its default position.
    const isBack = this.#router.currentNavigation()?.trigger === 'popstate';
    this.dashboard.startAt = isBack ? this.dashboard.leftAt : {};
    // The field for the address is empty when the page opens, so the search must not use the former address.
    this.dashboard.searchType.set(SearchType.units);
    // The configuration rarely changes between visits, so the former one is used at first and reloaded later.
    const isConfigured = this.dashboard.configuration.rows().length > 0;
    const settled = injectPageSettled().pipe(takeUntilDestroyed());
    settled.subscribe(() => {
      if (isConfigured) this.dashboard.getDashboardConfiguration();
      this.rooms.callRoomApi();
    });
    // Subscribed before `initialize()` is called below, so that a period reported during it isn't
    // missed.
    this.dashboard.updateCalendar.pipe(takeUntilDestroyed()).subscribe(({ start }) => {
      const before = this.#loaded;
      this.#loaded = dayText(start);
      const named = this.#route.snapshot.paramMap.get('startDate') ?? undefined;
      // The address already names this day. This also ends the round trip after the page itself
      // has changed the address.
      if (named === this.#loaded) return;
      const name = (replaceUrl: boolean) => void this.#router.navigate(addressOf('rooms', start), { replaceUrl });
      // True if the period moved for a reason other than the address, for example with the Forward
      // button of the period controls: from 1 March to 8 March, `before` is 1 March and
      // `#followsAddress` is false. That adds a history entry, so Back returns to 1 March. An
      // address without a day, as on opening the page, gets its day later and without a new entry.
      const isAnotherDay = before !== this.#loaded && !this.#followsAddress;
      if (isAnotherDay || startDay(named)) return name(false);
      // The day is added to the address only when the page is rendered, and only if the user isn't already leaving for another
      // page.
      const isCurrent = () => !this.#router.currentNavigation() && this.#loaded === dayText(start);
      // If another period arrives in the meantime, `#loaded` no longer equals this start, and the
      // outdated day isn't written.
      settled.subscribe(() => isCurrent() && name(true));
    });
    const renew = () => this.dashboard.rooms.renew();
    keepCurrent(renew);
    inject(GuestViewService).news.pipe(takeUntilDestroyed()).subscribe(renew);
    // The new day goes through the router, and the subscription in `#followAddress()` then loads
    // it. Replacing the entry keeps Back from leading to the former day.
    goOnWithToday(
      () => this.dashboard.period().start,
      (day) => void this.#router.navigate(addressOf('rooms', day), { replaceUrl: true }),
    );
    // Everything else is requested after the rows, because browsers send only a few requests at the same time.
    void this.dashboard.initialize().then((lastStart) => {
      // Follows the address only now, because the stored start is needed when the address names no
      // day.
      this.#followAddress(lastStart);
      if (!isConfigured) this.dashboard.getDashboardConfiguration();
    });
  }

  protected clearFilter(): void {
    const cleared = noConditions();
    // The sort order is kept, since it isn't a condition. `filter` must come after the spread, or
    // the cleared one would replace it. The search text isn't touched.
    this.dashboard.reload({
      ...cleared,
      filter: { ...cleared.filter, sort: this.dashboard.roomViewFilter().filter.sort },
    });
  }

  protected openDashboardFilter(): void {
    void this.#dialogs.open(dashboardFilterDialog);
  }

  protected async openConfiguration(): Promise<void> {
    const isUsed = await this.#dialogs.open(dashboardConfigurationDialog);
    const view = this.views.current();
    // Without a current view there are no saved settings that could differ from the new
    // configuration, so no notice is needed.
    if (!isUsed || !view) return;
    const keeps = this.views.isOthers() ? 'Save As New View' : 'Update Current View';
    void this.#notices.show(
      `"${view.savedguestfiltername}" still has its saved settings. To keep your changes, open "Views" and choose "${keeps}".`,
      'OK',
      10_000,
    );
  }

  /**
   * `SavedViews` is provided by this page, so the menu is handed this instance and works with the
   * same current view.
   */
  protected openViews(click: Event): void {
    void this.#dialogs.popover(click, viewsMenu, this.views);
  }

  protected openLegend(click: Event): void {
    void this.#dialogs.popover(click, legendDialog, 'rooms');
  }

  /** Loads the period when the address changes, unless that period is already loaded. */
  #followAddress(lastStart: string | undefined): void {
    // `initialize()` may finish after the user has left the page, and then nothing may be
    // subscribed or loaded.
    if (this.#destroyed.destroyed) return;
    this.#route.paramMap.pipe(takeUntilDestroyed(this.#destroyed)).subscribe((address) => {
      const named = startDay(address.get('startDate') ?? undefined);
      // A valid day in the address comes first. Without one, the stored start is used if this page
      // has loaded nothing yet, and today otherwise. So opening the page resumes the last period,
      // while a later address without a day leads to today.
      const start = named ?? ((!this.#loaded && startDay(lastStart)) || today());
      if (named && dayText(start) === this.#loaded) return;
      // The flag covers just what runs synchronously inside `next()`. A calendar reported during
      // that call is then known to come from the address and adds no history entry of its own.
      this.#followsAddress = true;
      this.dashboard.getDashboard.next({ startDate: localMidnight(start) });
      this.#followsAddress = false;
    });
    void this.views.refreshPresets();
  }
}
