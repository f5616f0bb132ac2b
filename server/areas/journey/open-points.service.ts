import { systemCall } from '../../platform/house.ts';
import type { Server } from '../../platform/server.ts';
import type { Store } from '../../platform/store.ts';
import { contacts, stays } from '../records/records.service.ts';
import { addToJourney, journeyEntries, resolveEntry } from './journey.service.ts';

/*
 * What the server does by itself can fail: a guest has no address, a schedule has no price for the next month. Then somebody has
 * to act, so the record's journey gets an open entry, with the mark that staff see in the list of records.
 */

interface OpenPoint {
  /** What the server couldn't do, like "schedule link 12". It has at most one open entry. */
  about: string;
  /** Plain text: what didn't happen, why, and what to do. Without amounts: not everybody who reads it may see them. */
  text: string;
}

/**
 * Tells staff what the server couldn't do. A job may call this at each try: the same text comes once. It doesn't come again
 * after a user has resolved the entry.
 */
export function tellStaff(server: Server, kind: 'stay' | 'contact', id: number, { about, text }: OpenPoint): void {
  const last = lastEntry(server.store, kind, id, about);
  const isKnown = last && (!last.status || last.resolvedBy);
  if (isKnown && last.details.message === text) return;
  pointSettled(server, kind, id, about);
  addPoint(server, kind, id, { about, text });
}

function addPoint(server: Server, kind: 'stay' | 'contact', id: number, { about, text }: OpenPoint): void {
  const { customerId } = (kind === 'stay' ? stays : contacts)(server.store).get(id)!;
  const details = { message: text, displayname: 'System', requestTime: new Date().toISOString() };
  addToJourney(server, kind, id, { customerId, type: 'order', status: 0, details, about });
}

/** Resolves the open entry, because the server could do it after all. Returns false if there is none. */
export function pointSettled(server: Server, kind: 'stay' | 'contact', id: number, about: string): boolean {
  const last = lastEntry(server.store, kind, id, about);
  if (!last || last.status) return false;
  resolveEntry(server, last, systemCall(server.store, last.customerId).user);
  return true;
}

/**
 * Like `tellStaff`, but for a failure that doesn't belong to one record for ever: if a guest of a group has left, staff have to read
 * it on the stay of the next one. The open entry on the former record is resolved. So `about` must be unique in the whole house.
 */
export function tellStaffInTurn(server: Server, kind: 'stay' | 'contact', id: number, point: OpenPoint): void {
  const last = journeyEntries(server.store).by('about', point.about).at(-1);
  const isKnown = last && (last.resolvedBy || (!last.status && last.subject === `${kind} ${id}`));
  if (isKnown && last.details.message === point.text) return;
  settledEverywhere(server, point.about);
  addPoint(server, kind, id, point);
}

/** Resolves the open entries with this `about`, on whichever records they are. */
export function settledEverywhere(server: Server, about: string): void {
  for (const entry of journeyEntries(server.store).by('about', about))
    if (!entry.status) resolveEntry(server, entry, systemCall(server.store, entry.customerId).user);
}

const lastEntry = (store: Store, kind: 'stay' | 'contact', id: number, about: string) =>
  journeyEntries(store)
    .by('subject', `${kind} ${id}`)
    .findLast((entry) => entry.about === about);
