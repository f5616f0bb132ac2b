import type { DateTime } from 'luxon';

import { pickedDay, today } from '../../shared/dates/days';
import type { ListedEmployee } from './employee.model';

/** A staff user as the page works with it. */
export interface EmployeeRecord extends Omit<ListedEmployee, 'availableFor' | 'expiration'> {
  security: NonNullable<ListedEmployee['security']>;
  password: null;
  availableFor: string[] | null;
  availableForVal: number[];
  expiration: DateTime | null;
  expired: 0 | 1;
}

export function employeeRecord(listed: ListedEmployee): EmployeeRecord {
  const availableFor = listed.availableFor ? listed.availableFor.split(',') : null;
  return {
    ...listed,
    password: null,
    security: listed.security ?? [],
    ...expiry(pickedDay(listed.expiration)),
    defaultNotificationTypeId: listed.defaultNotificationTypeId || 0,
    notificationFlag: listed.notificationFlag || 0,
    availableFor,
    availableForVal: idsIn(availableFor),
  };
}

/** The last day still counts. */
export const expiry = (expiration: DateTime | null): Pick<EmployeeRecord, 'expiration' | 'expired'> => ({
  expiration,
  expired: expiration && expiration < today() ? 1 : 0,
});

export const expiredLast = (users: EmployeeRecord[]): EmployeeRecord[] =>
  [...users].sort((one, other) => one.expired - other.expired);

/** The ids of a list in any of the server's forms: [4, 9], "4,9", `["4,9"]`, "[null]". */
export const idsIn = (list: string | (number | string)[] | null | undefined): number[] =>
  (String(list ?? '').match(/\d+/g) ?? []).map(Number);
