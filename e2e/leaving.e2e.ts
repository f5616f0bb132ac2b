/*
 * Checks what happens to unfinished input and running saves when a user goes to another page,
 * signs out or closes the window. Input that would be lost has to lead to a question, while a save
 * that has begun must finish for the record it was meant for and must not pull the user back. To
 * create these moments, the tests hold back a request with `holdBack` or `events.hold`, navigate,
 * and release it by calling the returned function. The result is then read from the page and often
 * from the store as well.
 */
import type { Page } from '@playwright/test';

import { invoices } from '../server/areas/invoices/invoices.service.ts';
import { itemTemplates } from '../server/areas/invoices/setup/setup.service.ts';
import { labels } from '../server/areas/labels/labels.service.ts';
import { contactOf, stays } from '../server/areas/records/records.service.ts';
import { tasks } from '../server/areas/tasks/tasks.service.ts';
import { customers } from '../server/platform/accounts.ts';
import { expect, test } from './console.ts';
import { button, choose, holdBack } from './controls.ts';
import { eventsOf } from './events.ts';

const question = (page: Page) => page.getByRole('dialog', { name: 'Leave without saving?' });

/** The title of the page. The address alone proves nothing, because the browser changes it before the page. */
const title = (page: Page, name: string) => page.getByRole('heading', { name: new RegExp(`^${name}`), level: 1 });

/**
 * Opens the password dialog from the account menu and leaves it half filled in. The dialog doesn't
 * belong to a particular page, so it can stay open while the page beneath changes. The field is
 * returned so that callers can check that the input has survived.
 */
async function typeIntoDialog(page: Page) {
  await button(page, 'Account').click();
  await button(page, 'Reset Password').click();
  const field = page.getByLabel('Your current password');
  await field.fill('half');
  return field;
}

// Each entry gives the wording of the title, the start address, the request to hold back, and the
// address expected once it is answered. In the second case, for instance, `/main/records` becomes
// an address that ends like `/1/list`.
for (const [what, at, late, end] of [
  ['completes its own address', '/main/dashboard/rooms', /getLastDashboardFilter/, /startDate=/],
  ['leads on by itself', '/main/records', /getRecordViewByUserId/, /\d\/list$/],
] as const)
  test(`a page that ${what} asks nothing, and leaves open what is being filled in`, async ({ page, signedInAs }) => {
    // Set up before signing in, because the start page may send this request as soon as it opens.
    const arrive = await holdBack(page, late);
    await signedInAs('admin@demo.test', { at });
    const field = await typeIntoDialog(page);
    // The `$` makes sure that the page hasn't moved on yet, so the dialog was filled in before the
    // address changes.
    await expect(page).toHaveURL(new RegExp(`${at}$`));
    arrive();
    await expect(page).toHaveURL(end);
    await expect(field).toHaveValue('half');
    await expect(question(page)).toHaveCount(0);
  });

test('Back asks before it closes a dialog with input, also one that was opened on the previous page', async ({
  page,
  signedInAs,
}) => {
  await page.setViewportSize({ width: 390, height: 800 });
  const arrive = await holdBack(page, /getRecordViewByUserId/);
  await signedInAs('admin@demo.test', { at: '/main/internal-chat' });
  // Builds the history that the steps back rely on: chat, then tasks, then records. The records
  // page is stopped before it leads on to a list.
  await page.getByRole('link', { name: /^Task/ }).click();
  await expect(page).toHaveURL(/task/);
  await page.getByRole('link', { name: /^Records/ }).click();
  await expect(page).toHaveURL(/records$/);
  const field = await typeIntoDialog(page);
  arrive();
  await expect(page).toHaveURL(/\d\/list$/);
  await page.goBack();
  // "Stay" has to restore everything: the dialog, its input and the focus in the field.
  await button(question(page), 'Stay').click();
  await expect(field).toHaveValue('half');
  await expect(field).toBeFocused();
  // Goes back twice, 100 ms apart, like an impatient user. The comma expression returns the number
  // of the timer, so `evaluate` doesn't wait for the second step.
  await page.evaluate(() => (history.back(), setTimeout(() => history.back(), 100)));
  await button(question(page), 'Leave').click();
  await expect(page.getByRole('dialog')).toHaveCount(0);
  // Both steps count after one "Leave": from the list to the tasks, then to the chat. The list
  // must therefore have taken the place of `/main/records` in the history instead of adding an
  // entry.
  await expect(page).toHaveURL(/internal-chat/);
});

