/*
 * Stores a document as it looks after the guest has signed, without going through the signing
 * itself. The instance is inserted first, because the signer and the file entry need its id; the
 * file is added to it at the end. The template 'Short Stay Terms' must exist by then.
 */
import { readFileSync } from 'node:fs';
import { basename } from 'node:path';

import { DocumentInstanceStatus } from '../../../src/app/documents/document-instance.model.ts';
import type { Server } from '../../platform/server.ts';
import { contactOf, personName, type Stay } from '../records/records.service.ts';
import { documents } from './documents.service.ts';
import { addEncryptedSample } from './encrypted-documents.service.ts';
import { addPerson, documentInstances, documentPeople, newInstance } from './instances.service.ts';

interface Story {
  /**
   * An ISO time. It becomes the time of the last change, and its first ten characters become the
   * day of signing. The document is created 20 hours earlier, so signing at 10:00 gives 14:00 on
   * the day before.
   */
  signed: string;
  /** Whether it waits for a counter-signature. */
  waits: boolean;
  isEncrypted: boolean;
  /** `pdf` is the path of a sample file, `signature` the name of another one. */
  pdf: string;
  signature: string;
}

/** Adds a document that the guest has signed. Returns the fields for its journey entry. */
export function addSignedSample(server: Server, stay: Stay, { signed, waits, isEncrypted, pdf, signature }: Story) {
  const { store } = server;
  const documentName = 'Short Stay Terms';
  const contact = contactOf(store, stay);
  const documentHTML = `<h1>${documentName}</h1><p>The room is ready from 15:00 and is left by 11:00. It is quiet from 22:00 to 7:00, and nobody smokes in the house.</p>`;
  // The fields after newInstance replace those from the template. The text has no placeholders, so
  // the same HTML can be stored as the source and as the displayed version.
  const instance = documentInstances(store).insert({
    ...newInstance(stay, documents(store).by('documentName', documentName)[0]!),
    documentHTML,
    displayHTML: documentHTML,
    counterSign: waits,
    counterSignManually: waits,
    encryptDocument: isEncrypted,
    documentInstanceStatusId: DocumentInstanceStatus.submitted,
    createdDate: new Date(Date.parse(signed) - 20 * 3_600_000).toISOString(),
    lastModifiedDate: signed,
  });
  const { firstName, lastName, email, id: contactId } = contact;
  const signer = addPerson(store, instance, 'primary', { firstName, lastName, email, contactId, addedAs: 'Guest' });
  documentPeople(store).update(signer.id, {
    signatureURL: signature,
    printedName: personName(contact),
    signedOn: signed.slice(0, 10),
  });

  // The submitted document has the same id as the instance. The viewer's page sends that id back
  // for decryption, and a different one here would be answered as a dead link.
  const ids = { documentInstanceId: instance.id, submittedDocumentId: instance.id };
  // An encrypted copy is stored under a name of its own with the confirmation number, while a
  // plain one refers to the sample file by its base name.
  const documentFile = isEncrypted ? `short-stay-terms-${stay.confirmationNumber}.pdf` : basename(pdf);
  const file = { ...ids, documentFile, encrypted: isEncrypted ? (1 as const) : (0 as const) };
  if (isEncrypted)
    addEncryptedSample(server, { ...ids, customerId: stay.customerId, fileName: documentFile }, readFileSync(pdf));
  documentInstances(store).update(instance.id, { files: [file] });
  return { ...file, message: `Document signed\n${documentName}` };
}
