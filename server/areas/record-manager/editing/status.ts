/*
 * Adds the requests that change the status of a stay, the status of a contact and the record type
 * of a stay. The two status requests pass the change on to the services that also handle other
 * edits. The record type has no such service, so its request checks the links, stores the type,
 * writes the history and announces the change itself, in this order.
 */
import { recordAddresses } from '../../../../src/app/records/record-addresses.model.ts';
import { field } from '../../../platform/fields.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import { writeChanges } from '../../history/history.service.ts';
import { offerChargeUpdates } from '../../invoices/changed-stays/charge-updates.service.ts';
import { announceChange } from '../../records/announce.service.ts';
import { ownContacts, ownStays, stays } from '../../records/records.service.ts';
import { changeContact } from '../change-contact.service.ts';
import { contactStatus, stayStatus } from '../record-fields.ts';
import { setStayStatus } from './status.service.ts';

const stay = field.record(ownStays).sentAs('customerGuestInstanceId');
/**
 * The types start at 1 and the list of titles at 0, so type 2 gives the title at index 1,
 * "Parent".
 */
const recordType = field.oneOf([1, 2, 3]).titled('Record Type', (type) => ['Single', 'Parent', 'Child'][type - 1]);

/** Status and record type are not part of the details form: they have their own controls and requests. */
export function addStatusChanges(server: Server): void {
  const { store } = server;

  const ofStay = { stay, statusFlag: stayStatus.sentAs('statusFlagId') };
  server.post('/guest/updateGuestStatusFlag', 'recordManager', ofStay, (call) => {
    const { stay, statusFlag } = call.sent;
    setStayStatus(server, call, stay, statusFlag);
    // The question whether to update the charges. After the answer, the user reads what a leaving guest has to pay.
    return { result: 'Status saved', ...offerChargeUpdates(server, call, stay.id) };
  });

  const ofContact = {
    contact: field.record(ownContacts).sentAs('gmId'),
    statusId: contactStatus.sentAs('successorId'),
  };
  server.post('/guest/updateContactStatusFlag', ['recordManager', 'contactManager'], ofContact, (call) => {
    const { contact, statusId } = call.sent;
    changeContact(server, call, contact, { statusId });
    return { result: 'Status saved' };
  });

  server.post(recordAddresses.recordType, 'updateRecord', { stay, guestinstancetypeId: recordType }, (call) => {
    const { stay: before, guestinstancetypeId } = call.sent;
    // A stay is linked if it has a master or is the master of at least one other stay.
    const linked = before.masterId !== null || stays(store).by('masterId', before.id).length > 0;
    // Sending the stored type again is accepted, even for a linked stay. An unlinked stay can
    // change between 1 and 2, but 3 is refused because a child needs a master.
    if (guestinstancetypeId !== before.guestinstancetypeId && (linked || guestinstancetypeId === 3))
      throw new Refusal(400, 'The record type depends on the linked stays, so you can not choose it');
    const after = stays(store).update(before.id, { guestinstancetypeId });
    // Needs the stay from before and after the update, to record the old and the new type.
    writeChanges(call, 'stay', { guestinstancetypeId: recordType }, before, after);
    announceChange(server, [after], { by: call.user });
    return { result: 'Record type saved' };
  });
}
