/*
 * Runs the journey's endpoints against one real test server: notes, imported e-mails, downloads,
 * orders and placeholders. Requests go in over HTTP or a live connection as a demo user, and the
 * result is mostly read straight from the server's store. The tests share that store and nothing
 * resets it, so entries and changed rights carry over from one test to the next. Mail files are
 * built in memory, as MIME text or by `outlookFile`, and nearly all go through `upload`, after
 * which `imported` finds the entry.
 */
import { burn, type Entry } from '@kenjiuno/msgreader/lib/Burner.js';
import { afterAll, expect, test } from 'vitest';

import type { JourneyEntry, RecordDetails } from '../../../src/app/records/open-record.model.ts';
import { recordAddresses } from '../../../src/app/records/record-addresses.model.ts';
import { customers, users } from '../../platform/accounts.ts';
import { confined } from '../../platform/confined.ts';
import { startTestServer } from '../../test-client.ts';
import { attachPage } from '../files/attachments.service.ts';
import { aboutRecord, render } from '../guest-messages/render.service.ts';
import { ownStays, stays } from '../records/records.service.ts';
import { tasks } from '../tasks/tasks.service.ts';
import { addToJourney, journeyEntries, journeyOf } from './journey.service.ts';
import type mailReader from './read-mail.ts';

const running = await startTestServer();
afterAll(running.close);

const desk = () => running.as('frontdesk@demo.test');
/**
 * Without a stay of customer 1 with `statusFlag` 2 in the sample data, the `!` hides an undefined
 * and the callers fail on `.id`.
 */
const someStay = () =>
  stays(running.server.store).find(({ customerId, statusFlag }) => customerId === 1 && statusFlag === 2)!;

/**
 * Takes the last match, because earlier calls leave entries of the same type on this stay.
 */
const newest = (type: JourneyEntry['type']) =>
  journeyOf(running.server.store, ['stay', someStay().id]).findLast((entry) => entry.type === type);

test('notes can be added and edited', async () => {
  const { call } = desk();
  const note = {
    guestId: someStay().id,
    guestMasterId: null,
    subject: 'Keys',
    comment: 'Two sets <4711>\nhanded out',
    file: '',
  };
  const { data } = await call<{ guestLogId: number }>('/guestLog/addguestLog', note);
  // The text is stored as HTML: `<4711>` becomes `&#60;4711&#62;`, while the line break stays as
  // it is.
  expect(newest('log')).toMatchObject({
    id: data.guestLogId,
    subject: 'Keys',
    message: 'Two sets &#60;4711&#62;\nhanded out',
    displayname: 'Fiona Castellanos',
  });
  await call('/guestLog/editguestLog', { guestLogId: data.guestLogId, subject: 'Keys', comment: 'One set' });
  expect(newest('log')).toMatchObject({ id: data.guestLogId, message: 'One set' });
  // A subject of one blank counts as missing. With `guestId` null as well as `guestMasterId`, no
  // record is named, so `subjectIn` refuses the note.
  expect((await call('/guestLog/addguestLog', { ...note, subject: ' ' })).status).toBe(400);
  expect((await call('/guestLog/addguestLog', { ...note, guestId: null })).error).toBe(
    'Say which record this belongs to',
  );
});

type Properties = Record<string, string | Buffer>;

