/*
 * Builds the requests for expenses, expense templates and their schedules, and hands them to the
 * app server. Most methods go through one of four private helpers, which put the operation's name
 * into the path and add the customer id of the logged-in user to the body. Changes to stored
 * records also pass on a version read from the caller's argument. The metadata behind the select
 * fields is shared state: it is held as a list with a single row, and republished through a
 * subject.
 */
import { inject, Injectable } from '@angular/core';
import { BehaviorSubject, forkJoin, map, type Observable } from 'rxjs';

import { AnswerCache } from '../core/requests/answer-cache';
import { AppServerService } from '../core/requests/app-server.service';
import { type ListSource, LoadedList, withRows } from '../core/requests/loaded-list';
import { versionOf } from '../core/requests/version.model';
import { LoginService } from '../core/session/login.service';
import type {
  ExpenseFilter,
  ExpenseJournal,
  ExpenseRecordIds,
  ExpenseScheduleLink,
  ExpenseTarget,
  ExpenseTemplate,
  JournalMeta,
  ScheduledExpense,
} from './expense.model';

/**
 * Asks either for one expense by its id, or for the expenses of a target record. The reply is a
 * list in both cases, so a caller that wants one expense takes the first entry.
 */
export type ExpenseQuery = { journalId: number } | (ExpenseTarget & { filter?: ExpenseFilter; all: boolean });

type Reviewed = Pick<ExpenseJournal, 'journalId' | 'expensetypeId'>;
/**
 * Copies just the two ids. Callers may pass whole expenses, and without this step all their fields
 * would be sent.
 */
const reviewed = ({ journalId, expensetypeId }: Reviewed): Reviewed => ({ journalId, expensetypeId });

