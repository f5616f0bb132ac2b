/*
 * Checks the service endpoints through calls to one test server, comparing both their answers and
 * the records in its store. The tests share that store and build on each other: what one adds or
 * reorders is still there for the next, like the sauna with a label filter, which is not removed.
 * Names such as Laundry and ids such as 1 come from the sample data, so a change there can break
 * expectations here.
 */
import { DateTime } from 'luxon';
import { afterAll, expect, test } from 'vitest';

import { newOptionId, type ServiceItem } from '../../../src/app/guest-services/service.model.ts';
import { startTestServer } from '../../test-client.ts';
import { labels } from '../labels/labels.service.ts';
import { posts } from '../posts/posts.service.ts';
import { listedHour } from './hours.ts';
import {
  serviceCategories,
  serviceFamilies,
  serviceItemOptions,
  serviceItems,
  serviceOptions,
} from './services.service.ts';

const { server, as, close } = await startTestServer();
afterAll(close);
const { store } = server;
const { call } = as('admin@demo.test');

const listed = async () => (await call<ServiceItem[]>('/services/serviceItemsByProvider')).data;
/**
 * Looks through the services of all customers and takes the first with this name. An unknown name
 * throws here, before any request is sent.
 */
const idOf = (name: string) => serviceItems(store).by('ServiceName', name)[0]!.id;
/**
 * The form keeps only the UTC hours of the two times, 14 and 23. The availability has to be 1,
 * because otherwise an order would be refused for that reason and not for the label filter.
 */
const sauna = {
  serviceName: 'Sauna',
  serviceDesc: 'For an hour',
  serviceType: '1',
  serviceStartTime: '1970-01-01T14:00:00.000Z',
  serviceEndTime: '1970-01-01T23:00:00.000Z',
  serviceAvailability: 1,
};
const add = async (more: object) =>
  (await call<{ insertId: number }>('/services/addServiceItem', { ...sauna, ...more })).data.insertId;

// In the first case it is still 14 January in New York, and in the second the clocks go back there
// on that day. In the third it is already 2 July in Auckland, and the fourth zone is five and a
// half hours ahead of UTC.
test.each([
  ['America/New_York', '2031-01-15T03:00Z'],
  ['America/New_York', '2031-11-02T12:00Z'],
  ['Pacific/Auckland', '2031-07-01T23:30Z'],
  ['Asia/Kolkata', '2031-07-01T00:10Z'],
])('in %s at %s, the console shows the hour that was chosen', (zone, moment) => {
  const now = DateTime.fromISO(moment, { zone: 'utc' });
  // Repeats what the console does with a listed time. The minute matters in Kolkata: 7:00 there is
  // 01:30 UTC, and without the 30 minutes the console would show 6:30.
  const shown = (stored: number) => {
    const { hour, minute } = DateTime.fromISO(listedHour(stored, zone, now), { zone: 'utc' });
    return now.set({ hour, minute }).setZone(zone).hour;
  };
  // The late hours need another local day in New York. On 2 November, 23:00 is 04:00 UTC on the
  // 3rd, so the result is 23:00 of the day before, which is 03:00 UTC on the 2nd.
  const hours = [0, 1, 7, 14, 18, 20, 23];
  expect(hours.map(shown)).toEqual(hours);
});

test('a category of another customer is ignored, and an update adds no options', async () => {
  const theirs = serviceCategories(store).by('customerId', 2)[0]!.id;
  // The same list goes with both requests. If the update stored it as well, the service would end
  // up with two option links.
  const serviceItemOptionsSent = [{ refServiceItemOptionId: 1, value: 3, selectLimit: '0', isOptionAvailable: '1' }];
  const id = await add({ refServiceCategoryId: String(theirs), serviceItemOptions: serviceItemOptionsSent });
  await call('/services/updateServiceItem', {
    ...sauna,
    id: String(id),
    serviceValue: '9.5',
    serviceItemOptions: serviceItemOptionsSent,
  });
  expect(serviceItems(store).get(id)).toMatchObject({ refServiceCategoryId: null, ServiceValue: 9.5, startHour: 14 });
  expect(serviceItemOptions(store).by('serviceItemId', id)).toHaveLength(1);

  await call('/services/removeServiceItem', { serviceId: id });
  expect(serviceItemOptions(store).by('serviceItemId', id)).toEqual([]);
});

