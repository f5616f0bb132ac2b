/*
 * Works with tasks on the board, in the calendar, in the contact search and in the form for a new
 * task. Most steps go through the page, and the tests then compare the result with the page or
 * with the store of the running server. In the other direction, they write to that store to set
 * dates, close a task or let a colleague change one while the page is open. `drag` and the cell
 * locator of the calendar test belong together: one moves the mouse, the other turns a user and a
 * day into the place to drop on.
 */
import type { Locator, Page } from '@playwright/test';
import { DateTime } from 'luxon';

import { departments } from '../server/areas/staff/staff.service.ts';
import { surveys } from '../server/areas/surveys/surveys.service.ts';
import { tasks } from '../server/areas/tasks/tasks.service.ts';
import { changeTask } from '../server/areas/tasks/work/work.service.ts';
import { users } from '../server/platform/accounts.ts';
import { expect, test } from './console.ts';
import { choose } from './controls.ts';

/**
 * Moves a card with real mouse events. `hover` scrolls the card into view, but the mouse movement
 * doesn't scroll, so the target cell must already lie within the viewport; the caller sets a large
 * one for this.
 */
async function drag(page: Page, card: Locator, cell: Locator): Promise<void> {
  await card.locator('.issue').hover();
  await page.mouse.down();
  // Measured after the hover, since that may have scrolled the page.
  const { x, y, width } = (await cell.boundingBox())!;
  // Aims at the middle of the cell, 12 pixels below its top edge: a cell at x 200, y 300 with
  // width 100 gives 250 and 312. The intermediate steps produce several move events, as a real
  // drag does.
  await page.mouse.move(x + width / 2, y + 12, { steps: 5 });
  await page.mouse.up();
}

test('a task filter is saved by name, and the tasks that it finds are changed at once', async ({
  page,
  server,
  signedInAs,
}) => {
  // The first three requests for labels fail and later ones pass, so the error appears and trying
  // again can succeed.
  await page.route('**/getAllLabelsForCustomer?*', (route) => route.abort(), { times: 3 });
  await signedInAs('manager@demo.test', { at: '/main/task' });
  await page.getByRole('button', { name: 'Filter', exact: true }).click();
  // If the labels can't be loaded, the filter must not look empty.
  const failure = page.getByRole('alert').filter({ hasText: 'labels' });
  await failure.getByRole('button', { name: 'Try again' }).click();
  await expect(failure).toBeHidden();
  await choose(page, 'Departments', 'Maintenance');
  await page.getByLabel('Task Filter Name').fill('Repairs');
  await page.getByRole('button', { name: 'Add Filter and Search Tasks' }).click();
  await expect(page.locator('task-list section')).toHaveCount(1);
  const column = page.getByRole('region', { name: 'Maintenance' }).locator('cdk-virtual-scroll-viewport');
  // The column is scrolled while the filter is on. It stays on the board when the filter is
  // cleared, and must then start at the top again.
  await column.evaluate((element) => (element.scrollTop = 300));
  await page.getByRole('button', { name: 'Clear filter' }).click();
  await expect(page.getByRole('region', { name: 'Housekeeping' })).toBeVisible();
  await expect.poll(() => column.evaluate(({ scrollTop }) => scrollTop)).toBe(0);

  await page.getByRole('button', { name: 'Filter', exact: true }).click();
  await page.getByLabel('Task Filter Name').fill('Repairs');
  // With no saved filter selected, the name counts as a new one, and a name that is already taken
  // must be refused.
  await choose(page, 'Task Filter', 'None');
  await page.getByRole('button', { name: 'Add Filter and Search Tasks' }).click();
  await expect(page.getByText('Please enter a unique name')).toBeVisible();
  await choose(page, 'Task Filter', 'Repairs');
  await page.getByRole('button', { name: 'Load Filter' }).click();
  // Loading a filter and searching with it are two steps, and the board is checked after the
  // second.
  await page.getByRole('button', { name: 'Search Tasks', exact: true }).click();
  await expect(page.locator('task-list section')).toHaveCount(1);

  const ticked = ['Kitchen tap has no hot water', 'Door lock reports a low battery'];
  for (const hasText of ticked) await page.getByRole('article').filter({ hasText }).getByRole('checkbox').check();
  await page.getByRole('button', { name: 'Bulk Update' }).click();
  await choose(page, 'Status', 'Complete');
  await page.getByRole('checkbox', { name: 'Archive', exact: true }).check();
  // The archive box was ticked while the status was Complete. Switching to Hold must cancel that,
  // which is why the store is expected to have `archived: 0` below.
  await choose(page, 'Status', 'Hold');
  await expect(page.getByRole('button', { name: 'Update Tasks Status' })).toBeEnabled();
  // An update contains the input of all panels, whichever panel is open.
  await page.getByRole('button', { name: 'Standard Fields', exact: true }).click();
  await choose(page, 'Responsible Members', /Milo/);
  await page.getByRole('button', { name: 'Archive', exact: true }).click();
  // The button names the parts that will be changed, and the archive isn't among them although its
  // panel was opened last.
  await page.getByRole('button', { name: 'Update Standard Fields and Status' }).click();
  await expect(page.getByText('Tasks Updated')).toBeVisible();
  await expect(page.getByRole('article').filter({ hasText: ticked[0] })).toContainText('Hold');
  const [milo] = users(server.local.store).by('username', 'milo@demo.test');
  for (const text of ticked) {
    const [task] = tasks(server.local.store).by('issueDesc', text);
    // `toMatchObject` ignores other fields of the task, but an array must have the same length, so
    // exactly one person may be assigned.
    expect(task).toMatchObject({ archived: 0, people: [{ userId: milo!.id, responsible: 1 }] });
  }
});

