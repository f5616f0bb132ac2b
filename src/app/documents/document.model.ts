/** A document template. */
export interface CustomerDocument {
  customerDocumentId: number;
  documentId?: number;
  documentName: string;
  /** With its tokens; filled in, where it was asked for a record. */
  documentHTML?: string;
  active: 0 | 1;
}
