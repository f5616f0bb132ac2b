/*
 * Lets staff list, save, send, resend and void the documents of a stay, and choose who may view
 * them. The status decides what is possible: text and signers can change only while a document is
 * saved but not sent, and viewers until it is void. Saving has two phases. The first checks the
 * request and draws PDFs if nobody has to sign; the second, a returned function, reads the draft
 * again and changes the store. Changes to people go through shared checks, and each change to a
 * document ends with an announcement for its stay or an invitation.
 */
import { may } from '../../../src/app/core/session/rights.model.ts';
import {
  DocumentInstanceStatus as Status,
  doubledPerson,
  viewersNeedRight,
  type DocumentInstance,
} from '../../../src/app/documents/document-instance.model.ts';
import { inputsOf } from '../../../src/app/documents/public-document.model.ts';
import { CustomerMessageType } from '../../../src/app/guest-messages/stored-message.model.ts';
import { holdsManualTag } from '../../../src/app/placeholders/placeholder.model.ts';
import { userOf } from '../../platform/confined.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field } from '../../platform/fields.ts';
import { type Asker, Owned } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { RequestCall, Server } from '../../platform/server.ts';
import type { Draft, Store } from '../../platform/store.ts';
import { storedMessages } from '../guest-messages/stored-messages.service.ts';
import { journeyEntries, resolveEntry } from '../journey/journey.service.ts';
import { announceChange } from '../records/announce.service.ts';
import { contactOf, linkableContacts, ownStays, stayRights, stays } from '../records/records.service.ts';
import { filledText, longestDocument, ownDocuments } from './documents.service.ts';
import { makeCopies } from './final-copies.ts';
import {
  addPerson,
  asSigner,
  changeInstance,
  documentInstances,
  documentPeople,
  nameOf,
  newInstance,
  ownInstances,
  signersOf,
  viewersOf,
  type PersonDetails,
  type StoredInstance,
} from './instances.service.ts';
import { aboutInstance, invite, inviteNext } from './invitations.ts';
import { personFields, shownPerson } from './people.ts';

const statusNames: Record<number, string> = {
  [Status.saved]: 'Not Sent',
  [Status.sent]: 'Sent',
  [Status.partlySigned]: 'Partly Signed',
  [Status.submitted]: 'Completed',
  [Status.void]: 'Void',
};

/**
 * Limits the message fields below to messages of the document type, so the id of another kind of
 * message is not accepted.
 */
const documentMessages = new Owned('message', storedMessages, {
  reach: () => (message) => message.refCustomerMessageTypeId === CustomerMessageType.document,
});

const stay = field.record(ownStays).sentAs('customerGuestInstanceId');
const instance = field.record(ownInstances).sentAs('documentInstanceId');
/**
 * Missing for a viewer who is not on the document yet. An id marks one who may stay.
 */
const viewerId = field.id().optional().sentAs('documentInstanceAuthorizedViewerId');
const viewing = {
  viewers: field.list({ ...personFields, viewerId }, 50).sentAs('documentInstanceAuthorizedViewers'),
  viewerCustomerMessageId: field.idOf(documentMessages).optional().titled('Viewer Message'),
};

/** The switches and the counter-signature are taken from the template, never from the request. */
const form = {
  stay,
  stored: instance.optional().like(null),
  template: field.record(ownDocuments).sentAs('customerDocumentId'),
  documentHTML: field.html(longestDocument),
  primarySigner: field.group(personFields).optional(),
  secondarySigners: field.list(personFields, 50),
  customermessageId: field.idOf(documentMessages).titled('Signer Message'),
  ...viewing,
  sendDocument: field.flag().like(0),
};
const viewersForm = { instance, ...viewing };
const resending = { instance, recipient: field.group({ documentInstanceSignerId: field.id().optional(), viewerId }) };

