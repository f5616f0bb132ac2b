/*
 * Drives the endpoints around a stay through the test client: notes, imported mails, options,
 * stored cards, background checks and saved filters. One server serves the whole run, so what a
 * test writes is still there for the next. The tests that need a stay share the same one, found by
 * someStay(), and check results in responses, in the store or in the stay's journey. The helpers
 * are functions because running is assigned only in beforeAll.
 */
import { burn, type Entry } from '@kenjiuno/msgreader/lib/Burner.js';
import { afterAll, beforeAll, expect, test } from 'vitest';

import { recordAddresses } from '../../../src/app/records/record-addresses.model.ts';
import type { Deal, JourneyEntry } from '../../../src/app/records/open-record.model.ts';
import { startTestServer } from '../../test-client.ts';
import { historyOf } from '../labels/history.service.ts';
import { rooms } from '../rooms/rooms.service.ts';
import { journeyOf } from './journey.service.ts';
import { contacts, stays } from './records.service.ts';

let running: Awaited<ReturnType<typeof startTestServer>>;
beforeAll(async () => (running = await startTestServer()));
afterAll(() => running.close());

const desk = () => running.as('frontdesk@demo.test');
const someStay = () =>
  stays(running.server.store).find(({ customerId, statusFlag }) => customerId === 1 && statusFlag === 2)!;
/**
 * Takes the last matching entry, so it relies on journeyOf() putting the newest at the end.
 */
const newest = (type: JourneyEntry['type']) =>
  journeyOf(running.server.store, ['stay', someStay().id]).findLast((entry) => entry.type === type);

test('notes are written and edited', async () => {
  const { call } = desk();
  const note = {
    guestId: someStay().id,
    guestMasterId: null,
    subject: 'Keys',
    comment: 'Two sets\nhanded out',
    file: '',
  };
  const { data } = await call<{ guestLogId: number }>('/guestLog/addguestLog', note);
  expect(newest('log')).toMatchObject({
    id: data.guestLogId,
    subject: 'Keys',
    message: 'Two sets\nhanded out',
    displayname: 'Fiona Castellanos',
  });
  await call('/guestLog/editguestLog', { guestLogId: data.guestLogId, subject: 'Keys', comment: 'One set' });
  expect(newest('log')).toMatchObject({ id: data.guestLogId, message: 'One set' });
  // A subject of nothing but spaces counts as missing. The next call names neither a stay nor a
  // master, so the note would have no record to hang on.
  expect((await call('/guestLog/addguestLog', { ...note, subject: ' ' })).status).toBe(400);
  expect((await call('/guestLog/addguestLog', { ...note, guestId: null })).error).toBe(
    'Say which record this belongs to',
  );
});

/** A message as Outlook saves it, with nothing but these texts by their property tags. */
function outlookFile(properties: Record<string, string>): Uint8Array<ArrayBuffer> {
  // The ending 001F marks a property as Unicode text, which is why the bytes have to be UTF-16LE.
  const streams = Object.entries(properties).map(([tag, text]) => {
    return { name: `__substg1.0_${tag}001F`, bytes: Buffer.from(text, 'utf16le') };
  });
  streams.push({ name: '__properties_version1.0', bytes: Buffer.alloc(32) });
  // The children are positions in the list given to burn(), where the root itself takes position
  // 0. Four texts and the properties stream therefore become 1 to 5, and the root must stay in
  // front.
  const root: Entry = { name: 'Root Entry', type: 5, length: 0, children: streams.map((_, index) => index + 1) };
  const documents = streams.map(({ name, bytes }): Entry => {
    // The length counts bytes, not characters: "Parking" takes 14.
    return { name, type: 2, length: bytes.length, binaryProvider: () => new Uint8Array(bytes) };
  });
  return new Uint8Array(burn([root, ...documents]));
}

