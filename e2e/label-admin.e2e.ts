/*
 * Runs the console's pages for labels, record views and visibility rules in a browser and compares
 * what they show with what the server has stored. The tests sign in, act through the page, and
 * reach into `server.local.store` to prepare records or to read the result. Within a test the
 * order of steps matters, because later steps use labels, rules or addresses that earlier ones
 * have created. Where a change is refused or declined, the tests check that the stored data, or
 * the order on screen, is as before.
 */
import { storedMessages } from '../server/areas/guest-messages/stored-messages.service.ts';
import { labels, listValues } from '../server/areas/labels/labels.service.ts';
import { stays } from '../server/areas/records/records.service.ts';
import { expect, test } from './console.ts';
import { button, choose, pressImpatiently } from './controls.ts';

const admin = '/main/administration';

test('an administrator makes a list label, finds it on a form, and deletes it', async ({
  page,
  server,
  signedInAs,
}) => {
  await signedInAs('admin@demo.test', { at: `${admin}/labels` });
  await page.getByRole('link', { name: 'Add New Label' }).click();
  // A label with this name is stored already (the test that moves labels looks it up), so the form
  // has to refuse it.
  await page.getByLabel('Name', { exact: true }).fill('Parking');
  // `force` skips Playwright's wait for a button that is enabled and uncovered. The click is sent
  // in whatever state the form has put the button.
  await page.getByRole('button', { name: 'Save Label' }).click({ force: true });
  await expect(page.locator('mat-error').first()).toHaveText('Placeholder and Name must be unique');

  // The placeholder is derived from the name: "Trade Fair" becomes `trade_fair`, in lower case and
  // with an underscore. The message text further down refers to the label by exactly this
  // placeholder.
  await page.getByLabel('Name', { exact: true }).fill('Trade Fair');
  await expect(page.getByLabel('Placeholder')).toHaveValue('trade_fair');
  await choose(page, 'Module', 'Company');
  await choose(page, 'Value Type', 'List');
  await page.getByRole('button', { name: 'Company', exact: true }).click();
  await page.getByRole('button', { name: 'Save Label' }).click();
  await page.getByRole('button', { name: 'New', exact: true }).click();
  await page.getByLabel('Value Name').fill('Boat Show');
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  await expect(page.getByRole('button', { name: 'Boat Show' })).toBeVisible();
  // Waits for the save to finish. The `goto` below loads the console anew, and input that is still
  // unsaved would be lost with the old page.
  await expect(page.getByText('Unsaved changes')).toHaveCount(0);

  // The label got its own address when it was saved. It is kept here because the test leaves the
  // editor and must come back to the same label to delete it.
  const editor = page.url();
  await page.goto('/main/manage/company/update/1');
  await page.locator('app-additional-fields').getByRole('button', { name: 'Company' }).click();
  await choose(page, 'Trade Fair', 'Boat Show');
  await page.getByRole('button', { name: 'Submit' }).click();
  await expect(page.getByText('Unsaved changes')).toHaveCount(0);

  // Writes the placeholder straight into a stored message, so that deleting the label has a
  // consequence to warn about. Without this line the dialog could not name the message "Welcome".
  storedMessages(server.local.store).update(1, { messageText: 'See you at [label.trade_fair]' });
  await page.goto(editor);
  expect(await pressImpatiently(button(page, 'Delete'), '**/getTextsNamingLabel')).toBe(1);
  await expect(page.getByRole('dialog')).toContainText('would stay empty in the message "Welcome"');
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText('Deleted Label')).toBeVisible();
  // After the deletion the editor must not go on showing the deleted label, so its name field has
  // to be empty.
  await expect(page.getByLabel('Name', { exact: true })).toHaveValue('');
});

