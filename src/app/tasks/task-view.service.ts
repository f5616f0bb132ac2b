import { inject, Injectable, signal } from '@angular/core';
import { Subject } from 'rxjs';

import { TaskService } from './task.service';

/**
 * The key in `localStorage`. The choice is not stored with the preferences, because they are deleted when the user signs out.
 */
const key = 'taskManagerView';

/** Whether this device shows tasks as a board ("manager") or as a calendar. */
@Injectable({ providedIn: 'root' })
export class TaskViewService {
  readonly #tasks = inject(TaskService);
  readonly #view = signal<'manager' | 'calendar'>(localStorage.getItem(key) === 'calendar' ? 'calendar' : 'manager');

  readonly taskManagerView = this.#view.asReadonly();
  /** Tells the calendar to load again. */
  readonly calendarReload = new Subject<void>();

  siwtchTaskManagerView(): void {
    this.#view.update((view) => (view === 'manager' ? 'calendar' : 'manager'));
    localStorage.setItem(key, this.#view());
  }

  reload(): void {
    if (this.#view() === 'manager') this.#tasks.get();
    else this.calendarReload.next();
  }
}
