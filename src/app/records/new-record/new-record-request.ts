import { ModuleId } from '../../labels/label.model';
import { utcMidnight } from '../../shared/dates/days';
import { asText } from '../../shared/forms/draft';
import { changes } from '../../shared/forms/sent-values';
import type { RecordData } from '../open-record.model';
import { labelValue, type RecordLabelValue } from '../record-form/label-entries';
import { formValues, type RecordField, type RecordValues, sentValues } from '../record-form/record-form';
import type { StayRecord } from '../record.model';

/** Personal fields. They are not copied when a copied stay is for another person. */
const ofPerson = [
  ...(['guestTitle', 'middleName', 'dateOfBirth'] as const),
  ...(['address1_home', 'city_home', 'state_home', 'postal_home', 'country_home'] as const),
  ...(['MobilePhone', 'mobilePhone2', 'mobilePhone3', 'email'] as const),
  ...(['activeStatus', 'defaultNotificationTypeId'] as const),
] satisfies RecordField[];
const knownOfPerson = [
  ...(['mobileVerificationStatusId', 'mobileVerificationStatusId2', 'mobileVerificationStatusId3'] as const),
  ...(['cctype', 'ccdigits', 'ccexp', 'stripeCustomer', 'worldNetStoreCardRef'] as const),
  ...(['stripeBankAccount', 'linkedPayeeHasCC'] as const),
  ...(['loyaltyStatusDescription', 'tags'] as const),
] satisfies (keyof StayRecord)[];

/**
 * Builds the request that creates a record. The values of the form override those of the copied stay. Empty fields are left
 * out.
 */
export function newRecord(
  values: RecordValues,
  copied: RecordData,
  labels: RecordLabelValue[],
): Record<string, unknown> {
  const dateOfBirth = values.dateOfBirth && utcMidnight(values.dateOfBirth);
  return {
    ...copied,
    ...changes({ ...sentValues(values), dateOfBirth }, copied),
    ...(copied.customerGuestInstanceId && {
      customerguestinstanceId: null,
      customerGuestInstanceId: null,
      guestMasterId: copied.GuestMasterId,
    }),
    labels: labels.map((label) => ({
      isguestinstance: label.isguestinstance,
      moduleId: ModuleId.stay,
      tagId: label.tagId,
      tagValueTypeId: label.tagValueTypeId,
      tagvalue: labelValue(label),
    })),
  };
}

/**
 * Prepares both arguments of `newRecord` for a copy that is for another person. Personal data of the first guest is removed,
 * unless the user has changed it in the form.
 */
export function forAnother(values: RecordValues, copied: RecordData): [RecordValues, RecordData] {
  const theirs = formValues(copied);
  const kept = ofPerson.filter((name) => asText(values[name]) === asText(theirs[name]));
  const ids = ['GuestMasterId', 'guestMasterId', 'guestmasterId'];
  const gone = new Set<string>([...ofPerson, ...knownOfPerson, ...ids, 'asLoaded']);
  return [
    { ...values, ...Object.fromEntries(kept.map((name) => [name, null])) },
    Object.fromEntries(Object.entries(copied).filter(([name]) => !gone.has(name))) as RecordData,
  ];
}
