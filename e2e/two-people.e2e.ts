/*
 * Lets two people change the same data at overlapping times and checks what the server has stored
 * afterwards. In many tests the colleague is a direct write to the store, in others a second
 * browser page. Changes to different fields must both survive. Where both change the same value,
 * or something has been deleted meanwhile, the page must say so and leave the stored data alone
 * until the user decides. The tests depend on the order of loading, colleague's change and save: a
 * change made before loading would simply be part of the form.
 */
import type { Route } from '@playwright/test';

import { configurations } from '../server/areas/dashboard/configuration.ts';
import { documents } from '../server/areas/documents/documents.service.ts';
import { documentInstances } from '../server/areas/documents/instances.service.ts';
import { writableLabels } from '../server/areas/labels/labels.service.ts';
import { options } from '../server/areas/records/options.service.ts';
import { widgetSettings } from '../server/areas/booking-widget/widget.service.ts';
import { guestApps } from '../server/areas/configuration/guest-app.ts';
import { customers, users } from '../server/platform/accounts.ts';
import { companies } from '../server/areas/companies/companies.service.ts';
import { customPages } from '../server/areas/guest-content/custom-pages.ts';
import { locations } from '../server/areas/locations/locations.service.ts';
import { stays } from '../server/areas/records/records.service.ts';
import { roomTypes } from '../server/areas/rooms/rooms.service.ts';
import { scales } from '../server/areas/surveys/surveys.service.ts';
import { tasks } from '../server/areas/tasks/tasks.service.ts';
import { diningRooms } from '../server/areas/guest-content/lookups.ts';
import { invoiceItems, invoices, shares } from '../server/areas/invoices/invoices.service.ts';
import { taxRates } from '../server/areas/invoices/setup/setup.service.ts';
import { labels, labelViews } from '../server/areas/labels/labels.service.ts';
import { discountTemplates, rateTemplates } from '../server/areas/rates/rates.service.ts';
import { recordViews } from '../server/areas/record-views/record-view.service.ts';
import type { Store, Stored } from '../server/platform/store.ts';
import { workflowRules } from '../server/areas/automation/workflow-rule.service.ts';
import { StayStatus } from '../src/app/records/stay-status.model.ts';
import { expect, test } from './console.ts';
import { button, choose, editorHasCome } from './controls.ts';

