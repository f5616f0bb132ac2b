import { RecordDataType, type RecordUpdateReply } from '../../../src/app/records/open-record.model.ts';
import { recordAddresses } from '../../../src/app/records/record-addresses.model.ts';
import type { Area } from '../../platform/area.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field, read } from '../../platform/fields.ts';
import type { Server } from '../../platform/server.ts';
import { addRecordPart } from '../records/parts.service.ts';
import { importEmail } from './email-import.ts';
import { ownEntries, resolveEntry } from './journey.service.ts';
import { addNotes, journeyWriters } from './notes.ts';
import { addSampleJourneys } from './sample.ts';
import { timelineOf } from './timeline.service.ts';

/** What happened to a stay, a contact or a room: messages, requests, surveys, notes and imported mails. */
export const journeyArea: Area = {
  name: 'journey',
  setUp(server) {
    addRecordPart(server, RecordDataType.journey, {
      read: (record, caller) => ({ guestjourneytab: timelineOf(server, record, caller) }),
      saved: { right: 'recordJourney', by: (call, sent) => resolveEntries(server, call, sent) },
    });
    addNotes(server);
    server.post(recordAddresses.importEmail, journeyWriters, (call) => importEmail(server, call));
  },
  sample: addSampleJourneys,
};

const entries = field.list(field.record(ownEntries));

/** Each kind of entry comes in a list of its own. */
const done = {
  guestResponses: entries,
  guestComments: entries,
  guestSubjects: entries,
  responseGroups: entries,
  guestOrders: field.list({ orderId: field.record(ownEntries) }).map((orders) => orders.map(({ orderId }) => orderId)),
};

/** Marks what the console names as done. */
function resolveEntries(server: Server, call: Call, sent: unknown): RecordUpdateReply {
  for (const entry of Object.values(read(call, done, sent)).flat()) resolveEntry(server, entry, call.user);
  return { result: 'Journey updated' };
}
