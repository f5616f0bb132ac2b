import type { RateCode } from '../../../src/app/rooms/room.model.ts';
import type { Area } from '../../platform/area.ts';
import { labelFilter, labelTest } from '../labels/label-filter.service.ts';
import { stayValues } from '../records/lists/system-values.service.ts';
import { linkableStays } from '../records/records.service.ts';
import { rooms } from '../rooms/rooms.service.ts';
import { addKeywordEndpoints } from './keywords.ts';
import { addMessageEndpoints } from './messages.ts';
import { addSampleKeywords } from './sample.ts';
import { ownRateCodes } from '../rooms/rate-codes.service.ts';
import { intervals } from './schedule-lists.ts';

/** Keeps the stored messages and the keywords. Schedules are stored and checked here, but not run. */
export const messageTemplatesArea: Area = {
  name: 'message-templates',
  setUp(server) {
    const { store } = server;
    addMessageEndpoints(server);
    addKeywordEndpoints(server);

    server.get('/refInterval/fetchAll', 'everyone', () => intervals);
    server.get('/rateCodes/getAllRateCodes', 'everyone', (call): RateCode[] =>
      ownRateCodes.list(call).map(({ id, rateCode }) => ({ rateCodeId: id, rateCode })),
    );

    server.post('/tagging/getGuestCountForTagFilters', 'manage', { tagFilterLines: labelFilter }, (call) => {
      const test = labelTest(call.sent.tagFilterLines) ?? (() => true);
      const meant = linkableStays.list(call).filter((stay) => {
        const room = rooms(store).get(stay.roomId ?? 0);
        return test([...stayValues(store, stay, call.sent.tagFilterLines), ...(room?.labels ?? [])]);
      });
      return { guestCount: meant.length };
    });
  },
  sample: addSampleKeywords,
};
