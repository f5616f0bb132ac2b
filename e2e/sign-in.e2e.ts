import { expect, test } from './console.ts';

test('staff sign in with password and code and stay signed in over a reload', async ({ page, signedInAs }) => {
  await page.goto('/');
  await expect(page).toHaveURL(/\/login\?returnUrl/);
  await signedInAs('admin@demo.test');
  await expect(page.getByAltText('Harbour Residences')).toBeVisible();
  await page.reload();
  await expect(page).toHaveURL(/main\/records/);
});