test('leaving a page that is still loading leads to the page that was chosen last', async ({ page, signedInAs }) => {
  await signedInAs('admin@demo.test', { at: '/main/administration/users' });
  const areas = page.getByRole('navigation', { name: 'Areas' });
  await page.getByRole('link', { name: 'Record Views' }).click();
  await expect(title(page, 'Record Views')).toBeVisible();
  // Holds back the scripts, so that a page whose code isn't loaded yet stays in the state of
  // loading.
  const arrive = await holdBack(page, '**/*.js');
  await areas.getByRole('link', { name: 'Reports' }).click();
  // Goes back while Reports is still loading. The step must lead from Record Views to Users and
  // cancel the earlier choice.
  await page.evaluate(() => history.back());
  await expect(title(page, 'Users')).toBeVisible();
  arrive();

  // The scripts for Reports have been released by now. If their late arrival still opened that
  // page, this link and the title below would not be found.
  await page.getByRole('link', { name: 'Record Views' }).click();
  await expect(title(page, 'Record Views')).toBeVisible();
  // Now loading fails altogether, for scripts and for addresses that end with a slash.
  await page.route(/\.js$|\/$/, (route) => route.abort());
  await areas.getByRole('link', { name: 'Feed', exact: true }).click();
  await expect(page.getByText("This part of the console can't be loaded").first()).toBeVisible();
  await page.unrouteAll();
  // Going back from the failed attempt must lead to Users, the page before Record Views. The page
  // that couldn't be loaded must not have left an entry of its own.
  await page.goBack();
  await expect(title(page, 'Users')).toBeVisible();
});

test('a field that saves itself is saved when the page is left, and the user is asked only if that fails', async ({
  page,
  server,
  signedInAs,
}) => {
  // Read from the store at each call, so it shows what has really been saved and not what the
  // field contains.
  const stored = () => customers(server.local.store).get(1)!.config['CHAT_AUTO_MESSAGE'];
  await signedInAs('admin@demo.test', { at: '/main/administration/users' });
  const field = page.getByLabel('Auto Reply Message', { exact: true });
  // Enters a text and goes straight back, without any button for saving. Leaving the page is the
  // event that has to save it.
  const type = async (text: string) => {
    await page.getByRole('link', { name: 'Configuration', exact: true }).click();
    await field.fill(text);
    await page.goBack();
  };
  await type('We are open');
  await expect(title(page, 'Users')).toBeVisible();
  // No polling here: once the page has changed, the text must already be stored, so leaving has to
  // wait for the save.
  expect(stored()).toBe('We are open');

  let tries = 0;
  await page.route('**/saveConfigOption', async (route) => {
    tries += 1;
    await route.fulfill({ status: 500, json: { error: 'The disk is full' } });
  });
  // The save fails this time, so leaving has to stop with the question, and "Stay" has to keep the
  // text.
  await type('We are closed');
  await button(question(page), 'Stay').click();
  await expect(field).toHaveValue('We are closed');
  await page.goBack();
  await expect(question(page)).toBeVisible();
  // The attempts are counted while the question is open. "Leave" means giving up the input, so it
  // must not start another save, and the number has to stay the same.
  const before = tries;
  await button(question(page), 'Leave').click();
  await expect(title(page, 'Users')).toBeVisible();
  // The store still has the first text, because every later attempt was answered with an error.
  expect([tries, stored()]).toEqual([before, 'We are open']);
});

test('leaving a page during a save is safe, but signing out or closing the window asks first', async ({
  page,
  server,
  signedInAs,
}) => {
  await signedInAs('admin@demo.test', { at: '/main/administration/configuration' });
  const { config: before } = customers(server.local.store).get(1)!;
  const arrive = await holdBack(page, '**/saveConfigOption');
  const switches = page.getByRole('main').getByRole('switch');
  // Three switches are changed while no answer arrives, so several saves are under way when the
  // page is left.
  for (const index of [0, 1, 2]) await switches.nth(index).click();
  await page.getByRole('link', { name: 'Users', exact: true }).click();
  await expect(title(page, 'Users')).toBeVisible();
  await expect(question(page)).toHaveCount(0);
  // Starts listening before the window is closed, because the browser's question could otherwise
  // appear unnoticed.
  const browserAsks = page.waitForEvent('dialog');
  // `runBeforeUnload` lets the page object to being closed, as with a real window. Without it,
  // Playwright would close the page with no question.
  void page.close({ runBeforeUnload: true });
  // Dismissing the question keeps the window open, which the rest of the test needs.
  await (await browserAsks).dismiss();
  await button(page, 'Account').click();
  await button(page, 'Logout').click();
  await expect(page.getByText('still being saved')).toBeVisible();
  await button(page, 'Stay').click();
  arrive();
  // Lists the options whose value differs from the one before the test. Three switches were
  // pressed, so three keys have to appear. A save that was lost or had overwritten another would
  // leave fewer.
  const changed = () => {
    const { config } = customers(server.local.store).get(1)!;
    return Object.keys(config).filter(
      (key) => config[key as keyof typeof config] !== before[key as keyof typeof before],
    );
  };
  await expect.poll(changed).toHaveLength(3);
});

