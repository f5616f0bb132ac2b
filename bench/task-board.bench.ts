import { departments } from '../server/areas/staff/staff.service.ts';
import { tasks } from '../server/areas/tasks/tasks.service.ts';
import { asUser, clickTime, lateFrames, median, report } from './bench.ts';

const count = 2000;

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
});
