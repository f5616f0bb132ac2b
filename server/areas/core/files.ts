/*
 * Takes uploads and hands the files out again by two routes. One gives a file only to calls of the
 * customer that owns it; the other is open to whoever has the name, but refuses secure files. A
 * file that a route doesn't serve gets the same 404 as one that doesn't exist.
 */
import { Refusal } from '../../platform/refusal.ts';
import type { RequestCall, Server } from '../../platform/server.ts';
import type { StoredFile } from '../../platform/files.ts';
import { readForm } from '../../platform/form.ts';
import { addAttachmentEndpoints } from './message-attachments.service.ts';

export function addFileEndpoints(server: Server): void {
  server.post('/upload/image', 'everyone', (call) => takeUpload(server, call));
  server.post('/upload/file', 'everyone', (call) => takeUpload(server, call));
  addAttachmentEndpoints(server);

  server.get('/upload/secure/:fileName', 'everyone', ({ customer, params }) => {
    const file = find(server, params);
    if (file.customerId !== customer.id) throw new Refusal(404, 'There is no such file');
    return server.files.download(file);
  });

  server.open('GET', '/files/:fileName', (request, reply) => {
    const file = find(server, request.params);
    if (file.secure) throw new Refusal(404, 'There is no such file');
    const contents = server.files.read(file);
    // Browsers may keep the file for 365 days without asking again, so the contents under a name
    // must not change.
    return reply
      .headers({ ...server.files.headers(file), 'cache-control': 'public, max-age=31536000, immutable' })
      .send(contents);
  });
}

function find(server: Server, params: unknown): StoredFile {
  const file = server.files.find((params as { fileName: string }).fileName);
  if (!file) throw new Refusal(404, 'There is no such file');
  return file;
}

async function takeUpload(server: Server, { http, customer }: RequestCall) {
  // Whether it is secure may be said after the file: until the form is read, it is.
  const { fields, file } = await readForm(http, ({ file, filename = '' }) =>
    server.files.save(file, { originalName: filename, customerId: customer.id, secure: true }),
  );
  // The file is already stored as secure when this function runs. Only the text 'true' keeps it
  // so; any other value, or a missing field, makes it public.
  return () => {
    if (fields['secure'] !== 'true') server.files.setSecure(file, false);
    return { fileName: file.fileName };
  };
}
