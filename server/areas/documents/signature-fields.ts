import { field } from '../../platform/fields.ts';
import { pixelsOf } from '../../platform/pdf/is-drawable.ts';

const start = 'data:image/png;base64,';

/** Several times the size of the largest signature pad. */
const mostPixels = 2_000_000;

export const signaturePicture = field
  .text(2_000_000)
  .must('a PNG picture', (address) => /^data:image\/png;base64,iVBOR[\w+/=]+$/.test(address))
  .must('a picture no larger than a signature', (address) => !(pixelsOf(headOf(address)) > mostPixels))
  .like('data:image/png;base64,iVBORw0KGgo=');

const headOf = (address: string) => Buffer.from(address.slice(start.length, start.length + 40), 'base64');

/** Whether somebody has signed. The pad sends a picture even if it is empty, so only its strokes tell. */
export const hasStrokes = (strokes: string | null | undefined): boolean => /^\[\s*[[{]/.test(strokes ?? '');
