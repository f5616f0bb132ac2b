import { hash } from 'node:crypto';

import { isOn } from '../../../src/app/core/stored-values.model.ts';
import { dayIn } from '../../platform/days.ts';
import { htmlAsText } from '../../platform/html.ts';
import type { Letter } from '../../platform/outbox.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import type { Store } from '../../platform/store.ts';
import { messageAttachments } from '../files/attachments.service.ts';
import { type Delivery, isMail, ways } from './delivery.ts';
import type { senderOf } from './recipients.ts';
import type { About } from './render.service.ts';
import { plainAddress, sentMessages } from './sent-messages.service.ts';

/** What all recipients of a message get, with its placeholders replaced. */
export interface Content {
  sender: ReturnType<typeof senderOf>;
  texts: Record<'messageText' | 'emailSubject' | 'emailText' | 'conciergeText', string>;
  attachments: NonNullable<Letter['attachments']>;
}

/** The letters that one request, or one run of a job, sends. */
export interface LetterBatch {
  /** How many more characters may be sent. All copies are held in memory. */
  charactersLeft: number;
  /** The hashes of the letters that were sent. An identical letter goes to the same address only once. */
  sent: Set<string>;
}

/** Marks the letters in the outbox to which a tester can reply in the guest's place. The reply arrives in the chat of the stay. */
export const guestChatAnswer = 'guest chat';

/** Puts the letters into the outbox, except those that the address has already got. Returns the sent ones with their hashes. */
export function postLetters(
  { store, outbox }: Server,
  deliveries: Delivery[],
  { sender, texts, attachments }: Content,
  about: About,
  { batch, answer }: { batch: LetterBatch; answer?: { to: Letter['answer']; hint: string } },
): (Delivery & { letter: string })[] {
  const countCharacters = ({ length }: string) => {
    batch.charactersLeft -= length;
    if (batch.charactersLeft < 0)
      throw new Refusal(
        400,
        'This message is too long for so many recipients. Shorten it, or send it to fewer at once.',
      );
  };
  countCharacters(texts.emailText);
  // The same file has a new id for each stay, so it is recognised by its content.
  const files = attachments.map(({ messageAttachmentId }) => {
    const { fileName, storedName, html = '' } = messageAttachments(store).get(messageAttachmentId)!;
    countCharacters(html);
    return { fileName, storedName, page: hash('sha256', html) };
  });

  const from = sender.email ?? sender.name;
  const mail = { from, subject: texts.emailSubject, text: htmlAsText(texts.emailText), attachments };
  const contents = { email: mail, fax: mail, text: { text: texts.messageText }, push: { text: texts.conciergeText } };
  const chatStay = isOn(about.customer.config['SETTINGS_GUESTCHAT']) ? about.stay : undefined;

  return deliveries.flatMap((delivery) => {
    const { way, address, to } = delivery;
    const content = contents[way];
    const reader = way === 'push' ? to.contactId : plainAddress(address);
    const compared = { ...content, attachments: isMail(delivery) && files };
    const letter = hash('sha256', JSON.stringify([way, reader, compared]));
    if (batch.sent.has(letter)) return [];
    batch.sent.add(letter);
    countCharacters(content.text);
    const isForChat = chatStay && way !== 'fax' && to.contactId === chatStay.contactId;
    const answering = answer
      ? { answer: answer.to, text: `${content.text}\n\n(${answer.hint})` }
      : isForChat && { answer: { kind: guestChatAnswer, stayId: chatStay.id } };
    outbox.send({ channel: ways[way].letter, to: address, ...content, ...answering });
    return { ...delivery, letter };
  });
}

/** The letters that the guest got today about other stays. A guest with two rooms gets an identical letter only once a day. */
export function lettersForOtherRooms(store: Store, { customer, contact, stay }: About): string[] {
  if (!stay || !contact) return [];
  const today = dayIn(customer.timeZone);
  return sentMessages(store)
    .by('contactId', contact.id)
    .filter((sent) => sent.day === today && sent.stayId !== stay.id)
    .flatMap((sent) => sent.letters ?? []);
}
