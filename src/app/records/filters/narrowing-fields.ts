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
 * The fields by which a filter changes what the view lists. Its statuses do when they aren't those that the view lists anyway.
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
