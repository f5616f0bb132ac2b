/*
 * Encrypts a buffer under a fresh key, stores the result through the server's files and returns
 * the stored name with the key, which unseal needs to reverse the steps.
 */
import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { Readable } from 'node:stream';
import { buffer } from 'node:stream/consumers';

import type { Server } from '../../platform/server.ts';

/** An encrypted file. It can't be read on the disk, nor by users who may download the customer's other files. */
export interface Sealed {
  storedName: string;
  key: string;
}

const cipher = 'aes-256-gcm';

export function encrypt(contents: Buffer) {
  const [key, start] = [randomBytes(32), randomBytes(12)];
  const encryption = createCipheriv(cipher, key, start);
  // The layout is 12 bytes of start value, the ciphertext, then the 16-byte tag, so 100 bytes
  // become 128. unseal cuts at the same offsets.
  const encrypted = Buffer.concat([start, encryption.update(contents), encryption.final(), encryption.getAuthTag()]);
  return { key: key.toString('base64'), encrypted };
}

export async function seal({ files }: Server, customerId: number, name: string, contents: Buffer): Promise<Sealed> {
  const { key, encrypted } = encrypt(contents);
  const file = await files.save(Readable.from([encrypted]), { originalName: `${name}.enc`, customerId, secure: true });
  return { storedName: file.fileName, key };
}

export async function unseal({ files }: Server, { storedName, key }: Sealed): Promise<Buffer> {
  const stored = await buffer(files.read(files.find(storedName)!));
  const decryption = createDecipheriv(cipher, Buffer.from(key, 'base64'), stored.subarray(0, 12));
  decryption.setAuthTag(stored.subarray(-16));
  // final() throws if the tag doesn't match, so a wrong key or changed bytes give no contents.
  return Buffer.concat([decryption.update(stored.subarray(12, -16)), decryption.final()]);
}
