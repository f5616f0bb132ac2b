import { randomUUID } from 'node:crypto';
import {
  copyFileSync,
  createReadStream,
  createWriteStream,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { rename, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { basename, extname, join } from 'node:path';
import type { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';

import { Download } from './download.ts';
import { Refusal } from './refusal.ts';
import type { Store, Stored } from './store.ts';

export interface StoredFile extends Stored {
  /** The server's own name for it; what the user called it stays in `originalName`. */
  fileName: string;
  originalName: string;
  mediaType: string;
  customerId: number;
  secure: boolean;
}

/** Pictures that a browser shows without running anything in them. */
const pictures: Record<string, string> = {
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.gif': 'image/gif',
  '.bmp': 'image/bmp',
  '.webp': 'image/webp',
};

/** Nobody can guess it, and people who see it still know which file it is. */
function storedName(originalName: string, ending: string): string {
  const readable = basename(originalName.toLowerCase(), ending)
    .normalize('NFKD')
    .replace(/\p{M}/gu, '')
    .replace(/[^a-z0-9.]+/g, '-')
    .slice(0, 40);
  return `${readable}-${randomUUID()}`.replace(/^[-.]+/, '') + (/^\.[a-z0-9]{1,8}$/.test(ending) ? ending : '');
}

export class FileStore {
  readonly #folder: string;
  readonly #files;
  readonly #passing: boolean;

  /** Beside a store in memory, the files last as long as it does. */
  constructor(store: Store, folder: string) {
    this.#passing = folder === ':memory:';
    this.#folder = this.#passing ? mkdtempSync(join(tmpdir(), 'files-')) : join(folder, 'files');
    mkdirSync(this.#folder, { recursive: true });
    this.#files = store.collection<StoredFile>('files');
    // Uploads that were under way when the server was killed; a user's file may have this ending too.
    for (const name of readdirSync(this.#folder)) {
      if (name.endsWith('.part') && !this.find(name)) rmSync(join(this.#folder, name));
    }
  }

  static erase(folder: string): void {
    rmSync(join(folder, 'files'), { recursive: true, force: true });
  }

  close(): void {
    if (this.#passing) rmSync(this.#folder, { recursive: true });
  }

  /** An upload says of itself that it was cut off at the size that is allowed. */
  async save(
    contents: Readable & { truncated?: boolean },
    details: { originalName: string; customerId: number; secure: boolean },
  ): Promise<StoredFile> {
    const ending = extname(details.originalName).toLowerCase();
    const fileName = storedName(details.originalName, ending);
    const path = join(this.#folder, fileName);
    try {
      await pipeline(contents, createWriteStream(`${path}.part`, { flush: true }));
      if (contents.truncated) throw new Refusal(413, 'The file is too large. At most 100 MB can be uploaded.');
      await rename(`${path}.part`, path);
    } catch (failure) {
      await rm(`${path}.part`, { force: true });
      throw failure;
    }
    const originalName = details.originalName.toWellFormed().slice(0, 255);
    return this.#files.insert({
      ...details,
      originalName,
      fileName,
      mediaType: pictures[ending] ?? 'application/octet-stream',
    });
  }

  /** A file that comes with the sample data, from its path or its contents, under a name of its own. */
  addSample(source: string | Buffer, fileName: string, customerId: number, secure = false): StoredFile {
    if (typeof source === 'string') copyFileSync(source, join(this.#folder, fileName));
    else writeFileSync(join(this.#folder, fileName), source);
    const mediaType = pictures[extname(fileName)] ?? 'application/octet-stream';
    return this.#files.insert({ fileName, originalName: fileName, mediaType, customerId, secure });
  }

  setSecure(file: StoredFile, secure: boolean): StoredFile {
    return this.#files.update(file.id, { secure });
  }

  find(fileName: string): StoredFile | undefined {
    return this.#files.by('fileName', fileName)[0];
  }

  read(file: StoredFile): Readable {
    const path = join(this.#folder, file.fileName);
    if (!existsSync(path)) throw new Refusal(404, 'This file is no longer there');
    return createReadStream(path);
  }

  download(file: StoredFile): Download {
    return new Download(this.read(file), { ...this.headers(file), 'cache-control': 'private, no-store' });
  }

  /** Only pictures open in the browser; anything else is a download, so that nothing runs as a page of the console. */
  headers(file: Pick<StoredFile, 'mediaType' | 'originalName'>): Record<string, string> {
    const shown = file.mediaType.startsWith('image/');
    return {
      'content-type': file.mediaType,
      'content-disposition': `${shown ? 'inline' : 'attachment'}; filename*=UTF-8''${encodeURIComponent(file.originalName)}`,
      'x-content-type-options': 'nosniff',
      'content-security-policy': "default-src 'none'; sandbox",
    };
  }
}
