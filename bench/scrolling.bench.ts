import { report, withConsole } from './bench.ts';

const rows = 10_000;
const seconds = 4;

await withConsole(async (server, browser) => {
  const page = await browser.newPage({ baseURL: server.address, viewport: { width: 1440, height: 900 } });
  await server.signIn(page, 'admin@demo.test');

  // The sample's first page, over and over, as one long list.
  await page.route('**/guest/getGuests', async (route) => {
    const answer = await route.fetch();
    const { data } = (await answer.json()) as { data: { guestInfo: object[] } };
    const guestInfo = Array.from({ length: rows }, (_, index) => ({
      ...data.guestInfo[index % data.guestInfo.length],
      customerguestinstanceId: index + 1,
    }));
    await route.fulfill({ json: { data: { guestInfo, currentPage: 0, totalCount: rows } } });
  });
  await page.goto('/main/records/1/list');
  await page.getByRole('heading', { name: `(${rows})` }).waitFor();

  for (const [speed, pixels] of [
    ['turning the wheel', 40],
    ['flinging', 160],
  ] as const) {
    const frames = await page.getByRole('list').last().evaluate(scroll, { pixels, seconds });
    const late = frames.filter((time) => time > 18).length;
    report(`frames over 16 ms, ${rows} stays, ${speed}`, (100 * late) / frames.length, '%', 5);
  }
});

/** Scrolls a step in each frame and gives the time of each, in milliseconds. Runs in the page. */
function scroll(list: Element, { pixels, seconds }: { pixels: number; seconds: number }): Promise<number[]> {
  return new Promise((resolve) => {
    const times: number[] = [];
    let last = performance.now();
    const end = last + seconds * 1000;
    const step = (now: number) => {
      times.push(now - last);
      last = now;
      list.scrollTop += pixels;
      if (now < end) requestAnimationFrame(step);
      else resolve(times.slice(1));
    };
    requestAnimationFrame(step);
  });
}