/** Creates an Outlook file from property tags with texts or bytes. */
function outlookFile(message: Properties, ...attachments: Properties[]): Uint8Array<ArrayBuffer> {
  // The flat list that `burn` expects. Entries refer to each other by their index in it, which is
  // why `stream` and `folder` return the new length minus 1.
  const entries: Entry[] = [];
  const stream = (name: string, bytes: Buffer) =>
    entries.push({ name, type: 2, length: bytes.length, binaryProvider: () => new Uint8Array(bytes) }) - 1;
  // A folder is pushed before its contents, so the first call gets index 0 and becomes the root
  // (type 5), and later ones are plain folders (type 1). `children` is filled after the push,
  // through the same array.
  const folder = (name: string, properties: Properties, inner: Properties[] = []): number => {
    const children: number[] = [];
    const place = entries.push({ name, type: entries.length ? 1 : 5, length: 0, children }) - 1;
    for (const [tag, value] of Object.entries(properties)) {
      // The suffix tells the reader how to decode the value: 001F is UTF-16 text, 0102 is bytes.
      // So the text property 0037 ends up in the stream `__substg1.0_0037001F`.
      const [type, bytes] = typeof value === 'string' ? ['001F', Buffer.from(value, 'utf16le')] : ['0102', value];
      children.push(stream(`__substg1.0_${tag}${type}`, bytes));
    }
    // The format requires this stream in each folder, with a header of 32 bytes in the message
    // itself and 8 bytes in an attachment. Index 0 is the message.
    children.push(stream('__properties_version1.0', Buffer.alloc(place ? 8 : 32)));
    // The number in the name has eight digits, of which seven are fixed zeros, so this works for
    // at most ten attachments.
    children.push(...inner.map((file, index) => folder(`__attach_version1.0_#0000000${index}`, file)));
    return place;
  };
  folder('Root Entry', message, attachments);
  return new Uint8Array(burn(entries));
}

/**
 * Sends the form as the desk user and returns only the status. No content type is set, because
 * `fetch` has to add it together with the boundary of the form.
 */
const upload = async (type: string, file: BlobPart) => {
  const { authorization } = desk();
  const form = new FormData();
  form.append('type', type);
  form.append('customerGuestInstanceId', String(someStay().id));
  form.append('file', new Blob([file]), 'mail');
  return (
    await fetch(running.address + recordAddresses.importEmail, {
      method: 'POST',
      body: form,
      headers: { authorization },
    })
  ).status;
};
/**
 * Contains the imports of all tests so far, so later tests pick theirs by subject.
 */
const imported = () =>
  journeyOf(running.server.store, ['stay', someStay().id]).filter(({ message }) => message === 'Imported email');

test('e-mail files of different programs are imported', async () => {
  // The encoded subject is UTF-8: `=C3=A4` is "ä" and the underscore is a blank. 10:00 at +0100 is
  // stored as 09:00 UTC.
  const mime =
    'From: "Bell, Ann" <ann@example.com>\r\nTo: desk@example.com\r\nSubject: =?utf-8?Q?Sp=C3=A4te_Ankunft?=\r\nDate: Tue, 5 Mar 2024 10:00:00 +0100\r\n\r\nWe arrive <late>.\r\n';

  expect(await upload('gmail', mime)).toBe(200);
  // Matching against an array also checks its length, so this has to stay the first test that
  // imports an e-mail successfully.
  expect(imported()).toMatchObject([
    {
      type: 'message',
      timestamp: '2024-03-05T09:00:00.000Z',
      emailSubject: 'Späte Ankunft',
      emailText: expect.stringContaining('We arrive &#60;late&#62;.'),
      senderemail: 'ann@example.com',
      sendAsName: 'Bell, Ann',
    },
  ]);
  // The tags are the subject (0037), the plain text (1000), and the sender's name (0C1A) and
  // address (0C1F).
  expect(
    await upload(
      'outlook',
      outlookFile({ '0037': 'Parking', '1000': 'Is there a garage?', '0C1A': 'Ann Bell', '0C1F': 'ann@example.com' }),
    ),
  ).toBe(200);
  expect(imported()).toContainEqual(
    expect.objectContaining({ emailSubject: 'Parking', emailText: 'Is there a garage?', sendAsName: 'Ann Bell' }),
  );

  // The word has no header line, so `readMail` finds neither sender nor subject. It isn't an
  // Outlook file either.
  for (const type of ['gmail', 'outlook']) expect(await upload(type, 'nothing')).toBe(400);
});

