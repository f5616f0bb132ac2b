/*
 * Checks the pages for automation rules: building a rule in steps, the forecast of whom a time
 * rule reaches, the switch that turns a rule on, and the histories of what it did. Several tests
 * rely on rules of the demo data, found by id or by name, and read them back from the store to see
 * what was saved and what wasn't. Where the order of answers matters, requests are caught in a
 * list and answered one by one, so that the test decides what arrives when.
 */
import type { Page, Route } from '@playwright/test';

import { workflowRules } from '../server/areas/automation/workflow-rule.service.ts';
import { invoiceItems } from '../server/areas/invoices/invoices.service.ts';
import { stays } from '../server/areas/records/records.service.ts';
import { taskTemplates } from '../server/areas/tasks/templates.service.ts';
import { todayOf } from '../server/platform/days.ts';
import { StayStatus } from '../src/app/records/stay-status.model.ts';
import { expect, test } from './console.ts';
import { button, choose, pause } from './controls.ts';

async function save(page: Page): Promise<void> {
  // The wait starts before the click, and the status is checked, so a save that the server refuses
  // fails the test at this point.
  const saved = page.waitForResponse('**/saveWorkflowEngineRule');
  await page.getByRole('button', { name: 'SAVE' }).click();
  expect((await saved).status()).toBe(200);
}

test('an automation rule is built in steps, and a loop must be confirmed', async ({ page, signedInAs }) => {
  await signedInAs('admin@demo.test', { at: '/main/automation/rule/new' });
  await page.getByRole('textbox', { name: 'Name' }).fill('Round and round');
  await page.getByRole('textbox', { name: 'Description' }).fill('Undoes another rule');
  await choose(page, 'Trigger Type', 'Value change');
  await choose(page, 'Object', 'Guest');
  await choose(page, 'Record', 'Stay');
  await page.getByRole('button', { name: 'Next' }).click();

  // A loop needs both directions. Another rule's action changes the label Do Not Disturb, which
  // starts this rule. Its own action below then removes Late Arrival, which starts another rule.
  // The page names each half as soon as it is chosen.
  await page.getByRole('button', { name: 'Add', exact: true }).click();
  await choose(page, 'Label', 'Do Not Disturb');
  await choose(page, 'New Operator', 'Changed');
  await expect(page.getByText("This will be triggered by another rule's action:")).toBeVisible();
  await page.getByRole('button', { name: 'Next' }).click();

  // The step above also has a button "Add", so wait until this one is shown.
  await expect(page.getByText('A rule needs at least one action.')).toBeVisible();
  await page.getByRole('button', { name: 'Add', exact: true }).click();
  await page.getByRole('textbox', { name: 'Action Name' }).fill('No longer late');
  await choose(page, 'Target Record', 'This record');
  await choose(page, 'Action Type', 'Set Label');
  await choose(page, 'Add or Remove', 'Remove');
  await choose(page, 'Label', 'Late Arrival');
  await expect(page.getByText('This will trigger another rule:')).toBeVisible();

  // The helper save doesn't fit here: it waits for the response right after the click, but this
  // save has to be confirmed first.
  await page.getByRole('button', { name: 'SAVE' }).click();
  await page.getByRole('button', { name: 'Confirm' }).click();
  // The address ended with "new" before. A number in its place shows that the rule was stored and
  // got an id.
  await expect(page).toHaveURL(/rule\/\d+$/);
  await expect(page.getByRole('heading', { name: 'Round and round' })).toBeVisible();
});