test('mails are taken from the files of mail programs', async () => {
  // Covers what a parser has to decode: an encoded subject, a comma inside a quoted name, a time
  // zone (10:00 at +0100 is 09:00 UTC) and angle brackets, which must arrive escaped.
  const mime =
    'From: "Bell, Ann" <ann@example.com>\r\nTo: desk@example.com\r\nSubject: =?utf-8?Q?Sp=C3=A4te_Ankunft?=\r\nDate: Tue, 5 Mar 2024 10:00:00 +0100\r\n\r\nWe arrive <late>.\r\n';
  const { token, user } = desk();
  const upload = async (type: string, file: BlobPart) => {
    const form = new FormData();
    form.append('type', type);
    form.append('customerGuestInstanceId', String(someStay().id));
    form.append('file', new Blob([file]), 'mail');
    const authorization = `Bearer ${btoa(`user&&&${user.id}&&&${user.customerId}&&&${token}`)}`;
    // Uses fetch directly because the body is a multipart form. No content type is set, since
    // fetch has to add the boundary itself.
    return (
      await fetch(running.address + recordAddresses.importEmail, {
        method: 'POST',
        body: form,
        headers: { authorization },
      })
    ).status;
  };
  const imported = () =>
    journeyOf(running.server.store, ['stay', someStay().id]).filter(({ message }) => message === 'Imported email');

  expect(await upload('gmail', mime)).toBe(200);
  // Matching against an array also checks its length, so exactly one mail may have been imported
  // so far.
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
  expect(
    await upload(
      'outlook',
      outlookFile({ '0037': 'Parking', '1000': 'Is there a garage?', '0C1A': 'Ann Bell', '0C1F': 'ann@example.com' }),
    ),
  ).toBe(200);
  // The first mail is still in the journey, hence a search instead of a comparison of the whole
  // list.
  expect(imported()).toContainEqual(
    expect.objectContaining({ emailSubject: 'Parking', emailText: 'Is there a garage?', sendAsName: 'Ann Bell' }),
  );
  for (const type of ['gmail', 'outlook']) expect(await upload(type, 'nothing')).toBe(400);
});

test('options are offered, changed in part and withdrawn', async () => {
  const { call } = desk();
  const { store } = running.server;
  const room = rooms(store).find(({ TabletStatus }) => TabletStatus === 2)!;
  const customerGuestInstanceId = someStay().id;
  // The time of day and the text form of the size are deliberate: the option must come back with
  // the plain date 2031-03-05 and the number 1200.5.
  const offer = {
    customerGuestInstanceId,
    customerTabletId: room.id,
    openedDate: '2031-03-05T10:00:00-05:00',
    estimatedSize: '1200.5',
  };
  expect((await call('/deals/saveDeal/', { ...offer, customerTabletId: null })).error).toBe('Choose a room first');
  const { dealId } = (await call<Deal>('/deals/saveDeal/', offer)).data;
  // Sends only the fields that change; room, date and size must survive, as the check below shows.
  await call('/deals/saveDeal/', { dealId, customerGuestInstanceId, dealIndex: 2, dealStatusId: 3 });
  const [stored] = (await call<Deal[]>('/deals/getDeals/', { customerGuestInstanceId })).data;
  expect(stored).toMatchObject({
    dealId,
    customerTabletId: room.id,
    openedDate: '2031-03-05',
    estimatedSize: 1200.5,
    dealStatusId: 3,
    dealIndex: 2,
  });
  expect(historyOf(store, ['option', dealId!]).map(({ actionId }) => actionId)).toEqual([2, 1]);
  await call(recordAddresses.deleteOptions, { deals: [stored] });
  expect((await call<Deal[]>('/deals/getDeals/', { customerGuestInstanceId })).data).toEqual([]);
});

