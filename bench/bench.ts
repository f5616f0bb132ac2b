// A file here whose name ends in `.bench.ts` is run by `npm run bench`. A page that only has to open quickly is one line in
// `opening-pages.bench.ts`. Anything else is a file with a line for each figure:
//
//   await asUser('admin@demo.test', async (page) => {
//     await page.goto('/main/task');
//     report('the next week of tasks', await clickTime(page, 'button.next', 'app-task-card'), 'ms', 100);
//   });
import { appendFileSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium, type Browser, type Locator, type Page } from '@playwright/test';

import { launchOptions } from '../e2e/browser.ts';
import { LocalServer } from '../e2e/console.ts';

// A busy machine takes longer for everything. So a fixed piece of page work, the step, is timed all the while, and times are
// judged by how many steps they took.

/** What a step takes on the quiet machine for which the limits are set, in milliseconds. */
const usualStep = 20;
/** All of this run, in milliseconds: what is reported at its end was measured all along. */
const steps: number[] = [];

/**
 * Prints one figure, and whether it keeps its limit. No machine is faster than the line: what it took is no work. Who was
 * there before it has waited for nothing.
 */
export function report(name: string, value: number, unit: string, limit?: number, line = 0): void {
  const isTime = unit === 'ms' && steps.length > 0;
  const shown = (figure: number) => figure.toFixed(figure < 10 && !Number.isInteger(figure) ? 1 : 0);
  const work = (time: number) => (time < line ? time : time - line);
  const inSteps = (time: number, step: number) => `${shown(work(time) / step)} steps`;
  const step = isTime ? median(steps) : usualStep;
  const kept = limit === undefined || work(value) / step <= work(limit) / usualStep;
  const figure = `${shown(value)} ${unit}${isTime ? `, ${inSteps(value, step)}` : ''}`;
  const most = isTime && limit ? `${inSteps(limit, usualStep)}, ${limit} ms on a quiet machine` : `${limit} ${unit}`;
  console.log(`${name}: ${figure}${limit === undefined ? '' : `  (${kept ? 'within' : 'OVER'} the limit of ${most})`}`);
  const tally = process.env['BENCH_TALLY'];
  if (tally && limit !== undefined) appendFileSync(tally, `${JSON.stringify({ name, kept })}\n`);
}

export const median = (values: number[]): number => values.toSorted((one, other) => one - other)[values.length >> 1]!;

/** The usual time of `work` in milliseconds, once it has warmed up. */
export async function timeOf(work: () => unknown, rounds = 15): Promise<number> {
  const times: number[] = [];
  for (let round = 0; round < 2 * rounds; round++) {
    const started = performance.now();
    await work();
    times.push(performance.now() - started);
  }
  return median(times.slice(rounds));
}

const guests = Array.from({ length: 30_000 }, (_, index) => ({ name: `Guest ${(index * 7919) % 30_000}` }));
const byName = new Intl.Collator('en', { numeric: true });
/** What the search below takes in page steps, on any machine. */
const searchInSteps = 1.55;

/** For figures that need no browser: times a fixed search of the server's kind, and counts in the same steps. */
export function timeServerSteps(): void {
  const times = Array.from({ length: 18 }, () => {
    const started = performance.now();
    guests.filter(({ name }) => name.toLowerCase().includes('9')).sort((a, b) => byName.compare(a.name, b.name));
    return performance.now() - started;
  });
  steps.splice(0, Infinity, ...times.slice(9).map((time) => time / searchInSteps));
}

/** Runs `measure` with a local server and a browser of its own. */
export async function withConsole(measure: (server: LocalServer, browser: Browser) => Promise<void>): Promise<void> {
  const folder = mkdtempSync(join(tmpdir(), 'bench-'));
  const server = new LocalServer(folder);
  const browser = await chromium.launch(launchOptions);
  try {
    await server.start();
    await timeSteps(browser);
    await measure(server, browser);
  } finally {
    await browser.close();
    await server.stop();
    rmSync(folder, { recursive: true });
  }
}

/** Times a step twice a second, in a page of its own, for as long as the browser is open. */
async function timeSteps(browser: Browser): Promise<void> {
  const page = await browser.newPage();
  await page.exposeFunction('took', (time: number) => void steps.push(time));
  await page.evaluate(() => {
    const step = () => {
      const started = performance.now();
      const table = document.createElement('table');
      for (let row = 0; row < 300; row++) {
        const cells = table.insertRow();
        for (let cell = 0; cell < 5; cell++) cells.insertCell().textContent = `${row} by ${cell}`;
      }
      document.body.replaceChildren(table);
      const isDrawn = table.offsetHeight > 0;
      table.remove();
      return isDrawn ? performance.now() - started : 0;
    };
    // The first ones take longer.
    for (let round = 0; round < 20; round++) step();
    setInterval(() => (window as unknown as { took(time: number): void }).took(step()), 500);
  });
  await page.waitForTimeout(1600);
}

