/*
 * Turns what a user does with a task into requests to the server, and each successful reply into a
 * partial task on `TaskService.changes`. The partial is worked out here from the task the caller
 * passed, and the fields of a full task in the reply then replace it. Starting and acknowledging
 * fetch the newest version first. Pausing and completing first ask about unsent checklist answers,
 * then send the period together with its draft comment. The drafts are shared state: cards write
 * them through `note`, and a draft is dropped once the request that ends its period has succeeded.
 */
import { inject, Injectable, Injector } from '@angular/core';
import { Router } from '@angular/router';
import { catchError, of, filter, firstValueFrom, map, type Observable, tap } from 'rxjs';

import { ConfigService } from '../core/config.service';
import { NoticeService } from '../core/notices/notice.service';
import { AppServerService } from '../core/requests/app-server.service';
import { injectOnNewest } from '../core/requests/newest';
import { LoginService } from '../core/session/login.service';
import { StoredDrafts } from '../core/session/stored-drafts';
import { injectDialogs, lazyDialog } from '../shared/dialogs/dialogs';
import { unsentInWords } from './checklist/unsent-answers';
import { OpenTaskService } from './open-task.service';
import { TaskNews } from './task-news.service';
import {
  isRunning,
  runningEntry,
  statusNames,
  type Task,
  type TaskAcknowledgement,
  taskAddresses,
  type TaskMemberRef,
  TaskStatus,
  type TaskWorklogEntry,
  userIdsOf,
} from './task.model';
import { TaskService } from './task.service';

const requestCommentDialog = lazyDialog(() => import('../journey-item/request-comment.dialog'));
const guestJourneyPopup = lazyDialog(() => import('../guest-journey-popup/guest-journey-popup.dialog'));

/** The local server also returns the present task. It is shown if a colleague was quicker. */
type Reply = TaskAcknowledgement & { insertId?: number; fulltask?: Task };

/** A draft of the comment on a period of work. On a card, it also holds whether the work is to be paused or completed. */
interface WorkNote {
  text: string;
  ending?: 'pause' | 'complete';
}

