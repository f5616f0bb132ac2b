/*
 * Decides which fields of a record a user gets and whether saving is allowed. Two independent
 * filters exist for fields: the customer's settings yield lists of personal and stay fields, and
 * the visibility rules are asked about one field at a time. Neither applies the other, so a caller
 * that needs both must combine them. Saving is allowed unless a setting forbids it and the user's
 * `configOverride` isn't 1.
 */
import type { ConfigService } from '../../core/config.service';
import type { StandardFieldVisibility } from '../../labels/visibility/field-visibility.service';
import type { RecordField } from './record-form';

/** The fields that visibility rules can hide, with their names in these rules. */
const ruledFields: Partial<Record<RecordField, string>> = {
  firstName: 'firstName',
  middleName: 'middleName',
  lastName: 'lastName',
  dateOfBirth: 'dateOfBirth',
  address1_home: 'homeaddress1',
  city_home: 'homecity',
  state_home: 'homestate',
  postal_home: 'homepostal',
  country_home: 'homecountry',
  MobilePhone: 'phone',
  mobilePhone2: 'phone2',
  mobilePhone3: 'phone3',
  email: 'email',
  customerTabletid: 'room',
  roomType: 'roomTypeCode',
  SessionStartDate: 'arrivalDate',
  SessionEndDate: 'departureDate',
  checkouttime: 'checkouttime',
  confirmationNumber: 'confirmationNumber',
};

const personAddress: RecordField[] = ['address1_home', 'city_home', 'state_home', 'postal_home', 'country_home'];

/** The personal fields that the customer's settings allow. */
export function personFields(config: ConfigService): RecordField[] {
  const when = (condition: boolean, ...fields: RecordField[]) => (condition ? fields : []);
  // Hiding contact details outweighs the settings for further phones: with it on, `mobilePhone2`
  // stays out even if `UI_GUESTMANAGER_PHONE2` is on.
  const reach = !config.isOn('UI_GUESTMANAGER_HIDECONTACT');
  // A condition that fails yields an empty array, so spreading it adds nothing and leaves no gaps.
  // The four name fields don't depend on settings.
  return [
    ...(['firstName', 'middleName', 'lastName', 'guestTitle'] as const),
    ...when(config.isOn('UI_GUESTMANAGER_DATEOFBIRTH'), 'dateOfBirth'),
    ...when(config.isOn('UI_GUESTMANAGER_ADDRESS'), ...personAddress),
    ...when(reach, 'MobilePhone', 'email'),
    ...when(reach && config.isOn('UI_GUESTMANAGER_PHONE2'), 'mobilePhone2'),
    ...when(reach && config.isOn('UI_GUESTMANAGER_PHONE3'), 'mobilePhone3'),
  ];
}

/** The fields of the stay that the customer's settings allow. */
export function stayFields(config: ConfigService): RecordField[] {
  // Accepts any value as the condition and tests whether it is truthy, so the results of both
  // `check` and `isOn` can be passed.
  const when = (condition: unknown, field: RecordField) => (condition ? [field] : []);
  return [
    ...(['SessionStartDate', 'SessionEndDate', 'confirmationNumber'] as const),
    ...when(config.check('UI_GUESTMANAGER_ROOMNUM'), 'customerTabletid'),
    ...when(config.check('UI_GUESTMANAGER_ROOMTYPE'), 'roomType'),
    ...when(config.isOn('UI_GUESTMANAGER_CHECKOUT'), 'checkouttime'),
    ...when(config.check('UI_GUESTMANAGER_UNBRANDEDCONCIERGE'), 'unbrandedConcierge'),
  ];
}

/**
 * A field without an entry in `ruledFields`, such as `guestTitle`, can't be hidden by rules and is
 * always visible. For the others, `visibility` must contain the rule's name, which can differ from
 * the field's: `city_home` is looked up as `homecity`.
 */
export function isVisible(field: RecordField, visibility: StandardFieldVisibility): boolean {
  const name = ruledFields[field];
  return !name || visibility[name]!.visible;
}

/** Whether this user may save records. The customer can forbid it to all users except some. */
export const mayUpdate = (config: ConfigService, { configOverride }: { configOverride: unknown }): boolean =>
  !config.check('SETTINGS_DISABLEGUESTUPDATE') || Number(configOverride) === 1;