test('before the building structure is taken from a label, the user is told of the consequences', async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  // Takes the label of customer 1 that holds the building structure now. Every case below tries to
  // take the role from this one label.
  const structure = labels(store).find((label) => Boolean(label.buildingstructure) && label.customerId === 1)!;
  // Leaves out the id, so that the copy is stored as a label of its own. All other properties are
  // kept, which makes "Wing" the same kind of label as the present holder.
  const { id: _id, ...pattern } = structure;
  // `as const` keeps the type at the literal 0. Without it the property would widen to `number`.
  const other = { tagName: 'Wing', placeholderident: 'wing', buildingstructure: 0 as const };
  const wing = labels(store).insert({ ...pattern, ...other });
  // Reads the store again at each call, because a label fetched earlier would prove nothing about
  // the present state. The result is `undefined` if the label has been deleted, so the comparison
  // with 1 also covers the case "Delete".
  const isKept = () => labels(store).get(structure.id)?.buildingstructure;
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
  const question = page.getByRole('dialog');
  // Three ways for the present holder to lose the role: another label takes it, it is removed, or
  // the label itself is deleted. The first case therefore opens "Wing", the others open the
  // holder.
  const cases = [
    [wing.id, 'Set as building structure'],
    [structure.id, 'Remove building structure'],
    [structure.id, 'Delete'],
  ] as const;
  await signedInAs('admin@demo.test', { at: `${admin}/labels` });
  for (const [id, name] of cases) {
    await page.goto(`${admin}/labels/custom/${id}`);
    await press(name);
    await expect(question).toContainText('New charges then have no taxes');
    await press('No');
    // Waits until the answer "No" has closed the dialog, so that the store is read after the
    // answer was handled.
    await expect(question).toHaveCount(0);
    expect(isKept()).toBe(1);
  }
  // A new label can become the building label too. The question appears even if the list of labels couldn't be loaded.
  await page.route('**/getAllLabelsForCustomer?*', (route) => route.abort(), { times: 1 });
  // `times: 1` ends the interception after one request, so the editor that is opened further down
  // can load its labels again.
  await page.goto(`${admin}/labels/custom/new?startsFor=buildings`);
  await page.getByLabel('Name', { exact: true }).fill('House');
  await press('Save Label');
  await expect(question).toContainText('New charges then have no taxes');
  await press('No');
  // Declining must have both effects: the old label keeps the role, and no label "House" has been
  // created. `by` gives an empty array when nothing matches.
  expect([isKept(), labels(store).by('tagName', 'House')]).toEqual([1, []]);

  await page.goto(`${admin}/labels/custom/${structure.id}`);
  await press('Remove building structure');
  await press('Yes');
  await expect(page.getByText('Removed Building Structure')).toBeVisible();
  // No question is answered this time. The role was given up a moment ago, so setting it takes it
  // from no other label.
  await press('Set as building structure');
  await expect(page.getByText('Set Building Structure')).toBeVisible();
  expect(isKept()).toBe(1);
});

test('before a label is moved from stays to contacts, the user is told for how many guests a value is lost', async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  const named = { customerId: 1, tagName: 'Pillow', placeholderident: 'pillow' };
  const { id: tagId } = labels(store).insert({
    ...named,
    tagValueTypeId: 2,
    moduleId: [1],
    active: 1,
    isguestinstance: 1,
  });
  const [first, second] = stays(store).by('customerId', 1);
  stays(store).update(first!.id, { labels: [{ tagId, valuestring: 'A' }] });
  // Both stays now belong to the same contact but hold different values, "A" and "B". A contact
  // can't take over both, so the dialog has to count 1 guest, although two stays are concerned.
  stays(store).update(second!.id, { contactId: first!.contactId, labels: [{ tagId, valuestring: 'B' }] });
  await signedInAs('admin@demo.test', { at: `${admin}/labels/custom/${tagId}` });
  const link = page.getByRole('checkbox', { name: 'Link to Guest Stay' });
  const save = page.getByRole('button', { name: 'Save Label' });
  // The label was inserted with `isguestinstance: 1`, so the box starts checked. Clearing it is
  // what moves the label from the stay to the contact.
  await link.uncheck();
  await save.click();
  await expect(page.getByRole('dialog')).toContainText('1 guest has different values');
  await page.getByRole('button', { name: 'No', exact: true }).click();
  // After "No" the first stay must still have its value, so nothing may be moved before the
  // question is answered.
  expect(stays(store).get(first!.id)!.labels).toHaveLength(1);

  // Removes the competing value "B". Only "A" is left for the contact, so the same save now runs
  // through without a question. The box is still cleared from before.
  stays(store).update(second!.id, { labels: [] });
  await save.click();
  // Polls because the click returns before the server has finished. An empty list shows that the
  // value has left the stay.
  await expect.poll(() => stays(store).get(first!.id)!.labels).toEqual([]);
});

