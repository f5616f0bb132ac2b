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
  /** Identifies the occasion. If several stays share one, the message is sent only once. */
  name: string;
  about: About;
  /** The data for the preview, if staff must not see everything that the message contains. */
  shown?: About;
  edits?: Partial<Outgoing>;
  attachments?: MessageAttachment[];
}

/** Finds the occasions of a message. `seen` are the attachments that the user has kept in the preview, if there was one. */
type Finder = (call: Call, record: Stay | Contact, message: StoredMessage, seen?: MessageAttachment[]) => Occasion[];

const finders = perServer(() => new Map<number, Finder>());

/**
 * Registers a type of message that isn't about the stay or contact itself, but for example about its documents. `find` returns
 * the records about which the guest gets the message, or throws an error with the reason if there are none.
 */
export function addOccasions(server: Server, messageType: number, find: Finder): void {
  finders(server).set(messageType, find);
}

/** The attachments and the number of sent messages that the user saw when sending an invoice. */
interface SeenInvoice {
  attachmentList: MessageAttachment[];
  timesSent: number | null;
}

/**
 * Set by the invoices area, because a request can name an invoice. Refuses an invoice that has changed since the user saw it.
 */
export const invoiceOccasion = perServer(
  (): { of?: (call: Call, invoiceId: number, message: StoredMessage, seen: SeenInvoice) => Occasion } => ({}),
);

/** The occasions of a message. By default, it is about the stay or contact itself. */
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
