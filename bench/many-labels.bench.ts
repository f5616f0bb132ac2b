/*
 * Measures the labels page with 500 added labels, and the page of one label with 5,000 added
 * values. The rows are in the store before the pages load. The clock runs inside the page, so the
 * way between the test and the browser does not count.
 */
import type { Page } from '@playwright/test';

import { labels, listValues } from '../server/areas/labels/labels.service.ts';
import { asUser, median, report } from './bench.ts';

/** The time in milliseconds from a search text, or a key on an element, until the next frame is painted. */
const timeOf = (page: Page, target: string, input: { text: string } | { key: string }) =>
  page
    .locator(target)
    .first()
    .evaluate(async (element: HTMLInputElement, input) => {
      // Gives earlier work of the page time to end, so that it does not count in this measurement.
      await new Promise((resolve) => setTimeout(resolve, 300));
      const started = performance.now();
      if ('text' in input) element.value = input.text;
      // Setting the value in code fires no event, so the page learns of the text only through this
      // one.
      element.dispatchEvent('text' in input ? new Event('input') : new KeyboardEvent('keydown', input));
      // The frame callback runs before the paint, and the timeout set in it runs after.
      await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
      return performance.now() - started;
    }, input);

async function searchTime(page: Page): Promise<number> {
  const times = [];
  // The empty texts bring back the whole list, so the median covers both narrowing and widening.
  for (const text of ['1', '12', '', '4', '', '3']) times.push(await timeOf(page, 'app-search-field input', { text }));
  return median(times);
}

await asUser('admin@demo.test', async (page, { local: { store } }) => {
  // The id is kept apart, because the copies need their own, while the values and the address
  // below need this one.
  const { id, ...pet } = labels(store).by('tagName', 'Pet')[0]!;
  store.transaction(() => {
    // Spreads the labels over the groups 1 to 5: n = 7 goes to group 3.
    for (let n = 0; n < 500; n++) labels(store).insert({ ...pet, tagName: `Label ${n}`, tagGroupId: 1 + (n % 5) });
    for (let n = 0; n < 5000; n++)
      listValues(store).insert({ customerId: 1, tagId: id, valuename: `Pet ${n}`, active: 1 });
  });

  await page.goto('/main/administration/labels');
  const moves = [];
  for (let round = 0; round < 5; round++) moves.push(await timeOf(page, '.order-handle', { key: 'ArrowDown' }));
  report('moving one of 500 labels', median(moves), 'ms', 100);
  report('searching 500 labels', await searchTime(page), 'ms', 100);

  await page.goto(`/main/administration/labels/custom/${id}`);
  report('searching 5,000 values of a label', await searchTime(page), 'ms', 100);
});
