/*
 * Runs the server's event channel against real Socket.IO clients: who is rejected, who hears an
 * event, what waits for a later handshake and what a failure leaves working. Each test drives the
 * server object directly, then reads what arrives at connected consoles. Absence is mostly shown
 * by order: a later event that does arrive proves that an earlier one was withheld, so no test has
 * to wait for silence.
 */
import { io } from 'socket.io-client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { startTestServer, type TestServer } from '../test-client.ts';
import { sessions, users } from './accounts.ts';
import { findCaller } from './credentials.ts';

let running: TestServer;
beforeEach(async () => (running = await startTestServer()));
afterEach(() => running.close());

// `Number()` throws for the first two values, and turns null into 0. `readCredential` gives NaN
// for all three, because `typeof null` is "object" too.
test.each([[{ toString: 1, valueOf: 1 }], [[{ toString: 1 }]], [null]])(
  'a stranger who says to be user %j is rejected',
  async (userId) => {
    // Without `forceNew`, clients of the same address could share one connection.
    const socket = io(running.address, { forceNew: true, transports: ['websocket'] });
    // The client buffers this until it is connected. The token must not be empty, or the ids would
    // never be read.
    socket.emit('customerId', { userAuthenticationToken: 'x', userId, customerId: userId });
    await new Promise((rejected) => socket.once('rejected', rejected));
    socket.disconnect();
  },
);

test('a console whose session has ended, or whose user was switched off, hears nothing more', async () => {
  const { server, as } = running;
  const [kept, ended, switchedOff] = ['frontdesk@demo.test', 'frontdesk@demo.test', 'manager@demo.test'].map(as);
  const [keptOne, endedOne, offOne] = await Promise.all([kept!.connect(), ended!.connect(), switchedOff!.connect()]);
  server.endSessions(kept!.user.id, sessions(server.store).by('userId', kept!.user.id)[0]!.id);
  await endedOne.next('rejected');
  // `toCustomer` below looks the user up again for every socket in the room, so this console is
  // rejected there at the latest.
  users(server.store).update(switchedOff!.user.id, { active: false });

  server.events.toCustomer(1, 'news', 'secret');
  server.events.toUser(kept!.user.id, 'everyone', 'news', 'private');
  expect([await keptOne.next('news'), await keptOne.next('news')]).toEqual(['secret', 'private']);
  await offOne.next('rejected');
  expect([...endedOne.heard, ...offOne.heard].filter(({ event }) => event === 'news')).toEqual([]);
  // A rejected socket may still be connected. The user counts as offline because `#leave` took the
  // socket out of the user's room.
  expect(server.events.isOnline(switchedOff!.user.id)).toBe(false);
});

test('who hears an event follows from the user as stored now, not as at the handshake', async () => {
  const { server, as } = running;
  const { user, connect } = as('frontdesk@demo.test');
  const { next } = await connect();
  const tell = (news: string) => server.events.toCustomer(1, 'news', news, ({ user }) => user.security['chat'] === 1);
  tell('before');
  users(server.store).update(user.id, { security: {} });
  tell('after');
  // This follows "after" on the same socket. Reading "for Fiona" straight after "before" shows
  // that "after" was never sent.
  server.events.toEach(1, 'news', ({ user }) => `for ${user.firstName}`);
  expect([await next('news'), await next('news')]).toEqual(['before', 'for Fiona']);
});

test('a browser that is not connected yet, or for a moment, gets its events with the next handshake', async () => {
  const { server, as } = running;
  const { user, token, call, connect } = as('frontdesk@demo.test');
  const caller = findCaller(server.store, { userId: user.id, customerId: user.customerId, token })!;
  const tell = (news: string) => server.events.toBrowser(caller, 'everyone', 'news', news);
  tell('early');
  const { disconnect, next } = await connect();
  expect(await next('news')).toBe('early');
  disconnect();
  // Until the server has noticed the disconnection, the event would go to the closing socket
  // instead of being kept.
  await vi.waitFor(() => expect(server.events.isOnline(user.id)).toBe(false));
  tell('missed');
  // One after the other, because the first handshake of the session takes the kept events.
  const [tab, other] = [await connect(), await connect()];
  expect(await tab.next('news')).toBe('missed');

  // The other tab of this browser is still connected.
  tab.disconnect();
  // `isOnline` can't show that the first tab has gone, since the other one keeps the user online.
  // A request's round trip is awaited instead.
  await call(`/userConfig/get/${user.id}`);
  tell('heard');
  expect(await other.next('news')).toBe('heard');
});

test('a console reads with the handshake whether something was written since its first replies', async () => {
  const { server, address, as } = running;
  const { user, token, call } = as('frontdesk@demo.test');
  const readAsOf = async () => ((await call(`/userConfig/get/${user.id}`)) as unknown as { asOf: number }).asOf;
  const heardFrom = async () => {
    const socket = io(address, { forceNew: true, transports: ['websocket'] });
    socket.emit('customerId', { customerId: user.customerId, userId: user.id, userAuthenticationToken: token });
    const { asOf } = await new Promise<{ asOf: number }>((accepted) => socket.once('handshake_success', accepted));
    socket.disconnect();
    return asOf;
  };
  const before = await readAsOf();
  expect(await heardFrom()).toBe(before);
  // The user is active already. The count of writes rises even so, and `asOf` reports that count.
  users(server.store).update(user.id, { active: true });
  expect(await heardFrom()).toBeGreaterThan(before);
});

test('what is told after a transaction may fail, and only that: the next news of its kind comes', async () => {
  const { events } = running.server;
  const logged = vi.spyOn(console, 'error').mockReturnValue();
  const told = await new Promise((tell) => {
    events.together('letters', 'first', () => {
      // By now the first batch has run and thrown. Its topic was removed before `tell` was called,
      // so "second" starts a new batch. Otherwise it would join the dead one, and this promise
      // would never resolve.
      setImmediate(() => events.together('letters', 'second', tell));
      throw new Error('The disk is full');
    });
  });
  expect(told).toEqual(['second']);
  expect(logged).toHaveBeenCalledOnce();
  logged.mockRestore();
});

test('who comes back after an hour is let in, also while the disk is full', async () => {
  const { server, as } = running;
  const { user, call, connect } = as('frontdesk@demo.test');
  const stored = sessions(server.store);
  // Two hours ago, in milliseconds. This has to come before `update` is replaced by one that
  // throws.
  stored.update(stored.by('userId', user.id)[0]!.id, { usedAt: Date.now() - 2 * 3_600_000 });
  const logged = vi.spyOn(console, 'error').mockReturnValue();
  vi.spyOn(stored, 'update').mockImplementation(() => {
    throw new Error('The disk is full');
  });
  await connect();
  expect((await call('/tasks/get', {})).status).toBe(200);
  expect(logged).toHaveBeenCalled();
  logged.mockRestore();
});
