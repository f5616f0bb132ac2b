import { RecordDataType, type RecordUpdateReply } from '../../../src/app/records/open-record.model.ts';
import { recordAddresses } from '../../../src/app/records/record-addresses.model.ts';
import { list, record, wholeNumber } from '../../platform/read.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { RequestCall, Server } from '../../platform/server.ts';
import type { Area } from '../../platform/area.ts';
import { addRecordPart } from '../records/parts.service.ts';
import { importEmail } from './email-import.ts';
import { journeyEntries, resolveEntry } from './journey.service.ts';
import { addNotes } from './notes.ts';
import { addSampleJourneys } from './sample.ts';
import { timelineOf } from './timeline.service.ts';

/** What happened to a stay, a contact or a room: messages, requests, surveys, notes and imported mails. */
export const journeyArea: Area = {
  name: 'journey',
  setUp(server) {
    addRecordPart(server, RecordDataType.journey, {
      read: (record, caller) => ({ guestjourneytab: timelineOf(server, record, caller) }),
      saved: { right: 'recordJourney', by: (call) => resolveEntries(server, call) },
    });
    addNotes(server);
    server.post(recordAddresses.importEmail, ['recordJourney', 'manage', 'admin'], (call) => importEmail(server, call));
  },
  sample: addSampleJourneys,
};

/** Marks what the console names as done. Each kind of entry comes in a list of its own. */
function resolveEntries(server: Server, { body, customer, user }: RequestCall): RecordUpdateReply {
  const ids = ['guestResponses', 'guestComments', 'guestSubjects', 'responseGroups'].flatMap((name) =>
    list(body[name], name),
  );
  const orders = list(body['guestOrders'], 'guestOrders').map((order) => record(order, 'guestOrders')['orderId']);
  for (const id of [...ids, ...orders]) {
    const entry = journeyEntries(server.store).get(wholeNumber(id, 'id'));
    if (entry?.customerId !== customer.id) throw new Refusal(404, 'There is no such entry');
    resolveEntry(server, entry, user);
  }
  return { result: 'Journey updated' };
}
