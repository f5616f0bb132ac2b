/*
 * Tests the rate grid, the timelines of stays and rooms, discounts and the charges that follow
 * from them, through real requests to a test server. One server and its store serve all tests
 * except the first, so whatever a test inserts or changes is still there for the next ones. Tests
 * keep apart mainly by using years of their own. A typical test writes through an endpoint or
 * straight into the store, then compares the replies, the stored rows or the messages sent to a
 * connected user.
 */
import { afterAll, expect, onTestFinished, test } from 'vitest';

import type { CompanyRecord } from '../../../src/app/companies/company.model.ts';
import type { ScheduledTemplateCheck } from '../../../src/app/invoices/schedule.model.ts';
import type { DiscountTemplate } from '../../../src/app/rates/discount.model.ts';
import type { Rate, RatePage } from '../../../src/app/rates/rate.model.ts';
import type { RecordDetails, RecordUpdateReply } from '../../../src/app/records/open-record.model.ts';
import { StayStatus } from '../../../src/app/records/stay-status.model.ts';
import { shownMoney } from '../../../src/app/shared/money/money.model.ts';
import { customers, users } from '../../platform/accounts.ts';
import { todayOf } from '../../platform/days.ts';
import { startTestServer } from '../../test-client.ts';
import { fixtures } from '../../test-fixtures.ts';
import { rateTypeName } from '../core/rate-types.service.ts';
import { aboutRecord, render } from '../guest-messages/render.service.ts';
import { invoiceItems, itemsFor, type StoredItem } from '../invoices/invoices.service.ts';
import { typesWithoutSchedule } from '../invoices/room-billing/unbilled-rooms.service.ts';
import { overlap, spanOf } from '../invoices/schedules/periods.service.ts';
import { schedules } from '../invoices/schedules/schedules.service.ts';
import { itemTemplates } from '../invoices/setup/setup.service.ts';
import { labels, listValues } from '../labels/labels.service.ts';
import { discountTemplates, rates } from '../rates/rates.service.ts';
import { contactOf, contacts, personName, type Stay, stays } from '../records/records.service.ts';
import { rooms, roomTypes } from '../rooms/rooms.service.ts';

const running = await startTestServer();
afterAll(running.close);

const store = () => running.server.store;
/**
 * Requests go out as this manager unless a test names another user through running.as.
 */
const { call, connect } = running.as('manager@demo.test');
const change = (operation: string, body: object) => call(`/rateTemplate/${operation}`, body);
/**
 * An unknown name makes this throw at once, so a misspelled building can't pass as an empty
 * filter.
 */
const building = (name: string) => listValues(store()).by('valuename', name)[0]!.id;
const days = (year: number, from: string, to: string) => ({ startdate: `${year}-${from}`, enddate: `${year}-${to}` });

/** The filter for studios in the building "Lighthouse". Each test uses a different year. */
const studios = (year: number) => ({
  ratetypeId: 1,
  pricetypeId: 1,
  buildings: [building('Lighthouse')],
  ...days(year, '01-01', '12-31'),
  roomTypeId: roomTypes(store()).by('roomTypeName', 'Studio')[0]!.id,
});
const groups = async (filter: object) =>
  (await call<RatePage>('/rateTemplate/groupRates', filter)).data.allGroups.map(({ group }) => group);
/**
 * Shows each group as month and day of its start and end, then its price, such as "01-01 06-30
 * 100". The price is common only if all units of the group have it, so one string also checks that
 * the units agree.
 */
const seasons = async (year: number) =>
  (await groups(studios(year))).map(
    ({ common }) => `${common.startdate!.slice(5, 10)} ${common.enddate!.slice(5, 10)} ${common.price}`,
  );
/**
 * The later spreads win: the given period replaces the whole year from studios, and more can
 * replace any field, such as the buildings. Without a mode in more, the request names none, and an
 * overlap is then refused.
 */
const add = (year: number, from: string, to: string, price: number, more = {}) =>
  change('addRates', { ...studios(year), ...days(year, from, to), price, ...more });

const { model, newStay } = fixtures(running);
/**
 * Without a room, the stay can only get prices from rates of its own, which some tests below rely
 * on.
 */
const newBooking = (arrival: string, departure: string, roomId: number | null = null) =>
  newStay(arrival, departure, { roomId, statusFlag: StayStatus.reserved });

