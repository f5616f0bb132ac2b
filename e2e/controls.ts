import { expect, type Locator, type Page, type Route } from '@playwright/test';

export const button = (within: Page | Locator, name: string): Locator =>
  within.getByRole('button', { name, exact: true });

/** The console fetches the code of dialogs ahead, but not for who saves data: then a test can delay it. */
export const withoutPreloading = (page: Page): Promise<unknown> =>
  page.addInitScript(() => Object.defineProperty(navigator, 'connection', { value: { saveData: true } }));

/** Opens a select or a picker, clicks these options and waits until it has closed. Of several such fields, the last. */
export const choose = chooser(async (field) => {
  // The label of an empty select lies over it.
  const isPicker = await field.evaluate(({ tagName }) => tagName === 'INPUT');
  await (isPicker ? field.click() : field.press('Enter'));
});

/** `choose` with a click on the field's box, which fails where something lies over it. */
export const chooseByMouse = chooser((field) =>
  field.locator('xpath=ancestor::mat-form-field[1]').click({ position: { x: 20, y: 20 }, timeout: 5000 }),
);

function chooser(open: (field: Locator) => Promise<void>) {
  return async (within: Page | Locator, label: string, ...options: (string | RegExp)[]): Promise<void> => {
    const page = 'page' in within ? within.page() : within;
    // By its whole name: "Guest Status" is no stand-in for a "Status" that is still on its way.
    const field = within.getByRole('combobox', { name: label, exact: true }).last();
    await field.waitFor();
    const list = page.locator('.mat-mdc-select-panel, .mat-mdc-autocomplete-panel');
    // A field doesn't open before its choices have come.
    await expect(async () => {
      if (!(await list.count())) await open(field);
      await expect(list).toBeVisible({ timeout: 3000 });
    }).toPass({ timeout: 45_000 });
    for (const option of options) await (await optionsNamed(list, option)).first().click();
    if (await list.and(page.locator('[aria-multiselectable=true]')).count()) await page.keyboard.press('Escape');
    await expect(list).toHaveCount(0);
  };
}

/** Those of just this name; where there are none, those whose name holds it. */
async function optionsNamed(list: Locator, name: string | RegExp): Promise<Locator> {
  const [exact, alike] = [list.getByRole('option', { name, exact: true }), list.getByRole('option', { name })];
  await alike.first().waitFor();
  return (await exact.count()) ? exact : alike;
}

/** A rich text editor grows with its text when it comes, and would take a click that is meant for what lies below it. */
export async function editorHasCome(within: Page | Locator): Promise<void> {
  await expect(within.locator('app-rich-text iframe').first()).toBeVisible();
  await expect(within.getByRole('progressbar', { name: 'Loading the editor' })).toHaveCount(0);
}

/** Two presses of one place this close are a double one, but for a key between them. */
export const pause = (page: Page): Promise<void> => page.keyboard.press('Shift');

/** Clicks beside the topmost dialog, once nothing else lies there: a request that is under way swallows clicks. */
export const clickBeside = (page: Page): Promise<void> =>
  page
    .locator('.cdk-overlay-popover:has(app-dialog) .cdk-overlay-backdrop')
    .last()
    .click({ position: { x: 5, y: 5 } });

/** Presses a button, and once more before it has its answer, as some do on a slow line. Gives how often it has asked. */
export async function pressImpatiently(button: Locator, address: string): Promise<number> {
  const page = button.page();
  const asked: Route[] = [];
  let isSlow = true;
  await page.route(address, (route) => (isSlow ? void asked.push(route) : route.continue()));
  await button.click();
  const { x, y } = (await button.boundingBox())!;
  await page.waitForTimeout(700);
  await page.mouse.click(x + 10, y + 10);
  await page.waitForTimeout(300);
  isSlow = false;
  for (const route of asked) await route.continue();
  return asked.length;
}

/** A finger of the browser's own, which scrolls as a real one does. */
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