test('a new time rule asks for the status that fits its schedule, until the user edits this condition', async ({
  page,
  signedInAs,
}) => {
  await signedInAs('admin@demo.test', { at: '/main/automation/rule/new' });
  await page.getByRole('textbox', { name: 'Name' }).fill('Directions');
  await page.getByRole('textbox', { name: 'Description' }).fill('How to find us');
  await choose(page, 'Trigger Type', 'Time');
  await choose(page, 'Object', 'Guest');
  await choose(page, 'Record', 'Stay');
  await page.getByRole('button', { name: 'Next' }).click();

  await page.getByLabel('Interval Time', { exact: true }).fill('1');
  await choose(page, 'Interval Time Type', 'Days');
  const [schedule, conditions] = ['Schedule', 'Conditions'].map((name) => page.getByRole('tab', { name }));
  const noConditions = page.getByText('Without conditions, the rule runs for every record.');
  const offset = page.getByLabel('Start Date Offset', { exact: true });
  await offset.fill('-1');
  await choose(page, 'Start Date Offset Type', 'Day');
  // A deposit can be due before or after the arrival, so this date doesn't decide about the status.
  await choose(page, 'Start Date Label', 'Deposit Due');
  await conditions!.click();
  await expect(noConditions).toBeVisible();
  await schedule!.click();
  await choose(page, 'Start Date Label', 'None');
  await choose(page, 'Start Date Field', 'Arrival');
  // One day before the arrival, a guest is still expected, so the schedule leads to the status
  // Reserved. The forecast names it, and the condition must have been added with the same value.
  await expect(page.getByRole('status').filter({ hasText: 'Next on' })).toContainText('(Reserved)');
  const status = page.getByRole('region', { name: 'Condition 1' }).getByRole('combobox', { name: 'New Value' });
  await conditions!.click();
  await expect(status).toHaveText('Reserved');

  await schedule!.click();
  // Two days after the arrival, the suggestion must change from Reserved to Checked In, because
  // the user hasn't touched the condition yet.
  await offset.fill('2');
  await conditions!.click();
  await expect(status).toHaveText('Checked In');
  // From here on the condition belongs to the user. The offset of -2 would suggest Reserved, but
  // Checked Out has to stay.
  await choose(page, 'New Value', 'Checked Out');
  await schedule!.click();
  await offset.fill('-2');
  await conditions!.click();
  await expect(status).toHaveText('Checked Out');
  // Removing the condition is an edit as well. The offset of 3 would suggest Checked In, but the
  // list must stay empty.
  await page.getByRole('button', { name: 'REMOVE' }).click();
  await schedule!.click();
  await offset.fill('3');
  await conditions!.click();
  await expect(noConditions).toBeVisible();
});

test('a condition that no change can start offers to add the change', async ({ page, signedInAs }) => {
  await signedInAs('admin@demo.test', { at: '/main/automation/rule/new' });
  await page.getByRole('textbox', { name: 'Name' }).fill('Goodbye');
  await page.getByRole('textbox', { name: 'Description' }).fill('After the check-out');
  await choose(page, 'Trigger Type', 'Value change');
  await choose(page, 'Object', 'Guest');
  await choose(page, 'Record', 'Stay');
  await page.getByRole('button', { name: 'Next' }).click();
  await page.getByRole('button', { name: 'Add', exact: true }).click();
  await choose(page, 'Field', 'Status');
  // "Equal to" describes a state, while this kind of rule starts with a change. The button adds
  // the missing change as a second condition, and the sentence below joins the two with "and".
  await choose(page, 'New Operator', 'Equal to');
  await choose(page, 'New Value', 'Checked Out');
  await page.getByRole('button', { name: 'Add “Status Changed”' }).click();
  await expect(page.getByText('When Status is Checked Out and Status changes')).toBeVisible();
  await page.getByRole('button', { name: 'Next' }).click();
  await expect(page.getByText('A rule needs at least one action.')).toBeVisible();
});

