/*
 * Measures how many frames come late while a list of 10,000 stays scrolls at two speeds. The
 * answer to the page's request is replaced on its way, so the store needs no such number of stays.
 * The replacement is in place before the page opens.
 */
import { lateFrames, report, withConsole } from './bench.ts';

const rows = 10_000;

await withConsole(async (server, browser) => {
  const page = await browser.newPage({ baseURL: server.address, viewport: { width: 1440, height: 900 } });
  await server.signIn(page, 'admin@demo.test');

  // One long list that repeats the first page of the sample.
  await page.route('**/guest/getGuests', async (route) => {
    const answer = await route.fetch();
    const { data } = (await answer.json()) as { data: { guestInfo: object[] } };
    // The new numbers from 1 up keep the ids unique, which repeated copies would not be.
    const guestInfo = Array.from({ length: rows }, (_, index) => ({
      ...data.guestInfo[index % data.guestInfo.length],
      customerguestinstanceId: index + 1,
    }));
    await route.fulfill({ json: { data: { guestInfo, currentPage: 0, totalCount: rows } } });
  });
  await page.goto('/main/records/1/list');
  // The count in the heading shows that the long list has arrived.
  await page.getByRole('heading', { name: `(${rows})` }).waitFor();

  for (const [speed, pixels] of [
    ['turning the wheel', 40],
    ['flinging', 160],
  ] as const) {
    const late = await lateFrames(page.getByRole('list').last(), pixels);
    report(`frames over 16 ms, ${rows} stays, ${speed}`, late, '%', 5);
  }
});
