import { computed, inject, Injectable, Injector } from '@angular/core';
import { toObservable } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { BehaviorSubject, from, map, type Observable, Subject, switchMap, tap } from 'rxjs';

import { Clock } from '../core/current/clock';
import { DataShareService, type ExLinkRequest } from '../core/data-share.service';
import { AppServerService } from '../core/requests/app-server.service';
import { EventSocket } from '../core/requests/event-socket';
import { keepCurrent } from '../core/requests/keep-current';
import { LoadedList } from '../core/requests/loaded-list';
import { LoginService } from '../core/session/login.service';
import { readStored } from '../core/stored-input/preferences';
import { ownZone } from '../shared/dates/day-texts';
import type { TaskNews } from './task-news.service';
import { isPressing, type Task, taskAddresses, type TaskGroup } from './task.model';

const announcedEvents = ['taskAdded', 'taskUpdated', 'taskArchived', 'taskCanceled', 'addTaskComment'] as const;
export type AnnouncedEvent = (typeof announcedEvents)[number];

export type TaskChange = Partial<Task> & Pick<Task, 'maintenanceId'>;

/**
 * The task board, filtered by the user. Every page needs this service for the badge, so keep it small: `TaskWorkService` is for
 * working on a task, and `OpenTaskService` for the page of one task.
 */
@Injectable({ providedIn: 'root' })
export class TaskService {
  readonly #appServer = inject(AppServerService);
  readonly #injector = inject(Injector);
  readonly #login = inject(LoginService);
  readonly #router = inject(Router);
  readonly #share = inject(DataShareService);

  /** The columns of the board. There is one for each department with tasks. */
  readonly board = new LoadedList(() =>
    from(readStored<object>('taskFilters')).pipe(
      switchMap((filter) =>
        this.#appServer.query<Partial<TaskGroup>[]>('/tasks/get', {
          customerId: this.#login.user.customerId,
          ...filter,
          ...ownZone(),
        }),
      ),
      map((groups) => groups.filter((group): group is TaskGroup => Boolean(group.tasks?.length))),
    ),
  );
  /** How many tasks of the board need attention. */
  readonly tasksAttention = new BehaviorSubject(0);
  /** Keeps cards that the user is working with when the board is reloaded. `TaskNews` sets it. */
  keepAtHand?: (groups: TaskGroup[]) => TaskGroup[];
  /** Emits each change of a task, by this user or by a colleague. Pages with their own list of tasks apply it. */
  readonly changes = new Subject<TaskChange>();
  #news: Promise<TaskNews> | undefined;

  constructor() {
    const { now } = inject(Clock);
    const needsAttention = (task: Task) => task.chatStatus || isPressing(task, now());
    const attention = computed(() => this.board.rows().flatMap(({ tasks }) => tasks.filter(needsAttention)).length);
    toObservable(attention).subscribe(this.tasksAttention);
    this.changes.subscribe((change) => this.#tell((news) => news.follow(change)));
    keepCurrent(() => this.board.renew(this.keepAtHand));
    const socket = inject(EventSocket);
    for (const event of announcedEvents) {
      socket.on(event, (payload: { fulltask?: Task } = {}) => {
        if (payload.fulltask?.maintenanceId) this.changes.next(payload.fulltask);
        this.#tell((news) => news.hear(event, payload));
      });
    }
  }

  /** Loads the board. With `again: false`, a loaded board is kept, with the cards that were closed since. */
  get({ again = true } = {}): void {
    if (again) this.board.load();
    else this.board.loadOnce();
  }

  /** Opens the form for a new task with these stays, rooms or guest's request. */
  handOver(exLink: ExLinkRequest): void {
    this.#share.data = { exLink };
    void this.#router.navigateByUrl('/main/task/new');
  }

  /** Completes the reminder task of a sent message. */
  closeTask(entry: {
    maintenanceId?: number | null;
    guestinstancemessagegroupId?: number | null;
  }): Observable<unknown> {
    const { maintenanceId, guestinstancemessagegroupId } = entry;
    return this.#appServer
      .post<{ fulltask?: Task }>(taskAddresses.close, { maintenanceId, guestinstancemessagegroupId })
      .pipe(tap(({ fulltask }) => fulltask && this.changes.next(fulltask)));
  }

  /**
   * Loads the code for task events at the first event. All events wait for the same promise: with an import for each of them, an
   * older one could be the last, and the board would show an old status.
   */
  #tell(tell: (news: TaskNews) => void): void {
    this.#news ??= import('./task-news.service').then(({ TaskNews }) => this.#injector.get(TaskNews));
    this.#news.then(tell).catch((failure: unknown) => {
      this.#news = undefined;
      console.error(failure);
    });
  }
}
