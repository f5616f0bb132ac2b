import { isDeepStrictEqual } from 'node:util';

import { plainName } from '../../../src/app/administration/guest-import/guest-import.model.ts';
import { StayStatus } from '../../../src/app/records/stay-status.model.ts';
import { hangsOn, inField } from '../../platform/dependents.ts';
import type { Asker } from '../../platform/owned.ts';
import type { Store, Stored } from '../../platform/store.ts';
import { isOwnNumber } from '../records/editing/booking.service.ts';
import { contactOf, contacts, personName, stays, type Contact, type Stay } from '../records/records.service.ts';
import { realRoom } from '../rooms/rooms.service.ts';

/** Which room or building the rows mean by a name: staff may have given it another one since. */
interface ImportedPlace extends Stored {
  customerId: number;
  name: string;
  /** The building that the row names around it, also where that is none; null where the row doesn't say. */
  within: string | null;
  roomId: number | null;
  buildingId: number | null;
}

export const importedPlaces = (store: Store) => store.collection<ImportedPlace>('importedPlaces');
hangsOn('room', importedPlaces, inField('roomId'), 'remove');

type Period = Pick<Stay, 'arrival' | 'departure'>;
type Booking = Period & Pick<Stay, 'confirmationNumber' | 'roomId' | 'roomTypeId' | 'statusFlag'>;

/** What a row of the sheet "Guest" says of a stay. Its name and cells are in plain letters. */
export interface GuestRow extends Booking {
  name: string;
  email: string;
  cells: Record<string, string>;
}

/** Which stay a row stands for: staff may have renamed, moved, extended or merged it since. */
interface ImportedStay extends Stored, GuestRow {
  customerId: number;
  /** Those on which the row and the stay have agreed. */
  cells: Record<string, string>;
  stayId: number;
  contactId: number | null;
}

export const importedStays = (store: Store) => store.collection<ImportedStay>('importedStays');
hangsOn('stay', importedStays, inField('stayId'), 'remove');
hangsOn('contact', importedStays, inField('contactId'), 'let go');
hangsOn('room', importedStays, inField('roomId'), 'let go');

const differ = (one: string, other: string) => Boolean(one && other) && plainName(one) !== plainName(other);

/** Those of this name in one building, or without `within` in any. */
export const placesNamed = (
  { store, user }: Asker,
  kind: 'roomId' | 'buildingId',
  name: string,
  within?: string | null,
): number[] =>
  importedPlaces(store)
    .by('name', plainName(name))
    .filter((place) => place.customerId === user.customerId)
    .filter((place) => within === undefined || plainName(place.within) === plainName(within))
    .flatMap((place) => place[kind] ?? []);

/** Whether a row means this room by a number and a building. */
export const isNamedWithin = ({ store }: Asker, roomId: number): boolean =>
  importedPlaces(store)
    .by('roomId', roomId)
    .some(({ within }) => Boolean(within));

export function rememberPlace(
  asker: Asker,
  kind: 'roomId' | 'buildingId',
  id: number,
  name: string,
  within: string | null,
): void {
  if (placesNamed(asker, kind, name, within).includes(id)) return;
  const place = { name: plainName(name), within, roomId: null, buildingId: null, [kind]: id };
  importedPlaces(asker.store).insert({ ...place, customerId: asker.user.customerId });
}

const rowsWith = <K extends 'name' | 'confirmationNumber'>({ store, user }: Asker, field: K, value: string) =>
  importedStays(store)
    .by(field, value as ImportedStay[K])
    .filter(({ customerId }) => customerId === user.customerId);

export const isKnownRow = (asker: Asker, name: string, cells: GuestRow['cells']): boolean =>
  rowsWith(asker, 'name', name).some((row) => isDeepStrictEqual(row.cells, cells));

type Found = Pick<ImportedStay, 'stayId' | 'contactId' | 'cells' | 'id'>;
/** A stay as a row has it, or as it is today. */
type Entry = Found & GuestRow;

/**
 * The stay that the row stands for, if any, and else what makes one doubt that it is a new one. `workbook` are its rows with
 * the same name or number, this one among them.
 */
export function stayOfRow(asker: Asker, row: GuestRow, workbook: () => GuestRow[]): { there?: Found; doubt?: string } {
  const entries = entriesLike(asker, row);
  const isOfRow = (one: GuestRow, other: GuestRow) =>
    one.name === other.name &&
    !differ(one.email, other.email) &&
    isSameBooking(asker, one, other) &&
    !isOtherRoom(asker, one, other);
  const own = entries.filter((one) => isOfRow(one, row));
  const same = own.find(({ arrival }) => arrival === row.arrival) ?? own[0];
  if (same || !entries.length) return { there: same };

  // Who has another room or name in the workbook by now has the stay that none of its rows stands for.
  const rows = workbook();
  const taken = new Set(entries.filter((one) => rows.some((other) => isOfRow(one, other))).map(({ stayId }) => stayId));
  const left = entries.filter(({ stayId }) => !taken.has(stayId));
  const changed = rows.filter((other) => !entries.some((one) => isOfRow(one, other)));
  const isRelated = (one: GuestRow) => isSameBooking(asker, one, row);
  const names = [entries, rows].map((all) => new Set(all.filter(isRelated).map(({ name }) => name)));
  const isKept = (name: string) => names.every((some) => some.has(name));
  const isAlike = (one: GuestRow) => isRelated(one) && (isKept(row.name) ? one.name === row.name : !isKept(one.name));
  // The first changed row has the first of these stays, and so on; a row beyond them is a new stay.
  const free = [...new Map(left.filter(isAlike).map((one) => [one.stayId, one])).values()];
  const there = free[changed.filter(isAlike).findIndex((other) => isOfRow(other, row))];
  const namesake = left.find((one) => isNumbered(one, row) && !isRelated(one));
  return { there, doubt: namesake && `${nameOf(asker.store, namesake)} has the same confirmation number` };
}

