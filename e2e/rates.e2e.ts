/*
 * Checks how rates are added, changed, billed, totalled and deleted, in the rate grid, in the
 * dialogs of a stay and in the form of a room. Tests act on the page and compare the outcome with
 * the store of the local server, which some of them also prepare directly. In the long grid test
 * the steps build on one another: the rates added at the start are repriced, extended and finally
 * deleted. Where a question is answered with "No", the stored data is often checked as well,
 * because the form alone could hide a change.
 */
import { workflowRules } from '../server/areas/automation/workflow-rule.service.ts';
import { rates, rateTemplates } from '../server/areas/rates/rates.service.ts';
import { stays } from '../server/areas/records/records.service.ts';
import { rooms, roomTypes } from '../server/areas/rooms/rooms.service.ts';
import { StayStatus } from '../src/app/records/stay-status.model.ts';
import { shownPeriod } from '../src/app/shared/dates/shown-date.model.ts';
import { expect, test } from './console.ts';
import { choose, pressImpatiently } from './controls.ts';

test('units get rates in the grid, which are changed one by one and all at once', async ({
  page,
  signedInAs,
  server,
}) => {
  await signedInAs('manager@demo.test', { at: '/main/manage/rates' });
  const dialog = page.getByRole('dialog');
  // Finds the rates of this test by their first day, which stays March 1, 2050 through all the
  // changes below. It reads the store anew at each call.
  const added = () => rates(server.local.store).by('startdate', '2050-03-01');

  await page.getByRole('button', { name: 'Choose a filter' }).click();
  await dialog.getByLabel('Start date').fill('3/1/2050');
  await dialog.getByLabel('End date').fill('3/31/2050');
  await choose(dialog, 'Unit Type', 'Loft');
  await choose(dialog, 'Rate Type', 'Parking');
  await choose(dialog, 'Price Type', 'Daily');
  await dialog.getByLabel('Filter Name').fill('Garage');
  await dialog.getByRole('button', { name: 'Save as New' }).click();
  await expect(page.getByText('Rate Filter Saved')).toBeVisible();
  // The filter has to survive the reload, because the new rates below take their period from it.
  await page.reload();

  // There is only one template for this rate type, so it fills the form.
  await page.getByLabel('Select Lighthouse').check();
  await page.getByRole('button', { name: 'Add Rates' }).click();
  await expect(dialog.getByLabel('Rate Template Description')).toHaveValue('One car');
  await dialog.getByLabel('Price', { exact: true }).fill('18');
  await dialog.getByRole('button', { name: 'Save' }).click();
  const group = page.getByRole('row').filter({ hasText: 'Lighthouse' });
  await expect(group.getByLabel('Rate', { exact: true })).toHaveValue('18');
  // The dialog was given no dates, so the end on March 31 comes from the saved filter.
  expect(added()[0]).toMatchObject({ enddate: '2050-03-31', optional: 1, ratetypeId: 2 });

  // The new rate covers the whole period of the existing ones, so they would be deleted.
  const stored = added().length;
  await page.getByLabel('Select Lighthouse').check();
  await page.getByRole('button', { name: 'Add Rates' }).click();
  await expect(dialog.getByLabel('Rate Template Description')).toHaveValue('One car');
  await dialog.getByLabel('Price', { exact: true }).fill('19');
  // A period from March 1 to December 31 encloses the stored one from March 1 to March 31.
  // Adjusting the existing rates would leave no day of them.
  await dialog.getByLabel('End date').fill('12/31/2050');
  await choose(dialog, 'Overlap Option', /Adjust existing/);
  await dialog.getByRole('button', { name: 'Save' }).click();
  const question = page.locator('app-confirm');
  // The question has to name the number of rates that would be deleted. The text stops at "rate",
  // so it fits one as well as several.
  await expect(question).toContainText(`${stored} rate`);
  await question.getByRole('button', { name: 'No' }).click();
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'Discard' }).click();
  // Neither the new rates were added nor the old ones removed, although the form had been
  // submitted once.
  expect(added()).toHaveLength(stored);

  await group.getByLabel('Units of Lighthouse').click();
  const unit = page.locator('app-rate-units tbody tr').first();
  await unit.getByLabel('Price', { exact: true }).fill('25');
  // Leaving with a typed but unsaved price has to raise a question. After "Stay", the 25 is still
  // in its field and can be saved.
  await page.getByRole('link', { name: 'Rate Templates', exact: true }).click();
  await page.getByRole('button', { name: 'Stay', exact: true }).click();
  await unit.getByLabel('Save Price').click();
  // One unit now costs 25 while others still cost 18, so the group shows a range instead of one
  // price.
  await expect(group).toContainText('$18 – $25');

  // After the new price, the grid is loaded again while the days are still being saved.
  const slowly = '**/rateTemplate/*';
  // Holding back each of these requests for 200 ms makes the overlap of saving and loading certain
  // instead of a matter of luck.
  await page.route(slowly, async (route) => {
    await new Promise((done) => setTimeout(done, 200));
    await route.continue();
  });
  await unit.getByLabel('Price', { exact: true }).fill('24');
  await page.keyboard.press('Enter');
  await unit.getByLabel('Min Days').fill('3');
  await page.keyboard.press('Enter');
  await expect(page.getByText('Rates Updated')).toBeVisible();
  // Waits for handlers that are still running, so that none of them acts on a request after its
  // route is gone.
  await page.unrouteAll({ behavior: 'wait' });
  // The first click closes the list of units, so no row is left, and the second opens it again
  // with one first row. The field checked afterwards is therefore built from loaded data and isn't
  // the one that was typed into.
  for (const state of [0, 1]) {
    await group.getByLabel('Units of Lighthouse').click();
    await expect(unit).toHaveCount(state);
  }
  await expect(unit.getByLabel('Min Days')).toHaveValue('3');
  // There must be no links to buildings and rooms, because the manager would be signed out there.
  await expect(page.locator('main a[href*="/administration/"]')).toHaveCount(0);

  // If days would lose their price, the row asks too.
  await group.getByLabel('End date').fill('3/20/2050');
  // The rate runs until March 31, so an end on March 20 would leave the eleven days from March 21
  // without a price.
  await page.keyboard.press('Enter');
  await expect(question).toContainText('The chosen rates would no longer hold after Mar 20, 2050');
  await question.getByRole('button', { name: 'No' }).click();
  await group.getByLabel('End date').fill('3/31/2050');
  expect(added()[0]!.enddate).toBe('2050-03-31');

  await page.getByLabel('Select all').check();
  await page.getByRole('button', { name: 'Update', exact: true }).click();
  // The dialog holds two forms that are saved separately: one for the days and one for the price.
  // Looking for buttons and fields within one form keeps them apart.
  const days = dialog.getByRole('form', { name: 'Days', exact: true });
  const price = dialog.getByRole('form', { name: 'Amount' });
  await expect(price).toContainText('Holds on all days of these rates: Mar 1 – Mar 31, 2050');
  // The period of the grid isn't filled in, because the user hasn't chosen it.
  await expect(days.getByLabel('Start date')).toHaveValue('');
  const saveDays = days.getByRole('button', { name: 'Save' });
  // Without dates there is nothing to save, so an untouched form can't change the period of the
  // selected rates.
  await expect(saveDays).toBeDisabled();
  await days.getByLabel('Start date').fill('3/1/2050');
  await days.getByLabel('End date').fill('3/20/2050');
  await choose(days, 'Overlap Option', /Adjust existing/);
  expect(await pressImpatiently(saveDays, '**/groupRates')).toBe(1);
  await expect(question).toContainText('The chosen rates would no longer hold after Mar 20, 2050');
  await question.getByRole('button', { name: 'No' }).click();
  // The answer "No" must leave the stored end as it was, also when many rates are changed at once.
  expect(added()[0]!.enddate).toBe('2050-03-31');
  // A longer period takes the price from no day, so this save goes through without a question.
  await days.getByLabel('End date').fill('4/10/2050');
  await saveDays.click();
  await expect(page.getByText('Rates Updated').first()).toBeVisible();
  // The other form of the dialog has to follow the saved days, otherwise the user would set a
  // price for a period that no longer holds.
  await expect(price).toContainText('Holds on all days of these rates: Mar 1 – Apr 10, 2050');
  // An empty price is refused with a message and isn't taken as zero.
  await price.getByRole('button').click();
  await expect(page.getByText('"Price" is missing')).toBeVisible();
  await price.getByLabel('Price').fill('20');
  // "Close" doesn't say that input is lost, so the dialog asks.
  await dialog.getByRole('button', { name: 'Close' }).click();
  await page.getByRole('button', { name: 'Keep editing' }).click();
  await price.getByLabel('Price').press('Enter');
  await expect(page.getByText('Rates Updated')).toBeVisible();
  await dialog.getByRole('button', { name: 'Close' }).click();
  // The units had different prices before. Now that all have 20, the group shows a single editable
  // rate again.
  await expect(group.getByLabel('Rate', { exact: true })).toHaveValue('20');

  // Deleted rates disappear, even if the answer of the server was lost.
  await page.route('**/deleteRates', (route) => route.fetch().then(() => route.abort()), { times: 1 });
  const ofUnit = unit.getByRole('button', { name: 'Delete the rate of' });
  // The route fetches before it aborts, so the server does delete the rate while the page sees a
  // failed request. The page can't rely on the answer to know that the rate is gone.
  await ofUnit.click();
  await dialog.getByRole('button', { name: 'Yes' }).click();
  await expect(ofUnit).toBeHidden();

  // Users can hit this button by mistake, because it is beside "Units". Nothing is deleted before the answer, and the second
  // half of a double click isn't an answer.
  const deletions: unknown[] = [];
  // Collects the requests from before the double click, so that one sent by its second half would
  // be noticed.
  page.on('request', (request) => request.url().endsWith('/deleteRates') && deletions.push(request));
  await group.getByLabel('Delete the rates of Lighthouse').first().dblclick();
  await expect(dialog).toContainText('rates of Lighthouse?');
  expect(deletions).toEqual([]);
  await dialog.getByRole('button', { name: 'Yes' }).dblclick();
  await expect(page.getByText('Rate Deleted')).toBeVisible();
  // The double click on "Yes" may lead to one deletion only, and that one removes all rates left
  // in the group.
  expect([added(), deletions.length]).toEqual([[], 1]);
});

