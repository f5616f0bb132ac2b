/*
 * Does the bookkeeping after a message has gone out. recordSent stores who was reached, marks the
 * stay, creates the reminder task and writes the journey entry, whose content detailsOf prepares.
 * The stored message comes first, because its id links the task and the journey entry to it.
 * Personal links are blanked in the journey's copy of the texts, not in what was sent.
 */
import { dayIn } from '../../platform/days.ts';
import type { Server } from '../../platform/server.ts';
import type { Store } from '../../platform/store.ts';
import { addToJourney } from '../journey/journey.service.ts';
import { stays } from '../records/records.service.ts';
import { addReminderTask } from '../tasks/planning/planning.service.ts';
import { type Delivery, isMail, ways } from './delivery.ts';
import type { Content } from './letters.service.ts';
import { addresseeOf, previewRecipients } from './recipients.ts';
import type { About } from './render.service.ts';
import type { Outgoing } from './send.service.ts';
import { markOf, plainAddress, sentMessages } from './sent-messages.service.ts';
import type { StoredMessage } from './stored-messages.service.ts';

/** Remembers a sent message for the send limits, adds it to the journey of its record, and creates the reminder task. */
export function recordSent(
  server: Server,
  outgoing: Outgoing,
  about: About,
  deliveries: Delivery[],
  letters: string[],
  content: Content,
): void {
  const { store } = server;
  const { name, source, reminder } = outgoing;
  const { customer, sender, stay, contact, payee, room } = about;
  // Push deliveries are left out because their address is just the guest's name. The others are
  // kept in plain form, so that different spellings of a number can match.
  const addresses = deliveries.filter(({ way }) => way !== 'push').map(({ address }) => plainAddress(address));
  // Add the guest or payee if one of these addresses is theirs: it may have been typed, or belong to somebody else too.
  const readers = [contact, payee].filter((person) =>
    [person?.email, person?.MobilePhone].some((own) => own && addresses.includes(plainAddress(own))),
  );
  // The set removes people found both by address and as a recipient. Recipients without a contact
  // id add nothing.
  const reached = [
    ...new Set([...readers.map((person) => person!.id), ...deliveries.flatMap(({ to }) => to.contactId ?? [])]),
  ];
  const { id } = sentMessages(store).insert({
    customerId: customer.id,
    messageId: source?.id ?? null,
    stayId: stay?.id ?? null,
    contactId: contact?.id ?? null,
    roomId: contact ? null : (room?.id ?? null),
    senderId: sender?.id ?? null,
    reached,
    day: dayIn(customer.timeZone),
    addresses,
    letters,
  });
  const details = detailsOf(outgoing, deliveries, content);
  // This runs before the check for a record, so the caller hears of the message even if it belongs
  // to no stay, contact or room.
  outgoing.onSent?.(details);
  const mark = markOf(source);
  if (stay && mark && hasArrived(store, source!, reached, about)) stays(store).update(stay.id, { [mark]: 1 });

  // A stay goes before a contact, and a contact before a room. The reminder task and the journey
  // entry follow the same order, so they end up on the same record.
  const record = stay ?? contact ?? room;
  if (!record) return;
  // The task is created in the name of the sender, so without one there is no task, even if a
  // reminder was asked for.
  if (reminder && sender)
    addReminderTask(
      server,
      { store, user: sender },
      {
        ...(stay ? { stayId: stay.id } : contact ? { contactId: contact.id } : { roomId: record.id }),
        templateId: source?.tasktemplateId,
        dueAfterDays: reminder.dueAfter,
        text: `Follow up: ${name}`,
        messageGroupId: id,
        messageSentOn: new Date().toISOString(),
      },
    );
  const entry = { ...details, guestinstancemessagegroupId: id };
  const kind = stay ? 'stay' : contact ? 'contact' : 'room';
  addToJourney(server, kind, record.id, { customerId: customer.id, type: 'message', details: entry }, sender);
}

/** The sent message as the journey shows it. */
function detailsOf({ name, secret }: Outgoing, deliveries: Delivery[], { sender, texts, attachments }: Content) {
  const usedWays = [...new Set(deliveries.map(({ way }) => way))];
  const readable = (text: string) => (secret ? withoutLink(text, secret) : text);
  // Joins the addresses with commas. An empty list gives an empty text, which becomes null.
  const addressesOf = (test: (delivery: Delivery) => boolean) =>
    deliveries
      .filter(test)
      .map(({ address }) => address)
      .join(',') || null;
  // The number in copy tells the kinds of recipients apart: 1 is a main recipient, 2 a CC and 3 a
  // BCC.
  const mailed = (copy: number) => addressesOf(({ way, to }) => way === 'email' && to.copy === copy);
  const now = new Date().toISOString();
  return {
    message: name,
    sendAsName: sender.name,
    senderemail: sender.email,
    messageText: usedWays.includes('text') ? readable(texts.messageText) : null,
    conciergeText: usedWays.includes('push') ? readable(texts.conciergeText) : null,
    ...(deliveries.some(isMail) && {
      emailSubject: readable(texts.emailSubject),
      emailText: readable(texts.emailText),
    }),
    toGuest: deliveries.some(({ to }) => to.isGuest) ? 1 : 0,
    textRecipients: addressesOf(({ way }) => way === 'text' || way === 'fax'),
    emailRecipients: mailed(1),
    emailCCRecipients: mailed(2),
    emailBCCRecipients: mailed(3),
    attachments,
    messageDelivered: usedWays.includes('email') ? now : null,
    history: usedWays.map((way) => ({
      messageEventTypeDescription: ways[way].name,
      actionTypeDescription: 'Sent',
      createdDate: now,
    })),
  };
}

/**
 * Replaces the parts of a text that contain the secret. The first step swaps a whole link whose
 * visible text equals its address for one "(personal link)". Without it, the second step would
 * replace both halves and leave a link that leads nowhere. The second step catches bare addresses:
 * it takes the whole run up to a space, quote or angle bracket, so a full stop right after the
 * address disappears too.
 */
function withoutLink(text: string, secret: string): string {
  const hidden = (part: string) => (part.includes(secret) ? '(personal link)' : part);
  return text.replace(/<a href="([^"<>]*)">\1<\/a>/g, hidden).replace(/[^\s"<>]+/g, hidden);
}

/** Whether the message has reached a main recipient. A copy to a colleague doesn't count. */
function hasArrived(store: Store, { recipientList }: StoredMessage, reached: number[], about: About): boolean {
  const meant = previewRecipients(store, recipientList, about).flatMap(
    (recipient) => addresseeOf(store, recipient, about).contactId ?? [],
  );
  // If no main recipient is a known contact, there is nobody to compare with, and the message
  // counts as arrived. Otherwise one reached main recipient is enough.
  return !meant.length || meant.some((id) => reached.includes(id));
}
