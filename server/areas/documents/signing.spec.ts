/*
 * Runs the signing of documents against one started test server and checks the HTTP answers, the
 * letters in the outbox, the rows in the store and the finished PDFs. Most tests call send, which
 * saves a template and then a document made from it, read the personal links out of the newest
 * letter to an address, and pass them to open, sign or view. The store and the outbox are shared
 * by the tests, so a test can meet documents and contacts that earlier ones left. A link has to be
 * taken from the outbox before another letter to the same address hides it.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { buffer } from 'node:stream/consumers';
import { deflateSync } from 'node:zlib';
import { getDocument, OPS } from 'pdfjs-dist/legacy/build/pdf.mjs';
import { afterAll, expect, test } from 'vitest';

import type { DocumentInstance, DocumentSigner } from '../../../src/app/documents/document-instance.model.ts';
import type { CustomerDocument } from '../../../src/app/documents/document.model.ts';
import type {
  PublicDocumentInstance,
  SubmittedDocumentFile,
} from '../../../src/app/documents/public-document.model.ts';
import type { MessagePreview, SendOutcomes } from '../../../src/app/guest-messages/message.model.ts';
import { linkToken } from '../../../src/app/placeholders/placeholder.model.ts';
import type { StoredFile } from '../../platform/files.ts';
import { startTestServer } from '../../test-client.ts';
import { storedMessages } from '../guest-messages/stored-messages.service.ts';
import { journeyEntries } from '../journey/journey.service.ts';
import { contactOf, contacts, ownStays, stays } from '../records/records.service.ts';
import { documentInstances, documentPeople } from './instances.service.ts';

const running = await startTestServer();
afterAll(running.close);

/**
 * A data URL, so that the same picture can serve as a drawn signature, as a counter-signature and
 * as the source of an uploaded photo.
 */
const signature = `data:image/png;base64,${readFileSync(join(import.meta.dirname, '../journey/files/guest-signature.png'), 'base64')}`;
const card = '4111 1111 1111 1111';
/**
 * The annex brackets are no placeholder and must survive into the PDF. Only the plate is required;
 * card and photo are redacted in a plain copy. The image at the end names a path on the server and
 * must not add to the pictures that read counts.
 */
const documentHTML = `<p>[see annex] For [guest.name]: [input|text|plate|Plate|required] [input|creditcard|card|Card|optional|redacted]
  [input|file|photo|Photo|optional|redacted]</p><img src="/etc/hostname">`;

const manager = () => running.as('manager@demo.test');
/**
 * Picks a stay of customer 1 whose contact has an address and accepts messages, and which the
 * travel user can't find, so that tests about limited users have a stay out of their reach. It
 * searches again on each call, so a test that changes this contact could get another stay.
 */
const stay = () =>
  stays(running.server.store).find((stay) => {
    const { email, sendMessages } = contactOf(running.server.store, stay);
    const limited = { store: running.server.store, user: running.as('travel@northwind.test').user };
    return stay.customerId === 1 && Boolean(email && sendMessages) && !ownStays.find(limited, stay.id);
  })!;
/**
 * An address without letters gives an empty string, so linkOf then finds nothing instead of
 * failing.
 */
const lastLetter = (to: string) => running.server.outbox.newestFirst().find((letter) => letter.to === to)?.text ?? '';
/**
 * A letter with /document/sign/abc/def gives abc and def. The first part names the document, the
 * second the person. Without a link the list is empty, which tests use to show that nobody was
 * invited.
 */
const linkOf = (to: string) => /\/document\/\w+\/([\w-]+)\/?([\w-]*)/.exec(lastLetter(to))?.slice(1) ?? [];
/**
 * Shows the document as staff see it in the list of the stay. Despite the type, the result is
 * undefined if the id isn't in that list.
 */
const listed = async (id: number) =>
  (
    await manager().call<DocumentInstance[]>('/documentInstance/getDocumentInstances', {
      customerGuestInstanceId: stay().id,
    })
  ).data.find(({ documentInstanceId }) => documentInstanceId === id)!;

/**
 * Sends no session, as these operations are for people who have nothing but their link. Staff
 * requests go through running.as instead.
 */
const post = (operation: string, body: object) =>
  fetch(`${running.address}/documentInstance/${operation}`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(body),
  });
const dataOf = async <T>(response: Response) => ((await response.json()) as { data: T }).data;
/**
 * Links of signers and viewers have the same two parts, but the two operations expect them under
 * different names, hence open and view.
 */
const open = ([documentUUID, signerUUID]: string[]) =>
  post('getDocumentInstanceFromUUID', { documentUUID, signerUUID });
const view = ([documentInstanceUUID, documentAuthorizedViewerUUID]: string[]) =>
  post('viewDocumentByUUID', { documentInstanceUUID, documentAuthorizedViewerUUID });
