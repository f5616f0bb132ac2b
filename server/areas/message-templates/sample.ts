/*
 * Gives each customer of the sample data some rate codes, one message that answers keywords, and
 * the keywords that use it. The text of the message consists of placeholders, so all keywords can
 * share it and bring their own texts. The message must be stored first, because the keywords refer
 * to it by its id.
 */
import { CustomerMessageType } from '../../../src/app/guest-messages/stored-message.model.ts';
import { customers } from '../../platform/accounts.ts';
import type { SampleStart } from '../../platform/area.ts';
import type { Server } from '../../platform/server.ts';
import { storedMessages } from '../guest-messages/stored-messages.service.ts';
import { keywords } from './keywords.service.ts';
import { rateCodes } from '../rooms/rate-codes.service.ts';

/**
 * The order within a pair matters: the first text becomes placeholder 1, the answer, and the
 * second becomes placeholder 2.
 */
const answers = {
  WIFI: ['The network is "Guests"; your room number and last name sign you in.', 'It reaches the garden and the roof.'],
  PARKING: ['The garage is behind the house; your key card opens it.', 'Two spaces have a charging point.'],
  LAUNDRY: ['The laundry room is on the lower floor, open from 7 am to 10 pm.', 'Detergent is at the front desk.'],
};

export function addSampleKeywords({ store }: Server, { today }: SampleStart): void {
  for (const { id: customerId } of customers(store).all()) {
    for (const rateCode of ['BAR', 'CORP', 'LONG']) rateCodes(store).insert({ customerId, rateCode });
    const reply = storedMessages(store).insert({
      customerId,
      order: storedMessages(store).by('customerId', customerId).length,
      Description: 'Answer to a keyword',
      refCustomerMessageTypeId: CustomerMessageType.noRecord,
      messageStatus: 0,
      refNotificationTypeId: 2,
      messageText: '[keyword.answer] [keyword.moreInformation]',
      recipientList: [{ id: '-1', type: 'lastsender', messagerecipienttypeId: 1 }],
      lastModifiedDate: today.toISOString(),
      modifiedByUserId: null,
    });
    for (const [keyword, texts] of Object.entries(answers)) {
      const placeholders = texts.map((text, index) => ({
        keywordPlaceholderId: index + 1,
        placeholderText: text,
        placeholderHtml: `<p>${text}</p>`,
      }));
      keywords(store).insert({ customerId, keyword, customerMessageId: reply.id, placeholders });
    }
  }
}