test('on a slow line, a change is saved for the task or stay with which the save began', async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  const events = await eventsOf(page);
  const areas = page.getByRole('navigation', { name: 'Areas' });
  await signedInAs('manager@demo.test', { at: '/main/task' });
  const cards = page.getByRole('article');
  const card = (place: number) => cards.nth(place).locator('a[href^="/main/task/"]').first();
  // Takes the ids from the links of the first two cards. For `/main/task/17/update`, `slice`
  // leaves `17/update`, and `parseInt` stops at the slash and gives 17.
  const [first, second] = [await card(0).getAttribute('href'), await card(1).getAttribute('href')].map((address) =>
    parseInt(address!.slice('/main/task/'.length)),
  );

  // Who is responsible is a label of the stay, so one more request follows after the newest version of the task.
  const tagId = labels(store).by('tagName', 'Account Manager')[0]!.id;
  const issueDesc = 'Check the heating';
  stays(store).update(42, { labels: [{ tagId, valueuser: 2 }] });
  const people = [{ userId: 2, tagId, responsible: 1 as const }];
  // Both tasks get the same text, people and stay. If the save went to the wrong task, the added
  // word would show up in the second one.
  for (const id of [first!, second!]) tasks(store).update(id, { issueDesc, people, stayId: 42 });
  await page.goto(`/main/task/${first}/update`);
  // The key End puts the cursor behind the existing text, so the typed word is added and nothing
  // is replaced.
  await page.getByLabel('Issue').press('End');
  await page.keyboard.type(' today');
  let arrive = events.hold();
  await button(page, 'Update Task').click();
  await areas.getByRole('link', { name: 'Task', exact: true }).click();
  await expect(cards.first()).toBeVisible();
  // The second hold has to be in place before the first is released. Otherwise the next request of
  // the save could slip through before the other task is open.
  const arriveToo = await holdBack(page, '**/getTagValues/');
  arrive();
  // Opens the second task while the save of the first is stopped between two requests. A save that
  // asked for the current task only now would pick the wrong one.
  await page.locator(`a[href="/main/task/${second}"]`).click();
  await expect(title(page, `Task ${second}`)).toBeVisible();
  arriveToo();
  await expect(page.getByText('Task Updated')).toBeVisible();
  // The first task must end in "today", and the second must be unchanged.
  expect([first!, second!].map((id) => tasks(store).get(id)!.issueDesc)).toEqual([`${issueDesc} today`, issueDesc]);

  await page.goto('/main/records/guest/42');
  await button(page, 'Open Details').click();
  await page.getByLabel('City').fill('Bergen');
  // The same check for a stay: the page is left while its save is still waiting, and the city must
  // reach the contact of stay 42.
  arrive = events.hold();
  await button(page, 'Save').click();
  await areas.getByRole('link', { name: 'Reports' }).click();
  await expect(title(page, 'Reports')).toBeVisible();
  arrive();
  await expect.poll(() => contactOf(store, stays(store).get(42)!).city_home).toBe('Bergen');
});

test('on a slow line, the next record can be entered while the last one is still being saved', async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  await signedInAs('manager@demo.test', { at: '/main/invoices/templates/1' });
  const name = page.getByLabel('Template Name');
  await name.fill('Parking in the yard');
  // Saving waits for this request, so holding it keeps the save unfinished while the form for the
  // next template is opened.
  const arrive = await holdBack(page, '**/getInvoiceItemTemplates');
  await button(page, 'Save').click();
  await page.getByRole('link', { name: 'New invoice item template' }).click();
  // The form is used again for the new template, so it must be empty even though the former one
  // isn't saved yet.
  await expect(name).toHaveValue('');
  arrive();
  await expect(page.getByText('Invoice Item Template Updated')).toBeVisible();
  expect(itemTemplates(store).get(1)!.invoiceitemtemplatename).toBe('Parking in the yard');
  // Typing starts after the save has finished. The result must be exactly the typed text, so the
  // late answer may neither fill the new form nor block it.
  await name.click();
  await page.keyboard.type('Late breakfast');
  await expect(name).toHaveValue('Late breakfast');
});

