/*
 * Keeps one dashboard filter per user, so that the dashboard can open as it was left. The filter
 * is stored as it was sent and is only cleaned when it is read: rows whose label has since been
 * deleted or changed its type are taken out of the answer, while the stored record stays as it is.
 */
import type { DashboardRoomFilter } from '../../../src/app/dashboard/dashboard.model.ts';
import type { LabelFilterRow } from '../../../src/app/label-filter/label-filter.model.ts';
import { todayOf } from '../../platform/days.ts';
import type { Asker, OwnedRecord } from '../../platform/owned.ts';
import type { Store } from '../../platform/store.ts';
import { ownLabels } from '../labels/labels.service.ts';
import { systemLabels } from '../labels/system-labels.service.ts';
import { withoutLabel } from '../labels/value-holders.service.ts';
import type { RoomFilter } from './requests.ts';

export type KeptFilter = Partial<DashboardRoomFilter>;

const lastFilters = (store: Store) =>
  store.collection<OwnedRecord & { userId: number; filter: KeptFilter }>('lastDashboardFilters');

/**
 * Stores the user's last filter. If it starts today, the date is left out, so that the dashboard opens at the present day next
 * time.
 */
export function rememberFilter({ store, user }: Asker, { startDate, asSent }: RoomFilter): void {
  // A key that is undefined disappears in `JSON.stringify`, so the comparison below sees no
  // difference between a missing date and one left out here.
  const filter = startDate === todayOf(store, user.customerId) ? { ...asSent, startDate: undefined } : asSent;
  const [last] = lastFilters(store).by('userId', user.id);
  // The first request inserts the user's record. Later ones write only if the text of the filter
  // differs, so reloading the same view causes no update.
  if (!last) lastFilters(store).insert({ customerId: user.customerId, userId: user.id, filter });
  else if (JSON.stringify(last.filter) !== JSON.stringify(filter)) lastFilters(store).update(last.id, { filter });
}

export function lastFilter(asker: Asker): KeptFilter {
  const [last] = lastFilters(asker.store).by('userId', asker.user.id);
  return last ? livingFilter(asker, last.filter) : {};
}

/** The rows of a label filter without those whose label was deleted or has another type now. */
export function livingRows(asker: Asker, rows: LabelFilterRow[] | undefined): LabelFilterRow[] {
  const isGone = ({ tagId, tagValueTypeId }: LabelFilterRow) => {
    const label = ownLabels.find(asker, tagId) ?? systemLabels.find((label) => label.tagId === tagId);
    return !label || label.tagValueTypeId !== tagValueTypeId;
  };
  const all = Array.isArray(rows) ? rows : [];
  // Starts from all rows and takes out each gone label in turn through `withoutLabel`, instead of
  // just filtering the rows. Anything but an array counts as no rows.
  return all.filter(isGone).reduce((left, { tagId }) => withoutLabel(left, Number(tagId)), all);
}

export function livingFilter(asker: Asker, kept: KeptFilter): KeptFilter {
  // Labels occur in the filter itself, in `roomLabels` and in the guest filter. All three must be
  // cleaned together, and `roomLabels` is rebuilt from the same rows as `labels`.
  const [labels, { filter }] = [livingRows(asker, kept.labels), kept];
  const guestFilter = filter?.guestFilter && {
    ...filter.guestFilter,
    labels: livingRows(asker, filter.guestFilter.labels),
  };
  return { ...kept, labels, roomLabels: { labels }, filter: filter && { ...filter, guestFilter } };
}
