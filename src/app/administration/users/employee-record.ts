/*
 * Converts staff users from the server's format to the one that the user list and form work with.
 * `employeeRecord` fills gaps and derives values, `expiry` decides whether an account has expired,
 * and `expiredLast` orders the result by that.
 */
import type { DateTime } from 'luxon';

import { listedIds } from '../../core/stored-values.model';
import { pickedDay, today } from '../../shared/dates/days';
import type { ListedEmployee } from './employee.model';

/** A staff user in the format that the user page needs. */
export interface EmployeeRecord extends Omit<ListedEmployee, 'availableFor' | 'expiration'> {
  security: NonNullable<ListedEmployee['security']>;
  password: null;
  availableFor: string[] | null;
  availableForVal: number[];
  expiration: DateTime | null;
  /**
   * A number, because `expiredLast` subtracts these values.
   */
  expired: 0 | 1;
}

export function employeeRecord(listed: ListedEmployee): EmployeeRecord {
  // For example, "3,7" becomes ["3", "7"]. Null and empty text both become null.
  const availableFor = listed.availableFor ? listed.availableFor.split(',') : null;
  return {
    ...listed,
    password: null,
    security: listed.security ?? [],
    ...expiry(pickedDay(listed.expiration)),
    defaultNotificationTypeId: listed.defaultNotificationTypeId || 0,
    notificationFlag: listed.notificationFlag || 0,
    availableFor,
    availableForVal: listedIds(availableFor),
  };
}

/** The expiry of a user account. The last day itself is still valid. */
export const expiry = (expiration: DateTime | null): Pick<EmployeeRecord, 'expiration' | 'expired'> => ({
  expiration,
  expired: expiration && expiration < today() ? 1 : 0,
});

/**
 * Sorts a copy, because `sort` changes its array. Users with the same state keep their order.
 */
export const expiredLast = (users: EmployeeRecord[]): EmployeeRecord[] =>
  [...users].sort((a, b) => a.expired - b.expired);
