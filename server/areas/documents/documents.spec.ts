/*
 * Tests documents through the endpoints of a running server: counter-signing, access codes,
 * printing, and PDFs of surveys. All tests share one server and its sample data, and what a test
 * changes stays changed for those after it. Results are checked in the answers, but also in the
 * store, the outbox and the stored files.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { buffer } from 'node:stream/consumers';
import { afterAll, expect, test, vi } from 'vitest';

import { users } from '../../platform/accounts.ts';
import { startTestServer } from '../../test-client.ts';
import { journeyEntries } from '../journey/journey.service.ts';
import { messageAttachments } from '../files/attachments.service.ts';
import { documents } from './documents.service.ts';
import { surveys } from '../surveys/surveys.service.ts';

const running = await startTestServer();
afterAll(running.close);

const entries = () => journeyEntries(running.server.store);
/**
 * Reads the first four bytes, which are "%PDF" in a PDF file.
 */
const beginningOf = async (fileName: string) =>
  (await buffer(running.server.files.read(running.server.files.find(fileName)!))).toString('latin1', 0, 4);
const picture = readFileSync(join(import.meta.dirname, '../journey/files/guest-signature.png'), 'base64');

test.each([0, 1])(
  'when two users counter-sign a document together, only the first one succeeds (encrypted: %i)',
  async (encrypted) => {
    // Needs an entry in the sample data that is still open, one for each value of `encrypted`.
    const order = entries().find(({ status, details }) => !status && details.encrypted === encrypted)!;
    const sign = (name: string, counterSignatureData = '[{"points":[]}]') =>
      running.as(name).call('/documentInstance/saveCounterSignature', {
        orderId: order.id,
        counterSignature: `data:image/png;base64,${picture}`,
        counterSignatureData,
        counterSignaturePrint: name,
      });
    // The entry can't simply be resolved with the guest's details. That must fail, or the document
    // would count as done without a signature.
    const resolve = { datatype: 2, guestOrders: [{ orderId: order.id }] };
    expect((await running.as('frontdesk@demo.test').call('/guest/updateGuestDetails', resolve)).status).toBe(400);
    // The first user may not counter-sign, and the second sends a signature without strokes. Both
    // refusals must leave the entry open for the next step.
    expect([(await sign('frontdesk@demo.test')).status, (await sign('admin@demo.test', '[]')).status]).toEqual([
      403, 400,
    ]);

    // Both requests can pass the first check while the PDFs are being drawn, so the check after
    // the drawing has to stop the second one. The answers are sorted because either user may win.
    const answers = await Promise.all([sign('admin@demo.test'), sign('manager@demo.test')]);
    expect(answers.map(({ status }) => status).sort()).toEqual([200, 409]);
    const { status, details } = entries().get(order.id)!;
    expect([status, details.documentFile]).toEqual([1, expect.stringContaining('counter-signed')]);
    // An encrypted document must not leave a readable file in the entry.
    if (encrypted) expect(details.unencryptedDocumentFile).toBeNull();
    else expect(await beginningOf(details.documentFile!)).toBe('%PDF');
  },
);

test("a user who is limited to a company can't get an access code for a document of another company's guest", async () => {
  const { user } = running.as('travel@northwind.test');
  // The user gets the right to open encrypted documents, so that the 404 comes from the company
  // limit and not from a missing right.
  users(running.server.store).update(user.id, {
    companyId: 999,
    security: { ...user.security, encryptedDocuments: 1 },
  });
  const { details } = entries().find(({ details }) => details.encrypted === 1)!;
  expect((await running.as('travel@northwind.test').call('/documents/createEncrpytCode/', details)).status).toBe(404);
});

test('an access code works only for its own user and only for ten minutes', async () => {
  const { details } = entries().find(({ details }) => details.encrypted === 1)!;
  const [own, colleague] = [running.as('admin@demo.test'), running.as('manager@demo.test')];
  await own.call('/documents/createEncrpytCode/', details);
  // The code is padded to six digits, so 42 is sent as 000042 and still matches.
  const encryptCode = /\d{6}/.exec(running.server.outbox.newestFirst()[0]!.text)![0];
  const open = async ({ call }: typeof own) =>
    (await call('/documents/getDecryptedDocument', { ...details, encryptCode })).error;
  // The colleague has no code for this document, which gets the same answer as an expired one. It
  // doesn't use up a try of the owner's code.
  expect(await open(colleague)).toContain('has expired');
  // A code lives for 600,000 ms, so this is one second too late. Only `Date` is faked, because the
  // request still needs working timers. The real clock comes back even if the call fails.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 601_000 });
  expect(await open(own).finally(() => vi.useRealTimers())).toContain('has expired');
});

