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

type Table<T> = Parameters<typeof tokenTable<T>>[3];

const day = (stored: string | null | undefined) => stored && shownDay(stored);
const amount = (value: number | null | undefined) =>
  value?.toLocaleString('en-US', { minimumFractionDigits: 2, maximumFractionDigits: 2 });

/** The placeholders for a contact. They can also follow the colon of a label whose value is a contact. */
export const personTable = (store: Store): Table<Contact> => ({
  guestTitle: ['Title', (one) => one.guestTitle],
  firstName: ['First Name', (one) => one.firstName],
  middleName: ['Middle Name', (one) => one.middleName],
  lastName: ['Last Name', (one) => one.lastName],
  name: ['Full Name', personName],
  email: ['Email', (one) => one.email],
  MobilePhone: ['Phone 1', (one) => one.MobilePhone],
  mobilePhone2: ['Phone 2', (one) => one.mobilePhone2],
  mobilePhone3: ['Phone 3', (one) => one.mobilePhone3],
  dateOfBirth: ['Date of Birth', (one) => day(one.dateOfBirth)],
  address1_home: ['Address', (one) => one.address1_home],
  city_home: ['City', (one) => one.city_home],
  state_home: ['State', (one) => one.state_home],
  postal_home: ['Zip Code', (one) => one.postal_home],
  country_home: ['Country', (one) => one.country_home],
  companyname: ['Company', (one) => companies(store).get(one.companyId ?? 0)?.companyname],
  statusFlagDescc: ['Contact Status', (one) => contactStatusName(one.statusId)],
});

const addressTable: Table<AddressRecord> = {
  streetAddress1: ['Address 1', (one) => one.streetAddress1],
  streetAddress2: ['Address 2', (one) => one.streetAddress2],
  streetAddress3: ['Address 3', (one) => one.streetAddress3],
  streetAddress4: ['Address 4', (one) => one.streetAddress4],
  city: ['City', (one) => one.city],
  state: ['State', (one) => one.state],
  postal: ['Zip Code', (one) => one.postal ?? one.zip],
};

/** The placeholders for a company. They can also follow the colon of a label whose value is a company. */
export const companyTable: Table<Company> = {
  companyname: ['Company Name', (one) => one.companyname],
  buildingName: ['Building Name', (one) => one.buildingName],
  ...addressTable,
  companyTaxRate: ['Tax Rate', (one) => one.companyTaxRate],
  bookingCode: ['Booking Code', (one) => one.bookingCode],
};

export const buildingAbout = (store: Store, { room }: About) => findBuilding(store, room);

const ofRecords = [1, 2, 3, 6];
const ofRooms = [...ofRecords, 5];

/** A letter to a guest who has left early names that day. A document names what was booked. */
const shownDeparture = ({ about, ...stay }: Stay & { about: About }): string =>
  about.isDocument ? stay.departure : lastDayOf(stay);

/** Placeholders for the fields of the stay, its people, its room and its options. */
export function recordTokens(store: Store): TokenGroup[] {
  const building = (about: About) => buildingAbout(store, about);
  const typeName = (id: number | null | undefined) => roomTypes(store).get(id ?? 0)?.roomTypeName;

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
        (offered) => amount(offered.flatMap((one) => one.estimatedSize ?? []).sort((one, other) => one - other)[0]),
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
      name: ['Building Name', (one) => one.valuename],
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
        (one) => optionStatuses.find(({ dealStatusId }) => dealStatusId === one.statusId)?.dealStatusName,
      ],
      openedDate: ['Opened', (one) => day(one.openedDate)],
      expirationDate: ['Expires', (one) => day(one.expirationDate)],
      rate: ['Rate', (one) => amount(one.estimatedSize)],
      rateType: [
        'Rate Type',
        (one) => leaseRateTypes.find((type) => type.leaseratetypeId === one.leaseratetypeId)?.leaseratetypeName,
      ],
      notes: ['Notes', (one) => one.notes],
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
