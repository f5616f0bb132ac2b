import type { Call } from '../../../../platform/endpoint.ts';
import type { Server } from '../../../../platform/server.ts';
import { occasionsOf } from '../../../guest-messages/occasions.service.ts';
import { type About, aboutRecord } from '../../../guest-messages/render.service.ts';
import { newBatch, sendByItself } from '../../../guest-messages/send.service.ts';
import { ownMessages, type StoredMessage } from '../../../guest-messages/stored-messages.service.ts';
import { type ActionCall, NothingToDo, type Perform } from './action-call.ts';

/** Sends a stored message, like the button on the record's page. */
export const sendToRecord: Perform = ({ server, call, action, record, kind }) => {
  const message = ownMessages.get(call, action.customermessageId!);
  const { stay, contact, room } = record;
  if (!sendAbout(server, call, message, aboutOf({ call, record, kind }))) return undefined;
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
  const person = kind === 'contact' ? contact : (stay ?? contact);
  if (person) return aboutRecord(store, { customer }, person);
  if (!room) throw new NothingToDo('There is nobody to write to');
  return { customer, room };
}

/**
 * Sends one message for each item that it is about, e.g. each document. Returns false if it reaches nobody; the journey
 * then contains the reason. Refuses if there is currently no recipient.
 */
function sendAbout(server: Server, call: Call, message: StoredMessage, about: About): boolean {
  const batch = newBatch();
  const advice = 'Please correct this, and send the message yourself.';
  const results = occasionsOf(server, call, about, message).map(({ about, edits, attachments }) =>
    sendByItself(server, message, about, { advice, edits: { ...edits, batch }, attachments }),
  );
  if (results.includes('sent')) return true;
  if (results.includes('unreached')) return false;
  throw new NothingToDo('The message is not meant for this record, or has been sent already');
}
