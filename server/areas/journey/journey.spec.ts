import { burn, type Entry } from '@kenjiuno/msgreader/lib/Burner.js';
import { afterAll, beforeAll, expect, test } from 'vitest';

import { recordAddresses } from '../../../src/app/records/record-addresses.model.ts';
import type { JourneyEntry } from '../../../src/app/records/open-record.model.ts';
import { startTestServer } from '../../test-client.ts';
import { journeyOf } from './journey.service.ts';
import { stays } from '../records/records.service.ts';

let running: Awaited<ReturnType<typeof startTestServer>>;
beforeAll(async () => (running = await startTestServer()));
afterAll(() => running.close());

const desk = () => running.as('frontdesk@demo.test');
const someStay = () =>
  stays(running.server.store).find(({ customerId, statusFlag }) => customerId === 1 && statusFlag === 2)!;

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
  expect((await call('/guestLog/addguestLog', { ...note, subject: ' ' })).status).toBe(400);
  expect((await call('/guestLog/addguestLog', { ...note, guestId: null })).error).toBe(
    'Say which record this belongs to',
  );
});

/** A message as Outlook saves it, with nothing but these texts by their property tags. */
function outlookFile(properties: Record<string, string>): Uint8Array<ArrayBuffer> {
  const streams = Object.entries(properties).map(([tag, text]) => {
    return { name: `__substg1.0_${tag}001F`, bytes: Buffer.from(text, 'utf16le') };
  });
  streams.push({ name: '__properties_version1.0', bytes: Buffer.alloc(32) });
  const root: Entry = { name: 'Root Entry', type: 5, length: 0, children: streams.map((_, index) => index + 1) };
  const documents = streams.map(({ name, bytes }): Entry => {
    return { name, type: 2, length: bytes.length, binaryProvider: () => new Uint8Array(bytes) };
  });
  return new Uint8Array(burn([root, ...documents]));
}

test('mails are taken from the files of mail programs', async () => {
  const mime =
    'From: "Bell, Ann" <ann@example.com>\r\nTo: desk@example.com\r\nSubject: =?utf-8?Q?Sp=C3=A4te_Ankunft?=\r\nDate: Tue, 5 Mar 2024 10:00:00 +0100\r\n\r\nWe arrive <late>.\r\n';
  const { token, user } = desk();
  const upload = async (type: string, file: BlobPart) => {
    const form = new FormData();
    form.append('type', type);
    form.append('customerGuestInstanceId', String(someStay().id));
    form.append('file', new Blob([file]), 'mail');
    const authorization = `Bearer ${btoa(`user&&&${user.id}&&&${user.customerId}&&&${token}`)}`;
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
  expect(imported()).toContainEqual(
    expect.objectContaining({ emailSubject: 'Parking', emailText: 'Is there a garage?', sendAsName: 'Ann Bell' }),
  );

  // The allocation table says that the directory's first sector is followed by itself.
  const endless = Buffer.from(outlookFile({ '0037': 'Parking' }));
  const [directory, table] = [endless.readInt32LE(0x30), endless.readInt32LE(0x4c)];
  endless.writeInt32LE(directory, (table + 1) * 512 + directory * 4);
  expect(await upload('outlook', endless)).toBe(400);
  for (const type of ['gmail', 'outlook']) expect(await upload(type, 'nothing')).toBe(400);
});
