import { afterAll, expect, test } from 'vitest';

import { startTestServer } from './test-client.ts';

// What the console can ask for although none of its pages does.

const running = await startTestServer();
afterAll(running.close);
const { call } = running.as('admin@demo.test');

test.each<[address: string, body: object | undefined, entry: object]>([
  ['/invoices/getPayees', {}, { payeeId: expect.any(Number), lastName: 'Abernathy' }],
  ['/invoices/searchGuests', { text: 'ABERNATHY' }, { label: expect.stringContaining('Abernathy') }],
  ['/management/getGuestStatuses', undefined, { statusflag: 1 }],
  ['/tagging/getAdditionalInfo?customerId=1', undefined, { tagvalueId: expect.any(Number), valuebool: 1 }],
])('%s %j', async (address, body, entry) => {
  expect((await call(address, body)).data).toContainEqual(expect.objectContaining(entry));
});
