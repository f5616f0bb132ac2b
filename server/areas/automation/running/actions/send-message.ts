import { CustomerMessageType } from '../../../../../src/app/guest-messages/stored-message.model.ts';
import { Refusal } from '../../../../platform/refusal.ts';
import type { Server } from '../../../../platform/server.ts';
import { type Occasion, occasionsOf } from '../../../guest-messages/occasions.service.ts';
import { type About, aboutRecord } from '../../../guest-messages/render.service.ts';
import { newBatch, sendByItself } from '../../../guest-messages/send.service.ts';
import { ownMessages, type StoredMessage } from '../../../guest-messages/stored-messages.service.ts';
import { type ActionCall, NothingToDo, type Perform } from './action-call.ts';
import { dueInvoices, sendEach } from './bill.ts';

/** Sends a stored message, like the button on the record's page. */
export const sendMessage: Perform = (of) => {
  const { server, call, action, record } = of;
  const message = ownMessages.get(call, action.customermessageId!);
  const isForInvoices = message.refCustomerMessageTypeId === CustomerMessageType.invoice;
  if (record.invoice && isForInvoices) return sendThisInvoice(of);
  const occasions = occasionsOf(server, call, aboutOf(of), message);
  const due = occasions.flatMap(({ about }) => about.invoice ?? []);
  if (due.length) return sendEach(of, due);

  const { stay, contact, room } = record;
  if (!sendAll(server, message, occasions)) return undefined;
  return {
    messageId: message.id,
    stayIds: stay ? [stay.id] : [],
    contactIds: !stay && contact ? [contact.id] : [],
    roomIds: !contact && room ? [room.id] : [],
  };
};

/**
 * Requests payment for the record, or without a record from everybody who owes something. A stay can be asked for a deposit before it
 * has an invoice.
 */
export const requestPayment: Perform = (of) => {
  if (of.record.invoice) return sendThisInvoice(of);
  return of.kind ? sendMessage(of) : sendEach(of, dueInvoices(of));
};

/** For a rule about an invoice. Staff are informed if the invoice is paid, because such a letter isn't sent. */
function sendThisInvoice(of: ActionCall) {
  const due = dueInvoices(of);
  if (!due.length) throw new Refusal(400, 'Nothing has to be paid on this invoice');
  return sendEach(of, due);
}

function aboutOf({ call, record, kind }: Pick<ActionCall, 'call' | 'record' | 'kind'>): About {
  const { customer, store } = call;
  const { stay, contact, room } = record;
  const person = kind === 'contact' ? contact : (stay ?? contact);
  if (person) return aboutRecord(store, { customer }, person);
  if (!room) throw new NothingToDo('There is nobody to write to');
  return { customer, room };
}

/**
 * Sends one message for each item that it is about, e.g. each document. Returns false if it reaches nobody; the journey then
 * contains the reason. Refuses if there is currently no recipient.
 */
function sendAll(server: Server, message: StoredMessage, occasions: Occasion[]): boolean {
  const batch = newBatch();
  const advice = 'Please correct this, and send the message yourself.';
  const results = occasions.map(({ about, edits, attachments }) =>
    sendByItself(server, message, about, { advice, edits: { ...edits, batch }, attachments }),
  );
  if (results.includes('sent')) return true;
  if (results.includes('unreached')) return false;
  throw new NothingToDo('The message is not meant for this record, or has been sent already');
}