test("a colleague's changes are kept when a form is saved later, from whichever list it was opened", async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  await signedInAs('admin@demo.test', { at: '/main/administration/dining-rooms' });
  await page.getByRole('button', { name: String(diningRooms(store).get(1)!['diningRoomName']) }).click();
  await page.getByLabel('Dining Room Name').last().fill('The Pier');
  // This write comes after the form has loaded, so the form still holds the old description. A
  // save that sent back the whole form would undo it.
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
  // A list is compared as a whole here: `toMatchObject` accepts no missing or additional entries
  // in an array, so the old range must be gone.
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

test('a label view, a record view and a tax rate keep the changes of two users', async ({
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
  // The open dialog doesn't know this new view. A save that treated its own rows as the full list
  // would delete it.
  const { id } = labelViews(store).insert({ customerId: 1, labelviewname: 'From a colleague', moduleIds: [1] });
  await button(dialog, 'Save').click();
  await expect(page.getByText('Label Views Saved')).toBeVisible();
  expect([labelViews(store).get(first!.id)!.labelviewname, labelViews(store).get(id)?.labelviewname]).toEqual([
    'Renamed',
    'From a colleague',
  ]);

  // A deleted label is only switched off. A form that is still open must not switch it on again.
  await page.goto(`/main/administration/labels/custom/${label.id}`);
  await page.getByLabel('Name', { exact: true }).fill('Very important');
  labels(store).update(label.id, { active: 0 });
  await button(page, 'Save Label').click();
  await expect(page.getByText('Somebody has deleted this')).toBeVisible();
  // The whole save must be refused: the typed name is not stored either, so the label keeps VIP
  // next to its 0.
  expect(labels(store).get(label.id)).toMatchObject({ tagName: 'VIP', active: 0 });
  await button(page, 'Leave').click();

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
  // The table doesn't tell which rate its first button opens, so all rates of the customer get a
  // town with their own id. If the dialog has rate 3 open, the saved limit of 31 finds that rate
  // again, and it must hold Town 3.
  for (const { id } of taxRates(store).by('customerId', 1)) taxRates(store).update(id, { locations: town(id) });
  await button(dialog, 'SAVE').click();
  await expect(page.getByText('Tax Rate saved')).toBeVisible();
  const [rate] = taxRates(store).by('taxableThreshold', 31);
  expect(rate!.locations).toEqual(town(rate!.id));
});

/**
 * A row of the table below. The test opens `at`, writes `colleague` to the store, fills in the
 * field from `user` and expects both in the record with the id 1.
 */
interface Form {
  at: string;
  /** The button that leads from the page to the form. */
  opens?: string | RegExp;
  /**
   * A function, because the store comes with the running test while the table is built when the
   * file is loaded. Only `get` and `update` are asked for, which lets collections of different
   * records share one table.
   */
  of: (store: Store) => { get(id: number): unknown; update(id: number, changes: object): unknown };
  /**
   * Serves twice: as the change that is written and as part of the expected result. It must not
   * contain the field that the user changes, whose text would replace it in the expectation.
   */
  colleague: object;
  /** The field that the user changes, the text, and the field's name in the record. */
  user: [label: string, text: string, member: string];
}

/**
 * Takes the parts by position to keep a row short. `opens` comes last since a form with its own
 * address doesn't need it.
 */
const form = (at: string, of: Form['of'], colleague: object, user: Form['user'], opens?: Form['opens']): Form => ({
  at,
  of,
  colleague,
  user,
  opens,
});

/** The forms, each with the first record of its kind. For a new form, add a line. */
const forms = [
  form('manage/company/update/1', companies, { bookingCode: 'NEW' }, ['Company Name', 'Both', 'companyname']),
  form('manage/scales/1', scales, { lowRating: 1 }, ['Scale Name', 'Both', 'scaleName']),
  form('administration/custom-pages/update/1', customPages, { customPageHtml: 'Both' }, [
    'Custom Page Title',
    'Both',
    'customPageTitle',
  ]),
  form(
    'administration/locations',
    locations,
    { address: { city: 'Oslo' } },
    ['Name', 'Both', 'locationName'],
    /^Head Office/,
  ),
  form(
    'administration/rooms/types',
    roomTypes,
    { roomTypeDescription: 'Both' },
    ['Room Type Name', 'Both', 'roomTypeName'],
    /^Studio/,
  ),
  form('task/1/update', tasks, { labels: [], due: '2031-03-05T10:00:00-05:00' }, ['Issue', 'Both', 'issueDesc']),
];

test('two users change two fields of the same record, and both changes are stored', async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  await signedInAs('admin@demo.test');
  for (const { at, opens, of, colleague, user } of forms) {
    const [label, text, member] = user;
    await test.step(at, async () => {
      await page.goto(`/main/${at}`);
      if (opens) await page.getByRole('button', { name: opens }).first().click();
      const field = page.getByLabel(label, { exact: true }).last();
      // A filled field shows that the record has loaded. Without this wait, the colleague's change
      // could come first and be loaded with the form, and nothing would overlap.
      await expect(field).not.toHaveValue('');
      of(store).update(1, colleague);
      await field.fill(text);
      await page.locator('app-save-bar').last().getByRole('button').last().click();
      // For the company this expects bookingCode NEW and companyname Both. The polling is needed
      // as the click returns before the save has been answered.
      await expect.poll(() => of(store).get(1), at).toMatchObject({ ...colleague, [member]: text });
    });
  }
});

test("switches, checkboxes and texts that save themselves keep a colleague's changes", async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  const dialog = page.getByRole('dialog');
  await signedInAs('admin@demo.test', { at: '/main/administration/configuration' });
  const [guestApp] = guestApps(store).by('customerId', 1);
  // Gives the stored entries with one of them changed. It builds both the colleague's write and
  // the expected list, and the comparison covers the other entries too.
  const nav = (of: object) =>
    guestApps(store)
      .get(guestApp!.id)!
      .nav.map((entry) => (entry.key === 'NAV.CHAT' ? { ...entry, ...of } : entry));
  await page.getByLabel('Label of Chat').fill('Both');
  // The colleague writes between typing and leaving the field, which is what sends the text.
  guestApps(store).update(guestApp!.id, { nav: nav({ active: false }) });
  await page.getByLabel('Label of Chat').blur();
  await expect.poll(() => guestApps(store).get(guestApp!.id)!.nav).toEqual(nav({ active: false, iconLabel: 'Both' }));

  await page.goto('/main/administration/bookingwidget');
  const questions = () => widgetSettings(store).by('propertyname', 'guestQuestions')[0];
  await page.getByRole('combobox', { name: 'Questions to the Guest' }).press('Enter');
  // The locator is looked up again at each use, so an option that has been ticked drops out. In
  // this test the name hides the imported `options`.
  const options = page.getByRole('option', { selected: false });
  await options.first().click();
  await expect(page.getByText('Config Saved')).toBeVisible();
  const [ticked] = questions()!.value as number[];
  const other = labels(store).find(({ id, customerId }) => id !== ticked && customerId === 1)!;
  widgetSettings(store).update(questions()!.id, { value: [ticked!, other.id] });
  await options.last().click();
  // If the user ticks 4 and the colleague adds 9, the next tick must give 4, 9 and one more
  // number. A save of only what the page had shown would lose the 9.
  await expect.poll(() => questions()!.value).toEqual([ticked, other.id, expect.any(Number)]);

  await page.goto('/main/records');
  await button(page, 'Account').click();
  users(store).update(1, { channelPref: 2, availableFor: '2' });
  // The switch turns over whatever is stored, so the expected flag is worked out from the value
  // before the click: 1 becomes 0, and 0 becomes 1.
  const on = users(store).get(1)!.notificationFlag;
  await page.getByRole('switch', { name: 'Notifications' }).click();
  await expect.poll(() => users(store).get(1)).toMatchObject({ channelPref: 2, notificationFlag: on ? 0 : 1 });
  await button(page, 'User Settings').click();
  await choose(page, 'Available For', 'Night Calls');
  await expect.poll(() => users(store).get(1)!.availableFor).toBe('2');
  await page.keyboard.press('Escape');

  const { config } = customers(store).get(1)!;
  await button(page, 'List Options').click();
  await page.getByRole('switch', { name: 'Auto Reply' }).click();
  await button(dialog, 'Save').click();
  await expect.poll(() => customers(store).get(1)!.config).toMatchObject({ CHAT_AUTO_ACTIVE: 1 });
  // `config` was read before the switch was turned on, so the flag is written again here.
  // Otherwise this write could take back the user's first click.
  customers(store).update(1, { config: { ...config, CHAT_AUTO_ACTIVE: 1, CHAT_AUTO_MESSAGE: 'From a colleague' } });
  await page.getByRole('switch', { name: 'Auto Reply' }).click();
  await expect
    .poll(() => customers(store).get(1)!.config)
    .toMatchObject({ CHAT_AUTO_ACTIVE: 0, CHAT_AUTO_MESSAGE: 'From a colleague' });
});