/**
 * Submits the form as the holder of the link and returns just the status. The displayHTML is a
 * text that must not reach the PDF, as the first test checks. Since more is spread last, a test
 * can replace the signature or add a printed name.
 */
const sign = async (
  [documentUUID, signerUUID]: string[],
  values: Record<string, string> = { plate: 'X' },
  more = {},
) => {
  const inputs = Object.entries(values).map(([name, value]) => ({ name, value }));
  return (
    await post('saveDocumentInstanceSignature', {
      documentUUID,
      signerUUID,
      displayHTML: 'Forged',
      inputs,
      signature,
      ...more,
    })
  ).status;
};

/**
 * Reads the first page only. The text comes in pieces that are joined with spaces, so a space can
 * appear inside a word; tests therefore allow for one or remove them.
 */
async function read(pdf: Response) {
  const page = await (await getDocument({ data: await pdf.arrayBuffer(), verbosity: 0 }).promise).getPage(1);
  const text = (await page.getTextContent()).items.map((item) => ('str' in item ? item.str : '')).join(' ');
  // Counts how often a picture is painted, so one signature image drawn for three signers counts
  // as three.
  const pictures = (await page.getOperatorList()).fnArray.filter((step) => step === OPS.paintImageXObject).length;
  return { text: text.replace(/\s+/g, ' '), pictures };
}

/** Creates a template with these options and sends the document. The first address is that of the primary signer. */
async function send(options: Partial<CustomerDocument>, [primary, ...others]: string[], more = {}) {
  // The options come last and so win over these defaults, for example requireSignature: false.
  const template = { documentName: 'Lease', documentHTML, requireSignature: true, multipleSigners: true, ...options };
  const { data: saved } = await manager().call<CustomerDocument>('/documents/saveDocument', template);
  const message = storedMessages(running.server.store).by('Description', 'Please sign')[0]!.id;
  // Spreading the saved template carries its id and flags into the request. With an empty list of
  // addresses primarySigner is undefined, and since more comes last it can replace people or turn
  // off sending.
  const request = {
    ...saved,
    customerGuestInstanceId: stay().id,
    primarySigner: primary && { email: primary },
    secondarySigners: others.map((email) => ({ email })),
    documentInstanceAuthorizedViewers: [{ email: 'viewer@example.test' }],
    customermessageId: message,
    viewerCustomerMessageId: message,
    sendDocument: true,
    ...more,
  };
  const { status, data } = await manager().call<DocumentInstance | undefined>(
    '/documentInstance/saveDocumentInstance',
    request,
  );
  // A refused request has no document, so its id becomes 0. The request is returned so that tests
  // can send it again with changes.
  return { status, id: data?.documentInstanceId ?? 0, request };
}

