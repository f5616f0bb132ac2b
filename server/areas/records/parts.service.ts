import type { Right } from '../../../src/app/core/rights.model.ts';
import type { RecordDataType, RecordDetails, RecordUpdateReply } from '../../../src/app/records/open-record.model.ts';
import type { Caller } from '../../platform/credentials.ts';
import { perServer } from '../../platform/per-server.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { RequestCall, Server } from '../../platform/server.ts';
import type { Contact, Stay } from './records.service.ts';

/** The record that a page shows, which the caller may see. */
export interface OpenRecord {
  contact: Contact;
  /** Absent on a contact's page. */
  stay: Stay | undefined;
  /** The open stay, or those of the open contact that the caller may see. */
  stays: Stay[];
}

interface RecordPart {
  /** Who lacks the right is sent `empty`: a page asks for its parts whatever it shows. */
  shownTo?: { right: Right; empty: RecordDetails };
  read(record: OpenRecord, caller: Caller): RecordDetails;
  saved?: { right: Right; by(call: RequestCall): RecordUpdateReply };
}

const parts = perServer(() => new Map<number, RecordPart>());

/**
 * A record page asks for the parts of its record one by one (`getGuestDetails`) and saves them one by one
 * (`/guest/updateGuestDetails`). An area with a panel of its own gives it a number in `RecordDataType` and a field in
 * `RecordDetails`, and calls this in its `setUp`. After a change, `announceStays` makes open pages ask again.
 */
export function addRecordPart(server: Server, datatype: RecordDataType, part: RecordPart): void {
  if (parts(server).has(datatype)) throw new Error(`A record has a part ${datatype} already`);
  parts(server).set(datatype, part);
}

export function findRecordPart(server: Server, datatype: number): RecordPart {
  const part = parts(server).get(datatype);
  if (!part) throw new Refusal(400, `A record has no part ${datatype}`);
  return part;
}
