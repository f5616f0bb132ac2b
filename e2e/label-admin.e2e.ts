import type { Page } from '@playwright/test';

import { labels } from '../server/areas/labels/labels.service.ts';
import { expect, test } from './console.ts';

const admin = '/main/administration';

async function choose(page: Page, field: string, ...options: string[]): Promise<void> {
  await page.getByRole('combobox', { name: field }).first().press('Enter');
  for (const name of options) await page.getByRole('option', { name }).first().click();
  if (await page.locator('[role=listbox][aria-multiselectable=true]').count()) await page.keyboard.press('Escape');
  await expect(page.getByRole('listbox')).toHaveCount(0);
}

test('an administrator makes a list label, finds it on a form, and deletes it', async ({ page, signedInAs }) => {
  await signedInAs('admin@demo.test', { at: `${admin}/labels` });
  await page.getByRole('link', { name: 'Add New Label' }).click();
  await page.getByLabel('Name', { exact: true }).fill('Parking');
  await page.getByRole('button', { name: 'Save Label' }).click({ force: true });
  await expect(page.locator('mat-error').first()).toHaveText('Placeholder and Name must be unique');

  await page.getByLabel('Name', { exact: true }).fill('Trade Fair');
  await expect(page.getByLabel('Placeholder')).toHaveValue('trade_fair');
  await choose(page, 'Module', 'Company');
  await choose(page, 'Value Type', 'List');
  await page.getByRole('button', { name: 'Company', exact: true }).click();
  await page.getByRole('button', { name: 'Save Label' }).click();
  await page.getByRole('button', { name: 'New', exact: true }).click();
  await page.getByLabel('Value Name').fill('Boat Show');
  await choose(page, 'Status', 'Active');
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  await expect(page.getByRole('button', { name: 'Boat Show' })).toBeVisible();
  await expect(page.getByText('Unsaved changes')).toHaveCount(0);

  const editor = page.url();
  await page.goto('/main/manage/company/update/1');
  await page.locator('app-additional-fields').getByRole('button', { name: 'Company' }).click();
  await choose(page, 'Trade Fair', 'Boat Show');
  await page.getByRole('button', { name: 'Submit' }).click();
  await expect(page.getByText('Unsaved changes')).toHaveCount(0);

  await page.goto(editor);
  await page.getByRole('button', { name: 'Delete' }).click();
  await expect(page.getByText('Deleted Label')).toBeVisible();
  await expect(page.getByLabel('Name', { exact: true })).toHaveValue('');
});

test('labels are moved by keys, menu and mouse, and a failed order goes back', async ({ page, server, signedInAs }) => {
  await signedInAs('admin@demo.test', { at: `${admin}/labels` });
  const stored = (name: string) => labels(server.local.store).by('tagName', name)[0]!;
  const handle = (name: string) => page.getByRole('button', { name: `Move ${name}`, exact: true });
  const first = page.locator('app-label-card .name').first();

  await handle('Pet').press('Home');
  await expect.poll(() => stored('Pet').order).toBe(1);
  await expect(handle('Pet')).toBeFocused();

  await handle('Parking').click();
  await page.getByRole('menuitem', { name: 'Move to Group' }).click();
  await page.getByRole('menuitem', { name: 'Person' }).click();
  await expect.poll(() => stored('Parking').tagGroupId).toBe(stored('VIP').tagGroupId);

  await handle('VIP').hover();
  const target = (await handle('Deposit Due').boundingBox())!;
  await page.mouse.down();
  await page.mouse.move(target.x + 5, target.y + 5, { steps: 12 });
  await page.mouse.up();
  await expect.poll(() => stored('VIP').tagGroupId).toBe(stored('Pet').tagGroupId);

  await page.route('**/setLabelOrder', (route) => route.fulfill({ status: 500, json: { error: 'The disk is full' } }));
  await handle('Pet').press('ArrowDown');
  await expect(page.getByText('The disk is full')).toBeVisible();
  await expect(first).toHaveText('Pet');
});

test('a new view stands in the drawer, and a new rule in its table', async ({ page, signedInAs }) => {
  await signedInAs('admin@demo.test', { at: `${admin}/record-views` });
  await page.getByRole('button', { name: 'Add New Record View' }).click();
  await page.getByLabel('Record View Name').fill('Departed');
  for (const field of ['Statuses', 'Default Statuses', 'Initial Statuses']) await choose(page, field, 'Checked Out');
  await choose(page, 'Allow Users Access', 'admin@demo.test');
  await page.getByRole('button', { name: 'Submit' }).click();
  await expect(page.locator('nav a', { hasText: 'Departed' })).toBeAttached();

  await page.goto(`${admin}/fieldvisibility`);
  await page.getByRole('button', { name: 'Add New Field Visibility' }).click();
  await choose(page, 'Record Type', 'Guest');
  await choose(page, 'Additional Field(s)', 'Pet');
  await choose(page, 'Hierarchy Type', 'Master');
  await page.getByRole('button', { name: 'Submit' }).click();
  await expect(page.getByRole('row', { name: /^Pet/ })).toContainText('Master');
  await page.getByRole('button', { name: 'Delete the rule for Pet' }).click();
  await expect(page.getByRole('row', { name: /^Pet/ })).toHaveCount(0);
});
