import { field } from '../../platform/fields.ts';

export const signaturePicture = field
  .text(2_000_000)
  .must('a PNG picture', (address) => /^data:image\/png;base64,iVBOR[\w+/=]+$/.test(address))
  .like('data:image/png;base64,iVBORw0KGgo=');

/** An untouched pad gives a picture too; only its strokes tell. */
export const hasStrokes = (strokes: string | null | undefined): boolean => /^\[\s*[[{]/.test(strokes ?? '');
