import { type RecordView, viewStatuses } from '../../record-views/record-view.model';
import type { RecordFilter } from './record-filters.model';

const narrowing = [
  'filterBy',
  'guestStatus',
  'excludeAttention',
  'instanceTypeId',
  'arriveDate',
  'departDate',
  'companyId',
  'payeeId',
  'loyaltyTypes',
  'roomTypeId',
  'buildingFilter',
  'labels',
] as const;

export type NarrowingField = (typeof narrowing)[number];

/**
 * The fields of a filter that make the list shorter than the record view's own list. The statuses count only if they differ
 * from the view's default statuses.
 */
export function narrowingFields(filter: RecordFilter, view: RecordView | undefined): NarrowingField[] {
  const own = view ? viewStatuses(view).byDefault : [];
  return narrowing.filter((name) => {
    const value = filter[name];
    if (name === 'guestStatus')
      return Boolean(filter.guestStatus?.length) && String(filter.guestStatus?.toSorted()) !== String(own.toSorted());
    return Array.isArray(value) ? value.length > 0 : Boolean(value);
  });
}