test('a special price for some days is billed like the rate that is there', async ({ page, server, signedInAs }) => {
  const { store } = server.local;
  const { id: roomTypeId } = roomTypes(store).by('roomTypeName', 'Studio')[0]!;
  const [nightly] = rateTemplates(store).by('ratetemplatename', 'Nightly Rent');
  // These two ids are what the new rate has to end up with, although its own template won't have
  // them.
  const { invoiceItemTemplateId, invoiceItemScheduleId } = nightly!;
  const withoutBilling = { invoiceItemTemplateId: null, invoiceItemScheduleId: null };
  // "Weekend" equals "Nightly Rent" except for its name and its empty billing. If the new rate has
  // billing in the end, it can't come from this template.
  rateTemplates(store).insert({ ...nightly!, ...withoutBilling, id: undefined, ratetemplatename: 'Weekend' });
  const filter = { ratetypeId: 1, pricetypeId: 1, roomTypeId, startdate: '2020-01-01', enddate: '2040-12-31' };
  // An init script runs before the scripts of the page, so the grid finds the filter at its first
  // start.
  await page.addInitScript((kept) => localStorage.setItem('rateFilterSettings', kept), JSON.stringify(filter));
  await signedInAs('manager@demo.test', { at: '/main/manage/rates' });

  await page.getByLabel('Select Lighthouse').first().check();
  await page.getByRole('button', { name: 'Add Rates' }).click();
  const dialog = page.getByRole('dialog');
  await choose(dialog, 'Rate Type', 'Parking');
  // After the change to another rate type, the schedule of the rent must not stay behind in the
  // form.
  await expect(dialog.getByLabel('Invoice Item Schedule')).not.toContainText('Monthly');
  await choose(dialog, 'Rate Template', 'Weekend');
  await expect(dialog.getByLabel('Invoice Item Template')).toContainText('Rent at the Current Rate');
  await dialog.getByLabel('Price', { exact: true }).fill('199');
  // The two days lie within the period of the filter, which ends on December 31, 2040, so the rate
  // there can lend its billing.
  await dialog.getByLabel('Start date').fill('6/1/2040');
  await dialog.getByLabel('End date').fill('6/2/2040');
  await dialog.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('Rate Saved')).toBeVisible();
  expect(rates(store).by('startdate', '2040-06-01')[0]).toMatchObject({ invoiceItemTemplateId, invoiceItemScheduleId });
});

