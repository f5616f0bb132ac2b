import { field, read, type Sent } from '../../platform/fields.ts';
import type { Asker } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import { fullName } from '../core/employee.service.ts';
import { uploadedFile } from '../core/uploads.service.ts';
import { ownContacts, ownStays } from '../records/records.service.ts';
import { ownRooms } from '../rooms/rooms.service.ts';
import {
  addToJourney,
  journeyChanged,
  journeyEntries,
  ownNotes,
  ownRequests,
  type JourneySubject,
} from './journey.service.ts';

/** Rooms have notes too, which are written where rooms are managed. */
export const journeyWriters = ['recordJourney', 'manage', 'admin'] as const;

const stay = field.record(ownStays).optional();
const subjectFields = {
  guestId: stay,
  customerGuestInstanceId: stay,
  guestMasterId: field.record(ownContacts).optional(),
  customerTabletId: field.record(ownRooms).optional(),
};

const noteFields = {
  subject: field.text(300),
  message: field.exactText(10_000).or('').sentAs('comment'),
  documentFile: uploadedFile.optional().sentAs('file').like(null),
};

/** The staff's notes on stays, contacts and rooms. */
export function addNotes(server: Server): void {
  const { store } = server;

  server.post('/guestLog/addguestLog', journeyWriters, { ...subjectFields, ...noteFields }, (call) => {
    const { customer, user } = call;
    const { subject, message, documentFile } = call.sent;
    const details = { subject, message, documentFile, displayname: fullName(store, user.id) };
    const note = addToJourney(server, ...subjectIn(call.sent), { customerId: customer.id, type: 'log', details }, user);
    return { guestLogId: note.id };
  });

  server.post(
    '/guestLog/editguestLog',
    journeyWriters,
    { guestLogId: field.record(ownNotes), ...noteFields },
    (call) => {
      const { guestLogId: note, documentFile, ...texts } = call.sent;
      // An edit that names no file keeps the one that is there.
      const details = { ...note.details, ...texts, ...(documentFile && { documentFile }) };
      journeyChanged(server, journeyEntries(store).update(note.id, { details }), call.user);
      return { guestLogId: note.id };
    },
  );

  const commented = { order: field.record(ownRequests).sentAs('orderId'), comment: field.exactText(5000).or('') };
  server.post('/requestComment', ['recordJourney', 'taskManager'], commented, ({ sent: { order, comment }, user }) => {
    journeyChanged(server, journeyEntries(store).update(order.id, { details: { ...order.details, comment } }), user);
    return { status: 'saved' };
  });
}

/** The one stay, contact or room that the fields of an upload name. */
export const readSubject = (asker: Asker, sent: unknown) => subjectIn(read(asker, subjectFields, sent));

function subjectIn(sent: Sent<typeof subjectFields>): [JourneySubject, number] {
  const named = sent.guestId ?? sent.customerGuestInstanceId;
  if (named) return ['stay', named.id];
  if (sent.guestMasterId) return ['contact', sent.guestMasterId.id];
  if (sent.customerTabletId) return ['room', sent.customerTabletId.id];
  throw new Refusal(400, 'Say which record this belongs to');
}
