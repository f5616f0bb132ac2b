import { inflateSync } from 'node:zlib';

const mostPixels = 25_000_000;

/** Width times height from the header of a PNG file; NaN for any other file. */
export const pixelsOf = (bytes: Buffer): number =>
  bytes.length > 24 && bytes.toString('latin1', 1, 4) === 'PNG' ? bytes.readUInt32BE(16) * bytes.readUInt32BE(20) : NaN;

/** The PDF library throws for a damaged picture, and the whole document would be lost. So pictures are checked first. */
export default function isDrawable(address: string): boolean {
  const start = /^data:image\/(png|jpeg|jpg);base64,/.exec(address)?.[0];
  const bytes = Buffer.from(start ? address.slice(start.length) : '', 'base64');
  if (bytes.toString('hex', 0, 3) === 'ffd8ff') return bytes.includes('ffd9', 0, 'hex');
  // A decompression bomb: a small file can hold a picture that needs all memory.
  const pixels = pixelsOf(bytes);
  if (!(pixels <= mostPixels)) return false;
  try {
    const packed: Buffer[] = [];
    // A chunk is its length, its kind, its contents and a checksum.
    for (let at = 8; bytes.toString('latin1', at + 4, at + 8) !== 'IEND'; at += bytes.readUInt32BE(at) + 12) {
      const kind = bytes.toString('latin1', at + 4, at + 8);
      if (kind === 'IDAT') packed.push(bytes.subarray(at + 8, at + 8 + bytes.readUInt32BE(at)));
    }
    return inflateSync(Buffer.concat(packed), { maxOutputLength: 9 * pixels + 10_000 }).length > 0;
  } catch {
    return false;
  }
}