test('reading an e-mail file that never ends is stopped', async () => {
  // In the allocation table, the first sector of the directory is followed by itself.
  const endless = Buffer.from(outlookFile({ '0037': 'Parking' }));
  // The file header holds the first sector of the directory at 0x30 and the first sector of the
  // allocation table at 0x4c.
  const [directory, table] = [endless.readInt32LE(0x30), endless.readInt32LE(0x4c)];
  // Sector n starts at byte (n + 1) * 512, after the header, and each table entry takes 4 bytes.
  // With the table in sector 0 and the directory in sector 1, the write would go to byte 516.
  endless.writeInt32LE(directory, (table + 1) * 512 + directory * 4);
  // One second keeps the test short. The refusal is the message with which the call must fail once
  // the time is up.
  const limits = { seconds: 1, megabytes: 1200, refusal: 'No end' };
  const readMail = confined<typeof mailReader>(import.meta.dirname, 'read-mail.ts', limits);
  await expect(readMail({ who: 'Ann' }, endless, true)).rejects.toThrow('No end');
});

test('an Outlook e-mail keeps its formatting, pictures and attachments, and linked files are left out', async () => {
  // The sender is a directory path without "@", so the address must stay empty. The HTML is given
  // as bytes without a code page, which `charsetOf` treats as windows-1252. The last attachment
  // has a name but no data (3701), as a linked file does.
  const mail = outlookFile(
    {
      '0037': 'Floor plan',
      '0C1F': '/O=NORTHWIND/OU=STAFF/CN=RECIPIENTS/CN=ANN',
      '1013': Buffer.from('<b>Café</b><img src="cid:logo">', 'latin1'),
    },
    { '3707': 'logo.png', '370E': 'image/png', '3712': 'logo', '3701': Buffer.from('PNG') },
    { '3707': 'plan.txt', '3701': Buffer.from('Two rooms') },
    { '3707': 'in the cloud.docx' },
  );
  expect(await upload('outlook', mail)).toBe(200);
  const entry = imported().find(({ emailSubject }) => emailSubject === 'Floor plan')!;
  // The logo's three bytes become `UE5H` in the text. The list must hold exactly one file, so the
  // logo isn't attached a second time and the linked file is gone.
  expect(entry).toMatchObject({
    emailText: '<b>Café</b><img src="data:image/png;base64,UE5H">',
    attachments: [{ fileName: 'plan.txt' }],
    senderemail: '',
  });
});

// Each `\x` escape stands for one byte. The second case needs windows-1252, where 0x80 is "€". In
// the third, the line without a colon must be dropped, or the subject after it would be read as
// text.
test.each([
  [
    'a declared old charset',
    'Subject: A\r\nContent-Type: text/plain; charset=iso-8859-2\r\n\r\n\xa3\xf3d\xbc',
    'A',
    'Łódź',
  ],
  [
    'Western letters that nothing declares',
    'Subject: Gr\xfc\xdfe\r\n\r\nCaf\xe9 f\xfcr 5 \x80',
    'Grüße',
    'Café für 5 €',
  ],
  ['broken headers', 'no colon here\nDate: some day\nFrom: <<ann\nSubject: B\n\nStill here', 'B', 'Still here'],
])('the text of an e-mail with %s is read correctly', async (_, mail, subject, text) => {
  // Encoding as latin1 keeps one byte per character. A string passed on directly would be sent as
  // UTF-8 and never reach the handling of old charsets.
  expect(await upload('gmail', Buffer.from(mail, 'latin1'))).toBe(200);
  expect(imported().find(({ emailSubject }) => emailSubject === subject)?.emailText).toContain(text);
});

