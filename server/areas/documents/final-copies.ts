/*
 * Turns a finished document into PDF files and the records that point to them. The slow part runs
 * first: answers and signature pictures are loaded, joined with the text into one HTML string and
 * drawn. What remains is a function that needs only the instance id, so a caller can draw the
 * copies before the instance is in the store. The records come out with the encrypted copy first,
 * and the journey helper depends on that order.
 */
import { Readable } from 'node:stream';
import { buffer } from 'node:stream/consumers';

import type { DocumentInstanceFile } from '../../../src/app/documents/document-instance.model.ts';
import type { CounterSignatureRecord } from '../../../src/app/shared/signature/counter-signature.model.ts';
import type { Requester } from '../../platform/confined.ts';
import { shownDay } from '../../platform/days.ts';
import { escapeHtml } from '../../platform/html.ts';
import { pdfFromHtml } from '../../platform/pdf.ts';
import type { Server } from '../../platform/server.ts';
import type { Draft } from '../../platform/store.ts';
import { answersOf, filledIn } from './answers.ts';
import { keepEncrypted } from './encrypted-documents.service.ts';
import { nameOf, type Person, type StoredInstance } from './instances.service.ts';
import { hasStrokes } from './signature-fields.ts';

/**
 * Draws the PDF of a signed document: an encrypted copy, a plain copy, or both. If there are both, secret values are left out
 * of the plain copy. Returns a function that stores the files for the instance with this id. `counterSignedOn` is the day of a
 * counter-signature by hand.
 */
export async function makeCopies(
  server: Server,
  asker: Requester,
  instance: Draft<StoredInstance>,
  signers: Person[],
  counterSignedOn?: string,
) {
  const { customerId, documentName: title, displayHTML = '', encryptDocument, includeUnencrypted } = instance;
  const answers = await Promise.all(signers.map((signer) => answersOf(server, signer)));
  const signatures = await Promise.all(signers.map((signer) => signatureOf(server, signer)));
  // A given day adds the block whatever the switches say. Without a day, it is added only if
  // signatures are required and the document is counter-signed, but not by hand.
  if (counterSignedOn || (instance.requireSignature && instance.counterSign && !instance.counterSignManually))
    signatures.push(counterSignatureOf(instance, counterSignedOn));
  const draw = async (redact: boolean) =>
    Buffer.from(await pdfFromHtml(asker, filledIn(displayHTML, answers, { redact }) + signatures.join(''), { title }));

  const name = counterSignedOn ? `${title} counter-signed` : title;
  const fileName = `${name}.pdf`;
  const enter = encryptDocument && (await keepEncrypted(server, { customerId, fileName }, await draw(false)));
  // With encryption and a plain copy, the title "Lease" gives "Lease.pdf" for the encrypted file
  // and "Lease redacted.pdf" for this one. Without encryption, this is the sole copy, named
  // "Lease.pdf" and drawn without redaction.
  const plain =
    (!encryptDocument || includeUnencrypted) &&
    (await server.files.save(Readable.from([await draw(Boolean(encryptDocument))]), {
      originalName: encryptDocument ? `${name} redacted.pdf` : fileName,
      customerId,
      secure: true,
    }));

  return (instanceId: number): DocumentInstanceFile[] => {
    const ids = { documentInstanceId: instanceId, submittedDocumentId: instanceId };
    return [
      ...(enter ? [{ ...ids, documentFile: enter(ids).fileName, encrypted: 1 as const }] : []),
      ...(plain ? [{ ...ids, documentFile: plain.fileName, encrypted: 0 as const }] : []),
    ];
  };
}

/** The fields for these copies in a journey entry. */
export const copiesInJourney = ([first, second]: DocumentInstanceFile[]) => ({
  ...first,
  unencryptedDocumentFile: second?.documentFile ?? null,
});

async function signatureOf({ files }: Server, signer: Person): Promise<string> {
  // Both lookups are asserted, so signers may be passed in only after they have signed. A document
  // without signers passes an empty list and never gets here.
  const picture = (await buffer(files.read(files.find(signer.signatureURL!)!))).toString('base64');
  return signatureBlock(
    'Signature',
    `data:image/png;base64,${picture}`,
    signer.printedName || nameOf(signer),
    signer.signedOn,
  );
}

function counterSignatureOf(record: CounterSignatureRecord, day?: string): string {
  const picture = hasStrokes(record.counterSignatureData) ? record.counterSignature : null;
  const name = record.counterSignaturePrint;
  // The empty string adds nothing to the PDF, so there is no bare heading if both picture and name
  // are missing.
  return picture || name ? signatureBlock('Counter signature', picture, name, day) : '';
}

function signatureBlock(heading: string, picture?: string | null, name?: string | null, day?: string): string {
  // Missing parts are dropped before joining, so a name without a day has no trailing comma.
  const line = escapeHtml([name, day && shownDay(day)].filter(Boolean).join(', '));
  return `<h5>${heading}</h5>${picture ? `<img src="${picture}" width="240">` : ''}<p>${line}</p>`;
}