test('a deleted service is removed from posts', async () => {
  const [gone, kept] = [{ serviceItemId: await add({}) }, { serviceItemId: idOf('Laundry') }];
  // Written straight to the store, so that the post refers to both services before one of them is
  // deleted.
  posts(store).update(1, { services: [gone, kept] });
  await call('/services/removeServiceItem', { serviceId: gone.serviceItemId });
  expect(posts(store).get(1)!.services).toEqual([kept]);
});

test('a label filter is stored exactly as sent and decides who can order', async () => {
  const { id: tagId } = labels(store).find((label) => label.customerId === 1 && label.tagValueTypeId === 2)!;
  // No stay has this value, so the filter has to keep the sauna from being ordered even though it
  // is available.
  const tagFilterLines = [{ tagId, tagValueTypeId: 2, valueOperatorId: 0, valuestring: 'Nobody At All' }];
  const id = await add({ tagFilterLines });
  expect((await call(`/services/getTagFilterLines?serviceId=${id}`)).data).toMatchObject(tagFilterLines);
  const order = { customerGuestInstanceId: 42, orders: [{ serviceItemId: id }] };
  expect((await call('/concierge/PlaceOrder', order)).error).toBe('Sauna is not on offer');
});

test('services are sorted by category and then by their own order', async () => {
  await call('/services/updateServiceItemOrder', { IdList: ['Laundry', 'Extra towels', 'Extra cleaning'].map(idOf) });
  // Category 2 is Your room and 1 is Housekeeping. The list then begins with the four services of
  // Your room, so the slice from 2 covers its last two and the three reordered ones.
  await call('/services/updateServiceCategoryOrder', { IdList: [2, 1] });
  expect((await listed()).slice(2, 7).map(({ ServiceName }) => ServiceName)).toEqual([
    'Air conditioner',
    'Other',
    'Laundry',
    'Extra towels',
    'Extra cleaning',
  ]);
});

test('a new option never gets the id that the console uses for new options', async () => {
  // Makes newOptionId the next id to be given out. The endpoint has to drop the option that gets
  // it and insert another one, which gets the id after it.
  serviceOptions(store).insert({ id: newOptionId - 1, customerId: 1, name: 'Towel', description: '' });
  const { data } = await call<{ insertId: number }>('/services/addServiceItemOptions', { name: 'Robe' });
  expect(data.insertId).toBe(newOptionId + 1);
});

test('services of other customers and duplicates are refused', async () => {
  const other = as('admin@other.test').call;
  const serviceId = idOf('Laundry');
  const answers = await Promise.all([
    other('/services/removeServiceItem', { serviceId }),
    other('/services/removeServiceItemOptions', { serviceItemOptionId: 1 }),
    other('/services/updateServiceItemOrder', { IdList: [serviceId] }),
    other('/services/addServiceItem', { ...sauna, serviceItemOptions: [{ refServiceItemOptionId: 1, value: 1 }] }),
    call('/services/addFamilyToItem', {
      serviceId,
      serviceFamilyId: serviceFamilies(store).by('customerId', 2)[0]!.id,
    }),
    call('/services/addFamilyToItem', { serviceId, serviceFamilyId: 1 }),
  ]);
  // A record of another customer counts as not found, while an unknown option inside the list of a
  // new service makes the form invalid. The last 409 is there because the sample data already puts
  // Laundry in family 1.
  expect(answers.map(({ status }) => status)).toEqual([404, 404, 404, 400, 404, 409]);
});
