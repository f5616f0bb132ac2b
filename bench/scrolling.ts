// How smoothly a list of stays scrolls with 10,000 of them loaded.
import { join } from 'node:path';
import { chromium } from '@playwright/test';

import { consoleAt, samplePassword } from '../e2e/console.ts';
import { startServer } from '../server/start.ts';

const rows = 10_000;
const seconds = 5;

/**
 * Port 0 lets the system choose a free port, so the address is known only from the result.
 */
const { server, address } = await startServer({
  port: 0,
  dataFolder: ':memory:',
  consoleFolder: join(import.meta.dirname, '..', 'dist'),
  samplePassword,
});
const browser = await chromium.launch({ executablePath: process.env['CHROMIUM'] });
try {
  const page = await browser.newPage({ baseURL: address, viewport: { width: 1440, height: 900 } });
  await consoleAt(address).signIn(page, 'admin@demo.test');

  // The sample's first page, over and over, as one long list.
  await page.route('**/guest/getGuests', async (route) => {
    // Lets the server answer first, so that the copies have the real fields of a stay.
    const answer = await route.fetch();
    const { data } = (await answer.json()) as { data: { guestInfo: { customerguestinstanceId: number }[] } };
    // Repeats the stays in turn but numbers them from 1 to 10,000, so that no two share an id.
    const guestInfo = Array.from({ length: rows }, (_, index) => ({
      ...data.guestInfo[index % data.guestInfo.length],
      customerguestinstanceId: index + 1,
    }));
    await route.fulfill({ json: { data: { guestInfo, currentPage: 0, totalCount: rows } } });
  });
  await page.goto('/main/records/1/list');
  await page.getByRole('heading', { name: `(${rows})` }).waitFor();

  for (const [speed, pixels] of [['wheel', 40], ['flung', 400]] as const) {
    // The function is sent to the page as text, so it gets the pixels and seconds as arguments and
    // cannot use the constants above.
    const frames = await page.locator('cdk-virtual-scroll-viewport').evaluate(scroll, { pixels, seconds });
    // At 60 frames a second a frame takes about 16.7 ms, so the bound of 18 allows for small
    // variations.
    const late = frames.filter((time) => time > 18).length;
    const longest = Math.round(Math.max(...frames));
    console.log(`scrolling ${rows} stays, ${speed}: frames over 16 ms: ${late} of ${frames.length} (limit 5 %), longest ${longest} ms`);
  }
} finally {
  // Runs after a failure too, and closes the browser before the server that it talks to.
  await browser.close();
  await server.close();
}

/** Scrolls a step in each frame and gives the time of each, in milliseconds. Runs in the page. */
function scroll(list: Element, { pixels, seconds }: { pixels: number; seconds: number }): Promise<number[]> {
  return new Promise((resolve) => {
    const times: number[] = [];
    let last = performance.now();
    const end = last + seconds * 1000;
    // Each call notes the time since the one before, scrolls one step and asks for the next frame
    // until the time is over. At 60 frames a second, 400 pixels a frame make 120,000 pixels in 5
    // seconds.
    const step = (now: number) => {
      times.push(now - last);
      last = now;
      list.scrollTop += pixels;
      // Drops the first time, because it runs from the start of the function to the first frame
      // and not from frame to frame.
      if (now < end) requestAnimationFrame(step);
      else resolve(times.slice(1));
    };
    requestAnimationFrame(step);
  });
}