test("a field that saves itself overwrites a colleague's value only after the user has seen it", async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  await signedInAs('admin@demo.test', { at: '/main/administration/configuration' });
  const config = () => customers(store).get(1)!.config;
  const headline = () => widgetSettings(store).by('propertyname', 'headline')[0]!;
  // The two fields are saved in different places, one in the customer's configuration and one as a
  // setting of its own, but must behave the same. `stored` and `colleague` read the store anew at
  // each call.
  const fields = [
    {
      label: 'Auto Reply Message',
      at: 'configuration',
      saving: '**/saveConfigOption',
      success: 'Config Option Saved',
      stored: () => config().CHAT_AUTO_MESSAGE,
      colleague: (text: string) => customers(store).update(1, { config: { ...config(), CHAT_AUTO_MESSAGE: text } }),
    },
    {
      label: 'Headline',
      at: 'bookingwidget',
      saving: '**/saveBookingConfig',
      success: 'Config Saved',
      stored: () => headline().value,
      colleague: (text: string) => widgetSettings(store).update(headline().id, { value: text }),
    },
  ];
  for (const { label, at, saving, success, stored, colleague } of fields) {
    await page.goto(`/main/administration/${at}`);
    const field = page.getByLabel(label, { exact: true });
    // These fields save when they lose the focus, so filling in alone isn't enough.
    const type = async (text: string) => {
      await field.fill(text);
      await field.blur();
    };
    // The first save gives a known start: page and store agree on My first. The next write to the
    // store makes them differ, which the page has to notice when it saves.
    await type('My first');
    await expect(page.getByText(success)).toBeVisible();
    expect(stored()).toBe('My first');
    colleague('Their first');
    await type('My second');
    await expect(page.getByText(`Somebody else has just saved "${label}"`)).toBeVisible();
    expect(stored()).toBe('Their first');
    // This button saves in spite of the warning. The user has now been told of the other value, so
    // overwriting it is allowed.
    await button(page, `Save ${label}`).click();
    await expect(page.getByText('Not saved yet')).toBeHidden();
    expect(stored()).toBe('My second');

    colleague('Their second');
    await type('My third');
    // The other way out of the conflict: the field takes over the stored text, and the typed one
    // is dropped.
    await button(page, `Show what is stored for ${label}`).click();
    await expect(field).toHaveValue('Their second');
    expect(stored()).toBe('Their second');

    // The messages of earlier saves must have gone, since the same message is used below as the
    // sign that a new save was answered.
    await expect(page.getByText(success)).toHaveCount(0);
    // Both users enter a new value before the first save is answered.
    await page.route(
      saving,
      async (route) => {
        // The server gets My fourth here, but the page learns of the result only through `fulfill`
        // below. In between, the store gets Their third and the field My fifth.
        const response = await route.fetch();
        colleague('Their third');
        await field.fill('My fifth');
        await route.fulfill({ response });
      },
      { times: 1 },
    );
    await type('My fourth');
    await expect(page.getByText(success)).toBeVisible();
    // Leaving the field tries to save My fifth. The page last knew My fourth and the store holds
    // Their third, so the save has to be refused, and the stored text can be shown.
    await field.blur();
    await button(page, `Show what is stored for ${label}`).click();
    await expect(field).toHaveValue('Their third');

    // If the user goes to another page at once, a question appears before the entry is lost.
    colleague('Their fourth');
    // No blur here: the click on the link takes the focus away and leaves the page in one go.
    await field.fill('My sixth');
    await page.getByRole('link', { name: 'Users', exact: true }).click();
    await button(page, 'Stay').click();
    await expect(field).toHaveValue('My sixth');
    await button(page, `Show what is stored for ${label}`).click();
  }
});

