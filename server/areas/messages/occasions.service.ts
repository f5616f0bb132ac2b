import type { MessageAttachment } from '../../../src/app/guest-messages/message.model.ts';
import type { Call } from '../../platform/endpoint.ts';
import { perServer } from '../../platform/per-server.ts';
import type { Server } from '../../platform/server.ts';
import { aboutRecord, type About } from './render.service.ts';
import type { Outgoing } from './send.service.ts';
import type { StoredMessage } from './stored-messages.service.ts';
import type { Stay } from '../records/records.service.ts';

/** What one letter is written for. */
export interface Occasion {
  /** Two stays may share one: it goes once. */
  name: string;
  about: About;
  edits?: Partial<Outgoing>;
  attachments?: MessageAttachment[];
}

type Finder = (call: Call, stay: Stay, message: StoredMessage) => Occasion[];

const finders = perServer(() => new Map<number, Finder>());

/**
 * For an area whose records a type of message is about: finds those that wait for the guest of a stay, so that the message
 * can be sent to many. Refuses with the reason where none does.
 */
export function addOccasions(server: Server, messageType: number, find: Finder): void {
  finders(server).set(messageType, find);
}

/** Any other message is about the stay itself. */
export function occasionsOf(server: Server, call: Call, stay: Stay, message: StoredMessage): Occasion[] {
  const find = finders(server).get(message.refCustomerMessageTypeId);
  return find?.(call, stay, message) ?? [{ name: `stay ${stay.id}`, about: aboutRecord(call.store, call, stay) }];
}