test('in the sample data, every guest in the house is charged, and the first one of a group pays for all', async () => {
  // A server of its own, because the job below adds charges for the whole sample data, and the
  // other tests should not find these.
  const { server, close } = await startTestServer();
  onTestFinished(close);
  const { store } = server;
  await server.jobs.run('scheduled charges');
  const guests = stays(store).filter((stay) => stay.customerId === 1 && stay.statusFlag === StayStatus.checkedIn);
  // Items with a price of zero or less don't count, so a credit can't pass for a charge of rent.
  const rentOf = ({ id }: Stay) => itemsFor(store, id).filter((item) => item.ratetypeId === 1 && item.price > 0);
  expect(guests.filter((stay) => !rentOf(stay).length)).toEqual([]);
  // Compares an item only with those before it, so each overlapping pair is reported through its
  // later item.
  const isTwice = (item: StoredItem, place: number, all: StoredItem[]) =>
    all.slice(0, place).some((other) => overlap(spanOf(item), spanOf(other)));
  expect(guests.flatMap((stay) => rentOf(stay).filter(isTwice))).toEqual([]);

  // A stay with a masterId belongs to a group. The contact of the master stay must be the payee of
  // each member's first rent item.
  const ofGroups = guests.filter(({ masterId }) => masterId);
  const payers = ofGroups.map(({ masterId }) => stays(store).get(masterId!)!.contactId);
  expect(ofGroups.map((stay) => rentOf(stay)[0]!.payeeId)).toEqual(payers);
  // The example of an agreed price that nobody is charged for.
  expect(guests.flatMap((stay) => typesWithoutSchedule(store, stay).map(rateTypeName))).toEqual(['Parking']);
});

test('an overlapping rate is refused completely, or with "shorten" cuts, splits and replaces the others', async () => {
  expect((await groups(studios(2060)))[0]!.common.rateIds).toEqual([]);
  await add(2060, '01-01', '06-30', 100);
  const before = rates(store()).size;
  // The new period shares just one day, 06-30, with the stored rate, and that is enough for a
  // refusal. Two buildings are named, so the unchanged number of rates shows that nothing was
  // added for either of them.
  const refused = await add(2060, '06-30', '07-31', 120, {
    buildings: [building('Boathouse'), building('Lighthouse')],
  });
  expect([refused.status, rates(store()).size]).toEqual([409, before]);
  expect(refused.error).toContain('"Adjust existing overlapping rates"');

  // March lies within the stored half year, so that rate is split in two. The first part ends on
  // 02-29, because 2060 is a leap year.
  await add(2060, '03-01', '03-31', 150, { mode: 'shorten' });
  expect(await seasons(2060)).toEqual(['01-01 02-29 100', '03-01 03-31 150', '04-01 06-30 100']);

  const [first, second] = (await groups(studios(2060))).map(({ common }) => common.rateIds);
  // The longer first season covers all of March, whose rate has to disappear, and reaches into the
  // third season, which then starts on 04-16.
  const longer = { rateIds: first, ...days(2060, '01-01', '04-15') };
  expect((await change('updateRates', { ...longer, mode: 'noOverlap' })).status).toBe(409);
  // Both seasons would get the same period on the same units. "shorten" can't settle an overlap
  // among the named rates themselves, so this is a conflict in either mode.
  expect((await change('updateRates', { ...longer, rateIds: [...first!, ...second!], mode: 'shorten' })).status).toBe(
    409,
  );
  await change('updateRates', { ...longer, mode: 'shorten' });
  expect(await seasons(2060)).toEqual(['01-01 04-15 100', '04-16 06-30 100']);
});

test('"shorten" changes no rate of another price type or sub type, because the grid doesn\'t show these', async () => {
  const pet = { ratetypeId: 3, ratesubtypeId: 2, pricetypeId: 4 };
  await add(2065, '01-01', '12-31', 100, pet);
  // Each case differs from the stored rate in just one id. That is still an overlap, but the reply
  // has to be an error that names the existing rate, and the last check shows that its price is
  // untouched.
  for (const other of [{ ratesubtypeId: 1 }, { pricetypeId: 3 }])
    expect((await add(2065, '01-01', '12-31', 50, { ...pet, ...other, mode: 'shorten' })).error).toContain(
      'has a rate (Pet, Full) from 01/01/2065',
    );
  expect((await groups({ ...studios(2065), ...pet }))[0]!.common.price).toBe(100);
});

