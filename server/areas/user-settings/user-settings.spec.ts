/*
 * Checks against a running test server that saving settings changes the account of the signed-in
 * user, even when the body names someone else, and that unknown values are refused. Both tests
 * share one server, so what the first one stores is still there during the second.
 */
import { afterAll, expect, test } from 'vitest';

import type { UserConfigEntry } from '../../../src/app/core/session/session.model.ts';
import { users } from '../../platform/accounts.ts';
import { startTestServer } from '../../test-client.ts';

const running = await startTestServer();
afterAll(running.close);

test('users can change only their own settings', async () => {
  const me = running.as('frontdesk@demo.test');
  const other = running.as('manager@demo.test').user;
  const groups = (await me.call<{ groupId: number }[]>('/user/getConfigureGroupLable', {})).data.map(
    ({ groupId }) => groupId,
  );

  // This call and the next name the other user in `userId`, which must have no effect on that
  // account.
  await me.call('/userConfig/set', { userConfigKeyId: 2, userConfigValue: false, userId: other.id });
  await me.call('/userSettings/', { notificationFlag: false, channelPref: 2, userId: other.id });
  await me.call('/user/saveUserLanguage', { languageCode: 'de' });
  await me.call('/user/saveAvailableUntil', { availableUntil: '2030-01-02T03:04:00Z' });
  await me.call('/user/saveAvailableFor', { availableFor: groups.slice(0, 2) });

  const stored = (id: number) => users(running.server.store).get(id)!;
  // Stored forms differ from the sent ones: false becomes 0, the time gains milliseconds, and the
  // group ids become one text joined by commas.
  expect(stored(me.user.id)).toMatchObject({
    notificationFlag: 0,
    channelPref: 2,
    languageCode: 'de',
    availableUntil: '2030-01-02T03:04:00.000Z',
    availableFor: groups.slice(0, 2).join(','),
  });
  // The whole record is compared, not just the fields sent above.
  expect(stored(other.id)).toEqual(other);
  const settings = (await me.call<UserConfigEntry[]>(`/userConfig/get/${other.id}`)).data;
  expect(settings.map(({ userConfigValue }) => userConfigValue)).toEqual(['1', '0']);
});

test.each([
  ['/userConfig/set', { userConfigKeyId: 99, userConfigValue: true }],
  ['/userSettings/', { notificationFlag: true, channelPref: 44 }],
  ['/user/saveUserLanguage', { languageCode: 'xx' }],
  ['/user/saveAvailableUntil', { availableUntil: 'soon' }],
  ['/user/saveAvailableFor', { availableFor: [999] }],
])('%s refuses unknown values', async (path, body) => {
  const { status, error } = await running.as('admin@demo.test').call(path, body);
  // The range tells a refusal from a failure of the server, which would answer with 500 or more.
  expect(status).toBeGreaterThanOrEqual(400);
  expect(status).toBeLessThan(500);
  expect(error).toBeTruthy();
});
