import { computed, inject, Injectable, Injector } from '@angular/core';
import { toObservable } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { BehaviorSubject, debounceTime, from, map, type Observable, share, Subject, switchMap, tap } from 'rxjs';

import { AppServerService } from '../core/app-server.service';
import { Clock } from '../core/clock';
import { DataShareService, type ExLinkRequest } from '../core/data-share.service';
import { EventSocket } from '../core/event-socket';
import { keepCurrent } from '../core/keep-current';
import { LoadedList } from '../core/loaded-list';
import { LoginService } from '../core/login.service';
import { readStored } from '../core/preferences';
import { expectNumbers } from '../core/replies';
import { whenSeen } from '../core/when-seen';
import { ownZone } from '../shared/dates/day-texts';
import { mayMove, withChange, withKept } from './board/with-change';
import { isPressing, isPutAside, type Task, taskAddresses, type TaskGroup } from './task.model';

expectNumbers(
  'archived chatStatus taskStatus reccurring privacyflag createinvoiceitem notification responsible totalChecklist answeredChecklist repeatCount endCount created scheduled',
);

const announcedEvents = ['taskAdded', 'taskUpdated', 'taskArchived', 'taskCanceled', 'addTaskComment'] as const;
export type AnnouncedEvent = (typeof announcedEvents)[number];

export type TaskChange = Partial<Task> & Pick<Task, 'maintenanceId'>;

/**
 * The staff's tasks, as the signed-in user's filter selects them. Every console loads this one for its badge: working on a
 * task is in `TaskWorkService`, one task's page in `OpenTaskService`.
 */
@Injectable({ providedIn: 'root' })
export class TaskService {
  readonly #appServer = inject(AppServerService);
  readonly #injector = inject(Injector);
  readonly #login = inject(LoginService);
  readonly #router = inject(Router);
  readonly #share = inject(DataShareService);

  /** The groups that have tasks. */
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
  /** What has become of a task, here or at a colleague's: whoever shows tasks of their own lays it over them. */
  readonly changes = new Subject<TaskChange>();
  readonly #heard = new Subject<void>();
  /** Tasks may have come to a list or left it: it is asked for again, once for all the news that comes together. */
  readonly news = this.#heard.pipe(debounceTime(1000), switchMap(whenSeen), share());
  /** Whether somebody here is working with a card. `TaskWorkService` knows. */
  isAtHand: (task: Task) => unknown = () => false;

  constructor() {
    const { now } = inject(Clock);
    const needsAttention = (task: Task) => task.chatStatus || isPressing(task, now());
    const attention = computed(() => this.board.rows().flatMap(({ tasks }) => tasks.filter(needsAttention)).length);
    toObservable(attention).subscribe(this.tasksAttention);
    this.changes.subscribe((change) => {
      if (mayMove(this.board.rows(), change)) this.#heard.next();
      this.board.change((groups) => withChange(groups, change));
    });
    keepCurrent(() => this.#renew(this.isAtHand));
    // What was closed a moment ago can still be reopened.
    this.news.subscribe(() => this.#renew((task) => isPutAside(task) || this.isAtHand(task)));
    const socket = inject(EventSocket);
    for (const event of announcedEvents) {
      socket.on(event, (payload?: { fulltask?: Task; maintenanceId?: number }) => {
        const task = payload?.fulltask;
        if (!task || mayMove(this.board.rows(), task, true)) this.#heard.next();
        if (task?.maintenanceId) this.changes.next(task);
        import('./task-notices.service')
          .then(({ TaskNotices }) => this.#injector.get(TaskNotices).announce(event, payload ?? {}))
          .catch(console.error);
      });
    }
  }

  /** Without `again`, a board that is there stays as it is, with the cards that were just closed. */
  get({ again = true } = {}): void {
    if (again) this.board.load();
    else this.board.loadOnce();
  }

  /** Opens the form for a new task about a record, a guest's request, or several stays or rooms. */
  handOver(exLink: ExLinkRequest): void {
    this.#share.data = { exLink };
    void this.#router.navigateByUrl('/main/task/new');
  }

  /** Completes the task that reminds of a sent message. */
  closeTask(entry: {
    maintenanceId?: number | null;
    guestinstancemessagegroupId?: number | null;
  }): Observable<unknown> {
    const { maintenanceId, guestinstancemessagegroupId } = entry;
    return this.#appServer
      .post<{ fulltask?: Task }>(taskAddresses.close, { maintenanceId, guestinstancemessagegroupId })
      .pipe(tap(({ fulltask }) => fulltask && this.changes.next(fulltask)));
  }

  #renew(isKept: (task: Task) => unknown): void {
    this.board.renew((groups) => withKept(groups, this.board.rows(), isKept));
  }
}
