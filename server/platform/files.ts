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
  /** The name on the disk and in addresses. The name that the user gave it is `originalName`. */
  fileName: string;
  originalName: string;
  mediaType: string;
  customerId: number;
  secure: boolean;
}

/** Types of pictures that can't hold scripts (SVG can), so browsers may show them. */
const pictures: Record<string, string> = {
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.gif': 'image/gif',
  '.bmp': 'image/bmp',
  '.webp': 'image/webp',
};

/** A name that can't be guessed, because it holds a random part, and that people still recognise. */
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
  readonly #isTemporary: boolean;

  /** For a store in memory, the files go into a temporary folder that `close` deletes. */
  constructor(store: Store, folder: string) {
    this.#isTemporary = folder === ':memory:';
    this.#folder = this.#isTemporary ? mkdtempSync(join(tmpdir(), 'files-')) : join(folder, 'files');
    mkdirSync(this.#folder, { recursive: true });
    this.#files = store.collection<StoredFile>('files');
    // Removes uploads that were interrupted when the server was killed. A user's complete file may end with ".part" too.
    for (const name of readdirSync(this.#folder)) {
      if (name.endsWith('.part') && !this.find(name)) rmSync(join(this.#folder, name));
    }
  }

  static erase(folder: string): void {
    rmSync(join(folder, 'files'), { recursive: true, force: true });
  }

  close(): void {
    if (this.#isTemporary) rmSync(this.#folder, { recursive: true });
  }

  /** `truncated` is set by the upload parser when the file is larger than allowed. */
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

  /** Adds a file of the sample data. `source` is a path or the contents. */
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
    if (!existsSync(path)) throw new Refusal(404, 'This file has been deleted');
    return createReadStream(path);
  }

  download(file: StoredFile): Download {
    return new Download(this.read(file), { ...this.headers(file), 'cache-control': 'private, no-store' });
  }

  /** Only pictures open in the browser. Everything else is downloaded, so that no script in a file runs as the console. */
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
