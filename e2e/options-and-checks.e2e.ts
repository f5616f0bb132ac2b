/*
 * Drives the console in a browser against a local server and checks the outcome both on the page
 * and in the server's store or outbox. Each test picks or prepares its records through the
 * services, signs in straight at the page of the stay, and then works on an option card or the
 * background check panel. Test and server share the store, so prepared records must be there
 * before the page opens. Where no message announces a save, the store is polled.
 */
import { applications, status } from '../server/areas/background-checks/applications.service.ts';
import { options } from '../server/areas/records/options.service.ts';
import { stays } from '../server/areas/records/records.service.ts';
import { StayStatus } from '../src/app/records/stay-status.model.ts';
import { expect, test } from './console.ts';
import { button, choose } from './controls.ts';

// Auckland is ahead of UTC, so a date that took a detour through UTC would slip back a day:
// midnight on 5 March 2030 there is still 11:00 on 4 March in UTC.
test.use({ timezoneId: 'Pacific/Auckland' });

test('a new option is kept after a failed save, and so is text typed on another card', async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  const first = options(store).get(1)!;
  await signedInAs('frontdesk@demo.test', { at: `/main/records/guest/${first.stayId}` });
  await page.getByRole('button', { name: 'Open Options' }).click();
  const card = page.locator('app-option-card').first();
  // Stays unsaved on this card while the dialog below fails, succeeds and refreshes the list of
  // options.
  await card.getByLabel('Booked').fill('3/5/2030');

  await page.getByRole('button', { name: 'Add Option' }).click();
  const dialog = page.getByRole('dialog');
  await dialog.getByRole('combobox', { name: 'Room' }).fill('L101');
  await dialog.getByLabel('Notes').fill('By the lift');
  await page.route('**/saveDeal/', (route) => route.fulfill({ status: 500, json: { error: 'Out of order' } }), {
    times: 1,
  });
  await dialog.getByRole('button', { name: 'SUBMIT' }).click();
  await expect(page.getByText('Out of order')).toBeVisible();
  // A click on the notice must not reach the background of the dialog, which would close it.
  await page.getByText('Out of order').click();
  await dialog.getByRole('button', { name: 'SUBMIT' }).click();
  await expect(page.getByText('Option has been created')).toBeVisible();
  await expect(page.locator('app-record-deals')).toContainText('L101');
  // Matching against an array also checks its length, so the failed first attempt must not have
  // left a second option behind.
  expect(options(store).by('notes', 'By the lift')).toMatchObject([{ stayId: first.stayId, statusId: 1 }]);

  await card.getByRole('button', { name: 'SUBMIT' }).click();
  // The date is read month first, so 3/5/2030 becomes 2030-03-05. Comparing the whole record shows
  // that no other field changed with it.
  await expect.poll(() => options(store).get(first.id)).toEqual({ ...first, closedDate: '2030-03-05' });
  await expect(card).not.toContainText('Unsaved changes');
});

test('a background check is started and cancelled, and a report read and forwarded', async ({
  page,
  server,
  signedInAs,
}) => {
  const { store, outbox } = server.local;
  const accepted = applications(store).by('statusId', status.accepted)[0]!;
  await signedInAs('frontdesk@demo.test', { at: `/main/records/guest/${accepted.stayId}` });
  await page.getByRole('button', { name: 'Open Background' }).click();
  const panel = page.locator('app-record-background-check');
  const dialog = page.getByRole('dialog');
  await expect(panel).toContainText('All applications were accepted');

  await panel.getByLabel('First Name').fill('Ann');
  await panel.getByLabel('Last Name').fill('Lee');
  await panel.getByLabel('Email').fill('ann@example.com');
  await panel.getByRole('button', { name: 'Submit' }).click();
  await dialog.getByRole('button', { name: /^Send/ }).click();
  await expect(panel).toContainText('1 applications have not yet been submitted');
  await expect(panel.getByLabel('Email')).toHaveValue('');
  expect(outbox.newestFirst()[0]).toMatchObject({ to: 'ann@example.com', subject: 'Your background check' });
  await panel.getByRole('button', { name: 'Cancel Application' }).click();
  await dialog.getByRole('button', { name: 'Yes' }).click();
  await expect(panel).toContainText('Cancelled');

  // The double click must not open two dialogs, which the count of 1 below checks.
  await panel.getByRole('button', { name: 'View Results' }).dblclick();
  await expect(dialog.getByText('Result: Accepted')).toBeVisible();
  await expect(dialog).toHaveCount(1);
  await dialog.getByRole('button', { name: 'Close' }).click();
  await panel.getByRole('button', { name: 'Forward Results' }).click();
  await expect(dialog).toContainText(`BackgroundCheck_${accepted.firstName}_${accepted.lastName}_`);
});

test('a lead whose room was sold in the meantime shares it only if the user confirms', async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  const { id, stayId, roomId } = options(store).get(1)!;
  options(store).update(id, { statusId: 1 });
  const lead = stays(store).update(stayId!, { roomId, statusFlag: StayStatus.lead });
  // The copy keeps the room and dates of the lead but gets its own id, and being reserved it is
  // the stay that has taken the room.
  stays(store).insert({ ...lead, id: undefined, statusFlag: StayStatus.reserved });
  await signedInAs('frontdesk@demo.test', { at: `/main/records/guest/${stayId}` });
  await page.getByRole('button', { name: 'Open Options' }).click();
  const card = page.locator('app-option-card').first();
  await choose(card, 'Status', 'Booked');
  const stored = () => [options(store).get(id)!.statusId, stays(store).get(stayId!)!.statusFlag];
  // Both rounds submit the same card. "No" must leave option and stay as they were and keep the
  // chosen status on the card, because the second round presses SUBMIT without choosing it again.
  for (const [answer, expected] of [
    ['No', [1, StayStatus.lead]],
    ['Yes', [3, StayStatus.reserved]],
  ] as const) {
    await button(card, 'SUBMIT').click();
    await expect(page.getByRole('dialog')).toContainText('is taken by');
    await button(page, answer).click();
    await expect.poll(stored).toEqual(expected);
  }
});
