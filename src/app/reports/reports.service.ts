/*
 * Sends the requests about reports, evens out the replies and tells the pages what has changed.
 * `#get`, `#ask` and `#post` add the customer of the current user, while methods that call
 * `#appServer` directly send just what they list. New reports go through `#place`, which publishes
 * the card model, sets `isReportCreated` and then emits `reportAdded`, so that the page reloads.
 * The page in turn sets `selectedreportgroupId`, which names the group to reload after a removal
 * or deletion. The end of a session resets this shared state.
 */
import { computed, inject, Injectable } from '@angular/core';
import { BehaviorSubject, map, type Observable, Subject, tap } from 'rxjs';

import { NoticeService } from '../core/notices/notice.service';
import { AnswerCache } from '../core/requests/answer-cache';
import { AppServerService } from '../core/requests/app-server.service';
import { LoadedList } from '../core/requests/loaded-list';
import { sendNow } from '../core/requests/send-now';
import { LoginService } from '../core/session/login.service';
import type { EmployeeRecord } from '../core/users.service';
import { newDefinition, parsedDefinition, type PivotReportDefinition, withoutCredential } from './pivot.model';
import { cardModel, type ReportCardModel } from './report-card.model';
import {
  type ChosenEntry,
  type ClickThroughParam,
  generalGroup,
  offeredTo,
  type PivotReportRequest,
  type PivotReportSettings,
  type ReportCatalogueEntry,
  type ReportDataObject,
  ReportFramework,
  type ReportGroup,
  type ReportParameter,
  storedGroupId,
  type UserReport,
} from './report.model';

type Placed = Pick<UserReport, 'reportId' | 'lnkreportuserId' | 'reportgroupId' | 'reportframeworkId'>;

/** The server sends an empty record instead of an empty list. */
const asList = <T>(reply: T[]): T[] => (Array.isArray(reply) ? reply : []);

