import { DocumentInstanceStatus } from '../../../src/app/documents/document-instance.model.ts';
import { userOf } from '../../platform/confined.ts';
import { dayIn } from '../../platform/days.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field } from '../../platform/fields.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import { changeEntry, ownEntries, resolveEntry } from '../journey/journey.service.ts';
import { fullName } from '../staff/staff.service.ts';
import { copiesInJourney, makeCopies } from './final-copies.ts';
import { changeInstance, ownInstances, signersOf } from './instances.service.ts';
import { hasStrokes, signaturePicture } from './signature-fields.ts';

const form = {
  orderId: field.id(),
  counterSignature: signaturePicture,
  counterSignatureData: field.text(2_000_000).must('the strokes of a signature', hasStrokes).like('[{}]'),
  counterSignaturePrint: field.text(200),
};

export function addCounterSigning(server: Server): void {
  server.post('/documentInstance/saveCounterSignature', 'counterSignDocuments', form, (call) =>
    counterSign(server, call),
  );
}

/** Creates the final document. In the journey, it replaces the submitted one. */
async function counterSign(server: Server, call: Call<typeof form>) {
  const { store, user, customer } = call;
  const { orderId, ...signed } = call.sent;
  const { instance } = waiting(call, orderId);
  const enterCopies = await makeCopies(
    server,
    userOf(call),
    { ...instance, ...signed },
    signersOf(store, instance),
    dayIn(customer.timeZone),
  );

  return () => {
    const { order, instance } = waiting(call, orderId);
    const copies = enterCopies(instance.id);
    // The instance id leads only to the newest encrypted copy, so the earlier one is no longer listed.
    changeInstance(store, instance, {
      ...signed,
      files: [...instance.files.filter((file) => !file.encrypted), ...copies],
    });
    changeEntry(server, order, copiesInJourney(copies), user);
    resolveEntry(server, order, user);
    return { status: 'saved' };
  };
}

/**
 * The journey entry and the document that wait for a counter-signature. Checked before and after the PDF is drawn, because a
 * colleague may have signed in the meantime.
 */
function waiting(call: Call<typeof form>, orderId: number) {
  const order = ownEntries.get(call, orderId);
  const instance = ownInstances.get(call, order.details.documentInstanceId ?? 0);
  if (instance.documentInstanceStatusId !== DocumentInstanceStatus.submitted)
    throw new Refusal(409, "This document doesn't need a counter-signature");
  if (order.status)
    throw new Refusal(
      409,
      `${fullName(call.store, order.resolvedBy) || 'Somebody'} has already counter-signed this document`,
    );
  return { order, instance };
}
