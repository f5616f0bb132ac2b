import { AxeBuilder } from '@axe-core/playwright';
import type { Page, Request } from '@playwright/test';

import { expect, test } from './console.ts';

const windows = { wide: { width: 1440, height: 900 }, narrow: { width: 360, height: 740 } };
const wcag21AA = ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa'];
/** So many tabs of each width share the addresses among them. */
const tabsAWidth = 2;

test('every address of the drawer opens, wide and narrow, without a fault', async ({
  page,
  signedInAs,
  elsewhereAs,
  pageErrors,
}) => {
  test.setTimeout(10 * 60_000);
  await signedInAs('admin@demo.test');
  const links = page.locator('nav[aria-label=Areas] a');
  await expect(links.filter({ hasText: 'Users' })).toBeAttached();
  const addresses = [...new Set(await links.evaluateAll((all) => all.map((link) => link.getAttribute('href')!)))];
  expect(addresses.length).toBeGreaterThan(50);
  await page.close();

  const faults: string[] = [];
  const walks = Object.entries(windows).flatMap(([width, viewport]) => {
    const left = [...addresses];
    return Array.from({ length: tabsAWidth }, async () => {
      const visit = visitor(await elsewhereAs('admin@demo.test', { viewport, reducedMotion: 'reduce' }));
      for (let address; (address = left.shift());) {
        for (const fault of await visit(address)) faults.push(`${address} (${width}): ${fault}`);
      }
    });
  });
  await Promise.all(walks);

  expect(faults.sort()).toEqual([]);
  expect(pageErrors).toEqual([]);
});

/** Opens one address after the other in this tab, and tells what is wrong with each. */
function visitor(page: Page): (address: string) => Promise<string[]> {
  let faults: string[] = [];
  let isLost = false;
  const open = new Set<Request>();
  const isOwn = (request: Request) => !request.url().includes('/socket.io/');
  page.on('pageerror', (error) => faults.push(`error: ${error.message}`));
  page.on('console', (line) => line.type() === 'error' && faults.push(`logged: ${line.text().slice(0, 200)}`));
  page.on('request', (request) => isOwn(request) && open.add(request));
  page.on('requestfinished', (request) => open.delete(request));
  page.on('requestfailed', (request) => {
    const reason = request.failure()?.errorText;
    // The console itself calls off a request when a newer one replaces it.
    if (open.delete(request) && reason !== 'net::ERR_ABORTED') faults.push(`${reason}: ${request.url()}`);
  });
  page.on('response', (reply) => reply.status() >= 400 && faults.push(`${reply.status()}: ${reply.url()}`));

  const settled = async () => {
    const until = Date.now() + 60_000;
    for (let quiet = 0; quiet < 3; await page.waitForTimeout(40)) {
      const isBusy = await page.locator('main :is([aria-busy=true], app-progress:not([aria-valuenow]))').count();
      const awaited = [...(isBusy ? ['a busy mark'] : []), ...[...open].map((request) => request.url())];
      quiet = awaited.length ? 0 : quiet + 1;
      if (awaited.length && Date.now() > until) throw new Error(`it still waits for ${awaited.join(', ')}`);
    }
  };

  return async (address) => {
    try {
      await (isLost ? page.goto(address) : follow(page, address));
      isLost = false;
      await page.waitForURL(({ pathname }) => pathname.startsWith(address), { timeout: 30_000 });
      await settled();
      faults.push(...(await page.evaluate(frameFaults)), ...(await barriers(page, address)));
    } catch (failure) {
      faults.push(`didn't open (now at ${page.url()}): ${(failure as Error).message.split('\n')[0]}`);
      isLost = true;
      open.clear();
    }
    const found = [...new Set(faults)];
    faults = [];
    return found;
  };
}

/** By the drawer's own link, also a folded one: much quicker than starting the console for each page. */
const follow = (page: Page, address: string) =>
  page
    .locator(`nav[aria-label=Areas] a[href="${address}"]`)
    .first()
    .dispatchEvent('click', undefined, { timeout: 30_000 });

/** Runs in the browser. */
function frameFaults(): string[] {
  const content = document.querySelector('main')!.parentElement!;
  const beyond = Math.max(...[document.documentElement, content].map((box) => box.scrollWidth - box.clientWidth));
  const [title, actions] = ['.title', '.actions:not(:empty)'].map((part) =>
    document.querySelector(`app-page > header ${part}`)?.getBoundingClientRect(),
  );
  const wordless = [...document.querySelectorAll('app-page > header .mdc-button')]
    .filter((button) => getComputedStyle(button).fontSize === '0px')
    .map((button) => button.textContent.trim());
  return [
    ...wordless.map((words) => !/^(Add|Create|New|Delete|Filter$)/.test(words) && `"${words}" is only an icon`),
    !!title && !!actions && actions.top >= title.bottom && 'the actions stand below the title',
    beyond > 1 && `${beyond} px wider than the window`,
    !document.querySelector('main h1') && 'no heading',
    !document.title.includes(' · ') && 'no document title of its own',
    document.activeElement === document.body && 'the focus is on the body',
    !document.querySelector('nav[aria-label=Areas] [aria-current]') && "the drawer doesn't mark it",
  ].filter((fault) => fault !== false);
}

/** The frame is the same around every page, so it is looked at with one of them only. */
async function barriers(page: Page, address: string): Promise<string[]> {
  // Reading axe's own code takes longer than its checks, so each tab gets it once.
  const axeSource = (await page.evaluate(() => 'axe' in window)) ? ';' : undefined;
  const axe = new AxeBuilder({ page, axeSource })
    .options({ resultTypes: ['violations'] })
    .withTags(wcag21AA)
    .setLegacyMode();
  if (address !== '/main/manage/company') axe.include('main');
  const { violations } = await axe.analyze();
  return violations.map(({ id, help, nodes }) => `${id}: ${help} (${nodes[0]!.target.join(' ')})`);
}
