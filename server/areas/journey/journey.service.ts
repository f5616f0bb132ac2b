import type { JourneyEntry } from '../../../src/app/records/open-record.model.ts';
import type { User } from '../../platform/accounts.ts';
import { hangsOn, inSubject } from '../../platform/dependents.ts';
import type { Server } from '../../platform/server.ts';
import type { Store, Stored } from '../../platform/store.ts';
import { fullName } from '../core/employee.service.ts';
import { announceChange } from '../records/announce.service.ts';
import { contacts, stays } from '../records/records.service.ts';

export type JourneySubject = 'stay' | 'contact' | 'room';

/** One thing that happened to a stay, a contact or a room. Chat messages are kept apart. */
export interface StoredEntry extends Stored {
  customerId: number;
  /** Kind and id, as in "stay 42". */
  subject: string;
  type: Exclude<JourneyEntry['type'], 'chat'>;
  /** 0 is open: somebody has to look after it. */
  status: 0 | 1;
  timestamp: string;
  resolvedBy: number | null;
  resolvedAt: string | null;
  /** The fields of its type, as the console reads them. */
  details: Partial<JourneyEntry>;
}

export const journeyEntries = (store: Store) => store.collection<StoredEntry>('journeyEntries');
for (const anchor of ['stay', 'contact', 'room'] as const) hangsOn(anchor, journeyEntries, inSubject(), 'remove');

type NewEntry = Pick<StoredEntry, 'customerId' | 'type' | 'details'> &
  Partial<Pick<StoredEntry, 'status' | 'timestamp'>>;

/** Adds an entry and tells the consoles; an open one raises the record's alert. */
export function addToJourney(
  server: Server,
  subject: JourneySubject,
  id: number,
  entry: NewEntry,
  by?: User,
): StoredEntry {
  const added = journeyEntries(server.store).insert({
    status: 1,
    timestamp: new Date().toISOString(),
    resolvedBy: null,
    resolvedAt: null,
    ...entry,
    subject: `${subject} ${id}`,
  });
  journeyChanged(server, added, by);
  return added;
}

export function resolveEntry(server: Server, entry: StoredEntry, by: User): void {
  if (entry.status) return;
  const resolved = { status: 1, resolvedBy: by.id, resolvedAt: new Date().toISOString() } as const;
  journeyChanged(server, journeyEntries(server.store).update(entry.id, resolved), by);
}

/** Keeps the alert of the record in step with its open entries, and tells the consoles. */
export function journeyChanged(server: Server, { subject, customerId, status }: StoredEntry, by?: User): void {
  const [kind, id] = subject.split(' ') as [JourneySubject, string];
  if (kind === 'room') return;
  const { store } = server;
  const alert = journeyEntries(store)
    .by('subject', subject)
    .some((entry) => !entry.status)
    ? 1
    : 0;
  const record = Number(id);
  if (kind === 'stay') {
    if (stays(store).get(record)!.guestAlert !== alert) stays(store).update(record, { guestAlert: alert });
  } else if (contacts(store).get(record)!.alert !== alert) {
    contacts(store).update(record, { alert });
  }
  announceChange(server, customerId, [kind === 'stay' ? { guestId: record } : { guestMasterId: record }], {
    raisesAlert: !status,
    by,
  });
}

/** The entries of these records as the console gets them, oldest first. */
export function journeyOf(store: Store, ...subjects: [JourneySubject, number][]): JourneyEntry[] {
  return subjects
    .flatMap(([kind, id]) => journeyEntries(store).by('subject', `${kind} ${id}`))
    .map(({ id, type, status, timestamp, resolvedBy, resolvedAt, details }) => ({
      ...details,
      type,
      id,
      status,
      timestamp,
      markedByUser: fullName(store, resolvedBy) || null,
      orderDeliveredOn: resolvedAt,
    }))
    .sort((one, other) => Date.parse(one.timestamp) - Date.parse(other.timestamp));
}
