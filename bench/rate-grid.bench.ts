/*
 * Times the request for the rate grid on a test server without a browser. The store gets 40
 * buildings with 50 rooms each, and 50 weekly rates for each room, which makes 2,000 units and
 * 100,000 rates. The two requests differ in their period and in the page they ask for.
 */
import { buildings, listValues } from '../server/areas/labels/labels.service.ts';
import { rates } from '../server/areas/rates/rates.service.ts';
import { rooms } from '../server/areas/rooms/rooms.service.ts';
import { dayPlus } from '../server/platform/days.ts';
import { startTestServer } from '../server/test-client.ts';
import { report, timeOf } from './bench.ts';

const { server, as, close } = await startTestServer();
const { store } = server;
/**
 * These sample rows are the patterns for the copies. The assertions expect that all three exist.
 */
const [building, room, rate] = [
  buildings(store, 1)[1]!,
  rooms(store).by('LocationNumber', 'L101')[0]!,
  rates(store).get(1)!,
];
/**
 * The weeks follow each other without a gap: the first is January 1 to 7, the second January 8 to
 * 14, and the last ends on December 15.
 */
const weeks = Array.from({ length: 50 }, (_, week) => ({
  startdate: dayPlus('2040-01-01', { weeks: week }),
  enddate: dayPlus('2040-01-07', { weeks: week }),
}));

// All rates have the same unit type and rate type, so that the filter has to check every rate.
store.transaction(() => {
  for (let house = 0; house < 40; house++) {
    const { id: valuelist } = listValues(store).insert({ ...building, id: undefined, valuename: `House ${house}` });
    for (let unit = 0; unit < 50; unit++) {
      // This label puts the room into the new house: the tag is that of the pattern building, the
      // value is the new id.
      const labels = [{ tagId: building.tagId, valuelist }];
      const { id: roomId } = rooms(store).insert({
        ...room,
        id: undefined,
        LocationNumber: `${house}-${unit}`,
        labels,
      });
      // The week comes last, so that its days replace those of the pattern.
      for (const week of weeks) rates(store).insert({ ...rate, id: undefined, roomId, ...week });
    }
  }
});

const filter = { ratetypeId: 1, pricetypeId: 1, roomTypeId: room.roomTypeId, startdate: '2040-01-01', items: 20 };
/**
 * With 20 items a page, the offset 980 skips 49 pages and asks for page 50.
 */
const requests: [name: string, request: object][] = [
  ['a month', { enddate: '2040-01-31', offset: 0 }],
  ['all of them, page 50', { enddate: '2040-12-31', offset: 980 }],
];
for (const [name, request] of requests) {
  const time = await timeOf(() => as('admin@demo.test').call('/rateTemplate/groupRates', { ...filter, ...request }));
  report(`rate grid of 2,000 units and 100,000 rates, ${name}`, time, 'ms', 50);
}
await close();