test('users who are limited to a company can change the rates of its stays, but not those of the property', async () => {
  const { id, security } = users(store()).by('username', 'travel@northwind.test')[0]!;
  // With these two values the user gets through for stays of company 1, as the status 200 below
  // shows. The refusals that follow therefore come from what the request is about. The change
  // stays in the shared store.
  users(store()).update(id, { security: { ...security, invoices: 1, manage: 1 } });
  const status = async (path: string, body: object) =>
    (await running.as('travel@northwind.test').call(path, body)).status;
  const stayOf = (company: number) => ({
    customerguestinstanceId: stays(store()).find((stay) => contactOf(store(), stay).companyId === company)!.id,
    rates: [],
  });
  const { id: rateId, roomId } = rates(store()).find((rate) => rate.roomId !== null)!;
  for (const path of ['/invoices/getRates', '/invoices/saveRates']) {
    // Three contexts, three outcomes: a stay of the user's company is allowed, one of another
    // company is a bad request, and a room, which belongs to the property, is forbidden.
    expect(await status(path, stayOf(1))).toBe(200);
    expect(await status(path, stayOf(2))).toBe(400);
    expect(await status(path, { customertabletId: roomId, rates: [] })).toBe(403);
  }
  // One body serves all four operations: it holds the filter, the ids and a price, so that none of
  // them lacks a field it could complain about first.
  for (const operation of ['groupRates', 'addRates', 'updatePrice', 'deleteRates'])
    expect(await status(`/rateTemplate/${operation}`, { ...studios(2066), rateIds: [rateId], price: 1 })).toBe(403);
});

test('a change applies only to the named rates, and empty prices and dates are refused', async () => {
  await add(2061, '01-01', '12-31', 100, { minStayLength: 3 });
  // The ids follow the order of the units in the group, so first and second belong to the first
  // two entries of individual below.
  const [first, second] = (await groups(studios(2061)))[0]!.common.rateIds;
  // Each body is spread over a valid list of ids, so only the given fields are at fault: an empty
  // price, an empty start, an end before the start, and in the last case a list without ids.
  for (const [operation, body] of [
    ['updatePrice', { price: null }],
    ['updateRates', { startdate: null, enddate: '2061-02-01' }],
    ['updateRates', days(2061, '02-01', '01-01')],
    ['updatePrice', { rateIds: [], price: 5 }],
  ] as const)
    expect((await change(operation, { rateIds: [first], ...body })).status).toBe(400);

  await change('updatePrice', { rateIds: [first], price: 90 });
  await change('updateMinMaxDayDown', { rateIds: [first], maxdaysdown: 2 });
  // Price and limits don't decide the grouping, so there must still be exactly one group. Its
  // common price is gone, since 90 and 100 differ.
  const [{ common, individual }] = (await groups(studios(2061))) as [RatePage['allGroups'][0]['group']];
  expect(common.price).toBeUndefined();
  expect(individual.slice(0, 2)).toMatchObject([
    { price: 90, minStayLength: 3, maxDownDays: 2 },
    { price: 100, minStayLength: 3, maxDownDays: null },
  ]);

  await change('deleteRates', { rateIds: [second] });
  // The unit whose rate was deleted moves to the group without rates, which comes after the priced
  // one. The first group has one unit less, the last has one.
  expect((await groups(studios(2061))).map((group) => group.common.unitCount)).toEqual([common.unitCount - 1, 1]);
  // If a colleague has deleted one of the selected rates, the others are still changed.
  await change('updatePrice', { rateIds: [first, second], price: 95 });
  expect(rates(store()).get(first!)?.price).toBe(95);
  // Now no named rate is left, so this request fails, unlike the one above. For a user of another
  // customer even an existing rate counts as not found, hence 404.
  expect((await change('updatePrice', { rateIds: [second], price: 95 })).error).toContain('Somebody has deleted');
  expect((await running.as('admin@other.test').call('/rateTemplate/deleteRates', { rateIds: [first] })).status).toBe(
    404,
  );
});

