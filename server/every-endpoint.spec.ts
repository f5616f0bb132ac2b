/*
 * Goes through the registered endpoints and events of one test server and checks rules that hold
 * for all of them: who is refused, which fields the console knows, what is written, and how broken
 * input is answered. Some tests send real requests through `statusOf` or a socket. Others call the
 * endpoint directly through `failureOf`, which undoes the writes, with a caller from `callerOf`.
 * The input comes from the example that the fields of each endpoint can produce, and is then
 * changed by the test. Most checks are soft, so one run names all endpoints that fail.
 */
import { globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, describe, expect, test, vi } from 'vitest';
import { io } from 'socket.io-client';

import { rights, type Access } from '../src/app/core/session/rights.model.ts';
import { customers, users, type User } from './platform/accounts.ts';
import { startSession, type Caller } from './platform/credentials.ts';
import type { Endpoint } from './platform/endpoint.ts';
import { asField } from './platform/fields.ts';
import { Refusal } from './platform/refusal.ts';
import { Collection } from './platform/store.ts';
import { startTestServer } from './test-client.ts';

// Tests all endpoints and events that the areas have registered. New ones are included automatically.

const { server, address, as, close } = await startTestServer();
afterAll(close);
const { store } = server;
const admin = as('admin@demo.test');
/**
 * Gives requests the same `name` and `endpoint` members as events, so that the tests can treat
 * both lists alike.
 */
const requests = server.endpoints.map((endpoint) => ({ ...endpoint, name: `${endpoint.method} ${endpoint.path}` }));
const events = [...server.events.endpoints].map(([name, endpoint]) => ({ name, endpoint }));

/**
 * The credential is Base64 of four parts. User 3 of customer 1 with the token `abc` gives
 * `user&&&3&&&1&&&abc` before encoding.
 */
const bearer = ({ user, token }: Pick<typeof admin, 'user' | 'token'>) =>
  `Bearer ${btoa(`user&&&${user.id}&&&${user.customerId}&&&${token}`)}`;

/**
 * Puts 1 in place of each path parameter, so `/outbox/:id/answer` is called as `/outbox/1/answer`.
 * A GET gets no body, because `fetch` throws on one.
 */
async function statusOf(
  { method, path }: { method: string; path: string },
  authorization = '',
  body: unknown = {},
  query = '',
) {
  const response = await fetch(address + path.replace(/:\w+/g, '1') + query, {
    method,
    headers: { authorization, 'content-type': 'application/json' },
    body: method === 'GET' ? undefined : JSON.stringify(body),
  });
  // Reads the answer to its end, so that the connection is free for the next of many requests.
  await response.arrayBuffer();
  return response.status;
}

describe('without a credential', () => {
  test('only these addresses answer', () => {
    // The list is written out by hand on purpose: a new open address fails here until someone adds
    // it. Keep it sorted, as the order is compared too.
    expect(server.openAddresses.map(({ path }) => path).sort()).toEqual([
      '/documentInstance/getDecryptedDocument',
      '/documentInstance/getDocumentInstanceFromUUID',
      '/documentInstance/saveDocumentInstanceSignature',
      '/documentInstance/viewDocumentByUUID',
      '/employee/forgotPassword',
      '/employee/login',
      '/files/:fileName',
      '/gateway/:file',
      '/gateway/storeCard',
      '/guestAction/execute/:shortCode',
      '/guestAction/geturlforwn/',
      '/ip',
      '/outbox',
      '/outbox/:id/answer',
      '/outbox/:id/attachments/:attachmentId',
      '/reports/pivotData',
      '/stripe/updateCustomerCard/',
      '/upload/secure/viewer_:documentAuthorizedViewerUUID',
      '/user/testTfaOptions',
      '/user/tfaCode',
    ]);
  });

  test('every request is refused, also after the password alone', async () => {
    // A session at the stage `code` has a real token, but isn't `full` yet. Its token must be
    // worth no more than none at all.
    const { token } = startSession(store, admin.user.id, 'code', { ip: '', remember: false });
    for (const request of requests) {
      expect.soft(await statusOf(request), request.name).toBe(401);
      expect.soft(await statusOf(request, bearer({ ...admin, token })), request.name).toBe(401);
    }
  });

  test('every event is refused', async () => {
    const socket = io(address, { forceNew: true, transports: ['websocket'] });
    for (const { name } of events) {
      // Whichever comes first decides: the `rejected` event, or an answer to the event itself,
      // which then fails the check below.
      const answer = await new Promise((resolve) =>
        socket.once('rejected', () => resolve('rejected')).emit(name, {}, resolve),
      );
      expect.soft(answer, name).toBe('rejected');
    }
    socket.disconnect();
  });
});

