/*
 * Tests the ordering routes through a running test server: what is offered, what an order leaves
 * in the journey, and which orders are refused. The tests share one server and its store, so what
 * the first one changes is still there for the later ones. The order helper sends a request as a
 * chosen user and for a chosen record, by default stay 42.
 */
import { afterAll, expect, test } from 'vitest';

import type { OrderableService } from '../../../src/app/journey-item/orders/service-order.model.ts';
import { startTestServer } from '../../test-client.ts';
import { journeyOf } from '../journey/journey.service.ts';
import { stays } from '../records/records.service.ts';
import { optionsOf, serviceItems } from './services.service.ts';

const running = await startTestServer();
afterAll(running.close);

const item = (name: string) => serviceItems(running.server.store).by('ServiceName', name)[0]!;
const options = (name: string) => optionsOf(running.server.store, item(name));
/**
 * The server ignores the orderValue sent here; the journey test below expects 17.75, not 0.01.
 */
const order = (
  name: string,
  itemOptions: object[],
  ids: object = { customerGuestInstanceId: 42 },
  as = 'frontdesk@demo.test',
) =>
  running.as(as).call('/concierge/PlaceOrder/', {
    ...ids,
    orders: [{ serviceItemId: item(name).id, orderValue: '0.01', itemOptions }],
  });

test('a stay is offered what is available for its status, a contact all that is available', async () => {
  const { store } = running.server;
  // A status one above that of stay 42 keeps the cot from this stay, while a contact has no status
  // to compare.
  serviceItems(store).update(item('Baby cot').id, { gueststatusId: [stays(store).get(42)!.statusFlag + 1] });
  const offered = async (id: number | null) => {
    // For a contact, the id null becomes the text "null" in the address.
    const address = `/serviceItem/fetchServiceItems/Amenities?customerguestinstanceId=${id}`;
    const { data } = await running.as('frontdesk@demo.test').call<{ serviceItems: OrderableService[] }>(address);
    return data.serviceItems.map(({ ServiceName }) => ServiceName).filter((name) => /Baby|Air cond|Laundry/.test(name));
  };
  expect([await offered(42), await offered(null)]).toEqual([['Laundry'], ['Laundry', 'Baby cot']]);
});

test('an order stands open in the journey of the record that it names, at the price of the catalogue', async () => {
  await order('Breakfast basket', options('Breakfast basket').slice(0, 2), { guestMasterId: 42 });
  expect(journeyOf(running.server.store, ['contact', 42]).at(-1)).toMatchObject({
    type: 'order',
    status: 0,
    message: 'Breakfast basket\nOrange juice, Cheese and ham',
    orderValue: '17.75',
  });
});

test('what is not on offer, or not the caller’s, is refused', async () => {
  // Promise.all keeps the order of the calls, so the messages below match them one by one. The
  // last caller belongs to another customer and asks for the default stay 42.
  const refusals = await Promise.all([
    order('Air conditioner', []),
    order('Laundry', options('Late checkout')),
    order('Late checkout', []),
    order('Late checkout', options('Late checkout')),
    order('Laundry', [], undefined, 'admin@other.test'),
  ]);
  expect(refusals.map(({ error }) => error)).toEqual([
    'Air conditioner is not on offer',
    'One of these options is no longer on offer',
    'Choose an option for Late checkout',
    'Choose at most 1 of the options for Late checkout',
    'There is no such stay',
  ]);
});