test('a selected task that leaves the board is deselected', async ({ page, signedInAs }) => {
  await signedInAs('manager@demo.test', { at: '/main/task' });
  // A locator is evaluated anew at each use, so the same one can find the card before the search
  // and prove its absence afterwards.
  const card = (hasText: string) => page.getByRole('article').filter({ hasText });
  const [leaving, staying] = [card('Kitchen tap has no hot water'), card('Door lock reports a low battery')];
  for (const locator of [leaving, staying]) await locator.getByRole('checkbox').check();
  await expect(page.getByText('2 selected')).toBeVisible();
  await leaving.getByRole('button', { name: 'Archive' }).click();
  // Archiving takes away the button while the card may still be on the board. It is the search
  // below that removes the card, and with it the selection.
  await expect(leaving.getByRole('button', { name: 'Archive' })).toHaveCount(0);
  await page.getByRole('button', { name: 'Filter', exact: true }).click();
  await page.getByRole('button', { name: 'Search Tasks', exact: true }).click();
  await expect(leaving).toHaveCount(0);
  await expect(page.getByText('1 selected')).toBeVisible();
});

test('a task card can be dragged twice, and goes back if the server refuses the change', async ({
  page,
  server,
  signedInAs,
}) => {
  const hasText = 'Door lock reports a low battery';
  const all = tasks(server.local.store);
  const { id, people } = all.by('issueDesc', hasText)[0]!;
  // A fixed date makes the cells countable: with the calendar starting on 6 May 2030, the card
  // begins in the first column.
  all.update(id, { due: '2030-05-06T09:00:00-04:00' });
  await page.setViewportSize({ width: 1600, height: 2000 });
  await signedInAs('manager@demo.test', { at: '/main/task' });
  await page.getByRole('button', { name: 'Calendar View' }).click();
  // Waits until the calendar has put a start date of its own into the address, before the test
  // enters another one.
  await page.waitForURL(/startDate=/);
  await page.getByLabel('Start Date').fill('5/6/2030');
  await page.getByLabel('Start Date').blur();
  await page.waitForURL(/startDate=2030-05-06/);

  const card = page.locator('[role=cell] task-calendar-item').filter({ hasText });
  // Finds the row by the start of the user's e-mail address. Days count from zero: with the start
  // on the 6th, `cell('milo', 2)` is the 8th and `cell('manager', 3)` the 9th.
  const cell = (user: string, day: number) =>
    page
      .getByRole('row')
      .filter({ hasText: `${user}@` })
      .getByRole('cell')
      .nth(day);
  // `setZone` keeps the offset written in the date, so the hour doesn't depend on the time zone of
  // the machine. A drag must change the day and leave 09:00 as it is.
  const dueDay = () => DateTime.fromISO(all.get(id)!.due!, { setZone: true }).toFormat('d HH:mm');
  await drag(page, card, cell('milo', 2));
  await expect.poll(dueDay).toBe('8 09:00');
  await drag(page, card, cell('manager', 3));
  await expect.poll(dueDay).toBe('9 09:00');
  expect(all.get(id)!.people).not.toEqual(people);
  // The calendar must have finished loading before the next drag, or it could be redrawn under the
  // card.
  await expect(page.locator('app-list-state')).toHaveAttribute('aria-busy', 'false');

  // While the card is held at the edge, the calendar scrolls below it.
  await page.setViewportSize({ width: 1000, height: 2000 });
  const view = page.getByRole('table');
  const { x, width, y } = (await view.boundingBox())!;
  await card.locator('.issue').hover();
  await page.mouse.down();
  // Stops 8 pixels inside the right edge of the table; with x 0 and width 1000 that is 992.
  await page.mouse.move(x + width - 8, y + (await card.boundingBox())!.y, { steps: 5 });
  // Computes how far the table can still scroll: 1500 wide, 980 visible and 520 scrolled leaves 0.
  // The limit of 2 allows for fractions of a pixel.
  await expect
    .poll(() => view.evaluate((grid) => grid.scrollWidth - grid.clientWidth - grid.scrollLeft))
    .toBeLessThan(2);
  // A colleague's change redraws the calendar during the drag.
  const { local } = server;
  const [colleague] = users(local.store).by('username', 'hana@demo.test');
  // Takes over the due date of the dragged card, so that the colleague's task falls into the days
  // shown.
  const taken = { due: all.get(id)!.due, people: [{ userId: colleague!.id, responsible: 1 as const }] };
  changeTask(
    local,
    { store: local.store, user: colleague! },
    all.by('issueDesc', 'Kitchen tap has no hot water')[0]!,
    taken,
  );
  // Proves that the change has reached the page while the mouse button is still down.
  await expect(page.getByRole('row').filter({ hasText: 'hana@' })).toContainText('1 Task due in timeframe');
  const marked = page.locator('.target');
  // Notes the marked cell by its data attributes before the drop, since the mark belongs to the
  // drag. After the release, the card must be in that same cell.
  const place = await marked.evaluate(
    ({ dataset }) => `[data-user="${dataset['user']}"][data-column="${dataset['column']}"]`,
  );
  await page.mouse.up();
  await expect(page.locator(place)).toContainText(hasText);
  await page.setViewportSize({ width: 1600, height: 2000 });
  // Brings the card back to a known cell, because the drop at the edge depended on how far the
  // table had scrolled.
  await drag(page, card, cell('manager', 3));
  await expect.poll(dueDay).toBe('9 09:00');
  await expect(page.locator('app-list-state')).toHaveAttribute('aria-busy', 'false');

  // Written straight to the store, so that it is the server that refuses the next move. The card
  // must then be back under the 9th, where the drag began.
  all.update(id, { maintenancestatusId: 3 });
  await drag(page, card, cell('manager', 4));
  await expect(page.getByText('This task is closed already')).toBeVisible();
  await expect(cell('manager', 3)).toContainText(hasText);
});

