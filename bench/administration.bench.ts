/*
 * Fills the store with 2,000 users and 100,000 visits, then measures in the browser how long the
 * list of users takes to open and to filter, and the same for the sessions of the visits. Both
 * kinds of rows are copies of one sample row, inserted in a single transaction before the pages
 * that show them are opened.
 */
import { visits } from '../server/areas/visits/visits.service.ts';
import { users } from '../server/platform/accounts.ts';
import { asUser, clickTime, report } from './bench.ts';

await asUser('admin@demo.test', async (page, server) => {
  const { store } = server.local;
  store.transaction(() => {
    const [colleague] = users(store).by('username', 'hana@demo.test');
    const [visit] = visits(store).by('customerId', 1);
    for (let index = 0; index < 2000; index++) {
      const user = users(store).insert({ ...colleague!, id: undefined, username: `user${index}@demo.test` });
      for (let step = 0; step < 50; step++) {
        // Gives each user two sessions of 25 visits and no session to two users: user 0 has -100
        // and -101, user 1 has -102 and -103.
        const sessionId = -100 - 2 * index - (step % 2);
        visits(store).insert({
          ...visit!,
          id: undefined,
          userId: user.id,
          sessionId,
          signedInAt: visit!.signedInAt + index,
        });
      }
    }
  });
  const open = (path: string, content: string) =>
    clickTime(page, `nav a[href="/main/administration/${path}"]`, content);
  await page.goto('/main/administration/locations');

  report('2,000 users, from the click to the list', await open('users', 'app-user tbody tr'), 'ms', 500);
  // Runs within the page, so the round trip to the browser isn't counted. A value set by a script
  // fires no event, so the input event is sent by hand. The timer inside the frame callback runs
  // after that frame was drawn.
  const filtered = await page.evaluate(async () => {
    const box = document.querySelector<HTMLInputElement>('app-search-field input')!;
    const started = performance.now();
    box.value = 'user19';
    box.dispatchEvent(new Event('input'));
    await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
    return performance.now() - started;
  });
  report('2,000 users, from a key to the filtered list', filtered, 'ms', 100);

  report(
    '100,000 visits, from the click to the sessions',
    await open('user-tracking', '.panels mat-panel-title'),
    'ms',
    500,
  );
  await page.getByRole('combobox', { name: 'User' }).fill('user1234@');
  await page.getByRole('option', { name: 'user1234@' }).click();
  // Matches only if there are exactly two panels, so the unfiltered list can't end the
  // measurement. User 1234 has the sessions -2568 and -2569.
  const twoPanels = '.panels > :nth-child(2):last-child';
  report('100,000 visits, filtered by a user', await clickTime(page, 'form > button', twoPanels), 'ms', 150);
});
