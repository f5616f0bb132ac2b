// Counts the answers for which a page must wait one after the other until its rows appear. Each answer is delayed by a second,
// so the speed of the machine hardly matters.
import type { Browser, BrowserContextOptions, Page } from '@playwright/test';

import { cardLinkFor } from '../server/areas/card-gateway/links.service.ts';
import { documentInstances, signersOf } from '../server/areas/documents/instances.service.ts';
import { contacts } from '../server/areas/records/records.service.ts';
import { DocumentInstanceStatus } from '../src/app/documents/document-instance.model.ts';
import { report, slowDown, watchFor, withConsole } from './bench.ts';

const delay = 1000;

/**
 * Counts backwards from the time at which `content` appeared: the last answer before it, the last answer before the request for
 * that one, and so on.
 */
async function answersInARow(page: Page, address: string, content: string): Promise<number> {
  const answers: { asked: number; came: number }[] = [];
  page.on('requestfinished', (request) => {
    const { startTime, requestStart, responseEnd } = request.timing();
    answers.push({ asked: startTime + Math.max(0, requestStart), came: startTime + responseEnd });
  });
  page.on('websocket', (socket) => {
    const asked = Date.now();
    socket.once('framereceived', () => answers.push({ asked, came: Date.now() }));
  });
  const shown = await watchFor(page, content);
  await slowDown(page, { latency: delay, eventLatency: 0 });
  await page.goto(address, { waitUntil: 'commit' });
  let time = (await shown()) + (await page.evaluate(() => performance.timeOrigin));
  // Answers from the cache don't count.
  const waited = answers.filter(({ asked, came }) => came - asked > 0.9 * delay).sort((a, b) => b.came - a.came);
  let count = 0;
  for (const { asked, came } of waited) {
    if (came > time) continue;
    count++;
    time = asked;
  }
  return count;
}

/** Opens the address with an empty cache, and then with a full one. */
async function open(browser: Browser, options: BrowserContextOptions, address: string, content: string) {
  const context = await browser.newContext(options);
  const counts: number[] = [];
  for (let round = 0; round < 2; round++) {
    const page = await context.newPage();
    counts.push(await answersInARow(page, address, content));
    // Waits until the page has loaded all its files into the cache.
    await page.waitForTimeout(3 * delay);
    await page.close();
  }
  await context.close();
  return counts;
}

await withConsole(async (server, browser) => {
  const baseURL = server.address;
  const { store } = server.local;
  const waiting = documentInstances(store).by('documentInstanceStatusId', DocumentInstanceStatus.sent)[0]!;
  const payee = contacts(store).find(({ cctype, customerId }) => customerId === 1 && !cctype)!;

  const page = await browser.newPage({ baseURL });
  await server.signIn(page, 'admin@demo.test', { at: '/main/records' });
  const stay = await page.locator('app-stay-record a[href^="/main/records/guest/"]').first().getAttribute('href');
  const storageState = await page.context().storageState();
  await page.close();

  const pages: [name: string, address: string, content: string, most: number, mostWhenKept?: number][] = [
    ['the first list', '/main/records', 'app-stay-record', 4],
    ['a stay', stay!, 'app-record-journey :is(li, app-empty-state)', 8, 3],
    ['the dashboard', '/main/dashboard/rooms', 'app-timeline .rows:not(.stale) app-dashboard-item', 8],
    ['the task board', '/main/task', 'task-list-item article', 8],
    ['the invoices', '/main/invoices', 'app-invoice-status', 8],
    ['the reports', '/main/reports', 'app-report-item', 8],
    ['the feed', '/main/posts', 'app-post-item article', 8],
    ['the messages', '/main/manage/messages', 'app-messages-listing tbody tr', 8],
    ['a document to sign', `/document/sign/${waiting.uuid}/${signersOf(store, waiting)[0]!.uuid}`, 'canvas', 5],
    ['a page for a card', `/payments/${cardLinkFor(store, 1, [payee.id]).shortCode}`, 'app-payment form', 5],
  ];
  for (const [name, address, content, most, mostWhenKept] of pages) {
    const options = address.startsWith('/main') ? { baseURL, storageState } : { baseURL };
    const [empty, full] = await open(browser, options, address, content);
    report(`${name}, with an empty cache`, empty!, 'answers in a row', most);
    report(`${name}, with a full cache`, full!, 'answers in a row', mostWhenKept);
  }
});
