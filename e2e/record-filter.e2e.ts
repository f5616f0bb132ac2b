/*
 * Builds label filters through the filter form and compares the number in the list's heading with
 * a count worked out from the store. The first test repeats the filter's condition as a plain
 * function over the stored stays, so the expected total comes from the data and isn't fixed in the
 * test. It then follows the filter through other views, a reload and its saved name. The second
 * changes a building in the store after it was used in a filter.
 */
import type { Page } from '@playwright/test';

import { contacts, stays, type Stay } from '../server/areas/records/records.service.ts';
import { buildings, labels, listValues } from '../server/areas/labels/labels.service.ts';
import { expect, test } from './console.ts';
import { choose } from './controls.ts';

const total = (page: Page, count: number) =>
  expect(page.getByRole('heading', { name: `Guest List (${count})`, exact: true })).toBeVisible();

test('a filter with brackets lists exactly the matching stays and can be saved by name', async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  // A label can sit on the stay or on its contact. The stay's own entry comes first, and the
  // result is undefined if neither has it.
  const value = (stay: Stay, name: string) => {
    const { id } = labels(store).by('tagName', name)[0]!;
    return [...stay.labels, ...contacts(store).get(stay.contactId)!.labels].find(({ tagId }) => tagId === id);
  };
  const reserved = stays(store)
    .by('customerId', 1)
    .filter(({ statusFlag }) => statusFlag === 2);
  // A sub tenant has its own row only if its master isn't in the list.
  const rows = (listed: Stay[]) => listed.filter(({ masterId }) => !listed.some(({ id }) => id === masterId)).length;
  // The same condition as the filter entered below. A missing floor counts as 0. Floor 5 with
  // parking matches even for a VIP, floor 2 matches only without VIP.
  const isMeant = (stay: Stay) =>
    Boolean((value(stay, 'Floor')?.valueint ?? 0) > 3 && value(stay, 'Parking')) || !value(stay, 'VIP');
  // Filters first and counts rows afterwards: a sub tenant who matches gets a row of their own if
  // the master doesn't match.
  const meant = rows(reserved.filter(isMeant));

  await signedInAs('frontdesk@demo.test');
  await total(page, rows(reserved));
  await page.getByRole('button', { name: 'Filter', exact: true }).click();
  const lines = page.locator('label-filter-row');
  for (let row = 0; row < 3; row++) await page.getByRole('button', { name: 'Add a row' }).click();
  await choose(lines.nth(0), 'Open Bracket', '(');
  await choose(lines.nth(0), 'Label', 'Floor');
  await choose(lines.nth(0), 'Operator', '>');
  // Searched on the whole page, so it relies on a single row having a value field at this point.
  await page.getByRole('textbox', { name: 'Value' }).fill('3');
  // No operator is chosen, so the row asks only whether the label is present.
  await choose(lines.nth(1), 'Label', 'Parking');
  await choose(lines.nth(2), 'Operator', 'Or');
  await choose(lines.nth(2), 'Negation', 'NOT');
  await choose(lines.nth(2), 'Label', 'VIP');
  const apply = page.getByRole('button', { name: 'Apply' });
  // The bracket from the first row is still open, which has to block "Apply" until the second row
  // closes it.
  await expect(page.getByText('The number of open and close brackets in the Label Filter must match')).toBeVisible();
  await expect(apply).toBeDisabled();
  await choose(lines.nth(1), 'Close Bracket', ')');
  await page.getByLabel('Filter Name').fill('Quiet floors');
  await apply.click();
  await total(page, meant);
  // Guards the test itself: if every stay matched, the totals would be right even without a
  // filter.
  expect(meant).toBeLessThan(rows(reserved));
  await expect(page.getByText('( Floor > 3 And Parking ) Or NOT VIP')).toBeVisible();

  // Each view keeps its own filter, even after a reload.
  await page.getByRole('link', { name: /^In House/ }).click();
  await expect(page.getByRole('button', { name: 'Filter', exact: true })).toBeVisible();
  await page.getByRole('link', { name: /^Arrivals/ }).click();
  await total(page, meant);
  await page.reload();
  await total(page, meant);
  await page.getByRole('button', { name: 'Clear filter' }).click();
  await total(page, rows(reserved));

  await page.getByRole('button', { name: 'Filter', exact: true }).click();
  await page.getByRole('combobox', { name: 'Saved Filter' }).click();
  await page.getByRole('option', { name: 'Quiet floors' }).click();
  await expect(page.locator('label-filter-row')).toHaveCount(3);
  await apply.click();
  await expect(page.getByText('Guest Filter Updated')).toBeVisible();
  await total(page, meant);
});

test('a filter shows the name of a building that has become inactive', async ({ page, server, signedInAs }) => {
  const { store } = server.local;
  // A building at the top level, without a parent, that is still active and so can be chosen in
  // the form.
  const house = buildings(store, 1).find(({ parenttagvalueId, active }) => !parenttagvalueId && active === 1)!;
  await signedInAs('frontdesk@demo.test');
  await page.getByRole('button', { name: 'Filter', exact: true }).click();
  await page.getByRole('checkbox', { name: house.valuename }).click();
  await page.getByRole('button', { name: 'Apply' }).click();
  await expect(page.locator('app-active-filter')).toContainText(house.valuename);
  // Changed only after the filter was applied, since the test needs a filter that already refers
  // to the building.
  listValues(store).update(house.id, { active: 0 });
  await page.reload();
  await expect(page.locator('app-active-filter')).toContainText(`${house.valuename} (not available)`);
});
