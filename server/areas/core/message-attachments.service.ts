/*
 * Keeps files that go out with messages and gives them back for download. The bytes lie in the
 * file store, and a record links them to a customer and to the name that the sender gave. Clients
 * refer to an attachment by the id of that record.
 */
import { Readable } from 'node:stream';

import type { Download } from '../../platform/download.ts';
import { text, wholeNumber } from '../../platform/read.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { RequestCall, Server } from '../../platform/server.ts';
import type { Store, Stored } from '../../platform/store.ts';

/** A file that goes out with messages. */
export interface MessageAttachment extends Stored {
  customerId: number;
  /** Under which the file store keeps it. */
  storedName: string;
  fileName: string;
}

export const messageAttachments = (store: Store) => store.collection<MessageAttachment>('messageAttachments');

export async function keepAttachment(
  server: Server,
  customerId: number,
  fileName: string,
  contents: Buffer,
): Promise<MessageAttachment> {
  // The file is saved first, because the record needs the name that the file store gave it.
  const file = await server.files.save(Readable.from([contents]), { originalName: fileName, customerId, secure: true });
  return messageAttachments(server.store).insert({ customerId, storedName: file.fileName, fileName });
}

/**
 * Limits the base64 text, not the bytes: 30,000,000 characters hold at most 22,500,000 bytes.
 */
const longestUpload = 30_000_000;

export async function addAttachment(server: Server, { body, customer }: RequestCall) {
  const fileName = text(body['fileName'], 'fileName', 255);
  const contents = Buffer.from(text(body['fileData'], 'fileData', longestUpload), 'base64');
  // Buffer.from skips characters that aren't base64 and doesn't throw, so unusable text shows up
  // here as an empty buffer.
  if (!contents.length) throw new Refusal(400, '"fileData" must be the contents as base64 text');
  const { id } = await keepAttachment(server, customer.id, fileName, contents);
  return () => ({ messageAttachmentId: id, fileName });
}

export function sendAttachment({ store, files }: Server, { body, customer }: RequestCall): Download {
  const attachment = messageAttachments(store).get(wholeNumber(body['messageAttachmentId'], 'messageAttachmentId'));
  // An attachment of another customer ends in the same 404 as an unknown id.
  const file = attachment?.customerId === customer.id ? files.find(attachment.storedName) : undefined;
  if (!file) throw new Refusal(404, 'There is no such attachment');
  return files.download(file);
}
