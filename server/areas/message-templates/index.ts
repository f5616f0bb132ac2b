/*
 * Sets up the endpoints and the sending job for stored messages and keywords, and serves the lists
 * that their forms need. The guest count uses the same label test as the scheduled messages.
 */
import type { RateCode } from '../../../src/app/rooms/room.model.ts';
import type { Area } from '../../platform/area.ts';
import { labelFilter } from '../labels/label-filter.service.ts';
import { linkableStays } from '../records/records.service.ts';
import { ownRateCodes } from '../rooms/rate-codes.service.ts';
import { labelledTest } from './audience.ts';
import { addKeywordEndpoints, addKeywordTokens } from './keywords.ts';
import { addMessageEndpoints } from './messages.ts';
import { addSampleKeywords } from './sample.ts';
import { addScheduledMessages } from './scheduled-messages.ts';
import { intervals } from './schedule-lists.ts';

/** Stored messages, automatic replies to keywords, and the job that sends scheduled messages. */
export const messageTemplatesArea: Area = {
  name: 'message-templates',
  setUp(server) {
    const { store } = server;
    addMessageEndpoints(server);
    addKeywordEndpoints(server);
    addKeywordTokens(server);
    addScheduledMessages(server);

    server.get('/refInterval/fetchAll', 'everyone', () => intervals);
    server.get('/rateCodes/getAllRateCodes', 'everyone', (call): RateCode[] =>
      ownRateCodes.list(call).map(({ id, rateCode }) => ({ rateCodeId: id, rateCode })),
    );

    // Counts stays by their labels alone. Other audience settings, such as nights, companies or
    // rate codes, aren't part of this request, so a message may reach fewer guests than the count.
    server.post('/tagging/getGuestCountForTagFilters', 'manage', { tagFilterLines: labelFilter }, (call) => {
      const meant = linkableStays.list(call).filter(labelledTest(store, call.sent.tagFilterLines));
      return { guestCount: meant.length };
    });
  },
  sample: addSampleKeywords,
};
