import { FormControl, FormGroup, type ValidatorFn } from '@angular/forms';
import type { DateTime } from 'luxon';

import { dayText, pickedDay } from '../../shared/dates/days';
import type { RecordData } from '../open-record.model';

const field = <T>(value: T | null = null) => new FormControl<T | null>(value);

/** The fields of a stay and its contact that staff edit, under the names of the record. Days are held as date fields want them. */
export const recordForm = () =>
  new FormGroup({
    firstName: field<string>(),
    middleName: field<string>(),
    lastName: field<string>(),
    guestTitle: field<string>(),
    dateOfBirth: field<DateTime>(),
    address1_home: field<string>(),
    city_home: field<string>(),
    state_home: field<string>(),
    postal_home: field<string>(),
    country_home: field<string>(),
    MobilePhone: field<string>(),
    mobilePhone2: field<string>(),
    mobilePhone3: field<string>(),
    email: field<string>(),
    activeStatus: field<number>(),
    sendMessages: field<boolean>(),
    defaultNotificationTypeId: field<number>(),
    companyId: field<number>(),
    contactType: field<number[]>(),
    customerTabletid: field<number>(),
    locationNumber: field<string>(),
    roomType: field<number>(),
    SessionStartDate: field<DateTime>(),
    numberOfDays: field<number>(),
    SessionEndDate: field<DateTime>(),
    statusflag: field<number>(),
    checkouttime: field<string>(),
    confirmationNumber: field<string>(),
    instanceTypeId: field<number>(),
    unbrandedConcierge: field<boolean>(),
    guestName: field<string>(),
    masterguestinstanceId: field<number>(),
  });

export type RecordForm = ReturnType<typeof recordForm>;
export type RecordField = keyof RecordForm['controls'];
export type RecordValues = ReturnType<RecordForm['getRawValue']>;
export type RecordRules = Partial<Record<RecordField, ValidatorFn>>;

const days = ['dateOfBirth', 'SessionStartDate', 'SessionEndDate'] as const;
const switches = ['sendMessages', 'unbrandedConcierge'] as const;

/** A record as the form holds it; fields that the record doesn't have are empty. */
export function formValues(record: RecordData): RecordValues {
  const known = record as Record<string, unknown>;
  const values = Object.fromEntries(Object.keys(recordForm().controls).map((name) => [name, known[name] ?? null]));
  for (const name of days) values[name] = pickedDay(known[name] as string);
  for (const name of switches) values[name] = Boolean(Number(known[name] ?? 0));
  values['contactType'] = record.contactType ?? (record.contactTypes ?? '').split(',').filter(Boolean).map(Number);
  return values as RecordValues;
}

/** What the form holds, as requests carry it: days are "YYYY-MM-DD". */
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

/** Whether two values of a field mean the same; an emptied text is no value. */
export function sameValue(one: unknown, other: unknown): boolean {
  const plain = (value: unknown) => String(value ?? '');
  return plain(one) === plain(other);
}

/** Only fields that are shown have to follow their rule. */
export function setRules(form: RecordForm, rules: RecordRules, shown: ReadonlySet<RecordField>): void {
  for (const [name, rule] of Object.entries(rules) as [RecordField, ValidatorFn][]) {
    const control = form.controls[name];
    // The fields on the screen add rules of their own, which have to stay.
    if (shown.has(name)) control.addValidators(rule);
    else control.removeValidators(rule);
    control.updateValueAndValidity();
  }
}
