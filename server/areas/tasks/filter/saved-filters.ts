/*
 * Keeps named task filters for each user and offers two endpoints, one that lists the asker's
 * filters by name and one that adds or changes a filter. A sent filter is checked against the
 * fields of the task list, then split into its labels and the rest. The list endpoint joins the
 * two again, so the client gets one filter object back.
 */
import {
  type SavedTaskFilter,
  type TaskFilter,
  taskFilterAddresses,
} from '../../../../src/app/tasks/filter/task-filter.model.ts';
import { users } from '../../../platform/accounts.ts';
import { field, read } from '../../../platform/fields.ts';
import { compareNames } from '../../../platform/lists.ts';
import { Owned, type OwnedRecord } from '../../../platform/owned.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import type { Store } from '../../../platform/store.ts';
import { labelTest } from '../../labels/label-filter.service.ts';
import { holdsLabelFilter } from '../../labels/value-holders.service.ts';
import { fullName } from '../../staff/staff.service.ts';
import { taskFilter } from './task-filter.service.ts';

interface StoredFilter extends OwnedRecord {
  userId: number;
  name: string;
  filter: Omit<TaskFilter, 'labels'>;
  /**
   * Kept apart from `filter` because `holdsLabelFilter` is given the name of this field.
   */
  labels: NonNullable<TaskFilter['labels']>;
}

const savedFilters = (store: Store) => store.collection<StoredFilter>('savedTaskFilters');
// Only the filter's user can change it. So the error names the user whom to ask before the label is deleted.
holdsLabelFilter(savedFilters, 'labels', {
  refuse: ({ name, userId }, store) =>
    users(store).get(userId)?.active
      ? `The saved task filter "${name}" of ${fullName(store, userId)} uses this label. Ask for a change, or make the label inactive`
      : '',
});

/** Users see only their own filters. */
const ownFilters = new Owned('filter', savedFilters, {
  reach:
    ({ user }) =>
    ({ userId }) =>
      userId === user.id,
});

const saving = {
  id: field.id().optional().like(0).sentAs('lnksavedguestfilterId'),
  name: field.text(100).titled('Task Filter Name').sentAs('savedguestfiltername'),
  /** Validated as a task filter, but stored as sent, because it also contains settings of the calendar. */
  record: field
    .keptAsSent()
    .map((sent, asker) => {
      // The result is dropped, and what gets stored comes from `sent`. Defaults that `taskFilter`
      // fills in, such as the sort order, are therefore not saved.
      labelTest(read(asker, taskFilter, sent).labels);
      const { labels, ...filter } = sent as TaskFilter;
      // Without a list of labels, an empty one is stored, so `labels` is an array in each saved
      // filter.
      return { filter, labels: Array.isArray(labels) ? labels : [] };
    })
    .sentAs('savedguestfilterobject'),
};

export function addSavedFilters(server: Server): void {
  server.post(taskFilterAddresses.saved, 'taskManager', {}, (call): SavedTaskFilter[] =>
    ownFilters
      .list(call)
      .sort((a, b) => compareNames(a.name, b.name))
      .map(({ id, name, filter, labels }) => ({
        lnksavedguestfilterId: id,
        savedguestfiltername: name,
        savedguestfilterobject: { ...filter, labels },
      })),
  );

  server.post(taskFilterAddresses.save, 'taskManager', saving, (call) => {
    const { store, user } = call;
    const { id, name, record } = call.sent;
    // A missing id or 0 means a new filter. Its name is compared only with the asker's own
    // filters, so two users can both have one called "Today".
    if (!id && ownFilters.by(call, 'name', name).length) throw new Refusal(400, 'Please enter a unique name');
    // The id is looked up through `ownFilters`, because `savedFilters` alone is not limited to the
    // asker. An update leaves `userId` and `customerId` as they were.
    const saved = id
      ? savedFilters(store).update(ownFilters.get(call, id).id, { name, ...record })
      : savedFilters(store).insert({ customerId: user.customerId, userId: user.id, name, ...record });
    return { lnksavedguestfilterId: saved.id };
  });
}
