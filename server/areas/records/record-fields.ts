/*
 * Describes the editable fields of contacts and stays as tables, which drive both saving a form
 * and wording its history. readFields runs the reader of each field that was sent and returns
 * values under their stored keys. changesInWords goes through the same kind of table to put the
 * old and new record into words for the history. A field added to a table therefore takes part in
 * both. Readers refuse a bad value by throwing, so one bad field means that readFields returns
 * nothing at all.
 */
import type { TransactionFieldChange } from '../../../src/app/labels/change-history.model.ts';
import { isOn, optionalDay, optionalNumber, optionalText, idList } from '../../platform/read.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Store, Stored } from '../../platform/store.ts';
import { companies } from '../companies/companies.service.ts';
import { notificationChannels } from '../../../src/app/core/channels.model.ts';
import { fieldChanges } from '../history/history.service.ts';
import { rooms, roomTypes } from '../rooms/rooms.service.ts';
import { contactStatuses, contactTypes, instanceTypes, stayStatuses } from './choices.ts';
import type { Contact, Stay } from './records.service.ts';

/**
 * What a reader needs to look up an id: idFrom finds the record in the store and compares its
 * owner with the customer.
 */
interface Source {
  store: Store;
  customerId: number;
}

/** One field that forms edit: how it is read from a request, kept, and named in the history. */
export interface RecordField<T> {
  /** Its name in forms and requests. */
  name: string;
  /**
   * May differ from the name in requests: customerTabletid is stored as roomId.
   */
  key: keyof T & string;
  /**
   * Names the field to people, both in refusals and in the history.
   */
  title: string;
  /**
   * Returns the value to store, with null for an emptied optional field.
   */
  read(sent: unknown, title: string, source: Source): unknown;
  /** Its value in words, where the value itself isn't. */
  words?(value: never, store: Store): string | null | undefined;
  /**
   * Makes changesInWords mark the value as a day for the history.
   */
  isDay?: true;
}

/**
 * Blank text becomes null, since || also replaces the empty string that trimming leaves.
 */
const text = (sent: unknown, title: string) => optionalText(sent, title, 300)?.trim() || null;
/**
 * Keeps an empty string instead of null, because the list filter calls toLowerCase on a
 * confirmation number without checking for null.
 */
const name = (sent: unknown, title: string) => text(sent, title) ?? '';
const day = (sent: unknown, title: string) => optionalDay(sent, title) ?? null;
const flag = (sent: unknown) => (isOn(sent) ? 1 : 0);
const yesNo = (value: number) => (value ? 'Yes' : 'No');

function email(sent: unknown, title: string): string | null {
  const address = text(sent, title);
  if (address && !/^[^@]+@[^@]+\.[^@.]{2,}$/.test(address))
    throw new Refusal(400, `"${address}" is not an e-mail address`);
  return address;
}

/**
 * Unlike other days, arrival and departure can't be cleared: lists compare and sort by them. A
 * form that leaves the field out altogether never gets here.
 */
function stayDay(sent: unknown, title: string): string {
  const read = optionalDay(sent, title);
  if (!read) throw new Refusal(400, `"${title}" is missing`);
  return read;
}

/** The id of one of the customer's records of another kind, or null for none. */
const idFrom =
  <T extends Stored & { customerId: number }>(collection: (store: Store) => { get(id: number): T | undefined }) =>
  (sent: unknown, title: string, { store, customerId }: Source): number | null => {
    const id = optionalNumber(sent, title);
    if (!id) return null;
    // A missing record has no customerId and fails the same comparison as another customer's
    // record, so both get the same answer.
    if (collection(store).get(id)?.customerId !== customerId)
      throw new Refusal(400, `The chosen ${title.toLowerCase()} does not exist`);
    return id;
  };

/** One of a fixed list's ids, or null for none. */
const choice = (ids: number[]) => (sent: unknown, title: string) => {
  // With the ids 1, 2 and 3, a sent 2 is kept, 0 becomes null and 7 is refused.
  const id = optionalNumber(sent, title);
  if (id && !ids.includes(id)) throw new Refusal(400, `"${title}" has no choice ${id}`);
  return id || null;
};

/**
 * The names come in the order of contactTypes, whatever the order of the ids. Ids that it doesn't
 * list are left out.
 */
const typeNames = (ids: number[]) =>
  contactTypes
    .filter(({ contacttypeId }) => ids.includes(contacttypeId))
    .map(({ contacttypename }) => contacttypename)
    .join(', ');

/**
 * The order matters: fields are read in it, so the first bad one decides the refusal, and the
 * history receives them in it.
 */
