/*
 * Shows a list of stays or contacts and keeps it in step with the address. Each change of the
 * route's parameters goes through `#open`, which writes the kind of list and the view id into
 * `RecordsService` and then restores, adopts or requests the rows. The page reads the rows back as
 * signals, and the computed values derive from them and from the record views which count, heading
 * or empty state applies. The selection also lives in the service, so the page resets it when it
 * is destroyed.
 */
import { Component, computed, DestroyRef, inject, input } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { MatAnchor } from '@angular/material/button';
import { ActivatedRoute, Router, RouterLink } from '@angular/router';
import { EMPTY, type Observable, switchMap, tap } from 'rxjs';

import { ConfigService } from '../../core/config.service';
import { keepCurrent } from '../../core/requests/keep-current';
import type { ListSource } from '../../core/requests/loaded-list';
import { LoginService } from '../../core/session/login.service';
import { UserConfigService } from '../../core/user-config.service';
import { RecordViewService } from '../../record-views/record-view.service';
import { RecordsService } from '../../records/records.service';
import { injectDialogs, lazyDialog } from '../../shared/dialogs/dialogs';
import { FilterBarComponent } from '../../shared/lists/filter-bar.component';
import { ListStateComponent } from '../../shared/lists/list-state.component';
import { buttonParts } from '../../shared/page/button-parts';
import { PageComponent } from '../../shared/page/page.component';
import type { BulkActionType } from '../bulk/bulk-action.model';
import { ActiveFilterComponent } from './active-filter.component';
import { FirstStepsComponent } from './first-steps.component';
import { RecordDisplay } from './record-display.service';
import { RecordListComponent } from './record-list.component';
import { RecordSearchBarComponent } from './record-search-bar.component';
import { SearchedStatusesComponent } from './searched-statuses.component';

const guestBulkDialog = lazyDialog(() => import('../bulk/guest-bulk.dialog'));

/** The page with the stays of a record view, or with the contacts. */
@Component({
  selector: 'app-records',
  imports: [
    buttonParts,
    ActiveFilterComponent,
    FilterBarComponent,
    FirstStepsComponent,
    RouterLink,
    ListStateComponent,
    MatAnchor,
    PageComponent,
    RecordListComponent,
    RecordSearchBarComponent,
    SearchedStatusesComponent,
  ],
  templateUrl: './records.page.html',
  styleUrl: './records.page.scss',
})
export class RecordsComponent {
  readonly #dialogs = injectDialogs();
  readonly #router = inject(Router);
  readonly #views = inject(RecordViewService);
  readonly login = inject(LoginService);
  readonly records = inject(RecordsService);
  readonly display = inject(RecordDisplay);

