/*
 * Answers the requests that change a stay's status, a contact's status or a stay's record type.
 * Each handler receives its record already read by the field declarations, updates the store, and
 * then announces the change to others. A stay's status takes the longest path: the room is checked
 * first, and the messages that depend on the old status follow the change.
 */
import { recordAddresses } from '../../../../src/app/records/record-addresses.model.ts';
import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { shownDay, todayOf } from '../../../platform/days.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { field } from '../../../platform/fields.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import { writeChanges } from '../../history/history.service.ts';
import { tellUnbilled } from '../../invoices/items/cancelled-stay.service.ts';
import { followStay } from '../../tasks/planning/following.service.ts';
import { announceChange, announceContact, tellResults } from '../announce.service.ts';
import { contactStatus, stayStatus } from '../record-fields.ts';
import { contacts, ownContacts, ownStays, stayRights, stays, type Stay } from '../records.service.ts';
import { lastDay } from '../room-nights.service.ts';
import { checkStillFree, tellWhoKeepsRoom } from './availability.service.ts';
import { changeStatus } from './booking.service.ts';
import { mayEdit } from './rules.ts';

const stay = field.record(ownStays).sentAs('customerGuestInstanceId');
/**
 * The title is found by position: type 2 reads index 1, "Parent".
 */
const recordType = field.oneOf([1, 2, 3]).titled('Record Type', (type) => ['Single', 'Parent', 'Child'][type - 1]);

/** Status and record type, which have controls of their own. */
export function addStatusChanges(server: Server): void {
  const { store } = server;

  const ofStay = { stay, statusFlag: stayStatus.sentAs('statusFlagId') };
  server.post('/guest/updateGuestStatusFlag', 'recordManager', ofStay, (call) => {
    const { stay: before, statusFlag } = call.sent;
    // The check sees the stay as it would be with the new status, and has to come before
    // `changeStatus` so that a refusal leaves the stay as it was.
    checkStillFree(call, before, { ...before, statusFlag });
    changeStatus(call, before, statusFlag);
    followStay(server, call, before);
    // `before` still has to hold the old status here. Sending the same status again therefore
    // repeats neither this message nor the one about billed days.
    if (statusFlag === StayStatus.cancelled && before.statusFlag !== statusFlag) tellUnbilled(server, call, before);
    if (before.statusFlag !== statusFlag) tellBilledDays(server, call, before, statusFlag);
    tellWhoKeepsRoom(server, call, before);
    announceChange(server, [before], { by: call.user });
    return { result: 'Status saved' };
  });

  const ofContact = {
    contact: field.record(ownContacts).sentAs('gmId'),
    statusId: contactStatus.sentAs('successorId'),
  };
  server.post('/guest/updateContactStatusFlag', ['recordManager', 'contactManager'], ofContact, (call) => {
    const { contact, statusId } = call.sent;
    // The update runs while the arguments are evaluated, so `writeChanges` gets the old contact
    // and the new one to compare.
    writeChanges(
      call,
      'contact',
      { statusId: contactStatus },
      contact,
      contacts(store).update(contact.id, { statusId }),
    );
    announceContact(server, contact, call.user);
    return { result: 'Status saved' };
  });

  server.post(recordAddresses.recordType, 'updateRecord', { stay, guestinstancetypeId: recordType }, (call) => {
    const { stay: before, guestinstancetypeId } = call.sent;
    // A stay is linked if it has a master or is the master of others.
    const linked = before.masterId !== null || stays(store).by('masterId', before.id).length > 0;
    // Sending the current type again is accepted even for a linked stay. Type 3, "Child", can't be
    // chosen here, as this request sets no master.
    if (guestinstancetypeId !== before.guestinstancetypeId && (linked || guestinstancetypeId === 3))
      throw new Refusal(400, 'The record type follows from the linked stays');
    const after = stays(store).update(before.id, { guestinstancetypeId });
    writeChanges(call, 'stay', { guestinstancetypeId: recordType }, before, after);
    announceChange(server, [after], { by: call.user });
    return { result: 'Record type saved' };
  });
}

/** Who may edit the stay has been asked whether it begins or ends today. */
function tellBilledDays(server: Server, call: Call, stay: Stay, statusFlag: number): void {
  if (mayEdit(call)) return;
  const { id, customerId, arrival, departure } = stay;
  const today = todayOf(call.store, customerId);
  const isOver = statusFlag === StayStatus.checkedOut;
  // Yields the wording, or false if neither case applies. With today the 10th, checking in a stay
  // that arrives on the 12th gives "billed from" the 12th; an arrival on the 10th or earlier gives
  // no message.
  const billed =
    (statusFlag === StayStatus.checkedIn && arrival > today && `billed from ${shownDay(arrival)} only`) ||
    (isOver && departure > lastDay(stay, today) && `still billed until ${shownDay(departure)}`);
  if (!billed) return;
  const text = `The stay is ${billed}: if that is wrong, somebody who may edit it has to change its ${isOver ? 'departure' : 'arrival'}.`;
  tellResults(server, call, stayRights, id, [{ notificationtypeId: 2, icon: 'payments', text }]);
}