test('the grid is filtered by place and company, has pages, and counts a booked night once', async () => {
  // The empty list of buildings lifts the restriction from studios, and ten days make the
  // occupancy easy to follow.
  const all = { ...studios(2062), ...days(2062, '01-01', '01-10'), buildings: [] };
  const names = async (more: object) =>
    (await groups({ ...all, ...more })).map(({ common }) => common.building.valuename);
  // Naming a building includes its parts: the campus itself isn't listed, but the two buildings
  // within it are, sorted by name.
  expect(await names({ buildings: [building('Harbour Campus')] })).toEqual(['Boathouse', 'Lighthouse']);
  expect(await names({ state: 'NY', cities: ['New York'], items: 1, offset: 2 })).toEqual(['Midtown North']);
  expect(await names({ state: 'MA' })).toEqual([]);

  await add(2062, '01-01', '01-10', 80, { companyId: 1 });
  const lighthouse = async (more = {}) => (await groups({ ...all, buildings: [building('Lighthouse')], ...more }))[0]!;
  // The stored rates are for company 1, so none fits the filter for company 2, and the units
  // appear as a group without rates.
  expect((await lighthouse({ companyId: 2 })).common.rateIds).toEqual([]);
  const roomId = (await lighthouse()).individual[0]!.customertabletId!;
  // Within the ten days the first booking holds 5 nights, 01-01 to 01-05, and the second 3 of the
  // same. Counting both would give 80 percent instead of 50. The second unit has no booking and
  // stays at 0.
  for (const arrival of ['2061-12-20', '2062-01-03']) newBooking(arrival, '2062-01-06', roomId);
  expect((await lighthouse()).individual.slice(0, 2)).toMatchObject([{ occupancy: 50 }, { occupancy: 0 }]);
});

test("saving a timeline replaces only its own rates, and keeps values that it doesn't show", async () => {
  const stay = { customerguestinstanceId: newBooking('2063-01-01', '2063-02-01') };
  // The same stay seen through a label: reading and saving then cover only the rates that belong
  // to it, while the plain stay covers them all.
  const label = { ...stay, tagId: labels(store()).by('tagName', 'Agreed Rent')[0]!.id };
  const read = async (context: object) => (await call<Rate[]>('/invoices/getRates', context)).data;
  const save = (context: object, list?: Rate[]) => call('/invoices/saveRates', { ...context, rates: list });
  const rent = { ratetypeId: 1, pricetypeId: 1, price: 100, ...days(2063, '01-01', '01-10') };

  await save(label, [rent]);
  // Saving replaces everything in the context, so the stored rent has to be sent along with the
  // new parking rate, or it would be deleted.
  await save(stay, [...(await read(stay)), { ...rent, ratetypeId: 2 }]);
  expect(await read(label)).toMatchObject([{ ratetypename: 'Rent', enddate: '2063-01-10T12:00:00.000Z' }]);
  expect((await save(label, [{ ...rent, ratetypeId: 2 }])).status).toBe(409);
  // A missing list is refused, while the empty list in the next request is valid and deletes the
  // rates of the label. The parking rate lies outside the label and survives.
  expect((await save(stay)).status).toBe(400);
  await save(label, []);
  expect(await read(stay)).toMatchObject([{ ratetypename: 'Parking' }]);

  const room = { customertabletId: rooms(store()).by('LocationNumber', 'L101')[0]!.id };
  // Sends back exactly what was read. The minimum stay must still be there afterwards, although
  // nothing in this request sets it on purpose.
  await save(room, await read(room));
  expect((await read(room))[0]).toMatchObject({ minStayLength: 2 });
  expect((await running.as('new@demo.test').call('/invoices/getRates', stay)).status).toBe(403);
});

// The price shows which day was looked up. A stay in 2100 is priced at its arrival on 03-10, so 20
// applies; one in 2010 is priced at its end, so 30 applies. Prices 10 and 40 would mean a day
// before or after the stay.
test.each([
  ['to come starts with the arrival, and costs what it will then', 2100, 20, '2100-03-10'],
  ['that is over starts today, and costs what it did at its end', 2010, 30, null],
])('a charge from a template for a stay %s, whoever pays', async (_which, year, baseprice, arrival) => {
  const stay = newBooking(`${year}-03-10`, `${year}-03-20`);
  // The payer has the same rates but is staying from 2020 to 2099. If the charge went by the
  // payer's dates instead of those of the assigned stay, the expected price and start would not
  // come out.
  const payer = newBooking('2020-01-01', '2099-12-31');
  const rent = { customerId: 1, ratetypeId: 1, pricetypeId: 1, companyId: null, roomId: null };
  const seasons = [
    { price: 10, ...days(year, '01-01', '03-09') },
    { price: 20, ...days(year, '03-10', '03-15') },
    { price: 30, ...days(year, '03-16', '03-20') },
    { price: 40, ...days(year, '03-21', '12-31') },
  ];
  for (const stayId of [stay, payer])
    for (const season of seasons) rates(store()).insert({ ...rent, ...season, stayId });
  const { id: invoiceitemtemplateId } = itemTemplates(store()).by('priceFrom', 'rate')[0]!;
  // Null in the table stands for today, which is known only when the test runs.
  const startdate = arrival ?? todayOf(store(), 1);
  for (const record of [
    { customerguestinstanceId: stay },
    { customerguestinstanceId: payer, assignedguestinstanceId: stay },
  ]) {
    const { data } = await call('/invoices/invoiceItemFromTemplate', { ...record, invoiceitemtemplateId });
    expect(data).toMatchObject({ baseprice, startdate });
  }
});