test('a user with every right but those named is refused', async () => {
  const colleague = as('manager@demo.test');
  const { send } = await colleague.connect();
  const takeAway = (access: Access) => {
    // An access can be one right or a list of them. All that are named go at once, since holding
    // one of them might be enough.
    const named: string[] = [access].flat();
    const kept = Object.keys(rights).filter((right) => !named.includes(right));
    const security = Object.fromEntries(kept.map((right) => [right, 1 as const]));
    // `superAdmin` is a member of the user, not one of the rights in `security`, so it has to be
    // taken away separately.
    users(store).update(colleague.user.id, { security, superAdmin: !named.includes('superAdmin') });
  };
  // What is open to everyone has no right that could be taken away.
  const guarded = <T extends { endpoint: { access: Access } }>(all: T[]) =>
    all.filter(({ endpoint }) => endpoint.access !== 'everyone');

  for (const request of guarded(requests)) {
    takeAway(request.endpoint.access);
    expect.soft(await statusOf(request, bearer(colleague)), request.name).toBe(403);
  }
  for (const { name, endpoint } of guarded(events)) {
    takeAway(endpoint.access);
    expect.soft(await send(name, {}), name).toEqual({ error: 'You do not have the right to do this' });
  }
});

test('the console has each field that the server reads', () => {
  // The console puts the first two names together at run time, and only sends back the third field.
  const exceptions = ['cmcreateddate2', 'cmfullycrediteddate2', 'voicecommandId'];
  const folder = join(import.meta.dirname, '../src/app');
  const files = globSync('**/*.{ts,html}', { cwd: folder, exclude: ['**/*.spec.ts'] });
  const code = files.map((file) => readFileSync(join(folder, file), 'utf8')).join('\n');
  // Variables and values don't count: they keep their name when an editor renames the field.
  const known = new Set([...exceptions, ...(code.match(/(?<!(:|const|typeof) )\b\w+/g) ?? [])]);
  // Collects the names at all depths. The positions in a list don't count, but the members of its
  // items do: `{ rooms: [{ floor: 1 }] }` gives `rooms` and `floor`.
  const namesIn = (value: unknown): string[] => {
    if (typeof value !== 'object' || value === null) return [];
    const names = Array.isArray(value) ? [] : Object.keys(value);
    return [...names, ...Object.values(value).flatMap(namesIn)];
  };
  const lost = [...requests, ...events].flatMap(({ name, endpoint }) =>
    namesIn(endpoint.fields?.parts.example({ store, user: admin.user }))
      .filter((field) => !known.has(field))
      .map((field) => `${name}: ${field}`),
  );
  expect(lost, 'The console never sends these fields. Give them the same name on both sides').toEqual([]);
});

/** Calls the endpoint and rolls its writes back, so that each call finds the same records. */
async function failureOf(endpoint: Endpoint<never>, caller: Caller, sent: unknown): Promise<unknown> {
  // Thrown to make the transaction roll back. It is compared by identity below, so a real error
  // from the endpoint can't be mistaken for it.
  const takenBack = new Error();
  let answer: Promise<unknown> | undefined;
  try {
    store.transaction(() => {
      // The endpoint runs up to its first `await` before the next line throws. Its promise is kept
      // outside the transaction, and the result is read after the rollback.
      answer = endpoint.answer(store, caller, sent, {
        reply() {},
        http: { headers: {}, raw: { socket: {} } },
      } as never);
      throw takenBack;
    });
  } catch (failure) {
    if (failure !== takenBack) throw failure;
  }
  // A `Refusal` is a proper answer to a bad request, so it counts as no failure, just like
  // success.
  return answer!.then(
    () => undefined,
    (failure: unknown) => (failure instanceof Refusal ? undefined : failure),
  );
}

function callerOf(user: User): Caller {
  const { session } = startSession(store, user.id, 'full', { ip: '', remember: false });
  return { user, session, customer: customers(store).get(user.customerId)! };
}

test('a user who is limited to a company changes nothing of the set-up, whatever the rights', async () => {
  const { id } = as('travel@northwind.test').user;
  // Gives this user the same rights as the admin, so that a missing right can't be what stops the
  // writes. Only the limit to a company is left to do so.
  const caller = callerOf(users(store).update(id, { security: admin.user.security }));
  // The spies sit on the prototype and so see the writes to all collections. They still call the
  // real methods, and they count a write even if it is rolled back later.
  const writes = (['insert', 'update', 'remove'] as const).map((name) => vi.spyOn(Collection.prototype, name));
  // `String` turns a list of several rights into one text such as `admin,manage`, which doesn't
  // match. So this takes endpoints that name just one of these three rights.
  const setUp = requests.filter(({ endpoint }) => ['admin', 'manage', 'alexa'].includes(String(endpoint.access)));
  const writing: string[] = [];
  for (const { path, endpoint } of setUp) {
    vi.clearAllMocks();
    await failureOf(endpoint, caller, endpoint.fields?.parts.example({ store, user: caller.user }));
    // Exception: the key of the booking widget is created when it is first read.
    if (writes.some(({ mock }) => mock.calls.length) && !path.includes('/get')) writing.push(path);
  }
  vi.restoreAllMocks();
  expect(writing, 'Add these through `unlimitedUsers(server)`').toEqual([]);
});