test('in an e-mail with nested parts, pictures are shown in the text and other files are attached', async () => {
  // The result starts with its own header, so it can serve as a part of another multipart or
  // directly follow the headers of the whole e-mail. The kind doubles as boundary, so a kind can't
  // be nested in itself.
  const parts = (kind: string, ...inner: string[]) =>
    `Content-Type: multipart/${kind}; boundary=${kind}\n\n${inner.map((part) => `--${kind}\n${part}\n`).join('')}--${kind}--`;
  const text = parts('alternative', '\nPlain', 'Content-Type: text/html\n\n<img src="cid:logo">');
  const logo = 'Content-Type: image/png\nContent-ID: <logo>\nContent-Transfer-Encoding: base64\n\niVBORw==';
  const file = 'Content-Type: text/csv\nContent-Disposition: attachment; filename=guests.csv\n\nAnn';
  await upload('gmail', `Subject: Nested\nCc: bo@example.com\n${parts('mixed', parts('related', text, logo), file)}`);
  expect(imported().find(({ emailSubject }) => emailSubject === 'Nested')).toMatchObject({
    emailText: expect.stringContaining('src="data:image/png;base64,iVBORw=="'),
    emailCCRecipients: 'bo@example.com',
    attachments: [{ fileName: 'guests.csv' }],
  });
  // 500,000 times five characters make 2,500,000, more than the 2,000,000 that `readMail` accepts.
  expect(await upload('gmail', `Subject: Endless\n\n${'word '.repeat(500_000)}`)).toBe(413);
});

test('notes on rooms need the right to manage, and notes on stays the right to the journey', async () => {
  const { store } = running.server;
  // Merges the given rights into the user's own and signs in again, so that the returned user has
  // them. The change stays in the store for the following tests.
  const withRights = (name: string, security: object) => {
    const { user } = running.as(name);
    users(store).update(user.id, { security: { ...user.security, ...security } });
    return running.as(name);
  };
  const note = { customerTabletId: 2, subject: 'Paint' };
  const { data } = await running.as('manager@demo.test').call<{ guestLogId: number }>('/guestLog/addguestLog', note);
  // One user has both rights and the other is the desk, yet for both the room and its note count
  // as not found.
  for (const { call } of [withRights('travel@northwind.test', { recordJourney: 1, manage: 1 }), desk()]) {
    expect((await call('/guestLog/addguestLog', note)).status).toBe(404);
    expect((await call('/guestLog/editguestLog', { ...data, subject: 'Mine' })).status).toBe(404);
  }
  // The room can have other notes, so only these two subjects are compared. One "Paint" shows that
  // neither user added or changed anything.
  const subjects = journeyOf(store, ['room', 2]).map((entry) => entry.subject);
  expect(subjects.filter((subject) => subject === 'Paint' || subject === 'Mine')).toEqual(['Paint']);

  // This user could write on the room above, but a stay demands `recordJourney`, so the answer is
  // 403.
  const { call } = withRights('manager@demo.test', { recordJourney: 0 });
  expect((await call('/guestLog/addguestLog', { guestId: someStay().id, subject: 'Keys' })).status).toBe(403);
});

test('a user who is limited to a company can download only files from the journeys of its stays', async () => {
  const { store } = running.server;
  const { user, authorization } = running.as('travel@northwind.test');
  const own = ownStays.list({ store, user })[0]!;
  // A stay of the same customer that the user's own list doesn't contain, so only the limit to the
  // company can make the difference.
  const foreign = stays(store).find(({ id, customerId }) => customerId === 1 && !ownStays.find({ store, user }, id))!;
  for (const [stay, recordJourney, status] of [
    [own, 1, 200],
    [own, 0, 404],
    [foreign, 1, 404],
  ] as const) {
    users(store).update(user.id, { security: { ...user.security, recordJourney } });
    // Each case attaches a page of its own. With a shared one, the user's own journey from the
    // first case would still give access in the third.
    const file = attachPage(store, { customerId: 1, fileName: 'Terms', html: '<p>Terms</p>' });
    addToJourney(running.server, 'stay', stay.id, { customerId: 1, type: 'message', details: { attachments: [file] } });
    const download = await fetch(`${running.address}/messageAttachment/downloadAttachment`, {
      method: 'POST',
      body: JSON.stringify(file),
      headers: { authorization, 'content-type': 'application/json' },
    });
    expect(download.status).toBe(status);
  }
});

