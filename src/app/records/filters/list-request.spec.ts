/*
 * Checks which source wins when a list request is built from the user, the record view, the stored
 * filter, the stored search and the arguments of the call. The requests for stays are rows of one
 * table, most of which share a view and its expected fields; the request for contacts has its own
 * test.
 */
import type { RecordView } from '../../record-views/record-view.model';
import { contactListRequest, type ListArguments, stayListRequest } from './list-request';
import type { RecordFilter, RecordQuickFilter } from './record-filters.model';

const user = { customerId: 3, userId: 8 };
/**
 * Statuses 2 and 4 are defaults and 3 isn't, so the expected lists tell the two kinds apart: [2,
 * 4] by default and [2, 4, 3] for a search in all statuses. The user ids and some flags are text
 * here, but the request must hold numbers.
 */
const view = {
  customerrecordviewId: 7,
  onlycompanyrecords: 1,
  lnkuserids: '8,12',
  lnkstatusflag:
    '[{"statusflag":"2","defaultstatus":1,"statuses":1},{"statusflag":"3","defaultstatus":0,"statuses":1},{"statusflag":4,"defaultstatus":1}]',
} as RecordView;
const call: ListArguments = { customerrecordviewId: 7 };
const ofView = {
  customerId: 3,
  userId: 8,
  onlycompanyrecords: 1,
  lnkuserids: [8, 12],
  customerrecordviewId: 7,
  url: '/guest/getGuests',
};

describe('the request for a list', () => {
  // Each row holds the title, the view, the stored filter, the stored search, the arguments of the
  // call and the expected request.
  const cases: [string, RecordView | undefined, RecordFilter, Partial<RecordQuickFilter>, ListArguments, object][] = [
    ['contains the default statuses of the view', view, {}, {}, call, { ...ofView, guestStatus: [2, 4] }],
    [
      'contains the statuses that the user has chosen in the filter',
      view,
      { guestStatus: [3] },
      {},
      call,
      { ...ofView, guestStatus: [3] },
    ],
    [
      'contains the default statuses of the view if the filter has an empty list of statuses',
      view,
      { guestStatus: [] },
      {},
      call,
      { ...ofView, guestStatus: [2, 4] },
    ],
    [
      'takes the order from the search, not from the filter',
      view,
      { orderBy: 'lastName', companyId: 5 },
      { orderBy: 'arrival', nameSearch: 'ann' },
      call,
      { ...ofView, guestStatus: [2, 4], companyId: 5, orderBy: 'arrival', nameSearch: 'ann' },
    ],
    [
      'contains all statuses of the view if the user searches in all statuses',
      view,
      { guestStatus: [2], filterBy: 'currentlyStaying' },
      { nameSearch: 'ann', allStatuses: true },
      call,
      { ...ofView, guestStatus: [2, 4, 3], nameSearch: 'ann' },
    ],
    [
      'prefers the arguments of the call to the stored filter and search',
      view,
      {},
      { orderBy: 'lastName', orderType: 'ASC' },
      { ...call, orderBy: 'departure', page: 2, index: 1 },
      { ...ofView, guestStatus: [2, 4], orderBy: 'departure', orderType: 'ASC', page: 2, index: 1 },
    ],
    [
      'leaves out the fields of a view that the user no longer has',
      undefined,
      { guestStatus: [3] },
      {},
      call,
      { customerId: 3, userId: 8, guestStatus: [3], customerrecordviewId: 7, url: '/guest/getGuests' },
    ],
  ];
  it.each(cases)('%s', (_what, itsView, filter, quick, its, expected) => {
    // `toEqual` ignores members that are undefined, so a row needn't name an absent `index` or the
    // `filterBy` that a search in all statuses removes.
    expect(stayListRequest(user, itsView, { filter, quick }, its)).toEqual(expected);
  });

  it('for contacts contains the filter of the contact list', () => {
    const stored = { filter: { contactActiveStatus: 1 as const }, quick: { contactName: 'bo' } };
    // The name in the call, "bob", replaces the stored "bo", while the active status still comes
    // from the stored filter.
    expect(contactListRequest(user, stored, { contactName: 'bob' })).toEqual({
      customerId: 3,
      userId: 8,
      contactActiveStatus: 1,
      contactName: 'bob',
      url: '/contacts/getContacts',
    });
  });
});