test('"Update" shows the days of each selected rate, and leaves out units without a rate', async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  const { id: roomTypeId } = roomTypes(store).by('roomTypeName', 'Shared Room')[0]!;
  const filter = { ratetypeId: 1, pricetypeId: 1, roomTypeId, startdate: '2020-01-01', enddate: '2040-12-31' };
  await page.addInitScript((kept) => localStorage.setItem('rateFilterSettings', kept), JSON.stringify(filter));
  await signedInAs('manager@demo.test', { at: '/main/manage/rates' });
  const sharedRooms = rooms(store).by('roomTypeId', roomTypeId);
  // A room without rates adds nothing to this list, just as its unit should add nothing to the
  // dialog.
  const chosen = sharedRooms.flatMap(({ id }) => rates(store).by('roomId', id));
  // Equal periods fall together in the set. They are formatted with the app's own function, so
  // they can be compared with the text on the page.
  const periods = new Set(chosen.map(({ startdate, enddate }) => shownPeriod(startdate, enddate)));
  // Makes sure that the sample data still fits the test: three different periods and at least one
  // room without a rate. Otherwise the comparison below would prove little.
  expect([periods.size, sharedRooms.some(({ id }) => !rates(store).by('roomId', id).length)]).toEqual([3, true]);

  await page.getByLabel('Select all').check();
  await page.getByRole('button', { name: 'Update', exact: true }).click();
  const price = page.getByRole('dialog').getByRole('form', { name: 'Amount' });
  await expect(price).toContainText('Holds on all days of these rates');
  // The year after the first date is optional, so both "Mar 1 – Mar 31, 2050" and "Dec 1, 2049 –
  // Jan 31, 2050" are found.
  const shown = (await price.innerText()).match(/\w+ \d+(, \d+)? – \w+ \d+, \d+/g);
  // Sets ignore the order and repeated periods, but a missing or an extra period makes them
  // differ.
  expect(new Set(shown)).toEqual(periods);
});