test('who saves what a colleague has just deleted is told so, and stays on the page opened since', async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  // Works on a copy of template 1, because it gets deleted below. With the id set to `undefined`,
  // the copy is stored under a new one.
  const { id } = itemTemplates(store).insert({ ...itemTemplates(store).get(1)!, id: undefined });
  await signedInAs('manager@demo.test', { at: `/main/invoices/templates/${id}` });
  await page.getByLabel('Template Name').press('End');
  await page.keyboard.type(' 2');
  const arrive = await holdBack(page, '**/getInvoiceItemTemplates');
  await button(page, 'Save').click();
  await page.getByRole('link', { name: 'Reports' }).click();
  await expect(title(page, 'Reports')).toBeVisible();
  // Deletes the template after "Save" was pressed but before the held request is released, so the
  // save finds out too late.
  itemTemplates(store).remove(id);
  arrive();
  await expect(page.getByText('Somebody has deleted this')).toBeVisible();
  // A wrong return to the template could come shortly after the message. Something that must not
  // happen can't be awaited, so the test gives it half a second.
  await page.waitForTimeout(500);
  await expect(title(page, 'Reports')).toBeVisible();
});

test('input outside of a form is protected too', async ({ page, server, signedInAs }) => {
  const { store } = server.local;
  // The two forms need different invoices: a payment needs one that is sent, not void and unpaid,
  // a refund one that is paid in full. `paid > 0` rules out invoices with a total of 0, where both
  // amounts are equal without any payment.
  const unpaid = invoices(store).find(({ sentOn, isVoid, paid }) => Boolean(sentOn) && !isVoid && !paid)!;
  const fullyPaid = invoices(store).find(({ paid, total }) => paid > 0 && paid === total)!;
  const type = (form: string, field: string) =>
    page.getByRole('form', { name: form }).getByLabel(field).fill('Minibar');
  // Pairs an address with the action that enters something there. The order matters, because the
  // questions are compared with this list at the end.
  const places: [string, () => Promise<void>][] = [
    [`/main/invoices/${unpaid.id}`, () => type('Payment', 'Note')],
    [`/main/invoices/${fullyPaid.id}`, () => type('Refund', 'Note')],
    [
      '/main/invoices',
      async () => {
        await page
          .getByRole('button', { name: /^Pay invoice/ })
          .first()
          .click();
        await type('Pay invoice', 'Notes');
      },
    ],
    ['/tolvi-admin/api-access', () => page.getByLabel('Customer Key').first().fill('k-1')],
    ['/main/internal-chat/1', () => choose(page, 'Add User', /./)],
  ];
  const asked: string[] = [];
  // Accepting the question lets the browser leave. At this moment `page.url()` is still the page
  // with the input, so its path is noted.
  page.on('dialog', (question) => {
    asked.push(new URL(page.url()).pathname);
    void question.accept();
  });
  await signedInAs('admin@demo.test');
  // Opening the next address is what leaves the former page, so each question appears one round
  // later. The last page is left by the `goto` after the loop.
  for (const [at, enter] of places) {
    await page.goto(at);
    await enter();
  }
  await page.goto('/main/reports');
  expect(asked).toEqual(places.map(([at]) => at));
});

test('a payment that is being entered is protected when its row closes, and stays open during a search', async ({
  page,
  signedInAs,
}) => {
  await signedInAs('manager@demo.test', { at: '/main/invoices' });
  const pay = page.getByRole('button', { name: /^Pay invoice/ });
  const notes = page.getByRole('form', { name: /^Pay invoice/ }).getByLabel('Notes');
  await pay.first().click();
  await notes.fill('Check 4711');
  // Four ways to close the row: its own button, that of another row, turning the page and opening
  // the filter. Each has to ask, and "Keep editing" has to leave the row open for the next one.
  for (const way of [pay.first(), pay.nth(1), button(page, 'Next page'), button(page, 'Filter')]) {
    await way.click();
    await button(page, 'Keep editing').click();
  }
  const search = page.getByLabel('Filter Invoices');
  await search.fill('nobody of this name');
  // Nothing matches the search, yet one row remains: the one with the unfinished payment, together
  // with its notes.
  await expect(pay).toHaveCount(1);
  await expect(notes).toHaveValue('Check 4711');
  await search.fill('');
  // "Discard" carries out what was asked for, so the second row opens, with empty notes. As
  // nothing is entered there, the next click closes it without a question.
  await pay.nth(1).click();
  await button(page, 'Discard').click();
  await expect(notes).toHaveValue('');
  await pay.nth(1).click();
  await expect(notes).toHaveCount(0);
});

