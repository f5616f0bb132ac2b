import type { Readable } from 'node:stream';

/** An endpoint returns this to send a file. Any other result is sent as JSON. */
export class Download {
  readonly contents: Buffer | Readable;
  readonly headers: Record<string, string>;

  constructor(contents: Buffer | Readable, headers: Record<string, string>) {
    this.contents = contents;
    this.headers = headers;
  }
}
