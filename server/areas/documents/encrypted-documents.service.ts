import { createCipheriv, createDecipheriv, randomBytes, randomInt } from 'node:crypto';
import { Readable } from 'node:stream';
import { buffer } from 'node:stream/consumers';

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

/** Where a submitted document lies whose contents only a mailed code opens. One of the two ids names it. */
export interface EncryptedDocument extends Stored {
  customerId: number;
  submittedDocumentId: number | null;
  documentInstanceId: number | null;
  storedName: string;
  fileName: string;
  key: string;
}

interface AccessCode extends Stored {
  documentId: number;
  userId: number;
  digest: string;
  until: number;
  triesLeft: number;
}

const documents = (store: Store) => store.collection<EncryptedDocument>('encryptedDocuments');
const ownDocuments = new Owned('document', documents, {
  reach:
    (asker) =>
    ({ documentInstanceId }) =>
      !companyLimit(asker) || Boolean(ownInstances.find(asker, documentInstanceId)),
});
const codes = (store: Store) => store.collection<AccessCode>('documentAccessCodes');

const cipher = 'aes-256-gcm';
const codeLife = 10 * 60_000;
const tries = 5;

type Details = Pick<EncryptedDocument, 'customerId' | 'submittedDocumentId' | 'documentInstanceId' | 'fileName'>;

/**
 * Writes a file that is unreadable, also for those who may fetch the customer's other files.
 * Gives the step that makes it the one which its ids open.
 */
export async function keepEncrypted(
  server: Server,
  details: Details,
  contents: Buffer,
): Promise<() => EncryptedDocument> {
  const { key, encrypted } = encrypt(contents);
  const { customerId, fileName } = details;
  const file = await server.files.save(Readable.from([encrypted]), {
    originalName: `${fileName}.enc`,
    customerId,
    secure: true,
  });
  return () => documents(server.store).insert({ ...details, storedName: file.fileName, key });
}

export function addEncryptedSample({ files, store }: Server, details: Details, contents: Buffer): void {
  const { key, encrypted } = encrypt(contents);
  const { fileName } = files.addSample(encrypted, `${details.fileName}.enc`, details.customerId, true);
  documents(store).insert({ ...details, storedName: fileName, key });
}

function encrypt(contents: Buffer) {
  const [key, start] = [randomBytes(32), randomBytes(12)];
  const encryption = createCipheriv(cipher, key, start);
  const encrypted = Buffer.concat([start, encryption.update(contents), encryption.final(), encryption.getAuthTag()]);
  return { key: key.toString('base64'), encrypted };
}

const whichDocument = { submittedDocumentId: field.id().optional(), documentInstanceId: field.id().optional() };
const withCode = { ...whichDocument, encryptCode: field.text(40).or('') };

export function addEncryptedDocuments(server: Server): void {
  server.post('/documents/createEncrpytCode', 'encryptedDocuments', whichDocument, (call) =>
    sendAccessCode(server, call),
  );
  server.post('/documents/getDecryptedDocument', 'encryptedDocuments', withCode, (call) => openWithCode(server, call));
}

/** Mails the user a code for the document; an earlier one no longer opens it. */
function sendAccessCode({ store, outbox }: Server, call: Call<typeof whichDocument>) {
  const { user } = call;
  const document = named(call);
  const code = String(randomInt(1_000_000)).padStart(6, '0');
  for (const { id } of ownCodes(store, call, document)) codes(store).remove(id);
  const digest = tokenDigest(code);
  codes(store).insert({
    documentId: document.id,
    userId: user.id,
    digest,
    until: Date.now() + codeLife,
    triesLeft: tries,
  });
  outbox.send({
    channel: 'E-mail',
    to: user.username,
    subject: `Access code for ${document.fileName}`,
    text: `Your code is ${code}. It opens the document for 10 minutes.`,
  });
  return { status: 'sent' };
}

function openWithCode({ store, files }: Server, call: Call<typeof withCode>) {
  const document = named(call);
  const code = ownCodes(store, call, document)[0];
  if (!code || code.until < Date.now() || !code.triesLeft)
    throw new Refusal(403, 'This code has expired. Please ask for a new one.');
  if (code.digest !== tokenDigest(call.sent.encryptCode)) {
    codes(store).update(code.id, { triesLeft: code.triesLeft - 1 });
    return new Refusal(403, 'Invalid code');
  }
  return decrypt(files, document);
}

async function decrypt(files: Server['files'], document: EncryptedDocument) {
  const stored = await buffer(files.read(files.find(document.storedName)!));
  const decryption = createDecipheriv(cipher, Buffer.from(document.key, 'base64'), stored.subarray(0, 12));
  decryption.setAuthTag(stored.subarray(-16));
  const contents = Buffer.concat([decryption.update(stored.subarray(12, -16)), decryption.final()]);
  const headers = files.headers({ mediaType: 'application/pdf', originalName: document.fileName });
  return () => new Download(contents, { ...headers, 'cache-control': 'private, no-store' });
}

function named(call: Call<typeof whichDocument>): EncryptedDocument {
  const by = (key: keyof typeof whichDocument) => (call.sent[key] ? ownDocuments.by(call, key, call.sent[key]) : []);
  // The newest: a counter-signed document takes the place of the one before.
  const found = by('submittedDocumentId').at(-1) ?? by('documentInstanceId').at(-1);
  if (!found) throw new Refusal(404, 'There is no such document');
  return found;
}

const ownCodes = (store: Store, { user }: Call, { id }: EncryptedDocument): AccessCode[] =>
  codes(store)
    .by('documentId', id)
    .filter(({ userId }) => userId === user.id);
