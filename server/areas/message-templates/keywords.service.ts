import { channelParts } from '../../../src/app/guest-messages/stored-message.model.ts';
import { htmlAsText } from '../../platform/html.ts';
import { systemCall } from '../../platform/house.ts';
import { numbered } from '../../platform/lists.ts';
import type { Server } from '../../platform/server.ts';
import type { Store, Stored } from '../../platform/store.ts';
import { holdsPlaceholders } from '../labels/texts.service.ts';
import { misfitOf } from '../guest-messages/limits.service.ts';
import { aboutRecord, render } from '../guest-messages/render.service.ts';
import { sendStored } from '../guest-messages/send.service.ts';
import { sendsMessages, storedMessages } from '../guest-messages/stored-messages.service.ts';
import type { Stay } from '../records/records.service.ts';

export interface StoredKeyword extends Stored {
  customerId: number;
  keyword: string;
  customerMessageId: number;
  placeholders: { keywordPlaceholderId: number; placeholderText: string | null; placeholderHtml: string | null }[];
}

declare module '../guest-messages/render.service.ts' {
  interface About {
    /** The keyword that the guest has written, if the message answers one. */
    keyword?: StoredKeyword;
  }
}

export const keywords = (store: Store) => store.collection<StoredKeyword>('keywords');
holdsPlaceholders(keywords, ({ keyword }) => `the keyword "${keyword}"`);
sendsMessages(keywords, ({ customerMessageId }) => [customerMessageId]);

/** The texts that each keyword has. */
export const keywordPlaceholders = numbered('keywordPlaceholderId', 'placeholderName', ['Answer', 'More Information']);

/**
 * If a guest has written a keyword, sends its message and returns the text for the chat. Undefined for other words, and for
 * guests for whom the message isn't meant.
 */
export function answerKeyword(
  server: Server,
  stay: Stay,
  written: string,
): { text: string; isDelivered: boolean } | undefined {
  const { store } = server;
  const asked = written.trim().toLowerCase();
  const keyword = keywords(store)
    .by('customerId', stay.customerId)
    .find((keyword) => keyword.keyword.toLowerCase() === asked);
  const message = storedMessages(store).get(keyword?.customerMessageId ?? 0);
  const about = { ...aboutRecord(store, systemCall(store, stay.customerId), stay), keyword };
  if (!message || misfitOf(server, message, about)) return undefined;

  const { push, text } = channelParts(message.refNotificationTypeId);
  const plain = (push && message.conciergeText) || (text && message.messageText);
  const recipients = [{ recipientIsGuest: 1, messagerecipienttypeId: 1 }];
  // No send limit: a guest who asks again gets the answer again.
  const { success } = sendStored(server, message, about, { edits: { recipients }, overrideSendLimit: true });
  return {
    text: plain ? render(server, plain, about, 'text') : htmlAsText(render(server, message.emailText, about, 'html')),
    isDelivered: success.length > 0,
  };
}
