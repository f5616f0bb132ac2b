/*
 * Runs uploads, downloads, message attachments and encrypted documents through a real test server
 * over HTTP. The tests share that one server and its store, so files and letters from earlier
 * tests are still there in later ones. Most requests go out through a helper that signs in one
 * user, and they check the status, headers or text that comes back. Where the HTTP client must be
 * controlled closely, as with a reused connection, a test builds its request by hand.
 */
import { Agent, request } from 'node:http';
import { afterAll, expect, test, vi } from 'vitest';

import { startTestServer } from '../../test-client.ts';
import { keepEncrypted } from '../documents/encrypted-documents.service.ts';

const running = await startTestServer();
afterAll(running.close);

/**
 * Signs in one user and returns ways to send requests as that user. The test client's own call
 * gives a parsed answer with status and data, while get and post give the raw response, which is
 * needed to read file contents.
 */
function caller(username: string) {
  const { user, token, call } = running.as(username);
  // Plain fetch knows nothing of the test session, so the header is put together here: the user
  // id, customer id and token, joined by &&& and encoded as base64.
  const headers = { authorization: `Bearer ${btoa(`user&&&${user.id}&&&${user.customerId}&&&${token}`)}` };
  const get = (path: string) => fetch(running.address + path, { headers });
  const post = (path: string, body: object) =>
    fetch(running.address + path, {
      method: 'POST',
      headers: { ...headers, 'content-type': 'application/json' },
      body: JSON.stringify(body),
    });
  const upload = async (name: string, contents: string, fields: Record<string, string> = {}) => {
    const form = new FormData();
    // The file is set before the other fields, so the server receives it before it can know
    // whether it is secure.
    form.set('file', new File([contents], name));
    for (const [field, value] of Object.entries(fields)) form.set(field, value);
    const response = await fetch(`${running.address}/upload/image/`, { method: 'POST', headers, body: form });
    return ((await response.json()) as { data: { fileName: string } }).data.fileName;
  };
  return { user, headers, call, get, post, upload };
}

test('only staff of the same customer can open a secure file', async () => {
  const [owner, colleague, other] = ['admin@demo.test', 'milo@demo.test', 'admin@other.test'].map(caller);
  const name = await owner!.upload('Übergabe Protokoll.PDF', 'secret', { secure: 'true' });
  // The stored name is derived from the original: the umlaut and capitals are gone, the space is a
  // hyphen, and 36 characters in the form of a UUID stand before the extension.
  expect(name).toMatch(/^ubergabe-protokoll-[0-9a-f-]{36}\.pdf$/);
  const opened = await colleague!.get(`/upload/secure/${name}`);
  expect([opened.status, await opened.text()]).toEqual([200, 'secret']);
  // A user of another customer gets 404, as for a missing file, while a request without a session
  // gets 401.
  expect((await other!.get(`/upload/secure/${name}`)).status).toBe(404);
  expect((await fetch(`${running.address}/upload/secure/${name}`)).status).toBe(401);
  // The public path must not serve a secure file either, even to somebody who has its exact name.
  expect((await fetch(`${running.address}/files/${name}`)).status).toBe(404);
});

// The last extension decides, whatever its case: photo.png.js is a download, but photo.PNG is
// shown as an image.
test.each([
  ['page.html', 'attachment', 'application/octet-stream'],
  ['drawing.svg', 'attachment', 'application/octet-stream'],
  ['photo.png.js', 'attachment', 'application/octet-stream'],
  ['photo.PNG', 'inline', 'image/png'],
])('the uploaded file %s is served as %s', async (name, disposition, type) => {
  // The contents are the same script in each row, so only the name can cause the different
  // headers. No secure field is sent, which makes the file public, and the fetch below needs no
  // session.
  const stored = await caller('admin@demo.test').upload(name, '<script>alert(1)</script>');
  const { headers } = await fetch(`${running.address}/files/${stored}`);
  expect(headers.get('content-disposition')).toContain(disposition);
  expect(headers.get('content-type')).toBe(type);
  expect(headers.get('x-content-type-options')).toBe('nosniff');
  expect(headers.get('content-security-policy')).toContain('sandbox');
});

/**
 * A file part without a closing boundary. Alone it is a form that was cut off, and the tests that
 * need a complete form append the end themselves.
 */
const filePart = '--b\r\ncontent-disposition: form-data; name="file"; filename="a.txt"\r\n\r\nhalf';

// The last value in each row is the expected status. Incomplete or wrong forms give 400, but the
// form with two files is complete and gets 413 for having one too many.
test.each([
  ['without a boundary', '', 'text', 400],
  ['of something else', '; boundary=b', 'text', 400],
  ['that ends in the middle of the file', '; boundary=b', filePart, 400],
  ['that ends in a field', '; boundary=b', '--b\r\ncontent-disposition: form-data; name="secure"\r\n\r\ntr', 400],
  ['with two files', '; boundary=b', `${filePart}\r\n${filePart}\r\n--b--`, 413],
])('an upload form %s is refused', async (_what, boundary, body, status) => {
  const headers = { ...caller('admin@demo.test').headers, 'content-type': `multipart/form-data${boundary}` };
  expect((await fetch(`${running.address}/upload/file`, { method: 'POST', headers, body })).status).toBe(status);
});