test("a schedule charges the previewed price: the stay's own rates, then the room's rates minus the discount", async () => {
  const roomId = rooms(store()).by('LocationNumber', 'B101')[0]!.id;
  const stay = newBooking('2064-01-01', '2064-01-15', roomId);
  const record = { customerguestinstanceId: stay };
  const rent = { customerId: 1, ratetypeId: 1, pricetypeId: 1, companyId: null };
  const discounttemplateId = discountTemplates(store()).by('name', 'Full Week')[0]!.id;
  // The room costs 200, less 10 through the template, so 190 a night until 01-10. The stay's own
  // rate of 100 takes precedence on 01-04 and 01-05.
  rates(store()).insert({
    ...rent,
    roomId,
    stayId: null,
    price: 200,
    discounttemplateId,
    ...days(2064, '01-01', '01-10'),
  });
  rates(store()).insert({ ...rent, roomId: null, stayId: stay, price: 100, ...days(2064, '01-04', '01-05') });
  await call('/invoices/linkTemplateSchedule', {
    ...record,
    invoiceitemtemplateId: itemTemplates(store()).by('priceFrom', 'rate')[0]!.id,
    invoiceitemscheduleId: schedules(store()).by('invoiceitemschedulename', 'Once at arrival')[0]!.id,
  });
  const next = async () =>
    (
      await running
        .as('manager@demo.test')
        .call<ScheduledTemplateCheck[]>(`/invoices/getScheduledTemplates?customerguestinstanceId=${stay}`)
    ).data[0]!;
  // Creates the next charge from its own preview and compares both prices, so the amount shown
  // beforehand and the stored one can't drift apart.
  const charge = async (price: number) => {
    const shown = await next();
    await call('/invoices/invoiceItemFromScheduledTemplate', shown);
    expect([shown.estimatedPrice, invoiceItems(store()).by('stayId', stay).at(-1)?.price]).toEqual([price, price]);
  };

  // A new charge starts wherever the nightly price changes: 3 nights from 01-01, 2 from 01-04 and
  // 5 from 01-06. From 01-11 there is no rate, so the preview turns invalid until one is added for
  // the last 4 nights.
  for (const price of [3 * 190, 2 * 100, 5 * 190]) await charge(price);
  expect(await next()).toMatchObject({ valid: false, err: 'This record has no Rent rate for 01/11/2064' });
  rates(store()).insert({ ...rent, roomId: null, stayId: stay, price: 50, ...days(2064, '01-11', '01-14') });
  await charge(4 * 50);
  expect(await next()).toMatchObject({ finished: 1 });

  // If the stay gets longer, the last charge must not include nights that cost more.
  rates(store()).insert({ ...rent, roomId: null, stayId: stay, price: 80, ...days(2064, '01-15', '01-31') });
  // The new departure adds the nights of 01-15 and 01-16. They cost 80 instead of 50, so the reply
  // may not offer to extend the last charge, and the nights become a charge of their own.
  const longer = { datatype: 1, guestId: stay, departureDate: '2064-01-17' };
  expect((await call<RecordUpdateReply>('/guest/updateGuestDetails', longer)).data.chargeUpdates).toBeUndefined();
  await charge(2 * 80);
});

