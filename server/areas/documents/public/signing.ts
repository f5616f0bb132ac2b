/*
 * Lets guests open a document through a link and sign it without a sign-in. Opening returns the
 * text with the answers given so far. A submission waits for its turn in a queue per document;
 * sign then checks it, prepares the files and changes the records in one transaction. The last
 * missing signature also produces the final copies, the journey entry and the invitations to
 * viewers, while an earlier one by the primary signer invites the remaining signers.
 */
import { Readable } from 'node:stream';

import { DocumentInstanceStatus as Status } from '../../../../src/app/documents/document-instance.model.ts';
import type { PublicDocumentInstance } from '../../../../src/app/documents/public-document.model.ts';
import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { customers } from '../../../platform/accounts.ts';
import type { Requester } from '../../../platform/confined.ts';
import { shownDay, todayOf } from '../../../platform/days.ts';
import { field, type Sent } from '../../../platform/fields.ts';
import { isDrawable } from '../../../platform/pdf.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { OpenCall, Server } from '../../../platform/server.ts';
import type { Store } from '../../../platform/store.ts';
import { addToJourney } from '../../journey/journey.service.ts';
import { announceChange } from '../../records/announce.service.ts';
import { stays } from '../../records/records.service.ts';
import { acceptedAnswers, answersOf, filledIn } from '../answers.ts';
import { copiesInJourney, makeCopies } from '../final-copies.ts';
import {
  changeInstance,
  documentInstances,
  documentPeople,
  nameOf,
  signersOf,
  viewersOf,
  type Person,
  type StoredInstance,
} from '../instances.service.ts';
import { inviteNext } from '../invitations.ts';
import { seal } from '../sealed.ts';
import { signaturePicture } from '../signature-fields.ts';
import { deadLink, isOut, linked, linkPart, refuseCredential } from './links.ts';

/**
 * Limits the whole request as well as each single answer, so one large answer may take up nearly
 * all of the request.
 */
const bodyLimit = 20_000_000;
const link = { documentUUID: linkPart, signerUUID: linkPart };

/** The input of a signer. The browser also sends the document's text, but the stored one is signed. */
const submission = {
  ...link,
  inputs: field.list({ name: field.text().or(''), value: field.exactText(bodyLimit).or('') }, 2000),
  signature: signaturePicture,
  printedName: field.text(200).optional().titled('Printed Name'),
  signedDate: field.day().optional().titled("Today's Date"),
};

export function addSigning(server: Server): void {
  server.open('POST', '/documentInstance/getDocumentInstanceFromUUID', link, async (call) => {
    refuseCredential(call);
    return { data: await opened(server, call.sent) };
  });

  // Handles the signatures of a document one after the other. If two people sign together, the second one must complete it.
  const turns = new Map<string, Promise<unknown>>();
  const submit = async (call: OpenCall<typeof submission>) => {
    refuseCredential(call);
    // Refuses a dead link or a repeated signature before the request joins the queue. The result
    // can be outdated by the time its turn comes, so sign looks everything up again.
    const { uuid } = awaited(server.store, call.sent).instance;
    const work = () => sign(server, call.sent);
    // Passing work for both outcomes starts this turn even if the one before it failed. Otherwise
    // one signer's error would be passed on to everybody waiting behind. The map is in memory, so
    // the order holds within this process.
    const turn = (turns.get(uuid) ?? Promise.resolve()).then(work, work);
    turns.set(uuid, turn);
    // Removes the entry only if no later request has joined behind this one. If the second
    // signer's turn were deleted when the first ends, a third signer would find no queue and run
    // beside the second.
    await turn.finally(() => turns.get(uuid) === turn && turns.delete(uuid));
    return { data: { status: 'signed' } };
  };
  server.open('POST', '/documentInstance/saveDocumentInstanceSignature', submission, submit, { bodyLimit });
}

/** Finds the signer for a link. Nobody can sign for a cancelled stay, but signed documents can still be read. */
const signerOf = (store: Store, { documentUUID, signerUUID }: Sent<typeof link>) =>
  linked(
    store,
    signerUUID,
    ({ role, signatureURL }, { uuid, stayId }) =>
      role !== 'viewer' &&
      uuid === documentUUID &&
      (signatureURL !== undefined || stays(store).get(stayId)!.statusFlag !== StayStatus.cancelled),
  );

/**
 * Finds the signer and the document only while this signature is still missing. A submission
 * passes through here three times: before it queues, at the start of its turn and inside the
 * transaction.
 */
function awaited(store: Store, sent: Sent<typeof link>) {
  const found = signerOf(store, sent);
  if (found.person.signatureURL) throw new Refusal(409, 'You have already signed this document.');
  return found;
}

const customerName = (store: Store, { customerId }: StoredInstance) => customers(store).get(customerId)!.name;

/**
 * The document's part of the link alone gives the bare text, and only if no signature is required.
 * With the signer's part, the result also has the answers so far and the state of this signer.
 */
