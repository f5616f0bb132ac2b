/*
 * Holds the selection of tasks for the whole app and posts bulk updates for it. The methods for
 * the four kinds of update read the selection when they are called and return a request, which
 * `updateBy` then runs in sequence. After the last reply it empties the selection, shows a notice
 * and tells the lists to reload.
 */
import { inject, Injectable } from '@angular/core';
import { concat, last, type Observable, Subject, tap } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { AppServerService } from '../../core/requests/app-server.service';
import { LoginService } from '../../core/session/login.service';
import { ownZone } from '../../shared/dates/day-texts';
import { Ticks } from '../../shared/lists/ticks';
import type { Task, TaskLabelEntry } from '../task.model';
import type { BulkContext, TaskBulkFieldValues } from './task-bulk.model';

/**
 * The selected tasks, which all lists share, and the requests that update them together. To support it in a list, see
 * `injectBulkUpdate`.
 */
@Injectable({ providedIn: 'root' })
export class TaskBulkService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);

  /**
   * Tasks are matched by id, so a newer version of a task replaces the ticked one.
   */
  readonly selectedTasksForBulkUpdate = new Ticks<Task>(({ maintenanceId }) => maintenanceId);
  readonly taskBulkUpdateComplete = new Subject<unknown>();

  constructor() {
    // The service outlives a session, so without this the next user would start with the previous
    // selection.
    this.#login.sessionEnded.subscribe(() => this.selectedTasksForBulkUpdate.clear());
  }

  /** Sends several requests one after the other, as a single update for the user. */
  updateBy(...requests: Observable<unknown>[]): Observable<unknown> {
    // If a request fails, the later ones are not sent and the selection stays, but earlier ones
    // have already been carried out. At least one request is needed, because `last()` raises an
    // error on an empty sequence.
    return concat(...requests).pipe(
      last(),
      tap((reply) => {
        // Cleared before the lists are told, so that they reload with nothing selected.
        this.selectedTasksForBulkUpdate.clear();
        void this.#notices.show('Tasks Updated', '', 10_000);
        this.taskBulkUpdateComplete.next(reply);
      }),
    );
  }

  taskStatusFieldBulkUpdate(bulkStatus: number, notify: boolean, archiveStatus: boolean): Observable<unknown> {
    return this.#send('status', { bulkStatus, sendBulkNotifications: Number(notify), archiveStatus });
  }

  taskStandardFieldBulkUpdate(standardFieldValues: TaskBulkFieldValues): Observable<unknown> {
    const standardTasksData = this.selectedTasksForBulkUpdate.rows();
    return this.#send('standard', { standardTasksData, standardFieldValues, ...ownZone() });
  }

  taskAdditionalFieldBulkUpdate(additionalFieldValues: TaskLabelEntry[]): Observable<unknown> {
    return this.#send('additional', {
      standardTasksData: this.selectedTasksForBulkUpdate.rows(),
      additionalFieldValues,
    });
  }

  taskArchiveFieldBulkUpdate(notify: boolean): Observable<unknown> {
    return this.#send('archive', { sendBulkNotifications: Number(notify) });
  }

  #send(context: BulkContext, fields: object): Observable<unknown> {
    // `fields` comes last because it has to override the defaults, which fill in whatever a kind
    // of update doesn't use.
    const request = {
      context,
      tasks: this.selectedTasksForBulkUpdate.rows().map(({ maintenanceId }) => maintenanceId),
      bulkStatus: 0,
      customerId: this.#login.user.customerId,
      standardTasksData: [],
      standardFieldValues: {},
      additionalFieldValues: {},
      ...fields,
    };
    return this.#appServer.post('/maintenance/taskBulkUpdate', request);
  }
}
