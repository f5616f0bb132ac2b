/*
 * Checks when a log entry calls for a new password: the sign-in failed, and the password is known
 * to have last changed before that import started.
 */
import { needsPassword } from './import-check.service';

/**
 * Warns as it stands; the other rows change one field each.
 */
const run = { successfullLogin: 0, startdate: '2026-03-02T01:00:00Z', passwordUpdated: '2026-01-01T00:00:00Z' };

it.each([
  ['warns if the password was refused and has not been changed since', run, true],
  ["doesn't warn if the import could sign in", { ...run, successfullLogin: 1 }, false],
  ["doesn't warn if the password has been changed since", { ...run, passwordUpdated: '2026-03-02T08:00:00Z' }, false],
  ["doesn't warn if it isn't known when the password was changed", { ...run, passwordUpdated: null }, false],
])('%s', (_case, entry, expected) => {
  expect(needsPassword(entry)).toBe(expected);
});
