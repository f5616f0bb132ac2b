import {
  alreadySent,
  type AdditionalRecipient,
  type PreviewRecipient,
  type RecipientOutcome,
} from '../../../src/app/guest-messages/message.model.ts';
import {
  CustomerMessageType as kind,
  MessageSendLimit as limit,
  RoomAssignment,
} from '../../../src/app/guest-messages/stored-message.model.ts';
import { dayIn } from '../../platform/days.ts';
import type { Server } from '../../platform/server.ts';
import type { Store } from '../../platform/store.ts';
import { personName } from '../records/records.service.ts';
import { fillOptionBlocks } from './option-block.ts';
import { addresseeOf, type Addressee } from './recipients.ts';
import { optionsOf, render, type About } from './render.service.ts';
import { plainAddress, sentMessages, type SentMessage } from './sent-messages.service.ts';
import { sentTexts, type StoredMessage } from './stored-messages.service.ts';

type Recipient = PreviewRecipient & AdditionalRecipient;

/**
 * Splits the recipients into those to whom the message may go and the others, with the reason. Previews and all kinds of
 * sending use this function.
 */
export function admitted<T extends Recipient>(
  server: Server,
  message: StoredMessage,
  recipients: T[],
  about: About,
  { overrideSendLimit }: { overrideSendLimit?: boolean } = {},
) {
  const { store } = server;
  const leftOut: RecipientOutcome[] = [];
  const misfit = misfitOf(server, message, about);
  if (misfit) {
    leftOut.push({ contact: about.contact ? personName(about.contact) : message.Description, message: misfit });
    return { recipients: [], leftOut };
  }
  const isDone = overrideSendLimit ? undefined : limitOf(store, message, about);
  if (!isDone) return { recipients, leftOut };

  const all = recipients.map((recipient) => ({ recipient, to: addresseeOf(store, recipient, about) }));
  const meant = meantOf(all);
  const had = meant.filter(({ to }) => isDone(to));
  leftOut.push(...had.map(({ to }) => ({ contact: to.name, message: alreadySent })));
  const isOver = had.length > 0 && had.length === meant.length;
  return {
    recipients: isOver ? [] : all.filter((entry) => !had.includes(entry)).map(({ recipient }) => recipient),
    leftOut,
  };
}

/** The recipients that count for the limit of a message. Copies for colleagues count only if there is no other recipient. */
function meantOf<T extends { to: Addressee }>(all: T[]): T[] {
  const contacts = all.filter(({ to }) => to.contactId);
  return contacts.length ? contacts : all;
}

/** The reason why the message doesn't suit the record now. Undefined if it does. */
export function misfitOf(server: Server, message: StoredMessage, about: About): string | undefined {
  const { refCustomerMessageTypeId, guestassignedstatusId } = message;
  const { room } = about;
  if (refCustomerMessageTypeId === kind.room)
    return room ? undefined : 'This message is about a room, but no room is chosen';
  if (refCustomerMessageTypeId !== kind.guest) return undefined;
  if (guestassignedstatusId === RoomAssignment.assigned && !room) return 'This message is for guests who have a room';
  if (guestassignedstatusId === RoomAssignment.unassigned && room) return 'This message is for guests without a room';
  const offersNothing =
    sentTexts(message.refNotificationTypeId, message).some((text) => listsOptions(server, text, about)) &&
    !optionsOf(server.store, about).length;
  return offersNothing ? 'This message offers rooms, but there are none left to offer' : undefined;
}

/** Whether the text lists options for this record. A condition can leave the list out. */
function listsOptions(server: Server, text: string, about: About): boolean {
  const mark = '\u0000';
  const marked = fillOptionBlocks(text, () => [() => mark]);
  return marked !== text && render(server, marked, about, 'text').includes(mark);
}

/** Returns a test whether somebody has reached the message's send limit. Only messages to guests have one. */
function limitOf(store: Store, message: StoredMessage, { customer, stay, contact }: About) {
  const given = message.sentAfterManual ?? limit.none;
  // Without a stay, "One per stay" allows one per day. Otherwise, a yearly greeting would be sent only in the first year.
  const rule = given === limit.perStay && !stay ? limit.perDay : given;
  if (!contact || rule === limit.none || message.refCustomerMessageTypeId !== kind.guest) return undefined;
  const today = dayIn(customer.timeZone);
  const all = sentMessages(store);
  // Use the shortest of the possible lists, because a message may have been sent to thousands of stays.
  const sent =
    rule === limit.perDay
      ? all.by('day', today)
      : rule === limit.perStay && stay
        ? all.by('stayId', stay.id)
        : all.by('messageId', message.id);
  const isHere = (earlier: SentMessage) =>
    stay ? earlier.stayId === stay.id && !earlier.isOfCancelled : !earlier.stayId && earlier.contactId === contact.id;
  const isOfAllStays = rule === limit.perDay || rule === limit.perGuest;
  /** A sent message counts for the guest whom it is about, even if the letter went to somebody else. */
  const counts = (earlier: SentMessage) => isHere(earlier) || (isOfAllStays && earlier.contactId === contact.id);

  return ({ contactId, email, mobile }: Addressee): boolean => {
    const own = [email, mobile].flatMap((address) => (address ? plainAddress(address) : []));
    const hasAddress = ({ addresses }: SentMessage) => addresses.some((address) => own.includes(address));
    const isReached = (earlier: SentMessage) => {
      if (!contactId) return hasAddress(earlier);
      // After a merge, the guest of the former stay counts as this guest.
      const person = contactId === contact.id ? earlier.contactId : contactId;
      return earlier.reached.includes(person);
    };
    return sent.some(
      (earlier) =>
        earlier.messageId === message.id &&
        ((rule === limit.perAddress && hasAddress(earlier)) || (counts(earlier) && isReached(earlier))),
    );
  };
}