/** The stays that may be the row's. Staff may have entered one themselves, or have mended its name as the workbook has. */
function entriesLike(asker: Asker, row: GuestRow): Entry[] {
  const { store, user } = asker;
  const { name, confirmationNumber } = row;
  const numbered = confirmationNumber ? stays(store).by('confirmationNumber', confirmationNumber) : [];
  const isImported = ({ id }: Stay) => importedStays(store).by('stayId', id).length > 0;
  // A stay that staff have entered is another one where both its days and its room differ.
  const mayBeIt = (stay: Stay) =>
    meet(stay, row) && (isImported(stay) || hasSameDays(stay, row) || !isOtherRoom(asker, stay, row));
  const today = [...numbered, ...stays(store).filter(mayBeIt)]
    .filter(({ customerId }) => customerId === user.customerId)
    .map((stay) => {
      const [imported] = importedStays(store).by('stayId', stay.id);
      const entered = { ...stay, id: 0, stayId: stay.id, email: contactOf(store, stay).email ?? '', cells: {} };
      // The house has numbered a stay that had none: the workbook counts in its own way.
      if (isOwnNumber(stay) && stay.confirmationNumber !== confirmationNumber) entered.confirmationNumber = '';
      return { ...(imported ?? entered), name: plainName(nameOf(store, entered)) };
    });
  const known = confirmationNumber ? rowsWith(asker, 'confirmationNumber', confirmationNumber) : [];
  return [...today, ...known, ...rowsWith(asker, 'name', name)].filter(
    (one) => one.name === name || isNumbered(one, row),
  );
}

const meet = (one: Period, other: Period) =>
  (one.arrival < other.departure && other.arrival < one.departure) || hasSameDays(one, other);
const hasSameDays = (one: Period, other: Period) => one.arrival === other.arrival && one.departure === other.departure;

const nameOf = (store: Store, { stayId }: Found) => personName(contactOf(store, stays(store).get(stayId)!));

const isNumbered = (one: Booking, other: Booking) =>
  Boolean(one.confirmationNumber) && plainName(one.confirmationNumber) === plainName(other.confirmationNumber);

/**
 * Numbers tell bookings apart, but two people under one number may be a group, or of two houses that count alike. Without
 * numbers, nobody is in two bookings on one night.
 */
function isSameBooking(asker: Asker, one: GuestRow, other: GuestRow): boolean {
  const isNamed = one.name === other.name;
  const mayBeOne = !differ(one.email, other.email) && meet(one, other);
  if (one.confirmationNumber && other.confirmationNumber)
    return isNumbered(one, other) && (isNamed || (mayBeOne && !isOtherRoom(asker, one, other)));
  if (!isNamed || hasSameDays(one, other)) return isNamed;
  return (
    mayBeOne &&
    [one, other].every(
      ({ statusFlag, confirmationNumber }) => !confirmationNumber && statusFlag !== StayStatus.cancelled,
    )
  );
}

/** Who books two rooms has two stays. Without a room, its type tells them apart. */
function isOtherRoom(asker: Asker, one: Booking, other: GuestRow): boolean {
  const rooms = [one, other].map((booking) => realRoom(asker.store, booking)?.id);
  const [its, others] = rooms.some(Boolean) ? rooms : [one.roomTypeId, other.roomTypeId];
  return Boolean(its && others) && its !== others;
}

/** Keeps what a row says of its stay. What the stay has otherwise in the `differing` cells isn't agreed. */
export function rememberStay(
  { store, user }: Asker,
  { id, stayId, contactId, cells }: Found,
  row: GuestRow,
  differing: string[] = [],
): void {
  const before = filled(importedStays(store).get(id));
  const agreed = Object.entries(row.cells).filter(([cell]) => !differing.includes(cell));
  const now = differing.length
    ? { ...row, ...before, cells: { ...cells, ...Object.fromEntries(agreed) } }
    : { ...row, ...before, ...filled(row) };
  if (id) importedStays(store).update(id, now);
  else importedStays(store).insert({ ...now, id: undefined, customerId: user.customerId, stayId, contactId });
}

const filled = (row: object = {}) => Object.fromEntries(Object.entries(row).filter(([, value]) => value));

/** The same name and e-mail are the same person. */
export function contactOfRow(asker: Asker, { name, email }: GuestRow): Contact | undefined {
  if (!email) return undefined;
  const { store, user } = asker;
  const known = rowsWith(asker, 'name', name).find((row) => row.contactId && row.email && !differ(row.email, email));
  if (known) return contacts(store).get(known.contactId!);
  return contacts(store).find(
    (one) =>
      one.customerId === user.customerId &&
      one.email?.length === email.length &&
      !differ(one.email, email) &&
      plainName(personName(one)) === name,
  );
}

/**
 * Earlier versions took the room of another building for one that was missing. Call it before that is made: what rows say of
 * it isn't agreed any more, so the next import names the guests who have the other.
 */
export function forgetRoom({ store, user }: Asker, number: string, within = ''): void {
  const named = importedStays(store).filter(
    ({ customerId, cells }) =>
      customerId === user.customerId &&
      cells['room number'] === plainName(number) &&
      (cells['building'] ?? '') === plainName(within),
  );
  for (const { id, cells } of named) {
    const { 'room number': _number, building: _building, ...others } = cells;
    importedStays(store).update(id, { cells: others });
  }
}
