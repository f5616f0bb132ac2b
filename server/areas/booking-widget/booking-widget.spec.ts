/*
 * Tests the widget's settings, its mapping and its key through the endpoints, as an administrator
 * would use them. All tests share one server with sample data, and what one saves remains for the
 * next. The helpers look up labels by name and settings by property name, so the tests need no
 * fixed ids.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';

import type { BookingWidgetOption } from '../../../src/app/booking-widget/booking-widget.model.ts';
import { startTestServer, type TestServer } from '../../test-client.ts';
import { labels } from '../labels/labels.service.ts';

let running: TestServer;
let call: ReturnType<typeof running.as>['call'];
beforeAll(async () => {
  running = await startTestServer();
  ({ call } = running.as('admin@demo.test'));
});
afterAll(() => running.close());

const label = (name: string) => labels(running.server.store).by('tagName', name)[0]!.id;
async function stored(name: string) {
  const { data } = await call<Record<string, BookingWidgetOption[]>>('/bookingConfig/getBookingConfigOptions', {});
  // The reply has two lists, settings and mapping. Flattening them lets one helper find an option
  // of either kind.
  return Object.values(data)
    .flat()
    .find(({ propertyname }) => propertyname === name)!;
}

test('a setting is stored with the right type, and other types are refused', async () => {
  const save = async (propertyname: string, value: unknown) =>
    (await call('/bookingConfig/saveBookingConfig', { propertyname, value })).status;
  // A list of labels travels as ids joined by commas, and comes back in the same form.
  const value = `${label('Allergies')},${label('Parking Space')}`;
  // A setting that was never saved has no row id. The undefined value disappears in JSON, so the
  // property is missing rather than null.
  expect(await stored('guestQuestions')).not.toHaveProperty('lnkbookingwidgetconfigcustomerId');
  await save('guestQuestions', value);
  expect(await stored('guestQuestions')).toMatchObject({ value, lnkbookingwidgetconfigcustomerId: expect.any(Number) });
  // Each value fails for its own reason: text for a number, a choice that isn't offered, and a
  // document that can't be found.
  const refused = [
    await save('minimumNights', 'two'),
    await save('sortOrder', 'Any'),
    await save('leaseDocument', 9999),
  ];
  expect(refused).toEqual([400, 400, 400]);
});

test('saving the mapping replaces all of it, or nothing if it is invalid', async () => {
  const save = (...mapping: (object | null)[]) => call('/bookingConfig/saveBookingMapping', { mapping });
  const detail = (name: string) => ({ propertyname: 'roomDetails', value: label(name) });
  const rows = [{ tagId: label('Key Cabinet'), tagValueTypeId: 2, valueOperatorId: 0, valuestring: 'East' }];
  // The null stands for an empty entry of the form, which is skipped. Floor and View must keep
  // their order.
  await save(detail('Floor'), null, detail('View'), {
    propertyname: 'roomFilter',
    value: JSON.stringify({ labels: rows }),
  });
  expect((await stored('roomFilter')).value).toMatchObject({ labels: rows });
  // The request had no payment plans, so the sample's rows are gone. The plan is still listed, but
  // without a schedule.
  expect((await stored('paymentPlans')).values![0]).toMatchObject({ invoiceitemscheduleId: null });

  // Balcony alone could be stored, but Allergies is refused. The former rows were already removed
  // by then, so the next line shows that the refusal brings them back.
  expect((await save(detail('Balcony'), detail('Allergies'))).status).toBe(400);
  expect((await stored('roomDetails')).values).toEqual([label('Floor'), label('View')]);
});

test("each customer has their own widget key, which doesn't change", async () => {
  // Asking twice must give the same key, and another customer's administrator must get a different
  // one.
  const key = async (user: string) => (await running.as(user).call('/api/v1/getCustomerWidgetKey', {})).data;
  expect(await key('admin@demo.test')).toEqual(await key('admin@demo.test'));
  expect(await key('admin@demo.test')).not.toEqual(await key('admin@other.test'));
});
