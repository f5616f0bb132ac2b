/*
 * Fills two weeks of the calendar with 1500 tasks for 60 new users, then measures how long the
 * cards take to appear after a click and how smoothly the table scrolls. Users and tasks go into
 * the store in one transaction before the calendar is opened, and the tasks refer to the ids that
 * the inserted users got.
 */
import { DateTime } from 'luxon';

import { blankUser } from '../server/areas/staff/staff.service.ts';
import { storedMoment } from '../server/areas/tasks/planning/dates.ts';
import { tasks } from '../server/areas/tasks/tasks.service.ts';
import { users } from '../server/platform/accounts.ts';
import { asUser, clickTime, lateFrames, median, report } from './bench.ts';

const [people, count] = [60, 1500];

await asUser('admin@demo.test', async (page, server) => {
  const { store } = server.local;
  store.transaction(() => {
    const staff = Array.from({ length: people }, (_, index) => {
      const names = { username: `worker${index}@demo.test`, firstName: 'Aaron', lastName: `Worker ${index}` };
      return users(store).insert({ ...blankUser, ...names, customerId: 1 });
    });
    const patterns = tasks(store).by('customerId', 1);
    for (let index = 0; index < count; index++) {
      const { id: _id, ...pattern } = patterns[index % patterns.length]!;
      // Gives each person one task a day and then starts over: index 0 to 59 falls on today, 60 to
      // 119 on tomorrow, and 840 on today again. With 1500 tasks, the first eleven days get two
      // rounds and the last three get one.
      const due = storedMoment(DateTime.local().plus({ days: Math.floor(index / people) % 14 }));
      tasks(store).insert({ ...pattern, due, people: [{ userId: staff[index % people]!.id, responsible: 1 }] });
    }
  });
  await page.goto('/main/task');
  await page.getByRole('button', { name: 'Calendar View' }).click();
  await page.getByRole('radio', { name: '2 Weeks' }).click();

  // Starts from an empty period, so that the cards that appear come from the server.
  const times: number[] = [];
  for (let round = 0; round < 5; round++) {
    await page.getByRole('button', { name: 'Forward' }).click();
    await page.waitForTimeout(500);
    times.push(await clickTime(page, 'button[title="Today"]', '[data-column="5"] task-calendar-item article'));
  }
  report(`from the click to two weeks of ${people} people with ${count} tasks`, median(times), 'ms', 300);
  report('frames over 16 ms, scrolling that calendar', await lateFrames(page.getByRole('table'), 20), '%');
});
