import { readStored, store } from '../../core/stored-input/preferences';
import type { TaskCalendarControls } from '../calendar/task-calendar.model';
import type { TaskFilter } from './task-filter.model';

/**
 * The task filter and the calendar's settings, in one entry on the device. It is kept when the user signs out. Saving the
 * filter replaces the entry, saving the settings changes only these.
 */
type StoredTaskFilter = TaskFilter & Partial<TaskCalendarControls>;

const key = 'taskFilters';

export const readTaskFilter = async (): Promise<StoredTaskFilter> => ({ ...(await readStored<StoredTaskFilter>(key)) });

export const storeTaskFilter = (filter: StoredTaskFilter): Promise<void> => store(key, filter);

/** Deletes the filter and keeps the calendar's settings. */
export async function clearTaskFilter(): Promise<void> {
  const { searchStr, periodLength, taskOverdueLimit, showTaskOverdue, startDate, showUnassignedTasks } =
    await readTaskFilter();
  await storeTaskFilter({ searchStr, periodLength, taskOverdueLimit, showTaskOverdue, startDate, showUnassignedTasks });
}
