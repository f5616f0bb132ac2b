/*
 * Takes uploads and serves stored files on two paths: a secure one for signed-in users and an open
 * one for public files. An upload is stored as secure while its form is still being read, and
 * becomes public only afterwards. Both download paths look the file up by its stored name and
 * answer 404 when access is refused, so the reply doesn't reveal that the file exists.
 */
import type { Area } from '../../platform/area.ts';
import { field } from '../../platform/fields.ts';
import { readForm } from '../../platform/form.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { RequestCall, Server } from '../../platform/server.ts';
import { addAttachmentEndpoints } from './attachments.service.ts';
import { fileSharings, ownFiles } from './uploads.service.ts';

const fileName = field.text(500);

/** The endpoints for uploads and message attachments. */
export const filesArea: Area = { name: 'files', setUp: addFileEndpoints };

function addFileEndpoints(server: Server): void {
  server.post('/upload/image', 'everyone', (call) => takeUpload(server, call));
  server.post('/upload/file', 'everyone', (call) => takeUpload(server, call));
  addAttachmentEndpoints(server);

  server.get('/upload/secure/:fileName', 'everyone', { fileName }, (call) => {
    const file = server.files.find(call.sent.fileName);
    // This is a function so that the sharing tests of other areas run only if the file isn't
    // within the user's own reach.
    const isShared = () => fileSharings(server).some((shares) => shares(call, call.sent.fileName));
    if (!file || !(ownFiles.reachedBy(call)(file) || isShared())) throw new Refusal(404, 'There is no such file');
    return server.files.download(file);
  });

  server.open('GET', '/files/:fileName', { fileName }, ({ sent, reply }) => {
    const file = server.files.find(sent.fileName);
    if (!file || file.secure) throw new Refusal(404, 'There is no such file');
    const contents = server.files.read(file);
    // The 31536000 seconds are 365 days. Browsers may reuse their copy without asking, so the
    // contents under a stored name must not change.
    return reply
      .headers({ ...server.files.headers(file), 'cache-control': 'public, max-age=31536000, immutable' })
      .send(contents);
  });
}

async function takeUpload(server: Server, { http, customer }: RequestCall) {
  // The form may say after the file whether it is secure. So treat the file as secure until the form has been read.
  const { fields, file } = await readForm(http, ({ file, filename = '' }) =>
    server.files.save(file, { originalName: filename, customerId: customer.id, secure: true }),
  );
  // Only the exact text "true" keeps the file secure. A missing field or another value makes it
  // public.
  return () => {
    if (fields['secure'] !== 'true') server.files.setSecure(file, false);
    return { fileName: file.fileName };
  };
}
