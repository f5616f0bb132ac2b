/*
 * Checks who may add, read and change companies, and which values are refused. The tests share one
 * server and its data, so each either works on a company of its own, or proves that refused
 * changes left the company as it was. Only the last one keeps a change to an existing company.
 */
import { afterAll, expect, test } from 'vitest';

import type { CompanyRecord } from '../../../src/app/companies/company.model.ts';
import type { TransactionHistoryEntry } from '../../../src/app/labels/history/change-history.model.ts';
import { users } from '../../platform/accounts.ts';
import { startTestServer } from '../../test-client.ts';

const running = await startTestServer();
afterAll(running.close);

/**
 * Reads a company as the server returns it, or undefined if there is no data. Sending only the id
 * changes nothing.
 */
const detail = async (companyId: number, username = 'manager@demo.test') =>
  (await running.as(username).call<CompanyRecord[]>('/company/getUpdatedCompany/', { companyId })).data?.[0];

test('every user with forms can add a company, but changing it needs the right to manage', async () => {
  const frontDesk = running.as('frontdesk@demo.test');
  const { data } = await frontDesk.call<{ insertId: number }>('/company/addCompany/', {
    companyname: ' Bay Clinic ',
    active: true,
  });
  // The name was sent with spaces around it and `active` as true, so this also covers how values
  // are converted for storage.
  expect(await detail(data.insertId)).toMatchObject({
    companyname: 'Bay Clinic',
    active: 1,
    labels: [],
    relatedContacts: [],
  });
  const list = (await frontDesk.call<CompanyRecord[]>('/company/getCompanyList/', {})).data;
  expect(list.map(({ companyId }) => companyId)).toContain(data.insertId);

  const change = { companyId: data.insertId, companyname: 'Bay Hospital' };
  // The address that reads a company also accepts changes. It has to refuse them just like the one
  // meant for editing.
  expect((await frontDesk.call('/company/getUpdatedCompany/', change)).status).toBe(403);
  expect((await frontDesk.call('/company/editCompanyIntern/', change)).status).toBe(403);
  expect((await running.as('manager@demo.test').call('/company/editCompanyIntern/', change)).status).toBe(200);
  expect((await detail(data.insertId))?.companyname).toBe('Bay Hospital');

  const history = await running
    .as('manager@demo.test')
    .call<TransactionHistoryEntry[]>('/transactionType/getTransactionInfo/', { companyId: data.insertId });
  // The newest entry comes first: the manager's change (2), then the creation by the front desk
  // (1).
  expect(history.data.map(({ actionId, user }) => [actionId, user])).toEqual([
    [2, 'Marcus Oyelaran'],
    [1, 'Fiona Castellanos'],
  ]);
  expect(history.data[0]!.details).toContainEqual(
    expect.objectContaining({ fieldname: 'Company Name', oldvalue: 'Bay Clinic', newvalue: 'Bay Hospital' }),
  );
});

test('other customers have no access to a company', async () => {
  const other = running.as('admin@other.test');
  expect((await other.call('/company/getCompanyList/', {})).data).toEqual([]);
  expect((await other.call('/company/getUpdatedCompany/', { companyId: 1 })).status).toBe(404);
  expect((await other.call('/company/editCompanyIntern/', { companyId: 1, companyname: 'Taken' })).status).toBe(404);
  // The foreign company is only a value in the form here, not the record asked for, so the answer
  // is 400 and not 404.
  expect((await other.call('/company/addCompany/', { companyname: 'Daughter', parentCompanyId: 1 })).status).toBe(400);
});

test('invalid values are refused and change nothing', async () => {
  const before = (await detail(1))!;
  const daughter = (await detail(2))!;
  // The cases rely on this relation. Company 1 can't be its own parent, and company 2 as its
  // parent would close a circle.
  expect(daughter.parentCompanyId).toBe(1);
  // A label that holds a date, so that "soon" is refused for its value and not for an unknown
  // label.
  const contractUntil = before.labels!.find(({ valuedate }) => valuedate)!.tagId;
  const cases: Partial<Record<keyof CompanyRecord, unknown>>[] = [
    { companyname: '  ' },
    { companyname: 'x'.repeat(201) },
    { companytypeId: 99 },
    { countryId: 9999 },
    { parentCompanyId: 1 },
    { parentCompanyId: 2 },
    { labels: [{ tagId: 9999, valuebool: 1 }] },
    { labels: [{ tagId: contractUntil, valuedate: 'soon' }] },
  ];
  for (const wrong of cases) {
    // Each case replaces one field of a record that is otherwise as stored, so the refusal must
    // come from that field.
    const { status, error } = await running
      .as('manager@demo.test')
      .call('/company/editCompanyIntern/', { ...before, ...wrong });
    // The case itself stands on both sides only so that a failed comparison shows which one it
    // was.
    expect([status, typeof error, wrong]).toEqual([400, 'string', wrong]);
  }
  expect(await detail(1)).toEqual(before);
});

test('a user who is limited to a company can change it, but not assign it to another parent company', async () => {
  const nora = running.as('travel@northwind.test');
  // With the right to manage, what remains under test is the limit to company 2.
  users(running.server.store).update(nora.user.id, { companyId: 2, security: { ...nora.user.security, manage: 1 } });
  const [own] = (await nora.call<CompanyRecord[]>('/company/getUpdatedCompany/', { companyId: 2 })).data;
  const change = (more: object) => nora.call('/company/editCompanyIntern/', { ...own, ...more });
  // The record sent back still names company 1 as the parent, which is outside her limit. This
  // must not prevent the save as long as the parent stays the same.
  expect((await change({ city: 'Lyon' })).status).toBe(200);
  expect((await change({ parentCompanyId: 3 })).status).toBe(404);
  expect((await change({ discountAmount: '50', discountRateTypes: [1] })).status).toBe(403);
  // The refused changes have left the parent alone, while the city of the accepted one is kept.
  expect(await detail(2)).toMatchObject({ city: 'Lyon', parentCompanyId: 1 });
});