  /** The id of the record view, from the address. */
  readonly id = input<string>();
  /**
   * With `requireSync`, the observable must emit during the subscription, otherwise `toSignal`
   * throws. In return the signal has no `undefined` phase that readers would have to handle.
   */
  readonly list = toSignal(this.records.records, { requireSync: true });
  readonly checked = toSignal(this.records.checkedList, { requireSync: true });
  /** If the record views couldn't be loaded, the stays can't be loaded either. */
  readonly #viewFailure = computed(() => (this.id() ? this.#views.failure() : ''));
  readonly source: ListSource = {
    rows: this.list,
    // While the record views of an address with an id are still unanswered, `#open` may not have
    // requested any stays yet. This time counts as loading too, otherwise the page would look
    // empty instead of busy.
    loading: () =>
      this.records.loading || Boolean(this.id() && !this.#views.recordViews.length && !this.#views.answered()),
    failure: () => this.#viewFailure() || this.records.failure,
    // After a failure of the views only the views are requested again. The stays follow through
    // the subscription in `#open`, which loads them when the views are emitted.
    retry: () => (this.#viewFailure() ? this.#views._getRecordViewByUserId() : this.records.retry()),
  };
  /**
   * Undefined as long as there are no rows and the list is loading or has failed, so that no total
   * is given before it is known. An empty list that has loaded gives the total, and so does a list
   * that still has rows during a reload.
   */
  readonly count = computed(() =>
    this.list().length || !(this.source.loading() || this.source.failure()) ? this.records.totalCount : undefined,
  );
  /**
   * The id in the address is text, so it is converted before the comparison. Without an id the
   * conversion gives NaN, which equals nothing, and the view stays undefined.
   */
  readonly view = computed(() =>
    this.#views.recordViews.find((view) => view.customerrecordviewId === Number(this.id())),
  );

  readonly noneFound = computed(() => ({
    icon: 'search_off',
    heading: this.view() ? `Nobody in ${this.view()!.recordViewName}` : 'Nobody found',
    text: 'No name, number or e-mail address in this list fits your search.',
  }));
  /** The other record views. They are offered after a search without a result, because a search applies to all views. */
  readonly otherViews = computed(() =>
    this.records.contacts ? [] : this.#views.recordViews.filter((view) => view !== this.view()),
  );
  readonly noneFits = {
    icon: 'filter_list_off',
    heading: 'Nobody found',
    text: 'No guest in this list fits the filter.',
  };
  /**
   * An empty array of views is no proof by itself, because it is also empty before the answer and
   * after a failure. Both cases are excluded first, so the welcome doesn't appear to users whose
   * views are merely late.
   */
  readonly isNewHouse = computed(
    () =>
      !this.records.contacts &&
      this.#views.answered() &&
      !this.#views.failure() &&
      !this.#views.recordViews.length &&
      this.#views.seesWholeHouse &&
      this.login.may('admin'),
  );
  readonly noneYet = computed(() => {
    const view = this.view();
    if (this.isNewHouse()) {
      return { icon: 'home_work', heading: 'Welcome', text: 'Your property has no data yet. Set it up in this order:' };
    }
    const noStay = view
      ? `"${view.recordViewName}" shows stays with certain statuses. No stay has one of them now.`
      : 'There is no stay yet.';
    const text = this.records.contacts ? 'There is no active contact yet.' : noStay;
    return { icon: 'inbox', heading: 'Nobody here at the moment', text };
  });

  /** The address of the form for a new record. A new stay needs a record view. */
  readonly newRecord = computed(() => {
    // Contacts come first because their form needs no view. For stays, the active view 7 gives
    // "/main/records/7/list/new".
    if (this.records.contacts) return '/main/records/contacts/new';
    const view = this.records.activeRecordViewId;
    return view ? `/main/records/${view}/list/new` : '/main/records/guest/new';
  });

  constructor() {
    inject(ConfigService).get();
    inject(UserConfigService).getSettings();
    keepCurrent(() => this.records.renew());
    inject(DestroyRef).onDestroy(() => this.records.resetCheckedList());
    // Read in the constructor, while the navigation that creates the page is still running. Once
    // it has ended, the router has no current navigation and the way the user came is lost. The
    // trigger "popstate" covers the browser's back and forward buttons.
    const navigation = this.#router.currentNavigation();
    let isBack = navigation?.trigger === 'popstate' || Boolean(navigation?.extras.state?.['back']);
    // Uses the route instead of an input, because it is available earlier: the request starts while the page is still being
    // rendered.
    const route = inject(ActivatedRoute);
    // The parameters are emitted at once on subscription, so the first list is opened within the
    // constructor. `switchMap` drops the subscription of the previous view, so a later change of
    // the views doesn't load a list the user has left.
    route.params
      .pipe(
        switchMap(({ id }) => {
          // An id that is missing, not numeric or 0 becomes undefined, which means a list without
          // a view.
          const reloads = this.#open(route.snapshot.data['type'] === 'contacts', Number(id) || undefined, isBack);
          // Only the first list can be a return to this page. Later parameter changes on the same
          // instance load normally.
          isBack = false;
          return reloads;
        }),
        takeUntilDestroyed(),
      )
      .subscribe();
  }

  bulkRecords(type: BulkActionType): void {
    void this.#dialogs.open(guestBulkDialog, { type, guests: this.records.checkedListArray });
  }

  /** Loads the stays when the user's record views are known, and again whenever the views have changed. */
  #open(contacts: boolean, view: number | undefined, isBack: boolean): Observable<void> {
    // Set before anything is loaded, because `newRecord`, the empty states and the actions of the
    // rows read these two fields to know which list is open.
    this.records.contacts = contacts;
    this.records.activeRecordViewId = view;
    const load = () => this.records.getRecords({ customerrecordviewId: view });
    // There are three ways to the rows: restore the earlier list, take over a prepared one, or
    // request it. If a view is given but no views are there yet, none of them runs here, and the
    // first load waits for the subscription below.
    if (isBack) this.records.comeBack({ customerrecordviewId: view });
    else if (!view || this.#views.recordViews.length) {
      if (!this.records.takePrepared(view)) load();
    }
    // A list without a view doesn't depend on the views. `EMPTY` ends only this inner stream, so
    // later parameter changes still arrive.
    if (!view) return EMPTY;
    const isKnown = () => this.#views.recordViews.some(({ customerrecordviewId }) => customerrecordviewId === view);
    // Remembers the state at opening, to tell a removed view from one that was never listed. If
    // view 7 was listed and is missing after an emission, the page leaves. If it was not listed at
    // opening, its stays are requested anyway.
    const wasKnown = isKnown();
    // Replaces the history entry, so that the back button doesn't lead to the view that has just
    // disappeared.
    const leave = () => void this.#router.navigateByUrl('/main/records', { replaceUrl: true });
    return this.#views.getRecoredViews.pipe(tap(() => (wasKnown && !isKnown() ? leave() : load())));
  }
}