test("a status overwrites a colleague's one only after the user has seen it", async ({
  page,
  server,
  signedInAs,
  elsewhereAs,
}) => {
  const stored = () => stays(server.local.store).get(42)!.statusFlag;
  const at = '/main/records/guest/42';
  await signedInAs('frontdesk@demo.test', { at });
  const colleague = await elsewhereAs('manager@demo.test', { at });
  // Choosing alone saves nothing; that takes a click on "Save status". The user's choice is
  // therefore still open when the colleague saves.
  await choose(page, 'Guest Status', 'Waitlist');
  await choose(colleague, 'Guest Status', 'Cancelled');
  await button(colleague, 'Save status').click();
  // The colleague's save reaches this page without a reload: the line with the days disappears
  // once the stay is cancelled.
  await expect(page.getByText(/^In \d+ days$/)).toBeHidden();

  // The warning appears immediately, not only after a click on "Save".
  await expect(page.getByText('Somebody else has just saved Guest Status')).toBeVisible();
  expect(stored()).toBe(StayStatus.cancelled);
  // This save may overwrite Cancelled, as the warning was on the screen before the click.
  await button(page, 'Save status').click();
  await expect.poll(stored).toBe(StayStatus.waitlist);
});

test('when two users press "Save" at the same moment, both changes are stored', async ({
  page,
  server,
  signedInAs,
  elsewhereAs,
}) => {
  const at = '/main/manage/company/update/1';
  await signedInAs('admin@demo.test', { at });
  const colleague = await elsewhereAs('manager@demo.test', { at });
  await page.getByLabel('Company Name').fill('Both');
  await colleague.getByLabel('Booking Code').fill('BOTH');
  // Both pages have loaded the stored record before one of the changes is saved.
  const { promise: bothSend, resolve } = Promise.withResolvers<void>();
  let sent = 0;
  for (const each of [page, colleague])
    await each.route('**/editCompanyIntern/', async (route) => {
      // The first save waits here for the second. Later requests, such as a save that is sent
      // again, go straight through because the promise stays resolved.
      if (++sent === 2) resolve();
      await bothSend;
      await route.continue();
    });
  for (const each of [page, colleague]) await button(each, 'Submit').click();
  await expect
    .poll(() => companies(server.local.store).get(1))
    .toMatchObject({ companyname: 'Both', bookingCode: 'BOTH' });
  // Neither page may be left believing that its change is still open.
  for (const each of [page, colleague]) await expect(each.getByText('Unsaved changes')).toBeHidden();
});

