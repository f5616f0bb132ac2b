import { isDeepStrictEqual } from 'node:util';

import { plainName } from '../../../src/app/administration/guest-import/guest-import.model.ts';
import { StayStatus } from '../../../src/app/records/stay-status.model.ts';
import { foreignKey, inField } from '../../platform/dependents.ts';
import type { Asker } from '../../platform/owned.ts';
import type { Store, Stored } from '../../platform/store.ts';
import { isOwnNumber } from '../record-manager/editing/confirmation-number.service.ts';
import { contactOf, contacts, personName, stays, type Contact, type Stay } from '../records/records.service.ts';
import { realRoom } from '../rooms/rooms.service.ts';

/** The room or building for a name in imported rows. Staff may have renamed it since. */
interface ImportedPlace extends Stored {
  customerId: number;
  name: string;
  /**
   * The building to which the room or building belongs according to the row. Empty if it belongs to none, null if the row
   * doesn't say.
   */
  within: string | null;
  roomId: number | null;
  buildingId: number | null;
}

export const importedPlaces = (store: Store) => store.collection<ImportedPlace>('importedPlaces');
foreignKey('room', importedPlaces, inField('roomId'), 'remove');

type Period = Pick<Stay, 'arrival' | 'departure'>;
type Booking = Period & Pick<Stay, 'confirmationNumber' | 'roomId' | 'roomTypeId' | 'statusFlag'>;

/** The data of a stay in a row of the sheet "Guest". The name and the cells are in lower case and without accents. */
export interface GuestRow extends Booking {
  name: string;
  email: string;
  cells: Record<string, string>;
}

/** The stay for an imported row. Staff may have changed the stay since. */
interface ImportedStay extends Stored, GuestRow {
  customerId: number;
  /** The cells whose values were the same in the row and in the stay. */
  cells: Record<string, string>;
  stayId: number;
  contactId: number | null;
}

export const importedStays = (store: Store) => store.collection<ImportedStay>('importedStays');
foreignKey('stay', importedStays, inField('stayId'), 'remove');
foreignKey('contact', importedStays, inField('contactId'), 'set null');
foreignKey('room', importedStays, inField('roomId'), 'set null');

const differ = (a: string, b: string) => Boolean(a && b) && plainName(a) !== plainName(b);

/** The rooms or buildings for this name, in one building or (without `within`) in all. */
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

/** Whether an imported row has named this room together with a building. */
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
/** A stay with the data of its imported row, or with its present data. */
type Entry = Found & GuestRow;

/**
 * Finds the stay that a row stands for. If there is none, `doubt` can give a reason why it may not be a new stay. `workbook`
 * returns all rows with the same name or confirmation number, including this one.
 */
export function stayOfRow(asker: Asker, row: GuestRow, workbook: () => GuestRow[]): { there?: Found; doubt?: string } {
  const entries = entriesLike(asker, row);
  const isOfRow = (a: GuestRow, b: GuestRow) =>
    a.name === b.name && !differ(a.email, b.email) && isSameBooking(asker, a, b) && !isOtherRoom(asker, a, b);
  const own = entries.filter((entry) => isOfRow(entry, row));
  const same = own.find(({ arrival }) => arrival === row.arrival) ?? own[0];
  if (same || !entries.length) return { there: same };

  // The rows that match a stay exactly take it. The other rows may be changed ones: they take the stays that are left.
  const rows = workbook();
  const taken = new Set(
    entries.filter((entry) => rows.some((other) => isOfRow(entry, other))).map(({ stayId }) => stayId),
  );
  const left = entries.filter(({ stayId }) => !taken.has(stayId));
  const changed = rows.filter((other) => !entries.some((entry) => isOfRow(entry, other)));
  const isRelated = (other: GuestRow) => isSameBooking(asker, other, row);
  const names = [entries, rows].map((all) => new Set(all.filter(isRelated).map(({ name }) => name)));
  const isKept = (name: string) => names.every((some) => some.has(name));
  const isAlike = (other: GuestRow) =>
    isRelated(other) && (isKept(row.name) ? other.name === row.name : !isKept(other.name));
  // The changed rows take these stays in order. If there are more rows than stays, the others are new stays.
  const free = [...new Map(left.filter(isAlike).map((entry) => [entry.stayId, entry])).values()];
  const there = free[changed.filter(isAlike).findIndex((other) => isOfRow(other, row))];
  const namesake = left.find((entry) => isNumbered(entry, row) && !isRelated(entry));
  return { there, doubt: namesake && `${nameOf(asker.store, namesake)} has the same confirmation number` };
}