test('a system label asks for its color once it is in use, and keeps it', async ({ page, signedInAs }) => {
  await signedInAs('admin@demo.test', { at: '/main/administration/labels/system-labels' });
  const color = page.getByLabel('Color of No Card on File', { exact: true });
  const use = page.getByRole('checkbox', { name: 'No Card on File' });
  // The starting state matters: the color field must be absent while the label isn't in use, and
  // appear once the box is checked.
  await expect(use).not.toBeChecked();
  await expect(color).toHaveCount(0);
  await use.check();
  await color.fill('#12ab34');
  await page.getByRole('button', { name: 'Submit' }).click();
  await expect(page.getByText('SUCCESSFULLY EDITED')).toBeVisible();
  // After a reload the form is filled from the server, so the color found below can't be a
  // leftover of the input.
  await page.reload();
  await expect(color).toHaveValue('#12ab34');
});

test('a list value accepts texts after its address has an identifier', async ({ page, server, signedInAs }) => {
  const { store } = server.local;
  const { id } = labels(store).find(({ tagValueTypeId }) => tagValueTypeId === 4)!;
  // Gives the label one additional text, "Hall". This is the field that the dialog has to offer at
  // the end.
  labels(store).update(id, { addInfo: [{ lnktagadditionalinfoId: 900, infolabel: 'Hall', placeholderident: 'hall' }] });
  // The address has a city but no identifier, which is the state that the first refusal needs.
  // `update` returns the stored value, whose name is also the name of its button on the page.
  const value = listValues(store).update(listValues(store).by('tagId', id)[0]!.id, { address: { city: 'Kiel' } });
  const click = (name: string) => page.getByRole('button', { name, exact: true }).click();
  await signedInAs('admin@demo.test', { at: `/main/administration/labels/custom/${id}` });
  await click(value.valuename);
  await click('Texts for Messages');
  await expect(page.getByText('Addresses must have an identifier')).toBeVisible();
  // The refusals come in order: first the identifier is missing, then it is entered but not saved.
  // The texts can be opened after both are settled.
  await page.getByLabel('Address Identifier').fill('fairground');
  await click('Texts for Messages');
  await expect(page.getByText('Save the value first')).toBeVisible();
  await click('Save');
  // Saving closes the form of the value, so it has to be opened again before its texts can be
  // reached.
  await expect(page.locator('app-value-form')).toHaveCount(0);
  await click(value.valuename);
  await click('Texts for Messages');
  await expect(page.getByRole('dialog').getByLabel('Hall')).toBeVisible();
});

