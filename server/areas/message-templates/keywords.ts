/*
 * Lets managers edit the keywords that guests can write, and makes the texts of a keyword
 * available as placeholders in the message that answers it. The list of keyword placeholders
 * drives the form, the replies and the token names alike, so an entry added there shows up in all
 * three.
 */
import type { KeywordResponse } from '../../../src/app/message-templates/keywords/keyword.model.ts';
import { field } from '../../platform/fields.ts';
import { htmlAsText, textAsHtml } from '../../platform/html.ts';
import { Owned } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import { addTokens, render } from '../guest-messages/render.service.ts';
import { savingTexts } from '../guest-messages/saved-texts.service.ts';
import { automaticMessage } from '../guest-messages/stored-messages.service.ts';
import { keywordPlaceholders, keywords, type StoredKeyword } from './keywords.service.ts';

const ownKeywords = new Owned('keyword', keywords, { name: ({ keyword }) => keyword });

/**
 * With a "customerKeywordId" the form changes that keyword, and without one it adds a new keyword.
 */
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

  savingTexts(server).post('/keywordResponses/saveCustomerKeyword', 'manage', keywordForm, (call) => {
    const { before, ...form } = call.sent;
    // Ignores case because answers are looked up that way: with both "WiFi" and "wifi" stored,
    // just the first one found would ever answer. The keyword being edited is skipped, so it can
    // be saved under its own name.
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

/** The placeholders "[keyword.answer]" and "[keyword.moreInformation]", for messages that answer a keyword. */
export function addKeywordTokens(server: Server): void {
  // Derives the token name from the title: "More Information" becomes "moreInformation".
  const fields = keywordPlaceholders.map(({ keywordPlaceholderId: id, placeholderName: title }) => ({
    id,
    title,
    name: title[0]!.toLowerCase() + title.slice(1).replaceAll(' ', ''),
  }));
  addTokens(server, {
    name: 'keyword',
    offers: () => [
      {
        title: 'Keyword',
        module: [1, 4],
        values: fields.map(({ name, title }) => ({ title, value: `[keyword.${name}]` })),
      },
    ],
    // Takes the keyword out of what is passed on to render. A keyword text that itself contains
    // "[keyword.answer]" is therefore filled without a keyword and can't call itself endlessly.
    fill(field, { keyword, ...about }) {
      const asked = fields.find(({ name }) => name.toLowerCase() === field.toLowerCase());
      const value = keyword?.placeholders.find(({ keywordPlaceholderId }) => keywordPlaceholderId === asked?.id);
      // An unknown name gives undefined. A known one without a stored text, or in a message that
      // answers no keyword, gives an empty text.
      if (!asked || !value) return asked && '';
      const { placeholderText, placeholderHtml } = value;
      // If only one of the two texts was entered, it is used for both formats.
      return {
        text: render(server, placeholderText ?? htmlAsText(placeholderHtml ?? ''), about, 'text'),
        html: render(server, placeholderHtml ?? textAsHtml(placeholderText ?? ''), about, 'html'),
      };
    },
  });
}

/**
 * Lists all the named placeholders, even those for which nothing is stored, so the client can show
 * a field for each. Stored texts are laid over the names.
 */
const sentKeyword = ({ id, placeholders, ...keyword }: StoredKeyword): KeywordResponse => ({
  ...keyword,
  customerKeywordId: id,
  placeholders: keywordPlaceholders.map((named) => ({
    ...named,
    ...placeholders.find(({ keywordPlaceholderId }) => keywordPlaceholderId === named.keywordPlaceholderId),
  })),
});