test("after a change of a room's price, the user reads which charges of guests keep the old price", async () => {
  const roomId = rooms(store()).by('LocationNumber', 'B102')[0]!.id;
  const rent = { customerId: 1, ratetypeId: 1, pricetypeId: 1, companyId: null, stayId: null, roomId };
  const { id: rateId } = rates(store()).insert({ ...rent, price: 100, ...days(2067, '01-01', '12-31') });
  const stay = newBooking('2067-01-01', '2067-02-01', roomId);
  const { data: link } = await call<object>('/invoices/linkTemplateSchedule', {
    customerguestinstanceId: stay,
    invoiceitemtemplateId: itemTemplates(store()).by('priceFrom', 'rate')[0]!.id,
    invoiceitemscheduleId: schedules(store()).by('invoiceitemschedulename', 'Weekly from arrival')[0]!.id,
  });
  // The same link is sent twice, and each time the next week is charged: 01-01 to 01-08, then
  // 01-08 to 01-15.
  for (let week = 0; week < 2; week++) await call('/invoices/invoiceItemFromScheduledTemplate', link);
  const { next } = await connect();
  const told = async () => (await next<RecordDetails>('sendGuestDetails')).notifications!.map(({ text }) => text);

  // The price rises on 01-10, in the middle of the second week. The first week is over by then, so
  // only the second charge is reported.
  const rise = { ...rent, price: 120, ...days(2067, '01-10', '12-31') };
  const timeline = {
    customertabletId: roomId,
    rates: [{ ...rent, price: 100, ...days(2067, '01-01', '01-09') }, rise],
  };
  expect((await call('/invoices/saveRates', timeline)).error).toBeUndefined();
  const second = '"Room 01/08/2067 to 01/15/2067" stays at the old price';
  expect(await told()).toEqual([
    expect.stringContaining(`${second}, $100.00 Nightly: from 01/10/2067 on, it is $120.00`),
  ]);

  // Saving the timeline replaced the original rate by new ones, so its id is gone, and the rate
  // has to be found again by its start.
  const [first] = rates(store())
    .by('roomId', roomId)
    .filter(({ startdate }) => startdate === '2067-01-01');
  expect(rates(store()).get(rateId)).toBeUndefined();
  await change('updatePrice', { rateIds: [first!.id], price: 90 });
  expect(await told()).toEqual([expect.stringContaining('"Room 01/01/2067 to 01/08/2067" stays at the old price')]);

  await call('/invoices/invoiceItemFromScheduledTemplate', link);
  const discounttemplateId = discountTemplates(store()).by('name', 'Long Stay')[0]!.id;
  await change('addLinkedStructure', { structures: [{ discounttemplateId, units: [roomId] }] });
  // The third charge, from 01-15, was made at 120, and the discount brings the rate to 108. The
  // dots in the pattern match the slashes of the dates.
  expect(await told()).toEqual([expect.stringMatching(/"Room 01.15.2067 to 01.22.2067" .* it is \$108\.00 Nightly/)]);
});

