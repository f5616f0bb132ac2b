import { Refusal } from '../../platform/refusal.ts';
import type { RequestCall, Server } from '../../platform/server.ts';
import type { StoredFile } from '../../platform/files.ts';
import { addAttachment, sendAttachment } from './message-attachments.service.ts';

export function addFileEndpoints(server: Server): void {
  server.post('/upload/image', 'everyone', (call) => takeUpload(server, call));
  server.post('/upload/file', 'everyone', (call) => takeUpload(server, call));
  server.post('/messageAttachment/addMessageAttachment', 'everyone', (call) => addAttachment(server, call));
  server.post('/messageAttachment/downloadAttachment', 'everyone', (call) => sendAttachment(server, call));

  server.get('/upload/secure/:fileName', 'everyone', ({ customer, params }) => {
    const file = find(server, params);
    if (file.customerId !== customer.id) throw new Refusal(404, 'There is no such file');
    return server.files.download(file);
  });

  server.open('GET', '/files/:fileName', (request, reply) => {
    const file = find(server, request.params);
    if (file.secure) throw new Refusal(404, 'There is no such file');
    return reply
      .headers({ ...server.files.headers(file), 'cache-control': 'public, max-age=31536000, immutable' })
      .send(server.files.read(file));
  });
}

function find(server: Server, params: unknown): StoredFile {
  const file = server.files.find((params as { fileName: string }).fileName);
  if (!file) throw new Refusal(404, 'There is no such file');
  return file;
}

async function takeUpload(server: Server, { http, customer }: RequestCall) {
  if (!http.isMultipart()) throw new Refusal(400, 'Send the file as a form with the field "file"');
  let secure = false;
  let saved: StoredFile | undefined;
  for await (const part of http.parts()) {
    if (part.type === 'file') {
      saved = await server.files.save(part.file, { originalName: part.filename, customerId: customer.id, secure });
    } else if (part.fieldname === 'secure') {
      secure = part.value === 'true';
      if (saved) saved = server.files.setSecure(saved, secure);
    }
  }
  if (!saved) throw new Refusal(400, 'The form holds no file');
  const { fileName } = saved;
  return () => ({ fileName });
}
