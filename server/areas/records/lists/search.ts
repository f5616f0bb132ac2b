/*
 * Answers the stay search with short labels and ids. The text decides the path: "-" and a blank
 * work from one stay that is looked up by id, whereas words are run through a list of tests over
 * the customer's stays. Each path ends in `found`, which builds the label.
 */
import { shownDay } from '../../../platform/days.ts';
import { isOn, optionalNumber } from '../../../platform/read.ts';
import type { RequestCall } from '../../../platform/server.ts';
import type { Store } from '../../../platform/store.ts';
import { buildingOf } from '../../rooms/rooms.service.ts';
import { realRoom } from './listed.ts';
import { compare, foldedNames, fold } from './names.ts';
import { contacts, personName, stays, type Stay } from '../records.service.ts';
import { endedStatuses } from '../../../../src/app/records/stay-status.model.ts';

const mostFound = 50;

interface FoundStay {
  label: string;
  value: number;
}

/**
 * Finds stays by words of the guest's name, the room or the confirmation number; without `anytime` only those that
 * aren't over. "-" looks up one stay by its id, and a blank with `assignedguestinstanceId` starts with that stay and
 * its group.
 */
export function searchStays(store: Store, { customer, params, query }: RequestCall): FoundStay[] {
  const number = (name: string) => optionalNumber(query[name], name);
  const text = fold(params['text']);
  const own = stays(store).get(number(text === '-' ? 'guestId' : 'assignedguestinstanceId') ?? 0);
  // A stay of another customer is treated as if it hadn't been found.
  const known = own?.customerId === customer.id ? own : undefined;
  if (text === '-') return known ? [found(store, known)] : [];

  const words = text.split(/[\s,]+/).filter(Boolean);
  if (!words.length) return known ? groupOf(store, known).map((stay) => found(store, stay)) : [];
  // An id that is missing or 0 adds no test below.
  const [stayId, roomId, buildingId] = ['guestId', 'customerTabletId', 'buildingId'].map(number);
  const tests: ((stay: Stay) => boolean)[] = [
    ...(isOn(query['anytime']) ? [] : [({ statusFlag }: Stay) => !endedStatuses.includes(statusFlag)]),
    ...(isOn(query['notChildren']) ? [({ masterId }: Stay) => masterId === null] : []),
    ...(stayId ? [({ id }: Stay) => id === stayId] : []),
    ...(roomId ? [(stay: Stay) => stay.roomId === roomId] : []),
    ...(buildingId ? [(stay: Stay) => inBuilding(store, stay, buildingId)] : []),
    (stay) => {
      // Last in the list, so that names and rooms are looked up just for the stays that passed the
      // cheaper tests.
      const room = realRoom(store, stay)?.LocationNumber ?? '';
      const searched =
        `${foldedNames(contacts(store).get(stay.contactId)!).whole} ${room} ${stay.confirmationNumber}`.toLowerCase();
      // Each word may match anywhere in the joined text: "smi 12" finds a Smith in room 112.
      return words.every((word) => searched.includes(word));
    },
  ];
  // The arguments of `compare` are swapped to put the latest arrival first. Sorting has to come
  // before the cut, or the 50 that remain would not be the latest ones.
  return stays(store)
    .by('customerId', customer.id)
    .filter((stay) => tests.every((test) => test(stay)))
    .sort((one, other) => compare(other.arrival, one.arrival))
    .slice(0, mostFound)
    .map((stay) => found(store, stay));
}

function found(store: Store, stay: Stay): FoundStay {
  const room = realRoom(store, stay)?.LocationNumber;
  const parts = [
    personName(contacts(store).get(stay.contactId)!),
    room,
    `${shownDay(stay.arrival)} to ${shownDay(stay.departure)}`,
  ];
  // A stay without a room has no room part, rather than an empty one between two dashes.
  return { value: stay.id, label: parts.filter(Boolean).join(' - ') };
}

/**
 * A stay without a room is in no building.
 */
function inBuilding(store: Store, stay: Stay, buildingId: number): boolean {
  const room = realRoom(store, stay);
  return room !== undefined && buildingOf(store, room) === buildingId;
}

/**
 * The given stay comes first, then its master and the master's other stays. For stay 8 under
 * master 5, which also has stay 9, that is 8, 5, 9. The set drops repeats by identity, so it
 * counts on the store returning the same object for the same stay.
 */
function groupOf(store: Store, stay: Stay): Stay[] {
  const master = stays(store).get(stay.masterId ?? stay.id)!;
  return [...new Set([stay, master, ...stays(store).by('masterId', master.id)])];
}
