import { isDeepStrictEqual } from 'node:util';

import { plainName } from '../../../src/app/administration/guest-import/guest-import.model.ts';
import { StayStatus } from '../../../src/app/records/stay-status.model.ts';
import { hangsOn, inField } from '../../platform/dependents.ts';
import type { Asker } from '../../platform/owned.ts';
import type { Store, Stored } from '../../platform/store.ts';
import { contactOf, contacts, personName, stays, type Contact, type Stay } from '../records/records.service.ts';
import { realRoom } from '../rooms/rooms.service.ts';

/** Which room or building the rows mean by a name: staff may have given it another one since. */
interface ImportedPlace extends Stored {
  customerId: number;
  name: string;
  /** The building that the row names around it. */
  within: string;
  roomId: number | null;
  buildingId: number | null;
}

export const importedPlaces = (store: Store) => store.collection<ImportedPlace>('importedPlaces');
hangsOn('room', importedPlaces, inField('roomId'), 'remove');

type Booking = Pick<Stay, 'arrival' | 'departure' | 'confirmationNumber' | 'roomId' | 'roomTypeId' | 'statusFlag'>;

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

export const placesNamed = (
  { store, user }: Asker,
  kind: 'roomId' | 'buildingId',
  name: string,
  within = '',
): number[] =>
  importedPlaces(store)
    .by('name', plainName(name))
    .filter((place) => place.customerId === user.customerId && !differ(place.within, within))
    .flatMap((place) => place[kind] ?? []);

export function rememberPlace(
  asker: Asker,
  kind: 'roomId' | 'buildingId',
  id: number,
  name: string,
  within = '',
): void {
  if (placesNamed(asker, kind, name, within).includes(id)) return;
  const place = { name: plainName(name), within, roomId: null, buildingId: null, [kind]: id };
  importedPlaces(asker.store).insert({ ...place, customerId: asker.user.customerId });
}

const rowsOf = ({ store, user }: Asker, name: string): ImportedStay[] =>
  importedStays(store)
    .by('name', name)
    .filter(({ customerId }) => customerId === user.customerId);

export const isKnownRow = (asker: Asker, name: string, cells: GuestRow['cells']): boolean =>
  rowsOf(asker, name).some((row) => isDeepStrictEqual(row.cells, cells));

type Found = Pick<ImportedStay, 'stayId' | 'contactId' | 'cells' | 'id'>;

/** The stay that the row stands for, if any, and else what makes one doubt that it is a new one. */
export function stayOfRow(asker: Asker, row: GuestRow): { there?: Found; doubt?: string } {
  const { store, user } = asker;
  const { arrival, departure, confirmationNumber } = row;
  const nameOf = (stay: Stay) => personName(contactOf(store, stay));
  const isOwn = (stay: Stay) => plainName(nameOf(stay)) === row.name;
  const isHere = (one: Booking) => !isOtherRoom(asker, one, row);
  const known = rowsOf(asker, row.name);

  // Staff may have entered it themselves, just as the row has it.
  const numbered = confirmationNumber ? stays(store).by('confirmationNumber', confirmationNumber) : [];
  const sameDays = stays(store)
    .by('arrival', arrival)
    .filter((stay) => stay.departure === departure);
  const entered = [...numbered, ...sameDays].filter(
    (stay) => stay.customerId === user.customerId && isSameBooking(stay, row),
  );

  const alike = [
    ...known.filter((one) => isSameBooking(one, row)),
    ...entered
      .filter(isOwn)
      .map((stay) => known.find(({ stayId }) => stayId === stay.id) ?? { ...stay, id: 0, stayId: stay.id, cells: {} }),
  ];
  const same = alike.filter(isHere);
  const namesake = entered.find((stay) => numbered.includes(stay) && isHere(stay));
  // Or the guest has moved, or got another name, since the workbook was sent before.
  const doubt = alike.length
    ? 'This guest has another stay with this booking, in another room'
    : namesake && `${nameOf(namesake)} has the same confirmation number`;
  return { there: same.find((one) => one.arrival === arrival) ?? same[0], doubt };
}

/** Numbers tell bookings apart. Without them, nobody is in two on one night. */
function isSameBooking(one: Booking & { email?: string }, other: GuestRow): boolean {
  if (one.confirmationNumber && other.confirmationNumber)
    return !differ(one.confirmationNumber, other.confirmationNumber);
  if (one.arrival === other.arrival && one.departure === other.departure) return true;
  const mayBeOther = [one, other].some(
    ({ statusFlag, confirmationNumber }) => confirmationNumber || statusFlag === StayStatus.cancelled,
  );
  return (
    !mayBeOther &&
    !differ(one.email ?? '', other.email) &&
    one.arrival < other.departure &&
    other.arrival < one.departure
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
  const known = rowsOf(asker, name).find((row) => row.contactId && row.email && !differ(row.email, email));
  if (known) return contacts(store).get(known.contactId!);
  return contacts(store).find(
    (one) =>
      one.customerId === user.customerId &&
      one.email?.length === email.length &&
      !differ(one.email, email) &&
      plainName(personName(one)) === name,
  );
}