test("a company's discount reduces the room's rates, and only the larger of two discounts applies", async () => {
  const roomId = rooms(store()).by('LocationNumber', 'B103')[0]!.id;
  const rent = {
    customerId: 1,
    ratetypeId: 1,
    pricetypeId: 1,
    companyId: null,
    stayId: null,
    ...days(2068, '01-01', '12-31'),
  };
  const { id: discounttemplateId } = discountTemplates(store()).by('name', 'Full Week')[0]!;
  const { id: rateId } = rates(store()).insert({ ...rent, roomId, price: 100, discounttemplateId });
  const { id: contactId } = contacts(store()).by('companyId', 1)[0]!;
  const stayId = newBooking('2068-01-01', '2068-01-15', roomId);
  // Through this contact the stay belongs to company 1, whose discount the rest of the test
  // changes.
  stays(store()).update(stayId, { contactId });
  const record = { customerguestinstanceId: stayId };
  const { id: invoiceitemtemplateId } = itemTemplates(store()).by('priceFrom', 'rate')[0]!;
  const price = async () =>
    (await call<{ baseprice: number }>('/invoices/invoiceItemFromTemplate', { ...record, invoiceitemtemplateId })).data
      .baseprice;
  const [company] = (await call<CompanyRecord[]>('/company/getUpdatedCompany/', { companyId: 1 })).data;
  // The whole company record is sent back with just these two fields replaced.
  const discount = (discountAmount: string | null, discountRateTypes: readonly number[]) =>
    call('/company/editCompanyIntern/', { ...company, discountAmount, discountRateTypes });

  // The template turns 100 into 90. A company discount of 3 percent would give 97, so 90 stays; 15
  // percent gives 85 and wins. Adding both up would give 75. If the discount doesn't list rate
  // type 1, or lists none, it has no effect on the rent.
  for (const [expected, percentage, types] of [
    [90, null, []],
    [90, '3', [1]],
    [85, '15', [1]],
    [90, '15', [2]],
    [90, '15', []],
  ] as const) {
    expect((await discount(percentage, types)).status).toBe(200);
    // Percentage and types are on both sides only so that a failure shows which case it was.
    expect([percentage, types, await price()]).toEqual([percentage, types, expected]);
  }
  for (const wrong of ['101', '-1', 'ten']) expect((await discount(wrong, [1])).status).toBe(400);

  // This charge is made while the company discount lists no rate type, so it costs 90 a night. The
  // later 20 percent lowers the rate to 80, which the user must be told.
  await call('/invoices/linkTemplateSchedule', {
    ...record,
    invoiceitemtemplateId,
    invoiceitemscheduleId: schedules(store()).by('invoiceitemschedulename', 'Weekly from arrival')[0]!.id,
  }).then(({ data }) => call('/invoices/invoiceItemFromScheduledTemplate', data));
  const { next } = await connect();
  await discount('20', [1]);
  expect((await next<RecordDetails>('sendGuestDetails')).notifications!.map(({ text }) => text)).toEqual([
    expect.stringContaining('stays at the old price, $90.00 Nightly: from 01/01/2068 on, it is $80.00 Nightly'),
  ]);

  // A rate for the company is an agreed price, so there is no further discount.
  rates(store()).update(rateId, { companyId: 1 });
  // The template still takes off its 10, but the 20 percent of the company no longer count, or the
  // price would be 80. The stay's own rate of 95 then replaces the room's rate, although it is
  // higher.
  expect(await price()).toBe(90);
  rates(store()).insert({ ...rent, roomId: null, stayId, price: 95 });
  expect(await price()).toBe(95);
});

const [firm, otherFirm] = [1, 2];
/**
 * The start is given as month and day; without one, the price applies from 01-01.
 */
type Agreed = [companyId: number | null, price: number, from?: string];
// The prices of each case are listed in the order in which they are saved, so the last one is the
// newest.
test.each<[string, Agreed[], number]>([
  [
    'the newest one, which names no company',
    [
      [firm, 3100],
      [null, 2800],
    ],
    2800,
  ],
  [
    "the newest one, which names the guest's company",
    [
      [null, 3100],
      [firm, 2800],
    ],
    2800,
  ],
  [
    'the newest one, although the older one begins later',
    [
      [firm, 3100, '01-10'],
      [null, 2800],
    ],
    2800,
  ],
  [
    'the one for everybody, if the newest one is for another company',
    [
      [null, 3100],
      [otherFirm, 2800],
    ],
    3100,
  ],
  ['the only one, also if it is for another company', [[otherFirm, 2800]], 2800],
])('of the agreed prices of a stay, charges and letters contain %s', async (_which, agreed, expected) => {
  const { id: contactId } = contacts(store()).by('companyId', firm)[0]!;
  const stay = newStay('2069-01-01', '2069-03-31', { contactId });
  const record = { customerguestinstanceId: stay };
  // Saves the prices one at a time, because their order decides which is the newest. Each request
  // repeats the stored rates, which would otherwise be removed. Overlaps are accepted here, as the
  // prices name different companies.
  for (const [companyId, price, from = '01-01'] of agreed) {
    const { data: stored } = await call<Rate[]>('/invoices/getRates', record);
    const added = { ratetypeId: 1, pricetypeId: 3, companyId, price, ...days(2069, from, '03-31') };
    expect((await call('/invoices/saveRates', { ...record, rates: [...stored, added] })).status).toBe(200);
  }
  const { id: invoiceitemtemplateId } = itemTemplates(store()).by('priceFrom', 'rate')[0]!;
  const charge = await call('/invoices/invoiceItemFromTemplate', { ...record, invoiceitemtemplateId });
  expect(charge.data).toMatchObject({ baseprice: expected });
  const about = aboutRecord(store(), { customer: customers(store()).get(1)! }, stays(store()).get(stay)!);
  // Asks for the rent twice, once for 01-20, a day that every listed price covers, and once as the
  // latest. Both must agree with the charge above.
  const letter = render(running.server, '[invoice.rate:1|2069-01-20] [invoice.rate:1|LATEST]', about, 'text');
  expect(letter).toBe(`${shownMoney(expected)} ${shownMoney(expected)}`);
});

