// `npm run bench` runs all files in this folder that end in `.bench.ts`. To measure how fast a page opens, add a line to
// `opening-pages.bench.ts`. For other measurements, write a file with one `report` for each figure:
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

// On a busy machine, everything takes longer. So a fixed piece of work, the step, is measured all the time, and the limits
// count in steps instead of milliseconds.

/** The time of a step in milliseconds on the idle machine for which the limits were set. */
const usualStep = 20;
/** The times of all steps since the start, in milliseconds. */
const steps: number[] = [];

/**
 * Prints a figure, and whether it is within its limit. `line` is the simulated network delay in milliseconds. It is subtracted,
 * because it is the same on every machine.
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

export const median = (values: number[]): number => values.toSorted((a, b) => a - b)[values.length >> 1]!;

/** The median time of `work` in milliseconds, without the first rounds, which are slower. */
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
/** The duration of the search below, in steps. It is the same on every machine. */
const searchInSteps = 1.55;

/** For measurements without a browser: measures the steps with a fixed search instead of a page. */
export function timeServerSteps(): void {
  const times = Array.from({ length: 18 }, () => {
    const started = performance.now();
    guests.filter(({ name }) => name.toLowerCase().includes('9')).sort((a, b) => byName.compare(a.name, b.name));
    return performance.now() - started;
  });
  steps.splice(0, Infinity, ...times.slice(9).map((time) => time / searchInSteps));
}

/** Runs `measure` with a new local server and a new browser. */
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

/** Measures a step twice a second in a separate page, until the browser is closed. */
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
    // The first steps are slower, so they aren't counted.
    for (let round = 0; round < 20; round++) step();
    setInterval(() => (window as unknown as { took(time: number): void }).took(step()), 500);
  });
  await page.waitForTimeout(1600);
}

/** Runs `measure` with a signed-in user and a window of normal size. The guided tour doesn't appear. */
export function asUser(username: string, measure: (page: Page, server: LocalServer) => Promise<void>): Promise<void> {
  return withConsole(async (server, browser) => {
    const page = await browser.newPage({ baseURL: server.address, viewport: { width: 1440, height: 900 } });
    await keepNoCopies(page);
    await server.signIn(page, username);
    await measure(page, server);
  });
}

/**
 * Chromium keeps a copy of each response for Playwright. For nine megabytes, this takes 90 ms, which users don't have to wait
 * for. Playwright has no option to switch it off, so its internal connection sets the space for copies to one byte.
 */
async function keepNoCopies(page: Page): Promise<void> {
  interface Steered {
    delegate: { _mainFrameSession: { _client: { send(method: string, settings: object): Promise<void> } } };
  }
  const { _connection } = page as unknown as { _connection: { toImpl(page: Page): Steered } };
  const room = { maxTotalBufferSize: 1, maxResourceBufferSize: 1 };
  await _connection.toImpl(page).delegate._mainFrameSession._client.send('Network.enable', room);
}

/** The time in milliseconds from a click on `target` until `content` is painted. Both are CSS selectors. */
export async function clickTime(page: Page, target: string, content: string): Promise<number> {
  await page.locator(target).first().waitFor({ state: 'attached' });
  // Waits until the work of the last click has ended.
  await page.waitForTimeout(400);
  return page.evaluate(
    ({ target, content }) =>
      new Promise<number>((resolve, reject) => {
        const started = performance.now();
        // The size of this box changes in each frame. So the observer is called in each frame, after the layout.
        const box = document.body.appendChild(document.createElement('i'));
        box.style.cssText = 'position: fixed; contain: strict; width: 0; height: 1px';
        const look = new ResizeObserver(() => {
          const isThere = document.querySelector(content);
          if (isThere || performance.now() - started > 20_000) {
            look.disconnect();
            box.remove();
            // The next task runs after the frame is painted. A timer could run much later.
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

/** Call it before a page is opened. The returned function gives the time in milliseconds until `content` appeared. */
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

/** Makes the page's processor `cpu` times slower, and adds a delay of `latency` milliseconds to every request and event. */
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
  // The browser doesn't delay the messages of WebSockets, so this does it.
  const delayEvents = (delay: number) => {
    const { send } = WebSocket.prototype;
    WebSocket.prototype.send = function (data) {
      setTimeout(() => send.call(this, data), delay);
    };
  };
  await page.addInitScript(delayEvents, eventLatency);
  await page.evaluate(delayEvents, eventLatency);
}

/** The percentage of late frames while the list scrolls by this number of pixels in each frame. */
export async function lateFrames(list: Locator, pixels: number): Promise<number> {
  const frames = await list.evaluate(scroll, { pixels, seconds: 4 });
  return (100 * frames.filter((time) => time > 18).length) / frames.length;
}

/** Scrolls in each frame and returns the times of the frames in milliseconds. Runs in the page. */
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