test("a save keeps a colleague's simultaneous change, also after an upload or a question", async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  const dialog = page.getByRole('dialog');
  const [user] = users(store).by('username', 'frontdesk@demo.test');
  // Looks for an item of a stay that isn't on an invoice yet. An item with a stay needs at least
  // one share, or the lookup fails.
  const item = invoiceItems(store).find(
    ({ id, stayId }) => Boolean(stayId) && !shares(store).by('invoiceitemId', id)[0]!.invoiceId,
  )!;
  const rule = workflowRules(store).find(({ timeTriggers }) => Boolean(timeTriggers?.length))!;
  // In each case `user` works up to the click that leads to the request matching `during`,
  // `colleague` writes while that request is held, and `both` is what `stored` must show in the
  // end.
  const cases = [
    {
      at: 'administration/dining-rooms',
      user: async () => {
        await page.getByRole('button', { name: String(diningRooms(store).get(1)!['diningRoomName']) }).click();
        // The upload is the request that is held in this case, so the colleague's new name is
        // stored before the server has the picture.
        await page.getByLabel('Add Image').last().setInputFiles('public/logo.png');
        await button(page, 'Submit').click();
      },
      during: '**/upload/image/',
      colleague: () => diningRooms(store).update(1, { diningRoomName: 'The Pier' }),
      stored: (): unknown => diningRooms(store).get(1),
      both: { diningRoomName: 'The Pier', bannerImage: expect.stringContaining('logo') as unknown },
    },
    {
      at: 'administration/users',
      user: async () => {
        await page.getByRole('row', { name: user!.username }).getByRole('button').click();
        await dialog.getByRole('checkbox', { name: 'Staff chat' }).uncheck();
        await button(dialog, 'Submit').click();
      },
      during: '**/employee/update/',
      colleague: () => users(store).update(user!.id, { mobile: '6175550123' }),
      stored: (): unknown => users(store).get(user!.id),
      both: { mobile: '6175550123', security: expect.objectContaining({ chat: 0 }) as unknown },
    },
    {
      at: `records/guest/${item.stayId}`,
      user: async () => {
        await button(page, 'Open Payments').click();
        const row = page.locator('app-record-item').filter({ hasText: `- ${item.invoiceitemname}` });
        await row.first().getByRole('button', { name: 'Edit' }).click();
        await dialog.getByLabel('Price', { exact: true }).fill('77');
        await button(dialog, 'Save').click();
      },
      during: '**/updateInvoiceItem',
      colleague: () => invoiceItems(store).update(item.id, { comment: 'From a colleague' }),
      stored: (): unknown => invoiceItems(store).get(item.id),
      both: { price: 77, comment: 'From a colleague' },
    },
    {
      at: `automation/rule/${rule.id}`,
      user: async () => {
        await page.getByLabel('Name', { exact: true }).first().fill('Every morning');
        await button(page, 'SAVE').click();
      },
      during: '**/saveWorkflowEngineRule',
      colleague: () => workflowRules(store).update(rule.id, { description: 'For the desk' }),
      stored: (): unknown => workflowRules(store).get(rule.id),
      // The user hasn't changed the schedule, so it stays as it is.
      both: { transactionworkflowname: 'Every morning', description: 'For the desk', timeTriggers: rule.timeTriggers },
    },
  ];
  await signedInAs('admin@demo.test');
  for (const { at, user, during, colleague, stored, both } of cases) {
    await page.goto(`/main/${at}`);
    // Carries the held request out of the route handler. The handler doesn't answer it, so it
    // stays open until `continue` is called, and the colleague's write falls in between.
    const arrived = Promise.withResolvers<Route>();
    await page.route(during, (route) => arrived.resolve(route), { times: 1 });
    await user();
    const request = await arrived.promise;
    colleague();
    await request.continue();
    await expect.poll(stored).toMatchObject(both);
  }
});

