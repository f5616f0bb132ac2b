import { inject, Injectable, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { BehaviorSubject, filter, fromEvent, map, type Observable, of, Subject, takeUntil, tap } from 'rxjs';

import type { ExLinkRequest } from '../core/data-share.service';
import { failureText } from '../core/notices/failure-text';
import { NoticeService } from '../core/notices/notice.service';
import { AppServerService } from '../core/requests/app-server.service';
import { injectAsk } from '../core/requests/ask';
import { EventSocket } from '../core/requests/event-socket';
import { keepCurrent } from '../core/requests/keep-current';
import { injectOnNewest } from '../core/requests/newest';
import { LoginService } from '../core/session/login.service';
import { isSameText } from '../shared/html/same-text';
import type { ChecklistResponse, QuestionData } from './checklist/checklist.model';
import { type Task, taskAddresses, type TaskComment, type TaskFormModel } from './task.model';
import { TaskService } from './task.service';

export interface TaskCommentRequest {
  taskId: number;
  maintenanceId: number;
  comment: string;
  userRespIds: number[];
  userMemberIds: number[];
  attachment?: string;
  fileName?: string;
  attachmentType?: string;
}

/**
 * The fields of the linked records that are sent with a new task. Complete records would exceed the size limit of a socket
 * event.
 */
const handedOver = `type guest list order customerGuestInstanceId guestMasterId customerguestinstanceId customerTabletid
  id timestamp message`.split(/\s+/);

/** A user whom a label of a stay or room refers to. */
export interface LabelUser {
  tagId: number;
  userId: number;
}

interface OfTask {
  maintenanceId: number;
}

/** Loads and saves the task whose page is open, with its comments, labels and checklist. */
@Injectable({ providedIn: 'root' })
export class OpenTaskService {
  readonly #appServer = inject(AppServerService);
  readonly #ask = injectAsk();
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);
  readonly #onNewest = injectOnNewest({ blocks: false });
  readonly #socket = inject(EventSocket);
  readonly #tasks = inject(TaskService);
  readonly #left = new Subject<void>();
  #id: number | undefined;

  /** The open task. Undefined until it is loaded. */
  readonly activeTaskUpdated = new BehaviorSubject<Task | undefined>(undefined);
  readonly activeTask = toSignal(this.activeTaskUpdated, { requireSync: true });
  readonly comments = signal<TaskComment[] | undefined>(undefined);
  /** The error text if the task or its comments couldn't be loaded. */
  readonly failure = signal('');

  constructor() {
    this.#socket.on('sendTask', ([task]: Task[]) => {
      if (!task) return;
      if (this.#isOpen(task)) this.activeTaskUpdated.next(task);
      this.#tasks.changes.next(task);
    });
    this.#tasks.changes.subscribe((change) => {
      const task = this.activeTaskUpdated.value;
      if (task && task !== change && this.#isOpen(change)) this.activeTaskUpdated.next({ ...task, ...change });
    });
    this.#socket.on('addTaskComment', (comment: TaskComment) => {
      const isOther = (known: TaskComment) => JSON.stringify(known) !== JSON.stringify(comment);
      if (this.#isOpen(comment)) this.comments.update((known) => known && [...known.filter(isOther), comment]);
    });
    keepCurrent(() => this.getTaskInfo());
    this.#login.sessionEnded.subscribe(() => this.setActiveTask(undefined));
  }

  setActiveTask(id: number | undefined): void {
    this.#left.next();
    this.#id = id;
    this.activeTaskUpdated.next(undefined);
    this.comments.set(undefined);
    this.getTaskInfo();
  }

  /** Loads the newest version of a task, whether it is open or not. */
  getNewest(maintenanceId: number): Observable<Task> {
    const answer = this.#heard<Task[]>('sendTask', ([task]) => Number(task?.maintenanceId) === Number(maintenanceId));
    return this.#ask('getTask', { maintenanceId }, { answer, isIdempotent: true }).pipe(map(([task]) => task!));
  }

  /** Loads the open task and its comments. */
  getTaskInfo(): void {
    const maintenanceId = this.#id;
    this.failure.set('');
    if (!maintenanceId) return;
    const error = (failure: unknown) => this.failure.set(failureText(failure));
    const comments = this.#heard<{ taskId: number; list: TaskComment[] }>(
      'getTaskComments',
      ({ taskId }) => Number(taskId) === maintenanceId,
    );
    this.getNewest(maintenanceId).pipe(takeUntil(this.#left)).subscribe({ error });
    this.#ask('getTaskComments', { maintenanceId }, { answer: comments, isIdempotent: true })
      .pipe(takeUntil(this.#left))
      .subscribe({ next: ({ list }) => this.comments.set(list ?? []), error });
  }

  sendTaskNew(model: TaskFormModel): Observable<unknown> {
    const { exLink } = model;
    const more = {
      createdByUserId: this.#login.user.userId,
      ...(exLink && { exLink: JSON.parse(JSON.stringify(exLink, handedOver)) as ExLinkRequest }),
      ...(exLink?.type === 'order' && { linkedorders: [exLink.order.id] }),
    };
    const added = this.#heard<{ created?: unknown }>('taskAdded', ({ created }) => Number(created) === 1);
    return this.#ask('newTask', { ...this.#payload(model), ...more }, { answer: added, refusal: 'taskError' });
  }

  sendTaskUpdate(model: TaskFormModel): Observable<unknown> {
    const { userId } = this.#login.user;
    const updated = this.#heard<{ fulltask?: Task }>(
      'taskUpdated',
      ({ fulltask }) =>
        Number(fulltask?.maintenanceId) === model.maintenanceId &&
        Number(fulltask?.lastModifiedUserId ?? userId) === Number(userId),
    );
    return this.#ask(
      'updateTask',
      { ...this.#payload(model), lastModifiedUserId: userId },
      { answer: updated, refusal: 'taskError', isIdempotent: true },
    );
  }

  /** Loads the users to whom these labels refer, on a stay or on rooms. */
  getTagValues(request: { tagids: number[]; guestid: number | null; unitId: number | number[] | null }) {
    return this.#appServer.query<LabelUser[]>(taskAddresses.labelUsers, request);
  }

  /** Adds a comment. It emits when the server has sent the comment to all consoles. */
  addComment(request: TaskCommentRequest): Observable<TaskComment> {
    const passedOn = this.#heard<TaskComment>(
      'addTaskComment',
      ({ maintenanceId, comment, attachment }) =>
        Number(maintenanceId) === request.maintenanceId &&
        (request.attachment ? attachment === request.attachment : isSameText(comment, request.comment)),
    );
    return this.#ask('addTaskComment', request, { answer: passedOn });
  }

  /** Adds a label. `added` is called when the task has it. Leaving the page waits for that. */
  addLabelToTask(
    request: OfTask & { value: unknown; tag: { tagId: number; tagValueTypeId: number } },
    added: () => void,
  ): void {
    const answer = this.#heardOf<{ result: string }>('sendTagToTaskResult', request.maintenanceId);
    const send = () => this.#ask('addTagToTask', request, { answer, isIdempotent: true });
    this.#onNewest(of(request), send).subscribe({
      next: ({ result }) => {
        if (result === 'T') return void this.#notices.show('Label already assigned to Task');
        added();
        this.getTaskInfo();
      },
      error: (failure: unknown) => this.#notices.failed(failure),
    });
  }

  removeLabelFromTask(request: OfTask & { tagId: number }): void {
    this.#ask('removeTagFromTask', request, { answer: this.#heard('sendTask'), isIdempotent: true }).subscribe({
      error: (failure: unknown) => this.#notices.failed(failure),
    });
  }

  getTaskQuestions(maintenanceId: number): Observable<QuestionData> {
    const answer = this.#heardOf<{ questiondata: QuestionData }>('sendTaskQuestions', maintenanceId);
    return this.#ask('getTaskQuestions', { maintenanceId }, { answer, isIdempotent: true }).pipe(
      map(({ questiondata }) => questiondata),
    );
  }

  saveEvaluation(responses: ChecklistResponse[], comment: string, maintenanceId: number, questionSurveyId?: number) {
    const saved = this.#heardOf('taskFeedbackUpdated', maintenanceId);
    return this.#ask(
      'saveTaskFeedback',
      { responses, comment, maintenanceId, questionSurveyId },
      { answer: saved },
    ).pipe(
      tap(() => {
        void this.#notices.show('Checklist Saved');
        this.getTaskInfo();
      }),
    );
  }

  #payload(model: TaskFormModel) {
    return {
      ...model,
      roomNum: model.customerTabletId,
      origin: 1,
      maintenanceStatusId: model.maintenancestatusId,
      notifyme: model.notification,
      channelPref: model.notificationTypeId,
      customerId: this.#login.user.customerId,
    };
  }

  #isOpen({ maintenanceId }: OfTask): boolean {
    return Number(maintenanceId) === this.#id;
  }

  #heard<T>(event: string, isIt: (payload: T) => boolean = () => true): Observable<T> {
    return (fromEvent(this.#socket, event) as Observable<T>).pipe(
      filter((payload) => Boolean(payload) && isIt(payload)),
    );
  }

  #heardOf<T>(event: string, id: number): Observable<T & OfTask> {
    return this.#heard<T & OfTask>(event, ({ maintenanceId }) => Number(maintenanceId) === id);
  }
}
