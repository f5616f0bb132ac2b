/*
 * Compares the console fed with the usual replies against copies of it whose replies are rewritten
 * into other forms, page by page. `rewriteReplies` changes HTTP replies and socket events on their
 * way, `open` brings a page to rest with its blocks unfolded, and `shownOn` reduces it to lines of
 * text that can be compared. The rewriting must be in place before `open` loads the first address.
 */
import type { Page } from '@playwright/test';

import { expect, test } from './console.ts';

const isEmptyList = (value: unknown) => Array.isArray(value) && !value.length;

/** How another server may write the same replies. */
const forms: Record<string, (value: unknown) => unknown> = {
  'empty lists as null': (value) => (isEmptyList(value) ? null : value),
  'empty lists left out': (value) => (isEmptyList(value) ? undefined : value),
  'numbers as text': (value) => (typeof value === 'number' ? String(value) : value),
};

const addresses = [
  '/main/records',
  '/main/posts',
  '/main/dashboard/rooms',
  '/main/task',
  '/main/manage/surveys',
  '/main/manage/offers',
  '/main/manage/messages',
  '/main/manage/documents',
  '/main/invoices',
  '/main/invoices/expenses/list',
  '/main/invoices/financial-lists/view',
  '/main/administration/labels',
  '/main/records/guest/42',
  '/main/records/contact/42',
];

test('pages and panels show the same in whatever form the replies come', async ({ elsewhereAs }) => {
  const usual = await elsewhereAs('admin@demo.test');
  const others = await Promise.all(
    Object.entries(forms).map(async ([name, form]) => {
      const page = await elsewhereAs('admin@demo.test');
      // Pages loaded and sockets opened before this call are unaffected. The later `goto` loads
      // the console anew, now through the routes.
      await rewriteReplies(page, form);
      return { name, page };
    }),
  );
  for (const address of addresses) {
    await Promise.all([usual, ...others.map(({ page }) => page)].map((page) => open(page, address)));
    for (const { name, page } of others) {
      // A soft check records a difference and lets the remaining addresses run. Both pages are
      // read again in each round, since late events may still change either of them.
      await expect
        .soft(async () => expect(await shownOn(page)).toEqual(await shownOn(usual)), `${address} with ${name}`)
        .toPass({ timeout: 60_000 });
    }
  }
});

/** Changes what the page hears, on its way: replies and events. */
async function rewriteReplies(page: Page, form: (value: unknown) => unknown): Promise<void> {
  // The parser hands over inner values first and the whole last. From {"a":[],"n":3}, the three
  // forms make {"a":null,"n":3}, {"n":3} and {"a":[],"n":"3"}. If the whole reply is an empty list
  // that is left out, nothing remains to write, and the body becomes empty.
  const rewritten = (json: string) => JSON.stringify(JSON.parse(json, (_name, value) => form(value))) ?? '';
  // Leaves out files with an extension, the pages under "/main", "/files", the socket and the
  // root. A path like "/guest/getGuests" is rewritten.
  const isRequest = ({ pathname }: URL) => !/\.\w+$|^\/(main|files|socket\.io)?(\/|$)/.test(pathname);
  await page.route(isRequest, async (route) => {
    // A request that the page has called off meanwhile has no reply.
    const response = await route.fetch().catch(() => undefined);
    if (!response) return;
    const isJson = response.headers()['content-type']?.includes('json');
    await route.fulfill({ response, ...(isJson && { body: rewritten(await response.text()) }) }).catch(() => undefined);
  });
  await page.routeWebSocket(/socket\.io/, (console) => {
    // With this handler, messages from the server no longer pass by themselves, so each one must
    // be sent on. Event frames such as 42["x",5] are rewritten behind their prefix; others, such
    // as pings, go through unchanged.
    console.connectToServer().onMessage((message) => {
      const [, event] = /^42(\[.*)$/s.exec(String(message)) ?? [];
      console.send(event ? `42${rewritten(event)}` : message);
    });
  });
}

async function open(page: Page, address: string): Promise<void> {
  await page.goto(address, { waitUntil: 'networkidle' });
  if (/records\/(guest|contact)\//.test(address)) {
    const closed = page.locator('app-block button.toggle[aria-expanded=false]');
    await closed.first().waitFor({ state: 'attached' });
    // All buttons are clicked in one go inside the page. Clicked one by one, each would drop out
    // of the locator as soon as its block opened.
    await closed.evaluateAll((buttons) => buttons.forEach((button) => (button as HTMLElement).click()));
  }
  await expect(page.locator('main :is([aria-busy=true], app-progress:not([aria-valuenow]))')).toHaveCount(0);
}

/** The texts of a page, and what is ticked and filled in. */
const shownOn = (page: Page): Promise<string[]> =>
  page.evaluate(() => {
    const main = document.querySelector('main')!;
    const fields = [...main.querySelectorAll<HTMLInputElement>('input, textarea, [role=switch], [role=checkbox]')];
    const lines = main.innerText.split('\n').map((line) => line.trim());
    // A field becomes one line of value and state, for example "on,true," for a ticked box. The
    // commas keep even an empty field from being dropped with the blank lines.
    return [...lines, ...fields.map((field) => [field.value, field.checked, field.ariaChecked].join())].filter(Boolean);
  });