test('the calendar follows its filter at once', async ({ page, signedInAs }) => {
  await signedInAs('manager@demo.test', { at: '/main/task' });
  await page.getByRole('button', { name: 'Calendar View' }).click();
  const cards = page.locator('task-calendar-item');
  // Cards must be there first, otherwise the count of zero below would prove nothing about the
  // filter.
  await expect(cards.first()).toBeVisible();
  await page.getByRole('button', { name: 'Filter', exact: true }).click();
  await page.getByLabel('Name Search').fill('no such task');
  await page.getByRole('button', { name: 'Search Tasks', exact: true }).click();
  await expect(cards).toHaveCount(0);
  await page.getByRole('button', { name: 'Clear filter' }).click();
  await expect(cards.first()).toBeVisible();
});

test('the contact filter shows an error if its choices failed to load', async ({ page, signedInAs }) => {
  // The pattern covers two requests, one for the contact types and one with `contacts=true`. Both
  // fail, hence two buttons to try again.
  await page.route(/getContactTypes|contacts=true/, (route) => route.abort());
  await signedInAs('contacts@demo.test', { at: '/main/records/contacts' });
  await page.getByRole('button', { name: 'Filter', exact: true }).click();
  await expect(page.getByRole('dialog').getByRole('button', { name: 'Try again' })).toHaveCount(2);
});

