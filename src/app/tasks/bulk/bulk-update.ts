import { effect, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

import { injectDialogs, lazyDialog } from '../../shared/dialogs/dialogs';
import type { Task } from '../task.model';
import { TaskBulkService } from './task-bulk.service';

const taskBulkUpdateDialog = lazyDialog(() => import('./task-bulk-update.dialog'));

/** For a list whose tasks can be ticked: it starts with none ticked, and is loaded again after each bulk update. */
export function injectBulkUpdate(reload: () => void, listed: () => readonly Task[]) {
  const dialogs = injectDialogs();
  const { selectedTasksForBulkUpdate: ticks, taskBulkUpdateComplete } = inject(TaskBulkService);
  ticks.clear();
  // A tick that can't be seen any more would still count, and each is sent with its task as that is listed now.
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