test('an id that one list names again and again is written once', async () => {
  const caller = callerOf(admin.user);
  /** Copies of the value. In each copy, one list of ids contains the same id a thousand times. */
  const repeated = (value: unknown): unknown[] => {
    // `{ ids: [4, 9], name: 'x' }` gives one copy, in which `ids` holds 4 a thousand times. A
    // record with two such lists gives two copies, and an empty list gives none.
    if (Array.isArray(value) && typeof value[0] === 'number') return [Array(1000).fill(value[0])];
    if (typeof value !== 'object' || value === null) return [];
    return Object.entries(value).flatMap(([key, piece]) =>
      repeated(piece).map((part) => Object.assign(Array.isArray(value) ? [] : {}, value, { [key]: part })),
    );
  };
  const writesFor = async (endpoint: Endpoint<never>, sent: unknown) => {
    const before = store.writes;
    await failureOf(endpoint, caller, sent);
    return store.writes - before;
  };
  for (const { name, endpoint } of [...requests, ...events]) {
    const good = endpoint.fields?.parts.example({ store, user: admin.user });
    for (const sent of repeated(good)) {
      // Compares with the writes for the plain example instead of a fixed number, since an
      // endpoint may have other things to write as well.
      expect.soft(await writesFor(endpoint, sent), name).toBeLessThanOrEqual(await writesFor(endpoint, good));
    }
  }
});

describe('what is sent in the wrong shape is never the fault of the server', () => {
  // Each value aims at a different slip: the object with `toString: 1` throws when it is turned
  // into text, `constructor` is found on any plain object, 1e30 is beyond the exact integers, and
  // the date is the last one that a `Date` can hold.
  const wrong: unknown[] = [
    undefined,
    null,
    { toString: 1, valueOf: 1 },
    [[]],
    [null],
    'constructor',
    0,
    0.5,
    -1,
    1e30,
    true,
    '+275760-09-13T00:00:00Z',
  ];

  /** Copies of the value. In each copy, one member is invalid, also in nested records. All others are valid. */
  function spoilt(value: unknown): unknown[] {
    // A plain value gives the 12 wrong ones. A record adds 12 for itself to those of its members,
    // so `{ id: 3 }` gives 24 and `{ id: 3, day: 5 }` gives 36.
    if (typeof value !== 'object' || value === null) return wrong;
    const withPiece = (key: string, piece: unknown) =>
      Object.assign(Array.isArray(value) ? [] : {}, value, { [key]: piece });
    return [
      ...wrong,
      ...Object.entries(value).flatMap(([key, piece]) => spoilt(piece).map((part) => withPiece(key, part))),
    ];
  }

  // This test must be first. During the long tests below, the open connection would time out.
  test('a whole body, or a query that names every key twice', async () => {
    // Open addresses have their fields in another form, so `asField` brings them into that of the
    // endpoints.
    const all = [
      ...requests.map((request) => ({ ...request, fields: request.endpoint.fields })),
      ...server.openAddresses.map((open) => ({ ...open, fields: asField(open.fields) })),
    ];
    for (const request of all) {
      const keys = Object.keys(request.fields?.parts.example({ store, user: admin.user }) ?? {});
      // The fields `id` and `day` give `?id=1&id=2&day=1&day=2`. A key that comes twice can reach
      // the endpoint as a list where it expects one value.
      const twice = `?${keys.map((key) => `${key}=1&${key}=2`).join('&')}`;
      const bodies = request.method === 'GET' ? [] : [null, 'text', [1], {}];
      const statuses = [await statusOf(request, bearer(admin), {}, twice)];
      for (const body of bodies) statuses.push(await statusOf(request, bearer(admin), body));
      // Any refusal will do, but 500 means that an error got through unhandled.
      expect.soft(statuses, request.path).not.toContain(500);
    }
  });

  const reading = [...requests, ...events].filter(({ endpoint }) => endpoint.fields);
  test.each(reading.map(({ name, endpoint }) => [name, endpoint] as const))(
    'the fields of %s',
    async (_name, endpoint) => {
      const { user } = admin;
      const caller = callerOf(user);
      const { example, read } = endpoint.fields!.parts;
      // The unchanged example must be readable first. Otherwise its copies could all be refused
      // for the same fault, and the wrong values would never be reached.
      const good = example({ store, user });
      try {
        read(good, 'request', { store, user });
      } catch (failure) {
        // Allowed only if the sample data has no record whose id the field could use.
        expect(String(failure), 'Give that field an example with like()').toMatch(/is missing$/);
      }
      for (const sent of [good, ...spoilt(good)]) {
        expect(await failureOf(endpoint, caller, sent), JSON.stringify(sent)).toBeUndefined();
      }
    },
  );
});
