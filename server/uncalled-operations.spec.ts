/*
 * Sends requests over HTTP to a real server with the sample data and checks the answers. The
 * server is started once, while the module loads, and the tests share its data in memory, so what
 * one test saves is there for the next. Expected ids are read from the store or from an earlier
 * answer instead of being written down here.
 */
import { afterAll, expect, test } from 'vitest';

import type { InvoiceItem } from '../src/app/invoices/invoice-item.model.ts';
import type { QuestionsInfo } from '../src/app/posts/surveys/survey.model.ts';
import { scheduleLinks } from './areas/invoices/schedules/schedules.service.ts';
import { startTestServer } from './test-client.ts';

// Requests that the console's services offer, but that no page uses.

const running = await startTestServer();
afterAll(running.close);
const { call } = running.as('admin@demo.test');

/**
 * Sent by the import below and expected from the look-up in the row after it. The rows run in
 * their order, so the import comes first.
 */
const cityTax = {
  taxratetypeId: 1,
  taxratenightly: 3,
  locations: [{ city: 'Anchorage', state: 'AK', zip: '99501', countryId: null }],
};

// A row without a body is sent as GET. An empty object still makes it a POST.
test.each<[address: string, body: object | undefined, entry: object]>([
  ['/invoices/getPayees', {}, { payeeId: expect.any(Number), lastName: 'Abernathy' }],
  ['/invoices/searchGuests', { text: 'ABERNATHY' }, { label: expect.stringContaining('Abernathy') }],
  ['/invoices/searchGuests', { text: 'Felix <felix.abernathy257@example.com>' }, { label: 'Felix Abernathy' }],
  ['/invoices/importTaxrates', { taxrates: [cityTax] }, { taxrateId: expect.any(Number) }],
  ['/invoices/getTaxrates', { city: 'Anchorage', state: 'AK', zip: '99501' }, cityTax],
  ['/management/getGuestStatuses', undefined, { statusflag: 1 }],
  ['/tagging/getAdditionalInfo?customerId=1', undefined, { tagvalueId: expect.any(Number), valuebool: 1 }],
])('%s %j', async (address, body, entry) => {
  // One matching entry in the list is enough, and it may have further fields.
  expect((await call(address, body)).data).toContainEqual(expect.objectContaining(entry));
});

test('a record has the schedules that are linked to it', async () => {
  const [link] = scheduleLinks(running.server.store).by('customerId', 1);
  const schedules = (record: object) => call('/invoices/getInvoiceItemSchedules', record);
  expect((await schedules({ customerguestinstanceId: link!.stayId, guestMasterId: null })).data).toEqual([
    expect.objectContaining({ invoiceitemscheduleId: link!.invoiceitemscheduleId }),
  ]);
  expect((await schedules({ customerguestinstanceId: null, guestMasterId: 1 })).data).toEqual([]);
});

test('the charges of an item are saved together, and have to add up to its price', async () => {
  const [link] = scheduleLinks(running.server.store).by('customerId', 1);
  const charges = async () => {
    const record = { customerguestinstanceId: link!.stayId };
    return (await call<InvoiceItem[]>('/invoices/getGuestInvoiceItems', record)).data[0]!.charges;
  };
  const changed = (await charges()).map((charge) => ({ ...charge, comment: 'By bank transfer' }));
  // `call` doesn't throw when the server refuses a request, so the error has to be checked here.
  expect((await call('/invoices/saveCharges/', changed)).error).toBeUndefined();
  expect((await charges()).map(({ comment }) => comment)).toEqual(changed.map(({ comment }) => comment));
  // Each charge rises by 1, so two charges would be 2 above the price of the item, which stays as
  // it was.
  const dearer = changed.map((charge) => ({ ...charge, price: charge.price + 1 }));
  expect((await call('/invoices/saveCharges/', dearer)).error).toMatch('sum of charges must match');
});

test('questions keep the order that they were given', async () => {
  const ids = async () =>
    (await call<QuestionsInfo>('/management/getQuestionsInfo')).data.questions.map(
      (question) => question.customerquestionId,
    );
  // `toReversed` returns a copy. With two or more questions, this order differs from the stored
  // one, so an ignored request would be noticed.
  const IdList = (await ids()).toReversed();
  await call('/management/sortQuestions/', { IdList });
  expect(await ids()).toEqual(IdList);
});
