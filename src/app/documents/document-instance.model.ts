import type { SigningOptions } from './document.model';

/** The states of a document. The server also uses 6, for a document that was sent. */
export const DocumentInstanceStatus = { saved: 1, sent: 2, partlySigned: 3, submitted: 4, void: 5 } as const;

/** Where a signer's name comes from. `label` means the contact in a label of the stay. */
export const SignerSource = { manual: 1, contact: 2, label: 3, user: 4, guest: 5 } as const;

export const viewersNeedRight = 'Only users who may open encrypted documents can add viewers to one.';

/** A signer, or a person who only receives the signed document. The server creates it from a `SignerChoice`. */
export interface DocumentSigner {
  firstName?: string | null;
  lastName?: string | null;
  email?: string | null;
  addedAs?: string | null;
  guestmasterId?: number | null;
  /** The signature. Only set if the person has signed. */
  signatureURL?: string | null;
  primarySigner?: 0 | 1;
  documentInstanceSignerId?: number;
  documentInstanceAuthorizedViewerId?: number;
}

type Reached = Pick<DocumentSigner, 'email' | 'guestmasterId'>;

/** Two contacts are different people, even if they share an e-mail address. Other people are compared by their addresses. */
export function isSamePerson(a: Reached, b: Reached): boolean {
  if (a.guestmasterId && b.guestmasterId) return a.guestmasterId === b.guestmasterId;
  const [address, theirs] = [a, b].map(({ email }) => email?.trim().toLowerCase());
  return Boolean(address) && address === theirs;
}

/** An error text if a person is on the document twice. */
export function doubledPerson(people: readonly Reached[]): string | undefined {
  const doubled = people.find((person, index) => people.slice(0, index).some((other) => isSamePerson(person, other)));
  return doubled && `${doubled.email ?? 'This person'} is already on this document`;
}

/** `from` is a `SignerSource`, and says which of the other fields counts. */
export interface SignerChoice {
  from: number;
  email?: string;
  guestmasterId?: number;
  tagId?: number;
  userId?: number;
  customerGuestInstanceId?: number;
}

export interface DocumentInstanceFile {
  documentFile: string;
  encrypted: 0 | 1;
  submittedDocumentId: number;
  documentInstanceId: number;
}

/** A document for one stay, made from a template. It has its own copy of the template's text and options. */
export interface DocumentInstance extends SigningOptions {
  documentInstanceId?: number;
  customerGuestInstanceId: number;
  customerDocumentId: number;
  documentName: string;
  documentHTML: string;
  documentInstanceStatusId?: number;
  documentInstanceStatusName?: string;
  createdDate?: string;
  lastModifiedDate?: string | null;
  primarySigner?: DocumentSigner | null;
  secondarySigners?: DocumentSigner[];
  documentInstanceAuthorizedViewers?: DocumentSigner[];
  /** The ids of the stored messages that invite the signers and the viewers. */
  customermessageId?: number | null;
  viewerCustomerMessageId?: number | null;
  files?: DocumentInstanceFile[];
  /** Only in a request: whether the document is also sent. */
  sendDocument?: boolean;
}

export interface DocumentMessageRequest {
  customerGuestInstanceId: number;
  documentInstanceId: number;
  customermessageId: number;
  recipient: DocumentSigner;
}
