import { may, type Access } from '../../../src/app/core/session/rights.model.ts';
import type { JourneyEntry } from '../../../src/app/records/open-record.model.ts';
import type { ChangeOrigin, User } from '../../platform/accounts.ts';
import { foreignKey, inSubject } from '../../platform/dependents.ts';
import { field } from '../../platform/fields.ts';
import { systemCall } from '../../platform/house.ts';
import { escapeHtml } from '../../platform/html.ts';
import { Owned, type OwnedRecord } from '../../platform/owned.ts';
import { perServer } from '../../platform/per-server.ts';
import type { Server } from '../../platform/server.ts';
import type { Store, Stored } from '../../platform/store.ts';
import { writeChanges } from '../history/history.service.ts';
import { companyLimit } from '../record-views/record-view.service.ts';
import { announceChange } from '../records/announce.service.ts';
import {
  contacts,
  isStay,
  linkableContacts,
  linkableStays,
  ownContacts,
  ownStays,
  stays,
} from '../records/records.service.ts';
import { rooms } from '../rooms/rooms.service.ts';
import { fullName } from '../staff/staff.service.ts';

export type JourneySubject = 'stay' | 'contact' | 'room';

/** One entry in the journey of a stay, a contact or a room. Chat messages are stored separately. */
export interface StoredEntry extends Stored {
  customerId: number;
  /** The record: its kind and id, as in "stay 42". */
  subject: string;
  type: Exclude<JourneyEntry['type'], 'chat'>;
  /** 0: open, because somebody has to deal with it. */
  status: 0 | 1;
  timestamp: string;
  resolvedBy: number | null;
  resolvedAt: string | null;
  /** The other fields of the entry, which depend on its type. */
  details: Partial<JourneyEntry>;
  /** Set if the entry was not made by a user. */
  origin?: ChangeOrigin;
  /** What the server couldn't do, if it asks staff for help; see `open-points.service.ts`. */
  about?: string;
  /** For an order that was charged: the id of its invoice item. */
  invoiceitemId?: number;
}

export const journeyEntries = (store: Store) => store.collection<StoredEntry>('journeyEntries');
for (const anchor of ['stay', 'contact', 'room'] as const) foreignKey(anchor, journeyEntries, inSubject(), 'remove');

/** The rooms whose history a user may see. It shows guests of all companies, so limited users don't see it. */
export const journeyRooms = reachedRooms(['manage', 'admin']);

function reachedRooms(access: Access) {
  return new Owned('room', rooms, {
    reach: (asker) => {
      const allowed = may(asker.user, access) && !companyLimit(asker);
      return () => allowed;
    },
  });
}

/** The entries of all records that a user may see. */
export const ownEntries = reachedEntries('entry', { stay: ownStays, contact: ownContacts, room: journeyRooms });

/** Guests' requests. They can also be handled from the tasks, without the right to open the stay. */
export const ownRequests = reachedEntries(
  'request',
  { stay: linkableStays, contact: linkableContacts, room: reachedRooms(['manage', 'admin', 'taskManager']) },
  'order',
);

export const ownNotes = reachedEntries('note', { stay: ownStays, contact: ownContacts, room: journeyRooms }, 'log');

function reachedEntries(
  noun: string,
  records: Record<JourneySubject, Pick<Owned<OwnedRecord>, 'find'>>,
  only?: StoredEntry['type'],
) {
  return new Owned(noun, journeyEntries, {
    reach:
      (asker) =>
      ({ subject, type }) => {
        const [kind, id] = subjectOf(subject);
        return (!only || type === only) && records[kind].find(asker, id) !== undefined;
      },
  });
}

export function subjectOf(subject: string): [JourneySubject, number] {
  const [kind, id] = subject.split(' ');
  return [kind as JourneySubject, Number(id)];
}

type NewEntry = Pick<StoredEntry, 'customerId' | 'type' | 'details'> &
  Partial<Pick<StoredEntry, 'status' | 'timestamp' | 'about'>>;

