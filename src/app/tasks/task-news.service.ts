import { inject, Injectable } from '@angular/core';
import { debounceTime, share, Subject, switchMap } from 'rxjs';

import { whenSeen } from '../core/when-seen';
import { mayMove, withChange, withKept } from './board/with-change';
import { type Announcement, TaskNotices } from './task-notices.service';
import { type Task, type TaskGroup, TaskStatus } from './task.model';
import { type AnnouncedEvent, type TaskChange, TaskService } from './task.service';

/** Keeps the board in step with what becomes of tasks, here and at colleagues'. */
@Injectable({ providedIn: 'root' })
export class TaskNews {
  readonly #tasks = inject(TaskService);
  readonly #board = this.#tasks.board;
  readonly #notices = inject(TaskNotices);
  readonly #heard = new Subject<void>();

  /** Tasks may have come to a list or left it: it is asked for again, once for all the news that comes together. */
  readonly moved = this.#heard.pipe(debounceTime(1000), switchMap(whenSeen), share());
  /** Whether somebody here is working with a card. `TaskWorkService` knows. */
  isAtHand: (task: Task) => unknown = () => false;

  constructor() {
    const keeping = (isKept: (task: Task) => unknown) => (groups: TaskGroup[]) =>
      withKept(groups, this.#board.rows(), isKept);
    this.#tasks.keepAtHand = keeping((task) => this.isAtHand(task));
    // What was done a moment ago can still be reopened.
    const isDone = ({ isOver, maintenancestatusId }: Task) => isOver && maintenancestatusId !== TaskStatus.canceled;
    const withClosed = keeping((task) => isDone(task) || this.isAtHand(task));
    this.moved.subscribe(() => this.#board.renew(withClosed));
  }

  follow(change: TaskChange): void {
    if (mayMove(this.#board.rows(), change)) this.#heard.next();
    this.#board.change((groups) => withChange(groups, change));
  }

  hear(event: AnnouncedEvent, announcement: Announcement): void {
    const { fulltask } = announcement;
    if (!fulltask || mayMove(this.#board.rows(), fulltask, true)) this.#heard.next();
    this.#notices.announce(event, announcement);
  }
}
