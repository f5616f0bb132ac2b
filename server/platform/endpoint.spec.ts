/*
 * Checks how fields read or refuse what is sent, and when an endpoint's writes survive a refusal.
 * All tests share one in-memory server and its three notes, of which the asker can reach only
 * `own`. The transaction test counts the reachable notes, so it depends on no other test adding
 * any.
 */
import { afterAll, expect, test } from 'vitest';

import type { User } from './accounts.ts';
import type { Caller } from './credentials.ts';
import { Endpoint, type Call, type Handler } from './endpoint.ts';
import { field, partial, read, type Field } from './fields.ts';
import { Owned } from './owned.ts';
import { Refusal } from './refusal.ts';
import { Server } from './server.ts';
import type { Store } from './store.ts';

const server = await Server.create({ dataFolder: ':memory:', samplePassword: '' });
afterAll(() => server.close());
const { store } = server;
const asker = { store, user: { id: 1, customerId: 1 } as User };

const notes = (from: Store) => from.collection<{ id: number; customerId: number; secret?: boolean }>('notes');
const ownNotes = new Owned('note', notes, { reach: () => (note) => !note.secret });
const [own, secret, foreign] = [{ customerId: 1 }, { customerId: 1, secret: true }, { customerId: 2 }].map((note) =>
  notes(store).insert(note),
);

// In the last case, `b` isn't sent and must stay absent rather than become null, while the
// undeclared `id` is dropped.
test.each<[Field<unknown>, sent: unknown, read: unknown]>([
  [field.text(), ' a ', 'a'],
  [field.id(), '12', 12],
  [field.flag(), 'true', 1],
  [field.flag(), undefined, 0],
  [field.number().optional(), 0, 0],
  [field.idOf(ownNotes).optional(), 0, null],
  [field.oneOf([0, 1]).optional(), '0', 0],
  [field.day(), '2024-03-05T23:30:00-05:00', '2024-03-05'],
  [field.list(field.id()), '[1,2]', [1, 2]],
  [field.list(field.id()), '1, 2', [1, 2]],
  [field.group(partial({ a: field.text().optional(), b: field.text().optional() })), { a: '', id: 7 }, { a: null }],
])('field %# reads what the wire brings', (field, sent, expected) => {
  expect(read(asker, field, sent)).toStrictEqual(expected);
});

// A secret note and another customer's note give the same sentence, so the answer doesn't reveal
// that either exists. Without `titled`, the sentence names the field by its key, here "a".
test.each<[Field<unknown>, sent: unknown, sentence: string]>([
  [field.text().titled('City'), '  ', '"City" is missing'],
  [field.text(2), 'abc', '"a" is longer than 2 characters'],
  [field.id(), 0.5, '"a" must be a whole number'],
  [field.day(), '2023-02-29', '"a" must be a date'],
  [field.record(ownNotes), secret!.id, 'There is no such note'],
  [field.record(ownNotes), foreign!.id, 'There is no such note'],
  [field.idOf(ownNotes), foreign!.id, '"a" names something that does not exist'],
])('field %# refuses in a sentence', (a, sent, sentence) => {
  expect(() => read(asker, { a }, { a: sent })).toThrow(sentence);
});

test('a handler that throws writes nothing, but one that returns a refusal keeps what it has written', async () => {
  // `register` hands the new endpoint to its callback at once, which answers it without any HTTP.
  // Resolving with that promise passes its rejection on to the test.
  const run = (handler: Handler<Call>) =>
    new Promise((resolve) =>
      Endpoint.register((_path, endpoint) => resolve(endpoint.answer(store, asker as unknown as Caller, {}, {})))(
        '/',
        'everyone',
        handler,
      ),
    );
  // Inserts a note and returns the refusal; `fail` throws the same refusal after the same insert.
  const write = () => (notes(store).insert({ customerId: 1 }), new Refusal(400, 'No'));
  const fail = () => {
    throw write();
  };
  await expect(run(fail)).rejects.toThrow('No');
  // Here `fail` is the returned writing step, so it runs in the second transaction, which must
  // roll back too.
  await expect(run(async () => fail)).rejects.toThrow('No');
  // @ts-expect-error An async handler can't simply answer.
  await expect(run(async () => ({ status: 'saved' }))).rejects.toThrow();
  expect(ownNotes.list(asker)).toEqual([own]);
  // A returned refusal is thrown only after the transaction has ended, so the caller still sees
  // "No" but the inserted note stays, making two.
  await expect(run(write)).rejects.toThrow('No');
  expect(ownNotes.list(asker)).toHaveLength(2);
});

test('an event has one handler', () => {
  server.events.on('ping', 'everyone', () => {});
  expect(() => server.events.on('ping', 'everyone', () => {})).toThrow('has a handler already');
});
