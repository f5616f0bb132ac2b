import { AxeBuilder } from '@axe-core/playwright';
import type { Locator, Page, Request } from '@playwright/test';

import { expect, test } from './console.ts';

const windows = { wide: { width: 1440, height: 900 }, narrow: { width: 360, height: 740 } };
const wcag21AA = ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa'];
/** The frame is the same around every page, so it is checked only once, on this page. */
const framedPage = '/main/manage/company';
/** The number of tabs for each width. They divide the addresses among them. */
const tabsAWidth = 2;

test('every page of the drawer opens without errors, wide and narrow', async ({
  page,
  signedInAs,
  elsewhereAs,
  pageErrors,
}) => {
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

/** Returns a function that opens an address in this tab and lists its faults. */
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
    // The console cancels a request when a newer one replaces it.
    if (open.delete(request) && reason !== 'net::ERR_ABORTED') faults.push(`${reason}: ${request.url()}`);
  });
  page.on('response', (reply) => reply.status() >= 400 && faults.push(`${reply.status()}: ${reply.url()}`));

  const settled = async () => {
    const until = Date.now() + 60_000;
    for (let quiet = 0; quiet < 3; await page.waitForTimeout(40)) {
      // An editor far down the page loads only when the user scrolls to it, so its progress doesn't count.
      const busy = 'main :is([aria-busy=true]:not(app-rich-text), app-progress:not([aria-valuenow]))';
      const isBusy = await page.locator(busy).count();
      const awaited = [...(isBusy ? ['a busy mark'] : []), ...[...open].map((request) => request.url())];
      quiet = awaited.length ? 0 : quiet + 1;
      if (awaited.length && Date.now() > until) throw new Error(`it still waits for ${awaited.join(', ')}`);
    }
  };

  return async (address) => {
    try {
      await page.evaluate(watchMoves);
      await (isLost ? page.goto(address) : follow(page, address));
      isLost = false;
      await page.waitForURL(({ pathname }) => pathname.startsWith(address));
      await settled();
      faults.push(
        ...(await page.evaluate(frameFaults)),
        ...(await barriers(page, address === framedPage ? undefined : 'main')),
      );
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

/** Uses the link in the navigation, even if it is hidden. This is much faster than loading the console for each page. */
const follow = (page: Page, address: string) =>
  page.locator(`nav[aria-label=Areas] a[href="${address}"]`).first().dispatchEvent('click');

declare global {
  interface Window {
    /** The elements that have moved without an action of the user, such as "A.active: 120 → 500". */
    moves?: string[];
  }
}

/** Runs in the browser. If elements move while a page is loading, the user may click on the wrong one. */
function watchMoves(): void {
  if (window.moves) return void (window.moves = []);
  window.moves = [];
  const place = (node: Node | null | undefined) =>
    node instanceof Element ? [node.localName, ...node.classList].slice(0, 2).join('.') : (node?.nodeName ?? '?');
  new PerformanceObserver((list) => {
    for (const { value, sources } of list.getEntries() as unknown as LayoutShift[]) {
      if (value < 0.2) continue;
      const { node, previousRect, currentRect } = sources[0]!;
      window.moves!.push(`${place(node)} moves from ${previousRect.y} to ${currentRect.y} (${value.toFixed(2)})`);
    }
  }).observe({ type: 'layout-shift' });
}

interface LayoutShift {
  value: number;
  sources: { node?: Node | null; previousRect: DOMRectReadOnly; currentRect: DOMRectReadOnly }[];
}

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
    ...(window.moves ?? []),
    ...wordless.map((words) => !/^(Add|Create|New|Delete|Filter$)/.test(words) && `"${words}" is only an icon`),
    !!title && !!actions && actions.top >= title.bottom && 'the actions stand below the title',
    beyond > 1 && `${beyond} px wider than the window`,
    !document.querySelector('main h1') && 'no heading',
    !document.title.includes(' · ') && 'no document title of its own',
    document.activeElement === document.body && 'the focus is on the body',
    !document.querySelector('nav[aria-label=Areas] [aria-current]') && "the drawer doesn't mark it",
  ].filter((fault) => fault !== false);
}

/** The accessibility problems that axe finds on the page, or in a part of it. */
async function barriers(page: Page, within?: string): Promise<string[]> {
  // Each tab loads axe only once, because that takes longer than the checks.
  const axeSource = (await page.evaluate(() => 'axe' in window)) ? ';' : undefined;
  const axe = new AxeBuilder({ page, axeSource })
    .options({ resultTypes: ['violations'] })
    .withTags(wcag21AA)
    .setLegacyMode();
  if (within) axe.include(within);
  const { violations } = await axe.analyze();
  return violations.map(({ id, help, nodes }) => `${id}: ${help} (${nodes[0]!.target.join(' ')})`);
}

