/*
 * Takes one application through its life on a test server: invitation, answer in the outbox,
 * result and PDF. The steps share one stored application and build on each other, so their order
 * matters. The helpers give a desk user and a stay that the sample data must contain.
 */
import { afterAll, expect, test } from 'vitest';

import { recordAddresses } from '../../../src/app/records/record-addresses.model.ts';
import { startTestServer } from '../../test-client.ts';
import { stays } from '../records/records.service.ts';
import { tasks } from '../tasks/tasks.service.ts';

const running = await startTestServer();
afterAll(running.close);

const desk = () => running.as('frontdesk@demo.test');
const someStay = () =>
  stays(running.server.store).find(({ customerId, statusFlag }) => customerId === 1 && statusFlag === 2)!;

interface Application {
  backgroundcheckId: number;
  backgroundcheckgroupId: number;
  backgroundcheckstatusId: number;
}

test('a background check is sent, answered and decided', async () => {
  const { call } = desk();
  const { outbox, store } = running.server;
  const customerguestinstanceId = someStay().id;
  const applicant = {
    customerguestinstanceId,
    backgroundcheckgroupId: null,
    firstName: 'Ann',
    lastName: 'Bell',
    email: 'ann@example.com',
    reminder: true,
    dueAfter: 5,
  };
  const { data: first } = await call<Application>(recordAddresses.newBackgroundCheck, applicant);
  const [reminder] = tasks(store).by('stayId', customerguestinstanceId).slice(-1);
  // The difference is in milliseconds, so dividing by 86,400,000 gives days. Rounding absorbs the
  // part of a day left over.
  expect(Math.round((Date.parse(reminder!.due!) - Date.now()) / 86_400_000)).toBe(5);
  // Asks the server anew each time, because reading the list is also what turns a finished check
  // into its result.
  const list = async () => {
    const { data } = await call<Application[]>(recordAddresses.backgroundChecks, { customerguestinstanceId });
    return data.map(({ backgroundcheckstatusId }) => backgroundcheckstatusId);
  };
  expect(await list()).toEqual([1]);
  outbox.answer(outbox.newestFirst()[0]!.id, 'Here you are');
  expect(await list()).toEqual([2]);
  // Moving the last change into the past ends the processing time without a wait, so the next list
  // gives 3 instead of 2.
  store
    .collection<{ id: number; lastModifiedDate: string }>('backgroundChecks')
    .update(first.backgroundcheckId, { lastModifiedDate: '2024-03-05' });
  expect(await list()).toEqual([3]);
  expect((await call(recordAddresses.backgroundGroup, first)).data).toMatchObject({ accepted: true, waiting: false });
  const { pdf } = (await call<{ pdf: string }>(recordAddresses.backgroundResult, first)).data;
  expect(atob(pdf)).toMatch(/^%PDF-[\s\S]*Ann Bell[\s\S]*%%EOF\n$/);
});