test('only an operator of the service moves a stored card, and it leaves its contact', async () => {
  const { store } = running.server;
  const source = contacts(store).find(({ customerId, cctype }) => customerId === 1 && cctype !== null)!;
  const target = contacts(store).find(({ customerId, cctype }) => customerId === 1 && cctype === null)!;
  const move = { sourceContact: source.id, targetContact: target.id };
  // The refusal has to be tried first: once the card has moved, the source has nothing left to
  // transfer.
  expect((await running.as('manager@demo.test').call(recordAddresses.transferCard, move)).status).toBe(403);
  expect((await running.as('admin@demo.test').call(recordAddresses.transferCard, move)).status).toBe(200);
  expect(contacts(store).get(source.id)).toMatchObject({ cctype: null, ccdigits: null, stripeCustomer: 0 });
  // The expected values are read from source after the move, which works only while an update
  // leaves the object found earlier as it was.
  expect(contacts(store).get(target.id)).toMatchObject({
    cctype: source.cctype,
    ccdigits: source.ccdigits,
    stripeCustomer: 1,
  });
});

interface Application {
  backgroundcheckId: number;
  backgroundcheckgroupId: number;
  backgroundcheckstatusId: number;
}

test('a background check goes out, comes back and is decided', async () => {
  const { call } = desk();
  const { outbox, store } = running.server;
  const customerguestinstanceId = someStay().id;
  const applicant = {
    customerguestinstanceId,
    backgroundcheckgroupId: null,
    firstName: 'Ann',
    lastName: 'Bell',
    email: 'ann@example.com',
  };
  const { data: first } = await call<Application>(recordAddresses.newBackgroundCheck, applicant);
  const list = async () => {
    const { data } = await call<Application[]>(recordAddresses.backgroundChecks, { customerguestinstanceId });
    return data.map(({ backgroundcheckstatusId }) => backgroundcheckstatusId);
  };
  expect(await list()).toEqual([1]);
  // The request went out as a mail, and replying to the newest one moves the check from status 1
  // to 2. Nothing else may be sent in between.
  outbox.answer(outbox.newestFirst()[0]!.id, 'Here you are');
  expect(await list()).toEqual([2]);
  // Sets the last change far back instead of waiting. No further call decides the check; the next
  // listing already reports status 3.
  store
    .collection<{ id: number; lastModifiedDate: string }>('backgroundChecks')
    .update(first.backgroundcheckId, { lastModifiedDate: '2024-03-05' });
  expect(await list()).toEqual([3]);
  expect((await call(recordAddresses.backgroundGroup, first)).data).toMatchObject({ accepted: true, waiting: false });
  const { pdf } = (await call<{ pdf: string }>(recordAddresses.backgroundResult, first)).data;
  // The applicant's name is searched in the raw bytes, so the page text must not be compressed.
  expect(atob(pdf)).toMatch(/^%PDF-1\.4[\s\S]*Ann Bell[\s\S]*%%EOF\n$/);
});

test('saved filters keep to their kind, their name and their customer', async () => {
  const { call } = desk();
  const names = async (who: typeof call, request: object = {}) => {
    const { data } = await who<{ savedguestfiltername: string }[]>(recordAddresses.savedFilters, request);
    return data.map(({ savedguestfiltername }) => savedguestfiltername);
  };
  await call('/guestFilter/saveGuestFilter', { FilterName: 'Families', guestStatus: [3], userId: 3 });
  expect((await call('/guestFilter/saveGuestFilter', { FilterName: 'Families' })).error).toBe(
    'Filter Name already exists',
  );
  // The same name under another kind. The other user, who sees the first filter, gets an empty
  // list for this kind.
  await call('/guestFilter/saveGuestFilter', { FilterName: 'Families', savedfiltertypeId: 4 });
  await call('/guestFilter/updateGuestFilter', { FilterName: 'Families', rates: 'weekly' });
  expect(await names(running.as('admin@demo.test').call)).toEqual(['Families']);
  expect(await names(running.as('admin@demo.test').call, { savedfiltertypeId: 4 })).toEqual([]);
  expect(await names(running.as('admin@other.test').call)).toEqual([]);
  const [saved] = (await call<{ savedguestfilterobject: string }[]>(recordAddresses.savedFilters, {})).data;
  // The stored text holds neither the userId sent with the first save nor the rates sent with the
  // update.
  expect(JSON.parse(saved!.savedguestfilterobject)).toEqual({ FilterName: 'Families', guestStatus: [3] });
});
