/*
 * Keeps pages open while the browser's clock passes midnight and checks which of them move on to
 * the new day. The clock is installed before the first page opens, shortly before midnight at
 * UTC-5, and then run forward by hand. Meanwhile, the tests write straight to the server's store,
 * so that a new text or status on the page shows that its data was loaded again.
 */
import { invoices } from '../server/areas/invoices/invoices.service.ts';
import { tasks } from '../server/areas/tasks/tasks.service.ts';
import { expect, test } from './console.ts';

/** A time in the future, so that the page's clock is ahead of the server's. */
const shortlyBeforeMidnight = () => {
  // The date is tomorrow's in UTC. On 10 March this gives 11 March, 23:57:30 at UTC-5, which is 12
  // March, 04:57:30 in UTC.
  const tomorrow = new Date(Date.now() + 86_400_000).toISOString().slice(0, 10);
  return new Date(`${tomorrow}T23:57:30-05:00`);
};

/** The day at the property after this number of days, in the formats of addresses and of fields. */
function dayIn(time: Date, days: number) {
  // `toISOString` writes UTC, so five hours are taken off to get the date at UTC-5. For 04:57:30
  // UTC on 12 March, 0 days give '2030-03-11' and '03/11/2030', and 1 day adds 24 - 5 = 19 hours
  // and gives 12 March.
  const iso = new Date(+time + (days * 24 - 5) * 3_600_000).toISOString().slice(0, 10);
  const [year, month, day] = iso.split('-');
  return { iso, shown: `${month}/${day}/${year}` };
}

test('a due reminder marks its task, and after midnight "today" is loaded again', async ({
  page,
  server,
  signedInAs,
}) => {
  const time = shortlyBeforeMidnight();
  const { store } = server.local;
  const [task] = tasks(store).all();
  // No other task may need attention, or the count of 1 beside the 'Task' link would be wrong.
  for (const { id } of tasks(store).all()) tasks(store).update(id, { due: null, reminder: null, chatStatus: 0 });
  tasks(store).update(task!.id, { issueDesc: 'Wake the guest', reminder: new Date(+time + 60_000).toISOString() });
  await page.clock.install({ time });
  await signedInAs('admin@demo.test', { at: '/main/task' });
  const card = page.locator('task-list-item', { hasText: 'Wake the guest' });
  const mark = card.getByRole('img', { name: 'Needs attention' });
  await expect(card).toBeVisible();
  await expect(mark).toBeHidden();
  // The reminder is due after 60 seconds, so this goes one second past it.
  await page.clock.runFor(61_000);
  await expect(mark).toBeVisible();
  await expect(page.getByRole('link', { name: 'Task', exact: true }).locator('..')).toContainText('1');

  tasks(store).update(task!.id, { issueDesc: 'Prepare the breakfast' });
  // Together with the 61 seconds above, this leads from 23:57:30 to 00:00:31, just into the new
  // day.
  await page.clock.runFor(120_000);
  await expect(page.locator('task-list-item', { hasText: 'Prepare the breakfast' })).toBeVisible();
});

test('after midnight, an untouched form and both dashboards start with the new day', async ({
  page,
  server,
  context,
  signedInAs,
}) => {
  const time = shortlyBeforeMidnight();
  const [before, after, departure] = [dayIn(time, 0), dayIn(time, 1), dayIn(time, 2)];
  const { store } = server.local;
  // Installed on the context rather than on one page, so the tabs opened below follow the same
  // clock.
  await context.clock.install({ time });
  await signedInAs('admin@demo.test', { at: '/main/guest-manager/new' });
  const open = async (address: string) => {
    const other = await context.newPage();
    await other.goto(address);
    return other;
  };
  const [typed, leaving] = [await open('/main/guest-manager/new'), await open('/main/guest-manager/new')];
  // The address names the current day explicitly. Such a form still counts as untouched and has to
  // move on with the day.
  const fromDashboard = await open(`/main/records/guest/new;roomId=2;startDate=${before.iso}`);
  const dashboards = [await open('/main/dashboard/rooms'), await open('/main/dashboard/guests')];
  const invoicing = await open('/main/invoices');
  const [report, rates] = [await open('/main/automation/report'), await open('/main/manage/rates')];
  await rates.getByRole('button', { name: 'Filter', exact: true }).click();
  for (const period of [report, rates]) await expect(period.getByLabel('End date')).toHaveValue(before.shown);
  // By default, a post starts at the time at which it is written.
  const startsAt = (await open('/main/posts/new')).getByLabel('Start Time');
  const opened = await startsAt.inputValue();

  for (const form of [page, fromDashboard]) await expect(form.getByLabel('Arrived On')).toHaveValue(before.shown);
  // The typed date equals the one already there. What must hold the form on the old day is that
  // somebody typed, not that the value differs.
  await typed.getByLabel('Arrived On').selectText();
  await typed.keyboard.type(before.shown);
  // Here only the departure is touched, and the arrival has to stay as well.
  await leaving.getByLabel('Departing On').selectText();
  await leaving.keyboard.type(after.shown);
  for (const dashboard of dashboards) await expect(dashboard).toHaveURL(new RegExp(before.iso));
  const row = invoicing.getByRole('row').filter({ hasText: 'Sent' }).first();
  const sent = Number(await row.locator('td.figure').first().textContent());
  // The due date changes behind the open list. The row is found by its number later, since it no
  // longer says 'Sent' by then.
  invoices(store).update(sent, { duedate: '2020-01-01' });
  // Four minutes lead from 23:57:30 to 00:01:30 in all tabs at once.
  await context.clock.runFor(240_000);

  for (const form of [page, fromDashboard]) {
    await expect(form.getByLabel('Arrived On')).toHaveValue(after.shown);
    await expect(form.getByLabel('Departing On')).toHaveValue(departure.shown);
  }
  for (const form of [typed, leaving]) await expect(form.getByLabel('Arrived On')).toHaveValue(before.shown);
  for (const dashboard of dashboards) await expect(dashboard).toHaveURL(new RegExp(after.iso));
  for (const period of [report, rates]) await expect(period.getByLabel('End date')).toHaveValue(after.shown);
  await expect(startsAt).not.toHaveValue(opened);
  await expect(invoicing.getByRole('row').filter({ hasText: String(sent) })).toContainText('Past Due');
});
