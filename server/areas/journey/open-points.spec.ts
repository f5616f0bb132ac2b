/*
 * Checks when a failure reported by the server opens a new journey entry, and when it stays
 * silent. Both tests use one server, so each has its own `about` and looks for stays without an
 * alert. The steps within a test build on each other, because the last entry decides what the next
 * report does.
 */
import { afterAll, expect, test } from 'vitest';

import { startTestServer } from '../../test-client.ts';
import { stays } from '../records/records.service.ts';
import { journeyEntries, resolveEntry } from './journey.service.ts';
import { pointSettled, tellStaff, tellStaffInTurn } from './open-points.service.ts';
import { users } from '../../platform/accounts.ts';

const running = await startTestServer();
afterAll(running.close);

test('what the server could not do stays open in the journey until it has worked or a user resolves it', () => {
  const { server } = running;
  const { store } = server;
  const { id } = stays(store).find((stay) => !stay.guestAlert && stay.customerId === 1)!;
  const about = 'schedule link 12';
  const tell = (text: string) => tellStaff(server, 'stay', id, { about, text });
  // Searches the whole store, so an entry on a wrong record would be counted too.
  const entries = () => journeyEntries(store).filter((entry) => entry.about === about);
  const told = () => entries().map(({ details, status }) => `${details.message} ${status ? 'resolved' : 'open'}`);

  tell('No rate for March');
  tell('No rate for March');
  expect(told()).toEqual(['No rate for March open']);
  expect(stays(store).get(id)!.guestAlert).toBe(1);

  tell('No rate for April');
  expect(told()).toEqual(['No rate for March resolved', 'No rate for April open']);

  resolveEntry(
    server,
    entries()[1]!,
    users(store).find(({ username }) => username === 'frontdesk@demo.test')!,
  );
  // The last entry has the same text and was resolved by a user, so nothing is added.
  tell('No rate for April');
  expect(told()).toHaveLength(2);
  expect(stays(store).get(id)!.guestAlert).toBe(0);

  tell('No rate for May');
  pointSettled(server, 'stay', id, about);
  expect(told().at(-1)).toBe('No rate for May resolved');
  // This time the server itself resolved the entry, so the same failure is news again and becomes
  // the fourth entry.
  tell('No rate for May');
  expect(told()).toHaveLength(4);
});

test('an entry moves between the guests of a group, and the last one is open, whatever a user has resolved before', () => {
  const { server } = running;
  const { store } = server;
  // The first test leaves an open entry on its stay, whose alert keeps it out of this list.
  const [main, member] = stays(store)
    .filter((stay) => !stay.guestAlert && stay.customerId === 1)
    .map(({ id }) => id);
  const point = { about: 'charge invoice 12', text: 'Refused' };
  const user = users(store).find(({ username }) => username === 'frontdesk@demo.test')!;
  const entries = () => journeyEntries(store).by('about', point.about);

  tellStaffInTurn(server, 'stay', main!, point);
  resolveEntry(server, entries()[0]!, user);
  // A user has resolved this text on the other stay, which also silences it here.
  tellStaffInTurn(server, 'stay', member!, point);
  expect(entries()).toHaveLength(1);

  tellStaffInTurn(server, 'stay', member!, { ...point, text: 'Expired' });
  // The last entry is now "Expired" on the member, so the earlier resolution of "Refused" no
  // longer counts. The member's entry is resolved and a third one opened.
  tellStaffInTurn(server, 'stay', main!, point);
  expect(entries().map(({ subject, status }) => [subject, status])).toEqual([
    [`stay ${main}`, 1],
    [`stay ${member}`, 1],
    [`stay ${main}`, 0],
  ]);
});
