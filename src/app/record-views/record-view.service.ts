import { inject, Injectable, signal } from '@angular/core';
import { toObservable } from '@angular/core/rxjs-interop';
import { filter, firstValueFrom, map, merge, type Observable, Subject, timer } from 'rxjs';

import { AppServerService } from '../core/app-server.service';
import { LoadedList } from '../core/loaded-list';
import { LoginService } from '../core/login.service';
import { failureText } from '../core/notices/failure-text';
import { readStored, store } from '../core/preferences';
import { expectNumbers } from '../core/replies';
import type { EmployeeRecord } from '../core/users.service';
import { versionOf } from '../core/version.model';
import type { CustomerStatus, RecordView, RecordViewDraft, RecordViewLabels } from './record-view.model';

expectNumbers('onlycompanyrecords defaultstatus');

const storeKey = 'recordViews';
const noLabels: RecordViewLabels = { tags: [], tagGroups: [] };

/** The customer's list views of stays. Those that the signed-in user may use load by themselves. */
@Injectable({ providedIn: 'root' })
export class RecordViewService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);
  readonly #own = signal<RecordView[]>([]);
  #shown = '';

  readonly customerViews = new LoadedList(() => this.#get<RecordView[]>('/configuration/getRecordView/'));
  /** Whether the server has said, or failed to say, which views the user may use. */
  readonly answered = signal(false);
  /** Why they didn't come, as long as none are known. */
  readonly failure = signal('');
  /** The signed-in user's views are there, or have changed. */
  readonly getRecoredViews = new Subject<void>();
  /** The views of the last visit are there, if this device keeps any: the first list needn't wait for the server. */
  #remembered = Promise.resolve();
  readonly #hasAnswered = toObservable(this.answered);
  /** Its one row is `tags`. */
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

  /** The views that the user may use. Reading them in a template follows their changes. */
  get recordViews(): RecordView[] {
    return this.#own();
  }

  /** Not so a user who is limited to a company: the server refuses them whatever the whole house shares. */
  get seesWholeHouse(): boolean {
    return !this.#login.user.companyId || this.#own().some(({ onlycompanyrecords }) => !onlycompanyrecords);
  }

  /** The view with which the records area opens: the user's default, if the user may still use it, else the first. */
  get startView(): RecordView | undefined {
    const byDefault = this.#login.user.defaultcustomerrecordviewId;
    return this.#own().find(({ customerrecordviewId }) => customerrecordviewId === byDefault) ?? this.#own()[0];
  }

  /** The same, if it is known soon. */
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

  /** Keeps how many stays of the view at this place need attention. */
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

  /** What is known already is announced once. */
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
