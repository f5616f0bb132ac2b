/** A document template. */
export interface CustomerDocument {
  customerDocumentId: number;
  documentName: string;
  active: 0 | 1;
}
