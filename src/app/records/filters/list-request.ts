import type { SessionUser } from '../../core/session/session.model';
import { listedIds } from '../../core/stored-values.model';
import { type RecordView, viewStatuses } from '../../record-views/record-view.model';
import type { ContactFilter, ContactQuickFilter, RecordFilter, RecordQuickFilter } from './record-filters.model';

/** Arguments of a single call. They are sent together with the stored filter. */
export interface ListArguments extends Partial<RecordQuickFilter>, Partial<ContactQuickFilter> {
  customerrecordviewId?: number | null;
  /** The position of the view among the user's views. The server returns it with the number of alerts. */
  index?: number;
  page?: number;
  /** Loads the stays of a view that need attention, only to count them. The shown list doesn't change. */
  alertCount?: boolean;
  /** Loads the contacts only to count their alerts. The shown list doesn't change. */
  contactAlerts?: boolean;
}

/** The body of a request for a list. It also contains all fields of the stored filter. */
export interface RecordListRequest extends ListArguments {
  url: string;
  customerId: number;
  userId: number;
  guestStatus?: number[] | null;
  onlycompanyrecords?: number;
  lnkuserids?: number[];
  [filter: string]: unknown;
}

type User = Pick<SessionUser, 'customerId' | 'userId'>;

/** The fields that a record view adds to each request for its stays. Empty if the user doesn't have this view. */
export function viewFields(view: RecordView | undefined, { guestStatus }: RecordFilter): Partial<RecordListRequest> {
  if (!view) return {};
  return {
    onlycompanyrecords: view.onlycompanyrecords,
    lnkuserids: listedIds(view.lnkuserids),
    guestStatus: guestStatus?.length ? guestStatus : viewStatuses(view).byDefault,
  };
}

/**
 * Removes the status fields from a filter, for a search in all statuses. `filterBy` is removed too, because its presets exclude
 * guests who have left.
 */
export const anyStatus = { guestStatus: undefined, filterBy: undefined } satisfies RecordFilter;

/**
 * Builds the request for stays. Later sources override earlier ones: the stored filter, the record view, the search, the
 * arguments of the call.
 */
export function stayListRequest(
  { customerId, userId }: User,
  view: RecordView | undefined,
  stored: { filter: RecordFilter; quick: Partial<RecordQuickFilter> },
  call: ListArguments,
): RecordListRequest {
  const { allStatuses, ...quick } = { ...stored.quick, ...call };
  return {
    ...stored.filter,
    customerId,
    userId,
    ...viewFields(view, stored.filter),
    ...(allStatuses && view && { ...anyStatus, guestStatus: viewStatuses(view).all }),
    ...quick,
    url: '/guest/getGuests',
    customerrecordviewId: call.customerrecordviewId,
    index: call.index,
  };
}

export function contactListRequest(
  { customerId, userId }: User,
  stored: { filter: ContactFilter; quick: Partial<ContactQuickFilter> },
  call: ListArguments,
): RecordListRequest {
  return {
    ...stored.filter,
    customerId,
    userId,
    ...stored.quick,
    ...call,
    url: '/contacts/getContacts',
    customerrecordviewId: call.customerrecordviewId,
    index: call.index,
  };
}