/** Runs `measure` on a desk's screen, signed in, the guided tour seen. */
export function asUser(username: string, measure: (page: Page, server: LocalServer) => Promise<void>): Promise<void> {
  return withConsole(async (server, browser) => {
    const page = await browser.newPage({ baseURL: server.address, viewport: { width: 1440, height: 900 } });
    await keepNoCopies(page);
    await server.signIn(page, username);
    await measure(page, server);
  });
}

/**
 * For the tool that steers it, the browser keeps a copy of each answer: with nine megabytes that takes 90 ms, which no user
 * waits for. Playwright has no setting for it, so its own connection says that there is no room for copies.
 */
async function keepNoCopies(page: Page): Promise<void> {
  interface Steered {
    delegate: { _mainFrameSession: { _client: { send(method: string, settings: object): Promise<void> } } };
  }
  const { _connection } = page as unknown as { _connection: { toImpl(page: Page): Steered } };
  const room = { maxTotalBufferSize: 1, maxResourceBufferSize: 1 };
  await _connection.toImpl(page).delegate._mainFrameSession._client.send('Network.enable', room);
}

/** Milliseconds from a click on `target` until `content` is painted; both are CSS selectors. */
export async function clickTime(page: Page, target: string, content: string): Promise<number> {
  await page.locator(target).first().waitFor({ state: 'attached' });
  // What the last click began comes to its end first.
  await page.waitForTimeout(400);
  return page.evaluate(
    ({ target, content }) =>
      new Promise<number>((resolve, reject) => {
        const started = performance.now();
        // Of a box that changes with each frame, the browser tells once everything in that frame has its place.
        const box = document.body.appendChild(document.createElement('i'));
        box.style.cssText = 'position: fixed; contain: strict; width: 0; height: 1px';
        const look = new ResizeObserver(() => {
          const isThere = document.querySelector(content);
          if (isThere || performance.now() - started > 20_000) {
            look.disconnect();
            box.remove();
            // The first task after a frame finds it painted. A timer would wait for all that has come meanwhile.
            void scheduler.postTask(
              () => (isThere ? resolve(performance.now() - started) : reject(new Error(`${content} never came`))),
              { priority: 'user-blocking' },
            );
          } else requestAnimationFrame(() => (box.style.width = box.style.width === '1px' ? '0' : '1px'));
        });
        document.querySelector<HTMLElement>(target)!.click();
        look.observe(box);
      }),
    { target, content },
  );
}

/** Call it before a page is opened. It gives when `content` first stood there, in milliseconds from the page's start. */
export async function watchFor(page: Page, content: string): Promise<() => Promise<number>> {
  await page.addInitScript((selector) => {
    const look = () => (document.querySelector(selector) ? performance.mark(selector) : requestAnimationFrame(look));
    look();
  }, content);
  return async () => {
    await page.waitForFunction((name) => performance.getEntriesByName(name).length, content, { timeout: 60_000 });
    return page.evaluate((name) => performance.getEntriesByName(name)[0]!.startTime, content);
  };
}

/** From now on the page's processor is so many times slower, and every request and event takes a round trip of `latency`. */
export async function slowDown(
  page: Page,
  { cpu = 1, latency = 0, eventLatency = latency }: { cpu?: number; latency?: number; eventLatency?: number },
): Promise<void> {
  const browser = await page.context().newCDPSession(page);
  await browser.send('Emulation.setCPUThrottlingRate', { rate: cpu });
  await browser.send('Network.enable');
  await browser.send('Network.emulateNetworkConditions', {
    offline: false,
    latency,
    downloadThroughput: -1,
    uploadThroughput: -1,
  });
  // The browser delays no message of an open socket.
  const delayEvents = (delay: number) => {
    const { send } = WebSocket.prototype;
    WebSocket.prototype.send = function (data) {
      setTimeout(() => send.call(this, data), delay);
    };
  };
  await page.addInitScript(delayEvents, eventLatency);
  await page.evaluate(delayEvents, eventLatency);
}

/** How many of a hundred frames come late while the list scrolls so many pixels in each. */
export async function lateFrames(list: Locator, pixels: number): Promise<number> {
  const frames = await list.evaluate(scroll, { pixels, seconds: 4 });
  return (100 * frames.filter((time) => time > 18).length) / frames.length;
}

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
