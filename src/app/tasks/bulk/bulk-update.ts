import { effect, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

import { injectDialogs } from '../../shared/dialogs/dialogs';
import type { Task } from '../task.model';
import { TaskBulkService } from './task-bulk.service';

/** For a list whose tasks can be ticked: it starts with none ticked, and is loaded again after each bulk update. */
export function injectBulkUpdate(reload: () => void, listed: () => readonly Task[]) {
  const dialogs = injectDialogs();
  const { selectedTasksForBulkUpdate: ticks, taskBulkUpdateComplete } = inject(TaskBulkService);
  ticks.clear();
  // A tick that can't be seen any more would still count.
  effect(() => {
    if (!ticks.rows().length) return;
    const ids = new Set(listed().map(({ maintenanceId }) => maintenanceId));
    const gone = ticks.rows().filter(({ maintenanceId }) => !ids.has(maintenanceId));
    if (gone.length) ticks.set(gone, false);
  });
  taskBulkUpdateComplete.pipe(takeUntilDestroyed()).subscribe(reload);
  return { ticks, openBulkUpdateDialog: (): void => void dialogs.open(import('./task-bulk-update.dialog')) };
}
