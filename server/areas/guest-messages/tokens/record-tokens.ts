/*
 * Defines the placeholders for the contact, stay, payee, company, room, building, option, sender
 * and customer of a letter. Each table maps a placeholder's name to its menu title and a function
 * that reads the value; tokenTable pairs it with a function that picks the record from the
 * letter's data. The person, company and address tables are shared between groups, and labels use
 * the first two for the part after the colon. Renaming a key therefore changes what message texts
 * must contain in several places at once.
 */
import type { AddressRecord } from '../../../../src/app/labels/label.model.ts';
import { dayIn, daysBetween, shownDay } from '../../../platform/days.ts';
import type { Store } from '../../../platform/store.ts';
import { companies, type Company } from '../../companies/companies.service.ts';
import { leaseRateTypes, optionStatuses } from '../../records/options.service.ts';
import {
  contactStatusName,
  lastDayOf,
  personName,
  stayStatusName,
  type Contact,
  type Stay,
} from '../../records/records.service.ts';
import { findBuilding, noRoom, roomTypeOf, roomTypes } from '../../rooms/rooms.service.ts';
import { fullName } from '../../staff/staff.service.ts';
import { optionsOf, tokenTable, type About, type TokenGroup } from '../render.service.ts';

/**
 * Taken from the fourth parameter of tokenTable, so the tables here follow its signature without a
 * second definition.
 */
type Table<T> = Parameters<typeof tokenTable<T>>[3];

/**
 * Passes a missing date through instead of formatting it.
 */
const day = (stored: string | null | undefined) => stored && shownDay(stored);
/**
 * Gives two decimals and thousands separators: 1234.5 becomes "1,234.50" and 0 becomes "0.00". A
 * missing amount stays undefined, so it isn't mistaken for zero.
 */
const amount = (value: number | null | undefined) =>
  value?.toLocaleString('en-US', { minimumFractionDigits: 2, maximumFractionDigits: 2 });

/** The placeholders for a contact. They can also follow the colon of a label whose value is a contact. */
export const personTable = (store: Store): Table<Contact> => ({
  guestTitle: ['Title', (contact) => contact.guestTitle],
  firstName: ['First Name', (contact) => contact.firstName],
  middleName: ['Middle Name', (contact) => contact.middleName],
  lastName: ['Last Name', (contact) => contact.lastName],
  name: ['Full Name', personName],
  email: ['Email', (contact) => contact.email],
  MobilePhone: ['Phone 1', (contact) => contact.MobilePhone],
  mobilePhone2: ['Phone 2', (contact) => contact.mobilePhone2],
  mobilePhone3: ['Phone 3', (contact) => contact.mobilePhone3],
  dateOfBirth: ['Date of Birth', (contact) => day(contact.dateOfBirth)],
  address1_home: ['Address', (contact) => contact.address1_home],
  city_home: ['City', (contact) => contact.city_home],
  state_home: ['State', (contact) => contact.state_home],
  postal_home: ['Zip Code', (contact) => contact.postal_home],
  country_home: ['Country', (contact) => contact.country_home],
  companyname: ['Company', (contact) => companies(store).get(contact.companyId ?? 0)?.companyname],
  statusFlagDescc: ['Contact Status', (contact) => contactStatusName(contact.statusId)],
});

/**
 * Spread into companyTable as well, so a new key here also becomes a company placeholder and must
 * exist on Company. The zip code prefers `postal` and uses `zip` only if that is null or
 * undefined.
 */
const addressTable: Table<AddressRecord> = {
  streetAddress1: ['Address 1', (place) => place.streetAddress1],
  streetAddress2: ['Address 2', (place) => place.streetAddress2],
  streetAddress3: ['Address 3', (place) => place.streetAddress3],
  streetAddress4: ['Address 4', (place) => place.streetAddress4],
  city: ['City', (place) => place.city],
  state: ['State', (place) => place.state],
  postal: ['Zip Code', (place) => place.postal ?? place.zip],
};

/** The placeholders for a company. They can also follow the colon of a label whose value is a company. */
export const companyTable: Table<Company> = {
  companyname: ['Company Name', (company) => company.companyname],
  buildingName: ['Building Name', (company) => company.buildingName],
  ...addressTable,
  companyTaxRate: ['Tax Rate', (company) => company.companyTaxRate],
  bookingCode: ['Booking Code', (company) => company.bookingCode],
};

/**
 * The building depends on the room alone. The stay and the contact play no part, and label values
 * and the map link rely on the same lookup.
 */
export const buildingAbout = (store: Store, { room }: About) => findBuilding(store, room);

const ofRecords = [1, 2, 3, 6];
/**
 * Room and building placeholders have one more module than the others, as label-tokens does for
 * labels of rooms.
 */
