import type { CounterSignatureRecord } from '../shared/signature/counter-signature.model';

/** 2, 3 and 6 are further states of one that was sent. */
export const DocumentInstanceStatus = { saved: 1, submitted: 4, void: 5 } as const;

/** A signer, or somebody who only gets the finished document. The server makes it of a `SignerChoice`. */
export interface DocumentSigner {
  firstName?: string | null;
  lastName?: string | null;
  email?: string | null;
  addedAs?: string | null;
  /** Set once the person has signed. */
  signatureURL?: string | null;
  primarySigner?: 0 | 1;
  documentInstanceSignerId?: number;
  documentInstanceAuthorizedViewerId?: number;
}

/** Typed by hand, a contact, the contact in a label of the stay, a staff user, or the stay's guest. */
export type SignerChoice =
  | { from: 1; email: string }
  | { from: 2; guestmasterId: number }
  | { from: 3; tagId: number }
  | { from: 4; userId: number }
  | { from: 5; customerGuestInstanceId: number };

export interface DocumentInstanceFile {
  documentFile: string;
  encrypted: 0 | 1;
  submittedDocumentId: number;
  documentInstanceId: number;
}

/** A document template that was put on one stay to be signed. It has its own copy of the template's text and switches. */
export interface DocumentInstance extends CounterSignatureRecord {
  documentInstanceId?: number;
  customerGuestInstanceId: number;
  customerDocumentId: number;
  documentName: string;
  documentHTML: string;
  requireSignature?: 0 | 1;
  multipleSigners?: 0 | 1;
  encryptDocument?: 0 | 1;
  includeUnencrypted?: 0 | 1;
  documentInstanceStatusId?: number;
  documentInstanceStatusName?: string;
  createdDate?: string;
  lastModifiedDate?: string | null;
  primarySigner?: DocumentSigner | null;
  secondarySigners?: DocumentSigner[];
  documentInstanceAuthorizedViewers?: DocumentSigner[];
  /** The stored messages that invite the signers and the viewers. */
  customermessageId?: number | null;
  viewerCustomerMessageId?: number | null;
  files?: DocumentInstanceFile[];
  /** In a save: whether it is sent as well. */
  sendDocument?: boolean;
}

export interface DocumentMessageRequest {
  customerGuestInstanceId: number;
  documentInstanceId: number;
  customermessageId: number;
  recipient: DocumentSigner;
}