test("the rates of a stay never overlap, and can't be saved if the list didn't load", async ({
  page,
  signedInAs,
  server,
}) => {
  const { stayId, enddate } = rates(server.local.store).find(({ tagId }) => Boolean(tagId))!;
  await signedInAs('manager@demo.test', { at: `/main/records/guest/${stayId}` });
  const dialog = page.getByRole('dialog');
  const save = dialog.getByRole('button', { name: 'Save' });

  // Three requests fail before the route is used up. If fewer had been sent by the time "Try
  // again" is pressed, that attempt would fail too.
  await page.route('**/invoices/getRates', (route) => route.abort(), { times: 3 });
  await page.getByRole('button', { name: 'Primary View Details' }).click();
  await page.locator('app-record-details').getByRole('button', { name: 'Booking', exact: true }).click();
  await page.getByRole('button', { name: 'Financials of Agreed Rent' }).click();
  // Saving without the loaded list could overwrite rates that the user never saw.
  await expect(save).toBeDisabled();
  await dialog.getByRole('button', { name: 'Try again' }).click();

  await dialog.getByRole('button', { name: 'Add New' }).click();
  // The assigned record is filled in by the page. Waiting for it keeps the typed price from
  // meeting a form that is still being set up.
  await expect(dialog.getByRole('combobox', { name: 'Assigned Record' })).not.toHaveValue('');
  await dialog.getByLabel('Price', { exact: true }).fill('99');
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'Keep editing' }).click();
  await expect(dialog).toHaveCount(1);
  await dialog.getByLabel('End date').fill('1/31/2060');
  // Turns a stored date into a typed one: 2031-03-31 becomes 03/31 and then 03/31/2031. The new
  // rate then starts on the last day of the existing one. That single shared day already counts as
  // an overlap, because the end date belongs to the period.
  await dialog.getByLabel('Start date').fill(`${enddate.slice(5).replace('-', '/')}/${enddate.slice(0, 4)}`);
  await expect(dialog.getByText('Rent has overlapping dates')).toBeVisible();
  await expect(save).toBeDisabled();
  await dialog.getByLabel('Start date').fill('1/1/2060');
  // A rate that is filled in but not added would be lost by saving, so the dialog asks for "Add"
  // first.
  await save.click();
  await expect(dialog.getByText('Press "Add" for the new rate')).toBeVisible();
  await dialog.getByRole('button', { name: 'Add', exact: true }).click();

  // This second new rate stays empty. It must not block the save of the price that is changed in
  // the table.
  await dialog.getByRole('button', { name: 'Add New' }).click();
  await dialog.getByRole('button', { name: 'Rent' }).first().click();
  await dialog.getByRole('table').getByLabel('Price', { exact: true }).fill('98');
  await save.click();
  await expect(page.getByText('Guest Rates Saved')).toBeVisible();
  // The last rate of the stay is the one added here. Its price is 98 and not 99, so the change in
  // the table was applied before saving.
  expect(rates(server.local.store).by('stayId', stayId).at(-1)).toMatchObject({ startdate: '2060-01-01', price: 98 });
});

