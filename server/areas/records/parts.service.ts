import type { Right } from '../../../src/app/core/session/rights.model.ts';
import type { RecordDataType, RecordDetails, RecordUpdateReply } from '../../../src/app/records/open-record.model.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field, type Sent } from '../../platform/fields.ts';
import type { Asker } from '../../platform/owned.ts';
import { perServer } from '../../platform/per-server.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import { contactOf, ownContacts, ownStays, type Contact, type Stay } from './records.service.ts';

/** A record that is open in the console. The user may see it. */
export interface OpenRecord {
  contact: Contact;
  /** Undefined if a contact is open. */
  stay: Stay | undefined;
  /** The open stay, or the stays of the open contact. Only those that the user may see. */
  stays: Stay[];
}

/** The id of a stay or of a contact. The other id is null. */
export const recordIds = {
  guestId: field.record(ownStays).optional(),
  guestMasterId: field.record(ownContacts).optional(),
};

export function openRecord(
  asker: Asker,
  { guestId: stay, guestMasterId: contact }: Sent<typeof recordIds>,
): OpenRecord {
  if (stay) return { stay, stays: [stay], contact: contactOf(asker.store, stay) };
  if (!contact) throw new Refusal(400, 'Say which record this is about');
  return { stay: undefined, stays: ownStays.by(asker, 'contactId', contact.id), contact };
}

interface RecordPart {
  /** Users without the right get `empty`, because the page asks for all parts. */
  shownTo?: { right: Right; empty: RecordDetails };
  read(record: OpenRecord, call: Call): RecordDetails;
  /** Saves the part. `sent` is the whole request: read it with the part's own fields. */
  saved?: { right: Right; by(call: Call, sent: Record<string, unknown>): RecordUpdateReply };
}

const parts = perServer(() => new Map<number, RecordPart>());

/**
 * A record page asks for the parts of its record one by one (`getGuestDetails`) and saves them one by one
 * (`/guest/updateGuestDetails`). An area with a panel of its own gives it a number in `RecordDataType` and a field in
 * `RecordDetails`, and calls this in its `setUp`. After a change, `announceChange` makes open pages ask again.
 */
export function addRecordPart(server: Server, datatype: RecordDataType, part: RecordPart): void {
  if (parts(server).has(datatype)) throw new Error(`A record has a part ${datatype} already`);
  parts(server).set(datatype, part);
}

export function getRecordPart(server: Server, datatype: number): RecordPart {
  const part = parts(server).get(datatype);
  if (!part) throw new Refusal(400, `A record has no part ${datatype}`);
  return part;
}
