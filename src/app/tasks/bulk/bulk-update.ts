import { effect, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

import { injectDialogs, lazyDialog } from '../../shared/dialogs/dialogs';
import type { Task } from '../task.model';
import { TaskBulkService } from './task-bulk.service';

const taskBulkUpdateDialog = lazyDialog(() => import('./task-bulk-update.dialog'));

/** Adds bulk updates to a list of tasks. The selection is empty at first, and the list is reloaded after each bulk update. */
export function injectBulkUpdate(reload: () => void, listed: () => readonly Task[]) {
  const dialogs = injectDialogs();
  const { selectedTasksForBulkUpdate: ticks, taskBulkUpdateComplete } = inject(TaskBulkService);
  ticks.clear();
  // Removes tasks from the selection that are no longer listed, because the user can't see them. The others are replaced by
  // their newest versions.
  effect(() => {
    if (!ticks.rows().length) return;
    const tasks = new Map(listed().map((task) => [task.maintenanceId, task]));
    const [gone, changed] = [[] as Task[], [] as Task[]];
    for (const ticked of ticks.rows()) {
      const task = tasks.get(ticked.maintenanceId);
      if (!task) gone.push(ticked);
      else if (task !== ticked) changed.push(task);
    }
    if (gone.length) ticks.set(gone, false);
    if (changed.length) ticks.set(changed, true);
  });
  taskBulkUpdateComplete.pipe(takeUntilDestroyed()).subscribe(reload);
  return { ticks, openBulkUpdateDialog: (): void => void dialogs.open(taskBulkUpdateDialog) };
}
