import { randomUUID } from 'node:crypto';

import {
  DocumentInstanceStatus,
  type DocumentInstanceFile,
} from '../../../src/app/documents/document-instance.model.ts';
import type { SigningOptions } from '../../../src/app/documents/document.model.ts';
import { foreignKey, inField } from '../../platform/dependents.ts';
import { Owned } from '../../platform/owned.ts';
import type { Draft, Store, Stored } from '../../platform/store.ts';
import { holdsPlaceholders } from '../labels/texts.service.ts';
import { contacts, ownStays, type Stay } from '../records/records.service.ts';
import type { StoredDocument } from './documents.service.ts';
import type { Sealed } from './sealed.ts';

export interface StoredInstance extends Stored, SigningOptions {
  customerId: number;
  stayId: number;
  /** The first part of the links to the document. */
  uuid: string;
  customerDocumentId: number;
  documentName: string;
  documentHTML: string;
  /** Set when the document is sent: the text to sign, with the placeholders filled in at that time. */
  displayHTML?: string;
  senderId?: number;
  documentInstanceStatusId: number;
  createdDate: string;
  lastModifiedDate?: string;
  customermessageId?: number | null;
  viewerCustomerMessageId?: number | null;
  files: DocumentInstanceFile[];
}

export interface PersonDetails {
  firstName?: string | null;
  lastName?: string | null;
  email?: string | null;
  addedAs?: string | null;
  contactId?: number | null;
}

/** A signer or viewer of one document. */
export interface Person extends Stored, PersonDetails {
  customerId: number;
  stayId: number;
  instanceId: number;
  role: 'primary' | 'secondary' | 'viewer';
  /** The second part of this person's link. */
  uuid: string;
  signatureURL?: string;
  printedName?: string | null;
  signedOn?: string;
  /** The signer's input, encrypted, because it may be secret. */
  answers?: Sealed;
}

export const documentInstances = (store: Store) => store.collection<StoredInstance>('documentInstances');
foreignKey('stay', documentInstances, inField('stayId'), 'remove');
holdsPlaceholders(
  documentInstances,
  ({ documentInstanceStatusId, documentName }) =>
    documentInstanceStatusId === DocumentInstanceStatus.saved && `"${documentName}", not sent yet, of a stay`,
);

export const documentPeople = (store: Store) => store.collection<Person>('documentPeople');
foreignKey('stay', documentPeople, inField('stayId'), 'remove');
foreignKey('contact', documentPeople, inField('contactId'), 'set null');

export const ownInstances = new Owned('document', documentInstances, {
  name: ({ documentName }) => documentName,
  reach:
    (asker) =>
    ({ stayId }) =>
      ownStays.find(asker, stayId) !== undefined,
});

const peopleOf = (store: Store, { id }: Stored, ...roles: Person['role'][]) =>
  roles.flatMap((role) =>
    documentPeople(store)
      .by('instanceId', id)
      .filter((person) => person.role === role)
      .map((person) => ({ ...person, email: emailOf(store, person) })),
  );

/**
 * The e-mail address of a person. For a contact it is the contact's present address, which may have been corrected. Viewers of
 * an encrypted document keep the address that was entered by a user with the right to do so.
 */
export function emailOf(store: Store, { email, contactId, instanceId, role }: Person): string | null | undefined {
  const contact = contacts(store).get(contactId ?? 0);
  const isGuarded = role === 'viewer' && documentInstances(store).get(instanceId)?.encryptDocument;
  return contact && !isGuarded ? contact.email : email;
}

/** The signers, with the primary one first. */
export const signersOf = (store: Store, instance: Stored): Person[] =>
  peopleOf(store, instance, 'primary', 'secondary');
export const viewersOf = (store: Store, instance: Stored): Person[] => peopleOf(store, instance, 'viewer');

/** The people who can sign now. The primary signer signs first, and then all others. */
export function awaitedSigners(store: Store, instance: StoredInstance): Person[] {
  const { sent, partlySigned } = DocumentInstanceStatus;
  if (![sent, partlySigned].some((status) => status === instance.documentInstanceStatusId)) return [];
  const [primary, ...others] = signersOf(store, instance);
  return primary?.signatureURL
    ? others.filter(({ signatureURL }) => !signatureURL)
    : signersOf(store, instance).slice(0, 1);
}

/** The person's fields with the names that the console uses. */
export const asSigner = ({ email, contactId }: PersonDetails) => ({ email, guestmasterId: contactId });

export const nameOf = ({ firstName, lastName, email }: PersonDetails): string =>
  [firstName, lastName].filter(Boolean).join(' ') || (email ?? '');

export function addPerson(
  store: Store,
  instance: StoredInstance,
  role: Person['role'],
  details: PersonDetails,
): Person {
  const { id: instanceId, customerId, stayId } = instance;
  return documentPeople(store).insert({ ...details, customerId, stayId, instanceId, role, uuid: randomUUID() });
}

export const changeInstance = (store: Store, { id }: Stored, changes: Partial<StoredInstance>): StoredInstance =>
  documentInstances(store).update(id, { ...changes, lastModifiedDate: new Date().toISOString() });

/**
 * Creates a document for this stay from a template. Every field is set, so that these values can also replace those of an
 * earlier draft.
 */
export function newInstance(stay: Stay, template: StoredDocument): Draft<StoredInstance> {
  return {
    customerId: stay.customerId,
    stayId: stay.id,
    uuid: randomUUID(),
    customerDocumentId: template.id,
    documentName: template.documentName,
    documentHTML: template.documentHTML ?? '',
    ...Object.fromEntries(options.map((option) => [option, template[option]])),
    documentInstanceStatusId: DocumentInstanceStatus.saved,
    createdDate: new Date().toISOString(),
    files: [],
  };
}

const options: (keyof SigningOptions)[] = [
  'requireSignature',
  'multipleSigners',
  'requirePrintedName',
  'requireDate',
  'counterSign',
  'counterSignManually',
  'counterSignature',
  'counterSignatureData',
  'counterSignaturePrint',
  'encryptDocument',
  'includeUnencrypted',
];