/**
 * Adds an entry and tells the open consoles. An open entry sets the record's alert. To add a new type of entry, begin with
 * `JourneyEntry`: the compiler then finds all places in the console that have to show it.
 */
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
    ...(by?.origin && { origin: by.origin }),
  });
  journeyChanged(server, added, by);
  return added;
}

type AfterResolving = (entry: StoredEntry, how: { by: User; closeTask: boolean }) => void;
const afterResolving = perServer((): AfterResolving[] => []);

/** Registers a step that runs after an entry is resolved. Areas call it in their `setUp`. */
export function onResolved(server: Server, step: AfterResolving): void {
  afterResolving(server).push(step);
}

/** Resolves an entry. If a colleague has already done so, nothing changes, and the entry keeps their name. */
export function resolveEntry(server: Server, entry: StoredEntry, by: User, closeTask = false): void {
  const entries = journeyEntries(server.store);
  if (entries.get(entry.id)!.status) return;
  const resolved = entries.update(entry.id, { status: 1, resolvedBy: by.id, resolvedAt: new Date().toISOString() });
  for (const step of afterResolving(server)) step(resolved, { by, closeTask });
  journeyChanged(server, resolved, by);
}

/** Changes some of an entry's fields and tells the consoles. */
export function changeEntry(server: Server, entry: StoredEntry, changes: StoredEntry['details'], by: User): void {
  const changed = journeyEntries(server.store).update(entry.id, { details: { ...entry.details, ...changes } });
  // A changed entry raises no new alert, even if it is open.
  journeyChanged(server, { ...changed, status: 1 }, by);
}

const alertField = field.flag().titled('Alert', (isOn) => (isOn ? 'Yes' : 'No'));

/** Updates the record's alert after a change of its entries, and tells the open consoles. */
export function journeyChanged(server: Server, { subject, status }: StoredEntry, by?: User): void {
  const [kind, id] = subjectOf(subject);
  if (kind === 'room') return;
  const { store } = server;
  const alert = journeyEntries(store)
    .by('subject', subject)
    .some((entry) => !entry.status)
    ? 1
    : 0;
  const record = kind === 'stay' ? stays(store).get(id)! : contacts(store).get(id)!;
  if (isStay(record)) {
    if (record.guestAlert !== alert) {
      const after = stays(store).update(id, { guestAlert: alert });
      // Automation rules look for changes in the history.
      const { user } = by ? { user: by } : systemCall(store, record.customerId);
      writeChanges({ store, user }, 'stay', { guestAlert: alertField }, record, after);
    }
  } else if (record.alert !== alert) {
    contacts(store).update(id, { alert });
  }
  announceChange(server, [record], { raisesAlert: !status, by });
}

/** The entries of these records in the form in which they are sent to the console, oldest first. */
export function journeyOf(store: Store, ...subjects: [JourneySubject, number][]): JourneyEntry[] {
  const entries = subjects
    .flatMap(([kind, id]) => journeyEntries(store).by('subject', `${kind} ${id}`))
    .map(({ id, type, status, timestamp, resolvedBy, resolvedAt, details }) => ({
      ...details,
      ...typedTexts(type, details),
      type,
      id,
      status,
      timestamp,
      markedByUser: fullName(store, resolvedBy) || null,
      orderDeliveredOn: resolvedAt,
    }));
  return oldestFirst(entries);
}

/** Escapes typed texts, because the console shows them as HTML. */
function typedTexts(type: StoredEntry['type'], details: StoredEntry['details']): StoredEntry['details'] {
  const { message, messageText, conciergeText } = details;
  // For an entry of the type "message", the member `message` is only the name of the stored message.
  const texts = type === 'message' ? { messageText, conciergeText } : { message };
  return Object.fromEntries(Object.entries(texts).map(([name, text]) => [name, text && escapeHtml(text)]));
}

/** Sorts entries by time. Each time is parsed only once, because a journey can have thousands of entries. */
export const oldestFirst = <T extends { timestamp: string }>(entries: T[]): T[] =>
  entries
    .map((entry) => ({ entry, time: Date.parse(entry.timestamp) }))
    .sort((a, b) => a.time - b.time)
    .map(({ entry }) => entry);
