import { inject, Injectable, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import {
  BehaviorSubject,
  catchError,
  concatMap,
  forkJoin,
  from,
  map,
  type Observable,
  of,
  startWith,
  Subject,
  type Subscription,
  switchMap,
  takeUntil,
  tap,
} from 'rxjs';

import { AppServerService } from '../core/app-server.service';
import { LastAnswers } from '../core/last-answers';
import { LoginService } from '../core/login.service';
import { failureText } from '../core/notices/failure-text';
import { NoticeService } from '../core/notices/notice.service';
import { injectPageSettled } from '../core/page-settled';
import { keepUnchanged } from '../core/unchanged';
import type { RecordView } from '../record-views/record-view.model';
import { RecordViewService } from '../record-views/record-view.service';
import {
  contactListRequest,
  type ListArguments,
  type RecordListRequest,
  stayListRequest,
  viewFields,
} from './filters/list-request';
import { contactFilter, contactQuickFilter, recordFilter, recordQuickFilter } from './filters/stored-filters';
import type { ContactRecord, StayRecord } from './record.model';

/** The answer to a request for a list of stays. */
export interface StayList {
  guestInfo: StayRecord[];
  currentPage: number;
  totalCount: number;
}

/** The stays of a record view, from which its alerts are counted. */
export interface ViewAlerts {
  guestInfo: StayRecord[];
  customerrecordviewId: number | null;
  /** The position of the view among the user's views. */
  index?: number;
}

/** The child stays of a master stay that are shown in the list. */
export interface ChildStays {
  loading: boolean;
  shown: boolean;
  stays: StayRecord[];
}

type Records = StayRecord[] | ContactRecord[];

interface ListCall {
  contacts: boolean;
  call: ListArguments;
  /** How many pages to load at once, when the user returns to a long list. */
  pages?: number;
}

/** The lists of stays and contacts. For the open record, see `OpenRecordService`. */
@Injectable({ providedIn: 'root' })
export class RecordsService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);
  readonly #settled = injectPageSettled();
  readonly #views = inject(RecordViewService);

  readonly #contacts = signal(false);
  readonly #activeViewId = signal<number | null>(null);
  readonly #loading = signal(false);
  readonly #failure = signal('');
  readonly #totalCount = signal(0);
  readonly #hasMore = signal(false);
  readonly #childStays = signal<ReadonlyMap<number, ChildStays>>(new Map());
  readonly #renewals = new Subject<void>();
  /** Whether the list is being reloaded in the background. */
  #renewing = false;
  #pipeline: Subscription | undefined;
  /** The newest request for a list. */
  #asked: ListCall | undefined;
  #prepared: { view: number; views: RecordView[] } | undefined;
  /** A cache of answers, by the first request of each list. */
  readonly #last = new LastAnswers<{ list: Records; totalCount: number }>();
  /** The first request of the list. Further pages repeat it, even if another tab has stored another filter since. */
  begun: RecordListRequest | undefined;

  /** Stays, or contacts while `contacts` is set. */
  readonly records = new BehaviorSubject<Records>([]);
  /** Empty until the first answer. */
  readonly alertCount = new BehaviorSubject<Partial<ViewAlerts>>({});
  readonly contactAlert = new BehaviorSubject<ContactRecord[]>([]);
  /** The requests for lists. A new one cancels the former ones. */
  readonly recordSubject = new Subject<ListCall>();
  readonly checkedList = new BehaviorSubject<StayRecord[]>([]);
  readonly #checkedIds = toSignal(
    this.checkedList.pipe(map((stays) => new Set(stays.map((stay) => stay.customerguestinstanceId)))),
    { requireSync: true },
  );
  currentPage = 0;
  /** The scroll position in pixels when the user left the list. The list starts there when they return. */
  leftAt = 0;
  startAt = 0;

  constructor() {
    this.#views.getRecoredViews.subscribe(() => this.#activateFirstView());
    this.#login.sessionStarted.subscribe(() => this.setUp());
    this.#login.sessionEnded.subscribe(() => this.#forget());
    if (this.#login.user.customerId) this.setUp();
  }

  // These are signals, so templates follow their changes.

  /** Whether the list shows contacts. Otherwise it shows stays. */
  get contacts(): boolean {
    return this.#contacts();
  }
  set contacts(contacts: boolean) {
    this.#contacts.set(contacts);
  }

  /** The record view of the present or last list of stays. */
  get activeRecordViewId(): number | null {
    return this.#activeViewId();
  }
  set activeRecordViewId(id: number | string | null | undefined) {
    this.#activeViewId.set(Number(id) || null);
  }

  /** Whether a list is being loaded. */
  get loading(): boolean {
    return this.#loading();
  }

  /** The error text if loading has failed. Otherwise empty. */
  get failure(): string {
    return this.#failure();
  }

  /** How many records the whole list has on the server. */
  get totalCount(): number {
    return this.#totalCount();
  }

  /** Whether the server has more stays. False after an error, until the user tries again. */
  get hasMore(): boolean {
    return this.#hasMore() && !this.#failure();
  }

  get checkedListArray(): StayRecord[] {
    return this.checkedList.value;
  }

  setUp(): void {
    this.callRecords();
    this.#activateFirstView();
  }

  /** Loads a list, or only counts alerts. See `ListArguments`. */
  getRecords(call: ListArguments = {}): void {
    if (call.alertCount) this.#countAlerts(call);
    else if (call.contactAlerts) this.#loadContactAlerts(call);
    else this.#ask({ contacts: this.contacts, call });
  }

  /** Loads the stays of a view before its page is opened. */
  prepare(customerrecordviewId: number): void {
    this.contacts = false;
    this.activeRecordViewId = customerrecordviewId;
    this.getRecords({ customerrecordviewId });
    this.#prepared = { view: customerrecordviewId, views: this.#views.recordViews };
  }

  /** Whether `prepare` has already loaded the stays for the page that is opened now. */
  takePrepared(customerrecordviewId: number | undefined): boolean {
    const { view, views } = this.#prepared ?? {};
    this.#prepared = undefined;
    return view === customerrecordviewId && views === this.#views.recordViews;
  }

  /** When the user returns to the last list, all its loaded pages are loaded again, and it keeps its scroll position. */
  comeBack(call: ListArguments): void {
    const list = { contacts: this.contacts, call };
    this.#ask(this.#isAsked(list) ? { ...list, pages: this.currentPage + 1 } : list);
  }

  /** Loads the next page of the list. */
  loadMore(): void {
    const { customerrecordviewId } = this.#asked!.call;
    this.getRecords({ customerrecordviewId, page: this.currentPage + 1 });
  }

  /** Reloads all loaded pages in the background. Selected and expanded rows and the scroll position are kept. */
  renew(): void {
    if (!this.#failure()) return this.#renewals.next();
    this.#renewing = true;
    this.retry();
  }

  /** Repeats the request that has failed. */
  retry(): void {
    if (this.#asked) this.#ask(this.#asked);
  }

  callRecords(): void {
    this.#pipeline?.unsubscribe();
    this.#pipeline = this.recordSubject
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
        this.#loading.set(false);
        show();
      });
  }

  /** The loaded child stays of a master stay. */
  childStays({ customerguestinstanceId }: StayRecord): ChildStays | undefined {
    return this.#childStays().get(customerguestinstanceId);
  }

  /** Loads and shows the child stays of a master stay, or hides them. */
  loadChildren(stay: StayRecord): void {
    const id = stay.customerguestinstanceId;
    const before = this.childStays(stay);
    if (stay.guestinstancetypeId !== 2 || before?.loading) return;
    const keep = (children: Partial<ChildStays>) =>
      this.#childStays.update((all) => new Map(all).set(id, { loading: false, shown: false, stays: [], ...children }));
    if (before?.shown) return keep({});
    keep({ loading: true });
    this.#answerTo<StayList>(this.#childrenRequest(id), '/guest/getGuests').subscribe({
      next: ({ guestInfo = [] }) => {
        keep({ shown: guestInfo.length > 0, stays: guestInfo });
        if (!guestInfo.length) void this.#notices.show('This list does not show these stays, because of their status');
      },
      error: (failure: unknown) => {
        keep({});
        this.#notices.failed(failure);
      },
    });
  }

  /** Whether a stay is selected. */
  isChecked({ customerguestinstanceId }: StayRecord): boolean {
    return this.#checkedIds().has(customerguestinstanceId);
  }

  updateCheckedList(checked: boolean, stay: StayRecord): void {
    const others = this.checkedListArray.filter(
      (other) => other.customerguestinstanceId !== stay.customerguestinstanceId,
    );
    this.checkedList.next(checked ? [...others, stay] : others);
  }

  resetCheckedList(): void {
    if (this.checkedListArray.length) this.checkedList.next([]);
  }

  #isAsked({ contacts, call }: ListCall): boolean {
    return this.#asked?.contacts === contacts && this.#asked.call.customerrecordviewId === call.customerrecordviewId;
  }

  #ask(asked: ListCall): void {
    // The rows of another list must disappear at once.
    if (!this.#isAsked(asked)) this.#empty();
    else if (!asked.call.page) {
      // Rows that the user selects from now on stay selected, although the old rows are still shown.
      this.resetCheckedList();
      this.#childStays.set(new Map());
    }
    this.#asked = asked;
    this.startAt = asked.pages ? this.leftAt : 0;
    this.#loading.set(true);
    this.#failure.set('');
    this.recordSubject.next(asked);
  }

  /** Loads the list and emits a function that shows the answer or the error. */
  #answered(asked: ListCall): Observable<() => void> {
    return this.#listed(asked.contacts, this.#listRequest(asked), asked.pages).pipe(
      catchError((failure: unknown) => of(() => this.#failure.set(failureText(failure)))),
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

  #listed(
    contacts: boolean,
    request: Promise<RecordListRequest>,
    pages = 1,
    isRenewed = false,
  ): Observable<() => void> {
    if (contacts) {
      return this.#answerTo<ContactRecord[]>(request).pipe(map((list) => () => this.#showContacts(list, isRenewed)));
    }
    if (pages === 1) {
      return this.#answerTo<StayList>(request).pipe(map((list) => () => this.#showStays(list, isRenewed)));
    }
    const requests = Array.from({ length: pages }, (_, page) =>
      this.#answerTo<StayList>(request.then((first) => ({ ...first, ...(page && { page }) }))),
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
    this.#totalCount.set(contacts.length);
    this.#showFirst(contacts, isRenewed);
    if (!this.begun?.contactName) this.contactAlert.next(contacts);
  }

  #showStays(
    { guestInfo = [], currentPage = 0, totalCount = 0 }: Partial<StayList>,
    isRenewed: boolean,
    perPage?: number,
  ): void {
    const list = currentPage ? [...(this.records.value as StayRecord[]), ...guestInfo] : guestInfo;
    this.currentPage = currentPage;
    this.#totalCount.set(totalCount);
    this.#hasMore.set(guestInfo.length > 0 && list.length < totalCount);
    // A further page keeps selected and expanded rows.
    if (currentPage) this.records.next(list);
    else this.#showFirst(list, isRenewed, perPage);
    // The alerts of all views are counted when the event connection opens, and again after an interruption.
    if (isRenewed || !this.#appServer.handshake) return;
    // The answer is only one page, but alerts are counted over the whole view, without search and sorting.
    const index = this.#views.recordViews.findIndex((view) => view.customerrecordviewId === this.activeRecordViewId);
    if (index >= 0 && !currentPage && !this.#asked?.call.orderBy) {
      const customerrecordviewId = this.activeRecordViewId;
      // The count can wait until the list is drawn.
      this.#settled
        .pipe(takeUntil(this.#login.sessionEnded))
        .subscribe(() => this.getRecords({ alertCount: true, customerrecordviewId, index }));
    }
  }

  /** Shows the first page. After a reload, selected and expanded rows are kept. */
  #showFirst(answer: Records, isRenewed: boolean, perPage?: number): void {
    const list = keepUnchanged<StayRecord | ContactRecord>(this.records.value, answer) as Records;
    // Only the first page is cached, because the list starts with one page when it is opened again.
    this.#last.keep(this.begun, { list: list.slice(0, perPage) as Records, totalCount: this.totalCount });
    if (isRenewed && list === this.records.value) return;
    // A new array makes the list scroll to the top, also if the records are the same.
    this.records.next([...list] as Records);
    this.#keepChecked();
  }

  /** Shows the cached answer until the new one arrives. */
  #showLast(): void {
    const last = this.#last.to(this.begun);
    if (!last || this.records.value.length) return;
    this.#totalCount.set(last.totalCount);
    this.records.next(last.list);
  }

  /** Keeps those selected rows that still exist. */
  #keepChecked(): void {
    if (!this.checkedListArray.length) return;
    const children = [...this.#childStays().values()].flatMap(({ stays }) => stays);
    const shown = new Map(
      [...children, ...(this.records.value as StayRecord[])].map((stay) => [stay.customerguestinstanceId, stay]),
    );
    this.checkedList.next(this.checkedListArray.flatMap((stay) => shown.get(stay.customerguestinstanceId) ?? []));
  }

  #countAlerts(call: ListArguments): void {
    const { customerrecordviewId = null, index } = call;
    this.#answerTo<StayList>(this.#stayRequest(call)).subscribe({
      next: ({ guestInfo = [] }) => this.alertCount.next({ guestInfo, customerrecordviewId, index }),
      error: report,
    });
  }

  #loadContactAlerts(call: ListArguments): void {
    this.#answerTo<ContactRecord[]>(this.#contactRequest(call), '/contacts/getContacts/').subscribe({
      next: (contacts) => this.contactAlert.next(contacts),
      error: report,
    });
  }

  async #listRequest(asked: ListCall): Promise<RecordListRequest> {
    const { contacts, call } = asked;
    if (call.page) return { ...this.begun!, page: call.page };
    const request = await (contacts ? this.#contactRequest(call) : this.#stayRequest(call));
    // A newer request has replaced this one.
    if (asked !== this.#asked) return request;
    this.begun = request;
    this.#showLast();
    return request;
  }

  // Alerts are counted without the present search text, because they concern the whole view.

  async #stayRequest(call: ListArguments): Promise<RecordListRequest> {
    const quickFilter = call.alertCount ? {} : recordQuickFilter();
    const [filter, quick] = await Promise.all([recordFilter(call.customerrecordviewId), quickFilter]);
    return stayListRequest(this.#login.user, this.#view(call.customerrecordviewId), { filter, quick }, call);
  }

  async #contactRequest(call: ListArguments): Promise<RecordListRequest> {
    const [filter, quick] = await Promise.all([contactFilter(), call.contactAlerts ? {} : contactQuickFilter()]);
    return contactListRequest(this.#login.user, { filter, quick }, call);
  }

  async #childrenRequest(masterId: number): Promise<Partial<RecordListRequest>> {
    const filter = await recordFilter(this.activeRecordViewId);
    const { customerId, userId } = this.#login.user;
    return {
      guestStatus: filter.guestStatus,
      ...viewFields(this.#view(this.activeRecordViewId), filter),
      customerId,
      userId,
      orderBy: filter.orderBy,
      orderType: 'ASC',
      masterguestinstanceId: [masterId],
    };
  }

  /** Sends a request to the address in its member `url`. */
  #answerTo<T>(request: Promise<Partial<RecordListRequest>>, path?: string): Observable<T> {
    return from(request).pipe(switchMap((body) => this.#appServer.query<T>(path ?? body.url!, body)));
  }

  #view(id: number | null | undefined): RecordView | undefined {
    return this.#views.recordViews.find((view) => view.customerrecordviewId === Number(id));
  }

  /** Chooses the first view, unless the user has already opened a list. */
  #activateFirstView(): void {
    if (!this.#asked) this.activeRecordViewId ??= this.#views.startView?.customerrecordviewId;
  }

  #empty(): void {
    this.currentPage = 0;
    this.#totalCount.set(0);
    this.#hasMore.set(false);
    this.#childStays.set(new Map());
    this.records.next([]);
    this.resetCheckedList();
  }

  #forget(): void {
    this.#pipeline?.unsubscribe();
    this.#asked = undefined;
    this.begun = undefined;
    this.#empty();
    this.#loading.set(false);
    this.#failure.set('');
    this.#activeViewId.set(null);
    this.alertCount.next({});
    this.contactAlert.next([]);
  }
}

/** Errors of automatic requests are only logged. */
const report = (failure: unknown) => console.error(failure);
