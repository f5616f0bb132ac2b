import type { MultipartFile } from '@fastify/multipart';
import type { FastifyRequest } from 'fastify';

import { Refusal } from './refusal.ts';

/** Reads a multipart form with one file. `take` consumes the file; its result is returned as `file`. */
export async function readForm<T>(
  request: FastifyRequest,
  take: (file: MultipartFile) => Promise<T>,
  limits: { fileSize?: number } = {},
): Promise<{ fields: Record<string, unknown>; file: T }> {
  if (!request.isMultipart()) throw new Refusal(400, 'Send the file as a form with the field "file"');
  const fields: [string, unknown][] = [];
  let file: T | undefined;
  try {
    for await (const part of request.parts({ limits })) {
      if (part.type === 'file') file = await take(part);
      else fields.push([part.fieldname, part.value]);
    }
  } catch (failure) {
    // The rest of the body must be read, or the browser's next request on this connection would wait for ever.
    request.raw.unpipe().resume();
    // Errors with a status or a system code (a limit, a full disk, the store) are passed on. Others mean a broken form.
    const { code, statusCode, syscall, errcode } = failure as Record<string, unknown>;
    if (code === 'FST_REQ_FILE_TOO_LARGE' && limits.fileSize)
      throw new Refusal(413, `The file is too large. At most ${limits.fileSize / 1024 ** 2} MB can be uploaded.`);
    if (failure instanceof Refusal || statusCode || syscall || errcode) throw failure;
    throw new Refusal(400, 'The file did not arrive completely. Please try again.');
  }
  if (file === undefined) throw new Refusal(400, 'Choose a file first');
  return { fields: Object.fromEntries(fields), file };
}
