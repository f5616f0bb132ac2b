/*
 * Sends a stored message for a rule. The records at hand decide whom it is about, `sendAbout`
 * sends a letter for each occasion, and the ids of message and records go back for the history.
 * When nobody is reached, a refusal takes the place of that result.
 */
import type { Call } from '../../../../platform/endpoint.ts';
import { Refusal } from '../../../../platform/refusal.ts';
import type { Server } from '../../../../platform/server.ts';
import { occasionsOf } from '../../../messages/occasions.service.ts';
import { type About, aboutRecord } from '../../../messages/render.service.ts';
import { newPress, sendStored } from '../../../messages/send.service.ts';
import { ownMessages, type StoredMessage } from '../../../messages/stored-messages.service.ts';
import type { ActionCall, Perform } from './action-call.ts';

/** Sends a stored message, as its button on the page of the record does. */
export const sendMessage: Perform = ({ server, call, action, record, kind }) => {
  const message = ownMessages.get(call, action.customermessageId!);
  // In the result, the contact is named only without a stay, and the room only without a contact.
  const { stay, contact, room } = record;
  sendAbout(server, call, message, aboutOf({ call, record, kind }));
  return {
    messageId: message.id,
    stayIds: stay ? [stay.id] : [],
    contactIds: !stay && contact ? [contact.id] : [],
    roomIds: !contact && room ? [room.id] : [],
  };
};

function aboutOf({ call, record, kind }: Pick<ActionCall, 'call' | 'record' | 'kind'>): About {
  const { customer, store } = call;
  const { stay, contact, room } = record;
  // An action on a contact writes to that contact even if there is a stay; otherwise the stay
  // comes first.
  const person = kind === 'contact' ? contact : (stay ?? contact);
  if (person) return aboutRecord(store, { customer }, person);
  if (!room) throw new Refusal(400, 'There is nobody to write to');
  return { customer, room };
}

/** One letter for each thing that the message is about, like each open invoice. Refuses when it reaches nobody. */
export function sendAbout(server: Server, call: Call, message: StoredMessage, about: About): void {
  // All letters of this call share one press, which is spread last and so replaces any in the
  // edits.
  const press = newPress();
  const outcomes = occasionsOf(server, call, about, message).map(({ about, edits, attachments }) =>
    sendStored(server, message, about, { edits: { ...edits, press }, attachments }),
  );
  // One success is enough, even if other letters failed.
  if (outcomes.some(({ success }) => success.length)) return;
  // Only the first reason is told. With no occasions at all there is none, and the general text is
  // used.
  const [reason] = outcomes.flatMap(({ fail, undefined: missed }) => [...fail, ...missed]);
  throw new Refusal(400, reason ? `${reason.contact}: ${reason.message}` : 'The message reached nobody');
}
