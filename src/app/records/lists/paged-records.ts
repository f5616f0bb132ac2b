import { signal } from '@angular/core';
import {
  BehaviorSubject,
  catchError,
  concatMap,
  forkJoin,
  map,
  type Observable,
  of,
  startWith,
  Subject,
  type Subscription,
  switchMap,
  tap,
} from 'rxjs';

import { failureText } from '../../core/notices/failure-text';
import { AnswerCache } from '../../core/requests/answer-cache';
import { reuseRows } from '../../core/requests/reuse-rows';
import type { ListArguments, RecordListRequest } from '../filters/list-request';
import type { ContactRecord, StayRecord } from '../record.model';
import type { ExpandedStays } from './expanded-stays';
import { type RecordRequests, report, type StayList } from './record-requests';
import type { TickedStays } from './ticked-stays';

export type Records = StayRecord[] | ContactRecord[];

export interface ListCall {
  contacts: boolean;
  call: ListArguments;
  /** How many pages to load at once, when the user returns to a long list. */
  pages?: number;
}

/**
 * The list of stays or contacts that is shown. Further pages are loaded while the user scrolls. Ticked and expanded rows belong
 * to the list: they are kept with further pages and reloads in the background, and dropped with each new list.
 */
export class PagedRecords {
  readonly #requests: RecordRequests;
  readonly #ticked: TickedStays;
  readonly #expanded: ExpandedStays;
  readonly #renewals = new Subject<void>();
  /** Whether the list is being reloaded in the background. */
  #renewing = false;
  #pipeline: Subscription | undefined;
  /** A cache of answers, by the first request of each list. */
  readonly #last = new AnswerCache<{ list: Records; totalCount: number }>();
  readonly #hasMore = signal(false);

  readonly records = new BehaviorSubject<Records>([]);
  /** The requests for lists. A new one cancels the former ones. */
  readonly calls = new Subject<ListCall>();
  /** Emits when a list has arrived, but not for its further pages. */
  readonly arrived = new Subject<{ isRenewed: boolean }>();
  readonly loading = signal(false);
  readonly failure = signal('');
  readonly totalCount = signal(0);
  /** The newest request for a list. */
  asked: ListCall | undefined;
  /** The first request of the list. Further pages repeat it, even if another tab has stored another filter since. */
  begun: RecordListRequest | undefined;
  currentPage = 0;
  /** The scroll position in pixels when the user left the list. The list starts there when they return. */
  leftAt = 0;
  startAt = 0;

  constructor(requests: RecordRequests, ticked: TickedStays, expanded: ExpandedStays) {
    this.#requests = requests;
    this.#ticked = ticked;
    this.#expanded = expanded;
  }

  get hasMore(): boolean {
    return this.#hasMore() && !this.failure();
  }

  ask(asked: ListCall): void {
    // The rows of another list must disappear at once.
    if (!this.#isAsked(asked)) this.#empty();
    else if (!asked.call.page) {
      // Rows that the user selects from now on stay selected, although the old rows are still shown.
      this.#ticked.clear();
      this.#expanded.clear();
    }
    this.asked = asked;
    this.startAt = asked.pages ? this.leftAt : 0;
    this.loading.set(true);
    this.failure.set('');
    this.calls.next(asked);
  }

  /** When the user returns to the last list, all its loaded pages are loaded again, and it keeps its scroll position. */
  comeBack(list: ListCall): void {
    this.ask(this.#isAsked(list) ? { ...list, pages: this.currentPage + 1 } : list);
  }

  /** Reloads all loaded pages in the background. Selected and expanded rows and the scroll position are kept. */
  renew(): void {
    if (!this.failure()) return this.#renewals.next();
    this.#renewing = true;
    this.retry();
  }

  /** Repeats the request that has failed. */
  retry(): void {
    if (this.asked) this.ask(this.asked);
  }

  /** Answers `calls` from now on. */
  start(): void {
    this.#pipeline?.unsubscribe();
    this.#pipeline = this.calls
      .pipe(
        switchMap((asked) => {
          // A request for a further page cancels the reload in the background, which starts again after it.
          const isOverdue = this.#renewing && Boolean(asked.call.page);
          this.#renewing = false;
          return this.#renewals.pipe(
            startWith(...(isOverdue ? [undefined, undefined] : [undefined])),
            concatMap((_, time) => (time ? this.#renewed(asked) : this.#answered(asked))),
          );
        }),
      )
      .subscribe((show) => {
        this.loading.set(false);
        show();
      });
  }

  /** Empties the list when the session ends. */
  stop(): void {
    this.#pipeline?.unsubscribe();
    this.asked = undefined;
    this.begun = undefined;
    this.#empty();
    this.loading.set(false);
    this.failure.set('');
  }

  #isAsked({ contacts, call }: ListCall): boolean {
    return this.asked?.contacts === contacts && this.asked.call.customerrecordviewId === call.customerrecordviewId;
  }

  /** Loads the list and emits a function that shows the answer or the error. */
  #answered(asked: ListCall): Observable<() => void> {
    return this.#listed(asked.contacts, this.#request(asked), asked.pages).pipe(
      catchError((failure: unknown) => of(() => this.failure.set(failureText(failure)))),
    );
  }