test('an unsent document and a shared filter keep the changes of two users', async ({ page, server, signedInAs }) => {
  const { store } = server.local;
  const dialog = page.getByRole('dialog');
  await signedInAs('manager@demo.test', { at: `/main/records/guest/${options(store).get(1)!.stayId}` });
  await button(page, 'Open Documents').click();
  await button(page, 'Add Document').click();
  await choose(dialog, 'Document', /Lease/);
  await editorHasCome(dialog);
  await choose(dialog, 'Signer Message', 'Please sign');
  await button(dialog, 'Save').click();
  await expect(page.getByText('Document Saved')).toBeVisible();
  // Takes the last stored document as the one just saved, since the page doesn't tell its id.
  const { id } = documentInstances(store).all().toArray().at(-1)!;
  await button(page, 'Edit').last().click();
  await editorHasCome(dialog);
  // Written only after the editor has loaded the old text. The user then changes just the viewer
  // message, so the form must not put the old text back.
  documentInstances(store).update(id, { documentHTML: '<p>From a colleague</p>' });
  await choose(dialog, 'Viewer Message', 'Signed document');
  await button(dialog, 'Save').click();
  await expect
    .poll(() => documentInstances(store).get(id))
    .toMatchObject({ documentHTML: '<p>From a colleague</p>', viewerCustomerMessageId: expect.any(Number) as unknown });

  const filters = store.collection<Stored & { name: string; filter: object }>('savedFilters');
  const shared = () => filters.by('name', 'Shared')[0];
  await page.goto('/main/records');
  await page.getByRole('button', { name: /^Filter/ }).click();
  await dialog.getByLabel('Filter Name').fill('Shared');
  await button(dialog, 'Apply').click();
  await expect.poll(shared).toBeTruthy();
  await page.getByRole('button', { name: /^Filter/ }).click();
  await choose(dialog, 'Saved Filter', 'Shared');
  await expect(dialog.getByText('This changes the saved filter')).toBeVisible();
  await page.route(
    '**/updateGuestFilter',
    async (route) => {
      // Changes the filter after the page has sent its version. The two settings lie inside the
      // same `filter` object, so they must be merged one by one instead of replacing the object.
      filters.update(shared()!.id, { filter: { ...shared()!.filter, roomTypeId: 2 } });
      await route.continue();
    },
    { times: 1 },
  );
  await dialog.getByLabel('Hide guests who need attention').check();
  await button(dialog, 'Apply').click();
  await expect.poll(() => shared()!.filter).toMatchObject({ roomTypeId: 2, excludeAttention: true });
});

