/*
 * Holds the calendar's state in signals: the settings, the first day, the loaded rows and the one
 * card whose move is being saved. Settings and day form the period, which decides what is
 * requested and how tasksForCalendar spreads the tasks over the days. Writes to the stored entry
 * are queued in #stored, and reads wait for that queue, so a request uses the filter and settings
 * that were stored last. Changes to tasks from elsewhere in the app are merged into the loaded
 * rows.
 */
import { computed, inject, Injectable, signal } from '@angular/core';
import { finalize, from, map, switchMap } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { AppServerService } from '../../core/requests/app-server.service';
import { LoadedList } from '../../core/requests/loaded-list';
import { LoginService } from '../../core/session/login.service';
import { dayText, localMidnight, pickedDay, today } from '../../shared/dates/days';
import { readTaskFilter, storeTaskFilter } from '../filter/stored-task-filter';
import { MemberOption } from '../filter/task-filter.model';
import { TaskViewService } from '../task-view.service';
import type { Task } from '../task.model';
import { type TaskChange, TaskService } from '../task.service';
import { type Drop, droppedTask, isTarget, operationOf } from './calendar-drop';
import { boundsOf, parseTasksAsPerWeekDay, type Period, withTask } from './calendar-grid';
import type { TaskCalendarControls, TaskCalendarReply, TaskCalendarRow } from './task-calendar.model';

type Settings = Omit<TaskCalendarControls, 'startDate'>;

/**
 * The names matter as well as the values: getCalendarControls takes only the settings listed here
 * out of the stored entry, which also contains the task filter.
 */
const defaults: Settings = {
  searchStr: '',
  periodLength: 7,
  taskOverdueLimit: 'lweek',
  showTaskOverdue: false,
  showUnassignedTasks: false,
};

