import { inject, Injectable, signal } from '@angular/core';
import { BehaviorSubject, from, type Subscription, switchMap } from 'rxjs';

import { AppServerService } from '../core/app-server.service';
import { LoginService } from '../core/login.service';
import { readStored } from '../core/preferences';
import type { Task, TaskGroup, TaskUser } from './task.model';

/** The staff's tasks, as the signed-in user's filter selects them. */
@Injectable({ providedIn: 'root' })
export class TaskService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);
  readonly #tasks = signal<TaskGroup[]>([]);
  readonly #loading = signal(false);
  #load: Subscription | undefined;

  /** How many tasks of the board need attention. */
  readonly tasksAttention = new BehaviorSubject(0);

  constructor() {
    this.#login.sessionEnded.subscribe(() => this.#show([]));
  }

  /** The board: the groups that have tasks. */
  get tasks(): TaskGroup[] {
    return this.#tasks();
  }

  get loading(): boolean {
    return this.#loading();
  }

  get(done?: () => void): void {
    const { customerId, userId } = this.#login.user;
    this.#loading.set(true);
    this.#load?.unsubscribe();
    this.#load = from(readStored<object>('taskFilters'))
      .pipe(switchMap((filter) => this.#appServer.query<TaskGroup[]>('/tasks/get', { userId, customerId, ...filter })))
      .subscribe({
        next: (groups) => {
          this.#show(groups);
          done?.();
        },
        error: (failure: unknown) => {
          this.#loading.set(false);
          console.error(failure);
        },
      });
  }

  #show(groups: TaskGroup[]): void {
    this.#loading.set(false);
    const shown = groups
      .filter(({ tasks }) => tasks.length)
      .map((group) => ({ ...group, tasks: group.tasks.map(withPeople) }));
    this.#tasks.set(shown);
    this.tasksAttention.next(shown.flatMap(({ tasks }) => tasks).filter(needsAttention).length);
  }
}

const needsAttention = ({ chatStatus, taskStatus }: Task) => Boolean(chatStatus || taskStatus);

const withPeople = (task: Task): Task => ({
  ...task,
  userRespIds: idsOf(task.fullUsers.filter(isResponsible)),
  userMemberIds: idsOf(task.fullUsers.filter((user) => !isResponsible(user))),
});

const isResponsible = ({ responsible }: TaskUser) => Number(responsible) === 1;
const idsOf = (users: TaskUser[]) => users.flatMap(({ userId }) => userId ?? []);
