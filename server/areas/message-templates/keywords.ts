import type { KeywordResponse } from '../../../src/app/message-templates/keywords/keyword.model.ts';
import { field } from '../../platform/fields.ts';
import { numbered } from '../../platform/lists.ts';
import { Owned } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import type { Store, Stored } from '../../platform/store.ts';
import { holdsPlaceholders } from '../labels/texts.service.ts';
import { automaticMessage, sendsMessages } from '../messages/stored-messages.service.ts';
import { wholeHouse } from '../record-views/record-view.service.ts';

interface StoredKeyword extends Stored {
  customerId: number;
  keyword: string;
  customerMessageId: number;
  placeholders: { keywordPlaceholderId: number; placeholderText: string | null; placeholderHtml: string | null }[];
}

export const keywords = (store: Store) => store.collection<StoredKeyword>('keywords');
holdsPlaceholders(keywords, ({ keyword }) => `the keyword "${keyword}"`);
sendsMessages(keywords, ({ customerMessageId }) => [customerMessageId]);
const ownKeywords = new Owned('keyword', keywords, { name: ({ keyword }) => keyword });

/** What every keyword has a value for. */
const keywordPlaceholders = numbered('keywordPlaceholderId', 'placeholderName', ['Answer', 'More Information']);

const keywordForm = {
  before: field.record(ownKeywords).optional().sentAs('customerKeywordId'),
  keyword: field.text(100).titled('Keyword'),
  customerMessageId: automaticMessage.titled('Message'),
  placeholders: field.list(
    {
      keywordPlaceholderId: field.choice(keywordPlaceholders, 'keywordPlaceholderId', 'placeholderName'),
      placeholderText: field.exactText(10_000).optional(),
      placeholderHtml: field.html(500_000).optional(),
    },
    keywordPlaceholders.length,
  ),
};

export function addKeywordEndpoints(server: Server): void {
  server.get('/keywordResponses/getCustomerKeywords', 'manage', (call) => ({
    customerKeywords: ownKeywords.list(call).map(sentKeyword),
    keywordPlacholders: keywordPlaceholders,
  }));

  wholeHouse(server).post('/keywordResponses/saveCustomerKeyword', 'manage', keywordForm, (call) => {
    const { before, ...form } = call.sent;
    const isTaken = ownKeywords
      .list(call)
      .some(({ id, keyword }) => id !== before?.id && keyword.toLowerCase() === form.keyword.toLowerCase());
    if (isTaken) throw new Refusal(400, 'This keyword already has a response');
    const stored = keywords(call.store);
    return sentKeyword(
      before ? stored.update(before.id, form) : stored.insert({ ...form, customerId: call.customer.id }),
    );
  });
}

const sentKeyword = ({ id, placeholders, ...keyword }: StoredKeyword): KeywordResponse => ({
  ...keyword,
  customerKeywordId: id,
  placeholders: keywordPlaceholders.map((named) => ({
    ...named,
    ...placeholders.find(({ keywordPlaceholderId }) => keywordPlaceholderId === named.keywordPlaceholderId),
  })),
});
