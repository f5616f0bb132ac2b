/*
 * Browser tests that order a service, create an offer and upload pictures as an administrator of
 * the demo house. They drive the page through Playwright and then read the server's own store
 * through server.local, so a test can compare what the page says with what was really saved. Steps
 * within a test build on each other: a record made in the first half is edited, ordered or moved
 * in the second. Uploads are intercepted on their way to the server to make them fail or to hold
 * them back.
 */
import type { Route } from '@playwright/test';

import { infoItems } from '../server/areas/guest-content/information.ts';
import { diningRooms } from '../server/areas/guest-content/lookups.ts';
import { storedMessages } from '../server/areas/guest-messages/stored-messages.service.ts';
import { optionsOf, serviceItems } from '../server/areas/guest-services/services.service.ts';
import { journeyOf } from '../server/areas/journey/journey.service.ts';
import { offers } from '../server/areas/offers/offers.service.ts';
import { expect, test } from './console.ts';
import { button, choose } from './controls.ts';

// Creates the service, saves it a second time without a change, and then orders it for a stay.
test('a new service is ordered at its price, and saving it again changes nothing', async ({
  page,
  signedInAs,
  server,
}) => {
  const { store } = server.local;
  // A function rather than a value, so that each call reads the row as it is at that moment.
  const stored = () => serviceItems(store).by('ServiceName', 'Sauna')[0]!;
  await signedInAs('admin@demo.test', { at: '/main/administration/services' });
  await button(page, 'Create service').click();
  await page.getByRole('textbox', { name: 'Name', exact: true }).fill('Sauna');
  // Enter submits the form while only the name is filled in, which brings up both complaints at
  // once.
  await page.getByRole('textbox', { name: 'Name', exact: true }).press('Enter');
  await expect(page.getByText('Service description missing. Service value must be entered')).toBeVisible();
  await page.getByRole('textbox', { name: 'Description' }).fill('For an hour');
  await page.getByRole('textbox', { name: 'Price', exact: true }).fill('30');
  await choose(page, 'Category', 'Your room');
  await button(page, 'Options').click();
  await choose(page, 'Option', 'New option…');
  await page.getByLabel('New Option Name').fill('Robe');
  await page.getByLabel('Option Price').fill('4.5');
  await choose(page, 'Option Availability', 'Available');
  // The option is typed but not yet added. The hint must appear before the user creates the
  // service and loses the option.
  await expect(page.getByText('add the option that you have entered')).toBeVisible();
  await button(page, 'Add Option').click();
  await expect(page.getByText('Robe - $4.50')).toBeVisible();
  await page.getByRole('button', { name: 'Days and hours' }).click();
  await choose(page, 'From', '2:00 PM');
  await button(page, 'Create').click();
  await expect(page.getByText('Service added')).toBeVisible();

  // Picks a message outside any workflow, makes it automatic and links it to the service directly
  // in the store. The form then has to carry along a value that nobody entered in it.
  const { id } = storedMessages(store).find(({ workflowId }) => !workflowId)!;
  const scheduled = storedMessages(store).update(id, { isAutomaticMessage: 1 });
  const before = serviceItems(store).update(stored().id, { customerEventId: scheduled.id });
  await button(page, 'Sauna').click();
  // The description shows that the form has loaded the linked message. Saving earlier could pass
  // or fail by chance.
  await expect(page.getByText(scheduled.Description).first()).toBeVisible();
  await button(page, 'Save').click();
  await expect(page.getByText('Service updated')).toBeVisible();
  // Everything must equal the row from before the save. The hour is spelled out because 2:00 PM
  // has to be stored as 14.
  expect(stored()).toEqual({ ...before, startHour: 14 });
  // A second save must not add the option "Robe" again.
  expect(optionsOf(store, stored())).toHaveLength(1);

  await page.goto('/main/records/guest/42');
  await button(page, 'Add Request').click();
  await choose(page, 'Service', 'Sauna');
  await page.getByLabel('Robe').check();
  await button(page, 'Submit').click();
  // 30 for the service plus 4.5 for the robe gives 34.50. The order is stored some time after the
  // click, hence the polling.
  await expect.poll(() => journeyOf(store, ['stay', 42]).map(({ orderValue }) => orderValue)).toContain('34.50');
});

