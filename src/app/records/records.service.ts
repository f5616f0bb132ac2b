import { inject, Injectable, signal } from '@angular/core';
import { takeUntil } from 'rxjs';

import { injectPageSettled } from '../core/current/page-settled';
import { AppServerService } from '../core/requests/app-server.service';
import { LoginService } from '../core/session/login.service';
import type { RecordView } from '../record-views/record-view.model';
import { RecordViewService } from '../record-views/record-view.service';
import type { ListArguments } from './filters/list-request';
import { AlertCounts } from './lists/alert-counts';
import { type ChildStays, ExpandedStays } from './lists/expanded-stays';
import { PagedRecords } from './lists/paged-records';
import { RecordRequests } from './lists/record-requests';
import { TickedStays } from './lists/ticked-stays';
import type { ContactRecord, StayRecord } from './record.model';

/** The lists of stays and contacts. For the open record, see `OpenRecordService`. */
@Injectable({ providedIn: 'root' })
export class RecordsService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);
  readonly #settled = injectPageSettled();
  readonly #views = inject(RecordViewService);

  readonly #requests = new RecordRequests();
  readonly #alerts = new AlertCounts(this.#requests);
  readonly #ticked = new TickedStays();
  readonly #expanded = new ExpandedStays(this.#requests);
  readonly #list = new PagedRecords(this.#requests, this.#ticked, this.#expanded);

  readonly #contacts = signal(false);
  readonly #activeViewId = signal<number | null>(null);
  #prepared: { view: number; views: RecordView[] } | undefined;

  /** Stays, or contacts while `contacts` is set. */
  readonly records = this.#list.records;
  readonly recordSubject = this.#list.calls;
  readonly alertCount = this.#alerts.stays;
  readonly contactAlert = this.#alerts.contacts;
  readonly checkedList = this.#ticked.stays;

  constructor() {
    this.#views.getRecoredViews.subscribe(() => this.#activateFirstView());
    this.#login.sessionStarted.subscribe(() => this.setUp());
    this.#login.sessionEnded.subscribe(() => this.#forget());
    this.#list.arrived.subscribe(({ isRenewed }) => this.#followAlerts(isRenewed));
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
    return this.#list.loading();
  }

  /** The error text if loading has failed. Otherwise empty. */
  get failure(): string {
    return this.#list.failure();
  }

  /** How many records the whole list has on the server. */
  get totalCount(): number {
    return this.#list.totalCount();
  }

  /** Whether the server has more stays. False after an error, until the user tries again. */
  get hasMore(): boolean {
    return this.#list.hasMore;
  }

  get currentPage(): number {
    return this.#list.currentPage;
  }

  /** The first request of the list. */
  get begun() {
    return this.#list.begun;
  }

  /** The scroll position in pixels when the user left the list. */
  set leftAt(position: number) {
    this.#list.leftAt = position;
  }

  /** The scroll position at which the list starts. */
  get startAt(): number {
    return this.#list.startAt;
  }

  get checkedListArray(): StayRecord[] {
    return this.checkedList.value;
  }

  setUp(): void {
    this.callRecords();
    this.#activateFirstView();
  }

  callRecords(): void {
    this.#list.start();
  }

  /** Loads a list, or only counts alerts. See `ListArguments`. */
  getRecords(call: ListArguments = {}): void {
    if (call.alertCount) this.#alerts.loadStays(call);
    else if (call.contactAlerts) this.#alerts.loadContacts(call);
    else this.#list.ask({ contacts: this.contacts, call });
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
    this.#list.comeBack({ contacts: this.contacts, call });
  }

  /** Loads the next page of the list. */
  loadMore(): void {
    const { customerrecordviewId } = this.#list.asked!.call;
    this.getRecords({ customerrecordviewId, page: this.currentPage + 1 });
  }

  /** Reloads all loaded pages in the background. Selected and expanded rows and the scroll position are kept. */
  renew(): void {
    this.#list.renew();
  }

  /** Repeats the request that has failed. */
  retry(): void {
    this.#list.retry();
  }

  childStays(master: StayRecord): ChildStays | undefined {
    return this.#expanded.of(master);
  }

  /** Loads and shows the child stays of a master stay, or hides them. */
  loadChildren(master: StayRecord): void {
    this.#expanded.toggle(master, this.activeRecordViewId);
  }

  /** Whether a stay is selected. */
  isChecked(stay: StayRecord): boolean {
    return this.#ticked.has(stay);
  }

  updateCheckedList(checked: boolean, stay: StayRecord): void {
    this.#ticked.set(checked, stay);
  }

  resetCheckedList(): void {
    this.#ticked.clear();
  }

  /** Counts the alerts again when the list has been loaded. */
  #followAlerts(isRenewed: boolean): void {
    const { contacts, call } = this.#list.asked!;
    if (contacts) {
      if (!this.begun?.contactName) this.contactAlert.next(this.records.value as ContactRecord[]);
      return;
    }
    // The alerts of all views are counted when the event connection opens, and again after an interruption.
    if (isRenewed || !this.#appServer.handshake || call.orderBy) return;
    // The answer is only one page, but alerts are counted over the whole view, without search and sorting.
    const customerrecordviewId = this.activeRecordViewId;
    const index = this.#views.recordViews.findIndex((view) => view.customerrecordviewId === customerrecordviewId);
    if (index < 0) return;
    // The count can wait until the list is drawn.
    this.#settled
      .pipe(takeUntil(this.#login.sessionEnded))
      .subscribe(() => this.getRecords({ alertCount: true, customerrecordviewId, index }));
  }

  /** Chooses the first view, unless the user has already opened a list. */
  #activateFirstView(): void {
    if (!this.#list.asked) this.activeRecordViewId ??= this.#views.startView?.customerrecordviewId;
  }

  #forget(): void {
    this.#list.stop();
    this.#activeViewId.set(null);
    this.#alerts.clear();
  }
}
