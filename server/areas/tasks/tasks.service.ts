import { hangsOn, inField } from '../../platform/dependents.ts';
import { Owned } from '../../platform/owned.ts';
import type { Store, Stored } from '../../platform/store.ts';
import { companyLimit } from '../record-views/record-view.service.ts';
import { linkableStays } from '../records/records.service.ts';

export interface StoredTask extends Stored {
  customerId: number;
  issueDesc: string;
  departmentId: number;
  maintenancestatusId: number;
  archived: 0 | 1;
  /** Comments that nobody on the task has answered. */
  chatStatus: 0 | 1;
  stayId: number | null;
  roomId: number | null;
  /** ISO 8601 in UTC. */
  due: string | null;
  createdAt: string;
  people: { userId: number; responsible: 0 | 1 }[];
}

export const tasks = (store: Store) => store.collection<StoredTask>('tasks');

/** Who is limited to a company reaches the tasks of its stays only. */
export const ownTasks = new Owned('task', tasks, {
  reach: (asker) => (companyLimit(asker) ? ({ stayId }) => Boolean(linkableStays.find(asker, stayId)) : () => true),
});

hangsOn('stay', tasks, inField('stayId'), 'let go');
hangsOn('room', tasks, inField('roomId'), 'let go');
