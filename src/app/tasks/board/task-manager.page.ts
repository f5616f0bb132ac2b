/*
 * Shows the task board as a page, with links to the templates and to a new task. One list object
 * from the task service feeds the loading state, the count in the heading and the columns; the
 * page keeps no copy of the tasks and only starts the loading.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';

import { listParts } from '../../shared/lists/list-parts';
import { PageComponent } from '../../shared/page/page.component';
import { TaskService } from '../task.service';
import { TaskListComponent } from './task-list.component';

/** The start of the tasks area. */
@Component({
  selector: 'task-manager-tab',
  imports: [listParts, PageComponent, TaskListComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <app-page heading="Tasks" [count]="count()" [loading]="board.loading()">
      <a
        pageActions
        matIconButton
        routerLink="../template"
        title="View Task Templates"
        aria-label="View Task Templates"
      >
        <mat-icon svgIcon="sticky_note_2" />
      </a>
      <a pageActions matButton="filled" routerLink="../new" aria-label="Add New Task"
        ><mat-icon svgIcon="add" />Add<span class="more"> New Task</span></a
      >
      <app-list-state [list]="board" what="tasks" icon="task_alt" emptyHeading="No tasks" emptyText="Nothing is open.">
        <a whenEmpty matButton="tonal" routerLink="../new">Plan a task</a>
        <task-list [groups]="board.rows()" />
      </app-list-state>
    </app-page>
  `,
  styles: `
    /* The page is as high as the window leaves it; the columns scroll by themselves. */
    :host {
      display: flex;
      flex-direction: column;
      contain: size;
    }
    app-page {
      flex: 1 1 0;
      padding-bottom: 0;
    }
    @media (width <= 450px) {
      .more {
        display: none;
      }
    }
  `,
})
export class TaskManagerComponent {
  readonly board = inject(TaskService).board;
  /**
   * Adds up the tasks of all groups: groups with 3 and 2 tasks give 5. A sum of 0 becomes
   * undefined, so an empty board passes no count to the heading.
   */
  readonly count = computed(() => this.board.rows().reduce((sum, { tasks }) => sum + tasks.length, 0) || undefined);

  constructor() {
    // Runs once for each page instance. Nothing is awaited here, as the template reads the rows
    // and the loading state from the board itself.
    this.board.load();
  }
}
