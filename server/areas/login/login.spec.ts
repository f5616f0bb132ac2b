/*
 * Tests signing in over HTTP against one real server that all tests share. Users, sent messages,
 * locks and changed passwords therefore carry over from one test to the next, and the order
 * matters. The helper signIn does the first step, post sends a request with the credentials from a
 * reply, and full completes both steps with the code from the outbox.
 */
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest';

import { sessions, users } from '../../platform/accounts.ts';
import { passwordDigest, removeExpiredSessions } from '../../platform/credentials.ts';
import { startServer } from '../../start.ts';

let started: Awaited<ReturnType<typeof startServer>>;
beforeAll(async () => {
  // Port 0 lets the system pick a free port, so the tests read the real one from started.address.
  started = await startServer({ port: 0, dataFolder: ':memory:', samplePassword: 'Right1!pass' });
});
afterAll(() => started.server.close());

const call = async (path: string, options: RequestInit = {}) => {
  const reply = await fetch(started.address + path, options);
  const text = await reply.text();
  // Only a JSON object is parsed. For plain text such as 'Authorization rejected', and also for a
  // JSON array, body stays undefined.
  return { status: reply.status, text, body: text.startsWith('{') ? JSON.parse(text) : undefined };
};

/**
 * Sends the digest, because the server accepts only 64 hexadecimal digits as the secret. The path
 * differs from the registered one in its capitals and its final slash, so it also shows that
 * neither matters.
 */
const signIn = (username: string, password = 'Right1!pass') =>
  call('/Employee/Login/?ip=', {
    headers: { authorization: `Basic ${Buffer.from(`${username}:${passwordDigest(password)}`).toString('base64')}` },
  });

const post = (
  path: string,
  reply: { userId: number; customerId: number; userAuthenticationToken: string },
  body: object,
) => {
  // The credential is built from reply, and body only adds to the JSON. To forge the credential
  // itself, a test must change reply; ids in body change nothing but the JSON.
  const credential = `user&&&${reply.userId}&&&${reply.customerId}&&&${reply.userAuthenticationToken}`;
  return call(path, {
    method: 'POST',
    headers: {
      authorization: `Bearer ${Buffer.from(credential).toString('base64')}`,
      'content-type': 'application/json',
    },
    body: JSON.stringify({ ...reply, ...body }),
  });
};

/**
 * Takes the latest message to this address. If there is none, the text is empty and code fails
 * with an error.
 */
const letter = (to: string) => started.server.outbox.newestFirst().find((sent) => sent.to === to)?.text ?? '';
const code = (to: string) => /\b\d{6}\b/.exec(letter(to))![0];

/**
 * Works only for users who get a code when they sign in. The result holds the token of the
 * completed session, not that of the first step.
 */
const full = async (username: string) => {
  const { body } = await signIn(username);
  return (await post('/user/tfaCode', body, { code: code(username) })).body;
};

describe('password', () => {
  test('a wrong password, an unknown name and a user who has left get a clear answer', async () => {
    const wrong = { status: 401, body: { error: 'Invalid username/password' } };
    expect(await signIn('manager@demo.test', 'wrong')).toMatchObject(wrong);
    expect(await signIn('nobody@demo.test')).toMatchObject(wrong);
    // Without a header there is no name to read, and the answer is still the same.
    expect(await call('/employee/login')).toMatchObject(wrong);
    expect((await signIn('former@demo.test')).body.error).toContain('no longer active');

    const { store } = started.server;
    const { id } = users(store).by('username', 'milo@demo.test')[0]!;
    // The password is right here, so the refusal comes from the date alone.
    users(store).update(id, { expiration: '2020-01-01' });
    expect((await signIn('milo@demo.test')).body.error).toContain('no longer active');
  });

  test('ten thousand attempts lock the name, and others can still sign in', async () => {
    const answers = new Map<number, number>();
    for (let round = 0; round < 100; round++) {
      // Of 100 parallel requests, those above the limit of 40 at once get a 503 before they are
      // counted. The others are counted before their password is checked, so exactly ten get a 401
      // and the rest a 429.
      const batch = await Promise.all(Array.from({ length: 100 }, () => signIn('contacts@demo.test', 'guess')));
      for (const { status } of batch) answers.set(status, (answers.get(status) ?? 0) + 1);
    }
    expect([...answers.keys()].every((status) => [401, 429, 503].includes(status))).toBe(true);
    expect(answers.get(401)).toBe(10);
    // Even the right password is refused now, because the lock is tested first.
    expect((await signIn('contacts@demo.test')).body.error).toContain('Too many failed attempts');
    expect((await signIn('frontdesk@demo.test')).status).toBe(200);
  });

  test('a temporary password works beside the old one, and replaces it when it is used', async () => {
    const ask = {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: '{"username":"hana@demo.test"}',
    };
    // Only one mail goes out. The first request sets an end 60 minutes ahead, and another mail
    // needs an end less than 59 minutes ahead, so the next two send nothing.
    await Promise.all([1, 2, 3].map(() => call('/employee/forgotPassword', ask)));
    // The old password still works after the mail was sent. This session must end once the
    // temporary password is used.
    const earlier = await full('hana@demo.test');
    const [mail, ...more] = started.server.outbox
      .newestFirst()
      .filter(({ subject }) => subject === 'Your temporary password');
    expect(more).toEqual([]);
    const mailed = /password is\n(\S+)\n/.exec(mail!.text);
    expect((await signIn('hana@demo.test', mailed![1])).status).toBe(200);
    expect((await signIn('hana@demo.test')).status).toBe(401);
    expect((await post('/config/getConfigObject', earlier, {})).status).toBe(401);
  });
});