async function opened(server: Server, sent: Sent<typeof link>): Promise<PublicDocumentInstance> {
  const { store } = server;
  if (!sent.signerUUID) {
    // All people on the document know this part of the link, so it can't prove who signs.
    const [instance] = documentInstances(store).by('uuid', sent.documentUUID);
    if (!isOut(instance) || instance.requireSignature) throw deadLink();
    const { documentName, displayHTML = '' } = instance;
    return { documentName, customerName: customerName(store, instance), displayHTML };
  }
  const { person, instance } = signerOf(store, sent);
  const { documentName, displayHTML = '', requireSignature, requirePrintedName, requireDate } = instance;
  const { firstName, lastName, signatureURL, printedName, signedOn } = person;
  // Takes everyone who has signed, not just the person with the link, so a second signer reads the
  // document with the first one's answers.
  const signed = signersOf(store, instance).filter((signer) => signer.signatureURL);
  const answers = await Promise.all(signed.map((signer) => answersOf(server, signer)));
  // Input fields are kept until this person has signed; afterwards the same link shows the
  // document for reading. Redaction depends on the document's encryption setting, not on who opens
  // it.
  return {
    documentName,
    customerName: customerName(store, instance),
    requireSignature,
    requirePrintedName,
    requireDate,
    displayHTML: filledIn(displayHTML, answers, {
      redact: Boolean(instance.encryptDocument),
      keepInputs: !signatureURL,
    }),
    currentSigner: {
      firstName,
      lastName,
      status: signatureURL ? 'signed' : 'waiting',
      signatureURL,
      printedName,
      signedOn: signedOn && shownDay(signedOn),
    },
  };
}

/** Signs a document. Nothing is stored before the files are ready, so after an error the signer can submit again. */
async function sign(server: Server, sent: Sent<typeof submission>): Promise<void> {
  const { store } = server;
  const { person, instance } = awaited(store, sent);
  const asker = { who: `signer ${person.id}` };
  const signed = await keepSignature(server, asker, instance, sent);
  // The store still has this person as unsigned, so the new signature is merged into a copy of the
  // list. Without that, the signer would count among the others and the document could never be
  // completed.
  const signers = signersOf(store, instance).map((signer) =>
    signer.id === person.id ? { ...signer, ...signed } : signer,
  );
  const others = signers.filter(({ signatureURL }) => !signatureURL);
  // With two signers, the first leaves one other, so enterCopies is false; the second leaves none
  // and the copies are made. This is awaited before the transaction, whose callback is
  // synchronous, and the returned function enters the copies there.
  const enterCopies = !others.length && (await makeCopies(server, asker, instance, signers));

  // The check runs before the updates, so if it throws, the signer and the document's status stay
  // as they were.
  store.transaction(() => {
    // Check again: the document may have been voided in the meantime.
    awaited(store, sent);
    documentPeople(store).update(person.id, signed);
    const changed = changeInstance(store, instance, {
      documentInstanceStatusId: enterCopies ? Status.submitted : Status.partlySigned,
      files: enterCopies ? enterCopies(instance.id) : [],
    });
    // Passes on the changed document, because complete reads the new files from it. If a secondary
    // signer signs while others are missing, nobody is invited, since the primary signer's turn
    // has done that.
    if (enterCopies) complete(server, changed, signers);
    else if (person.role === 'primary') inviteNext(server, changed, others);
    announceChange(server, [stays(store).get(changed.stayId)!]);
  });
}

async function keepSignature(
  server: Server,
  asker: Requester,
  instance: StoredInstance,
  sent: Sent<typeof submission>,
) {
  const { customerId } = instance;
  const { signature, printedName, signedDate } = sent;
  // All checks of the input, including the answers, come before the picture is saved, so a refused
  // form leaves no file behind.
  if (instance.requirePrintedName && !printedName) throw new Refusal(400, 'Please print your name.');
  if (instance.requireDate && !signedDate) throw new Refusal(400, 'Please enter the date.');
  if (!(await isDrawable(asker, signature))) throw new Refusal(400, 'Please sign the document.');
  const values = await acceptedAnswers(asker, instance.displayHTML ?? '', sent.inputs);

  // The picture arrives as a data URL, of which only the part after the comma is base64:
  // 'data:image/png;base64,AAAA' leaves 'AAAA'.
  const picture = Readable.from([Buffer.from(signature.split(',')[1]!, 'base64')]);
  const file = await server.files.save(picture, { originalName: 'signature.png', customerId, secure: false });
  // These fields are both merged into the list for the copies and stored on the person, so the two
  // agree. If no date is required or sent, the customer's current day is used.
  return {
    signatureURL: file.fileName,
    printedName,
    signedOn: signedDate ?? todayOf(server.store, customerId),
    answers: await seal(server, customerId, 'answers', Buffer.from(JSON.stringify(values))),
  };
}

/** Adds the signed document to the journey and invites the viewers. The entry stays open if a counter-signature is needed. */
function complete(server: Server, instance: StoredInstance, signers: Person[]): void {
  const { customerId, stayId, documentName, files, counterSign, counterSignManually } = instance;
  const details = {
    ...copiesInJourney(files),
    message: `Document signed\n${documentName}`,
    requestTime: instance.lastModifiedDate,
    displayname: signers.map(nameOf).join(', '),
  };
  // The entry gets 0, which keeps it open, only if a counter-signature is wanted and is given by
  // hand. With just one of the two settings it gets 1.
  addToJourney(server, 'stay', stayId, {
    customerId,
    type: 'order',
    status: counterSign && counterSignManually ? 0 : 1,
    details,
  });
  inviteNext(server, instance, viewersOf(server.store, instance));
}
