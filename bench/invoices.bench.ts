/*
 * Times invoice requests on a test server, then the work with one large invoice in the browser.
 * The first part fills the server's store with 10,000 invoices and 50,000 charges and closes that
 * server after its requests. The second part works on the store that asUser passes, and adds the
 * charges before the page loads them.
 */
import { invoiceItems, invoices, settle, shares } from '../server/areas/invoices/invoices.service.ts';
import type { Store } from '../server/platform/store.ts';
import { startTestServer } from '../server/test-client.ts';
import { asUser, clickTime, median, report, timeOf } from './bench.ts';

/** Adds copies of the sample items. Each has one share, which is on this invoice or unbilled. */
function addCharges(store: Store, count: number, invoiceId: number | null, from = 0): void {
  for (let index = 0; index < count; index++) {
    // Cycles through the shares with ids 1 to 100, which all have to exist. With from = 98 and
    // index = 3 the id is 1 + 101 % 100 = 2.
    const share = shares(store).get(1 + ((from + index) % 100))!;
    // The undefined id replaces the copied one, so that the insert makes a new item. The new share
    // then points to that item and not to the sample.
    const item = invoiceItems(store).insert({ ...invoiceItems(store).get(share.invoiceitemId)!, id: undefined });
    shares(store).insert({ ...share, id: undefined, invoiceitemId: item.id, invoiceId });
  }
}

const { server, as, close } = await startTestServer();
const { store } = server;
store.transaction(() => {
  const samples = invoices(store).by('customerId', 1);
  // Counts on from the samples, so that customer 1 ends with 10,000 invoices including them.
  for (let index = samples.length; index < 10_000; index++) {
    const { id } = invoices(store).insert({ ...samples[index % samples.length]!, id: undefined });
    addCharges(store, 4, id, index);
  }
  // The size is read after the invoices have got their four charges each, so this fills up to
  // 50,000 shares in total.
  addCharges(store, 50_000 - shares(store).size, null);
});

const { call } = as('admin@demo.test');
const days = { startDate: '2020-01-01', endDate: '2099-01-01' };
const requests: [name: string, operation: string, request: object][] = [
  ['10,000 invoices, page 100', 'getCustomerInvoices', { page: 100 }],
  [
    '10,000 invoices by status, days, amount and company',
    'getCustomerInvoices',
    { ...days, page: 1, invoicestatusId: 3, searchByAmt: 'GreaterThan', invoiceAmount1: '500', companyIds: [1, 2, 3] },
  ],
  ['50,000 charges, the unbilled ones', 'getCustomerInvoiceItems', { onlyUnbilled: true }],
  ['50,000 charges by payment and days, page 20', 'getCustomerInvoiceItems', { ...days, status: 'fully', page: 20 }],
];
for (const [name, operation, request] of requests)
  report(name, await timeOf(() => call(`/invoices/${operation}`, request)), 'ms', 50);
await close();

await asUser('admin@demo.test', async (page, { local: { store } }) => {
  const { id } = invoices(store).by('sentOn', null).at(-1)!;
  // Adds only what is missing: an invoice that has 12 shares gets 288 more.
  addCharges(store, 300 - shares(store).by('invoiceId', id).length, id);
  settle(store, id);
  const link = `a[href="/main/invoices/${id}"]`;
  await page.goto('/main/invoices');
  await page.click(link);
  await page.waitForSelector('mat-stepper');
  const times: number[] = [];
  // The invoice was opened once before the loop, so each round can start by going back to the
  // list. The last round leaves the invoice open for the two clicks measured below.
  for (let round = 0; round < 7; round++) {
    await page.goBack();
    times.push(await clickTime(page, link, 'mat-stepper section'));
  }
  report('opening an invoice with 300 charges', median(times), 'ms', 100);
  report('showing its charges', await clickTime(page, 'mat-step-header', 'app-invoice-lines tfoot'), 'ms', 200);
  report('saving it', await clickTime(page, '.buttons button:last-child', 'simple-snack-bar'), 'ms', 200);
});
