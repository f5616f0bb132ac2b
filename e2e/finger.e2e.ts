/*
 * Plays a finger on a phone-sized touch screen and checks what the console makes of it. The tests
 * open a page at a known address, partly with records looked up in the store of the test server.
 * They then use the low-level finger from `fingerOn` for gestures that last, such as a drag or a
 * long rest, and plain taps for the others.
 */
import { stays } from '../server/areas/records/records.service.ts';
import { tasks } from '../server/areas/tasks/tasks.service.ts';
import { StayStatus } from '../src/app/records/stay-status.model.ts';
import { expect, test } from './console.ts';
import { button, fingerOn } from './controls.ts';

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
  // The finger travels 190 pixels up in steps of 10, with no sideways movement, so the gesture is
  // clearly a scroll.
  for (let by = 10; by < 200; by += 10) await finger.move(left, middle - by);
  await finger.up();
  // Without this proof that the page has scrolled, the check of the value would also pass if the
  // gesture did nothing.
  await expect.poll(async () => (await slider.boundingBox())!.y).toBeLessThan(y - 50);
  await expect(slider).toHaveValue('4');
});

test('an icon shows its tooltip while a finger rests on it', async ({ elsewhereAs }) => {
  const page = await elsewhereAs('manager@demo.test', { at: '/main/records/guest/7', ...phone });
  const finger = await fingerOn(page);
  await page.getByRole('heading', { name: 'Journey' }).tap();
  for (const name of ['Add Note', 'Back']) {
    const { x, y, width, height } = (await page.getByRole('button', { name, exact: true }).boundingBox())!;
    // The code for the tooltips is loaded at the first touch, so the first attempt may fail.
    await expect(async () => {
      await finger.down(x + width / 2, y + height / 2);
      // The finger is lifted even if the tooltip doesn't come, so that the next attempt starts
      // with a new touch.
      await expect(page.locator('[popover=manual]'))
        .toHaveText(name, { timeout: 2000 })
        .finally(() => finger.up());
    }).toPass({ timeout: 60_000 });
  }
  // Neither rest may count as a tap, so the page of the guest must still be open.
  await expect(page).toHaveURL(/guest\/7$/);
});

test('a phone shows room, dates and status below the name of a guest, and a tap on them opens the details', async ({
  server,
  elsewhereAs,
}) => {
  // The pattern of the summary below needs a room and the status Checked In, so the stay must have
  // both.
  const stay = stays(server.local.store).find(
    ({ customerId, roomId, statusFlag }) => customerId === 1 && !!roomId && statusFlag === StayStatus.checkedIn,
  )!;
  const page = await elsewhereAs('frontdesk@demo.test', { at: `/main/records/guest/${stay.id}`, ...phone });
  const summary = page.getByRole('button', { name: /^\w+ · .+ – .+ · Checked In$/ });
  const details = page.getByRole('combobox', { name: 'Guest Status' });
  await expect(details).toBeHidden();
  await summary.tap();
  await expect(details).toBeVisible();
});

test('on a phone, a question highlights the answer that loses nothing', async ({ elsewhereAs }) => {
  const page = await elsewhereAs('manager@demo.test', { at: '/main/manage/company/new', ...phone });
  await page.getByLabel('Company Name').tap();
  await page.keyboard.type('Acme');
  await page.getByRole('link', { name: 'Tasks' }).tap();
  const color = (name: string) => button(page, name).evaluate((element) => getComputedStyle(element).backgroundColor);
  // This value is full transparency. Polling allows for the time until the question is drawn;
  // after that, one reading of the other button is enough.
  await expect.poll(() => color('Leave')).toBe('rgba(0, 0, 0, 0)');
  expect(await color('Stay')).not.toBe('rgba(0, 0, 0, 0)');
});
