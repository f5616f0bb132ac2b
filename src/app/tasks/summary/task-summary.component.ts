/*
 * Prepares one task for its entry in a list. The parent hands in the task, and the running period
 * of work and the names of the members are computed from it, so they follow when the parent passes
 * another task object.
 */
import { Component, computed, inject, input } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { RouterLink } from '@angular/router';

import { LoginService } from '../../core/session/login.service';
import { ShownDatePipe } from '../../shared/dates/shown-date.pipe';
import type { TaskBulkService } from '../bulk/task-bulk.service';
import { injectWords, personName, statusTones } from '../task-texts';
import { TaskWorkService } from '../task-work.service';
import { canStart, isRunning, runningEntry, type Task } from '../task.model';

/** A task in the list of a record's or a room's tasks. */
@Component({
  selector: 'app-task-summary',
  imports: [RouterLink, MatButton, ShownDatePipe],
  templateUrl: './task-summary.component.html',
  styleUrl: './task-summary.component.scss',
})
export class TaskSummaryComponent {
  protected readonly work = inject(TaskWorkService);
  protected readonly opensTasks = inject(LoginService).may('taskManager');

  readonly task = input.required<Task>();
  /** The selection for bulk updates. If it is given, the task has a checkbox. */
  readonly ticks = input<TaskBulkService['selectedTasksForBulkUpdate']>();

  protected readonly tones = statusTones;
  protected readonly words = injectWords();
  protected readonly canStart = canStart;
  /**
   * `runningEntry` is asked only for a running task; otherwise the value is `undefined`.
   */
  protected readonly running = computed(() => (isRunning(this.task()) ? runningEntry(this.task()) : undefined));
  /**
   * A user without a name is shown by `userName`, and one with neither yields `[]`, which
   * `flatMap` drops. The set then merges equal texts: "Ann", "Ann" and a nameless user give one
   * entry, even if both Anns are different people.
   */
  protected readonly members = computed(() => [
    ...new Set(this.task().fullUsers?.flatMap((user) => personName(user) || user.userName || [])),
  ]);
}
