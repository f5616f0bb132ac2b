import type { CounterSignatureRecord } from '../shared/signature/counter-signature.model';

type Switch = 0 | 1 | boolean;

/** How a document is signed and kept. An instance has its own copy of its template's. */
export interface SigningOptions extends CounterSignatureRecord {
  requireSignature?: Switch;
  multipleSigners?: Switch;
  requirePrintedName?: Switch;
  requireDate?: Switch;
  counterSign?: Switch;
  /** From the journey, in place of the stored counter-signature. */
  counterSignManually?: Switch;
  encryptDocument?: Switch;
  /** Beside the encrypted copy a plain one, without the inputs that are marked redacted. */
  includeUnencrypted?: Switch;
}

/** A document template. */
export interface CustomerDocument extends SigningOptions {
  customerDocumentId: number;
  documentId?: number;
  documentName: string;
  /** With its tokens; filled in, where it was asked for a record. */
  documentHTML?: string;
  active: Switch;
  modifiedDated?: string;
  modifiedBy?: string;
}
