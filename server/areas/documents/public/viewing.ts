import type { SubmittedDocumentFile } from '../../../../src/app/documents/public-document.model.ts';
import type { Download } from '../../../platform/download.ts';
import { field } from '../../../platform/fields.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { OpenCall, Server } from '../../../platform/server.ts';
import type { Store } from '../../../platform/store.ts';
import {
  codeOf,
  decrypted,
  encryptedDocuments,
  hasExpired,
  sendAccessCode,
  tryCode,
} from '../encrypted-documents.service.ts';
import { emailOf, type StoredInstance } from '../instances.service.ts';
import { deadLink, linked, linkPart, refuseCredential } from './links.ts';

const viewer = { documentAuthorizedViewerUUID: linkPart };

/**
 * The first part of the file name that viewers get for the plain copy. Stored files never begin with it, so the address works
 * only as long as the viewer's link.
 */
const plainCopyName = 'viewer_';

export function addViewing(server: Server): void {
  const { store, files } = server;

  server.open('POST', '/documentInstance/viewDocumentByUUID', { ...viewer, documentInstanceUUID: linkPart }, (call) => {
    const { person, instance } = viewed(store, call);
    if (instance.uuid !== call.sent.documentInstanceUUID) throw deadLink();
    const copies: SubmittedDocumentFile[] = [];
    const encrypted = encryptedCopy(store, instance);
    if (encrypted) {
      // Send no second code while one is valid: phones load the page again when the user comes back from the mail app, and each
      // new code would allow more guesses.
      const code = codeOf(store, encrypted, `viewer ${person.id}`);
      if (!code || hasExpired(code))
        store.transaction(() => sendAccessCode(server, encrypted, `viewer ${person.id}`, emailOf(store, person)!));
      copies.push({ encrypted: 1, submittedDocumentId: instance.id, documentFile: encrypted.fileName });
    }
    if (plainCopy(instance))
      copies.push({ encrypted: 0, submittedDocumentId: instance.id, documentFile: plainCopyName + person.uuid });
    return { data: copies };
  });

  server.open('GET', `/upload/secure/${plainCopyName}:documentAuthorizedViewerUUID`, viewer, (call) => {
    const file = files.find(plainCopy(viewed(store, call).instance)?.documentFile ?? '');
    if (!file) throw deadLink();
    return answerWith(call, files.download(file));
  });

  const withCode = { ...viewer, submittedDocumentId: field.id(), encryptCode: field.text(40).or('') };
  server.open('POST', '/documentInstance/getDecryptedDocument', withCode, async (call) => {
    const { person, instance } = viewed(store, call);
    const document = encryptedCopy(store, instance);
    if (document?.submittedDocumentId !== call.sent.submittedDocumentId) throw deadLink();
    const code = codeOf(store, document, `viewer ${person.id}`);
    if (!code || hasExpired(code))
      throw new Refusal(429, 'This code has expired. Load this page again to get a new one.');
    if (!code.triesLeft)
      throw new Refusal(429, 'Too many wrong codes. Load this page again in ten minutes to get a new one.');
    const refusal = store.transaction(() => tryCode(store, document, `viewer ${person.id}`, call.sent.encryptCode));
    if (refusal) throw refusal;
    return answerWith(call, await decrypted(server, document));
  });
}

function viewed(store: Store, call: OpenCall<typeof viewer>) {
  refuseCredential(call);
  return linked(store, call.sent.documentAuthorizedViewerUUID, ({ role }) => role === 'viewer');
}

// The newest copy of each kind, because a counter-signed copy replaces the one before.
const encryptedCopy = (store: Store, { id }: StoredInstance) =>
  encryptedDocuments(store).by('documentInstanceId', id).at(-1);
const plainCopy = ({ files }: StoredInstance) => files.findLast(({ encrypted }) => !encrypted);

const answerWith = ({ reply }: OpenCall, { headers, contents }: Download) => reply.headers(headers).send(contents);
