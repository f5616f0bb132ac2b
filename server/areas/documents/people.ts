/*
 * Turns stored people and the choices of staff into DocumentSigner, the one shape that the browser
 * gets. shownPerson serves people who are already on a document. The lookup route serves people
 * who are still being chosen: it resolves each choice against the stay in the request and answers
 * in the same order, so a result belongs to the choice at its position.
 */
import { SignerSource, type DocumentSigner } from '../../../src/app/documents/document-instance.model.ts';
import { users } from '../../platform/accounts.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field, type Sent } from '../../platform/fields.ts';
import type { Server } from '../../platform/server.ts';
import { ownLabels } from '../labels/labels.service.ts';
import { companyLimit } from '../record-views/record-view.service.ts';
import {
  contactOf,
  contacts,
  linkableContacts,
  ownStays,
  stayRights,
  type Contact,
  type Stay,
} from '../records/records.service.ts';
import type { Person } from './instances.service.ts';

/** The fields of a signer or viewer in a request. The address is optional, because a contact may have lost it since. */
export const personFields = {
  firstName: field.text(200).optional(),
  lastName: field.text(200).optional(),
  email: field.email().optional(),
  addedAs: field.text(300).optional(),
  contactId: field.id().optional().sentAs('guestmasterId'),
};

/** A signer or viewer for staff. The personal link is left out. */
export function shownPerson({
  id,
  role,
  firstName,
  lastName,
  email,
  addedAs,
  contactId,
  signatureURL,
}: Person): DocumentSigner {
  // The id goes under one key for a viewer and another for a signer. Only signers carry
  // primarySigner, which is 0 for the role 'secondary'.
  return {
    firstName,
    lastName,
    email,
    addedAs,
    signatureURL,
    guestmasterId: contactId,
    ...(role === 'viewer'
      ? { documentInstanceAuthorizedViewerId: id }
      : { documentInstanceSignerId: id, primarySigner: role === 'primary' ? 1 : 0 }),
  };
}

/**
 * Only the source is required. It decides which other field is read, for example tagId for a
 * label; a guest needs none, because the stay leads to the contact.
 */
const choice = {
  from: field.oneOf(Object.values(SignerSource)),
  email: field.text(320).optional(),
  guestmasterId: field.id().optional(),
  tagId: field.id().optional(),
  userId: field.id().optional(),
};

export function addSignerLookup(server: Server): void {
  const asked = {
    stay: field.record(ownStays).sentAs('customerGuestInstanceId'),
    secondarySigners: field.list(choice, 50),
  };
  server.post('/documentInstance/documentInstanceSignerInfo', stayRights, asked, (call) =>
    call.sent.secondarySigners.map((signer) => resolved(call, call.sent.stay, signer)),
  );
}

/** Finds the person for a chosen signer. If there is none, the result has no e-mail address. */
function resolved(
  call: Call,
  stay: Stay,
  { from, email, guestmasterId, tagId, userId }: Sent<typeof choice>,
): DocumentSigner {
  const { store } = call;
  switch (from) {
    case SignerSource.manual:
      return { email: /^[^@\s,]+@[^@\s,]+\.[^@\s,.]{2,}$/.test(email ?? '') ? email : null, addedAs: 'Manual' };
    case SignerSource.contact:
      return ofContact(linkableContacts.get(call, guestmasterId ?? 0), 'Contact Record');
    case SignerSource.label: {
      const label = ownLabels.get(call, tagId ?? 0);
      // The stay's labels come first, so its value wins if the contact carries the same tag.
      const value = [...stay.labels, ...contactOf(store, stay).labels].find((value) => value.tagId === label.id);
      return ofContact(contacts(store).get(value?.valuecontact ?? 0), label.tagName);
    }
    case SignerSource.user: {
      const user = users(store).get(userId ?? 0);
      // An unknown id and a user of another customer both get the same empty answer.
      if (user?.customerId !== call.customer.id) return {};
      // Users who are limited to a company don't see the addresses of staff.
      if (companyLimit(call) && user.id !== call.user.id) return {};
      return { firstName: user.firstName, lastName: user.lastName, email: user.username, addedAs: 'User' };
    }
    case SignerSource.guest:
      return ofContact(contactOf(store, stay), 'Guest');
  }
}

/**
 * Without a contact, only addedAs is filled, so the result still tells which source had nobody.
 */
function ofContact(contact: Contact | undefined, addedAs: string): DocumentSigner {
  const { firstName, lastName, email, id } = contact ?? {};
  return { firstName, lastName, email, addedAs, guestmasterId: id };
}
