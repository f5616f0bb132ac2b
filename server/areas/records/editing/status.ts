import { recordAddresses } from '../../../../src/app/records/record-addresses.model.ts';
import type { RecordData } from '../../../../src/app/records/open-record.model.ts';
import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { dayIn, dayPlus, shownDay, todayOf, zoneOf } from '../../../platform/days.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { field } from '../../../platform/fields.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import type { Store } from '../../../platform/store.ts';
import { transactions, writeChanges } from '../../history/history.service.ts';
import { tellUnbilled } from '../../invoices/items/cancelled-stay.service.ts';
import { followStay } from '../../tasks/planning/following.service.ts';
import { announceChange, announceContact, tellResults } from '../announce.service.ts';
import { contactStatus, stayFields, stayStatus } from '../record-fields.ts';
import { contacts, ownContacts, ownStays, stayRights, stays, type Stay } from '../records.service.ts';
import { checkStillFree, tellWhoKeepsRoom } from './availability.service.ts';
import { changeStatus } from './booking.service.ts';
import { mayEdit } from './rules.ts';

const stay = field.record(ownStays).sentAs('customerGuestInstanceId');
const recordType = field.oneOf([1, 2, 3]).titled('Record Type', (type) => ['Single', 'Parent', 'Child'][type - 1]);

/** Status and record type, which have controls of their own. */
export function addStatusChanges(server: Server): void {
  const { store } = server;

  const ofStay = { stay, statusFlag: stayStatus.sentAs('statusFlagId') };
  server.post('/guest/updateGuestStatusFlag', 'recordManager', ofStay, (call) => {
    const { stay: before, statusFlag } = call.sent;
    checkStillFree(call, before, { ...before, statusFlag });
    changeStatus(call, before, statusFlag);
    followStay(server, call, before);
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
    const linked = before.masterId !== null || stays(store).by('masterId', before.id).length > 0;
    if (guestinstancetypeId !== before.guestinstancetypeId && (linked || guestinstancetypeId === 3))
      throw new Refusal(400, 'The record type follows from the linked stays');
    const after = stays(store).update(before.id, { guestinstancetypeId });
    writeChanges(call, 'stay', { guestinstancetypeId: recordType }, before, after);
    announceChange(server, [after], { by: call.user });
    return { result: 'Record type saved' };
  });
}

/** On which day a stay ends whose guest leaves on this one: a night that was begun is slept. */
const lastDay = ({ arrival }: Stay, day: string) => (arrival < day ? day : dayPlus(day, { days: 1 }));

/** Who may edit the stay has been asked whether it begins or ends today. */
function tellBilledDays(server: Server, call: Call, stay: Stay, statusFlag: number): void {
  if (mayEdit(call)) return;
  const { id, customerId, arrival, departure } = stay;
  const today = todayOf(call.store, customerId);
  const isOver = statusFlag === StayStatus.checkedOut;
  const billed =
    (statusFlag === StayStatus.checkedIn && arrival > today && `billed from ${shownDay(arrival)} only`) ||
    (isOver && departure > lastDay(stay, today) && `still billed until ${shownDay(departure)}`) ||
    (isOver && departure < today && `billed until ${shownDay(departure)} only`);
  if (!billed) return;
  const text = `The stay is ${billed}: if that is wrong, somebody who may edit it has to change its ${isOver ? 'departure' : 'arrival'}.`;
  tellResults(server, call, stayRights, id, [{ notificationtypeId: 2, icon: 'payments', text }]);
}

/** The booked days in whose place an early check-in or check-out has put its own, for whoever takes that back. */
export function replacedDays(store: Store, stay: Stay): RecordData['replacedDays'] {
  const isOver = stay.statusFlag === StayStatus.checkedOut;
  if (!isOver && stay.statusFlag !== StayStatus.checkedIn) return undefined;
  const changes = transactions(store)
    .by('subject', `stay ${stay.id}`)
    .flatMap(({ at, details }) => details.map((change) => ({ ...change, at })));
  const replaced = (key: 'arrival' | 'departure', putOn: (day: string) => string) => {
    const last = changes.findLast(({ fieldname }) => fieldname === stayFields[key].parts.title);
    if (!last?.oldvalue) return undefined;
    const booked = last.oldvalue.split('-').reverse().join('-');
    return booked > stay[key] && stay[key] === putOn(dayIn(zoneOf(store, stay.customerId), last.at))
      ? booked
      : undefined;
  };
  return {
    SessionStartDate: replaced('arrival', (day) => day),
    SessionEndDate: isOver ? replaced('departure', (day) => lastDay(stay, day)) : undefined,
  };
}