test("the PDF contains all signers who submit at the same time, and the server's own text", async () => {
  const { id } = await send({}, ['a@example.test', 'b@example.test', 'c@example.test']);
  // Signers are invited one after the other: the second has no letter until the first has signed.
  expect(linkOf('b@example.test')).toEqual([]);
  // An entry that looks like markup and like a field at once. It has to stay plain text on the
  // next signer's page and in the PDF.
  const typed = '<b>[input|text|x|y]</b>';
  expect(await sign(linkOf('a@example.test'), { plate: typed })).toBe(200);
  const [second, third] = [linkOf('b@example.test'), linkOf('c@example.test')];
  expect((await dataOf<PublicDocumentInstance>(await open(second))).displayHTML).not.toMatch(/<b>|\[input\|text\|x/);

  // The third signer submits twice while the second submits too. Both people must be accepted and
  // the repeated submission refused, whichever of the two arrives first; sorting the statuses
  // makes the order irrelevant.
  const statuses = await Promise.all([
    sign(second, { plate: 'BBB' }),
    sign(third, { plate: 'CCC' }),
    sign(third, { plate: 'CCC' }),
  ]);
  expect(statuses.sort()).toEqual([200, 200, 409]);
  // Status 4 is reached once the last signer is through, and there is a single, unencrypted file.
  expect(await listed(id)).toMatchObject({ documentInstanceStatusId: 4, files: [{ encrypted: 0 }] });
  const [copy] = await dataOf<SubmittedDocumentFile[]>(await view(linkOf('viewer@example.test')));
  const { text, pictures } = await read(await fetch(`${running.address}/upload/secure/${copy!.documentFile}`));
  for (const part of ['[see annex]', contactOf(running.server.store, stay()).lastName, 'BBB', 'CCC'])
    expect(text).toContain(part);
  // Spaces are removed because the PDF may split the entry into pieces; the entry itself has none.
  expect(text.replaceAll(' ', '')).toContain(typed);
  // Three pictures are the three signatures, so the image from the server's path was not drawn.
  expect([text.includes('Forged'), pictures]).toEqual([false, 3]);
});

test('secret values are only in the encrypted copy, also after a counter-signature', async () => {
  const { store, files } = running.server;
  // Asks for both copies, and for a counter-signature that a member of staff adds later.
  const options = { encryptDocument: true, includeUnencrypted: true, counterSign: true, counterSignManually: true };
  // The request turns encryption off, yet an encrypted copy is expected below: the template's
  // setting decides.
  const { id } = await send(options, ['a@example.test'], { encryptDocument: false });
  expect(
    await sign(linkOf('a@example.test'), {
      plate: 'AB-12',
      card,
      photo: `<img src="${signature}" style="max-width: 90%;">`,
    }),
  ).toBe(200);
  // The entry for this document that has no status yet is the one to be counter-signed, and its id
  // is what the operation expects as orderId.
  const order = journeyEntries(store).find(({ details, status }) => details.documentInstanceId === id && !status)!;
  const counter = {
    orderId: order.id,
    counterSignature: signature,
    counterSignatureData: '[{}]',
    counterSignaturePrint: 'Morgan',
  };
  expect((await manager().call('/documentInstance/saveCounterSignature', counter)).status).toBe(200);

  const link = linkOf('viewer@example.test');
  // The encrypted copy comes first in the list, the plain one second.
  const [encrypted, plain] = await dataOf<SubmittedDocumentFile[]>(await view(link));
  // The viewer's letter holds a code of six digits, which is needed in addition to the link.
  const code = /\d{6}/.exec(lastLetter('viewer@example.test'))![0];
  const decrypt = (encryptCode: string) =>
    post('getDecryptedDocument/', { ...encrypted, documentAuthorizedViewerUUID: link[1], encryptCode });
  const redacted = await read(await fetch(`${running.address}/upload/secure/${plain!.documentFile}`));
  // The two pictures are the signature and the counter-signature; the photo is missing because its
  // field is redacted. The optional space after the hyphen allows for a line or text break in
  // AB-12.
  expect(redacted).toEqual({ text: expect.stringMatching(/AB-\s?12.*redacted.*Morgan/), pictures: 2 });
  expect(redacted.text).not.toContain('4111');
  // With the right code the card number is readable and the photo makes a third picture.
  expect(await read(await decrypt(code))).toEqual({ text: expect.stringContaining(card), pictures: 3 });

  // Gathers the places where an entered value could be left behind: the rows of documents, people
  // and journey, the letters, and the page that the signer sees after signing.
  const rows = [documentInstances, documentPeople, journeyEntries].map((collection) => [...collection(store).all()]);
  const shown = await (await open(linkOf('a@example.test'))).text();
  expect(JSON.stringify([rows, running.server.outbox.newestFirst(), shown])).not.toContain(card);
  // Read as latin1, each byte becomes one character, so the binary contents can be searched for
  // the beginning of a PDF and for the card number.
  for (const file of store.collection<StoredFile>('files').filter(({ fileName }) => fileName.endsWith('.enc')))
    expect((await buffer(files.read(file))).toString('latin1')).not.toMatch(/%PDF|4111 1111/);

  // Loading the page again doesn't allow more guesses.
  for (let tries = 0; tries < 5; tries++) expect((await view(link), await decrypt('guess')).status).toBe(403);
  // After five wrong guesses even the code that worked before is refused, with 429 instead of 403.
  expect((await decrypt(code)).status).toBe(429);
});

test('a counter-signature in the template is added to the signed PDF automatically', async () => {
  const counter = { counterSignature: signature, counterSignatureData: '[{}]', counterSignaturePrint: 'Morgan' };
  // Without counterSignManually nobody has to act: the drawing and name stored in the template go
  // into the PDF as soon as the signer is done.
  await send({ counterSign: true, ...counter }, ['a@example.test']);
  expect(await sign(linkOf('a@example.test'))).toBe(200);
  const [copy] = await dataOf<SubmittedDocumentFile[]>(await view(linkOf('viewer@example.test')));
  const pdf = await fetch(`${running.address}/upload/secure/${copy!.documentFile}`);
  // One picture is the signer's, the other the counter-signature.
  expect(await read(pdf)).toEqual({ text: expect.stringContaining('Morgan'), pictures: 2 });
});

test("guessed, foreign and voided links don't work", async () => {
  await send({}, ['other@example.test']);
  // Two documents are sent so that the links can be mixed: each part is real, but they don't
  // belong together.
  const { id, request } = await send({}, ['a@example.test']);
  const [[document, signer], [foreign]] = [linkOf('a@example.test'), linkOf('other@example.test')] as [
    string,
    string,
  ][] as [[string, string], [string]];
  // Takes the last person of the document, which relies on viewers being stored after signers.
  const viewer = documentPeople(running.server.store).by('instanceId', id).at(-1)!.uuid;
  // Tries a link without a person, with an invented one, with the signer of another document and
  // with a viewer in the signer's place. The answer is the same 404 each time, so it doesn't tell
  // which part was wrong.
  for (const link of [[document], [document, 'guess'], [foreign, signer], [document, viewer]])
    expect([(await open(link)).status, await sign(link)]).toEqual([404, 404]);
  // The same for viewing, where a signer isn't accepted as a viewer either.
  for (const link of [[document], [document, signer], [foreign, viewer]]) expect((await view(link)).status).toBe(404);
  // Staff must not find either part of a signer's link in the list, as together they are enough to
  // sign.
  expect(JSON.stringify(await listed(id))).not.toMatch(new RegExp(`${document}|${signer}`));

  // A document that has been sent can't be saved again as if it were a draft.
  expect(
    (await manager().call('/documentInstance/saveDocumentInstance', { ...request, documentInstanceId: id })).status,
  ).toBe(409);
  // Status 5 marks a document as void.
  const voiding = { documentInstanceId: id, documentInstanceStatusId: 5 };
  const statuses = [];
  // The front desk has to come last, as its request succeeds and voids the document. Before it,
  // one user lacks the right and gets 403, while the limited user and the one of another customer
  // get 404, as if the document didn't exist.
  for (const name of ['contacts@demo.test', 'travel@northwind.test', 'admin@other.test', 'frontdesk@demo.test'])
    statuses.push((await running.as(name).call('/documentInstance/updateDocumentInstanceStatus', voiding)).status);
  expect(statuses).toEqual([403, 404, 404, 200]);
  // The links were valid until now, so the 404 comes from the voiding.
  expect([
    (await open([document, signer])).status,
    await sign([document, signer]),
    (await view([document, viewer])).status,
  ]).toEqual([404, 404, 404]);
});

test('a document that is voided while somebody signs it stays void', async () => {
  const { id: documentInstanceId } = await send({}, ['a@example.test']);
  // Not awaited, so that the voiding below overlaps with the signing. The signature must then be
  // refused and the status stay 5, rather than the later write bringing the document back.
  const signing = sign(linkOf('a@example.test'));
  const voiding = { documentInstanceId, documentInstanceStatusId: 5 };
  await manager().call('/documentInstance/updateDocumentInstanceStatus', voiding);
  expect([await signing, (await listed(documentInstanceId)).documentInstanceStatusId]).toEqual([404, 5]);
});

test("the invitation in the journey doesn't contain the personal link", async () => {
  const { store } = running.server;
  const link = linkToken('Document Link');
  // The id is left out so that insert creates a second message instead of reusing that of the
  // sample.
  const { id: _id, ...sample } = storedMessages(store).by('Description', 'Please sign')[0]!;
  // Puts the placeholder after [url], in plain text and in the address of an anchor; the subject
  // below holds it too. Each of these is a place where the real link could end up in the journey.
  const emailText = `<p>Sign [url]${link} or ${link} or <a href="${link}">here</a></p>`;
  const message = storedMessages(store).insert({ ...sample, Description: 'Links', emailSubject: link, emailText });
  await send({}, ['a@example.test'], { customermessageId: message.id });
  const parts = linkOf('a@example.test');
  // Signing works, so the letter itself did contain the real link.
  expect(await sign(parts)).toBe(200);

  const journey = journeyEntries(store).by('subject', `stay ${stay().id}`);
  // Finding any single part of the signer's or the viewer's link is enough to fail.
  expect(JSON.stringify(journey)).not.toMatch(new RegExp([...parts, ...linkOf('viewer@example.test')].join('|')));
  expect(journey.find(({ details }) => details.message === 'Links')!.details.emailText).toContain(
    '<p>Sign (personal link) or (personal link) or',
  );
});

test('only users who may open encrypted documents can add viewers to them', async () => {
  const desk = async (operation: string, body: object) =>
    (await running.as('frontdesk@demo.test').call(`/documentInstance/${operation}`, body)).status;
  const { id, request } = await send({ encryptDocument: true }, ['a@example.test']);
  const sent = await listed(id);
  // Keeps the present viewers and adds one, as a user would who wants to read the document at a
  // private address.
  const withOwn = [...sent.documentInstanceAuthorizedViewers!, { email: 'private@example.test' }];
  const plain = await listed((await send({}, ['a@example.test'], { sendDocument: false })).id);
  // The three refused ways are a new encrypted document with a viewer, a further viewer on an
  // existing one, and a plain draft with viewers that is switched to the encrypted template.
  expect([
    await desk('saveDocumentInstance', request),
    await desk('saveDocumentInstanceViewers', { ...sent, documentInstanceAuthorizedViewers: withOwn }),
    await desk('saveDocumentInstance', { ...plain, customerDocumentId: request.customerDocumentId }),
  ]).toEqual([403, 403, 403]);
  // Allowed are an encrypted document without viewers, saving the viewers unchanged, and adding
  // one to a document that isn't encrypted.
  expect([
    await desk('saveDocumentInstance', { ...request, documentInstanceAuthorizedViewers: [] }),
    await desk('saveDocumentInstanceViewers', sent),
    await desk('saveDocumentInstanceViewers', { ...plain, documentInstanceAuthorizedViewers: withOwn }),
  ]).toEqual([200, 200, 200]);
});

test("a viewer of an encrypted document keeps the entered address when the contact's address changes", async () => {
  const { store } = running.server;
  const { id: _id, ...contact } = contactOf(store, stay());
  const { id: guestmasterId } = contacts(store).insert({ ...contact, email: 'reader@example.test' });
  const viewers = { documentInstanceAuthorizedViewers: [{ email: 'reader@example.test', guestmasterId }] };
  // Sends a document with the contact as its viewer and returns the address that the list then
  // shows for that viewer.
  const shownFor = async (options: object) =>
    (await listed((await send(options, ['a@example.test'], viewers)).id)).documentInstanceAuthorizedViewers![0]!.email;
  // Changed before the documents are sent, so the entered address differs from the contact's in
  // both cases.
  contacts(store).update(guestmasterId, { email: 'private@example.test' });
  // With encryption the entered address stays, so changing a contact can't redirect the document.
  // Without it, the contact's present address is used.
  expect([await shownFor({ encryptDocument: true }), await shownFor({})]).toEqual([
    'reader@example.test',
    'private@example.test',
  ]);
});

test("a viewer without an address doesn't block other changes, but a signer without one is refused by name", async () => {
  const { store } = running.server;
  const { id: _id, ...guest } = contactOf(store, stay());
  const { id: guestmasterId } = contacts(store).insert({ ...guest, firstName: 'Ann', lastName: 'Lee' });
  const person = { firstName: 'Ann', lastName: 'Lee', email: guest.email, guestmasterId };
  // The same contact is a viewer of a sent document and the second signer of a draft, to compare
  // the two roles.
  const viewed = await send({}, ['a@example.test'], { documentInstanceAuthorizedViewers: [person] });
  const draft = await send({}, ['a@example.test'], { secondarySigners: [person], sendDocument: false });
  // Removed only after both documents are saved, because the point is a person who loses the
  // address later.
  contacts(store).update(guestmasterId, { email: null });

  const { documentInstanceAuthorizedViewers: viewers, ...sent } = await listed(viewed.id);
  // Ann stays among the viewers without an address; adding somebody else must still work.
  const more = { ...sent, documentInstanceAuthorizedViewers: [...viewers!, { email: 'new@example.test' }] };
  expect((await manager().call('/documentInstance/saveDocumentInstanceViewers', more)).status).toBe(200);
  // Sending the draft now needs Ann's signature, so it fails, and the message names her so that
  // staff know whose address to enter.
  const again = { ...(await listed(draft.id)), sendDocument: true };
  const { error } = await manager().call('/documentInstance/saveDocumentInstance', again);
  expect(error).toBe('Ann Lee has no e-mail address');
});

test('only contacts whom the user may see can be signers or viewers, because the document shows their addresses', async () => {
  const { store } = running.server;
  // A draft may have neither signers nor viewers. Its request serves as the base to which named
  // adds one person.
  const { request } = await send({}, [], { sendDocument: false, documentInstanceAuthorizedViewers: [] });
  const limited = running.as('travel@northwind.test');
  const [own] = ownStays.list({ store, user: limited.user });
  // Tries the contact as a signer and then as a viewer, and returns both statuses in that order.
  const named = async (who: typeof limited, guestmasterId: number) => {
    const person = { email: 'a@example.test', guestmasterId };
    const statuses = [];
    for (const people of [{ primarySigner: person }, { documentInstanceAuthorizedViewers: [person] }]) {
      // The stay is one that the limited user may see, so a 404 is due to the contact and not to
      // the stay.
      const body = { ...request, customerGuestInstanceId: own!.id, ...people };
      statuses.push((await who.call('/documentInstance/saveDocumentInstance', body)).status);
    }
    return statuses;
  };
  expect(await named(limited, own!.contactId)).toEqual([200, 200]);
  // This contact belongs to the stay that the travel user can't find; the manager may choose the
  // same contact.
  expect(await named(limited, stay().contactId)).toEqual([404, 404]);
  expect(await named(manager(), stay().contactId)).toEqual([200, 200]);
  // Even a manager can't choose a contact of another customer.
  expect(await named(manager(), contacts(store).by('customerId', 2)[0]!.id)).toEqual([404, 404]);
});

test('only users who may open encrypted documents can make a secret field visible in the plain copy', async () => {
  const { id, request } = await send({ encryptDocument: true }, ['a@example.test'], { sendDocument: false });
  // The same template, except that the card number would no longer be redacted in the plain copy.
  const unmarked = documentHTML.replace('Card|optional|redacted', 'Card|optional');
  const save = async (name: string, html: string) => {
    // Reads the document anew before each save, so that each one builds on what the last accepted
    // save stored.
    const body = { ...(await listed(id)), customerDocumentId: request.customerDocumentId, documentHTML: html };
    return (await running.as(name).call('/documentInstance/saveDocumentInstance', body)).status;
  };
  // The order matters. The front desk may not unmark the card, may remove it, but may not bring it
  // back unmarked in a second step. Once the manager has unmarked it, the front desk can edit the
  // rest of the text.
  expect([
    await save('frontdesk@demo.test', unmarked),
    await save('frontdesk@demo.test', '<p>Without the card</p>'),
    await save('frontdesk@demo.test', unmarked),
    await save('manager@demo.test', unmarked),
    await save('frontdesk@demo.test', `${unmarked}<p>Welcome</p>`),
  ]).toEqual([403, 200, 403, 200, 200]);
});

/** A PNG of 100 kB that has 100 million pixels. */
const hugePicture = (() => {
  // Builds one PNG chunk: the length of the contents alone, the kind, the contents, and four zero
  // bytes in the place of the checksum.
  const chunk = (kind: string, contents: Buffer) => {
    const length = Buffer.alloc(4);
    length.writeUInt32BE(contents.length);
    return Buffer.concat([length, Buffer.from(kind), contents, Buffer.alloc(4)]);
  };
  const head = Buffer.from('00002710000027100800000000', 'hex');
  // 99 million equal bytes compress very well, so the file stays small although its picture is
  // huge. A limit on the length of the text alone would let it through.
  const chunks = [
    chunk('IHDR', head),
    chunk('IDAT', deflateSync(Buffer.alloc(99_000_000))),
    chunk('IEND', Buffer.alloc(0)),
  ];
  return `data:image/png;base64,${Buffer.concat([Buffer.from('89504e470d0a1a0a', 'hex'), ...chunks]).toString('base64')}`;
})();

// Each row has the entries and, if needed, other parts of the request to replace. A plate of one
// space counts as missing. The wrong card number differs in its last digit, which makes the check
// sum 31 instead of 30, no longer a multiple of ten.
test.each<[string, Record<string, string>, object?]>([
  ['a required entry is missing', { plate: ' ' }],
  ['the card number is wrong', { plate: 'X', card: '4111 1111 1111 1112' }],
  ['a picture is an address', { plate: 'X', photo: '<img src="/etc/hostname">' }],
  ['the signature is no picture', { plate: 'X' }, { signature: 'data:image/png;base64,iVBORw0KGgo=' }],
  ['the signature unfolds into a huge picture', { plate: 'X' }, { signature: hugePicture }],
  ['a photo unfolds into a huge picture', { plate: 'X', photo: `<img src="${hugePicture}">` }],
  ['the name is missing', { plate: 'X' }, { printedName: '' }],
])('a signature is refused when %s', async (_why, values, more) => {
  // The printed name is required in all rows so that the last one can leave it out.
  const { id } = await send({ requirePrintedName: true }, ['a@example.test']);
  // Ann is filled in first and more may replace her, so the other rows can't fail for want of a
  // name.
  expect(await sign(linkOf('a@example.test'), values, { printedName: 'Ann', ...more })).toBe(400);
  // The document still has the status of one that waits for signatures, so the signer can try
  // again.
  expect((await listed(id)).documentInstanceStatusId).toBe(2);
});

test('a document without a reachable signer is not sent, and one that needs no signature is complete at once', async () => {
  const { store } = running.server;
  // Compared after the refused requests, to show that they leave no half-made document behind.
  const count = documentInstances(store).size;
  // Another contact than that of the stay, because stay() looks for one that accepts messages and
  // would otherwise pick a different stay from here on.
  const silent = contacts(store).update(
    contacts(store).find(({ id, customerId }) => customerId === 1 && id !== stay().contactId)!.id,
    { sendMessages: 0 },
  );
  expect((await send({}, [])).status).toBe(400);
  // The entered address doesn't help if the contact it belongs to doesn't accept messages.
  expect((await send({}, [], { primarySigner: { email: 'a@example.test', guestmasterId: silent.id } })).status).toBe(
    400,
  );
  expect(documentInstances(store).size).toBe(count);

  const { id } = await send({ requireSignature: false }, []);
  // Nobody has to sign, so the PDF exists as soon as the document is sent.
  expect(await listed(id)).toMatchObject({ documentInstanceStatusId: 4, files: [{ encrypted: 0 }] });
  // The guest of the stay gets a link to read the document although no signer was named.
  expect((await open(linkOf(contactOf(store, stay()).email!))).status).toBe(200);

  const before = linkOf('viewer@example.test');
  // Replaces the list of viewers rather than adding to it, so the first viewer's link must stop
  // working.
  const update = { ...(await listed(id)), documentInstanceAuthorizedViewers: [{ email: 'late@example.test' }] };
  await manager().call('/documentInstance/saveDocumentInstanceViewers', update);
  expect([(await view(before)).status, (await view(linkOf('late@example.test'))).status]).toEqual([404, 200]);
});

test('the second signer is invited once, at the present address, and nobody can sign for a cancelled stay', async () => {
  const { store } = running.server;
  const twice = { status: 400, id: 0, request: expect.anything() };
  // The addresses differ only in case and count as the same person, who can't sign twice.
  expect(await send({}, ['a@example.test', 'A@example.test'])).toEqual(twice);

  // Clearing the id lets the copy of the guest become a contact of its own.
  const { id: guestmasterId } = contacts(store).insert({
    ...contactOf(store, stay()),
    id: undefined,
    email: 'typo@example.test',
  });
  const asContact = { secondarySigners: [{ email: 'typo@example.test', guestmasterId }] };
  await send({}, ['a@example.test'], asContact);
  // Corrected after sending but before the second signer's turn, so the invitation has to look up
  // the address at the time it goes out.
  contacts(store).update(guestmasterId, { email: 'right@example.test' });
  await sign(linkOf('a@example.test'));
  expect([linkOf('typo@example.test'), linkOf('right@example.test')]).toEqual([
    [],
    expect.objectContaining({ length: 2 }),
  ]);

  const { id, statusFlag } = stay();
  await send({}, ['a@example.test', 'last@example.test']);
  const first = linkOf('a@example.test');
  // Cancels the stay for just two requests and then restores its status, because the same stay is
  // used by the steps and tests that follow.
  const whenCancelled = async (link: string[]) => {
    stays(store).update(id, { statusFlag: 5 });
    const statuses = [(await open(link)).status, await sign(link)];
    stays(store).update(id, { statusFlag });
    return statuses;
  };
  // The signature is still due, so cancelling hides the document completely.
  expect(await whenCancelled(first)).toEqual([404, 404]);
  expect(await sign(first)).toBe(200);
  // Signed documents can still be read.
  expect(await whenCancelled(first)).toEqual([200, 409]);
  // This signer has been invited but hasn't signed, so the document is hidden from them although
  // the first signer can read it.
  expect(await whenCancelled(linkOf('last@example.test'))).toEqual([404, 404]);
});

test('two signers with the same e-mail address each get their own link and reminder', async () => {
  const { store } = running.server;
  const guest = contactOf(store, stay());
  // A second contact with the guest's address, as when a couple shares one mailbox.
  const partner = contacts(store).insert({ ...guest, id: undefined, firstName: 'Bo' });
  const [ann, bo] = [guest, partner].map(({ id, email, firstName }) => ({ email, firstName, guestmasterId: id }));
  const together = (...secondarySigners: object[]) => send({}, [], { primarySigner: ann, secondarySigners });
  // Sharing an address is fine for two different contacts. Refused are the same contact twice, and
  // an entry that has just the address and so can't be told apart from the first signer.
  expect([(await together(bo!, bo!)).status, (await together({ email: guest.email })).status]).toEqual([400, 400]);

  const { id, status } = await together(bo!);
  // The first signature is Ann's. It causes Bo's invitation, which goes to the same address and is
  // then the newest letter.
  expect([status, await sign(linkOf(guest.email!))]).toEqual([200, 200]);
  // Sends the message with the signing link to one contact, as staff would from that contact's
  // page.
  const remind = async (guestMasterId: number) => {
    const customerMessageId = storedMessages(store).by('Description', 'Please sign')[0]!.id;
    const request = { guestMasterId, customerMessageId, overrideRecipients: [{ recipientIsGuest: 1 }] };
    return (await manager().call('/guestMessages/pushMessageToGuest', request)).status;
  };
  // Ann has already signed and has nothing left to be reminded of, while Bo still has.
  expect([await remind(guest.id), await remind(partner.id)]).toEqual([400, 200]);
  // The link itself doesn't tell whose it is, but its page does.
  const opened = await dataOf<PublicDocumentInstance>(await open(linkOf(guest.email!)));
  expect(opened.currentSigner).toMatchObject({ status: 'waiting', firstName: 'Bo' });
  // The link now comes from Bo's reminder, so this is the second signature and completes the
  // document.
  expect(await sign(linkOf(guest.email!))).toBe(200);
  expect(await listed(id)).toMatchObject({ documentInstanceStatusId: 4 });
});

test('a message to many guests sends the signing link only to those who have a document to sign', async () => {
  const { store } = running.server;
  const message = storedMessages(store).by('Description', 'Please sign')[0]!;
  const { email } = contactOf(store, stay());
  const remind = async () => {
    const { data } = await manager().call<{ result: SendOutcomes }>('/guestMessages/pushMessageToSelectedGuests', {
      CustomerMessageId: message.id,
      emailText: '<p>Still waiting:</p>',
      setRecipients: [{ customerguestinstanceId: stay().id }],
    });
    // Returns the reasons of the failures, so an empty list means that the message went to
    // everybody chosen.
    return data.result.fail.map((outcome) => outcome.message);
  };
  // Documents left by earlier tests could still wait for this guest and would make the first
  // reminder succeed.
  for (const { id } of documentInstances(store).by('stayId', stay().id)) documentInstances(store).remove(id);
  // The guest is the second signer and so has nothing to sign until the first one is done.
  await send({}, ['a@example.test', email!]);
  expect(await remind()).toEqual(['This guest has no document to sign']);
  await sign(linkOf('a@example.test'));
  expect(await remind()).toEqual([]);
  expect(lastLetter(email!)).toContain('Still waiting');
  // The reminder's text in the request holds no link, yet the letter has one that works.
  expect(await sign(linkOf(email!))).toBe(200);
  // Having signed, the guest is again somebody without a document to sign.
  expect(await remind()).toHaveLength(1);
});

test.each(['stay', 'contact'])(
  'a message from the page of a %s contains the link to the document that the guest has to sign',
  async (kind) => {
    const { store } = running.server;
    const message = storedMessages(store).by('Description', 'Please sign')[0]!;
    const { id, email } = contactOf(store, stay());
    // The page of a stay sends the id of the stay, that of a contact the id of the person; both
    // must lead to the same document.
    const target = kind === 'stay' ? { customerGuestInstanceId: stay().id } : { guestMasterId: id };
    // Returns the error next to the result, as a refused request has no data to read the result
    // from.
    const ask = async <T>(operation: string, more: object = {}) => {
      const request = { ...target, customerMessageId: message.id, ...more };
      const { data, error } = await manager().call<{ result: T }>(`/guestMessages/${operation}`, request);
      return { error, result: data?.result };
    };
    const nothing = 'This guest has no document to sign';
    // Removes the documents of all stays, so that nothing from earlier tests waits for the guest.
    for (const { id } of documentInstances(store).all()) documentInstances(store).remove(id);
    await send({}, ['a@example.test', email!]);
    expect((await ask('previewMessage')).error).toBe(nothing);
    // Sending is refused for the same reason as the preview, so skipping the preview makes no
    // difference.
    expect((await ask('pushMessageToGuest', { overrideRecipients: [{ recipientIsGuest: 1 }] })).error).toBe(nothing);
    await sign(linkOf('a@example.test'));

    const { result } = await ask<MessagePreview>('previewMessage');
    expect(result).toMatchObject({ sendEmailMessage: 1, setRecipients: [{ username: email }] });
    // Staff who could read the link in the preview could sign in the guest's name.
    expect(result!.emailText).not.toContain('/document/');
    // Staff edit the text of the preview, which doesn't hold the link, and send it back. The
    // server has to put the link in when the letter goes out.
    const edited = {
      emailTextEdited: `<p>Once more:</p>${result!.emailText}`,
      overrideRecipients: result!.setRecipients,
    };
    const copy = { additionalRecipients: [{ username: 'curious@example.test' }] };
    // One further recipient is enough to refuse the message, since that person would get the
    // guest's link.
    expect((await ask('pushMessageToGuest', { ...edited, ...copy })).error).toContain('personal link');
    expect((await ask<SendOutcomes>('pushMessageToGuest', edited)).result).toMatchObject({ success: [{}], fail: [] });
    // The pattern allows no square bracket anywhere, so no placeholder may be left beside the
    // link.
    expect(lastLetter(email!)).toMatch(/^Once more:[^[]*\/document\/sign\/[^[]*$/);
    expect(await sign(linkOf(email!))).toBe(200);
    expect((await ask('previewMessage')).error).toBe(nothing);
  },
);

test('a chosen signer is resolved to a person, with an e-mail address if there is one', async () => {
  const { user } = manager();
  const { id, email } = contactOf(running.server.store, stay());
  // Each entry says through from where the person comes from: a typed address, a contact, a user,
  // or the guest of the stay. The invalid address and the user of another customer are there to
  // show what can't be resolved.
  const secondarySigners = [
    { from: 1, email: 'a@example.test' },
    { from: 1, email: 'no address' },
    { from: 2, guestmasterId: id },
    { from: 4, userId: user.id },
    { from: 4, userId: running.as('admin@other.test').user.id },
    { from: 5, email: 'left@example.test' },
  ];
  const { data } = await manager().call<DocumentSigner[]>('/documentInstance/documentInstanceSignerInfo', {
    secondarySigners,
    customerGuestInstanceId: stay().id,
  });
  // The answers keep the order of the entries, with null where no address was found. For the last
  // one, the typed address is ignored in favour of the guest's.
  expect(data.map((signer) => signer.email ?? null)).toEqual([
    'a@example.test',
    null,
    email,
    user.username,
    null,
    email,
  ]);

  const limited = running.as('travel@northwind.test');
  const [own] = ownStays.list({ store: running.server.store, user: limited.user });
  // The stay is within this user's reach, so the empty answer is about the manager, whose address
  // the user doesn't get to see.
  const asked = { secondarySigners: [{ from: 4, userId: user.id }], customerGuestInstanceId: own!.id };
  expect((await limited.call('/documentInstance/documentInstanceSignerInfo', asked)).data).toEqual([{}]);
});