test('input that is being saved already is not offered for discarding', async ({ page, signedInAs }) => {
  const discard = button(page, 'Discard');
  await signedInAs('manager@demo.test', { at: '/main/invoices' });
  const pay = page.getByRole('button', { name: /^Pay invoice/ });
  await pay.first().click();
  await page.getByLabel('Pay via Stripe').uncheck();
  await choose(page, 'Payment Method', 'Cash');
  let arrive = await holdBack(page, '**/invoices/getInvoice');
  await button(page, 'Pay Full').click();
  // Another row is chosen while the payment is being made. Discarding can't be offered, because
  // the input is already on its way, so the user is told to wait.
  await pay.nth(1).click();
  await expect(page.getByText('Please wait')).toBeVisible();
  await expect(discard).toHaveCount(0);
  arrive();
  await expect(page.getByText('Invoice Payment Made')).toBeVisible();
  await expect(discard).toHaveCount(0);

  await page.goto('/main/invoices/expenses/list');
  const rows = page.getByRole('row').locator('.opens');
  await rows.first().click();
  const comment = page.getByLabel('Comment');
  await comment.fill('Paid in cash');
  arrive = await holdBack(page, '**/getExpenses');
  await button(page, 'Save').click();
  // Chooses the second expense while the first is still being saved. This click isn't lost: the
  // row has to open once the save is done.
  await rows.nth(1).click();
  // After this time, the page would ask if the save were about something else.
  await page.waitForTimeout(3500);
  await expect(discard).toHaveCount(0);
  arrive();
  await expect(page.getByText('Expense Saved')).toBeVisible();
  await expect(rows.nth(1)).toHaveAttribute('aria-expanded', 'true');
  // The comment field now belongs to the second expense and must not show the text that was meant
  // for the first.
  await expect(comment).not.toHaveValue('Paid in cash');
});

test('who opens another page while an invoice is being deleted stays there', async ({ page, server, signedInAs }) => {
  // Picks an invoice that is neither sent, paid nor void, and so is still a draft.
  const draft = invoices(server.local.store).find(({ sentOn, paid, isVoid }) => !sentOn && !paid && !isVoid)!;
  await signedInAs('manager@demo.test', { at: `/main/invoices/${draft.id}` });
  const arrive = await holdBack(page, '**/deleteInvoice');
  await page.locator('mat-step-header', { hasText: 'Charges' }).click();
  await button(page, 'Delete').click();
  await button(page, 'Invoice Only').click();
  await page.getByRole('link', { name: 'Reports' }).click();
  await expect(title(page, 'Reports')).toBeVisible();
  arrive();
  await expect(page.getByText('Invoice Deleted')).toBeVisible();
  // Leaves time for an unwanted jump after the deletion, since the user has chosen Reports in the
  // meantime and must stay there.
  await page.waitForTimeout(500);
  await expect(title(page, 'Reports')).toBeVisible();
});

test('input for colleagues is protected where it would be lost: a group name on leaving the page, a message on signing out', async ({
  page,
  signedInAs,
}) => {
  await signedInAs('admin@demo.test', { at: '/main/internal-chat' });
  const groups = page.getByRole('navigation', { name: 'Groups' });
  const name = page.getByRole('textbox', { name: 'New Group:' });
  await name.fill('Night shift');
  // Moving between groups stays within the chat, so the name of the new group has to survive it
  // without a question. Going to Reports would lose it, and there the question has to come.
  await groups.getByRole('link').first().click();
  await expect(groups.locator('[aria-current=page]')).toBeVisible();
  await groups.getByRole('link').last().click();
  await expect(groups.getByRole('link').last()).toHaveAttribute('aria-current', 'page');
  await expect(name).toHaveValue('Night shift');
  await page.getByRole('link', { name: 'Reports' }).click();
  await button(question(page), 'Stay').click();
  // Empties the field, so that the `goto` below leaves no input behind that would need a question.
  await name.fill('');

  for (const [at, field] of [
    ['/main/internal-chat', 'Enter Chat'],
    ['/main/task/1', 'New Comment'],
  ] as const) {
    await page.goto(at);
    const box = page.getByRole('textbox', { name: field });
    await box.fill('On my way');
    // Unlike the group name, a message doesn't hold up the user on leaving the page: Reports opens
    // at once. The question comes at signing out.
    await page.getByRole('link', { name: 'Reports' }).click();
    await expect(title(page, 'Reports')).toBeVisible();
    await button(page, 'Account').click();
    await button(page, 'Logout').click();
    await button(page.getByRole('dialog', { name: 'Leave now?' }), 'Stay').click();
    await page.goBack();
    // Clears the message, so that the next round begins with no input waiting from this one.
    await box.fill('');
  }
});
