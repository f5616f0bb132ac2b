import type { Page, Request } from '@playwright/test';

import { median, report, slowDown, withConsole } from './bench.ts';

/** Opens the address. Gives the time until `content` stands there, and what was asked for until then and in all. */
async function load(page: Page, address: string, content: string) {
  const requests: Request[] = [];
  page.on('requestfinished', (request) => requests.push(request));
  await page.addInitScript((selector) => {
    const look = () => (document.querySelector(selector) ? performance.mark('shown') : requestAnimationFrame(look));
    look();
  }, content);
  await page.goto(address);
  await page.waitForFunction(() => performance.getEntriesByName('shown').length);
  const [start, time] = await page.evaluate(
    () => [performance.timeOrigin, performance.getEntriesByName('shown')[0]!.startTime] as const,
  );
  await page.waitForLoadState('networkidle');
  const before = requests.filter((request) => request.timing().startTime <= start + time);
  const [untilShown, inAll] = [await sum(before), await sum(requests)];
  await page.context().close();
  return { time, untilShown, inAll };
}

async function sum(requests: Request[]) {
  const sizes = await Promise.all(requests.map((request) => request.sizes()));
  return { count: requests.length, kB: sizes.reduce((bytes, size) => bytes + size.responseBodySize, 0) / 1000 };
}

await withConsole(async (server, browser) => {
  const baseURL = server.address;
  const login = await load(await browser.newPage({ baseURL }), '/login', 'input');
  report('compressed until the login page works', login.inAll.kB, 'kB', 105);

  const page = await browser.newPage({ baseURL });
  await server.signIn(page, 'admin@demo.test');
  const storageState = await page.context().storageState();
  await page.close();
  const list = await load(await browser.newPage({ baseURL, storageState }), '/main/records', 'app-stay-record');
  report('compressed until the first record list shows', list.untilShown.kB, 'kB', 240);
  report('asked for until the first record list shows', list.untilShown.count, 'requests', 30);
  report('compressed with what follows the list by itself', list.inAll.kB, 'kB');
  report('asked for with what follows the list by itself', list.inAll.count, 'requests');

  const times: number[] = [];
  for (let round = 0; round < 3; round++) {
    const phone = await browser.newPage({ baseURL, storageState, viewport: { width: 360, height: 740 } });
    await slowDown(phone, { cpu: 4, latency: 100 });
    times.push((await load(phone, '/main/records', 'app-stay-record')).time);
  }
  report('the first record list on a slow phone (CPU 4 times slower, 100 ms)', median(times), 'ms', 3000);
});