export function addInstances(server: Server): void {
  server.post('/documentInstance/getDocumentInstances', stayRights, { stay }, ({ store, sent }) =>
    documentInstances(store)
      .by('stayId', sent.stay.id)
      .toReversed()
      .map((instance) => shown(store, instance)),
  );
  server.post('/documentInstance/saveDocumentInstance', stayRights, form, (call) => save(server, call));
  server.post('/documentInstance/saveDocumentInstanceViewers', stayRights, viewersForm, (call) =>
    saveViewers(server, call),
  );
  server.post('/documentInstance/sendDocumentMessage', stayRights, resending, (call) => sendAgain(server, call));

  // Void is the only status accepted here. A document becomes sent or submitted by other routes,
  // which also do the work that belongs to those steps.
  const voiding = { instance, documentInstanceStatusId: field.oneOf([Status.void]) };
  server.post('/documentInstance/updateDocumentInstanceStatus', stayRights, voiding, (call) => {
    const { store, sent, user } = call;
    const { id, stayId } = changeInstance(store, sent.instance, { documentInstanceStatusId: Status.void });
    // A void document can't be counter-signed any more, so its journey entries are resolved.
    for (const entry of journeyEntries(store).by('subject', `stay ${stayId}`))
      if (entry.details.documentInstanceId === id) resolveEntry(server, entry, user);
    announce(server, call, sent.instance);
  });
}

/**
 * Leaves out the link part, the text to sign and the counter-signature pictures, so that none of
 * them reaches the console with the list. The unused names exist only to keep these fields out of
 * the rest.
 */
function shown(store: Store, stored: StoredInstance): DocumentInstance {
  const {
    id,
    stayId,
    uuid: _link,
    displayHTML: _text,
    counterSignature: _picture,
    counterSignatureData: _strokes,
    ...rest
  } = stored;
  const signers = signersOf(store, stored).map(shownPerson);
  return {
    ...rest,
    documentInstanceId: id,
    customerGuestInstanceId: stayId,
    documentInstanceStatusName: statusNames[stored.documentInstanceStatusId],
    primarySigner: signers.find(({ primarySigner }) => primarySigner) ?? null,
    secondarySigners: signers.filter(({ primarySigner }) => !primarySigner),
    documentInstanceAuthorizedViewers: viewersOf(store, stored).map(shownPerson),
  };
}

async function save(server: Server, call: RequestCall<typeof form>) {
  const { store, sent } = call;
  // This is a new object even when it comes from a stored draft, so the assignments below don't
  // touch the store.
  const draft = drafted(call);
  if (sent.sendDocument) {
    if (draft.requireSignature && !sent.primarySigner) throw new Refusal(400, 'Select the primary signer first');
    if (holdsManualTag(draft.documentHTML)) throw new Refusal(400, 'Please replace all [manual] tags');
    // Must be set before the text is filled in, because the sender's details for the placeholders
    // are looked up by this id.
    draft.senderId = call.user.id;
    draft.displayHTML = filledText(server, draft, aboutInstance(store, draft));
    // Without a required signature the document skips the sent status and is submitted at once,
    // which is also the condition for drawing its copies here.
    draft.documentInstanceStatusId = draft.requireSignature ? Status.sent : Status.submitted;
  }
  // A document that nobody has to sign is complete as soon as it is sent.
  const enterCopies =
    draft.documentInstanceStatusId === Status.submitted && (await makeCopies(server, userOf(call), draft, []));

  // Runs after the PDFs are drawn, which takes time. Stay and draft are therefore looked up again
  // instead of relying on what the first phase saw.
  return () => {
    ownStays.get(call, sent.stay.id);
    const before = sent.stored && unsent(call, sent.stored);
    const saved = before ? changeInstance(store, before, draft) : documentInstances(store).insert(draft);
    const signers = [sent.primarySigner ?? [], saved.multipleSigners ? sent.secondarySigners : []].flat();
    // Must run before the signers are removed below: contacts who are already on the document
    // count as permitted choices, and they are read from the store.
    if (saved.requireSignature) checkPeople(call, saved, signers);
    // Signers are replaced on every save, not compared, so they get new ids and new link parts.
    // This is possible because a draft hasn't been sent to them yet.
    for (const { id } of signersOf(store, saved)) documentPeople(store).remove(id);
    const primary =
      saved.requireSignature && sent.primarySigner ? addPerson(store, saved, 'primary', sent.primarySigner) : undefined;
    if (saved.requireSignature && saved.multipleSigners)
      for (const signer of sent.secondarySigners) addPerson(store, saved, 'secondary', signer);
    // With another template, the former viewers are removed: they were allowed to read only the earlier document.
    if (before?.uuid !== saved.uuid) for (const { id } of viewersOf(store, saved)) documentPeople(store).remove(id);
    // Comes after the removal above, because the present viewers are read from the store. After a
    // change of template none are left, so every viewer in the request counts as new and gets a
    // new link.
    setViewers(call, saved);

    // If no signature is required, there is no primary signer, and the message goes to the guest
    // of the stay.
    if (sent.sendDocument) invite(server, saved, primary);
    // The file records need the id of the instance, which a new document gets only when it is
    // inserted. Viewers are invited here because the document is already complete; one who can't
    // be reached doesn't stop the save.
    if (enterCopies) {
      documentInstances(store).update(saved.id, { files: enterCopies(saved.id) });
      inviteNext(server, saved, viewersOf(store, saved));
    }
    announce(server, call, saved);
    return { documentInstanceId: saved.id };
  };
}

