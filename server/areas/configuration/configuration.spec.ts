/*
 * Tests the configuration endpoints by calling a running server as users of two customers. Each
 * test gets its own server, so saved options don't leak into the next one. Most tests read the
 * state, save something and read again, which also shows what must stay unchanged. The helpers
 * read the configuration in its two forms: the map for all users and the grouped options for
 * administrators.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';

import type {
  ConfigGroup,
  NavMenuItem,
  NewsOption,
  WebConciergeConfig,
} from '../../../src/app/administration/configuration/configuration.model.ts';
import type { CustomerConfigMap } from '../../../src/app/core/config.service.ts';
import { customers } from '../../platform/accounts.ts';
import { startTestServer, type TestServer } from '../../test-client.ts';

let running: TestServer;
let call: ReturnType<typeof running.as>['call'];
beforeEach(async () => {
  running = await startTestServer();
  call = running.as('admin@demo.test').call;
});
afterEach(() => running.close());

/**
 * Signs in as the given user, so that one test can compare what different customers and roles
 * receive.
 */
const mapOf = async (username: string) =>
  (await running.as(username).call<CustomerConfigMap>('/config/getConfigObject', {})).data;
const options = async () =>
  (await call<ConfigGroup[]>('/configuration/getGroupedConfig')).data.flatMap(({ config }) => config);
/**
 * The sent `CustomerId` must have no influence: the tests expect the option at customer 1, to whom
 * the signed-in administrator belongs.
 */
const save = (configKey: string, value: unknown) =>
  call('/configuration/saveConfigOption', { configKey, value, CustomerId: 2 });

test('saved options reach only the consoles of the same customer, and a secret only as "set"', async () => {
  // Read before saving, to be compared at the end with what the other customer gets then.
  const other = await mapOf('admin@other.test');
  await save('UI_ENABLEFAX', true);
  await save('DEAL_EXPIRATION_DAYS', null);
  await save('SETTINGS_CUSTOMMESSAGE_CHANNELOVERRIDE', '3');
  await save('SETTINGS_AIG_TOKEN', 'very-secret');
  const map = await mapOf('frontdesk@demo.test');
  // Values arrive converted: true as 1 and the text '3' as the number 3. The secret's 1 only says
  // that it is set.
  expect(map).toMatchObject({
    UI_ENABLEFAX: { value: 1 },
    SETTINGS_CUSTOMMESSAGE_CHANNELOVERRIDE: { value: 3 },
    SETTINGS_AIG_TOKEN: { value: 1 },
  });
  // Saving null removes the option instead of storing an empty value.
  expect(map).not.toHaveProperty('DEAL_EXPIRATION_DAYS');
  expect(await mapOf('admin@other.test')).toEqual(other);
});

test("a secret is stored as a digest, and saving its placeholder dots doesn't change it", async () => {
  const key = 'SETTINGS_AIG_TOKEN';
  const stored = () => customers(running.server.store).get(1)!.config[key];
  await save(key, 'very-secret');
  // `stored` looks into the store directly, whereas `value` is what the administrator's form
  // shows. Neither may contain the plain secret.
  const [before, { value }] = [stored(), (await options()).find(({ configKey }) => configKey === key)!];
  expect(JSON.stringify([before, value])).not.toContain('very-secret');
  await save(key, value);
  // Placeholder dots with something typed behind them are neither the old secret nor a new one, so
  // they are refused.
  expect((await save(key, `${String(value)}x`)).status).toBe(400);
  expect(stored()).toBe(before);
  // An empty text is the way to remove a secret, after which its key is gone from the map.
  await save(key, '');
  expect(await mapOf('frontdesk@demo.test')).not.toHaveProperty(key);
});

test('every option can be saved unchanged, and a value of the wrong type is refused', async () => {
  const before = await options();
  // Options whose type starts with `qb` are left out, as they belong to the accounting connection;
  // `QB_ACCESS` is among the refused keys below. `expect.soft` goes on after a failure, so one run
  // names every faulty option.
  for (const option of before.filter(({ dataType }) => !dataType.startsWith('qb'))) {
    expect.soft((await call('/configuration/saveConfigOption', option)).error, option.configKey).toBeUndefined();
  }
  const wrong = {
    SETTINGS_TASK_DUETIME: '25:00',
    DEAL_EXPIRATION_DAYS: 1.5,
    PAYMENT_GATEWAY: 9,
    'SETTINGS.GROUPEMAIL': 'the front desk',
    QB_ACCESS: 1,
    UNKNOWN: 1,
  };
  for (const [key, value] of Object.entries(wrong)) expect.soft((await save(key, value)).status, key).toBe(400);
  // Neither the unchanged values nor the refused ones may have altered anything.
  expect(await options()).toEqual(before);
});

test('navigation entries that are missing in a new order keep their places', async () => {
  const keys = async () => (await call<NavMenuItem[]>('/concierge/getCustomerNav')).data.map(({ key }) => key);
  const [first, second, third, ...rest] = await keys();
  // Only the third and first entries are sent. They share out the places 1 and 3 in their new
  // order, and the second stays between them.
  await call('/configuration/saveSortedNav', { sortData: [third, first].map((key) => ({ key, groupd: 1 })) });
  expect(await keys()).toEqual([third, second, first, ...rest]);

  expect((await call('/navGroups/update', { navGroupId: null, navGroupTitle: 'Rest' })).status).toBe(400);
  // A group of another customer is answered with 404, as if it didn't exist.
  const foreign = await running
    .as('admin@other.test')
    .call('/navGroups/update', { navGroupId: 1, navGroupTitle: 'Ours' });
  expect(foreign.status).toBe(404);
});

test('saving the style or the news changes only the sent values', async () => {
  const style = async () => (await call<WebConciergeConfig[]>('/concierge/getConfig')).data[0]!;
  const news = async () => (await call<NewsOption[]>('/news/getNewsOptions')).data;
  const [before, sources] = [await style(), await news()];
  // Only `rating` may change within `homeDisplay`. The empty object must leave `checkinDisplay`
  // alone, while null is a real value that replaces `navColor`.
  await call('/config/saveWebappConfig', { homeDisplay: '{"rating":true}', checkinDisplay: '{}', navColor: null });
  await call('/news/saveNewsOptions', { configData: [] });
  const homeDisplay = JSON.stringify({ ...(JSON.parse(before.homeDisplay!) as object), rating: true });
  expect(await style()).toEqual({ ...before, homeDisplay, navColor: null });
  expect(await news()).toEqual(sources);
});

test('the accounting system is connected on a page of another origin, whose address works only once', async () => {
  // The option for disconnecting is offered only while a connection exists, so its presence tells
  // the state.
  const isConnected = async () => (await options()).some(({ dataType }) => dataType === 'qbDisconnect');
  const answer = async (choice: string) => {
    const { authURI } = (await call<{ authURI: string }>('/qbConnection/quickbookauthUri', {})).data;
    expect(new URL(authURI).origin).not.toBe(running.address);
    // Without `manual`, fetch would follow the redirect and its `location` could not be checked.
    const post = () => fetch(`${authURI}/${choice}`, { method: 'POST', redirect: 'manual' });
    expect((await post()).headers.get('location')).toBe(`${running.address}/main/administration/configuration`);
    // The same address a second time must fail, whichever choice was made first.
    expect((await post()).status).toBe(404);
  };
  // Starts from a known state, so that the result after `deny` doesn't depend on the sample data.
  await call('/qbConnection/qbDisconnect', {});
  await answer('deny');
  expect(await isConnected()).toBe(false);
  await answer('allow');
  expect(await isConnected()).toBe(true);
});