export const contactFields: RecordField<Contact>[] = [
  { name: 'guestTitle', key: 'guestTitle', title: 'Title', read: text },
  { name: 'firstName', key: 'firstName', title: 'First Name', read: name },
  { name: 'middleName', key: 'middleName', title: 'Middle Name', read: text },
  { name: 'lastName', key: 'lastName', title: 'Last Name', read: name },
  { name: 'dateOfBirth', key: 'dateOfBirth', title: 'Date of Birth', read: day, isDay: true },
  { name: 'address1_home', key: 'address1_home', title: 'Address', read: text },
  { name: 'city_home', key: 'city_home', title: 'City', read: text },
  { name: 'state_home', key: 'state_home', title: 'State', read: text },
  { name: 'postal_home', key: 'postal_home', title: 'Zip Code', read: text },
  { name: 'country_home', key: 'country_home', title: 'Country', read: text },
  { name: 'MobilePhone', key: 'MobilePhone', title: 'Mobile Phone', read: text },
  { name: 'mobilePhone2', key: 'mobilePhone2', title: 'Mobile Phone 2', read: text },
  { name: 'mobilePhone3', key: 'mobilePhone3', title: 'Mobile Phone 3', read: text },
  { name: 'email', key: 'email', title: 'Email', read: email },
  {
    name: 'activeStatus',
    key: 'activeStatus',
    title: 'Active Status',
    read: flag,
    words: (value: number) => (value ? 'Active' : 'Inactive'),
  },
  {
    name: 'defaultNotificationTypeId',
    key: 'defaultNotificationTypeId',
    title: 'Message Channel',
    read: choice(notificationChannels.map(({ refNotificationTypeId }) => refNotificationTypeId)),
    // Relies on the channel ids counting up from 1 in list order: id 2 is found at index 1.
    words: (id: number) => notificationChannels[id - 1]?.refNotificationTypeDescription,
  },
  {
    name: 'companyId',
    key: 'companyId',
    title: 'Company',
    read: idFrom(companies),
    // Looked up when the history is worded, so it gives the name that the company has then.
    words: (id: number, store) => companies(store).get(id)?.companyname,
  },
  { name: 'sendMessages', key: 'sendMessages', title: 'Send Messages', read: flag, words: yesNo },
  { name: 'contactType', key: 'contactTypes', title: 'Contact Type', read: idList, words: typeNames },
];

export const stayFields: RecordField<Stay>[] = [
  {
    name: 'customerTabletid',
    key: 'roomId',
    title: 'Room',
    read: idFrom(rooms),
    words: (id: number, store) => rooms(store).get(id)?.LocationNumber,
  },
  {
    name: 'roomType',
    key: 'roomTypeId',
    title: 'Room Type',
    read: idFrom(roomTypes),
    words: (id: number, store) => roomTypes(store).get(id)?.roomTypeName,
  },
  { name: 'SessionStartDate', key: 'arrival', title: 'Arrival', read: stayDay, isDay: true },
  { name: 'SessionEndDate', key: 'departure', title: 'Departure', read: stayDay, isDay: true },
  { name: 'checkouttime', key: 'checkouttime', title: 'Checkout Time', read: text },
  { name: 'confirmationNumber', key: 'confirmationNumber', title: 'Confirmation #', read: name },
  {
    name: 'instanceTypeId',
    key: 'instanceTypeId',
    title: 'Type',
    read: choice(instanceTypes.map(({ refInstanceTypeId }) => refInstanceTypeId)),
    // As with the message channels, the id has to be the place in the list, counted from 1.
    words: (id: number) => instanceTypes[id - 1]?.instanceTypeName,
  },
  { name: 'unbrandedConcierge', key: 'unbrandedConcierge', title: '3rd party Reservation', read: flag, words: yesNo },
];

/** Changed by its own control; a new stay starts with one. */
export const stayStatus: RecordField<Stay> = {
  name: 'statusflag',
  key: 'statusFlag',
  title: 'Status',
  read: choice(stayStatuses.map(({ statusflag }) => statusflag)),
  // Searched by flag and not by position, so these ids need not follow the order of the list.
  words: (flag: number) => stayStatuses.find(({ statusflag }) => statusflag === flag)?.statusFlagDesc,
};

/**
 * Kept out of contactFields, so reading a form with that table never changes the status. Requests
 * call it successorId, but it is stored as statusId.
 */
export const contactStatus: RecordField<Contact> = {
  name: 'successorId',
  key: 'statusId',
  title: 'Status',
  read: choice(contactStatuses.map(({ successorId }) => successorId!)),
  words: (id: number) => contactStatuses.find(({ successorId }) => successorId === id)?.statusFlagDesc,
};

/** The values of the fields that a request names, by the keys under which they are stored. */
export function readFields<T>(fields: RecordField<T>[], form: Record<string, unknown>, source: Source): Partial<T> {
  // Only undefined counts as not sent; null and empty text are read and can clear a field. A form
  // with city_home " Oslo " and state_home "" gives "Oslo" and null, and no other keys, so merging
  // the result leaves the other fields as they were.
  const sent = fields.filter(({ name }) => form[name] !== undefined);
  return Object.fromEntries(
    sent.map(({ key, name, title, read }) => [key, read(form[name], title, source)]),
  ) as Partial<T>;
}

/**
 * Both records are worded with the store as it is now. A record without an earlier state has no
 * before.
 */
export function changesInWords<T>(
  store: Store,
  fields: RecordField<T>[],
  before: T | undefined,
  after: T,
): TransactionFieldChange[] {
  const words = ({ key, words }: RecordField<T>, record: T) => {
    // Only null and undefined become null here, so a flag of 0 still gets its words: activeStatus
    // 0 reads "Inactive". Null skips the words function, as yesNo would otherwise turn a missing
    // value into "No".
    const value = record[key] ?? null;
    return value !== null && words ? words(value as never, store) : (value as string | null);
  };
  return fieldChanges<T>(
    fields.map((field) => [field.title, (record) => words(field, record), field.isDay && 'day']),
    before,
    after,
  );
}