  /** Like `#answered`, but reloads all loaded pages. */
  #renewed({ contacts }: ListCall): Observable<() => void> {
    this.#renewing = true;
    return this.#listed(contacts, Promise.resolve(this.begun!), this.currentPage + 1, true).pipe(
      catchError((failure: unknown) => of(() => report(failure))),
      tap(() => (this.#renewing = false)),
    );
  }

  async #request(asked: ListCall): Promise<RecordListRequest> {
    const { contacts, call } = asked;
    if (call.page) return { ...this.begun!, page: call.page };
    const request = await (contacts ? this.#requests.contacts(call) : this.#requests.stays(call));
    // A newer request has replaced this one.
    if (asked !== this.asked) return request;
    this.begun = request;
    this.#showLast();
    return request;
  }

  #listed(
    contacts: boolean,
    request: Promise<RecordListRequest>,
    pages = 1,
    isRenewed = false,
  ): Observable<() => void> {
    if (contacts) {
      return this.#requests
        .send<ContactRecord[]>(request)
        .pipe(map((list) => () => this.#showContacts(list, isRenewed)));
    }
    if (pages === 1) {
      return this.#requests.send<StayList>(request).pipe(map((list) => () => this.#showStays(list, isRenewed)));
    }
    const requests = Array.from({ length: pages }, (_, page) =>
      this.#requests.send<StayList>(request.then((first) => ({ ...first, ...(page && { page }) }))),
    );
    return forkJoin(requests).pipe(
      map((lists) => () => {
        const guestInfo = lists.flatMap((list) => list.guestInfo ?? []);
        this.#showStays({ ...lists[0], guestInfo }, isRenewed, lists[0]!.guestInfo?.length);
        this.currentPage = pages - 1;
      }),
    );
  }

  #showContacts(contacts: ContactRecord[], isRenewed: boolean): void {
    this.#hasMore.set(false);
    this.totalCount.set(contacts.length);
    this.#showFirst(contacts, isRenewed);
  }

  #showStays(
    { guestInfo = [], currentPage = 0, totalCount = 0 }: Partial<StayList>,
    isRenewed: boolean,
    perPage?: number,
  ): void {
    const list = currentPage ? [...(this.records.value as StayRecord[]), ...guestInfo] : guestInfo;
    this.currentPage = currentPage;
    this.totalCount.set(totalCount);
    this.#hasMore.set(guestInfo.length > 0 && list.length < totalCount);
    // A further page keeps selected and expanded rows.
    if (currentPage) this.records.next(list);
    else this.#showFirst(list, isRenewed, perPage);
  }

  /** Shows the first page. After a reload, selected and expanded rows are kept. */
  #showFirst(answer: Records, isRenewed: boolean, perPage?: number): void {
    const list = reuseRows<StayRecord | ContactRecord>(this.records.value, answer) as Records;
    // Only the first page is cached, because the list starts with one page when it is opened again.
    this.#last.keep(this.begun, { list: list.slice(0, perPage) as Records, totalCount: this.totalCount() });
    if (!isRenewed || list !== this.records.value) {
      // A new array makes the list scroll to the top, also if the records are the same.
      this.records.next([...list] as Records);
      this.#ticked.keepThoseIn([...this.#expanded.all, ...(list as StayRecord[])]);
    }
    this.arrived.next({ isRenewed });
  }

  /** Shows the cached answer until the new one arrives. */
  #showLast(): void {
    const last = this.#last.to(this.begun);
    if (!last || this.records.value.length) return;
    this.totalCount.set(last.totalCount);
    this.records.next(last.list);
  }

  #empty(): void {
    this.currentPage = 0;
    this.totalCount.set(0);
    this.#hasMore.set(false);
    this.#expanded.clear();
    this.records.next([]);
    this.#ticked.clear();
  }
}