/** Requests for expenses, their templates and schedules. The service caches only lists. */
@Injectable({ providedIn: 'root' })
export class ExpenseService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);
  /**
   * The reply is a single object, but `LoadedList` works with rows, so it is wrapped as a list
   * with one entry. Readers therefore look at row 0.
   */
  readonly #meta = new LoadedList(() => this.#ask<JournalMeta>('getJournalMeta', {}).pipe(map((reply) => [reply])));

  /** The last reply for each filter. It is shown while the new one is being loaded. */
  readonly listed = new AnswerCache<ExpenseJournal[]>();

  /**
   * Starts with an empty object, so a subscriber gets a value at once and must expect that a list
   * is still missing.
   */
  readonly metadata = new BehaviorSubject<Partial<JournalMeta>>({});

  constructor() {
    this.#meta.stream.subscribe(([lists]) => this.metadata.next(lists ?? {}));
  }

  getJournalMeta(): void {
    this.#meta.load();
  }

  /** One list of the metadata, for a select field. The metadata is loaded once per session, when it is first needed. */
  choices<Name extends keyof JournalMeta>(name: Name): ListSource<JournalMeta[Name][number]> {
    // Forms call `choices` while they are being created, so this call is what starts the loading.
    this.#meta.loadOnce();
    // The list is looked up by a function because the metadata may arrive after this call. Until
    // then the field gets an empty list.
    return withRows<JournalMeta[Name][number]>(this.#meta, () => this.#meta.rows()[0]?.[name] ?? []);
  }

  getExpenses(query: ExpenseQuery): Observable<ExpenseJournal[]> {
    return this.#ask('getExpenses', query);
  }

  /** Requests the newest version of these expenses. Deleted expenses are left out. */
  getNewest(journals: readonly Pick<ExpenseJournal, 'journalId'>[]): Observable<ExpenseJournal[]> {
    // Sends one request per expense and emits once, when all have been answered. If one fails, the
    // whole result fails. An empty `journals` completes without emitting anything.
    return forkJoin(journals.map(({ journalId }) => this.getExpenses({ journalId: journalId! }))).pipe(
      map((found) => found.flat()),
    );
  }

  createExpenses(journal: ExpenseJournal): Observable<{ journalId?: number } | null> {
    return this.#send('createExpenses', journal);
  }

  updateExpenses(journal: ExpenseJournal): Observable<unknown> {
    return this.#update('updateExpenses', journal, versionOf(journal));
  }

  reviewExpense(journal: Reviewed): Observable<unknown> {
    // The version is read from the argument itself, not from the copy that is reduced to two ids.
    return this.#update('reviewExpense', reviewed(journal), versionOf(journal));
  }

  bulkUpdateExpenses(request: { expenseList: ExpenseJournal[] }): Observable<unknown> {
    return this.#update('bulkUpdateExpenses', request, versionOf(request.expenseList));
  }

  bulkReviewExpenses({ journals }: { journals: Reviewed[] }): Observable<unknown> {
    return this.#update('bulkReviewExpenses', { journals: journals.map(reviewed) }, versionOf(journals));
  }

  deleteExpenses(journal: Pick<ExpenseJournal, 'journalId'>): Observable<unknown> {
    return this.#update('deleteExpenses', { journalId: journal.journalId }, versionOf(journal));
  }

  /** Requests one template, or all templates if no id is given. */
  getExpenseTemplates(id?: number): Observable<ExpenseTemplate[]> {
    // Both undefined and 0 become null here, which requests all templates.
    return this.#ask('getExpenseTemplates', { expensetemplateId: id || null });
  }

  saveExpenseTemplate(template: Partial<ExpenseTemplate>): Observable<{ expensetemplateId?: number }> {
    return this.#save('saveExpenseTemplate', template, template.expensetemplateId);
  }

  linkExpenseTemplateSchedule(link: ExpenseScheduleLink): Observable<unknown> {
    // A link has no id of its own to pass. The presence of the key `unlink` is passed instead, so
    // even `{ unlink: undefined }` counts as true.
    return this.#save('linkExpenseTemplateSchedule', link, 'unlink' in link);
  }

  getScheduledExpenses(ids: ExpenseRecordIds): Observable<ScheduledExpense[]> {
    return this.#ask('getScheduledExpenses', ids);
  }

  /** @public Not used by any page. */
  expenseFromScheduledTemplate(lnkexpensetemplatescheduleId: number): Observable<unknown> {
    return this.#appServer.post('/accountPayable/expenseFromScheduledTemplate', { lnkexpensetemplatescheduleId });
  }

  /**
   * Creates the next expense of a schedule. The local server compares the day with the one the user saw, to avoid a wrong
   * period.
   */
  createExpenseFromScheduledTemplate(linkId: number, nextexpensedate?: string | null): Observable<unknown> {
    const request = { lnkexpensetemplatescheduleIds: [linkId], forcecreation: true, nextexpensedate };
    return this.#appServer.post('/expensescheduler/getRecordsForExpenseSchedules', this.#ofCustomer(request));
  }

  #ask<T>(operation: string, request: object): Observable<T> {
    return this.#appServer.query(`/accountPayable/${operation}`, this.#ofCustomer(request));
  }

  #send<T>(operation: string, request: object): Observable<T> {
    return this.#appServer.post(`/accountPayable/${operation}`, this.#ofCustomer(request));
  }

  /**
   * Reads the version from the request itself, so callers must pass the record and not a reduced
   * copy. `#update` takes the version separately, because some of its callers send only ids.
   */
  #save<T>(operation: string, request: object, id: unknown): Observable<T> {
    return this.#appServer.save(`/accountPayable/${operation}`, this.#ofCustomer(request), id, versionOf(request));
  }

  #update(operation: string, request: object, version: number | undefined): Observable<unknown> {
    return this.#appServer.update(`/accountPayable/${operation}`, this.#ofCustomer(request), version);
  }

  #ofCustomer(request: object): object {
    // The customer id comes last, so it replaces one that the request may already contain. The
    // user is read at each call, and the caller's object stays unchanged.
    return { ...request, customerId: this.#login.user.customerId };
  }
}
