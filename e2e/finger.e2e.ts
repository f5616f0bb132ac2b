import type { Page } from '@playwright/test';

import { tasks } from '../server/areas/tasks/tasks.service.ts';
import { expect, test } from './console.ts';

const phone = { hasTouch: true, isMobile: true, viewport: { width: 390, height: 700 } };

/** A finger of the browser's own, which scrolls as a real one does. */
async function fingerOn(page: Page) {
  const session = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints });
  return {
    down: (x: number, y: number) => touch('touchStart', { x, y }),
    move: (x: number, y: number) => touch('touchMove', { x, y }),
    up: () => touch('touchEnd'),
  };
}

test('who scrolls a checklist from its slider changes no answer', async ({ server, elsewhereAs }) => {
  const { id } = tasks(server.local.store).by('issueDesc', 'Clean before the early arrival')[0]!;
  const page = await elsewhereAs('hana@demo.test', {
    at: `/main/task/${id}/evaluation`,
    ...phone,
  });
  const slider = page.getByRole('slider').first();
  await slider.fill('4');
  const finger = await fingerOn(page);
  const { x, y, width, height } = (await slider.boundingBox())!;
  const [left, middle] = [x + width * 0.3, y + height / 2];
  await finger.down(left, middle);
  for (let by = 10; by < 200; by += 10) await finger.move(left, middle - by);
  await finger.up();
  await expect.poll(async () => (await slider.boundingBox())!.y).toBeLessThan(y - 50);
  await expect(slider).toHaveValue('4');
});

test('an icon says what it does while a finger rests on it', async ({ elsewhereAs }) => {
  const page = await elsewhereAs('manager@demo.test', { at: '/main/records/guest/7', ...phone });
  const finger = await fingerOn(page);
  await page.getByRole('heading', { name: 'Journey' }).tap();
  for (const name of ['Add Note', 'Back']) {
    const { x, y, width, height } = (await page.getByRole('button', { name, exact: true }).boundingBox())!;
    // The first touch of the page fetches what shows it.
    await expect(async () => {
      await finger.down(x + width / 2, y + height / 2);
      await expect(page.locator('[popover=manual]'))
        .toHaveText(name, { timeout: 2000 })
        .finally(() => finger.up());
    }).toPass({ timeout: 60_000 });
  }
  await expect(page).toHaveURL(/guest\/7$/);
});

test('a press counts although the page moves under it, by finger and by mouse', async ({ elsewhereAs }) => {
  for (const by of ['finger', 'mouse']) {
    const page = await elsewhereAs('manager@demo.test', { at: '/main/manage/company/new', hasTouch: true });
    const name = page.getByLabel('Company Name');
    await name.fill('Lund');
    await name.fill('');
    const tick = page.getByRole('checkbox', { name: 'Celcius' });
    const { x, y, width } = (await tick.boundingBox())!;
    const at = [x + width / 2, y + 8] as const;
    const finger = await fingerOn(page);
    await page.mouse.move(...at);
    await (by === 'finger' ? finger.down(...at) : page.mouse.down());
    // Its message moves what stands below.
    await name.blur();
    await expect(page.getByText('Company Name is required')).toBeVisible();
    await (by === 'finger' ? finger.up() : page.mouse.up());
    await expect(tick).toBeChecked();
  }
});