/** The most used dialogs of each area, with the buttons that open them. */
const dialogs: [address: string, ...buttons: (string | RegExp)[]][] = [
  ['/main/records/1/list', /^Notifications/, 'Account', 'Filter', 'List Options', /^Actions for/],
  ['/main/records/contacts', 'Filter'],
  ['/main/records/guest/42', 'More'],
  ['/main/task', 'Filter', 'Bulk Update'],
  ['/main/posts', 'Reply'],
  ['/main/dashboard/rooms', 'Filter', 'Views', 'Configuration', 'Legend', /^Details of/],
  ['/main/invoices', 'Filter'],
  ['/main/invoices/new', 'New Invoice Item'],
  ['/main/invoices/expenses/list', 'Filter', /^Actions for/],
  ['/main/manage/messages', 'Filter'],
  ['/main/manage/surveys', 'Groups'],
  ['/main/administration/users', 'Add New User'],
  ['/main/administration/services', 'Create service'],
];

test('the most used dialogs and menus are accessible', async ({ page, signedInAs }) => {
  // Without animations. A tooltip that is still fading in would have too little contrast.
  await page.emulateMedia({ reducedMotion: 'reduce' });
  await signedInAs('admin@demo.test');
  const faults: string[] = [];
  for (const [address, ...buttons] of dialogs) {
    await page.goto(address);
    for (const name of buttons) {
      const opened = page.locator('[role=dialog], .mat-mdc-menu-panel');
      await page.getByRole('button', { name, exact: true }).first().click();
      await expect(opened).toBeVisible();
      await expect(opened.locator('[aria-busy=true]')).toHaveCount(0);
      for (const fault of await barriers(page, '.cdk-overlay-container')) faults.push(`${address}, ${name}: ${fault}`);
      await page.keyboard.press('Escape');
      await expect(opened).toHaveCount(0);
    }
  }
  expect(faults).toEqual([]);
});

test('the focus is visible on every kind of control', async ({ page, signedInAs }) => {
  await page.emulateMedia({ reducedMotion: 'reduce' });
  await signedInAs('admin@demo.test', { at: '/main/reports' });
  const main = page.locator('main');
  expect(await focusMark(main.locator('.mat-mdc-tab-link').first()), 'tab').toBeGreaterThan(1);

  await page.goto('/main/administration/configuration');
  const kinds = {
    'check box': main.getByRole('checkbox').first(),
    switch: main.getByRole('switch').first(),
    'expansion head': main.locator('mat-expansion-panel-header').first(),
    'text button': main.locator('.mat-mdc-button').first(),
    'icon button': page.getByRole('button', { name: 'Account' }),
  };
  for (const [kind, control] of Object.entries(kinds)) expect(await focusMark(control), kind).toBeGreaterThan(1);

  await page.goto('/main/records/contacts/new');
  await page.getByRole('combobox', { name: 'Message Channel' }).press('Enter');
  const options = page.getByRole('option');
  const next = () => page.keyboard.press('ArrowDown');
  expect(await focusMark(options.nth(1), next), 'option').toBeGreaterThan(1);
});

/** The visibility of the focus: how many pixels change their contrast by 3:1 or more, divided by the length of the outline. */
async function focusMark(control: Locator, focus = () => control.focus()): Promise<number> {
  const page = control.page();
  await control.scrollIntoViewIfNeeded();
  const { x, y, width, height } = (await control.boundingBox())!;
  const clip = { x: x - 6, y: y - 6, width: width + 12, height: height + 12 };
  const picture = async () => `data:image/png;base64,${(await page.screenshot({ clip })).toString('base64')}`;
  const before = await picture();
  // The browser shows the focus that a script has set only after a key press.
  await page.keyboard.press('Shift');
  await focus();
  const changed = await page.evaluate(changedPixels, [before, await picture()]);
  return changed / (2 * (width + height));
}

/** Runs in the browser. */
async function changedPixels(pictures: string[]): Promise<number> {
  const lightness = async (address: string) => {
    const image = Object.assign(new Image(), { src: address });
    await image.decode();
    const context = new OffscreenCanvas(image.width, image.height).getContext('2d')!;
    context.drawImage(image, 0, 0);
    const { data } = context.getImageData(0, 0, image.width, image.height);
    const part = (place: number, share: number) => share * (data[place]! / 255) ** 2.2;
    return Array.from(
      { length: data.length / 4 },
      (_, pixel) => 0.05 + part(4 * pixel, 0.2126) + part(4 * pixel + 1, 0.7152) + part(4 * pixel + 2, 0.0722),
    );
  };
  const [before, after] = await Promise.all(pictures.map(lightness));
  return before!.filter((time, place) => Math.max(time, after![place]!) / Math.min(time, after![place]!) >= 3).length;
}
