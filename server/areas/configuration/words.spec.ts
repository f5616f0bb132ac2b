/*
 * Checks the replaceable words through a running test server. The steps build on each other: an
 * administrator sets a word, then blanks it, and the list is fetched again after each save.
 */
import { afterAll, expect, test } from 'vitest';

import type { TranslationEntry, TranslationGroup } from '../../../src/app/core/translation.service.ts';
import { startTestServer } from '../../test-client.ts';

const running = await startTestServer();
afterAll(running.close);

test("an administrator can replace the console's words and restore them", async () => {
  const { call } = running.as('admin@other.test');
  const words = async () => (await call<TranslationEntry[]>('/configuration/translate/')).data;
  const groups = (await call<TranslationGroup[]>('/configuration/groupedTranslate/')).data;
  // Builds the request from all groups as they were fetched, with one value changed, so the other
  // words are sent with their old values.
  const change = (key: string, value: string) =>
    groups.map((group) => ({
      ...group,
      items: group.items.map((item) => (item.key === key ? { ...item, value } : item)),
    }));

  await call('/configuration/saveTranslate/', { groupedTranslate: change('guestAlt', 'Student') });
  expect(await words()).toContainEqual({ key: 'guestAlt', value: 'Student' });
  // A word that was set before survives the save of another one.
  expect(await words()).toContainEqual({ key: 'roomAlt', value: 'Apartment' });
  // A blank counts as empty, so the word is removed and not stored as a space.
  await call('/configuration/saveTranslate/', { groupedTranslate: change('guestAlt', ' ') });
  expect((await words()).some(({ key }) => key === 'guestAlt')).toBe(false);

  // The change doesn't show for the other administrator, and a front desk user is refused the
  // grouped list.
  expect((await running.as('admin@demo.test').call<TranslationEntry[]>('/configuration/translate/')).data).toEqual([]);
  expect((await running.as('frontdesk@demo.test').call('/configuration/groupedTranslate/')).status).toBe(403);
});