test("labels can be moved by keys, menu and mouse, and go back if the order can't be saved", async ({
  page,
  server,
  signedInAs,
}) => {
  await signedInAs('admin@demo.test', { at: `${admin}/labels` });
  const stored = (name: string) => labels(server.local.store).by('tagName', name)[0]!;
  const handle = (name: string) => page.getByRole('button', { name: `Move ${name}`, exact: true });
  // A locator is evaluated anew at each use, so this means whichever card is first at that moment,
  // also after a move.
  const first = page.locator('app-label-card .name').first();

  await handle('Pet').press('Home');
  await expect.poll(() => stored('Pet').order).toBe(1);
  // The card has changed its place, but the focus must stay on its handle. Otherwise a keyboard
  // user couldn't go on moving it.
  await expect(handle('Pet')).toBeFocused();

  await handle('Parking').click();
  await page.getByRole('menuitem', { name: 'Move to Group' }).click();
  await page.getByRole('menuitem', { name: 'Person' }).click();
  // "VIP" serves as the example of the group "Person". This comparison has to come before the next
  // step, which drags "VIP" out of that group.
  await expect.poll(() => stored('Parking').tagGroupId).toBe(stored('VIP').tagGroupId);

  // Hovering comes before the position of the target is read, because it may scroll the page and
  // so shift all coordinates.
  await handle('VIP').hover();
  const target = (await handle('Deposit Due').boundingBox())!;
  await page.mouse.down();
  // Twelve small movements instead of one jump, so that the page sees a drag in progress. The 5
  // pixels lead from the corner of the target handle to a point inside it.
  await page.mouse.move(target.x + 5, target.y + 5, { steps: 12 });
  await page.mouse.up();
  await expect.poll(() => stored('VIP').tagGroupId).toBe(stored('Pet').tagGroupId);

  // From here on every attempt to save an order fails. "Pet" has been first since the key Home was
  // pressed, so ArrowDown moves it away and the error must bring it back.
  await page.route('**/setLabelOrder', (route) => route.fulfill({ status: 500, json: { error: 'The disk is full' } }));
  await handle('Pet').press('ArrowDown');
  await expect(page.getByText('The disk is full')).toBeVisible();
  await expect(first).toHaveText('Pet');
});

test('a new record view appears in the drawer, and a new rule in its table until it is deleted', async ({
  page,
  signedInAs,
}) => {
  await signedInAs('admin@demo.test', { at: `${admin}/record-views` });
  await page.getByRole('button', { name: 'Add New Record View' }).click();
  await page.getByLabel('Record View Name').fill('Departed');
  for (const field of ['Statuses', 'Default Statuses', 'Initial Statuses']) await choose(page, field, 'Checked Out');
  await choose(page, 'Allow Users Access', 'admin@demo.test');
  await page.getByRole('button', { name: 'Submit' }).click();
  // The link has to exist in the drawer but needn't be visible, so it doesn't matter whether its
  // section is open.
  await expect(page.locator('nav a', { hasText: 'Departed' })).toBeAttached();

  await page.goto(`${admin}/fieldvisibility`);
  const add = page.getByRole('button', { name: 'Add New Field Visibility' });
  await add.click();
  await choose(page, 'Record Type', 'Guest');
  await choose(page, 'status(es)', 'Lead');
  // Conditions that the form hides for contacts must not be saved.
  await choose(page, 'Record Type', 'Contact');
  await choose(page, 'Additional Field(s)', 'Allergies');
  await page.getByRole('button', { name: 'Submit' }).click();
  // The pattern allows the name followed by exactly four times "Any" and nothing else. If the
  // status "Lead" that was chosen for guests had been saved, one of the four would show it
  // instead.
  await expect(page.getByRole('row', { name: /^Allergies/ })).toContainText(/^\s*Allergies(\s*Any){4}\s*$/);

  await add.click();
  await choose(page, 'Record Type', 'Guest');
  await choose(page, 'Additional Field(s)', 'Pet');
  await choose(page, 'Hierarchy Type', 'Master');
  await page.getByRole('button', { name: 'Submit' }).click();
  await expect(page.getByRole('row', { name: /^Pet/ })).toContainText('Master');

  // The second half of a slow double click on "Yes" hits the next rule, which has moved up. It must do nothing.
  const yes = page.getByRole('button', { name: 'Yes' });
  await page.getByRole('button', { name: 'Delete the rule for Deposit Due' }).click();
  await yes.click();
  await expect(page.getByRole('row', { name: /^Deposit Due/ })).toHaveCount(0);
  // `detail` is the number of clicks in a row, so 2 marks the second click of a double click. It
  // is dispatched directly, because a real double click would also send a first one.
  await page.getByRole('button', { name: 'Delete the rule for Phone 2' }).dispatchEvent('click', { detail: 2 });
  await page.getByRole('button', { name: 'Delete the rule for Pet' }).click();
  await yes.click();
  await expect(page.getByRole('row', { name: /^Pet/ })).toHaveCount(0);
  // If the stray click had opened a question for "Phone 2", the answer "Yes" could have deleted
  // this rule. Its row must still be there.
  await expect(page.getByRole('row', { name: /^Phone 2/ })).toBeVisible();
});