function drafted(call: Call<typeof form>): Draft<StoredInstance> {
  const { stay, stored, template, documentHTML, customermessageId, viewerCustomerMessageId } = call.sent;
  if (stored && unsent(call, stored).stayId !== stay.id)
    throw new Refusal(400, 'This document belongs to another stay');
  // The same template keeps the stored draft with its switches and link. Another template gives a
  // fresh instance with a new uuid, and the save recognises the change by that.
  const copy = stored?.customerDocumentId === template.id ? stored : newInstance(stay, template);
  if (copy.encryptDocument && !may(call.user, 'encryptedDocuments')) {
    // Fields that the stored draft already shows stay permitted, so a user without the right can
    // still save a draft in which somebody else uncovered them. For example, if the draft shows
    // "passport" and the request shows "passport" and "income", only "income" is refused.
    const allowed = uncovered(template.documentHTML, copy.documentHTML);
    const name = uncovered(template.documentHTML, documentHTML).find((text) => !allowed.includes(text));
    if (name)
      throw new Refusal(
        403,
        `Only users who may open encrypted documents can turn off "redacted" for the input "${name}".`,
      );
  }
  // A change of template doesn't make the draft look newer: the date of the stored draft wins over
  // that of the fresh instance.
  const createdDate = (stored ?? copy).createdDate;
  return { ...copy, createdDate, documentHTML, customermessageId, viewerCustomerMessageId };
}

/** The names of the fields that are secret in the template, but that this text would show in the plain copy. */
function uncovered(templateHTML: string | undefined, html: string): string[] {
  // Fields are matched by name. If "passport" is redacted in the template, an unredacted
  // "passport" in the text is reported, while a text without that field reports nothing.
  const redacted = inputsOf(templateHTML ?? '').filter((input) => input.redacted);
  return inputsOf(html)
    .filter((input) => !input.redacted && redacted.some(({ name }) => name === input.name))
    .map(({ name }) => name);
}

/** The stored draft. Read again, because a colleague may have sent it in the meantime. */
function unsent(call: Call, { id }: StoredInstance): StoredInstance {
  const stored = ownInstances.get(call, id);
  if (stored.documentInstanceStatusId === Status.saved) return stored;
  throw new Refusal(409, "This document has been sent or voided. You can't change it any more.");
}

function saveViewers(server: Server, call: RequestCall<typeof viewersForm>): void {
  const { instance, viewerCustomerMessageId } = call.sent;
  if (instance.documentInstanceStatusId === Status.void) throw new Refusal(409, 'This document is void');
  // The invitations below are sent in the name of this user, so the sender is saved first and the
  // updated instance is passed on.
  const saved = changeInstance(call.store, instance, { viewerCustomerMessageId, senderId: call.user.id });
  const added = setViewers(call, saved);
  // Only new viewers are invited, and only if the document is complete. Before that, they are just
  // saved.
  if (saved.documentInstanceStatusId === Status.submitted) for (const viewer of added) invite(server, saved, viewer);
  announce(server, call, saved);
}

