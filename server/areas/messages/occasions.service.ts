import type { MessageAttachment } from '../../../src/app/guest-messages/message.model.ts';
import type { Call } from '../../platform/endpoint.ts';
import { perServer } from '../../platform/per-server.ts';
import type { Server } from '../../platform/server.ts';
import type { Contact, Stay } from '../records/records.service.ts';
import type { About } from './render.service.ts';
import type { Outgoing } from './send.service.ts';
import type { StoredMessage } from './stored-messages.service.ts';

/** The records that a message is about. It is sent once for each of them. */
export interface Occasion {
  /** Two stays may share one: it goes once. */
  name: string;
  about: About;
  /** What its preview is filled in for, where staff may not read all of the letter. */
  shown?: About;
  edits?: Partial<Outgoing>;
  attachments?: MessageAttachment[];
}

/** `seen` are the attachments that the user has left in the preview, if there was one. */
type Finder = (call: Call, record: Stay | Contact, message: StoredMessage, seen?: MessageAttachment[]) => Occasion[];

const finders = perServer(() => new Map<number, Finder>());

/**
 * For an area whose records a type of message is about: finds those that wait for the guest of a stay, or for a contact.
 * Refuses with the reason where none does.
 */
export function addOccasions(server: Server, messageType: number, find: Finder): void {
  finders(server).set(messageType, find);
}

/** What the user who sends an invoice has seen of it. */
interface SeenInvoice {
  attachmentList: MessageAttachment[];
  timesSent: number | null;
}

/** For the area that keeps the invoices: a request may name one. It refuses one that has changed since it was seen. */
export const invoiceOccasion = perServer(
  (): { of?: (call: Call, invoiceId: number, message: StoredMessage, seen: SeenInvoice) => Occasion } => ({}),
);

/** Any other message is about the record itself. */
export function occasionsOf(
  server: Server,
  call: Call,
  about: About,
  message: StoredMessage,
  seen?: MessageAttachment[],
): Occasion[] {
  const record = about.stay ?? about.contact;
  const find = record && finders(server).get(message.refCustomerMessageTypeId);
  return find?.(call, record!, message, seen) ?? [{ name: `record ${record?.id}`, about }];
}
