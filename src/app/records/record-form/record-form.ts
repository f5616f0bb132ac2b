import { FormGroup, type ValidatorFn } from '@angular/forms';
import type { DateTime } from 'luxon';

import { listedIds } from '../../core/stored-values.model';
import { dayText, pickedDay } from '../../shared/dates/days';
import { optional } from '../../shared/forms/controls';
import type { RecordData } from '../open-record.model';

/**
 * The form for a stay and its contact. The controls have the names of the record's fields. Dates are `DateTime` values, as date
 * fields need them.
 */
export const recordForm = () =>
  new FormGroup({
    firstName: optional(),
    middleName: optional(),
    lastName: optional(),
    guestTitle: optional(),
    dateOfBirth: optional<DateTime>(),
    address1_home: optional(),
    city_home: optional(),
    state_home: optional(),
    postal_home: optional(),
    country_home: optional(),
    MobilePhone: optional(),
    mobilePhone2: optional(),
    mobilePhone3: optional(),
    email: optional(),
    activeStatus: optional<number>(),
    sendMessages: optional<boolean>(),
    defaultNotificationTypeId: optional<number>(),
    companyId: optional<number>(),
    contactType: optional<number[]>(),
    customerTabletid: optional<number>(),
    locationNumber: optional(),
    roomType: optional<number>(),
    SessionStartDate: optional<DateTime>(),
    numberOfDays: optional<number>(),
    SessionEndDate: optional<DateTime>(),
    statusflag: optional<number>(),
    checkouttime: optional(),
    confirmationNumber: optional(),
    instanceTypeId: optional<number>(),
    unbrandedConcierge: optional<boolean>(),
    guestName: optional(),
    masterguestinstanceId: optional<number>(),
  });

export type RecordForm = ReturnType<typeof recordForm>;
export type RecordField = keyof RecordForm['controls'];
export type RecordValues = ReturnType<RecordForm['getRawValue']>;
export type RecordRules = Partial<Record<RecordField, ValidatorFn | ValidatorFn[]>>;

const days = ['dateOfBirth', 'SessionStartDate', 'SessionEndDate'] as const;
const switches = ['sendMessages', 'unbrandedConcierge'] as const;

/** Converts a record into values of the form. Missing fields become null. */
export function formValues(record: RecordData): RecordValues {
  const known = record as Record<string, unknown>;
  const values = Object.fromEntries(Object.keys(recordForm().controls).map((name) => [name, known[name] ?? null]));
  for (const name of days) values[name] = pickedDay(known[name] as string);
  for (const name of switches) values[name] = Boolean(Number(known[name] ?? 0));
  values['contactType'] = record.contactType ?? listedIds(record.contactTypes);
  return values as RecordValues;
}

/** Converts the form's values for a request: dates become "YYYY-MM-DD". */
export function sentValues(values: RecordValues) {
  const { dateOfBirth, SessionStartDate, SessionEndDate, ...others } = values;
  const text = (day: DateTime | null) => day && dayText(day);
  return {
    ...others,
    dateOfBirth: text(dateOfBirth),
    SessionStartDate: text(SessionStartDate),
    SessionEndDate: text(SessionEndDate),
  };
}

/** Applies validators to the shown fields, and removes them from hidden ones, where the user couldn't correct a mistake. */
export function setRules(form: RecordForm, rules: RecordRules, shown: ReadonlySet<RecordField>): void {
  for (const [name, rule] of Object.entries(rules) as [RecordField, ValidatorFn | ValidatorFn[]][]) {
    const control = form.controls[name];
    // Adds to the existing validators instead of replacing them, because the field components have added their own.
    if (shown.has(name)) control.addValidators(rule);
    else control.removeValidators(rule);
    control.updateValueAndValidity();
  }
}
