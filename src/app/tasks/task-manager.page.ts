/*
 * Holds the state of the tasks page: which view is shown, how many tasks the board has, and which
 * filter applies. Board and calendar load through their own services, while the filter lies in a
 * store outside this component. Each load of either view makes `#readFilter` read that store and
 * update `filteredBy`. Opening or clearing the filter ends in `#search`, which reloads the view
 * that is shown.
 */
import { Component, computed, inject, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { merge } from 'rxjs';

import { RecordViewService } from '../record-views/record-view.service';
import { injectDialogs, lazyDialog } from '../shared/dialogs/dialogs';
import { listParts } from '../shared/lists/list-parts';
import { PageComponent } from '../shared/page/page.component';
import { TaskListComponent } from './board/task-list.component';
import { injectBulkUpdate } from './bulk/bulk-update';
import { TaskCalendarComponent } from './calendar/task-calendar.component';
import { TaskCalendarService } from './calendar/task-calendar.service';
import { clearTaskFilter, readTaskFilter } from './filter/stored-task-filter';
import { taskCriteria } from './filter/task-filter.model';
import { TaskViewService } from './task-view.service';
import { TaskService } from './task.service';
import { countOf } from './with-change';

const taskFilterDialog = lazyDialog(() => import('./filter/task-filter.dialog'));

/** The start page of the tasks area: the board or the calendar, with the same filter. */
@Component({
  selector: 'task-manager-tab',
  imports: [listParts, PageComponent, TaskCalendarComponent, TaskListComponent],
  templateUrl: './task-manager.page.html',
  styleUrl: './task-manager.page.scss',
})
export class TaskManagerComponent {
  readonly #calendar = inject(TaskCalendarService).list;
  readonly #dialogs = injectDialogs();
  readonly board = inject(TaskService).board;
  readonly view = inject(TaskViewService);
  protected readonly views = inject(RecordViewService);
  /**
   * Both arguments are functions, so the bulk update gets the board's rows as they are at the time
   * of the call. The rows are groups, and `flatMap` joins their tasks into one list.
   */
  readonly bulk = injectBulkUpdate(
    () => this.board.load(),
    () => this.board.rows().flatMap(({ tasks }) => tasks),
  );

  readonly list = viewChild(TaskListComponent);

  readonly isBoard = computed(() => this.view.taskManagerView() === 'manager');
  readonly loading = computed(() => (this.isBoard() ? this.board : this.#calendar).loading());
  /**
   * A count of 0 becomes `undefined`.
   */
  readonly count = computed(() => countOf(this.board.rows()) || undefined);
  readonly filteredBy = signal('');

  constructor() {
    // All tabs on this device share the stored filter. So it is read again whenever the tasks are loaded, because another tab
    // may have changed it.
    merge(this.board.stream, this.#calendar.stream)
      .pipe(takeUntilDestroyed())
      .subscribe(() => void this.#readFilter());
    // Only the board is loaded from here; with the calendar stored as the view, no request for the
    // board is made.
    if (this.isBoard()) this.board.load();
  }

  switchView(): void {
    // The view must change first, because `isBoard` below has to tell the new view. Changing to
    // the calendar loads nothing here.
    this.view.siwtchTaskManagerView();
    // The ticks belong to tasks of the board, so they must not outlast a change of the view.
    this.bulk.ticks.clear();
    if (this.isBoard()) this.board.load();
  }

  async openFilter(): Promise<void> {
    // The dialog starts with the stored filter. A falsy result, as after cancelling, leaves list
    // and filter text alone. `#search` takes no filter from the dialog but reads the store, so the
    // new one must be stored before the dialog closes.
    if (await this.#dialogs.open(taskFilterDialog, await readTaskFilter())) await this.#search();
  }

  async clearFilter(): Promise<void> {
    // Awaited, because `#search` reads the store again and would otherwise show the old criteria.
    await clearTaskFilter();
    await this.#search();
  }

  #search(): Promise<void> {
    this.list()?.toTop();
    this.view.reload();
    // Returned so that callers wait until the filter text is up to date, not until the tasks have
    // arrived.
    return this.#readFilter();
  }

  async #readFilter(): Promise<void> {
    // Without criteria the joined text is empty, the same as the initial value.
    this.filteredBy.set(taskCriteria(await readTaskFilter()).join(', '));
  }
}