test('a rule on invoices says where to find "Create Task", and where to make the first task template', async ({
  page,
  server,
  signedInAs,
}) => {
  const templates = taskTemplates(server.local.store);
  // Copies the list before anything is removed from it. The loop needs a list that doesn't shrink
  // meanwhile, and the first template serves as the pattern for a new one at the end.
  const removed = [...templates.all()];
  for (const { id } of removed) templates.remove(id);
  await signedInAs('admin@demo.test', { at: '/main/automation/rule/new' });
  await page.getByRole('textbox', { name: 'Name' }).fill('Follow up');
  await page.getByRole('textbox', { name: 'Description' }).fill('After an invoice was sent');
  await choose(page, 'Trigger Type', 'Value change');
  await choose(page, 'Object', 'Invoice');
  await page.getByRole('button', { name: 'Next' }).click();
  await page.getByRole('button', { name: 'Add', exact: true }).click();
  await choose(page, 'Field', 'Invoice Status');
  await choose(page, 'New Operator', 'Changed');
  await page.getByRole('button', { name: 'Next' }).click();
  // The step above also has a button "Add", so wait until this one is shown.
  await expect(page.getByText('A rule needs at least one action.')).toBeVisible();
  await page.getByRole('button', { name: 'Add', exact: true }).click();
  await choose(page, 'Target Record', 'This record');
  await expect(page.getByRole('combobox', { name: 'Module' })).toHaveText('Invoice');
  // The module follows the object of the rule, here Invoice, and the hint has to disappear once
  // the module is Guest.
  const hint = page.getByText('For "Create Task", choose the module "Guest"');
  await expect(hint).toBeVisible();
  await choose(page, 'Module', 'Guest');
  await expect(hint).toHaveCount(0);
  await choose(page, 'Action Type', 'Create Task');
  await choose(page, 'Data Type', 'Entered here');
  await expect(page.getByText('Nothing to choose yet: make one under Task, Task Templates')).toBeVisible();

  // The user creates a template in another tab, and then returns to this one.
  templates.insert({ ...removed[0]!, id: undefined, templatename: 'Thank the guest' });
  // The test has a single tab, so it sends the event that the browser fires when the user comes
  // back to one. The page has to load the templates again, or the new one couldn't be chosen in
  // the next step.
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  await choose(page, 'Task Template', 'Thank the guest');
});

test('before the save, a time rule says when it runs next and for whom', async ({ page, signedInAs }) => {
  await signedInAs('admin@demo.test', { at: '/main/automation/rule/4' });
  await page.getByRole('tab', { name: 'Schedule' }).click();
  await expect(page.getByText('7 days before Arrival at 9:00 AM')).toBeVisible();
  // The locator is resolved again at each use, so its pattern has to fit the status both with an
  // answer and while the page is still looking for one.
  const reach = page.getByRole('status').filter({ hasText: /rule|Next/ });
  await expect(reach).toContainText(/Next on .* at 9:00 AM, for \d+ stays?: /);

  // The answer for the old offset arrives late, and the request for the new one fails.
  const held: Route[] = [];
  await page.route('**/getNextRun', (route) => void held.push(route));
  const offset = page.getByLabel('Start Date Offset', { exact: true });
  await offset.fill('-6');
  // Waits for the request for -6 before typing -5. Otherwise the page might send just one request,
  // and there would be no old answer to come late.
  await expect.poll(() => held.length).toBe(1);
  await offset.fill('-5');
  await expect.poll(() => held.length).toBe(2);
  // Lets the old request go on while the new one is still open. The page may have cancelled it
  // already, in which case continue fails, and that doesn't matter here.
  await held[0]!.continue().catch(() => undefined);
  // The answer for -6 must not be shown as if it belonged to -5.
  await expect(reach).toContainText('Looking for the records');
  await held[1]!.fulfill({ status: 500, json: { error: 'The server is busy' } });
  await expect(
    page.getByText("The records that the rule reaches couldn't be loaded. The server is busy"),
  ).toBeVisible();
  // The message replaces the forecast. An earlier one left on the page would name stays for an
  // offset that is no longer entered.
  await expect(reach).toHaveCount(0);
});

