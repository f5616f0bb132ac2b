/*
 * Gives sample stays a document to sign, with its signers and a viewer. It first copies the stored
 * invitation into a second message for viewers, because each document refers to both messages by
 * id. Then it goes through the stays whose contact can be reached by e-mail. The message, the
 * customers and the templates must be in the store before, since they are used without a check for
 * missing ones.
 */
import { DocumentInstanceStatus } from '../../../src/app/documents/document-instance.model.ts';
import { CustomerMessageType } from '../../../src/app/guest-messages/stored-message.model.ts';
import { customers } from '../../platform/accounts.ts';
import type { Server } from '../../platform/server.ts';
import { aboutRecord, render } from '../guest-messages/render.service.ts';
import { storedMessages } from '../guest-messages/stored-messages.service.ts';
import { staysWithStory } from '../journey/sample-stays.service.ts';
import { contactOf } from '../records/records.service.ts';
import { documents } from './documents.service.ts';
import { addPerson, documentInstances, newInstance } from './instances.service.ts';
import { documentLink } from './invitations.ts';

/** Adds a document to be signed to the stays at the top of the list. To get its link into the outbox, send it again. */
export function addSampleInstances(server: Server): void {
  const { store } = server;
  // The id is split off so that the copy inserted below gets one of its own.
  const { id: customermessageId, ...invitation } = storedMessages(store).by(
    'refCustomerMessageTypeId',
    CustomerMessageType.document,
  )[0]!;
  const { id: viewerCustomerMessageId } = storedMessages(store).insert({
    ...invitation,
    order: invitation.order + 1,
    Description: 'Signed document',
    emailSubject: 'A signed document',
    emailText: `<p>Hello,</p><p>The document for the stay of [guest.name] is complete. You can read it here:</p><p>${documentLink}</p><p>Kind regards,<br>[customer.name]</p>`,
  });

  // The filter runs before the numbering, so the pattern of templates and statuses below has no
  // gaps for skipped stays.
  const reachable = staysWithStory(store).filter((stay) => {
    const { email, sendMessages } = contactOf(store, stay);
    return email && sendMessages;
  });
  for (const [index, stay] of reachable.entries()) {
    const [template] = documents(store).by(
      'documentName',
      index % 2 ? 'Parking Agreement' : 'Corporate Lease Agreement',
    );
    const about = aboutRecord(store, { customer: customers(store).get(stay.customerId)! }, stay);
    // Two of three documents count as sent. Index 0 is a sent lease, 1 a sent parking agreement
    // and 2 a lease that keeps the status and text from newInstance.
    const isSent = index % 3 !== 2;
    // The first document is about 5 hours and 8 minutes old, and each further one is about an hour
    // older.
    const instance = documentInstances(store).insert({
      ...newInstance(stay, template!),
      customermessageId,
      viewerCustomerMessageId,
      createdDate: new Date(Date.now() - (5 + index) * 3_700_000).toISOString(),
      ...(isSent && {
        documentInstanceStatusId: DocumentInstanceStatus.sent,
        displayHTML: render(server, template!.documentHTML, about, 'html'),
      }),
    });
    const { firstName, lastName, email, id: contactId } = contactOf(store, stay);
    addPerson(store, instance, 'primary', { firstName, lastName, email, contactId, addedAs: 'Guest' });
    // Of the two templates used here, only the lease is set up for several signers, so parking
    // agreements get no guarantor.
    if (template!.multipleSigners)
      addPerson(store, instance, 'secondary', { email: 'guarantor@example.test', addedAs: 'Manual' });
    addPerson(store, instance, 'viewer', { email: 'accounts@example.test', addedAs: 'Manual' });
  }
}