test('new rules hide a field and a panel on the page of a stay', async ({ page, server, signedInAs }) => {
  stays(server.local.store).update(42, { statusFlag: 3 });
  await signedInAs('admin@demo.test', { at: '/main/records/guest/42' });
  const tasks = page.getByRole('button', { name: 'Open Tasks' });
  await page.getByRole('button', { name: 'Open Details' }).click();
  // Field and panel must be visible before the rules exist. Otherwise their absence at the end
  // would prove nothing.
  await expect(page.getByLabel('Middle Name')).toBeVisible();
  await expect(tasks).toBeVisible();

  // Uses the links, so that the console isn't loaded again.
  const go = (name: string) => page.locator('nav a', { hasText: name }).dispatchEvent('click');
  await page.locator('nav').getByRole('button', { name: 'Administration' }).click();
  await go('Field Visibility');
  await page.getByRole('button', { name: 'Add New Field Visibility' }).click();
  await choose(page, 'Record Type', 'Guest');
  await choose(page, 'Standard Field(s)', 'Middle Name');
  await choose(page, 'status(es)', 'Lead');
  await page.getByRole('button', { name: 'Submit' }).click();
  await expect(page.getByRole('row', { name: /^Middle Name/ })).toBeVisible();
  await go('Panel Visibility');
  await page.getByRole('button', { name: 'Add New Guest Visibility' }).click();
  await choose(page, 'Panel(s)', 'Tasks');
  await choose(page, 'Guest Status(es)', 'Lead');
  await page.getByRole('button', { name: 'Submit' }).click();
  await expect(page.getByRole('row', { name: /^Tasks/ })).toBeVisible();

  // Two pages were opened since the stay, Field Visibility and Panel Visibility, so two steps back
  // lead to it. The console keeps running and has to apply the new rules without a reload.
  await page.evaluate(() => history.go(-2));
  // Waits for the form first. The checks for a count of 0 would also pass on a page that is still
  // empty.
  await expect(page.getByLabel('First Name')).toBeVisible();
  await expect(page.getByLabel('Middle Name')).toHaveCount(0);
  await expect(tasks).toHaveCount(0);
});

test('a stored filter with a deleted label still opens the list, and the dialog names what is missing', async ({
  page,
  server,
  signedInAs,
}) => {
  await signedInAs('admin@demo.test');
  await page.getByRole('button', { name: 'Filter', exact: true }).click();
  await page.getByRole('button', { name: 'Add a row' }).click();
  await choose(page.locator('label-filter-row'), 'Label', 'VIP');
  await page.getByRole('button', { name: 'Apply' }).click();
  await expect(page.locator('app-filter-summary')).toContainText('VIP');

  const list = page.url();
  await page.goto(`${admin}/labels/custom/${labels(server.local.store).by('tagName', 'VIP')[0]!.id}`);
  await page.getByRole('button', { name: 'Delete' }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText('Deleted Label')).toBeVisible();
  await page.goto(list);
  // A condition on a deleted label must match nobody. If it were dropped silently, the list would
  // show guests whom the user meant to exclude.
  await expect(page.getByRole('heading', { name: 'Guest List (0)' })).toBeVisible();
  await page.getByRole('button', { name: /^Filter/ }).click();
  await expect(page.locator('label-filter-row')).toContainText('VIP (not available)');
});
