// With VERBOSE=1, it lists all requests with their sizes.
import type { Page, Request } from '@playwright/test';

import { documentInstances, signersOf } from '../server/areas/documents/instances.service.ts';
import { DocumentInstanceStatus } from '../src/app/documents/document-instance.model.ts';
import { median, report, slowDown, watchFor, withConsole } from './bench.ts';

/**
 * Opens the address. Returns the time until `content` appears, and all requests that the page has sent without a user's action.
 * With `last`, only those until that element appears.
 */
async function load(page: Page, address: string, content: string, last = content) {
  // The listener and both watchers must be in place before the page is opened. Earlier requests
  // wouldn't be counted, and the watchers only work in documents that load after them.
  const asked: Request[] = [];
  page.on('request', (request) => asked.push(request));
  const [shown, ended] = [await watchFor(page, content), await watchFor(page, last)];
  await page.goto(address);
  const time = await shown();
  // Later requests preload code for the next click.
  const end = (await page.evaluate(() => performance.timeOrigin)) + (await ended());
  // Without `last`, the requests that the page sends after its content has appeared count too, so
  // they get time to start.
  await page.waitForTimeout(2500);
  // Both sides are times since 1970: the end is the page's time origin plus the time of the mark.
  // If the page began at 5,000 and `last` appeared after 800 ms, a request from 5,900 is left out.
  const requests = asked.filter((request) => last === content || request.timing().startTime < end);
  // The sizes must be read before the context is closed below.
  const sizes = await Promise.all(requests.map((request) => request.sizes()));
  if (process.env['VERBOSE'])
    requests.forEach((each, index) => console.log(sizes[index]!.responseBodySize, each.url()));
  await page.context().close();
  // Adds up the bodies as they were transferred, so still compressed and without headers: 112,000
  // bytes are 112 kB.
  return { time, count: requests.length, kB: sizes.reduce((bytes, size) => bytes + size.responseBodySize, 0) / 1000 };
}

await withConsole(async (server, browser) => {
  const baseURL = server.address;
  // A page made by the browser itself has its own context and so an empty cache. `load` closes
  // that context, so each call needs a new page.
  const login = await load(await browser.newPage({ baseURL }), '/login', 'input');
  report('compressed until the login page works', login.kB, 'kB', 112);

  const { store } = server.local;
  const waiting = documentInstances(store).by('documentInstanceStatusId', DocumentInstanceStatus.sent)[0]!;
  const link = `/document/sign/${waiting.uuid}/${signersOf(store, waiting)[0]!.uuid}`;
  report(
    'compressed until a guest can sign',
    (await load(await browser.newPage({ baseURL }), link, 'canvas')).kB,
    'kB',
    150,
  );

  const page = await browser.newPage({ baseURL });
  await server.signIn(page, 'admin@demo.test');
  // Takes over the signed-in state but not the cache, so the pages below start signed in and still
  // load every file.
  const storageState = await page.context().storageState();
  await page.close();
  const list = await load(
    await browser.newPage({ baseURL, storageState }),
    '/main/records',
    'app-stay-record',
    'nav app-count',
  );
  report('the first record list with its counts, compressed', list.kB, 'kB', 255);
  report('the first record list with its counts', list.count, 'requests', 30);

  const times: number[] = [];
  for (let round = 0; round < 3; round++) {
    const phone = await browser.newPage({ baseURL, storageState, viewport: { width: 360, height: 740 } });
    // Comes before `load`, so that the whole opening is slow.
    await slowDown(phone, { cpu: 4, latency: 100 });
    times.push((await load(phone, '/main/records', 'app-stay-record')).time);
  }
  report('the first record list on a slow phone (CPU 4 times slower, 100 ms)', median(times), 'ms', 3000);
});