test('an offer is added for a new loyalty status and moved in a filtered list', async ({
  page,
  signedInAs,
  server,
}) => {
  // Reads the offers of customer 1 anew and in display order, so index 0 is the top of the list
  // and at(-1) its end.
  const all = () =>
    offers(server.local.store)
      .by('customerId', 1)
      .toSorted((a, b) => a.position - b.position);
  await signedInAs('admin@demo.test', { at: '/main/administration/loyalty' });
  await button(page, 'New Loyalty Status').click();
  await page.getByRole('textbox', { name: 'Loyalty Status' }).fill('Platinum');
  await button(page, 'Submit').click();
  await expect(button(page, 'Platinum')).toBeVisible();

  await page.goto('/main/manage/offers/new');
  await page.getByLabel('Headline').fill('Lounge');
  await choose(page, 'Loyalty Status', 'Platinum');
  await page.getByRole('radio', { name: 'Video' }).check();
  // If this code ran in the page, it would remove the body, and the following steps would find no
  // controls. It must nevertheless be stored character for character.
  const code = '<iframe src="javascript:parent.document.body.remove()"></iframe>';
  await page.getByLabel('Embed Code').fill(code);
  await page.getByLabel('Button Text').fill('Come in');
  await expect(page.getByText('There is no preview')).toBeVisible();
  // Two rows are added, but only the last is filled in. The empty one has to stop the form.
  await button(page, 'Add Company').click();
  await button(page, 'Add Company').click();
  await expect(page.getByLabel('Company', { exact: true })).toHaveCount(2);
  await page.getByLabel('Company', { exact: true }).last().fill('Northwind');
  await page.getByRole('option', { name: 'Northwind Consulting', exact: true }).click();
  await choose(page, 'Include/Exclude', 'Exclude');
  // With force, Playwright clicks without first checking that the button can receive the click.
  await button(page, 'Create Offer').click({ force: true });
  // One complaint for two rows: the row with Northwind Consulting is complete.
  await expect(page.getByText('Company is required')).toHaveCount(1);
  await button(page, 'Remove company').first().click();
  await button(page, 'Create Offer').click();
  await expect(page.getByText('Offer Created')).toBeVisible();
  // After the offer is created the form is empty again, and an emptied field must not be reported
  // as missing.
  await expect(page.getByLabel('Headline')).toHaveValue('');
  await expect(page.getByText('Headline is required')).toBeHidden();
  // The new offer is stored at the end of the order. It has a video, so its image stays null.
  expect(all().at(-1)).toMatchObject({ offerVideoLink: code, offerMainImage: null, buttonText: 'Come in' });
  expect(all().at(-1)!.companyFilter).toEqual([{ negation: 1, companyId: 1 }]);

  // The place of an inactive offer, noted before the move. The demo data must contain one, or the
  // index would be -1 and the last check would throw.
  const hidden = all().findIndex(({ offerStatus }) => !offerStatus);
  await page.getByRole('link', { name: 'Cancel' }).click();
  await button(page, 'Move Lounge').press('Home');
  await expect(page.getByText('Offer Order Updated')).toBeVisible();
  // Lounge goes to the top, while the inactive offer keeps its place and the others shift around
  // it. For example, A, inactive, B, Lounge becomes Lounge, inactive, A, B.
  expect([all()[0]!.offerHeadline, all()[hidden]!.offerStatus]).toEqual(['Lounge', 0]);
});

