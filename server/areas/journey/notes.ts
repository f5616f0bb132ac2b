/*
 * Adds the endpoints with which staff write and edit notes and comment on requests. The fields
 * turn the ids in a request into records that the caller may use, before a handler runs. The
 * rights in a route are only the first check: for notes on stays and contacts, `recordJourney` is
 * demanded as soon as the kind of record is known. `readSubject` offers the same choice of record
 * to uploads.
 */
import { demand } from '../../platform/endpoint.ts';
import { field, read, type Sent } from '../../platform/fields.ts';
import type { Asker } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import { optionalFile } from '../files/uploads.service.ts';
import { ownContacts, ownStays } from '../records/records.service.ts';
import { fullName } from '../staff/staff.service.ts';
import {
  addToJourney,
  changeEntry,
  journeyRooms,
  ownNotes,
  ownRequests,
  subjectOf,
  type JourneySubject,
} from './journey.service.ts';

/** The rights for writing notes. Notes on rooms are written by users who manage rooms. */
export const journeyWriters = ['recordJourney', 'manage', 'admin'] as const;

/**
 * Requests name a stay by either of two fields, and both are looked up in the same way.
 */
const stay = field.record(ownStays).optional();
const subjectFields = {
  guestId: stay,
  customerGuestInstanceId: stay,
  guestMasterId: field.record(ownContacts).optional(),
  customerTabletId: field.record(journeyRooms).optional(),
};

/**
 * Shared by adding and editing. A missing `comment` is read as an empty text, so an edit has to
 * send the text again to keep it.
 */
const noteFields = {
  subject: field.text(300),
  message: field.html(10_000).or('').sentAs('comment'),
  documentFile: optionalFile.sentAs('file'),
};

/** The notes that staff write on stays, contacts and rooms. */
export function addNotes(server: Server): void {
  const { store } = server;

  server.post('/guestLog/addguestLog', journeyWriters, { ...subjectFields, ...noteFields }, (call) => {
    const { customer, user } = call;
    const { subject, message, documentFile } = call.sent;
    const details = { subject, message, documentFile, displayname: fullName(store, user.id) };
    // `subjectIn` runs before `addToJourney` is called, so a refused request leaves no entry.
    const note = addToJourney(
      server,
      ...subjectIn(call, call.sent),
      { customerId: customer.id, type: 'log', details },
      user,
    );
    return { guestLogId: note.id };
  });

  const changedNote = { guestLogId: field.record(ownNotes), ...noteFields };
  server.post('/guestLog/editguestLog', journeyWriters, changedNote, (call) => {
    const { guestLogId: note, documentFile, ...texts } = call.sent;
    // The kind comes from the stored note, as an edit doesn't name the record.
    if (subjectOf(note.subject)[0] !== 'room') demand(call.user, 'recordJourney');
    // If an edit contains no file, the note keeps its file.
    changeEntry(server, note, { ...texts, ...(documentFile && { documentFile }) }, call.user);
    return { guestLogId: note.id };
  });

  const commented = { order: field.record(ownRequests).sentAs('orderId'), comment: field.exactText(5000).or('') };
  server.post('/requestComment', ['recordJourney', 'taskManager'], commented, ({ sent: { order, comment }, user }) => {
    changeEntry(server, order, { comment }, user);
    return { status: 'saved' };
  });
}

/** Reads the stay, contact or room to which an upload belongs. */
export const readSubject = (asker: Asker, sent: unknown) => subjectIn(asker, read(asker, subjectFields, sent));

/**
 * The first record named wins, in the order stay, contact, room: with stay 7 and room 2, the
 * result is `['stay', 7]`. The right is demanded even if a room is named too.
 */
function subjectIn({ user }: Asker, sent: Sent<typeof subjectFields>): [JourneySubject, number] {
  const named = sent.guestId ?? sent.customerGuestInstanceId;
  if (named || sent.guestMasterId) demand(user, 'recordJourney');
  if (named) return ['stay', named.id];
  if (sent.guestMasterId) return ['contact', sent.guestMasterId.id];
  if (sent.customerTabletId) return ['room', sent.customerTabletId.id];
  throw new Refusal(400, 'Say which record this belongs to');
}