test('a printed document has lines and boxes in place of its input fields, and the copy to be signed keeps the fields', async () => {
  const { store } = running.server;
  const { call } = running.as('admin@demo.test');
  // Gives fields such as [input|text|a|Plate|required], separated by semicolons.
  const inputs = ['text|a|Plate', 'textarea|b|Remarks', 'file|c|Passport', 'checkbox|d|I agree']
    .map((input) => `[input|${input}|required]`)
    .join(';');
  // The copy of document 1 drops its id so that it is stored as a new document. It requires no
  // signature, because signature lines after the last box would break the pattern below.
  const { id } = documents(store).insert({
    ...documents(store).get(1)!,
    id: undefined,
    documentHTML: inputs,
    requireSignature: 0,
  });
  const template = { customerDocumentId: id };
  const ask = async (more: object) =>
    (await call<{ documentHTML: string }[]>('/documents/getCustomerDocuments', { ...template, ...more })).data[0]!;
  // The part between Remarks and the next semicolon stands for the extra rows of the textarea.
  const isPaper = /^_+ <small>\(Plate\)<\/small>;_+ <small>\(Remarks\)<\/small>[^;]+;☐ Passport;☐ I agree$/;

  const customerGuestInstanceId = 1;
  // With a guest's record the document is for printing. Without one, the caller gets the template
  // with its fields untouched.
  expect((await ask({ customerGuestInstanceId })).documentHTML).toMatch(isPaper);
  expect((await ask({})).documentHTML).toBe(inputs);

  const typed = { documentName: 'Typed', documentHTML: inputs };
  const attached = await call<{ messageAttachmentId: number }>('/messageAttachment/attachDocument', typed);
  const mail = { messageText: 'Hello', emailText: 'Hello', emailSubject: 'Hello', refNotificationTypeId: 3 };
  const sendData = {
    customerGuestInstanceId,
    excludeGuest: 1,
    additionalRecipients: [{ username: 'a@example.test' }],
    attachmentList: [{ documentId: id, fileName: 'Terms' }],
  };
  await call('/guestMessages/pushCustomMessageToGuest', { messageData: mail, sendData });
  const [sent] = running.server.outbox.newestFirst()[0]!.attachments!;
  // Typed HTML and a stored document sent with a message both reach the recipient as paper, since
  // an attachment can't be filled in online.
  for (const { messageAttachmentId } of [attached.data, sent!])
    expect(messageAttachments(store).get(messageAttachmentId)!.html).toMatch(isPaper);

  const linesToSign = async (requirePrintedName: 0 | 1) => {
    documents(store).update(id, { requireSignature: 1, requirePrintedName });
    // Cuts off everything up to the last input field, so that only the signature lines are left to
    // match.
    return (await ask({ customerGuestInstanceId })).documentHTML.split('I agree')[1]!.match(/_ <small>\(.+?\)/g);
  };
  // The date line comes from document 1, whose settings the copy has taken over.
  expect(await linesToSign(0)).toEqual(['_ <small>(Signature)', '_ <small>(Date)']);
  expect(await linesToSign(1)).toHaveLength(3);
});

test('a completed survey becomes a PDF if a document is selected for this survey', async () => {
  const ask = (name: string, more = {}) =>
    running.as('frontdesk@demo.test').call<{ fileName: string }>('/documents/getCustomerDocuments', {
      responsegroupId: entries().find(({ details }) => details.responses?.[0]?.surveyName === name)!.id,
      ...more,
    });
  expect(await beginningOf((await ask('Before you arrive')).data.fileName)).toBe('%PDF');
  // As an attachment, the same PDF is answered with an id instead of a file name.
  expect((await ask('Before you arrive', { isAttachment: true })).data).toHaveProperty('messageAttachmentId');
  const [other] = surveys(running.server.store).by('surveyName', 'How was your stay?');
  // Without a selected document there is nothing to make a PDF from, so the request must fail
  // although the survey has been completed.
  surveys(running.server.store).update(other!.id, { customerDocumentId: null });
  expect((await ask('How was your stay?')).status).toBe(404);
});