test('a failed upload saves nothing, and a picture is uploaded once', async ({ page, signedInAs, server }) => {
  const { store } = server.local;
  const pick = () => page.getByLabel('Add Image').setInputFiles('public/logo.png');
  const room = diningRooms(store).get(1)!;
  await signedInAs('admin@demo.test', { at: '/main/administration/dining-rooms' });
  const heading = page.getByRole('button', { name: String(room['diningRoomName']) });
  await heading.click();
  await pick();
  // Choosing a file must not close the panel that holds the form.
  await expect(heading).toHaveAttribute('aria-expanded', 'true');
  // Only the first upload fails. The same button then sends the file again, and that request
  // reaches the server.
  await page.route('**/upload/image/', (route) => route.fulfill({ status: 500, json: { error: 'The disk is full' } }), {
    times: 1,
  });
  await button(page, 'Submit').click();
  await expect(page.getByText('The disk is full')).toBeVisible();
  expect(diningRooms(store).get(1)).toEqual(room);
  await button(page, 'Submit').click();
  await expect(page.getByText('Dining room edited')).toBeVisible();

  await page.goto('/main/administration/info/update/1');
  await pick();
  const names = [];
  // The first round uploads the picture, the second changes only the address. Equal names in both
  // rounds show that the picture wasn't uploaded a second time.
  for (const address of ['Pier 1', 'Pier 2']) {
    await page.getByLabel('Address').fill(address);
    await button(page, 'Update').click();
    // The stored name may be read only when the save is complete.
    await expect(page.getByText('Unsaved changes')).toBeHidden();
    names.push(infoItems(store).get(1)!.itemimage);
  }
  expect(names).toEqual([expect.stringMatching(/^logo-/), names[0]]);
  // Choosing the same file again counts as a new picture, so the stored name has to change.
  await pick();
  await button(page, 'Update').click();
  await expect.poll(() => infoItems(store).get(1)!.itemimage).not.toBe(names[0]);
  await pick();
  await button(page, 'Update').click();
  // An empty status means that the save is over, so the removal doesn't run into it.
  await expect(page.locator('app-save-bar').getByRole('status')).toBeEmpty();
  await button(page, 'Remove Image').click();
  await button(page, 'Yes').click();
  await expect(page.getByText('Image removed')).toBeVisible();
  await expect(page.getByText('Unsaved changes')).toBeHidden();
  await expect(button(page, 'Add Image').last()).toBeVisible();
  // Removing the image must leave the rest of the item as it was last saved.
  expect(infoItems(store).get(1)).toMatchObject({ itemimage: null, address: 'Pier 2' });
});

test('a form is not saved without the file that was chosen for it', async ({ page, signedInAs, server }) => {
  const { store } = server.local;
  const full = { status: 500, json: { error: 'The disk is full' } };
  const upload = '**/upload/image/';
  await signedInAs('admin@demo.test', { at: '/main/manage/scales/1' });
  const saves: string[] = [];
  // Collects the body of each save request, so that the test can tell how often and with what
  // content the form was sent.
  page.on('request', (request) => request.url().includes('editScale') && saves.push(request.postData()!));
  // Presses Enter in the form while the upload is still waiting for its answer, and only then lets
  // the given function answer it.
  const saveWhileUploading = async (answer: (route: Route) => Promise<void>) => {
    // The handler just hands over the route. Until somebody answers it, the upload stays pending.
    const uploading = new Promise<Route>((resolve) => void page.route(upload, resolve, { times: 1 }));
    await page.getByLabel('File', { exact: true }).first().setInputFiles('public/logo.png');
    const route = await uploading;
    await page.getByLabel('Scale Name').press('Enter');
    await answer(route);
  };
  await saveWhileUploading((route) => route.fulfill(full));
  await expect(page.getByText('Not uploaded: The disk is full')).toBeVisible();
  await saveWhileUploading((route) => route.continue());
  await expect(page.getByText('Scale Edited')).toBeVisible();
  // A single save for two attempts: after the failed upload nothing was sent, and after the good
  // one the body names the file.
  expect(saves).toEqual([expect.stringContaining('"responseMedia":"logo-')]);

  await page.goto('/main/manage/offers/new');
  await page.getByLabel('Headline').fill('Terrace');
  await page.getByRole('radio', { name: 'Image' }).check();
  // Waiting starts before the file is chosen, otherwise the answer could come too early to be
  // noticed.
  const refused = page.waitForResponse(upload);
  await page.route(upload, (route) => route.fulfill(full), { times: 1 });
  await page.getByLabel('Add Image').setInputFiles('public/logo.png');
  await refused;
  // The upload that began with the choice of the file was refused. Creating the offer has to send
  // the file again, now without the interception.
  await button(page, 'Create Offer').click();
  await expect(page.getByText('Offer Created')).toBeVisible();
  expect(offers(store).by('offerHeadline', 'Terrace')[0]!.offerMainImage).toMatch(/^logo-/);
});
