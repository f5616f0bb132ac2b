import { inject, Injectable } from '@angular/core';
import { debounceTime, share, Subject, switchMap } from 'rxjs';

import { whenSeen } from '../core/current/when-seen';
import { type Announcement, TaskNotices } from './task-notices.service';
import { type Task, type TaskGroup, TaskStatus } from './task.model';
import { type AnnouncedEvent, type TaskChange, TaskService } from './task.service';
import { mayMove, withChange, withKept } from './with-change';

/** Updates the board when this user or a colleague changes a task. */
@Injectable({ providedIn: 'root' })
export class TaskNews {
  readonly #tasks = inject(TaskService);
  readonly #board = this.#tasks.board;
  readonly #notices = inject(TaskNotices);
  readonly #heard = new Subject<void>();

  /**
   * Emits when tasks may have been added to a list or removed from it, so that the list must be reloaded. Several events within
   * a second cause one reload (debounce).
   */
  readonly moved = this.#heard.pipe(debounceTime(1000), switchMap(whenSeen), share());
  /** Whether the user is working with a card. `TaskWorkService` sets this function. */
  isAtHand: (task: Task) => unknown = () => false;

  constructor() {
    const keeping = (isKept: (task: Task) => unknown) => (groups: TaskGroup[]) =>
      withKept(groups, this.#board.rows(), isKept);
    this.#tasks.keepAtHand = keeping((task) => this.isAtHand(task));
    // Completed tasks stay on the board until the user reloads it, so that they can still be reopened.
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
