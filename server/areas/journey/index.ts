/*
 * Connects the journey to the server. As a part of a record, it returns the timeline when read and
 * resolves the sent entries when saved. Set-up also registers the e-mail import, the room history
 * and the check for attachment downloads. Both resolving and downloading go through `ownEntries`,
 * which ties an entry to a stay, contact or room that the user may see.
 */
import { may } from '../../../src/app/core/session/rights.model.ts';
import { RecordDataType, type RecordUpdateReply } from '../../../src/app/records/open-record.model.ts';
import { recordAddresses } from '../../../src/app/records/record-addresses.model.ts';
import type { Area } from '../../platform/area.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field, read } from '../../platform/fields.ts';
import type { Asker } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import { allowDownloads } from '../files/attachments.service.ts';
import { addRecordPart } from '../records/parts.service.ts';
import { importEmail } from './email-import.ts';
import { journeyEntries, journeyRooms, ownEntries, resolveEntry } from './journey.service.ts';
import { addNotes, journeyWriters } from './notes.ts';
import { addSampleRoomNotes } from './sample-room-notes.ts';
import { addSampleJourneys } from './sample.ts';
import { entriesOf, timelineOf } from './timeline.service.ts';
import { addJourneyTokens } from './tokens.ts';

/**
 * The journey lists what has happened to a stay, a contact or a room: messages, requests, surveys, notes and imported e-mails.
 */
export const journeyArea: Area = {
  name: 'journey',
  setUp(server) {
    addRecordPart(server, RecordDataType.journey, {
      read: (record, caller) => ({ guestjourneytab: timelineOf(server, record, caller) }),
      saved: { right: 'recordJourney', by: (call, sent) => resolveEntries(server, call, sent) },
    });
    // Voice recordings of guests are in an external file store, like their pictures.
    server.policy.allow({ 'media-src': ['https:'] });
    allowDownloads(server, showsAttachment);
    addNotes(server);
    addJourneyTokens(server);
    server.post(recordAddresses.importEmail, journeyWriters, (call) => importEmail(server, call));
    // The right `admin` alone isn't enough, because `journeyRooms` also excludes users with a
    // company limit.
    server.post('/customerTablet/roomHistory', 'admin', { customerTabletId: field.record(journeyRooms) }, (call) =>
      entriesOf(server, call, ['room', call.sent.customerTabletId.id]).reverse(),
    );
  },
  sample(server, start) {
    addSampleJourneys(server);
    addSampleRoomNotes(server, start);
  },
};

/**
 * One reachable entry that lists the attachment is enough, even if others that list it are out of
 * reach. An id that no entry lists gives false.
 */
function showsAttachment(asker: Asker, id: number): boolean {
  if (!may(asker.user, 'recordJourney')) return false;
  return journeyEntries(asker.store)
    .filter(({ details }) =>
      Boolean(details.attachments?.some(({ messageAttachmentId }) => messageAttachmentId === id)),
    )
    .some(ownEntries.reachedBy(asker));
}

/**
 * Orders arrive as objects with an `orderId`, which `done` unwraps, so that all its lists hold
 * plain entries and can be joined.
 */
const entries = field.list(field.record(ownEntries));

/** The console sends each type of entry in a separate list. */
const done = {
  guestResponses: entries,
  guestComments: entries,
  guestSubjects: entries,
  responseGroups: entries,
  guestOrders: field.list({ orderId: field.record(ownEntries) }).map((orders) => orders.map(({ orderId }) => orderId)),
};

/** Resolves the entries that the request contains. */
function resolveEntries(server: Server, call: Call, sent: unknown): RecordUpdateReply {
  // The flag is split off here because everything left in `lists` is flattened into entries.
  const { taskCompeleted, ...lists } = read(call, { ...done, taskCompeleted: field.flag() }, sent);
  for (const entry of Object.values(lists).flat()) {
    // Only an open entry is refused. One that is already resolved passes, and `resolveEntry` then
    // leaves it as it is.
    if (!entry.status && entry.details.documentInstanceId)
      throw new Refusal(400, 'This document waits for a counter-signature');
    // An entry sent in two lists is resolved once, because `resolveEntry` checks the stored
    // status. The flag reaches the steps registered with `onResolved` as `closeTask`.
    resolveEntry(server, entry, call.user, Boolean(taskCompeleted));
  }
  return { result: 'Journey updated' };
}
