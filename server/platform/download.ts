import type { Readable } from 'node:stream';

/** An answer in bytes, not wrapped as records are. */
export class Download {
  readonly contents: Buffer | Readable;
  readonly headers: Record<string, string>;

  constructor(contents: Buffer | Readable, headers: Record<string, string>) {
    this.contents = contents;
    this.headers = headers;
  }
}
