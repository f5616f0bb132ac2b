/*
 * Measures two reports in the browser, a table of 20,000 arrivals and a pivot report over 100,000
 * added stays. All records go into the store before the page opens. The steps build on each other:
 * the table is opened, sorted and scrolled, then the pivot report is opened and gets two more
 * fields before it is scrolled.
 */
import type { Page } from '@playwright/test';

import { contacts, stays } from '../server/areas/records/records.service.ts';
import { placements } from '../server/areas/reports/stored.ts';
import { asUser, clickTime, lateFrames, report } from './bench.ts';

const [tableRows, pivotRows] = [20_000, 100_000];
const card = (name: string) => `app-report-frame[aria-label="${name}"]`;

async function addField(page: Page, name: string, content: string): Promise<number> {
  // Opens the menu outside the measurement. Only the click on the menu item counts, up to the
  // moment the content appears.
  await page.getByRole('button', { name: `Add ${name}`, exact: true }).click();
  return clickTime(page, '[role="menuitem"]', content);
}

await asUser('admin@demo.test', async (page, server) => {
  const { store } = server.local;
  // Takes only stays with a room and one of these three flags as patterns. At least one has to
  // exist, or the next steps fail.
  const patterns = stays(store)
    .by('customerId', 1)
    .filter(({ roomId, statusFlag }) => roomId && [2, 3, 4].includes(statusFlag));
  store.transaction(() => {
    const { id: _id, ...person } = contacts(store).get(patterns[0]!.contactId)!;
    // 7919 is a prime that does not divide 20,000, so the remainders are all different but out of
    // order: 0, 7919, 15838, 3757. The names are therefore unique, and sorting has real work to
    // do.
    const people = Array.from({ length: tableRows }, (_, index) =>
      contacts(store).insert({ ...person, lastName: ((index * 7919) % tableRows).toString(36) }),
    );
    for (let index = 0; index < pivotRows; index++) {
      const { id: _stayId, ...pattern } = patterns[index % patterns.length]!;
      // Only the first 20,000 stays get these days. For the others the value is false, which adds
      // nothing when spread, so they keep the days of their pattern.
      const days = index < tableRows && { arrival: '2040-01-01', departure: '2040-01-05' };
      // Each person gets five stays: the indexes 0, 20,000, 40,000, 60,000 and 80,000 all lead to
      // the first one.
      stays(store).insert({ ...pattern, ...days, contactId: people[index % tableRows]!.id });
    }
    // Sets the placements of report 1 to the single day on which those 20,000 stays arrive.
    for (const { id } of placements(store).by('reportId', 1))
      placements(store).update(id, { chosen: { start: '2040-01-01', days: 1 } });
  });
  await page.goto('/main/reports');

  const arrivals = card('Arrivals');
  report(
    `from the click to a table of ${tableRows} rows`,
    await clickTime(page, `${arrivals} h2 button`, `${arrivals} tbody tr`),
    'ms',
  );
  report(
    'sorting it by name',
    await clickTime(page, `${arrivals} th:nth-child(2) button`, `${arrivals} [aria-sort]`),
    'ms',
    150,
  );
  report('frames over 16 ms, scrolling it', await lateFrames(page.locator('app-report-table'), 60), '%');
  await page.locator(`${arrivals} h2 button`).click();

  const pivot = card('Nights by Building');
  const opening = await clickTime(page, `${pivot} h2 button`, `${pivot} tbody tr`);
  const waiting = await page.evaluate(() => {
    // Takes the latest of these requests, and has to run after the click above, which causes it.
    const request = performance.getEntriesByType('resource').findLast(({ name }) => name.endsWith('/pivotData'));
    return (request as PerformanceResourceTiming).responseStart - request!.startTime;
  });
  report(`the server's answer with ${pivotRows} records for a pivot report`, waiting, 'ms');
  // The opening includes the wait for the server. If it took 900 ms and the server 400, this
  // reports 500.
  report('from the click to that report, beside that', opening - waiting, 'ms', 600);
  await page.getByRole('button', { name: 'Fields' }).click();
  report('regrouping it by a third field', await addField(page, 'Room', 'th[title$="/ Room"]'), 'ms', 150);
  report(`and by a fourth, of ${tableRows} members`, await addField(page, 'Guest', 'th[title$="/ Guest"]'), 'ms');
  report('frames over 16 ms, scrolling that', await lateFrames(page.locator('app-pivot-grid'), 60), '%');
});