/** Loads and saves reports, and holds the state that the pages about reports share. */
@Injectable({ providedIn: 'root' })
export class ReportsService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);

  /**
   * The departments are read when the reply arrives. `asList` has to come first, because
   * `offeredTo` calls array methods that an empty record doesn't have.
   */
  readonly customerReports = new LoadedList(() =>
    this.#get<ReportCatalogueEntry[]>('/getreportsforcustomer/').pipe(
      map((entries) => offeredTo(this.#login.user.departmentIds, asList(entries))),
    ),
  );
  /** The groups that the user has created. */
  readonly ownGroups = new LoadedList(() => this.#get<ReportGroup[]>('/reports/getreportgroups/').pipe(map(asList)));
  /**
   * The general group stays first, so there is a tab to open while the other groups are loading or
   * if there are none.
   */
  readonly reportGroups = computed(() => [generalGroup, ...this.ownGroups.rows()]);
  /** A cache of the reports in each group, by the group's id. */
  readonly placed = new AnswerCache<UserReport[]>();

  /** The group of the open tab. */
  selectedreportgroupId: number | undefined;
  /** Whether a report was created that the page doesn't show yet. */
  isReportCreated = false;
  /** Emits the group to which a report was added, or from which one was removed. */
  readonly reportAdded = new BehaviorSubject<{ reportgroupId?: number | null }>({});
  /**
   * Has no memory, unlike `reportAdded`: a subscriber gets only the models processed after it
   * subscribed.
   */
  readonly reportProcessed = new Subject<ReportCardModel>();
  /** Emits the `lnkreportuserId` of a report whose parameters have changed. */
  readonly reportSaved = new Subject<number | undefined>();

  constructor() {
    // This service outlives the session. Without the empty emission, `reportAdded` would repeat
    // the previous user's group to the next page that subscribes.
    this.#login.sessionEnded.subscribe(() => {
      this.selectedreportgroupId = undefined;
      this.isReportCreated = false;
      this.reportAdded.next({});
    });
  }

  getCustomerReports(): void {
    this.customerReports.load();
  }

  getReportGroups(): void {
    this.ownGroups.load();
  }

  addReportGroup(group: Pick<ReportGroup, 'reportgroupname'>): Observable<unknown> {
    return this.#post('/reports/addReportGroup', group);
  }

  getReportGroupListForUser(reportgroupId: number): Observable<UserReport[]> {
    return this.#ask<UserReport[]>('/reports/getReportGroupListForUser/', { reportgroupId }).pipe(map(asList));
  }

  /**
   * The converted record is both the request body and the announcement, so the general group is
   * announced as null. The page reads that as 0.
   */
  addReport(entry: ChosenEntry): void {
    const record = { ...entry, reportgroupId: storedGroupId(entry.reportgroupId) };
    this.#place('/reports/saveUserReport', record, record);
  }

  /** Creates a pivot report from an entry of the catalogue, as an empty one, or as a copy. */
  createFlexmonsterReport(request: ChosenEntry | PivotReportRequest): void {
    // The two kinds of request share few fields. The partial type lets the code read a field of
    // either kind and get undefined where it is missing.
    const given: Partial<ChosenEntry & PivotReportRequest> = request;
    const { flexmonsterURL, customerId } = this.#login.user;
    const {
      reportId,
      reportname,
      copyReportId,
      sharedusers,
      sharestatusId,
      grid,
      ownReport,
      isNotify,
      notificationmessage,
    } = given;
    // A request with its own definition keeps it. Otherwise an empty one is made for the
    // customer's index: the name `tasks` and customer 7 give `tasks_7`.
    const definition = given.reportJSON
      ? parsedDefinition(given.reportJSON)
      : newDefinition(flexmonsterURL, `${given.indexname}_${customerId}`, given.reportType);
    // Stops before anything is sent, so an unreadable definition leaves no half-made report
    // behind.
    if (!definition) return void this.#notices.failed("The definition of this report can't be read");
    // A catalogue entry has a `reportId` and already contains the names of its levels. A request
    // from the dialog contains objects instead, which are reduced to their names, with null for an
    // unused level.
    const levels = reportId
      ? [given.dataobjectId1, given.dataobjectId2, given.dataobjectId3]
      : [given.dataobject, given.subdataobject, given.subsubdataobject].map((level) => level?.dataobjectname ?? null);
    // The original request is announced, not the body, so the group keeps its id from the list. In
    // the body, an empty description falls back to the report's name, but an empty title stays
    // empty, because `??` replaces only null and undefined.
    this.#place(copyReportId ? '/reports/copyFlexmonsterReport' : '/reports/saveUserReport', request, {
      reportgroupId: storedGroupId(request.reportgroupId),
      title: given.title ?? reportname,
      description: given.description || reportname,
      reportframeworkId: ReportFramework.pivot,
      reportJSON: withoutCredential(definition),
      dataobjectId1: levels[0],
      dataobjectId2: levels[1],
      dataobjectId3: levels[2],
      reporttemplateId: reportId,
      customerwithuser: this.#pairs(sharedusers),
      sharedusers,
      sharestatusId,
      grid,
      ownReport,
      reportId,
      isNotify,
      notificationmessage,
      copyReportId,
    });
  }

  saveReport(
    record: Pick<UserReport, 'lnkreportuserId' | 'grid' | 'parameters' | 'title' | 'reportgroupId'>,
  ): Observable<unknown> {
    // A record without a group is sent with null, the same value as for the general group. Callers
    // that want to keep another group must therefore include it.
    return this.#send(
      '/reports/saveUserReport',
      { ...record, reportgroupId: storedGroupId(record.reportgroupId) },
      () => {
        // Only new parameters change the computed result, so saving just a title or a position
        // emits nothing.
        if (record.parameters) this.reportSaved.next(record.lnkreportuserId);
      },
      record.lnkreportuserId,
    );
  }

  /**
   * Besides returning the model, this emits it on `reportProcessed`. `refreshFlexmonsterReport`
   * returns the plain reply and emits nothing.
   */
  refreshReport(placed: Placed): Observable<ReportCardModel> {
    return this.refreshFlexmonsterReport(placed).pipe(map((reply) => this.processReportData(reply)));
  }

  refreshFlexmonsterReport({
    reportId,
    lnkreportuserId,
    reportgroupId,
    reportframeworkId,
  }: Placed): Observable<UserReport> {
    // Callers may pass a whole report, but only these four ids are sent, along with the customer.
    return this.#ask('/reports/getReportForUser', { reportId, lnkreportuserId, reportgroupId, reportframeworkId });
  }

  removeReport(lnkreportuserId: number | undefined): void {
    this.#appServer.update('/reports/removeUserReport/', { lnkreportuserId }, undefined).subscribe({
      // Announces the open tab's group, not that of the removed report, which this method doesn't
      // know.
      next: () => this.#openTabChanged(),
      error: (failure: unknown) => this.#notices.failed(failure),
    });
  }

  saveReportOrder(
    reportOrderList: { lnkreportuserId: number | undefined; order: number }[],
    version: number | undefined,
  ): Observable<unknown> {
    return this.#appServer.updateBeside('/reports/saveReportOrder/', { reportOrderList }, version);
  }

  processReportData(reply: UserReport): ReportCardModel {
    const model = cardModel(reply);
    // Subscribers get the model before the caller does, because a subject emits synchronously.
    this.reportProcessed.next(model);
    return model;
  }

  /**
   * Loads a parameter whose choices depend on other parameters. The reply is empty if the parameter isn't needed with the
   * present choices.
   */
  dependentParameter(request: {
    reportparameterId: number;
    selectedparameters: ReportParameter[];
  }): Observable<ReportParameter | undefined> {
    // A parameter that isn't needed arrives as a record without an id, and becomes undefined here.
    return this.#appServer
      .blocking(this.#ask<ReportParameter | { reportparameterId?: undefined }>('/reports/dependentParameter', request))
      .pipe(map((child) => (child.reportparameterId ? child : undefined)));
  }

  clickThroughReport(click: {
    reportId: number;
    columnName?: string;
    params: ClickThroughParam[];
  }): Observable<Partial<UserReport> & { redirectTo?: string }> {
    return this.#ask('/reports/clickThroughReport/', click);
  }

  saveSettingsFlexmonsterReport(settings: PivotReportSettings): Observable<unknown> {
    // Without `sharedusers`, `customerwithuser` is an empty list while `sharedusers` itself stays
    // undefined.
    return this.#post('/reports/saveSettingsFlexmonsterReport', {
      ...settings,
      reportgroupId: storedGroupId(settings.reportgroupId),
      customerwithuser: this.#pairs(settings.sharedusers),
    });
  }

  saveFlexReportJson({
    reportId,
    reportJSON,
  }: {
    reportId: number;
    reportJSON: PivotReportDefinition;
  }): Observable<unknown> {
    // This call bypasses `#post`, so the customer is added by hand. The definition passes through
    // `withoutCredential` here too, as it does when a report is created.
    return this.#appServer.updateBeside(
      '/reports/saveFlexReportJson/',
      {
        reportId,
        reportJSON: withoutCredential(reportJSON),
        customerId: this.#login.user.customerId,
      },
      undefined,
    );
  }

  /** Deletes a report and all its cards. */
  deleteReport(entry: ReportCatalogueEntry): Observable<unknown> {
    // The customer is that of the entry. `#post` would replace it with the customer of the current
    // user.
    const { reportId, reportframeworkId, customerId, reporttemplateId, sharestatusId, ownReport } = entry;
    return this.#appServer
      .update(
        '/reports/deleteReport',
        {
          reportId,
          reportframeworkId,
          customerId,
          reporttemplateId,
          sharestatusId,
          ownReport,
        },
        undefined,
      )
      .pipe(tap(() => this.#openTabChanged()));
  }

  getShareUsersListByCustomer(): Observable<{ employeeDetails?: EmployeeRecord[] }> {
    return this.#get('/employee/getList/');
  }

  getShareUsersListByReportId(reportId: number): Observable<{ userId: number }[]> {
    return this.#appServer
      .query<{ userId: number }[]>('/reports/getShareUsersListByReportId/', { reportId })
      .pipe(map(asList));
  }

  getDataSources(): Observable<ReportDataObject[]> {
    return this.#ask<ReportDataObject[]>('/reports/getdatsources', {}).pipe(map(asList));
  }

  #place(path: string, request: { reportgroupId: number | null }, body: object): void {
    // The flag must be set before `reportAdded` emits, because the emission makes an open page
    // reload, and the page checks the flag when the list arrives. If no page is open, the flag
    // waits for the next list that isn't empty.
    this.#send(path, body, (reply: UserReport) => {
      this.processReportData({ ...reply, pinned: true });
      this.isReportCreated = true;
      this.reportAdded.next(request);
    });
  }

  #openTabChanged(): void {
    // With no tab chosen yet, the group is undefined, which the page treats as the general group.
    this.reportAdded.next({ reportgroupId: this.selectedreportgroupId });
  }

  #pairs(userIds: number[] = []) {
    // For customer 7, the users 4 and 9 become two records, each with `pcustomerId` 7. An
    // undefined list gives an empty one, but null would throw.
    return userIds.map((puserId) => ({ pcustomerId: this.#login.user.customerId, puserId }));
  }

  #send<T>(path: string, body: object, answered: (reply: T) => void, id?: number): Observable<T> {
    // `answered` runs within the stream, so its effects come before a caller's own handler.
    // `#place` ignores the returned observable and relies on `sendNow` to start the request.
    return sendNow(this.#post<T>(path, body, id).pipe(tap(answered)), (failure) => this.#notices.failed(failure));
  }

  #get<T>(path: string): Observable<T> {
    return this.#appServer.getURL<T>(`${path}?customerId=${this.#login.user.customerId}`);
  }

  #ask<T>(path: string, body: object): Observable<T> {
    // The customer comes after the spread, so it wins over a `customerId` in the body. `#post`
    // does the same, which matters for catalogue entries, as these can have their own.
    return this.#appServer.query<T>(path, { ...body, customerId: this.#login.user.customerId });
  }

  #post<T>(path: string, body: object, id?: number): Observable<T> {
    return this.#appServer.save<T>(path, { ...body, customerId: this.#login.user.customerId }, id, undefined);
  }
}