/** Starts, pauses and closes tasks. `TaskService.changes` emits the results. */
@Injectable({ providedIn: 'root' })
export class TaskWorkService {
  readonly #appServer = inject(AppServerService);
  readonly #config = inject(ConfigService);
  readonly #dialogs = injectDialogs();
  readonly #injector = inject(Injector);
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);
  readonly #onNewest = injectOnNewest();
  readonly #router = inject(Router);
  readonly #open = inject(OpenTaskService);
  readonly #tasks = inject(TaskService);
  readonly #notes = new StoredDrafts<WorkNote>('taskWorkNotes', ({ text }) => text);

  /**
   * The drafts by the id of the period. They are kept when the card scrolls out of view, the request fails or the page is left.
   */
  readonly notes = this.#notes.all;

  constructor() {
    // A task counts as at hand if its period is the user's own, or if the user has chosen an
    // ending in a draft for it. Both ids pass through `Number`, so 7 and '7' match. Without a
    // period the left side is NaN, which equals nothing.
    inject(TaskNews).isAtHand = (task) => {
      const entry = this.entryOf(task);
      const isOwn = Number(entry?.userId) === Number(this.#login.user.userId);
      return entry && (isOwn || this.notes()[entry.maintenanceWorklogId]?.ending);
    };
  }

  /** The running period of work, or one that a colleague has ended while the user was writing a comment on it. */
  entryOf(task: Task): TaskWorklogEntry | undefined {
    const notes = this.notes();
    // Both an ending and some text are needed. A draft with a chosen ending but no words does not
    // bring back a period that a colleague has ended.
    const isWritten = ({ maintenanceWorklogId: id }: TaskWorklogEntry) => notes[id]?.ending && notes[id].text;
    return (isRunning(task) ? runningEntry(task) : undefined) ?? task.worklog?.find(isWritten);
  }

  note({ maintenanceWorklogId: id }: TaskWorklogEntry, change: Partial<WorkNote>): void {
    // The order of the spreads matters: a change of only `ending` keeps the text written so far,
    // and the first change of a period starts from an empty text.
    this.#notes.set(id, { text: '', ...this.notes()[id], ...change });
  }

  startTask(task: Task): void {
    const { userId, userName } = this.#login.user;
    const { maintenanceId } = task;
    // Built from the newest version, because the people on the task may have changed since the
    // card was loaded. The user joins those responsible, and the set prevents a duplicate: user 7
    // turns [3] into [3, 7], and [3, 7] stays as it is.
    const request = (newest: Task) => {
      const { userRespIds, userMemberIds } = userIdsOf(newest);
      return {
        maintenanceId,
        asOf: newest.asOf,
        userRespIds: getTaskUsersObj([...new Set([...userRespIds, Number(userId)])]),
        userMemberIds: getTaskUsersObj(userMemberIds),
        editedByUserId: newest.lastModifiedUserId,
        notify: newest.notification,
        channelPref: newest.notificationTypeId,
      };
    };
    const started = this.#onNewest(this.#newest(task), (newest) =>
      this.#appServer.post<Reply>(taskAddresses.start, request(newest)),
    );
    this.#follow(started, task, (reply) => {
      // Stands in for the new period, with the id from the reply and the time of this device, so
      // that the card can show it as running. If the reply brings a full task with a worklog, that
      // log replaces this one.
      const entry = { maintenanceWorklogId: reply.insertId!, maintenanceId, userId, userName, startTime: now() };
      return { ...status(TaskStatus.inProgress), ...acknowledgement(reply), worklog: [...(task.worklog ?? []), entry] };
    });
  }

  /**
   * The promise settles once the request is on its way, not when it is answered. A failure is
   * reported by `#follow`.
   */
  async stopTask(entry: TaskWorklogEntry, task: Task): Promise<void> {
    if (!(await this.#mayLeaveAnswers(task, 'Pause'))) return;
    // Fixed before sending, so the log shows the same comment that the server received, even if
    // the draft is edited while the request runs.
    const ended = this.#commented(entry);
    this.#send(taskAddresses.pause, task, ended, () => ({ ...status(TaskStatus.hold), ...this.#end(ended, task) }));
  }

  async completeTask(entry: TaskWorklogEntry, task: Task): Promise<void> {
    if (!(await this.#mayLeaveAnswers(task, 'Complete'))) return;
    const ended = this.#commented(entry);
    const { userName } = this.#login.user;
    this.#send(taskAddresses.complete, task, ended, () => {
      // Runs after the server has accepted the completion. The dialog is not awaited, so the
      // change is emitted without waiting for the user's comment.
      if (task.orderId && Number(this.#config.check('SETTINGS_REQUESTS_COMMENT')) === 1) {
        void this.#dialogs.open(requestCommentDialog, { orderId: task.orderId });
      }
      const done = { lastModifiedDate: now(), timeCompleted: now(), lastModifiedBy: userName, completedBy: userName };
      return { ...status(TaskStatus.complete), ...this.#end(ended, task), ...done };
    });
  }

  undoTask(task: Task): void {
    // `isPutAside` stays true while either the status is closed or `archived` is set, so both are
    // reset. The completion fields are named with null because a change says nothing about fields
    // it leaves out.
    const reopened = { ...status(TaskStatus.unassigned), archived: 0, completedBy: null, timeCompleted: null };
    this.#send(taskAddresses.undo, task, { maintenanceId: task.maintenanceId }, () => reopened);
  }

  archivedTask(task: Task): void {
    this.#send(taskAddresses.archive, task, { maintenanceId: task.maintenanceId }, () => ({ archived: 1 }));
  }

  canceledTask(task: Task): void {
    this.#send(taskAddresses.cancel, task, { maintenanceId: task.maintenanceId }, () => status(TaskStatus.canceled));
  }

  /** Acknowledges a task. It completes without a value if the server has stored nothing. */
  acknowledgeTask(task: Task): Observable<Reply> {
    const acknowledged = this.#onNewest(this.#newest(task), (newest) => {
      const { userRespIds, userMemberIds } = userIdsOf(newest);
      const members = { userRespIds: getTaskUsersObj(userRespIds), userMemberIds: getTaskUsersObj(userMemberIds) };
      return this.#appServer.post<Reply[]>(taskAddresses.acknowledge, { ...newest, ...members });
    });
    // Unlike the other actions, this one is not subscribed to here. The change and the notice come
    // with the caller's subscription, and errors are the caller's to handle.
    return acknowledged.pipe(
      map((replies) => replies[0]),
      filter(Boolean),
      tap((reply) => {
        this.#tasks.changes.next({ maintenanceId: task.maintenanceId, ...acknowledgement(reply), ...reply.fulltask });
        void this.#notices.show('Task acknowledged');
      }),
    );
  }

  /** Shows the sent message of which the task is the reminder. */
  async openMessages({ guestinstancemessagegroupId, messageSentOn }: Task): Promise<void> {
    try {
      const { GuestMessageService } = await import('../guest-messages/guest-message.service');
      const request = { guestinstancemessagegroupId: guestinstancemessagegroupId!, timestamp: messageSentOn };
      // Uses the injector because `inject` no longer works after an `await`.
      const { result } = await firstValueFrom(this.#injector.get(GuestMessageService).getTaskMessages(request));
      // Takes the first message of the first list. If there is none, no popup opens and no error
      // is shown.
      const message = Object.values(result?.guestMessages ?? {})[0]?.[0];
      if (message) void this.#dialogs.open(guestJourneyPopup, message);
    } catch {
      void this.#notices.showUntilSeen('Error - Please try again');
    }
  }

  /** Asks before the work ends while checklist answers are only stored on this device. */
  async #mayLeaveAnswers({ maintenanceId }: Task, ending: 'Pause' | 'Complete'): Promise<boolean> {
    const unsent = await unsentInWords(maintenanceId);
    if (!unsent) return true;
    const answer = await this.#dialogs.ask<'anyway' | true>({
      title: `${ending} without the checklist?`,
      message: unsent,
      buttons: [
        { label: 'Open Checklist', value: true },
        { label: `${ending} anyway`, value: 'anyway' },
      ],
    });
    if (answer === true) void this.#router.navigateByUrl(`/main/task/${maintenanceId}/evaluation`);
    // Only 'anyway' lets the work end. After 'Open Checklist' the period keeps running and its
    // draft is kept.
    return answer === 'anyway';
  }

  /** The newest version of a task. Some users may work on tasks without the right to open them. */
  #newest(task: Task): Observable<Task> {
    // If the newest version can't be fetched, the caller's copy is used with `asOf` cleared, so
    // the request claims no version for the locking.
    return this.#open.getNewest(task.maintenanceId).pipe(catchError(() => of({ ...task, asOf: undefined })));
  }

  #commented(entry: TaskWorklogEntry): TaskWorklogEntry {
    // An empty draft falls back to the comment already stored: with '' and 'Filter changed', the
    // latter is sent.
    return { ...entry, worklogComment: this.notes()[entry.maintenanceWorklogId]?.text || entry.worklogComment };
  }

  #end(ended: TaskWorklogEntry, { worklog = [] }: Task): Partial<Task> {
    const id = ended.maintenanceWorklogId;
    // Called from the outcome functions, so after a failed request the draft is still there for
    // another try.
    this.#notes.set(id, undefined);
    return {
      worklog: worklog.map((entry) => (entry.maintenanceWorklogId === id ? { ...ended, endTime: now() } : entry)),
    };
  }

  #send(address: string, task: Task, request: object, outcome: (reply: Reply) => Partial<Task>): void {
    this.#follow(this.#appServer.post<Reply>(address, request), task, outcome);
  }

  #follow(request: Observable<Reply>, { maintenanceId }: Task, outcome: (reply: Reply) => Partial<Task>): void {
    // Drops the reply if the user has logged out or the server has redirected in the meantime. The
    // outcome is then not run either, so a draft is kept.
    request.pipe(filter(() => Boolean(this.#login.user.userId) && !this.#appServer.redirected)).subscribe({
      // Later spreads win. If a pause gives status 6 but the full task in the reply says 3, the
      // change carries 3. The outcome still runs in that case, with its side effects on drafts and
      // dialogs.
      next: (reply) => this.#tasks.changes.next({ maintenanceId, ...outcome(reply), ...reply.fulltask }),
      error: (failure: unknown) => this.#notices.failed(failure),
    });
  }
}

const now = () => new Date().toISOString();
const status = (code: number) => ({ maintenancestatusId: code, statusname: statusNames[code] });
const getTaskUsersObj = (ids: number[]) => ids.map((id): TaskMemberRef => ({ id, type: 'user' }));
const acknowledgement = ({ acknowledgedate, acknowledgeuserId, acknowledgeusername }: Reply) => ({
  acknowledgedate,
  acknowledgeuserId,
  acknowledgeusername,
});
