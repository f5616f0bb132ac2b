import type { RecordForm } from '../../../src/app/records/record-form/record-form.ts';
import { StayStatus } from '../../../src/app/records/stay-status.model.ts';
import { field, type FieldsOf } from '../../platform/fields.ts';
import { ownCompanies } from '../companies/companies.service.ts';
import { channel } from '../core/lists.service.ts';
import { ownLoyaltyStatuses } from '../loyalty/loyalty.service.ts';
import {
  contactStatuses,
  contactTypes,
  instanceTypes,
  stayStatuses,
  stayInWords,
  stays,
} from '../records/records.service.ts';
import { ownRooms, ownRoomTypes } from '../rooms/rooms.service.ts';

const line = field.text(300).optional();
const name = field.text(300).or('');
/** Null means that the user hasn't touched the switch. */
const toggle = field.flag().or(undefined);

/**
 * The fields of a contact that forms can edit. One line says how a field is read and stored, and how the history names it.
 * Lists and pages get the field too. The console shows it when it is in `recordForm`, in `shown-fields.ts` and in the template.
 */
export const contactFields = {
  guestTitle: line.titled('Title'),
  firstName: name.titled('First Name'),
  middleName: line.titled('Middle Name'),
  lastName: name.titled('Last Name'),
  dateOfBirth: field.day().optional().titled('Date of Birth'),
  address1_home: line.titled('Address'),
  city_home: line.titled('City'),
  state_home: line.titled('State'),
  postal_home: line.titled('Zip Code'),
  country_home: line.titled('Country'),
  MobilePhone: line.titled('Mobile Phone'),
  mobilePhone2: line.titled('Mobile Phone 2'),
  mobilePhone3: line.titled('Mobile Phone 3'),
  email: field.email().optional().titled('Email'),
  activeStatus: toggle.titled('Active Status', (active) => (active ? 'Active' : 'Inactive')),
  defaultNotificationTypeId: channel.optional().titled('Message Channel'),
  companyId: field.idOf(ownCompanies).optional().titled('Company'),
  sendMessages: toggle.titled('Send Messages'),
  contactTypes: field
    .list(field.choice(contactTypes, 'contacttypeId', 'contacttypename'))
    .sentAs('contactType')
    .titled('Contact Type'),
};

/** The phone numbers of a contact, each with the field that says whether it is verified. */
export const phoneFields = [
  ['MobilePhone', 'mobileVerificationStatusId'],
  ['mobilePhone2', 'mobileVerificationStatusId2'],
  ['mobilePhone3', 'mobileVerificationStatusId3'],
] as const;

/** The fields of a stay that forms can edit. */
export const stayFields = {
  roomId: field.idOf(ownRooms).optional().sentAs('customerTabletid').titled('Room'),
  roomTypeId: field.idOf(ownRoomTypes).optional().sentAs('roomType').titled('Room Type'),
  arrival: field.day().sentAs('SessionStartDate').titled('Arrival'),
  departure: field.day().sentAs('SessionEndDate').titled('Departure'),
  checkouttime: line.titled('Checkout Time'),
  confirmationNumber: name.titled('Confirmation #'),
  instanceTypeId: field.choice(instanceTypes, 'refInstanceTypeId', 'instanceTypeName').optional().titled('Type'),
  unbrandedConcierge: field.flag().titled('3rd party Reservation'),
} satisfies FieldsOf<
  // The same form edits the contact. A field that the compiler misses here can also belong to `contactFields`.
  Omit<RecordForm['controls'], keyof typeof contactFields>,
  | 'contactType'
  | 'customerTabletid'
  | 'locationNumber'
  | 'roomType'
  | 'SessionStartDate'
  | 'SessionEndDate'
  | 'numberOfDays'
  | 'statusflag'
  | 'guestName'
  | 'masterguestinstanceId'
>;

/** The status isn't in the forms: it has its own controls. */
export const stayStatus = field.choice(stayStatuses, 'statusflag', 'statusFlagDesc').titled('Status');
export const contactStatus = field.choice(contactStatuses, 'statusflag', 'statusFlagDesc').titled('Status');

/** The stay to which a sub tenant belongs. */
const masterId = field.id().titled('Master', (id, store) => stayInWords(store, stays(store).get(id)!));

/** All fields of a stay whose changes the history names. */
export const changeableFields = { ...stayFields, statusFlag: stayStatus, masterId };

/** The fields of a new stay: also a first status and some values that only a copied stay brings along. */
export const newStayFields = {
  ...stayFields,
  statusFlag: stayStatus.or(StayStatus.reserved).sentAs('statusflag'),
  rateCode: line.titled('Rate Code'),
  loyaltyStatusId: line
    .map((sent, asker) => ownLoyaltyStatuses.list(asker).find(({ description }) => description === sent)?.id ?? null)
    .sentAs('loyaltyStatusDescription'),
};