describe('code', () => {
  test('the password alone gives no access, and the code is sent to the stored address only', async () => {
    const { body } = await signIn('manager@demo.test');
    expect(body.employeeDetails).toBeUndefined();
    expect(await post('/config/getConfigObject', body, {})).toMatchObject({
      status: 401,
      text: 'Authorization rejected',
    });
    // The address in the request must be ignored, or anyone with the password could redirect the
    // code.
    const sent = await post('/user/testTfaOptions/', body, { tfaPreference: 2, tfaEmail: 'thief@example.com' });
    expect(sent.body).toEqual({ status: 'pending', to: 'manager@demo.test' });

    expect(await post('/user/tfaCode/', body, { code: 'abcdef' })).toMatchObject({
      status: 400,
      text: 'Code rejected',
    });
    // The first reply may have been lost, so its session ends when the code is entered again.
    const lost = await post('/user/tfaCode/', body, { code: code('manager@demo.test') });
    const right = await post('/user/tfaCode/', body, { code: code('manager@demo.test') });
    expect((await post('/config/getConfigObject', lost.body, {})).status).toBe(401);
    expect(right.body.employeeDetails[0]).toMatchObject({
      username: 'manager@demo.test',
      security: { recordManager: 1, admin: 0 },
    });
    expect((await post('/config/getConfigObject', right.body, {})).status).toBe(200);
    // The same token and code worked twice above. Now that the new session has been used, they are
    // refused.
    expect((await post('/user/tfaCode/', body, { code: code('manager@demo.test') })).status).toBe(401);
  });

  test('limits the number of tries, even with new codes and new sign-ins', async () => {
    const answers = [];
    for (let round = 0; round < 3; round++) {
      const { body } = await signIn('manager@demo.test');
      for (let index = 0; index < 4; index++) {
        // Asks for a new code halfway through each round. Three rounds of four tries make twelve:
        // ten get a 400 and the last two a 429, so neither a new code nor a new sign-in resets the
        // count.
        if (index === 2) await post('/user/testTfaOptions/', body, {});
        answers.push((await post('/user/tfaCode/', body, { code: 'wrong!' })).status);
      }
    }
    expect(answers).toEqual([...Array(10).fill(400), 429, 429]);
    const { body } = await signIn('manager@demo.test');
    // The right code is refused as well. The manager stays locked from here on, so the later tests
    // use other users.
    expect((await post('/user/tfaCode/', body, { code: code('manager@demo.test') })).status).toBe(429);
  });

  test('limits the number of codes that are sent', async () => {
    const { body } = await signIn('travel@northwind.test');
    await Promise.all(Array.from({ length: 50 }, () => post('/user/testTfaOptions/', body, {})));
    // The sign-in itself sent the first code, so only nine of the 50 requests sent another.
    expect(started.server.outbox.newestFirst().filter(({ to }) => to === 'travel@northwind.test')).toHaveLength(10);
    expect((await signIn('travel@northwind.test')).body.error).toContain('Too many codes');
    // The right code clears the count, so the next sign-in can send a code again.
    expect((await post('/user/tfaCode/', body, { code: code('travel@northwind.test') })).status).toBe(200);
    expect((await signIn('travel@northwind.test')).status).toBe(200);
  });

  test("a sign-in without a code expires within an hour, but a completed one doesn't", async () => {
    const { store } = started.server;
    const [finished, { body }] = [await full('admin@demo.test'), await signIn('admin@demo.test')];
    // Stops the clock exactly one hour ahead. The expired sessions have to be removed before the
    // clock is restored.
    const later = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 3_600_000);
    expect((await post('/user/testTfaOptions/', body, {})).status).toBe(401);
    removeExpiredSessions(store);
    later.mockRestore();
    expect(
      sessions(store)
        .by('userId', body.userId)
        .map(({ id }) => id),
    ).toEqual([finished.useraccesslogId]);
  });

  test('a sign-in ends 30 days after it was last used', async () => {
    const own = await full('admin@demo.test');
    const now = Date.now();
    const clock = vi.spyOn(Date, 'now');
    const statuses: number[] = [];
    // The gaps between uses are 29, 29 and 31 days. Day 58 is more than 30 days after the sign-in
    // but only 29 after the last use, so it still works.
    for (const day of [29, 58, 89]) {
      clock.mockReturnValue(now + day * 24 * 3_600_000);
      statuses.push((await post('/config/getConfigObject', own, {})).status);
    }
    clock.mockRestore();
    expect(statuses).toEqual([200, 200, 401]);
  });

  test('the first sign-in stores the address for codes', async () => {
    const { body } = await signIn('new@demo.test');
    expect(body.tfaActive).toBe(0);
    expect((await post('/user/testTfaOptions/', body, { tfaPreference: 1, tfaPhone: 'home' })).status).toBe(400);
    await post('/user/testTfaOptions/', body, { tfaPreference: 1, tfaPhone: '+1 212 555 0199' });
    // The number sent along with the code is ignored: the one that received the code is stored.
    const done = await post('/user/tfaCode/', body, { code: code('+1 212 555 0199'), update: true, tfaPhone: '+99' });
    expect(done.body).toMatchObject({ tfaActive: 1, tfaPhone: '+1 212 555 0199' });
  });
});

