/*
 * Takes rights away from one colleague, makes a call, gives the rights back and makes the same
 * call again, so that a difference can come only from the missing right. The tests share one
 * server, its store and this colleague, whose stored rights `allBut` overwrites. The stay, its
 * contact and two journey entries are picked from the sample data once, when the module loads,
 * because the tables of requests need their ids.
 */
import { afterAll, expect, test } from 'vitest';

import { rights, type Right } from '../src/app/core/session/rights.model.ts';
import { RecordDataType, type RecordDetails } from '../src/app/records/open-record.model.ts';
import { documents } from './areas/documents/documents.service.ts';
import { guestMessages } from './areas/guest-chat/guest-chat.service.ts';
import { journeyEntries, subjectOf } from './areas/journey/journey.service.ts';
import { labels } from './areas/labels/labels.service.ts';
import { contactOf, stays } from './areas/records/records.service.ts';
import { tasks } from './areas/tasks/tasks.service.ts';
import { users } from './platform/accounts.ts';
import { startTestServer } from './test-client.ts';

// Rights that are needed only for a part of a request or of its answer. `every-endpoint.spec.ts` tests the rights of whole
// endpoints.

const { server, as, close } = await startTestServer();
afterAll(close);
const { store } = server;
const colleague = as('manager@demo.test');

/**
 * Replaces the whole set of rights, so calls don't add up: after `allBut('invoices')`,
 * `allBut('manage')` gives the invoices back, and `allBut()` gives back everything.
 */
const allBut = (...missing: Right[]) => {
  const kept = Object.keys(rights).filter((right) => !missing.includes(right as Right));
  users(store).update(colleague.user.id, { security: Object.fromEntries(kept.map((right) => [right, 1])) });
};

/**
 * The first journey entry of this type that is about a stay. The sample data must contain one, or
 * the lines below fail on undefined.
 */
const onStay = (type: 'log' | 'group') =>
  journeyEntries(store).find((entry) => entry.type === type && entry.subject.startsWith('stay '))!;
const note = onStay('log');
const survey = onStay('group');
const stay = stays(store).get(subjectOf(note.subject)[1])!;
const contact = contactOf(store, stay);

const newStay = { SessionStartDate: '2031-03-05', SessionEndDate: '2031-03-08', guestMasterId: contact.id };

// The body can decide which right counts: `updateGuestDetails` asks for `updateRecord` with
// general data, but for `recordJourney` with a journey.
test.each<[missing: Right[], path: string, body: object]>([
  [['updateRecord'], '/guest/updateGuestDetails', { datatype: RecordDataType.general, guestId: stay.id }],
  [['recordJourney'], '/guest/updateGuestDetails', { datatype: RecordDataType.journey, guestId: stay.id }],
  [['updateRecord'], '/guest/addNewGuest', { ...newStay, firstName: 'Other' }],
  [['recordJourney'], '/guestLog/editguestLog', { guestLogId: note.id, subject: 'Keys' }],
  [['recordJourney'], '/dashboard/getDashboardMessageInfo', { id: note.id }],
  [['recordJourney'], '/documents/getCustomerDocuments', { responsegroupId: survey.id }],
  [['invoices'], '/invoices/getInvoiceItemSchedules', { customerguestinstanceId: stay.id }],
  [['invoices'], '/invoices/getCustomerTaxRates', {}],
  [['invoices'], '/accountPayable/reviewExpense', { journalId: 1 }],
  [['invoices'], '/invoices/getRates', { customerguestinstanceId: stay.id }],
])('without %j, %s refuses', async (missing, path, body) => {
  allBut(...missing);
  expect((await colleague.call(path, body)).status).toBe(403);
  allBut();
  // Another refusal or error would do here, as some bodies hold little more than an id. It only
  // has to differ from 403.
  expect((await colleague.call(path, body)).status).not.toBe(403);
});

test.each<[missing: Right[], part: keyof typeof RecordDataType, rowsOf: (sent: RecordDetails) => unknown[]]>([
  [['recordJourney', 'recordChat'], 'journey', ({ guestjourneytab }) => guestjourneytab!],
  [['recordTasks'], 'tasks', ({ tasktab }) => tasktab!.tasks],
  [['recordLabels'], 'labels', ({ labeltab }) => labeltab!.labels as unknown[]],
  [['recordChat'], 'chat', ({ chattab }) => chattab!.chatmessages],
])('without %j, a record has no %s', async (missing, part, rowsOf) => {
  // Without a task, a message and a label on this stay, its lists could be empty even with all
  // rights, and the zero below would prove nothing.
  tasks(store).update(1, { stayId: stay.id });
  guestMessages(store).update(1, { stayId: stay.id });
  const onCards = labels(store).find(({ active, showInGuestRow }) => Boolean(active && showInGuestRow))!;
  stays(store).update(stay.id, { labels: [{ tagId: onCards.id, valuebool: 1 }] });
  const { send, next } = await colleague.connect();
  // The details arrive as an event of their own, not as the answer to `send`.
  const rows = async () => {
    await send('getGuestDetails', { guestId: stay.id, datatype: RecordDataType[part] });
    return rowsOf(await next('sendGuestDetails')).length;
  };
  // The connection is already open when the rights change, so the test also needs the server to
  // notice new rights without a new connection.
  allBut(...missing);
  expect(await rows()).toBe(0);
  allBut();
  expect(await rows()).toBeGreaterThan(0);
});

// For documents, just the rows with a counter-signature count, as the list itself may still come.
// For tasks, a single row is already too much.
test.each<[missing: Right, what: string, path: string, shown: (row: Record<string, unknown>) => unknown]>([
  ['manage', 'counter-signature', '/documents/getCustomerDocuments', ({ counterSignature }) => counterSignature],
  ['taskManager', 'task', '/tasks/get', () => true],
])('without %j, no %s comes from %s', async (missing, _what, path, shown) => {
  documents(store).update(1, { counterSignature: 'data:image/png;base64,AA==' });
  const some = async () => (await colleague.call<Record<string, unknown>[]>(path, {})).data.some(shown);
  allBut(missing);
  expect(await some()).toBe(false);
  allBut();
  expect(await some()).toBe(true);
});
