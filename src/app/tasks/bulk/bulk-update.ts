import { inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

import { injectDialogs } from '../../shared/dialogs/dialogs';
import { TaskBulkService } from './task-bulk.service';

/** For a list whose tasks can be ticked: it starts with none ticked, and is loaded again after each bulk update. */
export function injectBulkUpdate(reload: () => void) {
  const dialogs = injectDialogs();
  const { selectedTasksForBulkUpdate: ticks, taskBulkUpdateComplete } = inject(TaskBulkService);
  ticks.clear();
  taskBulkUpdateComplete.pipe(takeUntilDestroyed()).subscribe(reload);
  return { ticks, openBulkUpdateDialog: (): void => void dialogs.open(import('./task-bulk-update.dialog')) };
}