test('contacts are found by their tasks', async ({ page, signedInAs }) => {
  await signedInAs('manager@demo.test', { at: '/main/records/contacts' });
  await page.getByRole('button', { name: 'Filter', exact: true }).click();
  await page.getByRole('tab', { name: 'Search for Task' }).click();
  await page.getByLabel('Name Search').fill('kitchen tap');
  await page.getByRole('button', { name: 'SUBMIT' }).click();
  await expect(page.locator('app-contact-record')).toHaveCount(1);
  await expect(page.getByText('Filtered by Tasks (Name Search)')).toBeVisible();

  // The name of the button now tells that a filter is on, and reopening the dialog must show the
  // text that was searched for.
  await page.getByRole('button', { name: 'Filter, active' }).click();
  await expect(page.getByLabel('Name Search')).toHaveValue('kitchen tap');
  await page.getByRole('button', { name: 'RESET', exact: true }).click();
  await page.getByRole('button', { name: 'SUBMIT' }).click();
  // A second contact proves that the reset has lifted the filter, which had left just one.
  await expect(page.locator('app-contact-record').nth(1)).toBeVisible();
});

test('a checklist is offered only for tasks of its departments, but stays where it is already selected', async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  const { id } = departments(store).by('departmentName', 'Housekeeping')[0]!;
  // Ties one checklist to Housekeeping, so that a task for Maintenance shouldn't be offered it.
  surveys(store).update(surveys(store).by('surveyName', 'Room Inspection')[0]!.id, { departments: [id] });
  await signedInAs('manager@demo.test', { at: '/main/task/new' });
  const offered = async () => {
    await page.getByRole('combobox', { name: 'Checklist' }).press('Enter');
    const names = await page.getByRole('option').allTextContents();
    await page.keyboard.press('Escape');
    // The list must be closed before the next choice, or its options could be mixed up with those
    // of another field.
    await expect(page.getByRole('option')).toHaveCount(0);
    return names.map((name) => name.trim());
  };
  await choose(page, 'Department', 'Maintenance');
  expect(await offered()).toEqual(['--', 'Departure Clean']);
  await choose(page, 'Department', 'Housekeeping');
  await choose(page, 'Checklist', 'Room Inspection');
  await choose(page, 'Department', 'Maintenance');
  // Room Inspection doesn't belong to Maintenance, but it was selected before the department
  // changed and so stays among the choices. In the first check, with nothing selected, it was
  // missing.
  expect(await offered()).toEqual(['--', 'Room Inspection', 'Departure Clean']);
});
