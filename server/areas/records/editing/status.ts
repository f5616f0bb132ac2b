import { recordAddresses } from '../../../../src/app/records/record-addresses.model.ts';
import { wholeNumber } from '../../../platform/read.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import { fieldChanges, writeHistory } from '../../history/history.service.ts';
import { announceChange, announceContact } from '../announce.service.ts';
import { contactStatuses, stayStatuses } from '../choices.ts';
import { changesInWords, contactStatus, stayStatus } from '../record-fields.ts';
import { contacts, findContact, findStay, stays, type Stay } from '../records.service.ts';

/** Status and record type, which have controls of their own. */
export function addStatusChanges(server: Server): void {
  const { store } = server;

  server.post('/guest/updateGuestStatusFlag', 'recordManager', ({ customer, user, query }) => {
    const stay = findStay(store, customer.id, wholeNumber(query['customerGuestInstanceId'], 'customerGuestInstanceId'));
    const statusFlag = wholeNumber(query['statusFlagId'], 'statusFlagId');
    if (!stayStatuses.some(({ statusflag }) => statusflag === statusFlag))
      throw new Refusal(400, 'There is no such status');
    const changed = stays(store).update(stay.id, { statusFlag });
    writeHistory(store, { user }, 'stay', stay.id, changesInWords(store, [stayStatus], stay, changed));
    announceChange(server, customer.id, [{ guestId: stay.id }], { by: user });
    return { result: 'Status saved' };
  });

  server.post('/guest/updateContactStatusFlag', 'recordManager', ({ customer, user, query }) => {
    const contact = findContact(store, customer.id, wholeNumber(query['gmId'], 'gmId'));
    const statusId = wholeNumber(query['successorId'], 'successorId');
    if (!contactStatuses.some(({ successorId }) => successorId === statusId))
      throw new Refusal(400, 'There is no such status');
    const changed = contacts(store).update(contact.id, { statusId });
    writeHistory(store, { user }, 'contact', contact.id, changesInWords(store, [contactStatus], contact, changed));
    announceContact(server, contact, user);
    return { result: 'Status saved' };
  });

  server.post(recordAddresses.recordType, 'updateRecord', ({ customer, user, body }) => {
    const stay = findStay(store, customer.id, wholeNumber(body['customerGuestInstanceId'], 'customerGuestInstanceId'));
    const type = wholeNumber(body['guestinstancetypeId'], 'guestinstancetypeId');
    const linked = stay.masterId !== null || stays(store).by('masterId', stay.id).length > 0;
    if (type !== stay.guestinstancetypeId && (linked || (type !== 1 && type !== 2))) {
      throw new Refusal(400, linked ? 'The record type follows from the linked stays' : 'There is no such record type');
    }
    const changed = stays(store).update(stay.id, { guestinstancetypeId: type as 1 | 2 });
    const words = ({ guestinstancetypeId }: Stay) => ['Single', 'Parent', 'Child'][guestinstancetypeId - 1];
    writeHistory(store, { user }, 'stay', stay.id, fieldChanges([['Record Type', words]], stay, changed));
    announceChange(server, customer.id, [{ guestId: stay.id }], { by: user });
    return { result: 'Record type saved' };
  });
}