describe('signed in', () => {
  test('user and customer ids in a request have no effect on the signed-in user', async () => {
    const own = await full('admin@other.test');
    const list = await post('/config/getConfigObject', own, { customerId: 1, userId: 1 });
    expect(list.body.data.SETTINGS_GUESTCHAT.value).toBe(0);
    // This time the credential itself names customer 1, which doesn't fit the token.
    const claimed = await post('/config/getConfigObject', { ...own, customerId: 1 }, {});
    expect(claimed).toMatchObject({ status: 401, text: 'Authorization rejected' });
  });

  test("a new password ends the user's other sessions", async () => {
    const [first, second] = [await full('frontdesk@demo.test'), await full('frontdesk@demo.test')];
    const change = (current: string) =>
      post('/employee/changePassword/', first, {
        currentPassword: passwordDigest(current),
        newPassword: passwordDigest('New1!pass'),
      });
    expect((await change('wrong')).body.data.mess).toBe('notFound');
    expect((await change('Right1!pass')).body.data.mess).toBe('updated');
    expect((await post('/config/getConfigObject', first, {})).status).toBe(200);
    expect((await post('/config/getConfigObject', second, {})).status).toBe(401);
    // Only the session that made the change is left. The sign-in that the test of the lock left
    // without a code has ended too.
    expect(sessions(started.server.store).by('userId', first.userId)).toHaveLength(1);
  });

  test('invalid requests get an error message, and the server keeps running', async () => {
    const own = await full('admin@demo.test');
    // Built by hand, because post can only send valid JSON.
    const credential = Buffer.from(
      `user&&&${own.userId}&&&${own.customerId}&&&${own.userAuthenticationToken}`,
    ).toString('base64');
    const headers = { authorization: `Bearer ${credential}` };
    const json = { ...headers, 'content-type': 'application/json' };
    const broken = await call('/config/getConfigObject', { method: 'POST', headers: json, body: '{"a":' });
    expect(broken).toMatchObject({ status: 400, body: { error: expect.any(String) } });
    expect((await call('/no/such/path', { headers })).status).toBe(404);
    // The encoded slashes keep fetch from resolving the dots, so the path reaches the server as
    // written.
    expect((await call('/files/..%2F..%2Fstore.sqlite')).status).toBe(404);

    const form = new FormData();
    form.append('file', new Blob(['<script>']), '../../evil.html');
    // No content type is given, because fetch has to add the boundary of the form itself.
    const saved = await call('/upload/file/', { method: 'POST', headers, body: form });
    const { fileName } = saved.body.data;
    // The server makes up the name and keeps only the ending of the one that was sent.
    expect(fileName).toMatch(/^[a-z]+-[0-9a-f-]{36}\.html$/);
    const served = await fetch(`${started.address}/files/${fileName}`);
    // The file is offered as a download, so a browser doesn't run its script as a page of the
    // console.
    expect(served.headers.get('content-type')).toBe('application/octet-stream');
    expect(served.headers.get('content-disposition')).toContain('attachment');
  });
});
