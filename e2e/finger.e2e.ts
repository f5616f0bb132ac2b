import { tasks } from '../server/areas/tasks/tasks.service.ts';
import { expect, test } from './console.ts';
import { fingerOn } from './controls.ts';

const phone = { hasTouch: true, isMobile: true, viewport: { width: 390, height: 700 } };

test("scrolling a checklist by its slider doesn't change an answer", async ({ server, elsewhereAs }) => {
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

test('an icon shows its tooltip while a finger rests on it', async ({ elsewhereAs }) => {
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
