import { randomInt } from 'node:crypto';

import { tokenDigest } from '../../platform/credentials.ts';
import { Download } from '../../platform/download.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field } from '../../platform/fields.ts';
import { Owned } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import type { Store, Stored } from '../../platform/store.ts';
import { companyLimit } from '../record-views/record-view.service.ts';
import { ownInstances } from './instances.service.ts';
import { encrypt, seal, unseal, type Sealed } from './sealed.ts';

/** The ids that can stand for a document. One of them is null. */
interface Ids {
  submittedDocumentId: number | null;
  documentInstanceId: number | null;
}

interface Details {
  customerId: number;
  fileName: string;
}

/** A submitted document that can be opened only with a code, which is sent by e-mail. */
export interface EncryptedDocument extends Stored, Sealed, Ids, Details {}

/** The person for whom a code is valid: a staff user, or a viewer of the document. */
type Holder = `${'user' | 'viewer'} ${number}`;

interface AccessCode extends Stored {
  documentId: number;
  holder: Holder;
  digest: string;
  sentAt: number;
  triesLeft: number;
}

export const encryptedDocuments = (store: Store) => store.collection<EncryptedDocument>('encryptedDocuments');
const ownDocuments = new Owned('document', encryptedDocuments, {
  reach:
    (asker) =>
    ({ documentInstanceId }) =>
      (!documentInstanceId && !companyLimit(asker)) || Boolean(ownInstances.find(asker, documentInstanceId)),
});
const codes = (store: Store) => store.collection<AccessCode>('documentAccessCodes');

const codeLife = 10 * 60_000;
const tries = 5;

/** Stores the file encrypted. Returns a function that enters it in the store under these ids. */
export async function keepEncrypted(server: Server, details: Details, contents: Buffer) {
  const sealed = await seal(server, details.customerId, details.fileName, contents);
  return (ids: Ids) => encryptedDocuments(server.store).insert({ ...details, ...ids, ...sealed });
}

export function addEncryptedSample({ files, store }: Server, details: Details & Ids, contents: Buffer): void {
  const { key, encrypted } = encrypt(contents);
  const { fileName } = files.addSample(encrypted, `${details.fileName}.enc`, details.customerId, true);
  encryptedDocuments(store).insert({ ...details, storedName: fileName, key });
}

const whichDocument = { submittedDocumentId: field.id().optional(), documentInstanceId: field.id().optional() };
const withCode = { ...whichDocument, encryptCode: field.text(40).or('') };

export function addEncryptedDocuments(server: Server): void {
  server.post('/documents/createEncrpytCode', 'encryptedDocuments', whichDocument, (call) => {
    sendAccessCode(server, named(call), `user ${call.user.id}`, call.user.username);
    return { status: 'sent' };
  });
  server.post('/documents/getDecryptedDocument', 'encryptedDocuments', withCode, (call) => {
    const document = named(call);
    const refusal = tryCode(call.store, document, `user ${call.user.id}`, call.sent.encryptCode);
    return refusal ?? decrypted(server, document).then((download) => () => download);
  });
}

export const codeOf = (store: Store, { id }: EncryptedDocument, holder: Holder): AccessCode | undefined =>
  codes(store)
    .by('documentId', id)
    .find((code) => code.holder === holder);

export const hasExpired = ({ sentAt }: AccessCode): boolean => sentAt + codeLife < Date.now();

/** Sends a new access code by e-mail. The person's earlier code for this document stops working. */
export function sendAccessCode(
  { store, outbox }: Server,
  document: EncryptedDocument,
  holder: Holder,
  to: string,
): void {
  const code = String(randomInt(1_000_000)).padStart(6, '0');
  codes(store).remove(codeOf(store, document, holder)?.id ?? 0);
  codes(store).insert({
    documentId: document.id,
    holder,
    digest: tokenDigest(code),
    sentAt: Date.now(),
    triesLeft: tries,
  });
  outbox.send({
    channel: 'E-mail',
    to,
    subject: `Access code for ${document.fileName}`,
    text: `${code} is your code. It opens the document for 10 minutes.`,
  });
}

/** Checks an access code. Returns undefined if it is right. A wrong code uses up one of the tries. */
export function tryCode(store: Store, document: EncryptedDocument, holder: Holder, typed: string): Refusal | undefined {
  const code = codeOf(store, document, holder);
  if (!code?.triesLeft || hasExpired(code)) return new Refusal(403, 'This code has expired. Please ask for a new one.');
  if (code.digest === tokenDigest(typed)) return undefined;
  codes(store).update(code.id, { triesLeft: code.triesLeft - 1 });
  return new Refusal(403, 'Invalid code');
}

export async function decrypted(server: Server, document: EncryptedDocument): Promise<Download> {
  const headers = server.files.headers({ mediaType: 'application/pdf', originalName: document.fileName });
  return new Download(await unseal(server, document), { ...headers, 'cache-control': 'private, no-store' });
}

function named(call: Call<typeof whichDocument>): EncryptedDocument {
  const by = (key: keyof typeof whichDocument) => (call.sent[key] ? ownDocuments.by(call, key, call.sent[key]) : []);
  // Take the newest one, because a counter-signed document replaces the one before.
  const found = by('submittedDocumentId').at(-1) ?? by('documentInstanceId').at(-1);
  if (!found) throw new Refusal(404, "This document doesn't exist");
  return found;
}
