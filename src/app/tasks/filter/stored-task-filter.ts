import { readStored, store } from '../../core/preferences';
import type { TaskCalendarControls } from '../calendar/task-calendar.model';
import type { TaskFilter } from './task-filter.model';

/** One record on the device, which outlives a sign-out: the filter replaces it whole, the calendar merges its settings. */
type StoredTaskFilter = TaskFilter & Partial<TaskCalendarControls>;

const key = 'taskFilters';

export const readTaskFilter = async (): Promise<StoredTaskFilter> => ({ ...(await readStored<StoredTaskFilter>(key)) });

export const storeTaskFilter = (filter: StoredTaskFilter): Promise<void> => store(key, filter);

/** Only the calendar's settings stay. */
export async function clearTaskFilter(): Promise<void> {
  const { searchStr, periodLength, taskOverdueLimit, showTaskOverdue, startDate, showUnassignedTasks } =
    await readTaskFilter();
  await storeTaskFilter({ searchStr, periodLength, taskOverdueLimit, showTaskOverdue, startDate, showUnassignedTasks });
}