/** Saves the viewers of a document. Viewers who stay keep their link, and removed ones lose it. Returns the new viewers. */
function setViewers(call: Call<typeof viewing>, instance: StoredInstance) {
  const { store, sent, user } = call;
  const { viewers, viewerCustomerMessageId } = sent;
  if (viewers.length && !viewerCustomerMessageId) throw new Refusal(400, '"Viewer Message" is missing');
  const before = viewersOf(store, instance).map(({ id }) => id);
  // An id that isn't among this document's viewers counts as new. A request therefore can't take
  // over a person from another document, and such an entry goes through the checks for new people.
  const added = viewers.filter(({ viewerId }) => !before.includes(viewerId ?? 0));
  // Duplicates are looked for among all viewers, but address and contact are checked only for the
  // new ones. Those who stay keep their stored details, whatever the request says about them.
  checkPeople(call, instance, viewers, added);
  for (const id of before) if (!viewers.some(({ viewerId }) => viewerId === id)) documentPeople(store).remove(id);
  // Viewers get an access code by e-mail. Without this check, users could enter their own address to read an encrypted
  // document.
  if (added.length && instance.encryptDocument && !may(user, 'encryptedDocuments'))
    throw new Refusal(403, viewersNeedRight);
  // The id from the request is dropped, so that it isn't stored with the new person.
  return added.map(({ viewerId: _id, ...viewer }) => addPerson(store, instance, 'viewer', viewer));
}

/** Refuses people without an address, and contacts whom the user couldn't choose, because the document shows the addresses. */
function checkPeople(asker: Asker, instance: StoredInstance, people: PersonDetails[], added = people): void {
  const doubled = doubledPerson(people.map(asSigner));
  if (doubled) throw new Refusal(400, doubled);
  const unreachable = added.find(({ email }) => !email);
  if (unreachable) throw new Refusal(400, `${nameOf(unreachable) || 'Somebody'} has no e-mail address`);
  const { store } = asker;
  const stay = stays(store).get(instance.stayId)!;
  const guest = contactOf(store, stay);
  // The guest and the contacts named in labels of the stay or the guest belong to the stay
  // already. They are passed to the check along with the people on the document.
  const offered = [guest.id, ...[...stay.labels, ...guest.labels].map(({ valuecontact }) => valuecontact)];
  const stored = documentPeople(store).by('instanceId', instance.id);
  for (const { contactId } of added)
    linkableContacts.checkChoice(asker, contactId, ...offered, ...stored.map((person) => person.contactId));
}

/** Sends an invitation again. Address and message are those of the document, not those of the request. */
function sendAgain(server: Server, call: RequestCall<typeof resending>): void {
  const { instance, recipient } = call.sent;
  // Without any id, 0 stands for nobody. The next line also refuses a person of another document,
  // since the id alone doesn't show where that person belongs.
  const person = documentPeople(call.store).get(recipient.documentInstanceSignerId ?? recipient.viewerId ?? 0);
  if (person?.instanceId !== instance.id) throw new Refusal(404, 'This person is not on the document');
  if (person.signatureURL) throw new Refusal(409, 'This person has already signed');
  // Viewers can read only a complete document, while signers are invited only as long as
  // signatures are outstanding.
  const due: number[] = person.role === 'viewer' ? [Status.submitted] : [Status.sent, Status.partlySigned];
  if (!due.includes(instance.documentInstanceStatusId))
    throw new Refusal(409, "This person doesn't have to sign this document now");
  // The user who sends again becomes the sender, because the invitation takes its sender from the
  // instance. The direct update leaves the date of the last change as it is.
  invite(server, documentInstances(call.store).update(instance.id, { senderId: call.user.id }), person);
}

const announce = (server: Server, { store, user }: Call, { stayId }: StoredInstance) =>
  announceChange(server, [stays(store).get(stayId)!], { by: user });
