/*
 * Measures the task board with 2800 open tasks in the store. The tasks are written straight to the
 * server's store and the page is then reloaded, so the browser starts with the full board. The
 * timed clicks and the scrolling come first. The change of 500 tasks, which counts how often the
 * page asks for the board again, has to stay last because it alters the tasks.
 */
import { departments } from '../server/areas/staff/staff.service.ts';
import { tasks } from '../server/areas/tasks/tasks.service.ts';
import { changeTask } from '../server/areas/tasks/work/work.service.ts';
import { users } from '../server/platform/accounts.ts';
import { asUser, clickTime, lateFrames, median, report } from './bench.ts';

const [count, wave] = [2800, 500];

await asUser('admin@demo.test', async (page, server) => {
  const { store } = server.local;
  store.transaction(() => {
    while (departments(store).by('customerId', 1).length < 12) {
      departments(store).insert({ customerId: 1, departmentName: `Team ${departments(store).size}` });
    }
    const teams = departments(store).by('customerId', 1);
    const patterns = tasks(store).filter(
      ({ completed, maintenancestatusId }) => !completed && maintenancestatusId !== 4,
    );
    // Open tasks that exist already count too: with 40 of them, the loop starts at 40 and adds
    // 2760 copies. They also serve as the patterns, so at least one must exist.
    for (let index = patterns.length; index < count; index++) {
      const pattern = patterns[index % patterns.length]!;
      tasks(store).insert({ ...pattern, id: undefined, departmentId: teams[index % teams.length]!.id });
    }
  });
  await page.reload();

  const link = 'nav a[href="/main/task"]';
  const times: number[] = [];
  for (let round = 0; round < 6; round++) {
    await clickTime(page, 'nav a[href="/main/records/contacts"]', 'app-contact-record');
    times.push(await clickTime(page, link, 'task-list-item article'));
  }
  report(`from the click to a board of ${count} tasks, first time`, times[0]!, 'ms', 300);
  report(`from the click to a board of ${count} tasks, again`, median(times.slice(1)), 'ms', 300);

  await page.waitForTimeout(1000);
  const column = page.locator('cdk-virtual-scroll-viewport').first();
  report(`frames over 16 ms, a column of that board`, await lateFrames(column, 40), '%', 5);

  // A colleague assigns all of them to another user at once.
  const [colleague] = users(store).by('username', 'manager@demo.test');
  const people = [{ userId: colleague!.id, responsible: 1 as const }];
  let asked = 0;
  page.on('request', (request) => (asked += Number(request.url().endsWith('/tasks/get'))));
  // The wait starts before the change, or a quick response could pass unnoticed.
  const renewed = page.waitForResponse('**/tasks/get');
  store.transaction(() => {
    const open = tasks(store).filter(({ archived, maintenancestatusId: status }) => !archived && status < 3);
    for (const task of open.slice(0, wave)) changeTask(server.local, { store, user: colleague! }, task, { people });
  });
  await renewed;
  // Leaves time for further requests, since the first response alone doesn't show whether more
  // follow.
  await page.waitForTimeout(3000);
  report(`requests for that board after ${wave} of its tasks have changed`, asked, 'in all', 1);
});