test('before a time rule is switched on in the list, the user reads whom it reaches', async ({
  page,
  server,
  signedInAs,
}) => {
  const rules = workflowRules(server.local.store);
  // The rule starts switched off and without a start date. The returned record is what the store
  // must still contain after the dialog is cancelled.
  const rule = rules.update(4, { active: 0, activeSince: null });
  await signedInAs('admin@demo.test', { at: '/main/automation' });
  const active = page.getByRole('switch', { name: `Active: ${rule.transactionworkflowname}` });
  const question = page.getByRole('dialog');
  await active.click();
  await expect(question).toContainText(/Next on .* at 9:00 AM, for \d+ stays?: /);
  await button(question, 'Cancel').click();
  await expect(active).not.toBeChecked();
  expect(rules.get(4)).toEqual(rule);

  // A forecast that fails is reported in the question, but it must not keep the user from
  // switching the rule on.
  await page.route('**/getNextRunOfRule', (route) => route.fulfill({ status: 500, json: { error: 'Out of order' } }));
  await active.click();
  await expect(question).toContainText("The records that the rule reaches couldn't be loaded. Out of order");
  await button(question, 'Switch on').click();
  await expect(page.getByText('Rule Activated')).toBeVisible();
  await expect(active).toBeChecked();
  // activeSince was null before, so a value here shows that the server noted the moment of the
  // activation.
  expect(rules.get(4)!.activeSince).toBeTruthy();
});

test('after another object is chosen, the rule refers to a record of this kind', async ({ page, signedInAs }) => {
  await signedInAs('admin@demo.test', { at: '/main/automation/rule/6' });
  await expect(page.getByRole('textbox', { name: 'Name' })).toHaveValue('Let late arrivals sleep in');
  await choose(page, 'Object', 'Room');
  await page.getByRole('tab', { name: 'Actions' }).click();
  // The action on the tab Actions has to follow the new object without being opened for it. Its
  // label belonged to the old kind of record, so the page complains until a label for rooms is
  // chosen.
  await expect(page.getByRole('combobox', { name: 'Module' })).toHaveText('Room');
  await expect(page.getByText("The chosen module doesn't have this field")).toBeVisible();
  await choose(page, 'Label', 'Balcony');
  await expect(page.getByText("The chosen module doesn't have this field")).toHaveCount(0);
  // The pattern matches the start of the option, whose text goes on after these words. Without a
  // record the action isn't complete, and the page must ask for one.
  await choose(page, 'Target Record', /^No record/);
  await expect(page.getByText('Choose a record').first()).toBeVisible();
});

test("opening and saving a schedule in another time zone doesn't change it", async ({ server, elsewhereAs }) => {
  const rules = workflowRules(server.local.store);
  const before = rules.find(({ timeTriggers }) => timeTriggers.length > 0)!;
  const at = `/main/automation/rule/${before.id}`;
  // Auckland is half a day or more ahead of UTC, so a time that is wrongly converted through the
  // browser's zone would end up at another hour and often on another date.
  const page = await elsewhereAs('admin@demo.test', { at, timezoneId: 'Pacific/Auckland' });
  await expect(page.getByRole('heading', { name: before.transactionworkflowname })).toBeVisible();
  await save(page);
  await pause(page);
  // The second save sends what the page holds after the first one, so a shift that arises when the
  // saved rule is taken over would show as well.
  await save(page);
  expect(rules.get(before.id)).toEqual(before);
});

test("a switch that can't be saved shows the stored state, however often it is clicked", async ({
  page,
  signedInAs,
}) => {
  await signedInAs('admin@demo.test', { at: '/main/automation' });
  const held: Route[] = [];
  await page.route('**/toggleWorkflowRuleActive', (route) => void held.push(route));
  const active = page.getByRole('switch', { name: 'Active: Welcome message' });
  // An odd number of clicks. After an even number, the switch would be right even without a save.
  await active.click({ clickCount: 3 });
  // The three clicks lead from on to off, on and off again. Their requests are held, so that no
  // failure can reset the switch in between.
  await expect.poll(() => held.length).toBe(3);
  for (const [index, route] of held.entries()) {
    // The routes are answered here and don't reach the server, so the rule stays active in the
    // store. Numbered messages let the test wait until the page has dealt with one failure before
    // it sends the next.
    await route.fulfill({ status: 500, json: { error: `Failure ${index}` } });
    await expect(page.getByText(`Failure ${index}`)).toBeVisible();
  }
  await expect(active).toBeChecked();
});

