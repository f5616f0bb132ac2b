/*
 * Decides whether an employee may sign in, from the active flag and the expiration date.
 */
import { DateTime } from 'luxon';

import type { EmployeeRecord } from '../../core/users.service';

export const maySignIn = ({ activeFlag, expiration }: EmployeeRecord): boolean =>
  Number(activeFlag) === 1 && !hasExpired(expiration);

const neverExpires = '1899-11-30';

function hasExpired(expiration: string | null): boolean {
  if (!expiration || expiration.startsWith(neverExpires)) return false;
  const end = DateTime.fromISO(expiration);
  // A date without a time lasts until the end of its day.
  return end.isValid && (expiration.length > 10 ? end : end.endOf('day')) <= DateTime.now();
}
