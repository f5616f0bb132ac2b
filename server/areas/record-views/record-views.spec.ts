/*
 * Tests the record view endpoints through a test server that all tests here share. Each test calls
 * them as one or more demo users and checks the data or the status. Only the first test changes
 * stored views; the second sends changes that must be refused, and the third just reads.
 */
import { afterAll, expect, test } from 'vitest';

import {
  type RecordView,
  type RecordViewLabels,
  viewStatuses,
} from '../../../src/app/record-views/record-view.model.ts';
import { startTestServer } from '../../test-client.ts';

const running = await startTestServer();
afterAll(running.close);

const names = (views: RecordView[]) => views.map(({ recordViewName }) => recordViewName);
/**
 * A valid form apart from name and users, so a refusal comes from the caller, the users or the
 * view id.
 */
const draft = (name: string, userIds: number[]) => ({
  recordViewName: name,
  statusFlag: [2, 3],
  defaultstatusFlag: [3],
  initialstatusFlag: 2,
  tagGroupId: [],
  tagId: [7],
  userIds,
  onlycompanyrecords: false,
  status: true,
});

test('a saved view is available to its users, in the stored order', async () => {
  const admin = running.as('admin@demo.test');
  const frontDesk = running.as('frontdesk@demo.test');
  const saved = await admin.call<RecordView>(
    '/configuration/saveRecordView/',
    draft('Long stays', [frontDesk.user.id]),
  );
  // The statuses survive the way through storage: 2 is sent as available and initial, 3 as
  // available and default.
  expect(viewStatuses(saved.data)).toEqual({ available: [2, 3], byDefault: [3], all: [3, 2], initial: 2 });
  // An empty list is sent as null, not as empty text.
  expect(saved.data).toMatchObject({ lnktaggroupids: null, lnktagids: '7', active: 1 });

  const all = (await admin.call<RecordView[]>('/configuration/getRecordView/')).data;
  // The new view was stored last, so reversing the list puts it first. The copy keeps `all`
  // unchanged, since `reverse` works in place.
  const order = await admin.call('/configuration/updateRecordViewOrder/', { records: [...all].reverse() });
  expect(order.data).toMatchObject({ status: 200 });
  expect(names((await frontDesk.call<RecordView[]>('/configuration/getRecordViewByUserId/')).data)[0]).toBe(
    'Long stays',
  );
  // The administrator created the view but isn't among its users.
  expect(names((await admin.call<RecordView[]>('/configuration/getRecordViewByUserId/')).data)).not.toContain(
    'Long stays',
  );
});

test('only administrators of the same customer can change views', async () => {
  const { call, user } = running.as('admin@other.test');
  const foreign = (await running.as('admin@demo.test').call<RecordView[]>('/configuration/getRecordView/')).data[0]!;
  const update = { ...draft('Taken', [user.id]), customerrecordviewId: foreign.customerrecordviewId };
  // The caller is an administrator, but of another customer, so the view isn't found.
  expect((await call('/configuration/updateRecordView/', update)).status).toBe(404);
  // Here the view would be the caller's own, but its user belongs to another customer.
  const strangers = draft('Spies', [running.as('admin@demo.test').user.id]);
  expect((await call('/configuration/saveRecordView/', strangers)).status).toBe(400);
  // The right customer alone isn't enough: a manager isn't an administrator.
  expect((await running.as('manager@demo.test').call('/configuration/saveRecordView/', draft('Mine', []))).status).toBe(
    403,
  );
});

test('the labels that a view can leave out contain their modules as text', async () => {
  const { data } = await running.as('admin@demo.test').call<RecordViewLabels>('/tag/getAllTagsandTagGroups/');
  // The modules keep their stored order and aren't sorted.
  expect(data.tags.find(({ tagName }) => tagName === 'Floor')).toMatchObject({ moduleId: '3,1' });
  expect(data.tagGroups.map(({ tagGroupName }) => tagGroupName)).toContain('Stay');
});
