import { companies } from '../server/areas/companies/companies.service.ts';
import { customPages } from '../server/areas/guest-content/custom-pages.ts';
import { locations } from '../server/areas/locations/locations.service.ts';
import { roomTypes } from '../server/areas/rooms/rooms.service.ts';
import { scales } from '../server/areas/surveys/surveys.service.ts';
import { tasks } from '../server/areas/tasks/tasks.service.ts';
import { diningRooms } from '../server/areas/guest-content/lookups.ts';
import { taxRates } from '../server/areas/invoices/setup/setup.service.ts';
import { labels, labelViews } from '../server/areas/labels/labels.service.ts';
import { discountTemplates, rateTemplates } from '../server/areas/rates/rates.service.ts';
import { recordViews } from '../server/areas/record-views/record-view.service.ts';
import type { Store } from '../server/platform/store.ts';
import { expect, test } from './console.ts';
import { button } from './controls.ts';

test('what a colleague saves while a form is open stays, whichever list the form was opened from', async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  await signedInAs('admin@demo.test', { at: '/main/administration/dining-rooms' });
  await page.getByRole('button', { name: String(diningRooms(store).get(1)!['diningRoomName']) }).click();
  await page.getByLabel('Dining Room Name').last().fill('The Pier');
  diningRooms(store).update(1, { diningRoomDescription: 'Open until ten' });
  await button(page, 'Submit').click();
  await expect(page.getByText('Dining room edited')).toBeVisible();
  expect(diningRooms(store).get(1)).toMatchObject({
    diningRoomName: 'The Pier',
    diningRoomDescription: 'Open until ten',
  });

  const [discount] = discountTemplates(store).by('customerId', 1);
  await page.goto('/main/invoices/discount-templates/list');
  await page.getByRole('link', { name: discount!.name, exact: true }).click();
  await page.getByLabel('Discount Template Name').fill('Long stays');
  const range = [{ startday: 5, endday: 50, percentage: 7, flatfee: 0 }];
  discountTemplates(store).update(discount!.id, { range });
  await button(page, 'Save').click();
  await expect(page.getByText('Discount Template updated')).toBeVisible();
  expect(discountTemplates(store).get(discount!.id)).toMatchObject({ name: 'Long stays', range });

  const [template] = rateTemplates(store).by('customerId', 1);
  await page.goto('/main/invoices/rates-templates/list');
  await page.getByRole('link', { name: template!.ratetemplatename, exact: true }).click();
  await page.getByLabel('Rate Template Name').fill('Garden side');
  rateTemplates(store).update(template!.id, { description: 'With breakfast' });
  await button(page, 'Save').click();
  await expect(page.getByText('Rate Template updated')).toBeVisible();
  expect(rateTemplates(store).get(template!.id)).toMatchObject({
    ratetemplatename: 'Garden side',
    description: 'With breakfast',
  });
});

test('a label view, a record view and a tax rate keep what two people have changed', async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  const label = labels(store).by('tagName', 'VIP')[0]!;
  await signedInAs('admin@demo.test', { at: `/main/administration/labels/custom/${label.id}` });
  await button(page, 'Manage Label Views').click();
  const dialog = page.getByRole('dialog');
  const [first] = labelViews(store).by('customerId', 1);
  await dialog.getByLabel('Name').first().fill('Renamed');
  const { id } = labelViews(store).insert({ customerId: 1, labelviewname: 'From a colleague', moduleIds: [1] });
  await button(dialog, 'Save').click();
  await expect(page.getByText('Label Views Saved')).toBeVisible();
  expect([labelViews(store).get(first!.id)!.labelviewname, labelViews(store).get(id)?.labelviewname]).toEqual([
    'Renamed',
    'From a colleague',
  ]);

  const [view] = recordViews(store).by('customerId', 1);
  await page.goto('/main/administration/record-views');
  await page.getByRole('button', { name: view!.recordViewName, exact: true }).click();
  await dialog.getByLabel('Record View Name').fill('Everybody');
  recordViews(store).update(view!.id, { userIds: [1, 2] });
  await button(dialog, 'Submit').click();
  await expect(page.getByText('Record View updated successfully')).toBeVisible();
  expect(recordViews(store).get(view!.id)).toMatchObject({ recordViewName: 'Everybody', userIds: [1, 2] });

  await page.goto('/main/invoices/tax-rates');
  await page.getByRole('table').getByRole('button').first().click();
  await dialog.getByLabel('Tax Day Limit').fill('31');
  const town = (id: number) => [{ city: `Town ${id}`, state: 'MA', zip: null, countryId: null }];
  for (const { id } of taxRates(store).by('customerId', 1)) taxRates(store).update(id, { locations: town(id) });
  await button(dialog, 'SAVE').click();
  await expect(page.getByText('Tax Rate saved')).toBeVisible();
  const [rate] = taxRates(store).by('taxableThreshold', 31);
  expect(rate!.locations).toEqual(town(rate!.id));
});

interface Form {
  at: string;
  /** The buttons that lead from the page to the form. */
  opens?: (string | RegExp)[];
  of: (store: Store) => { get(id: number): unknown; update(id: number, changes: object): unknown };
  id?: number;
  colleague: object;
  /** The user's field and entry, and the member that holds it. */
  user: [label: string, text: string, member: string];
}

/** A new form is one line. */
const forms: Form[] = [
  {
    at: 'manage/company/update/1',
    of: companies,
    colleague: { bookingCode: 'NEW' },
    user: ['Company Name', 'Both', 'companyname'],
  },
  {
    at: 'administration/locations',
    opens: [/./],
    of: locations,
    colleague: { address: { city: 'Oslo' } },
    user: ['Name', 'Both', 'locationName'],
  },
  {
    at: 'administration/rooms/types',
    opens: [/^Studio/],
    of: roomTypes,
    colleague: { roomTypeDescription: 'Both' },
    user: ['Room Type Name', 'Both', 'roomTypeName'],
  },
  { at: 'manage/scales/1', of: scales, colleague: { lowRating: 1 }, user: ['Scale Name', 'Both', 'scaleName'] },
  {
    at: 'administration/custom-pages/update/1',
    of: customPages,
    colleague: { customPageHtml: 'Both' },
    user: ['Custom Page Title', 'Both', 'customPageTitle'],
  },
  {
    at: 'task/1/edit',
    of: tasks,
    colleague: { dueDate: '2031-03-05T10:00:00.000Z' },
    user: ['Description', 'Both', 'issueDesc'],
  },
];

test('of one record, two people change two fields: both are stored', async ({ page, server, signedInAs }) => {
  const { store } = server.local;
  await signedInAs('admin@demo.test');
  for (const { at, opens = [], of, id = 1, colleague, user } of forms) {
    const [label, text, member] = user;
    await test.step(at, async () => {
      await page.goto(`/main/${at}`);
      for (const name of opens) await page.getByRole('button', { name }).first().click();
      const field = page.getByLabel(label, { exact: true }).last();
      await expect(field).not.toHaveValue('');
      await field.fill(text);
      of(store).update(id, colleague);
      await field.press('Enter');
      await expect
        .soft(async () => expect(of(store).get(id)).toMatchObject({ ...colleague, [member]: text }))
        .toPass({ timeout: 15_000 });
    });
  }
});
