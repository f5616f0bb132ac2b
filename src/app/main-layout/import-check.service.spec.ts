import { needsPassword } from './import-check.service';

const run = { successfullLogin: 0, startdate: '2026-03-02T01:00:00Z', passwordUpdated: '2026-01-01T00:00:00Z' };

it.each([
  ['a refused old password', run, true],
  ['a run that signed in', { ...run, successfullLogin: 1 }, false],
  ['a password changed since', { ...run, passwordUpdated: '2026-03-02T08:00:00Z' }, false],
  ['an unknown time of change', { ...run, passwordUpdated: null }, false],
])('%s', (_case, entry, expected) => {
  expect(needsPassword(entry)).toBe(expected);
});
