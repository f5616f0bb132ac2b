import type { CounterSignatureRecord } from '../shared/signature/counter-signature.model';

type Switch = 0 | 1 | boolean;

/** The options for signing and storing a document. Each document has its own copy of its template's options. */
export interface SigningOptions extends CounterSignatureRecord {
  requireSignature?: Switch;
  multipleSigners?: Switch;
  requirePrintedName?: Switch;
  requireDate?: Switch;
  counterSign?: Switch;
  /** Whether staff add the counter-signature in the journey, instead of using the stored one. */
  counterSignManually?: Switch;
  encryptDocument?: Switch;
  /** Whether an unencrypted copy is stored too. Fields that are marked as redacted are left out of it. */
  includeUnencrypted?: Switch;
}

export interface CustomerDocument extends SigningOptions {
  customerDocumentId: number;
  documentId?: number;
  documentName: string;
  /** The text with its placeholders. If the template was requested for a record, they are filled in. */
  documentHTML?: string;
  active: Switch;
  modifiedDated?: string;
  modifiedBy?: string;
}
