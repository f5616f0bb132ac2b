export interface CounterSignatureRecord {
  /** A PNG picture, as a data address. */
  counterSignature?: string | null;
  /** The strokes, as JSON text. */
  counterSignatureData?: string | null;
  counterSignaturePrint?: string | null;
}
