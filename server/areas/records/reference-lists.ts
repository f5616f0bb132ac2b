/*
 * Registers routes that answer with choice lists, the same for every customer except where a
 * record view narrows the stay statuses, and one route that tells whether a record may be opened.
 */
import { recordAddresses } from '../../../src/app/records/record-addresses.model.ts';
import type { RecordStatus } from '../../../src/app/records/record.model.ts';
import { isOn, wholeNumber } from '../../platform/read.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import { findView } from '../record-views/record-view.service.ts';
import { contactStatuses, contactTypes, instanceTypes, messageWorkflows, stayStatuses } from './choices.ts';
import { findContact, findStay } from './records.service.ts';

/** The short lists that forms and cards choose from, and whether a record may be opened. */
export function addReferenceLists(server: Server): void {
  const { store } = server;
  server.get('/guest/getCustomerStatuses', 'everyone', ({ query }) =>
    isOn(query['contacts']) ? contactStatuses : stayStatuses,
  );
  server.get('/guest/getCustomerStatusesByRecordView', 'everyone', ({ customer, query }): RecordStatus[] => {
    const view = findView(store, customer.id, wholeNumber(query['customerrecordviewId'], 'customerrecordviewId'));
    if (!view) throw new Refusal(404, 'There is no such record view');
    // With `statusFlag` holding 1 and 2 and `defaultstatusFlag` holding 2, status 1 gets
    // `defaultstatus` 0 and status 2 gets 1. Each status is copied because all requests share the
    // list.
    return stayStatuses
      .filter(({ statusflag }) => view.statusFlag.includes(statusflag))
      .map((status) => ({ ...status, defaultstatus: view.defaultstatusFlag.includes(status.statusflag) ? 1 : 0 }));
  });
  server.post(recordAddresses.contactTypes, 'everyone', () => contactTypes);
  server.post(recordAddresses.instanceTypes, 'everyone', () => instanceTypes);
  server.post('/guest/getWorkflowforToolTip', 'everyone', () => messageWorkflows);

  server.post('/checkGuestCustomer', 'everyone', ({ customer, user, body }) => {
    // Any other type, even a missing one, means a stay.
    const isContact = body['type'] === 'contact';
    // Checked before the lookup, so that without this right the answer doesn't reveal whether the
    // record exists.
    if (!isOn(user.security['recordManager'])) throw new Refusal(403, 'You do not have access to this record');
    // The result is unused: only an exception from these calls prevents the answer `allowed`.
    if (isContact) findContact(store, customer.id, wholeNumber(body['guestMasterId'], 'guestMasterId'));
    else findStay(store, customer.id, wholeNumber(body['guestId'], 'guestId'));
    return { status: 'allowed' };
  });
}
