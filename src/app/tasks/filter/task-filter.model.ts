import type { LabelFilterRow } from '../../label-filter/label-filter.model';

/** The filter of the task board and the calendar. It is stored on the device together with the calendar's settings. */
export interface TaskFilter {
  /** A task must meet at least one of these conditions. */
  generalFilter?: string[];
  taskStatusFilter?: string[];
  showArchived?: boolean;
  dateFilter?: string;
  customStartDate?: string;
  customEndDate?: string;
  taskSort?: string;
  confirmationNum?: string;
  nameSearch?: string;
  roomTypeId?: number;
  /** The users who have a row in the calendar. */
  memberOptions?: number;
  taskUsers?: number[];
  taskDepartments?: number[];
  building?: number[];
  rooms?: number[];
  labels?: LabelFilterRow[];
  /** The id of the saved filter on which this one is based. */
  selectedFilterId?: number | null;
}

export interface SavedTaskFilter {
  lnksavedguestfilterId: number;
  savedguestfiltername: string;
  savedguestfilterobject: TaskFilter;
}

export const taskFilterAddresses = { saved: '/tasks/getFilters', save: '/tasks/saveFilter' } as const;

export const ShowMe = { mine: '1', myDepartments: '2', madeByMe: '3', nobodys: '4', attention: '5' } as const;
export const Dates = {
  custom: '0',
  today: '1',
  tomorrow: '2',
  coming: '3',
  past: '4',
  overdue: '5',
  none: '6',
} as const;
export const Sort = { dueFirst: '1', dueLast: '2', newest: '7', oldest: '8', room: '9', status: '10' } as const;
export const MemberOption = { withTasks: 0, all: 1, active: 2, chosen: 3 } as const;

const criteria = {
  generalFilter: 'Show Me',
  taskStatusFilter: 'Status',
  showArchived: 'Show Archived',
  dateFilter: 'Dates',
  confirmationNum: 'Confirmation #',
  nameSearch: 'Name Search',
  taskUsers: 'Members',
  taskDepartments: 'Departments',
  roomTypeId: 'Room Type',
  building: 'Building',
  rooms: 'Rooms',
  labels: 'Labels',
} satisfies Record<
  Exclude<keyof TaskFilter, 'customStartDate' | 'customEndDate' | 'taskSort' | 'memberOptions' | 'selectedFilterId'>,
  string
>;

/** The labels of those filter fields that limit the list. */
export const taskCriteria = (filter: Partial<Record<keyof typeof criteria, unknown>>): string[] =>
  Object.entries(criteria)
    .filter(([name]) => [filter[name as keyof typeof criteria] || []].flat().length)
    .map(([, caption]) => caption);