const ofRooms = [...ofRecords, 5];

/** A letter to a guest who has left early names that day. A document names what was booked. */
const shownDeparture = ({ about, ...stay }: Stay & { about: About }): string =>
  about.isDocument ? stay.departure : lastDayOf(stay);

/** Placeholders for the fields of the stay, its people, its room and its options. */
export function recordTokens(store: Store): TokenGroup[] {
  const building = (about: About) => buildingAbout(store, about);
  // A missing id is looked up as 0, and an unknown type gives undefined rather than an error.
  const typeName = (id: number | null | undefined) => roomTypes(store).get(id ?? 0)?.roomTypeName;

  // Several tables share the name "guest" or "building", so their keys must stay distinct. The
  // stay is copied together with `about`, because its columns also need isDocument and the
  // customer's settings. Departure and nights use the same day: booked from the 1st to the 5th
  // with the 3rd as last day, a letter gives 2 nights and a document 4. The minimum upgrade rate
  // skips options without a rate and sorts by number; as text, 1200 would come before 85. A room
  // with the number `noRoom` counts as none.
  return [
    tokenTable('guest', { title: 'Guest', module: ofRecords }, ({ contact }) => contact, personTable(store)),
    tokenTable('guest', { title: 'Stay', module: ofRecords }, (about) => about.stay && { ...about.stay, about }, {
      confirmationNumber: ['Confirmation Number', (stay) => stay.confirmationNumber],
      arrival: ['Arrival', (stay) => day(stay.arrival)],
      departure: ['Departure', (stay) => day(shownDeparture(stay))],
      nights: ['Nights', (stay) => daysBetween(stay.arrival, shownDeparture(stay))],
      checkouttime: [
        'Check-out Time',
        (stay) => stay.checkouttime ?? (stay.about.customer.config['SETTINGS_STANDARDCHECKOUTTIME'] as string),
      ],
      status: ['Status', (stay) => stayStatusName(stay.statusFlag)],
      rateCode: ['Rate Code', (stay) => stay.rateCode],
      roomType: ['Room Type', (stay) => typeName(roomTypeOf(store, stay))],
    }),
    tokenTable('guest', { title: 'Stay', module: ofRecords }, (about) => optionsOf(store, about), {
      minimumUpgradeRate: [
        'Minimum Upgrade Rate',
        (offered) => amount(offered.flatMap((option) => option.estimatedSize ?? []).sort((a, b) => a - b)[0]),
      ],
    }),
    tokenTable('payee', { title: 'Payee', module: ofRecords }, ({ payee }) => payee, personTable(store)),
    tokenTable(
      'company',
      { title: 'Company', module: ofRecords },
      ({ contact }) => companies(store).get(contact?.companyId ?? 0),
      companyTable,
    ),
    tokenTable(
      'room',
      { title: 'Room', module: ofRooms },
      ({ room }) => (room?.LocationNumber === noRoom ? null : room),
      {
        number: ['Room Number', (room) => room.LocationNumber],
        description: ['Room Description', (room) => room.LocationDescription],
        type: ['Room Type', (room) => typeName(room.roomTypeId)],
      },
    ),
    tokenTable('building', { title: 'Building Info', module: ofRooms }, building, {
      name: ['Building Name', (value) => value.valuename],
    }),
    tokenTable(
      'building',
      { title: 'Building Info', module: ofRooms },
      (about) => building(about)?.address,
      addressTable,
    ),
    tokenTable('option', { title: 'Option Fields', module: ofRecords }, ({ option }) => option, {
      status: [
        'Status',
        (option) => optionStatuses.find(({ dealStatusId }) => dealStatusId === option.statusId)?.dealStatusName,
      ],
      openedDate: ['Opened', (option) => day(option.openedDate)],
      expirationDate: ['Expires', (option) => day(option.expirationDate)],
      rate: ['Rate', (option) => amount(option.estimatedSize)],
      rateType: [
        'Rate Type',
        (option) => leaseRateTypes.find((type) => type.leaseratetypeId === option.leaseratetypeId)?.leaseratetypeName,
      ],
      notes: ['Notes', (option) => option.notes],
    }),
    tokenTable('sender', { title: 'Sender' }, ({ sender }) => sender, {
      name: ["Sender's Name", (user) => fullName(store, user.id)],
      username: ["Sender's Email", (user) => user.username],
      mobile: ["Sender's Phone", (user) => user.mobile],
    }),
    tokenTable('customer', { title: 'General' }, (about) => about, {
      name: ['Property Name', ({ customer }) => customer.name],
      today: ["Today's Date", ({ customer }) => day(dayIn(customer.timeZone))],
    }),
  ];
}