test('after a change of payor within a charge, the user reads that it stays with the former one', async () => {
  const stay = newBooking('2067-01-01', '2067-03-01', rooms(store()).by('LocationNumber', 'B102')[0]!.id);
  // The contact of the shared fixtures is left out, so that both payers are different from it.
  const [mother, father] = contacts(store()).filter(({ customerId, id }) => customerId === 1 && id !== model.contactId);
  // A copy that differs in payeetypeId. Its id is cleared so that it is stored as a new template
  // and the original stays as other tests know it.
  const template = { ...itemTemplates(store()).by('priceFrom', 'rate')[0]!, id: undefined, payeetypeId: 4 };
  const { data: link } = await call<object>('/invoices/linkTemplateSchedule', {
    customerguestinstanceId: stay,
    invoiceitemtemplateId: itemTemplates(store()).insert(template).id,
    invoiceitemscheduleId: schedules(store()).by('invoiceitemschedulename', 'Weekly from arrival')[0]!.id,
  });
  const rent = { ratetypeId: 1, pricetypeId: 1, price: 100 };
  const save = (payers: object[]) => call('/invoices/saveRates', { customerguestinstanceId: stay, rates: payers });
  await save([{ ...rent, ...days(2067, '01-01', '12-31'), payorId: mother!.id }]);
  for (let week = 0; week < 2; week++) await call('/invoices/invoiceItemFromScheduledTemplate', link);

  const { next } = await connect();
  // The price stays at 100 and only the payer changes, on 01-10. That is within the second week,
  // so there is one message, about that charge, and none about the first.
  await save([
    { ...rent, ...days(2067, '01-01', '01-09'), payorId: mother!.id },
    { ...rent, ...days(2067, '01-10', '12-31'), payorId: father!.id },
  ]);
  const [was, now] = [mother, father].map((person) => personName(person!));
  expect((await next<RecordDetails>('sendGuestDetails')).notifications!.map(({ text }) => text)).toEqual([
    `"Room 01/08/2067 to 01/15/2067" stays with ${was}: from 01/10/2067 on, ${now} pays. To change that, edit the charge.`,
  ]);
});

test('only one discount template can be the default, its ranges are checked, and a template in use is kept', async () => {
  const range = [{ startday: 1, endday: 7, percentage: 5, flatfee: 0 }];
  // The two ranges share day 7, which is enough to count as overlapping.
  const overlapping = [...range, { startday: 7, endday: 9, percentage: 0, flatfee: 5 }];
  expect((await change('addDiscountTemplate', { name: 'Wrong', range: overlapping })).status).toBe(400);
  // Both ask to be the default. The second one takes over from the first, so the list below must
  // contain a single default.
  for (const name of ['First', 'Second']) await change('addDiscountTemplate', { name, range, default: true });
  const { data } = await call<{ discountTemplates: DiscountTemplate[] }>('/rateTemplate/getDiscountTemplates', {});
  const defaults = data.discountTemplates.filter((template) => template.default);
  expect(defaults).toMatchObject([{ discountemplatename: 'Second' }]);
  const discounttemplateIds = defaults.map((template) => template.discounttemplateId);
  expect((await change('deleteDiscountTemplates', { discounttemplateIds })).error).toContain('Rates without');

  const { discounttemplateId } = data.discountTemplates.find((template) => template.rates)!;
  const remove = async () =>
    (await change('deleteDiscountTemplates', { discounttemplateIds: [discounttemplateId] })).error;
  expect(await remove()).toContain('Rates use this discount template');
  // Here users are the rates that refer to the template, not the accounts imported above. They are
  // released first, so that the next refusal can only come from the linked unit.
  const users = rates(store()).by('discounttemplateId', discounttemplateId);
  await change('deleteDiscountFromRate', { rateIds: users.map(({ id }) => id) });
  const roomId = rooms(store()).by('LocationNumber', 'B102')[0]!.id;
  await change('addLinkedStructure', { structures: [{ discounttemplateId, units: [roomId] }] });
  expect(await remove()).toContain('Units use this discount template');
  await change('deleteLinkedStructure', { units: [roomId] });
  // With neither rates nor units left, the same request that failed twice now succeeds.
  expect(await remove()).toBeUndefined();
});
