/*
 * Checks what guests are offered, what orders are refused, and how an order becomes a journey
 * entry and a charge, through a test server with sample data. Requests go in as a signed-in user
 * would send them, while the results are mostly read straight from the store. All tests share that
 * one store and nothing is reset between them, so they depend on their order: a status limit set
 * in the first test is lifted in a later one, and charges add up.
 */
import { afterAll, describe, expect, test } from 'vitest';

import type { OrderableService } from '../../../src/app/journey-item/orders/service-order.model.ts';
import { StayStatus } from '../../../src/app/records/stay-status.model.ts';
import { startTestServer } from '../../test-client.ts';
import { invoiceItems, shares } from '../invoices/invoices.service.ts';
import { itemTemplates } from '../invoices/setup/setup.service.ts';
import { journeyEntries, journeyOf } from '../journey/journey.service.ts';
import { contacts, stays } from '../records/records.service.ts';
import { tasks } from '../tasks/tasks.service.ts';
import { cancelTask } from '../tasks/work/work.service.ts';
import { optionsOf, serviceItems } from './services.service.ts';

const running = await startTestServer();
afterAll(running.close);

/**
 * Looks the service up again at each call, so that changes made by earlier updates are seen.
 */
const item = (name: string) => serviceItems(running.server.store).by('ServiceName', name)[0]!;
const options = (name: string) => optionsOf(running.server.store, item(name));
/**
 * The sent `orderValue` of 0.01 is deliberately wrong. The prices expected further down, such as
 * 17.75, show that the server works out the amount itself.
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

test('a stay is offered the services for its status, and a contact all available services', async () => {
  const { store } = running.server;
  // Limits the cot to a status one above that of stay 42, so this stay must not get it. Without a
  // stay, no status is compared and the cot is listed.
  serviceItems(store).update(item('Baby cot').id, { gueststatusId: [stays(store).get(42)!.statusFlag + 1] });
  const offered = async (id: number | null) => {
    const address = `/serviceItem/fetchServiceItems/Amenities?customerguestinstanceId=${id}`;
    const { data } = await running.as('frontdesk@demo.test').call<{ serviceItems: OrderableService[] }>(address);
    return data.serviceItems.map(({ ServiceName }) => ServiceName).filter((name) => /Baby|Air cond|Laundry/.test(name));
  };
  expect([await offered(42), await offered(null)]).toEqual([['Laundry'], ['Laundry', 'Baby cot']]);
});

test('an order appears as an open journey entry of its record, with the price of the service', async () => {
  await order('Breakfast basket', options('Breakfast basket').slice(0, 2), { guestMasterId: 42 });
  expect(journeyOf(running.server.store, ['contact', 42]).at(-1)).toMatchObject({
    type: 'order',
    status: 0,
    message: 'Breakfast basket\nOrange juice, Cheese and ham',
    orderValue: '17.75',
  });
});

test('an unavailable service, an invalid option or a record of another customer is refused', async () => {
  // The answers keep the order of the calls, so each message below belongs to the order in the
  // same place. The fourth order sends all options of the service, which is more than its limit of
  // 1. The last one passes `undefined` to keep the default stay 42, which belongs to another
  // customer than the user.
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

describe('a service with "Create Invoice Item"', () => {
  const { store } = running.server;
  const [payee] = contacts(store).by('companyId', 1);
  // This runs while the tests are collected, before the first of them starts. The stay needs a
  // room and gets a payee that the charges can be compared with.
  const stay = stays(store).update(
    stays(store)
      .by('statusFlag', StayStatus.checkedIn)
      .find(({ roomId }) => roomId)!.id,
    {
      payeeId: payee!.id,
    },
  );
  const ofStay = { customerGuestInstanceId: stay.id };
  const charge = (name: string, changes = {}) =>
    serviceItems(store).update(item(name).id, { createinvoiceitem: 1, ...changes });
  // Gives one row for each share of each invoice item with this name, including those from earlier
  // orders.
  const charged = (name: string) =>
    invoiceItems(store)
      .by('invoiceitemname', name)
      .flatMap(({ id, stayId, contactId }) =>
        shares(store)
          .by('invoiceitemId', id)
          .map(({ payeeId, price, tax }) => ({ stayId, contactId, payeeId, price, tax })),
      );
  // Reads only the last entry of the record. A status other than 0 gives `undefined`, so a closed
  // entry fails the `toContain` checks.
  const openPoint = (of: string) => {
    const { status, details } = journeyEntries(store).by('subject', of).at(-1)!;
    return status ? undefined : details.message;
  };

  test('charges each order to the payee, with the taxes of the invoice item template of the same name', async () => {
    charge('Laundry');
    const [ironing] = options('Laundry');
    expect((await order('Laundry', [ironing!], ofStay)).status).toBe(200);
    // The price is 18.5 for the service plus 8 for the first option. The tax is 0 because no
    // template has the name of the service yet.
    const first = { stayId: stay.id, contactId: null, payeeId: payee!.id, price: 26.5, tax: 0 };
    expect(charged('Laundry')).toEqual([first]);

    const named = itemTemplates(store).by('invoiceitemtemplatename', 'Parking')[0]!;
    // The lower-case name shows that case is ignored when the template is matched. The tax becomes
    // 0.74, which is 4% of 18.5, and the earlier charge keeps its 0.
    itemTemplates(store).insert({ ...named, id: undefined, invoiceitemtemplatename: 'laundry' });
    await order('Laundry', [], ofStay);
    expect(charged('Laundry')).toEqual([first, { ...first, price: 18.5, tax: 0.74 }]);

    // An order for a contact has no stay, so the contact pays for it. It is the third charge,
    // hence the index 2 below.
    await order('Laundry', [], { guestMasterId: payee!.id });
    expect(charged('Laundry')[2]).toMatchObject({
      stayId: null,
      contactId: payee!.id,
      payeeId: payee!.id,
      price: 18.5,
    });
  });

  test('charges nothing for a free service, and tells staff if it has no fixed price', async () => {
    // The empty list lifts the status limit from the first test, which could otherwise keep the
    // cot from being ordered.
    charge('Baby cot', { gueststatusId: [] });
    await order('Baby cot', [], ofStay);
    charge('Airport transfer', { ServiceValue: null });
    await order('Airport transfer', [], ofStay);
    expect([charged('Baby cot'), charged('Airport transfer')]).toEqual([[], []]);
    expect(openPoint(`stay ${stay.id}`)).toContain(
      '"Airport transfer" has no fixed price, so the order was not charged',
    );
  });

  test('keeps the charge when the task for the order is cancelled, and tells staff', async () => {
    charge('Bike for a day');
    await order('Bike for a day', [], ofStay);
    // The order must be the newest entry of the stay at this point, because its id links the task
    // to it.
    const { id: orderId } = journeyEntries(store).by('subject', `stay ${stay.id}`).at(-1)!;
    const { user } = running.as('manager@demo.test');
    // Borrows the remaining fields from the first task in the store. Only the id, the status and
    // the order are its own.
    const task = tasks(store).insert({
      ...tasks(store).all().next().value!,
      id: undefined,
      maintenancestatusId: 1,
      orderId,
    });
    cancelTask(running.server, { store, user }, task);
    // Exactly one row means that cancelling neither removed the charge nor added a second one
    // under this name.
    expect(charged('Bike for a day')).toHaveLength(1);
    expect(openPoint(`stay ${stay.id}`)).toContain('was cancelled, but the order is still charged');
  });
});
