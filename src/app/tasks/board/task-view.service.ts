import { inject, Injectable, signal } from '@angular/core';

import { TaskCalendarService } from '../calendar/task-calendar.service';
import { TaskService } from '../task.service';

/** Apart from the preferences, which a sign-out clears. */
const key = 'taskManagerView';

/** Whether this device shows tasks as a board ("manager") or as a calendar. */
@Injectable({ providedIn: 'root' })
export class TaskViewService {
  readonly #calendar = inject(TaskCalendarService);
  readonly #tasks = inject(TaskService);
  readonly #view = signal<'manager' | 'calendar'>(localStorage.getItem(key) === 'calendar' ? 'calendar' : 'manager');

  readonly taskManagerView = this.#view.asReadonly();

  siwtchTaskManagerView(): void {
    this.#view.update((view) => (view === 'manager' ? 'calendar' : 'manager'));
    localStorage.setItem(key, this.#view());
  }

  /** Loads the chosen view by what the device keeps. */
  reload(): void {
    if (this.#view() === 'manager') this.#tasks.get();
    else
      void this.#calendar.getCalendarControls().then(() => this.#calendar.startOn(this.#calendar.period().startDate));
  }
}