test('two users can select two labels of the browser extension at the same time', async ({
  page,
  server,
  signedInAs,
}) => {
  const used = server.local.store.collection<Stored & Record<string, unknown>>('extensionLabels');
  const ids = () =>
    used
      .all()
      .map(({ tagId }) => tagId)
      .toArray();
  const before = ids();
  await signedInAs('admin@demo.test', { at: '/main/administration/extension-config' });
  const second = page.locator('app-extension-labels').first().getByRole('checkbox').nth(1);
  await second.check();
  // Picks a label that isn't in use in the store. The user's tick isn't saved yet and so doesn't
  // count here; the check for two additional entries below needs this to be a different label.
  const { id: tagId } = writableLabels(server.local.store, 1, 3).find(({ id }) => !before.includes(id))!;
  used.insert({ customerId: 1, moduleId: 3, tagId, tagOrder: 1, selectorList: [] });
  await button(page, 'Save').click();
  await expect.poll(ids).toEqual(expect.arrayContaining([...before, tagId]));
  // With two labels in use before, there must be four now: the user's and the colleague's have
  // come in. Unticking the user's one must then leave three.
  await expect.poll(ids).toHaveLength(before.length + 2);
  await second.uncheck();
  await button(page, 'Save').click();
  await expect.poll(() => ids().toSorted()).toEqual([...before, tagId].toSorted());
});

test("after a save is refused because of a colleague's change, the screen shows that change", async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  // Only an invoice that has been sent and is neither paid nor void will do, as the test presses
  // VOID on it.
  const { id } = invoices(store).find(({ sentOn, paid, isVoid }) => Boolean(sentOn) && !paid && !isVoid)!;
  await signedInAs('manager@demo.test', { at: `/main/invoices/${id}` });
  await page.locator('mat-step-header', { hasText: 'Charges' }).click();
  await button(page, 'VOID').click();
  // The question was asked while the invoice was still valid; by the time of the answer it is
  // void.
  invoices(store).update(id, { isVoid: true });
  await button(page.getByRole('dialog'), 'Yes').click();
  await expect(page.getByText("It can't be voided")).toBeVisible();
  // The refusal alone isn't enough: the status must change without a reload.
  await expect(page.locator('app-invoice-status')).toHaveText('Void');
});

test("a user whose text differs from a colleague's is told which text it is", async ({ page, server, signedInAs }) => {
  const templates = documents(server.local.store);
  await signedInAs('admin@demo.test', { at: '/main/manage/documents/update/1' });
  await editorHasCome(page);
  const text = page.frameLocator('app-rich-text iframe').locator('body');
  await text.click();
  // Typing goes to the element with the focus, hence the click into the editor first. The test
  // looks for the typed word inside the text, not for the whole text.
  await page.keyboard.type('Mine');
  // Waits until the form has noticed the typing, so that the colleague's write is a conflict and
  // not simply newer text to show.
  await expect(page.getByText('Unsaved changes')).toBeVisible();
  templates.update(1, { documentHTML: '<p>Theirs</p>' });
  await button(page, 'Submit').click();
  await expect(page.getByText('Somebody else has just saved Document text.')).toBeVisible();
  await expect(text).toContainText('Mine');
  expect(templates.get(1)!.documentHTML).toBe('<p>Theirs</p>');
});

