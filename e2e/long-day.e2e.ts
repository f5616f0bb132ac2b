import { tasks } from '../server/areas/tasks/tasks.service.ts';
import { expect, test } from './console.ts';

/** Later than any moment at which the test runs, so that the server doesn't know yet what the page's clock says. */
const shortlyBeforeMidnight = () => {
  const tomorrow = new Date(Date.now() + 86_400_000).toISOString().slice(0, 10);
  return new Date(`${tomorrow}T23:57:30-05:00`);
};

test('a reminder that comes marks its task, and after midnight "today" is asked for once more', async ({
  page,
  server,
  signedInAs,
}) => {
  const time = shortlyBeforeMidnight();
  const { store } = server.local;
  const [task] = tasks(store).all();
  for (const { id } of tasks(store).all()) tasks(store).update(id, { due: null, reminder: null, chatStatus: 0 });
  tasks(store).update(task!.id, { issueDesc: 'Wake the guest', reminder: new Date(+time + 60_000).toISOString() });
  await page.clock.install({ time });
  await signedInAs('admin@demo.test', { at: '/main/task' });
  const card = page.locator('task-list-item', { hasText: 'Wake the guest' });
  const mark = card.getByRole('img', { name: 'Needs attention' });
  await expect(card).toBeVisible();
  await expect(mark).toBeHidden();
  await page.clock.runFor(61_000);
  await expect(mark).toBeVisible();
  await expect(page.getByRole('link', { name: 'Task', exact: true }).locator('..')).toContainText('1');

  tasks(store).update(task!.id, { issueDesc: 'Prepare the breakfast' });
  await page.clock.runFor(120_000);
  await expect(page.locator('task-list-item', { hasText: 'Prepare the breakfast' })).toBeVisible();
});
