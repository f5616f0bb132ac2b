import { inject, Injectable, signal } from '@angular/core';
import { toObservable } from '@angular/core/rxjs-interop';
import { filter, firstValueFrom, map, merge, type Observable, Subject, timer } from 'rxjs';

import { failureText } from '../core/notices/failure-text';
import { AppServerService } from '../core/requests/app-server.service';
import { LoadedList } from '../core/requests/loaded-list';
import { versionOf } from '../core/requests/version.model';
import { LoginService } from '../core/session/login.service';
import { readStored, store } from '../core/stored-input/preferences';
import type { EmployeeRecord } from '../core/users.service';
import type { CustomerStatus, RecordView, RecordViewDraft, RecordViewLabels } from './record-view.model';

const storeKey = 'recordViews';
const noLabels: RecordViewLabels = { tags: [], tagGroups: [] };

/** The record views (lists of stays with their own filter). The user's own views are loaded automatically. */
@Injectable({ providedIn: 'root' })
export class RecordViewService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);
  readonly #own = signal<RecordView[]>([]);
  #shown = '';

  readonly customerViews = new LoadedList(() => this.#get<RecordView[]>('/configuration/getRecordView/'));
  /** Whether loading the user's views has ended, with or without success. */
  readonly answered = signal(false);
  /** The error text if no views could be loaded. */
  readonly failure = signal('');
  /** Emits when the user's views have been loaded or changed. */
  readonly getRecoredViews = new Subject<void>();
  /** Resolves when the views of the last visit are read from the device. So the first list needn't wait for the server. */
  #remembered = Promise.resolve();
  readonly #hasAnswered = toObservable(this.answered);
  /** All labels and label groups, in the field `tags` of a single row. */
  readonly labelList = new LoadedList(() =>
    this.#get<RecordViewLabels>('/tag/getAllTagsandTagGroups/').pipe(map((all) => [all])),
  );
  readonly userList = new LoadedList(() =>
    this.#get<{ employeeDetails: EmployeeRecord[] }>('/employee/getList/').pipe(map((list) => list.employeeDetails)),
  );
  readonly customerStatuses = new LoadedList(() => this.#get<CustomerStatus[]>('/guest/getCustomerStatuses/'));

  constructor() {
    this.#login.sessionStarted.subscribe(() => this.#load());
    this.#login.sessionEnded.subscribe(() => {
      this.#own.set([]);
      this.answered.set(false);
      this.failure.set('');
    });
    if (this.#login.user.userId) this.#load();
  }

  /** The user's views. It is a signal, so templates follow its changes. */
  get recordViews(): RecordView[] {
    return this.#own();
  }

  /** Whether the user sees the whole property. It is false for users who are limited to a company. */
  get seesWholeHouse(): boolean {
    return !this.#login.user.companyId || this.#own().some(({ onlycompanyrecords }) => !onlycompanyrecords);
  }

  /** The view that the records area opens first: the user's default view, or else the first one. */
  get startView(): RecordView | undefined {
    const byDefault = this.#login.user.defaultcustomerrecordviewId;
    return this.#own().find(({ customerrecordviewId }) => customerrecordviewId === byDefault) ?? this.#own()[0];
  }

  /** The start view, as soon as the views are known. It waits only a short time, and may be undefined. */
  async firstView(): Promise<RecordView | undefined> {
    await this.#remembered;
    if (!this.recordViews.length) await firstValueFrom(merge(this.#hasAnswered.pipe(filter(Boolean)), timer(1000)));
    return this.startView;
  }

  get tags(): RecordViewLabels {
    return this.labelList.rows()[0] ?? noLabels;
  }

  _getRecordViews(): void {
    this.customerViews.load();
  }

  _getRecordViewByUserId(): void {
    this.#get<RecordView[]>('/configuration/getRecordViewByUserId/').subscribe({
      next: (views) => {
        this.answered.set(true);
        this.failure.set('');
        this.#show(views);
      },
      error: (failure: unknown) => {
        this.answered.set(true);
        if (!this.#own().length) this.failure.set(failureText(failure));
      },
    });
  }

  /** Stores the number of stays with alerts for the view at this position. */
  setAlertCount(index: number, alertCount: number): void {
    this.#own.update((views) => views.map((view, place) => (place === index ? { ...view, alertCount } : view)));
  }

  _getCustomerStatuses(): void {
    this.customerStatuses.load();
  }

  _getCustomerStatusesByRecordView(customerrecordviewId: number): Observable<CustomerStatus[]> {
    return this.#get('/guest/getCustomerStatusesByRecordView/', `&customerrecordviewId=${customerrecordviewId}`);
  }

  _getTagGroupsandTagsByCustomerId(): void {
    this.labelList.load();
  }

  _getUsersList(): void {
    this.userList.load();
  }

  _saveRecordViews(view: RecordViewDraft): Observable<unknown> {
    return this.#appServer.post('/configuration/saveRecordView/', this.#ofCustomer(view));
  }

  _updateRecordViews(view: RecordViewDraft): Observable<unknown> {
    return this.#appServer.update('/configuration/updateRecordView/', this.#ofCustomer(view), versionOf(view));
  }

  _updateRecordViewsOrder(records: RecordView[]): Observable<{ status: number; message: string }> {
    return this.#appServer.updateBeside(
      '/configuration/updateRecordViewOrder/',
      this.#ofCustomer({ records }),
      versionOf(records),
    );
  }

  #load(): void {
    const { userId } = this.#login.user;
    this.#remembered = readStored<{ userId: number; views: RecordView[] }>(storeKey).then((kept) => {
      if (kept?.userId === userId && userId === this.#login.user.userId && !this.#own().length) this.#show(kept.views);
    });
    this._getRecordViewByUserId();
  }

  /** Shows the views and announces them, unless they haven't changed. */
  #show(views: RecordView[]): void {
    const text = JSON.stringify(views);
    if (text === this.#shown && this.#own().length) return;
    this.#shown = text;
    void store(storeKey, { userId: this.#login.user.userId, views });
    const hadSome = this.#own().length > 0;
    const counted = new Map(this.#own().map((view) => [view.customerrecordviewId, view.alertCount]));
    this.#own.set(views.map((view) => ({ ...view, alertCount: counted.get(view.customerrecordviewId) })));
    if (views.length || hadSome) this.getRecoredViews.next();
  }

  #get<T>(path: string, more = ''): Observable<T> {
    return this.#appServer.getURL<T>(`${path}?customerId=${this.#login.user.customerId}${more}`);
  }

  #ofCustomer(body: object): object {
    return { ...body, customerId: this.#login.user.customerId };
  }
}