test('a user with two windows sees in each one what is done to a task in the other', async ({
  page,
  context,
  signedInAs,
}) => {
  await signedInAs('manager@demo.test', { at: '/main/task' });
  // A page of the same context shares the cookies, so the second window belongs to the same
  // signed-in user.
  const other = await context.newPage();
  await other.goto(page.url());
  const [card, same] = [page, other].map((window) =>
    window.getByRole('article').filter({ hasText: 'Kitchen tap has no hot water' }),
  );
  // Shows that the second window had loaded the task before it was started. Otherwise it could
  // show the new state just by loading late.
  await expect(same!).toContainText('Unassigned');
  await card!.getByRole('button', { name: 'Start' }).click();
  await expect(same!).toContainText('In Progress');
});

test('a user who is assigned to a task at the moment when somebody starts it keeps the task', async ({
  page,
  server,
  signedInAs,
}) => {
  const given = tasks(server.local.store);
  await signedInAs('manager@demo.test', { at: '/main/task' });
  const { id } = given.by('issueDesc', 'Kitchen tap has no hot water')[0]!;
  const colleague = users(server.local.store).by('username', 'frontdesk@demo.test')[0]!.id;
  const starting = (route: Route) => {
    // Replaces the people while the start request is held. If the start then wrote a list of
    // people known earlier, the colleague would be missing.
    given.update(id, { people: [{ userId: colleague, responsible: 1 }] });
    return route.continue();
  };
  await page.route('**/startWorklog/**', starting, { times: 1 });
  const card = page.getByRole('article').filter({ hasText: 'Kitchen tap has no hot water' });
  await card.getByRole('button', { name: 'Start' }).click();
  await expect(card).toContainText('In Progress');
  const me = users(server.local.store).by('username', 'manager@demo.test')[0]!.id;
  // Starting adds the user to the task, so both ids are expected, sorted because their order
  // doesn't matter.
  expect(
    given
      .get(id)!
      .people.map(({ userId }) => userId)
      .sort(),
  ).toEqual([me, colleague].sort());
});

test('changes of the dashboard configuration in two windows are both kept', async ({
  page,
  context,
  server,
  signedInAs,
}) => {
  await signedInAs('admin@demo.test', { at: '/main/dashboard/rooms' });
  const other = await context.newPage();
  await other.goto(page.url());
  const names = ['Show the unit type', 'Show the company'];
  const boxes = [page, other].map((window, index) =>
    window.getByRole('dialog').getByRole('checkbox', { name: names[index]! }),
  );
  // Both dialogs are open before either is saved, so the second save comes from a dialog that was
  // opened with the old settings.
  for (const window of [page, other]) await button(window, 'Configuration').click();
  for (const box of boxes) await box.uncheck();
  for (const window of [page, other]) {
    await button(window, 'Use').click();
    await expect(window.getByRole('dialog')).toHaveCount(0);
  }
  const [stored] = configurations(server.local.store).all();
  expect(stored!.choices).toMatchObject({ showRoomType: [{ boolValue: 0 }], showCompany: [{ boolValue: 0 }] });
});

test('a field that is deleted while a user types into it refuses only the first save', async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  // A label of this kind appears as an additional field in the company form, where it can be found
  // by its name.
  const { id } = labels(store).insert({
    customerId: 1,
    tagName: 'Aquarium',
    tagValueTypeId: 2,
    moduleId: [6],
    active: 1,
    updateGuestDisplay: 1,
  });
  await signedInAs('admin@demo.test', { at: '/main/manage/company/update/1' });
  await page.getByLabel('Company Name').fill('Both');
  await page.locator('app-additional-fields').getByLabel('Search').fill('Aquarium');
  await page.getByLabel('Aquarium').fill('Large');
  labels(store).remove(id);
  await button(page, 'Submit').click();
  await expect(page.getByText('One of the fields does not exist any more')).toBeVisible();
  await expect(page.getByLabel('Aquarium')).toHaveCount(0);
  // The deleted field has left the form, while the company name typed before is still there. The
  // same button therefore works now.
  await button(page, 'Submit').click();
  await expect.poll(() => companies(store).get(1)!.companyname).toBe('Both');
});