test("an upload that can't be stored is still read to its end, so that the next request works", async () => {
  const { headers } = caller('admin@demo.test');
  // With one socket that is kept alive, the second request has to use the connection of the first.
  // Unread bytes of the upload would block it or be taken for the start of the next request.
  const agent = new Agent({ keepAlive: true, maxSockets: 1 });
  const type = { 'content-type': 'multipart/form-data; boundary=b' };
  const ask = (path: string, body?: string) =>
    new Promise<number>((resolve, reject) =>
      request(running.address + path, {
        agent,
        method: body ? 'POST' : 'GET',
        headers: { ...headers, ...(body && type) },
      })
        .on('response', (response) => response.resume().on('end', () => resolve(response.statusCode!)))
        .on('error', reject)
        .end(body),
    );
  vi.spyOn(console, 'error').mockImplementationOnce(() => {});
  // This save fails without touching the file stream, so nothing but the form reader can consume
  // the rest of the 20 MB body. It applies to one call, after which the real method is back.
  vi.spyOn(running.server.files, 'save').mockImplementationOnce(async () => {
    throw Object.assign(new Error('no space left on device'), { syscall: 'write' });
  });
  expect(await ask('/upload/file', `${filePart}${'x'.repeat(20_000_000)}\r\n--b--`)).toBe(500);
  // There is no file with this name, so 404 is the normal answer and shows that the connection
  // still works.
  expect(await ask('/files/none')).toBe(404);
  agent.destroy();
});

test('a message attachment can be downloaded, but not by users who guess its id', async () => {
  const [owner, ...strangers] = [
    'admin@demo.test',
    'admin@other.test',
    'contacts@demo.test',
    'travel@northwind.test',
  ].map(caller);
  const upload = { fileData: btoa('welcome'), fileName: 'House rules.pdf', fileType: 'application/pdf' };
  const { data } = await owner!.call<{ messageAttachmentId: number }>(
    '/messageAttachment/addMessageAttachment',
    upload,
  );
  expect(await (await owner!.post('/messageAttachment/downloadAttachment', data)).text()).toBe('welcome');
  // The id in data is real and has just worked for the owner, so these 404 answers come from the
  // check of the user and not from an unknown id.
  for (const stranger of strangers) {
    expect((await stranger.post('/messageAttachment/downloadAttachment', data)).status).toBe(404);
  }
  expect(await owner!.call('/messageAttachment/addMessageAttachment', { ...upload, fileData: '' })).toMatchObject({
    status: 400,
  });
});

test('an encrypted document opens with the code that was sent to the user, but not by guessing', async () => {
  const [admin, manager, frontDesk] = ['admin@demo.test', 'manager@demo.test', 'frontdesk@demo.test'].map(caller);
  const details = { customerId: admin!.user.customerId, fileName: 'Lease.pdf' };
  const ask = { submittedDocumentId: 71, documentInstanceId: null };
  // The encrypted file is kept first, and the function that comes back then ties it to the ids of
  // the document.
  const { storedName } = (await keepEncrypted(running.server, details, Buffer.from('signed')))(ask);
  // The download path hands out the file as it is stored, so the plain text must not appear there.
  expect(await (await admin!.get(`/upload/secure/${storedName}`)).text()).not.toContain('signed');

  const open = (who: typeof admin, encryptCode: string) =>
    who!.post('/documents/getDecryptedDocument/', { ...ask, encryptCode });
  expect(await frontDesk!.call('/documents/createEncrpytCode/', ask)).toMatchObject({ status: 403 });
  expect(await admin!.call('/documents/createEncrpytCode/', ask)).toMatchObject({ status: 200 });
  const letter = running.server.outbox.newestFirst()[0]!;
  // The code is the first run of six digits in the newest letter, so no other letter may be sent
  // between the request and this step.
  const code = /\d{6}/.exec(letter.text)![0];
  expect(letter.to).toBe('admin@demo.test');
  // A code belongs to the user who asked for it. The manager's failed attempt doesn't use it up,
  // as the admin can still open the document next.
  expect((await open(manager, code)).status).toBe(403);
  expect(await (await open(admin, code)).text()).toBe('signed');
  // Five wrong codes get the ordinary error. After them, even the right code, which worked before,
  // is refused with 403.
  for (let tries = 0; tries < 5; tries++)
    expect(await (await open(admin, 'guess')).json()).toEqual({ error: 'Invalid code' });
  expect((await open(admin, code)).status).toBe(403);
});
