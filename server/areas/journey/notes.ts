import { optionalNumber, optionalText, text, wholeNumber } from '../../platform/read.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { RequestCall, Server } from '../../platform/server.ts';
import { fullName } from '../core/employee.service.ts';
import { rooms } from '../rooms/rooms.service.ts';
import { addToJourney, journeyChanged, journeyEntries, type JourneySubject } from './journey.service.ts';
import { findContact, findStay } from '../records/records.service.ts';

/** The staff's notes on stays, contacts and rooms. */
export function addNotes(server: Server): void {
  const { store, files } = server;
  const write = ['recordJourney', 'manage', 'admin'] as const;

  const readNote = ({ body, customer }: RequestCall) => {
    const documentFile = optionalText(body['file'], 'file', 200) || null;
    if (documentFile && files.find(documentFile)?.customerId !== customer.id)
      throw new Refusal(400, 'There is no such file');
    return {
      subject: text(body['subject'], 'subject', 300),
      message: optionalText(body['comment'], 'comment', 10_000) ?? '',
      documentFile,
    };
  };

  server.post('/guestLog/addguestLog', write, (call) => {
    const { customer, user } = call;
    const details = { ...readNote(call), displayname: fullName(store, user.id) };
    const note = addToJourney(
      server,
      ...readSubject(server, call),
      { customerId: customer.id, type: 'log', details },
      user,
    );
    return { guestLogId: note.id };
  });

  server.post('/guestLog/editguestLog', write, (call) => {
    const note = journeyEntries(store).get(wholeNumber(call.body['guestLogId'], 'guestLogId'));
    if (note?.type !== 'log' || note.customerId !== call.customer.id) throw new Refusal(404, 'There is no such note');
    const { documentFile, ...texts } = readNote(call);
    // An edit that names no file keeps the one that is there.
    const details = { ...note.details, ...texts, ...(documentFile && { documentFile }) };
    journeyChanged(server, journeyEntries(store).update(note.id, { details }), call.user);
    return { guestLogId: note.id };
  });

  server.post('/requestComment', ['recordJourney', 'taskManager'], ({ body, customer, user }) => {
    const order = journeyEntries(store).get(wholeNumber(body['orderId'], 'orderId'));
    if (order?.type !== 'order' || order.customerId !== customer.id) throw new Refusal(404, 'There is no such request');
    const comment = optionalText(body['comment'], 'comment', 5000) ?? '';
    journeyChanged(server, journeyEntries(store).update(order.id, { details: { ...order.details, comment } }), user);
    return { status: 'saved' };
  });
}

/** The one stay, contact or room that a request is about. */
export function readSubject(
  { store }: Server,
  { body, customer }: Pick<RequestCall, 'body' | 'customer'>,
): [JourneySubject, number] {
  const id = (...names: string[]) => names.map((name) => optionalNumber(body[name], name)).find(Boolean);
  const stay = id('guestId', 'customerGuestInstanceId');
  if (stay) return ['stay', findStay(store, customer.id, stay).id];
  const contact = id('guestMasterId');
  if (contact) return ['contact', findContact(store, customer.id, contact).id];
  const room = rooms(store).get(id('customerTabletId') ?? 0);
  if (room?.customerId !== customer.id) throw new Refusal(400, 'Say which record this belongs to');
  return ['room', room.id];
}