/** Loads the task calendar, stores its settings, and saves the changes when a card is dropped. */
@Injectable({ providedIn: 'root' })
export class TaskCalendarService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);
  readonly #settings = signal(defaults);
  readonly #startDate = signal(today());
  /** The dropped task with its changes, until the server has answered. */
  readonly #dropped = signal<Task | undefined>(undefined);
  /**
   * The end of the queue of writes. Whoever reads the stored entry waits for it first, to avoid
   * getting an older version.
   */
  #stored = Promise.resolve();

  readonly settings = this.#settings.asReadonly();
  /**
   * Each change of the settings builds a new object here. Comparing the contents keeps dependents
   * from running again when, for example, only the search text has changed.
   */
  readonly period = computed(
    (): Period => {
      const { periodLength, taskOverdueLimit } = this.settings();
      return { startDate: this.#startDate(), periodLength, taskOverdueLimit };
    },
    { equal: (a, b) => JSON.stringify(a) === JSON.stringify(b) },
  );

  /** The rows of the calendar. The first one contains the unassigned tasks. */
  readonly list = new LoadedList(() =>
    from(this.#stored.then(readTaskFilter)).pipe(
      switchMap((filter) => {
        // The period is read after the stored filter has arrived, so a day or length that changed
        // in the meantime is already included.
        const { days, timeframe } = boundsOf(this.period());
        return this.#appServer.query<Partial<TaskCalendarReply>>('/maintenance/getReqsGroupedByUser', {
          customerId: this.#login.user.customerId,
          isCalendar: true,
          ...days,
          ...filter,
          ...(filter.memberOptions === MemberOption.withTasks && timeframe),
        });
      }),
      map(({ filteredTasks = [], unassignedTasks = [] }): TaskCalendarRow[] => [
        { userId: 0, type: 'unassigned', mappedTasks: unassignedTasks },
        ...filteredTasks,
      ]),
    ),
  );
  readonly tasksForCalendar = computed(() => {
    // The dropped task is only laid over the rows, and the list itself stays as it was. Clearing
    // #dropped is therefore enough to move the card back.
    const [rows, dropped] = [this.list.rows(), this.#dropped()];
    return parseTasksAsPerWeekDay(dropped ? withTask(rows, dropped) : rows, this.period());
  });

  constructor() {
    inject(TaskService).changes.subscribe((change) => this.#follow(change));
    // The stored settings are applied first, because startOn stores and loads with the settings
    // that are present at that moment.
    inject(TaskViewService).calendarReload.subscribe(
      () => void this.getCalendarControls().then(() => this.startOn(this.period().startDate)),
    );
  }

  getUserGroupedReqsWithFilter(): void {
    this.list.load();
  }

  /** Applies the stored settings, and returns the stored first day. */
  async getCalendarControls() {
    const stored = await this.#stored.then(readTaskFilter);
    const kept = Object.entries(defaults).map(([name, value]) => [name, stored[name as keyof Settings] ?? value]);
    const settings = Object.fromEntries(kept) as Settings;
    // The length can also be stored as a text: "14" becomes 14, and whatever isn't 14 becomes 7.
    this.#settings.set({ ...settings, periodLength: Number(settings.periodLength) === 14 ? 14 : 7 });
    return pickedDay(stored.startDate);
  }

  setCalendarControls(change: Partial<Settings>): void {
    this.#settings.update((settings) => ({ ...settings, ...change }));
    this.#store(localMidnight(this.#startDate()));
  }

  startOn(day: Period['startDate']): void {
    this.#startDate.set(day);
    // Storing comes before loading, because the request waits for the writes that are queued when
    // it begins.
    this.#store(dayText(day));
    this.getUserGroupedReqsWithFilter();
  }

  /** Moves a card at once, and moves it back if the server refuses (optimistic update). Only one move is saved at a time. */
  handleOperations(drop: Drop): void {
    if (!isTarget(drop)) return;
    if (this.#dropped()) return void this.#notices.show('The last move is still being saved');
    const operation = operationOf(drop);
    // There is nothing to save if the day is the same and the new user already belongs to the
    // task.
    if (!operation.actions.length) {
      return void this.#notices.show('The user is already responsible for the task', 'Ok', 3000);
    }
    const dropped = droppedTask(drop, operation);
    this.#dropped.set(dropped);
    this.#appServer
      .post<{ fulltask?: Task } | null>('/maintenance/taskCalendarOp', {
        ...operation,
        customerId: this.#login.user.customerId,
      })
      .pipe(
        finalize(() => {
          // This runs after success and after failure. On success, #follow has already put the
          // change into the list, so the card doesn't jump back for a moment. The reload is
          // skipped without a user id or after a redirect.
          this.#dropped.set(undefined);
          if (this.#login.user.userId && !this.#appServer.redirected) this.getUserGroupedReqsWithFilter();
        }),
      )
      .subscribe({
        // The server's version of the task comes first. If the reply is empty or has no task, the
        // locally changed one is kept.
        next: (reply) => this.#follow(reply?.fulltask ?? dropped),
        error: (failure: unknown) => this.#notices.failed(failure),
      });
  }

  /** Stores the settings. The task filter is in the same entry, so the settings are merged into its newest version. */
  #store(startDate: string): void {
    const controls: TaskCalendarControls = { ...this.settings(), startDate };
    // The entry is read only when this write has its turn, so it includes the writes before it.
    // Catching the failure keeps the queue usable: a rejected promise would make each later read
    // and request fail too.
    this.#stored = this.#stored
      .then(async () => storeTaskFilter({ ...(await readTaskFilter()), ...controls }))
      .catch(console.error);
  }

  /**
   * A change can be partial, so it is laid over the known task before the rows are updated. A task
   * that isn't in the loaded rows is ignored.
   */
  #follow(change: TaskChange): void {
    this.list.change((rows) => {
      const known = rows.flatMap((row) => row.mappedTasks).find((task) => task.maintenanceId === change.maintenanceId);
      return known ? withTask(rows, { ...known, ...change }) : rows;
    });
  }
}
