/*
 * Fills the dashboard with 500 rooms of 10 stays each and measures three things: the computation
 * of the answer on the server, the drawing of its rows in the page, and the smoothness of
 * scrolling. The first calls the server's functions directly, without a request. The other two use
 * the page with the same period of 60 days, so the period must be chosen before the rounds begin.
 */
import { dayAfter } from '../server/areas/core/sample/sample-values.service.ts';
import { roomRequest } from '../server/areas/dashboard/requests.ts';
import { roomRows } from '../server/areas/dashboard/room-rows.ts';
import { stays } from '../server/areas/records/records.service.ts';
import { rooms } from '../server/areas/rooms/rooms.service.ts';
import { users } from '../server/platform/accounts.ts';
import { read } from '../server/platform/fields.ts';
import { asUser, lateFrames, median, report, timeOf } from './bench.ts';

const [units, staysEach, days] = [500, 10, 60];
const size = `${units} units by ${days} days with ${units * staysEach} stays`;

await asUser('admin@demo.test', async (page, server) => {
  const { store } = server.local;
  store.transaction(() => {
    const { id: _room, ...room } = rooms(store).get(2)!;
    const patterns = stays(store).filter(
      ({ customerId, guestinstancetypeId }) => customerId === 1 && guestinstancetypeId === 1,
    );
    for (let unit = 0; unit < units; unit++) {
      const roomId = rooms(store).insert({ ...room, LocationNumber: `T${unit}` }).id;
      for (let place = 0; place < staysEach; place++) {
        // Counts through the samples across all rooms: place 0 of unit 1 takes sample 10, or
        // starts over if there are fewer.
        const { id: _stay, ...stay } = patterns[(unit * staysEach + place) % patterns.length]!;
        // A stay lasts four days and the next one in the room begins six days after it began, so
        // they never overlap. In unit 4, place 2 lasts from day 13 to day 17, and place 3 begins
        // on day 19. The last departure is on day 60.
        const [arrival, departure] = [0, 4].map((day) => dayAfter(new Date(), place * 6 + (unit % 3) + day));
        stays(store).insert({ ...stay, roomId, statusFlag: 2, arrival: arrival!, departure: departure! });
      }
    }
  });

  const asker = { store, user: users(store).by('username', 'admin@demo.test')[0]! };
  // Turning the rows into text is part of the answer, so it is timed too.
  const answer = () => JSON.stringify(roomRows(asker, read(asker, roomRequest, { periodLength: days })));
  report(`the dashboard's answer for ${size}`, await timeOf(answer), 'ms', 50);

  await page.goto('/main/dashboard/rooms');
  await page.getByRole('combobox', { name: 'Period' }).click();
  await page.getByRole('option', { name: `${days} days` }).click();
  const times: number[] = [];
  for (let round = 0; round < 5; round++) {
    await page.getByRole('button', { name: 'Forward' }).click();
    // Lets the answer to this click arrive and be drawn first. Otherwise drawToday could take it
    // for the answer to its own click.
    await page.waitForTimeout(700);
    times.push(await page.evaluate(drawToday));
  }
  report(`from the answer to ${size} on the screen`, median(times), 'ms', 200);
  report('frames over 16 ms, scrolling the dashboard', await lateFrames(page.locator('app-timeline'), 20), '%', 1);
});

/** The time in milliseconds from the end of the answer until its rows are painted. Runs in the page. */
function drawToday(): Promise<number> {
  // Forgets the earlier answers, so that the search below can find only the one that follows the
  // click.
  performance.clearResourceTimings();
  document.querySelectorAll<HTMLElement>('app-period-controls button')[1]!.click();
  return new Promise((resolve) => {
    const look = () => {
      const entries = performance.getEntriesByType('resource') as PerformanceResourceTiming[];
      const reply = entries.find(({ name }) => name.endsWith('/getDashboard'));
      // The entry exists only once the answer has ended, and the old rows are marked as stale
      // until the new ones replace them. Both are needed, and the timer then lets the frame be
      // painted.
      if (reply && document.querySelector('.rows:not(.stale)'))
        setTimeout(() => resolve(performance.now() - reply.responseEnd));
      else requestAnimationFrame(look);
    };
    requestAnimationFrame(look);
  });
}
