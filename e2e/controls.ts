import { expect, type Locator, type Page, type Route } from '@playwright/test';

export const button = (within: Page | Locator, name: string): Locator =>
  within.getByRole('button', { name, exact: true });

/** Switches off the preloading of code, as browsers with data saving do. Then a test can delay the code of a dialog. */
export const withoutPreloading = (page: Page): Promise<unknown> =>
  page.addInitScript(() => Object.defineProperty(navigator, 'connection', { value: { saveData: true } }));

/**
 * Opens a select or a picker, clicks these options and waits until the list has closed. If several fields match, uses the last.
 */
export const choose = chooser(async (field) => {
  // An empty select is covered by its label, so a click would fail.
  const isPicker = await field.evaluate(({ tagName }) => tagName === 'INPUT');
  await (isPicker ? field.click() : field.press('Enter'));
});

/** Like `choose`, but opens the field with a click. It fails if something covers the field. */
export const chooseByMouse = chooser((field) =>
  field.locator('xpath=ancestor::mat-form-field[1]').click({ position: { x: 20, y: 20 }, timeout: 5000 }),
);

function chooser(open: (field: Locator) => Promise<void>) {
  return async (within: Page | Locator, label: string, ...options: (string | RegExp)[]): Promise<void> => {
    const page = 'page' in within ? within.page() : within;
    // Compares the whole name. Otherwise "Status" would find "Guest Status" while the right field is still loading.
    const field = within.getByRole('combobox', { name: label, exact: true }).last();
    await field.waitFor();
    const list = page.locator('.mat-mdc-select-panel, .mat-mdc-autocomplete-panel');
    // The field doesn't open until its options are loaded.
    await expect(async () => {
      if (!(await list.count())) await open(field);
      await expect(list).toBeVisible({ timeout: 3000 });
    }).toPass({ timeout: 45_000 });
    for (const option of options) await (await optionsNamed(list, option)).first().click();
    if (await list.and(page.locator('[aria-multiselectable=true]')).count()) await page.keyboard.press('Escape');
    await expect(list).toHaveCount(0);
  };
}

/** The options with exactly this name, or else those whose name contains it. */
async function optionsNamed(list: Locator, name: string | RegExp): Promise<Locator> {
  const [exact, alike] = [list.getByRole('option', { name, exact: true }), list.getByRole('option', { name })];
  await alike.first().waitFor();
  return (await exact.count()) ? exact : alike;
}

/** Waits for the rich-text editor. When it has loaded, it moves what is below it, and a click there could miss. */
export async function editorHasCome(within: Page | Locator): Promise<void> {
  await expect(within.locator('app-rich-text iframe').first()).toBeVisible();
  await expect(within.getByRole('progressbar', { name: 'Loading the editor' })).toHaveCount(0);
}

/** Presses a key, so that the next click isn't taken for the second half of a double click. */
export const pause = (page: Page): Promise<void> => page.keyboard.press('Shift');

/** Clicks beside the topmost dialog. It waits until "Please wait" no longer covers the page. */
export const clickBeside = (page: Page): Promise<void> =>
  page
    .locator('.cdk-overlay-popover:has(app-dialog) .cdk-overlay-backdrop')
    .last()
    .click({ position: { x: 5, y: 5 } });

/** Presses a button a second time before the first request is answered. Returns the number of requests. */
export async function pressImpatiently(button: Locator, address: string): Promise<number> {
  const page = button.page();
  const asked: Route[] = [];
  let isSlow = true;
  await page.route(address, (route) => (isSlow ? void asked.push(route) : route.continue()));
  await button.click();
  await expect.poll(() => asked.length).toBe(1);
  const { x, y } = (await button.boundingBox())!;
  await page.waitForTimeout(700);
  await page.mouse.click(x + 10, y + 10);
  await page.waitForTimeout(300);
  isSlow = false;
  for (const route of asked) await route.continue();
  return asked.length;
}

/** Holds back the requests to these addresses until the returned function is called. */
export async function holdBack(page: Page, ...addresses: (string | RegExp)[]): Promise<() => void> {
  const { promise: isAllowed, resolve: allow } = Promise.withResolvers<void>();
  for (const address of addresses) await page.route(address, (route) => isAllowed.then(() => route.fallback()));
  return allow;
}

/** Sends touch events through the browser, so that it scrolls as with a real finger. */
export async function fingerOn(page: Page) {
  const session = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints });
  return {
    down: (x: number, y: number) => touch('touchStart', { x, y }),
    move: (x: number, y: number) => touch('touchMove', { x, y }),
    up: () => touch('touchEnd'),
  };
}
