/*
 * Lists the tasks of a room and keeps the list current while it is open. `#all` holds the tasks as
 * loaded, and `roomTasks` is the view of it that leaves out archived tasks until the user asks for
 * them. Changes announced by `TaskService` are merged into the rows, whereas news of moved tasks
 * makes the list renew itself. The template offers the archive checkbox and the bulk update only
 * in the main column.
 */
import { Component, computed, inject, input, type OnInit, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { MatCheckbox } from '@angular/material/checkbox';
import { map } from 'rxjs';

import { keepCurrent } from '../../core/requests/keep-current';
import { LoadedList, withRows } from '../../core/requests/loaded-list';
import { LoginService } from '../../core/session/login.service';
import { RoomTypesService } from '../../rooms/room-types.service';
import { ListStateComponent } from '../../shared/lists/list-state.component';
import { buttonParts } from '../../shared/page/button-parts';
import { injectBulkUpdate } from '../../tasks/bulk/bulk-update';
import { openFirst } from '../../tasks/open-first.model';
import { TaskSummaryComponent } from '../../tasks/summary/task-summary.component';
import { TaskNews } from '../../tasks/task-news.service';
import { TaskService } from '../../tasks/task.service';

@Component({
  selector: 'app-room-tasks',
  imports: [buttonParts, ListStateComponent, MatCheckbox, TaskSummaryComponent],
  template: `
    <header class="tools">
      @if (isMain() && hasArchived()) {
        <mat-checkbox [checked]="includeRoomArchivedTask()" (change)="includeRoomArchivedTask.set($event.checked)">
          Include Archived Task(s)
        </mat-checkbox>
      }
      @if (opensTasks) {
        <span>
          @if (isMain() && roomTasks.rows().length) {
            <button type="button" matButton (click)="bulk.openBulkUpdateDialog()">Bulk Update</button>
          }
          <button type="button" matButton="tonal" (click)="linkTask()"><mat-icon svgIcon="add" />Add Task</button>
        </span>
      }
    </header>
    <app-list-state what="tasks" icon="task_alt" emptyHeading="No tasks" [list]="roomTasks">
      @for (task of roomTasks.rows(); track task.maintenanceId) {
        <app-task-summary [task]="task" [ticks]="isMain() ? bulk.ticks : undefined" />
      }
    </app-list-state>
  `,
  styles: `
    @use '../../shared/blocks/tools';
  `,
})
export class RoomTasksComponent implements OnInit {
  readonly #rooms = inject(RoomTypesService);
  readonly #tasks = inject(TaskService);

  readonly roomId = input.required<number>();
  /** Only the main column is wide enough for archived tasks and for changing several tasks at once. */
  readonly isMain = input(false);

  /**
   * The answer comes in groups, which are flattened into one list. `sort` works in place, but on
   * the new array from `flatMap`, so the groups keep their order.
   */
  readonly #all = new LoadedList((id: number) =>
    this.#rooms.getRoomTasks(id).pipe(map((groups) => groups.flatMap(({ tasks }) => tasks).sort(openFirst))),
  );
  protected readonly opensTasks = inject(LoginService).may('taskManager');
  protected readonly includeRoomArchivedTask = signal(false);
  /**
   * Looks at `#all`, not at `roomTasks`. Otherwise the checkbox would disappear as soon as it
   * hides the archived tasks.
   */
  protected readonly hasArchived = computed(() => this.#all.rows().some(({ archived }) => archived));
  /**
   * With 7 tasks of which 2 are archived, this gives 5 rows, and 7 once the checkbox is ticked. No
   * new request is needed for that.
   */
  protected readonly roomTasks = withRows(
    this.#all,
    computed(() => this.#all.rows().filter(({ archived }) => !archived || this.includeRoomArchivedTask())),
  );
  /**
   * The second function hands over the rows on display, so archived tasks that are hidden are not
   * among them. The first one loads from `#all`, the source of these rows.
   */
  protected readonly bulk = injectBulkUpdate(
    () => this.#all.retry(),
    () => this.roomTasks.rows(),
  );

  constructor() {
    // Only the fields contained in the change are replaced. A change to a task that isn't in the
    // list has no effect here, and the rows are not sorted again.
    this.#tasks.changes.pipe(takeUntilDestroyed()).subscribe((change) => {
      this.#all.change((tasks) =>
        tasks.map((task) => (task.maintenanceId === change.maintenanceId ? { ...task, ...change } : task)),
      );
    });
    keepCurrent(() => this.#all.renew());
    inject(TaskNews)
      .moved.pipe(takeUntilDestroyed())
      .subscribe(() => this.#all.renew());
  }

  /**
   * The required `roomId` is available from here on, but not in the constructor.
   */
  ngOnInit(): void {
    this.#all.load(this.roomId());
  }

  /**
   * Hands this room over as a list with one item. The template shows the button only if the login
   * may use the task manager.
   */
  protected linkTask(): void {
    this.#tasks.handOver({ type: 'bulk-link-room', list: [{ customerTabletid: this.roomId() }] });
  }
}
