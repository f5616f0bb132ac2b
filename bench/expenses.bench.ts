import { expenseLines, expenses } from '../server/areas/expenses/expenses.service.ts';
import type { Store } from '../server/platform/store.ts';
import { startTestServer } from '../server/test-client.ts';
import { asUser, clickTime, median, report, timeOf } from './bench.ts';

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

await asUser('admin@demo.test', async (page, { local: { store } }) => {
  const [link, row] = ['nav a[href="/main/invoices/expenses/list"]', 'app-expenses-list tbody tr'];
  // Until the answer is there, the list stands as it was.
  const newest = 'app-expenses-list app-list-state[aria-busy=false] tbody tr';
  await clickTime(page, link, row);
  fill(store);
  const times: number[] = [];
  for (let round = 0; round < 7; round++) {
    await page.goBack();
    times.push(await clickTime(page, link, newest));
  }
  report('from the click to all 10,000 expenses', median(times), 'ms', 500);
  report('turning their page', await clickTime(page, '[aria-label="Next page"]', row), 'ms', 100);
});