test('a lower price for one month replaces the agreed one in the total of a stay', async ({
  page,
  signedInAs,
  server,
}) => {
  const { store } = server.local;
  const [stay] = stays(store).by('statusFlag', StayStatus.reserved);
  const rent = { customerId: 1, stayId: stay!.id, roomId: null, companyId: null, ratetypeId: 1 };
  // Any other rate of the stay would count towards the total, so the sums below hold only without
  // them.
  for (const { id } of rates(store).by('stayId', stay!.id)) rates(store).remove(id);
  // Three months from January to March at 3100 each make the 9300 that the dialog shows first.
  rates(store).insert({ ...rent, pricetypeId: 3, price: 3100, startdate: '2031-01-01', enddate: '2031-03-31' });
  await signedInAs('manager@demo.test', { at: `/main/records/guest/${stay!.id}` });
  const dialog = page.getByRole('dialog');
  await page
    .getByRole('button', { name: / Payments$/ })
    .first()
    .click();
  await page.getByRole('button', { name: 'Set Financials' }).click();
  await expect(dialog).toContainText('Total: 9300.00');
  await dialog.getByRole('button', { name: 'Add New' }).click();
  // The stay itself is filled in. The agreed price has no assigned record.
  await expect(dialog.getByRole('combobox', { name: 'Assigned Record' })).not.toHaveValue('');
  await choose(dialog, 'Type', 'Rent');
  await choose(dialog, 'Price Type', 'Monthly');
  await dialog.getByLabel('Price', { exact: true }).fill('2800');
  await dialog.getByLabel('Start date').fill('2/1/2031');
  await dialog.getByLabel('End date').fill('2/28/2031');
  await dialog.getByRole('button', { name: 'Add', exact: true }).click();
  // February now costs 2800, so the total is 3100 + 2800 + 3100 = 9000. If the lower price were
  // added on top instead, it would be 12100.
  await expect(dialog).toContainText('Total: 9000.00');
});

test('templates for rates and discounts are made and changed', async ({ page, signedInAs }) => {
  await signedInAs('manager@demo.test', { at: '/main/invoices/rates-templates/list' });
  const save = page.getByRole('button', { name: 'Save' });
  await page.getByRole('link', { name: 'Edit Pet Fee' }).click();
  // The form has to show the stored template before the name is changed, or loading could
  // overwrite the typed text.
  await expect(page.getByRole('combobox', { name: 'Sub Rate Type' })).toHaveText('Pet');
  await page.getByLabel('Rate Template Name').fill('Dog Fee');
  await save.click();
  await expect(page.getByRole('link', { name: 'Dog Fee', exact: true })).toBeVisible();

  await page.getByRole('link', { name: 'Discount Templates' }).click();
  await page.getByRole('link', { name: 'Edit Full Week' }).click();
  await page.getByRole('button', { name: 'Add More' }).click();
  const range = page.getByRole('group', { name: 'Range 2' });
  // Day 29 is refused and day 30 is accepted below, so the first range includes day 29 as its last
  // day.
  await range.getByLabel('Start Day').fill('29');
  await range.getByLabel('End Day').fill('60');
  await range.getByLabel('Percentage').fill('15');
  await range.getByLabel('Percentage').press('Enter');
  await expect(page.getByText('The day ranges must not overlap')).toBeVisible();
  await range.getByLabel('Start Day').fill('30');
  await save.click();
  await expect(page.getByText('Discount Template updated')).toBeVisible();
});

test('a rate offers the templates that take its price, and says how guests get its schedule', async ({
  page,
  signedInAs,
  server,
}) => {
  const [room] = rooms(server.local.store).by('LocationNumber', 'L102');
  await signedInAs('admin@demo.test', { at: `/main/administration/room/${room!.id}` });
  const form = page.locator('app-room-rates');
  await form.getByRole('button', { name: 'Add New' }).click();
  // The templates on offer depend on the rate type, so the form asks for the type before anything
  // else.
  await expect(form.getByText('Choose the rate type first')).toBeVisible();
  await choose(form, 'Type', 'Rent');
  await expect(form.getByText('by the rule "Status or Room changed"')).toBeVisible();
  await form.getByRole('combobox', { name: 'Invoice Item Template' }).press('Enter');
  const offered = ['None', 'Rent at the Current Rate', 'Rent of the Lease'];
  // A list of texts has to match in number and order, so a template that doesn't take the price of
  // this rate would make the check fail.
  await expect(page.getByRole('option')).toHaveText(offered);
  await page.keyboard.press('Escape');

  const { store } = server.local;
  // The rules are switched off directly in the store while the page is open, so the form has to
  // fetch their state again to notice.
  for (const { id } of workflowRules(store).by('transactionworkflowname', 'Status or Room changed'))
    workflowRules(store).update(id, { active: 0 });
  await page.getByRole('link', { name: 'All Rooms' }).click();
  // Going back is right only after the new page is in the history. Otherwise the browser would
  // return to whatever came before the room.
  await expect(page).toHaveURL(/rooms\/manage$/);
  await page.goBack();
  await form.getByRole('button', { name: 'Add New' }).click();
  await expect(form.getByText('the rule "Status or Room changed" is off')).toBeVisible();
});