test("an incomplete time doesn't count as empty and prevents saving", async ({ page, signedInAs }) => {
  await signedInAs('admin@demo.test', { at: '/main/automation/rule/4' });
  await page.getByRole('tab', { name: 'Schedule' }).click();
  const start = page.getByLabel('Static Start Time');
  // Backspace clears one part of the time. The browser reports such a field as empty, just like
  // one that was cleared on purpose, so the page has to tell the two apart.
  await start.press('Backspace');
  await page.keyboard.press('Shift+Tab');
  await expect(page.getByText('This time is not complete')).toBeVisible();
  await expect(page.getByRole('button', { name: 'SAVE' })).toBeDisabled();
  // Once the time is complete, the same button must work again without a reload.
  await start.fill('09:30');
  await save(page);
});

test('an invalid date prevents saving only while its field is shown', async ({ page, signedInAs }) => {
  await signedInAs('admin@demo.test', { at: '/main/automation/rule/1' });
  await page.getByRole('tab', { name: 'Conditions' }).click();
  const row = page.getByRole('region', { name: 'Condition 2' });
  await choose(row, 'Field', 'Arrival');
  // This word can't be read as a date. Tab leaves the field, so that the page judges the entry.
  await row.getByRole('textbox', { name: 'New Value' }).fill('soon');
  await page.keyboard.press('Tab');
  await expect(row).toContainText('New Value (date)');
  // "Empty" needs no value to compare with, so the field goes away, and its invalid entry must no
  // longer hold up the save.
  await choose(row, 'New Operator', 'Empty');
  await save(page);
});

test('a rule runs after it is switched on, and the histories show what it did', async ({
  page,
  server,
  signedInAs,
}) => {
  const { store, jobs } = server.local;
  const reserved = stays(store).find(
    ({ customerId, statusFlag }) => customerId === 1 && statusFlag === StayStatus.reserved,
  )!;
  // Moves a reserved stay of customer 1 to today and out of its room, so the check-in doesn't
  // depend on the date and the room in the demo data. This comes before the sign-in, so the page
  // loads the stay in this state.
  const stay = stays(store).update(reserved.id, { arrival: todayOf(store, 1), roomId: null });
  await signedInAs('admin@demo.test', { at: '/main/automation' });
  // The rule has to be on before the status changes, because that change is what it should react
  // to.
  await page.getByRole('switch', { name: 'Active: Parking permit for every arrival' }).click();
  await expect(page.getByText('Rule Activated')).toBeVisible();

  await page.goto(`/main/records/guest/${stay.id}`);
  await choose(page, 'Guest Status', 'Checked In');
  await button(page, 'Save status').click();
  await expect(page.getByText('Guest status updated')).toBeVisible();
  // Runs the job directly, so the test doesn't have to wait for its schedule. The change of status
  // must have been stored by then, hence the wait for the message above.
  await jobs.run('automation rules');
  // Takes the last item of this stay, as the rule's charge is added after those that were there
  // before.
  expect(invoiceItems(store).by('stayId', stay.id).at(-1)!.invoiceitemname).toMatch(/parking/i);

  await page.goto('/main/automation/report');
  await page.getByRole('link', { name: 'Parking permit for every arrival' }).click();
  await expect(page.getByText('Charge for the permit')).toBeVisible();
  // The history links to the record that the rule worked on. The end of the address is compared,
  // so that stay 12 isn't mistaken for 123.
  await page.locator(`a[href$="/guest/${stay.id}"]`).first().click();
  await expect(page).toHaveURL(new RegExp(`guest/${stay.id}`));
});