/** The stays that this row could stand for: imported ones, and similar ones that staff have entered. */
function entriesLike(asker: Asker, row: GuestRow): Entry[] {
  const { store, user } = asker;
  const { name, confirmationNumber } = row;
  const numbered = confirmationNumber ? stays(store).by('confirmationNumber', confirmationNumber) : [];
  const isImported = ({ id }: Stay) => importedStays(store).by('stayId', id).length > 0;
  // A stay that staff have entered is another one if both its days and its room differ.
  const mayBeIt = (stay: Stay) =>
    overlap(stay, row) && (isImported(stay) || hasSameDays(stay, row) || !isOtherRoom(asker, stay, row));
  const today = [...numbered, ...stays(store).filter(mayBeIt)]
    .filter(({ customerId }) => customerId === user.customerId)
    .map((stay) => {
      const [imported] = importedStays(store).by('stayId', stay.id);
      const entered = { ...stay, id: 0, stayId: stay.id, email: contactOf(store, stay).email ?? '', cells: {} };
      // The server has generated this confirmation number, so it can't be compared with the one in the workbook.
      if (isOwnNumber(stay) && stay.confirmationNumber !== confirmationNumber) entered.confirmationNumber = '';
      return { ...(imported ?? entered), name: plainName(nameOf(store, entered)) };
    });
  const known = confirmationNumber ? rowsWith(asker, 'confirmationNumber', confirmationNumber) : [];
  return [...today, ...known, ...rowsWith(asker, 'name', name)].filter(
    (other) => other.name === name || isNumbered(other, row),
  );
}

const overlap = (a: Period, b: Period) => (a.arrival < b.departure && b.arrival < a.departure) || hasSameDays(a, b);
const hasSameDays = (a: Period, b: Period) => a.arrival === b.arrival && a.departure === b.departure;

const nameOf = (store: Store, { stayId }: Found) => personName(contactOf(store, stays(store).get(stayId)!));

const isNumbered = (a: Booking, b: Booking) =>
  Boolean(a.confirmationNumber) && plainName(a.confirmationNumber) === plainName(b.confirmationNumber);

/**
 * Whether two rows or stays are the same booking. With confirmation numbers, these decide; but different people with the same
 * number may be a group, or guests of two properties. Without numbers, a guest can't have two bookings for the same night.
 */
function isSameBooking(asker: Asker, row: GuestRow, other: GuestRow): boolean {
  const isNamed = row.name === other.name;
  const mayBeOne = !differ(row.email, other.email) && overlap(row, other);
  if (row.confirmationNumber && other.confirmationNumber)
    return isNumbered(row, other) && (isNamed || (mayBeOne && !isOtherRoom(asker, row, other)));
  if (!isNamed || hasSameDays(row, other)) return isNamed;
  return (
    mayBeOne &&
    [row, other].every(
      ({ statusFlag, confirmationNumber }) => !confirmationNumber && statusFlag !== StayStatus.cancelled,
    )
  );
}

/** A guest with two rooms has two stays. If no room is given, the room type is compared. */
function isOtherRoom(asker: Asker, booking: Booking, other: GuestRow): boolean {
  const rooms = [booking, other].map((booking) => realRoom(asker.store, booking)?.id);
  const [its, others] = rooms.some(Boolean) ? rooms : [booking.roomTypeId, other.roomTypeId];
  return Boolean(its && others) && its !== others;
}

/** Remembers the stay for a row. The `differing` cells are left out, because the stay has other values. */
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

/** Finds the contact for a row: the one with the same name and e-mail address. */
export function contactOfRow(asker: Asker, { name, email }: GuestRow): Contact | undefined {
  if (!email) return undefined;
  const { store, user } = asker;
  const known = rowsWith(asker, 'name', name).find((row) => row.contactId && row.email && !differ(row.email, email));
  if (known) return contacts(store).get(known.contactId!);
  return contacts(store).find(
    (contact) =>
      contact.customerId === user.customerId &&
      contact.email?.length === email.length &&
      !differ(contact.email, email) &&
      plainName(personName(contact)) === name,
  );
}
