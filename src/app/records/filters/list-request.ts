import type { SessionUser } from '../../core/session.model';
import { listedIds } from '../../core/stored-values.model';
import { type RecordView, viewStatuses } from '../../record-views/record-view.model';
import type { ContactFilter, ContactQuickFilter, RecordFilter, RecordQuickFilter } from './record-filters.model';

/** What one call adds to what is stored; every field of it goes into the request. */
export interface ListArguments extends Partial<RecordQuickFilter>, Partial<ContactQuickFilter> {
  customerrecordviewId?: number | null;
  /** The place of the view among the user's views; comes back with its alert count. */
  index?: number;
  page?: number;
  /** Asks for the stays of a view that need attention, beside the list. */
  alertCount?: boolean;
  /** Asks for the contacts for the sake of their alerts, beside the list. */
  contactAlerts?: boolean;
}

/** The body of a list request: besides these fields, all of the stored filter. */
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

/** What the record view says about every list of its stays; nothing for a view that the user doesn't have. */
export function viewFields(view: RecordView | undefined, { guestStatus }: RecordFilter): Partial<RecordListRequest> {
  if (!view) return {};
  return {
    onlycompanyrecords: view.onlycompanyrecords,
    lnkuserids: listedIds(view.lnkuserids),
    guestStatus: guestStatus?.length ? guestStatus : viewStatuses(view).byDefault,
  };
}

/** What a search in all statuses drops of a filter: its presets leave out who has left. */
export const anyStatus = { guestStatus: undefined, filterBy: undefined } satisfies RecordFilter;

/** Later sources win: the view's filter, the view, the quick search, the call. */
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