test('resolving an order closes its task if requested, and keeps the name of the first user', async () => {
  const { store } = running.server;
  const { call, connect } = desk();
  const { send, next } = await connect();
  for (const taskCompeleted of [false, true]) {
    const order = addToJourney(running.server, 'stay', someStay().id, {
      customerId: 1,
      type: 'order',
      status: 0,
      details: {},
    });
    // Links an unfinished task to the order. The first round leaves its task unfinished, so the
    // second can pick the same one again.
    const task = tasks(store).update(
      tasks(store).find(({ privacyflag, maintenancestatusId }) => !privacyflag && maintenancestatusId < 3)!.id,
      { orderId: order.id, stayId: someStay().id },
    );
    await send('getGuestDetails', { datatype: 2, guestId: someStay().id });
    const { guestjourneytab } = await next<RecordDetails>('sendGuestDetails');
    // The task is still unfinished here in both rounds, so `taskComplete: 1` doesn't mean that it
    // is done.
    expect(guestjourneytab).toContainEqual(expect.objectContaining({ id: order.id, taskId: task.id, taskComplete: 1 }));

    const done = { datatype: 2, guestOrders: [{ orderId: order.id }], taskCompeleted };
    await call('/guest/updateGuestDetails', done);
    // A second user resolves the same order, which must not replace the first one in `resolvedBy`.
    await running.as('admin@demo.test').call('/guest/updateGuestDetails', done);
    expect(journeyEntries(store).get(order.id)!.resolvedBy).toBe(desk().user.id);
    expect(tasks(store).get(task.id)!.maintenancestatusId === 3).toBe(taskCompeleted);
  }
});

test('placeholders for an order or a survey are replaced only if the sender may see it', () => {
  const { server } = running;
  // The first line of the message fills `[order.servicename]`, the rest
  // `[order.specialinstructions]`.
  const order = addToJourney(server, 'stay', someStay().id, {
    customerId: 1,
    type: 'order',
    details: { message: 'Taxi\n<At six>', orderValue: '55.00' },
  });
  const survey = journeyEntries(server.store).find(({ details }) => Boolean(details.comment && details.responses))!;
  const text = `[order.id.${order.id}][order.servicename] [order.value] [order.specialinstructions] [surveygroup.${survey.id}]`;
  // The customer is the same for both names, so only the user decides what is filled in.
  // `[order.id…]` selects the order and leaves no text; without access, even this marker stays.
  const filledBy = (name: string) => {
    const caller = { customer: customers(server.store).get(1)!, user: running.as(name).user };
    return render(server, text, aboutRecord(server.store, caller, someStay()), 'html');
  };
  expect(filledBy('frontdesk@demo.test')).toMatch(/^Taxi \$55.00 &#60;At six&#62; <p><b>When do you expect/);
  expect(filledBy('admin@other.test')).toBe(text);
});

test('an e-mail file over the size limit is refused with an error message', async () => {
  // Doesn't use `upload`, because the message in the answer matters too. The file has 104,857,601
  // bytes, one more than allowed.
  const form = new FormData();
  form.append('customerGuestInstanceId', String(someStay().id));
  form.append('file', new Blob([new Uint8Array(100 * 1024 ** 2 + 1)]), 'mail');
  const { authorization } = desk();
  const request = { method: 'POST', body: form, headers: { authorization } };
  const answer = await fetch(running.address + recordAddresses.importEmail, request);
  const error = 'The file is too large. At most 100 MB can be uploaded.';
  expect([answer.status, await answer.json()]).toEqual([413, { error }]);
});
