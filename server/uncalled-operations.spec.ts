import { afterAll, expect, test } from 'vitest';

import { scheduleLinks } from './areas/invoices/schedules/schedules.service.ts';
import { startTestServer } from './test-client.ts';

// What the console can ask for although none of its pages does.

const running = await startTestServer();
afterAll(running.close);
const { call } = running.as('admin@demo.test');

const cityTax = {
  taxratetypeId: 1,
  taxratenightly: 3,
  locations: [{ city: 'Anchorage', state: 'AK', zip: '99501', countryId: null }],
};

test.each<[address: string, body: object | undefined, entry: object]>([
  ['/invoices/getPayees', {}, { payeeId: expect.any(Number), lastName: 'Abernathy' }],
  ['/invoices/searchGuests', { text: 'ABERNATHY' }, { label: expect.stringContaining('Abernathy') }],
  ['/invoices/importTaxrates', { taxrates: [cityTax] }, { taxrateId: expect.any(Number) }],
  ['/invoices/getTaxrates', { city: 'Anchorage', state: 'AK', zip: '99501' }, cityTax],
  ['/management/getGuestStatuses', undefined, { statusflag: 1 }],
  ['/tagging/getAdditionalInfo?customerId=1', undefined, { tagvalueId: expect.any(Number), valuebool: 1 }],
])('%s %j', async (address, body, entry) => {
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
