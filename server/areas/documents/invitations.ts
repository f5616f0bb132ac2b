import { isSamePerson } from '../../../src/app/documents/document-instance.model.ts';
import { CustomerMessageType } from '../../../src/app/guest-messages/stored-message.model.ts';
import { linkToken } from '../../../src/app/placeholders/placeholder.model.ts';
import { StayStatus } from '../../../src/app/records/stay-status.model.ts';
import { customers, users } from '../../platform/accounts.ts';
import { demand, type Call } from '../../platform/endpoint.ts';
import { textAsHtml } from '../../platform/html.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import type { Draft, Store } from '../../platform/store.ts';
import { emailChannel } from '../core/lists.service.ts';
import { addOccasions } from '../guest-messages/occasions.service.ts';
import { aboutRecord, addTokens, render, type About } from '../guest-messages/render.service.ts';
import { sendStored } from '../guest-messages/send.service.ts';
import { storedMessages, type StoredMessage } from '../guest-messages/stored-messages.service.ts';
import { addToJourney } from '../journey/journey.service.ts';
import { contactOf, isStay, stayRights, stays, type Contact } from '../records/records.service.ts';
import {
  asSigner,
  awaitedSigners,
  documentInstances,
  documentPeople,
  emailOf,
  nameOf,
  ownInstances,
  type Person,
  type StoredInstance,
} from './instances.service.ts';

declare module '../guest-messages/render.service.ts' {
  interface About {
    /** The personal link of the signer or viewer to whom the message goes. Null if it will be filled in later. */
    documentLink?: string | null;
  }
}

/** Lets staff remind guests of documents that they have to sign. */
export function addReminders(server: Server): void {
  const { store } = server;
  addOccasions(server, CustomerMessageType.document, (call, record, message) => {
    demand(call.user, stayRights);
    const { id: guestmasterId, email } = isStay(record) ? contactOf(store, record) : record;
    const due = (isStay(record) ? documentInstances(store).by('stayId', record.id) : instancesFor(call, record))
      // Messages for viewers are not sent to signers.
      .filter(
        (instance) => instance.customermessageId === message.id || instance.viewerCustomerMessageId !== message.id,
      )
      .flatMap((instance) => awaitedSigners(store, instance).map((person) => ({ instance, person })))
      .filter(({ person }) => isSamePerson(asSigner(person), { guestmasterId, email }));
    if (!due.length) throw new Refusal(400, 'This guest has no document to sign');
    return due.map(({ instance, person }) => {
      const { about, edits } = invitation(server, { ...instance, senderId: call.user.id }, message, person);
      return { name: `signer ${person.id}`, about, shown: { ...about, documentLink: null }, edits };
    });
  });
}

/** The documents of the contact's own stays, and those of other stays on which the contact is a signer or viewer. */
function instancesFor(call: Call, { id }: Contact): StoredInstance[] {
  const { store } = call;
  const own = stays(store)
    .by('contactId', id)
    .flatMap((stay) => documentInstances(store).by('stayId', stay.id));
  const naming = documentPeople(store).by('contactId', id);
  return [...new Set([...own.map((instance) => instance.id), ...naming.map(({ instanceId }) => instanceId)])]
    .flatMap((instanceId) => ownInstances.find(call, instanceId) ?? [])
    .filter(({ stayId }) => stays(store).get(stayId)!.statusFlag !== StayStatus.cancelled);
}

export const documentLink = `[url]${linkToken('Document Link')}`;

export function addDocumentLink(server: Server): void {
  addTokens(server, {
    name: 'link',
    offers: () => [{ title: 'Links', values: [{ title: 'Document Link', value: documentLink }] }],
    fill: (field, { documentLink = '' }) =>
      field === '"type":"Document Link"' ? (documentLink ?? undefined) : undefined,
  });
}

export function aboutInstance(store: Store, { customerId, senderId, stayId }: Draft<StoredInstance>): About {
  const sender = { customer: customers(store).get(customerId)!, user: users(store).get(senderId ?? 0) };
  return aboutRecord(store, sender, stays(store).get(stayId)!);
}

/**
 * The message to a signer or viewer, with the personal link. Without a person, the message goes to the guest of the stay, with
 * a link for reading only. If the text doesn't contain the link, it is added at the end.
 */
function invitation(server: Server, instance: StoredInstance, message: StoredMessage, person?: Person) {
  if (person && stays(server.store).get(instance.stayId)!.statusFlag === StayStatus.cancelled)
    throw new Refusal(400, 'The stay is cancelled, so nobody can be invited to its documents');
  const link = [server.publicAddress, 'document', person?.role === 'viewer' ? 'view' : 'sign']
    .concat(instance.uuid, person?.uuid ?? [])
    .join('/');
  const about = { ...aboutInstance(server.store, instance), documentLink: link };
  const text = message.emailText || textAsHtml(message.messageText ?? '');
  const edits = {
    // Signers are known only by their e-mail address.
    channelId: emailChannel,
    emailSubject: message.emailSubject || instance.documentName,
    emailText: render(server, text, about, 'html').includes(link) ? text : `${text}<p>${documentLink}</p>`,
    // The journey must not show the link, because anybody who has it could sign or read in this person's name.
    secret: instance.uuid,
    recipients: [
      person
        ? { username: emailOf(server.store, person), guestmasterId: person.contactId }
        : { recipientIsGuest: 1 as const },
    ],
  };
  return { about, edits };
}

/** Sends the invitation, or throws an error if it can't be sent. */
export function invite(server: Server, instance: StoredInstance, person?: Person): void {
  const isViewer = person?.role === 'viewer';
  const messageId = isViewer ? instance.viewerCustomerMessageId : instance.customermessageId;
  const message = storedMessages(server.store).get(messageId ?? 0);
  if (!message) throw new Refusal(400, `Choose a ${isViewer ? 'viewer' : 'signer'} message first`);

  const { about, edits } = invitation(server, instance, message, person);
  const { success, fail } = sendStored(server, message, about, { overrideSendLimit: true, edits });
  if (!success.length) throw new Refusal(400, `${nameOf(person ?? about.contact!)}: ${fail[0]?.message ?? 'Not sent'}`);
}

/**
 * Sends invitations that follow automatically. If one can't be sent, the others are sent anyway, and the journey gets an open
 * entry for staff.
 */
export function inviteNext(server: Server, instance: StoredInstance, people: Person[]): void {
  for (const person of people) {
    try {
      invite(server, instance, person);
    } catch (failure) {
      if (!(failure instanceof Refusal)) throw failure;
      const message = `${instance.documentName} has not reached ${emailOf(server.store, person) ?? nameOf(person)}\n${failure.message}`;
      const { customerId, stayId } = instance;
      addToJourney(server, 'stay', stayId, {
        customerId,
        type: 'order',
        status: 0,
        details: { message, requestTime: new Date().toISOString() },
      });
    }
  }
}
