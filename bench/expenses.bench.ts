/*
 * Measures work with 10,000 expenses: first a filtered request to a test server without a browser,
 * then the list in the page. Both parts have their own store, and fill brings each to the same
 * size. In the page, every opening of the list is paired with a bare fetch of the same request, so
 * that the share of the page can be told from that of the answer.
 */
import type { Page, Request } from '@playwright/test';

import { expenseLines, expenses } from '../server/areas/expenses/expenses.service.ts';
import type { Store } from '../server/platform/store.ts';
import { startTestServer } from '../server/test-client.ts';
import { asUser, clickTime, median, report, timeOf } from './bench.ts';

/**
 * Adds copies until customer 1 has 10,000 expenses. With 40 samples, index 40 copies the first one
 * and index 41 the second. The lines of each sample are copied too and point to the new expense,
 * not to the sample.
 */
function fill(store: Store): void {
  const samples = [...expenses(store).by('customerId', 1)];
  store.transaction(() => {
    for (let index = samples.length; index < 10_000; index++) {
      const model = samples[index % samples.length]!;
      const { id: journalId } = expenses(store).insert({ ...model, id: undefined });
      for (const line of expenseLines(store).by('journalId', model.id))
        expenseLines(store).insert({ ...line, id: undefined, journalId });
    }
  });
}

const { server, as, close } = await startTestServer();
fill(server.store);
const filter = { entrystatusId: 1, ratetypeId: 4, dueDate: { dateType: 'after', date: '2020-01-01' } };
const { call } = as('admin@demo.test');
report(
  '10,000 expenses by status, type and day',
  await timeOf(() => call('/accountPayable/getExpenses', { all: true, filter })),
  'ms',
  50,
);
await close();

/** The time and the length of the answer if a script sends the same request and ignores the result. */
const bareAnswer = (page: Page, request: Request) =>
  page.evaluate(
    async ({ url, headers, body }) => {
      const started = performance.now();
      const answer = await fetch(url, { method: 'POST', headers, body });
      const text = await answer.text();
      // The page has to parse the answer as well, so parsing belongs to the bare time and isn't
      // charged to the page.
      JSON.parse(text);
      return { time: performance.now() - started, length: text.length };
    },
    { url: request.url(), headers: request.headers(), body: request.postData() },
  );

await asUser('admin@demo.test', async (page, { local: { store } }) => {
  const [link, row] = ['nav a[href="/main/invoices/expenses/list"]', 'app-expenses-list tbody tr'];
  // Until the answer arrives, the list shows the old rows.
  const newest = 'app-expenses-list app-list-state[aria-busy=false] tbody tr';
  // Starts to wait before the click, because a request sent earlier than the wait would be missed.
  // This first opening comes before the store is filled and only provides the request to repeat.
  const asked = page.waitForRequest('**/getExpenses');
  await clickTime(page, link, row);
  fill(store);
  const request = await asked;
  const answers: Awaited<ReturnType<typeof bareAnswer>>[] = [];
  const times: number[] = [];
  for (let round = 0; round < 7; round++) {
    // Leaves the list, so that the next click opens it again.
    await page.goBack();
    answers.push(await bareAnswer(page, request));
    times.push(await clickTime(page, link, newest));
  }
  // Most of the time is the transfer of the answer, which doesn't depend on the page.
  const bare = median(answers.map(({ time }) => time));
  report('from the click to all 10,000 expenses', median(times), 'ms', 500);
  // With medians of 300 ms for the click and 220 ms for the bare answer, the page adds 80 ms. The
  // two vary independently, so a negative difference counts as 0.
  report('what the page adds to their answer', Math.max(0, median(times) - bare), 'ms', 150);
  // This is the length of the unpacked text in millions of characters, whatever the compression on
  // the way.
  report('that answer', answers[0]!.length / 1e6, 'MB', 9);
  report('turning their page', await clickTime(page, '[aria-label="Next page"]', row), 'ms', 100);
});
