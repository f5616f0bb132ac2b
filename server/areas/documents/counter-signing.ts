import { Readable } from 'node:stream';

import { DocumentInstanceStatus } from '../../../src/app/documents/document-instance.model.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field } from '../../platform/fields.ts';
import { escapeHtml } from '../../platform/html.ts';
import { pdfFromHtml } from '../../platform/pdf.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import { fullName } from '../core/employee.service.ts';
import { changeEntry, ownEntries, resolveEntry } from '../journey/journey.service.ts';
import { keepEncrypted } from './encrypted-documents.service.ts';
import { documentInstances, ownInstances } from './instances.service.ts';

const signature = {
  counterSignature: field
    .text(2_000_000)
    .must('a PNG picture', (address) => /^data:image\/png;base64,iVBOR[\w+/=]+$/.test(address))
    .like('data:image/png;base64,iVBORw0KGgo='),
  counterSignatureData: field
    .text(2_000_000)
    .must('the strokes of a signature', (strokes) => /^\[\s*[[{]/.test(strokes))
    .like('[{}]'),
  counterSignaturePrint: field.text(200),
};
const form = { orderId: field.id(), ...signature };

export function addCounterSigning(server: Server): void {
  server.post('/documentInstance/saveCounterSignature', 'counterSignDocuments', form, (call) =>
    counterSign(server, call),
  );
}

/** Makes the final document, which takes the place of the submitted one on its journey entry. */
async function counterSign(server: Server, call: Call<typeof form>) {
  const { orderId, ...signed } = call.sent;
  const { order, instance } = waiting(call, orderId);
  const { customerId, documentName, encryptDocument, includeUnencrypted } = instance;
  const day = new Date().toLocaleDateString('en-US', { timeZone: call.customer.timeZone, dateStyle: 'long' });
  const pdf = Buffer.from(
    await pdfFromHtml(
      `${instance.submittedHTML ?? ''}<h4>Counter signature</h4><img src="${signed.counterSignature}" width="240">
      <p>${escapeHtml(signed.counterSignaturePrint)}, ${day}</p>`,
      { title: documentName },
    ),
  );

  const ids = {
    documentInstanceId: instance.id,
    submittedDocumentId: order.details.submittedDocumentId ?? instance.id,
  };
  const fileName = `${documentName} counter-signed.pdf`;
  const putEncrypted = encryptDocument ? await keepEncrypted(server, { customerId, fileName, ...ids }, pdf) : undefined;
  const plain =
    !encryptDocument || includeUnencrypted
      ? (await server.files.save(Readable.from([pdf]), { originalName: fileName, customerId, secure: true })).fileName
      : null;

  return () => {
    const { order, instance } = waiting(call, orderId);
    putEncrypted?.();
    const files = [
      ...(instance.files ?? []),
      ...(putEncrypted ? [{ ...ids, documentFile: fileName, encrypted: 1 as const }] : []),
      ...(plain ? [{ ...ids, documentFile: plain, encrypted: 0 as const }] : []),
    ];
    documentInstances(server.store).update(instance.id, {
      ...signed,
      files,
      lastModifiedDate: new Date().toISOString(),
    });
    const shown = putEncrypted ? { documentFile: fileName, unencryptedDocumentFile: plain } : { documentFile: plain };
    changeEntry(server, order, shown, call.user);
    resolveEntry(server, order, call.user);
    return { status: 'saved' };
  };
}

/** Asked before the slow part and after it: a colleague may have been quicker. */
function waiting(call: Call<typeof form>, orderId: number) {
  const order = ownEntries.get(call, orderId);
  const instance = ownInstances.get(call, order.details.documentInstanceId ?? 0);
  if (order.status)
    throw new Refusal(
      409,
      `${fullName(call.store, order.resolvedBy) || 'Somebody'} has counter-signed this document already`,
    );
  if (instance.documentInstanceStatusId !== DocumentInstanceStatus.submitted)
    throw new Refusal(409, 'This document waits for no counter-signature');
  return { order, instance };
}
