/*
 * Tests the lists of stays and contacts through requests to a running test server, signed in as
 * users with different rights. Expected results are mostly worked out from the server's own store,
 * so that the tests don't depend on particular demo records. The server and its store are shared
 * by the whole file: a test that changes a record or the clock has to put it back if later tests
 * could notice.
 */
import { afterAll, expect, test, vi } from 'vitest';

import { ModuleId, type Label } from '../../../../src/app/labels/label.model.ts';
import type { RecordView } from '../../../../src/app/record-views/record-view.model.ts';
import { recordAddresses } from '../../../../src/app/records/record-addresses.model.ts';
import type { ContactRecord, StayRecord } from '../../../../src/app/records/record.model.ts';
import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { dayPlus, todayOf } from '../../../platform/days.ts';
import { startTestServer } from '../../../test-client.ts';
import { fixtures } from '../../../test-fixtures.ts';
import { labels } from '../../labels/labels.service.ts';
import { systemLabel } from '../../labels/system-labels.service.ts';
import { contacts, stays, type Stay } from '../../records/records.service.ts';
import { rooms } from '../../rooms/rooms.service.ts';

/**
 * The part of the answer of `/guest/getGuests` that the tests read. `guestInfo` holds the rows of
 * one page, `totalCount` the number across the pages.
 */
interface Page {
  guestInfo: StayRecord[];
  currentPage: number;
  totalCount: number;
}

const running = await startTestServer();
afterAll(running.close);

const desk = () => running.as('frontdesk@demo.test');
const list = async (request: object) => (await desk().call<Page>('/guest/getGuests', request)).data;
/**
 * The view must exist for the front desk user. For an unknown name the result is undefined in
 * spite of its type, and the test fails when it reads the view's id.
 */
const viewNamed = async (name: string) =>
  (await desk().call<RecordView[]>('/configuration/getRecordViewByUserId')).data.find(
    ({ recordViewName }) => recordViewName === name,
  )!;

test('the pages of a view contain each stay once and in order', async () => {
  const { customerrecordviewId } = await viewNamed('All Guests');
  const request = { customerrecordviewId, orderBy: 'arrival', orderType: 'DESC' };
  const { totalCount } = await list(request);
  const pages: Page[] = [];
  // Pages are numbered from 0 and hold 50 rows. With 130 stays, pages 0, 1 and 2 are fetched, and
  // the loop ends at 150.
  for (let page = 0; page * 50 < totalCount; page++) pages.push(await list({ ...request, page }));

  const rows = pages.flatMap(({ guestInfo }) => guestInfo);
  // More than 120 stays make sure that at least three pages are compared.
  expect(totalCount).toBeGreaterThan(120);
  expect(pages.map(({ currentPage }) => currentPage)).toEqual(pages.map((_, index) => index));
  // A stay that got lost between two pages would leave fewer distinct ids than the total.
  expect(new Set(rows.map(({ customerguestinstanceId }) => customerguestinstanceId)).size).toBe(totalCount);
  const arrivals = rows.map(({ SessionStartDate }) => SessionStartDate!);
  // The days are written as year, month, day, so sorting them as text sorts them by date. Equal
  // arrivals are equal strings, and their order doesn't matter here.
  expect(arrivals).toEqual(arrivals.toSorted().reverse());
  expect(new Set(rows.map(({ statusFlag }) => statusFlag))).toEqual(new Set([2, 3]));
});

test('each filter finds only matching stays', async () => {
  const { store } = running.server;
  // The filters below take their values from this stay. It needs a room, because several of them
  // search by room number.
  const sample = stays(store).find(
    ({ customerId, roomId, statusFlag }) => customerId === 1 && !!roomId && statusFlag === 2,
  )!;
  const guest = contacts(store).get(sample.contactId)!;
  const roomNumber = rooms(store).get(sample.roomId!)!.LocationNumber;
  // Pairs a request with a condition that the returned rows must meet. Names are typed in capitals
  // and cut short, and a phone number gets a different separator, to show that such differences
  // don't matter. The arrival dates carry a time zone: noon at +13:00 is 23:00 of the previous day
  // in UTC, so a conversion to UTC would find the wrong day. Fields sent as null must not filter.
  const filters: [request: object, holds: (row: StayRecord) => boolean][] = [
    [
      { nameSearch: `${guest.lastName} ${guest.firstName.slice(0, 2)}`.toUpperCase() },
      (row) => row.lastName === guest.lastName,
    ],
    [{ nameSearch: sample.confirmationNumber }, (row) => row.customerguestinstanceId === sample.id],
    [{ nameSearch: roomNumber.toLowerCase() }, (row) => row.locationNumber === roomNumber],
    [{ nameSearch: `${guest.firstName} ${roomNumber}` }, (row) => row.customerguestinstanceId === sample.id],
    [{ nameSearch: guest.MobilePhone!.slice(-8).replace(/\D/, '-') }, (row) => row.MobilePhone === guest.MobilePhone],
    [{ confirmationNum: sample.confirmationNumber.toLowerCase() }, (row) => row.customerguestinstanceId === sample.id],
    [{ guestStatus: [5, '6'] }, ({ statusFlag }) => [5, 6].includes(statusFlag!)],
    [
      { arriveType: 'on', arriveDate: `${sample.arrival}T12:00:00+13:00` },
      (row) => row.SessionStartDate === sample.arrival,
    ],
    [
      { arriveDate: `${sample.arrival}T12:00:00.000-11:00`, companyId: null, labels: null },
      (row) => row.SessionStartDate === sample.arrival,
    ],
    [{ departType: 'before', departDate: sample.arrival }, (row) => row.SessionEndDate! < sample.arrival],
    [{ companyId: 1 }, ({ companyId }) => companyId === 1],
    [{ roomTypeId: 2 }, ({ roomType }) => roomType === 2],
  ];
  for (const [request, holds] of filters) {
    const { guestInfo, totalCount } = await list(request);
    // Without this check, a filter that finds nothing would pass, since no row could break the
    // condition.
    expect(totalCount, JSON.stringify(request)).toBeGreaterThan(0);
    // Comparing the offending rows with an empty list prints them on failure, together with the
    // request.
    expect(
      guestInfo.filter((row) => !holds(row)),
      JSON.stringify(request),
    ).toEqual([]);
  }
});

test('people are found by their e-mail address, but not by a part such as "com"', async () => {
  const { store } = running.server;
  const { email } = contacts(store).get(stays(store).find(({ customerId }) => customerId === 1)!.contactId)!;
  // Searches the contacts as the manager and the stays as the front desk, and returns the distinct
  // addresses found in each. The long status list keeps the stays from being narrowed by their
  // status.
  const found = async (typed: string) => {
    const manager = running.as('manager@demo.test');
    const { data } = await manager.call<ContactRecord[]>('/contacts/getContacts', { contactName: typed });
    const { guestInfo } = await list({ nameSearch: typed, guestStatus: [1, 2, 3, 4, 5, 6, 7] });
    return [data, guestInfo].map((rows) => [...new Set(rows.map((row) => row.email))]);
  };
  const [name, domain] = email!.split('@');
  // Ways in which an address arrives when pasted from a mail program: with a display name, in
  // quotes, in angle brackets, or followed by a full stop. The part before the @ is enough if the
  // @ is typed as well.
  const texts = [
    email!,
    `"Lee, Ann" <${email!.toUpperCase()}>`,
    `'${email}' <${email}>`,
    `From: ${email}.`,
    `${name}@`,
  ];
  for (const typed of texts) expect(await found(typed), typed).toEqual([[email], [email]]);
  // The last text contains the whole address but is a different one, so a plain search for a
  // substring would wrongly match.
  for (const typed of ['com', domain!, `other${email}`]) expect(await found(typed), typed).toEqual([[], []]);
});

test('an unknown preset or an invalid id is refused', async () => {
  // `constructor` exists on ordinary JavaScript objects by inheritance, so a careless lookup of
  // presets would find it. An object whose `toString` is not a function throws when converted to
  // text. Both have to end in a proper refusal with status 400.
  for (const request of [{ filterBy: 'constructor' }, { guestStatus: { toString: 1 } }, { companyId: {} }])
    expect((await desk().call('/guest/getGuests', request)).status, JSON.stringify(request)).toBe(400);
});

test('"today" is the day at the property, not in UTC', async () => {
  const { departure } = stays(running.server.store).find(
    (stay) => stay.customerId === 1 && !stay.masterId && stay.statusFlag === 3,
  )!;
  // 22:30 at -05:00 is 03:30 of the next day in UTC, so the two ways of reading "today" give
  // different days.
  const evening = new Date(`${departure}T22:30:00-05:00`);
  // Only `Date` is faked. The request to the server still needs working timers.
  vi.useFakeTimers({ now: evening, toFake: ['Date'] });
  // The real clock returns even if the request fails, otherwise the following tests would run on
  // the faked day.
  const { guestInfo } = await list({ filterBy: 'departingToday' }).finally(() => vi.useRealTimers());
  // The comparison also fails for an empty list, as its set would lack the departure day.
  expect(new Set(guestInfo.map(({ SessionEndDate }) => SessionEndDate))).toEqual(new Set([departure]));
});

test('a building filter includes all parts of the building, or only the selected ones', async () => {
  // Finds the ids by name: a campus and two of its parts.
  const [campus, lighthouse, boathouse] = ['Harbour Campus', 'Lighthouse', 'Boathouse'].map(
    (name) =>
      [...running.server.store.collection<{ id: number; valuename: string }>('listValues').all()].find(
        ({ valuename }) => valuename === name,
      )!.id,
  );
  // Past stays only: their groups don't affect the counts.
  const departed = { departType: 'before', departDate: new Date().toISOString() };
  const count = async (...buildingFilter: number[]) => (await list({ ...departed, buildingFilter })).totalCount;
  // Selecting the campus along with both parts must count the stays of the parts once. If the
  // campus added its own matches, the total would be higher than the sum.
  expect(await count(campus!, lighthouse!, boathouse!)).toBe((await count(lighthouse!)) + (await count(boathouse!)));
  // With one part selected, the campus itself no longer widens the result to the other part.
  expect(await count(campus!, lighthouse!)).toBe(await count(lighthouse!));
  expect(await count(campus!)).toBe(await count(campus!, lighthouse!, boathouse!));
  // The equations above would also hold if each count were 0.
  expect(await count(lighthouse!)).toBeGreaterThan(0);
});

test('child stays are listed below their master, and on their own if the master is not in the list', async () => {
  const { store } = running.server;
  const child = stays(store).find(({ masterId }) => masterId !== null)!;
  // The children of the master, without the master itself, which is therefore added separately for
  // the statuses below.
  const family = stays(store).by('masterId', child.masterId);
  const statusOf = (stay: Stay) => stay.statusFlag;
  // Covers the statuses of the whole group, so that the status filter can't be the reason why one
  // of its stays is absent.
  const guestStatus = [...new Set([...family, stays(store).get(child.masterId!)!].map(statusOf))];
  const ids = async (request: object) =>
    (await list(request)).guestInfo.map(({ customerguestinstanceId }) => customerguestinstanceId);

  const master = stays(store).get(child.masterId!)!;
  expect(await ids({ guestStatus, confirmationNum: master.confirmationNumber })).toEqual([master.id]);
  // The search matches the child but not its master, so the child has to appear as a row of its
  // own.
  expect(await ids({ guestStatus, confirmationNum: child.confirmationNumber })).toEqual([child.id]);
  expect((await ids({ guestStatus, masterguestinstanceId: [master.id] })).toSorted()).toEqual(
    family.map(({ id }) => id),
  );
});

test('the badge of a view counts exactly the stays with an alert', async () => {
  const { customerrecordviewId } = await viewNamed('In House');
  const counted = await list({ alertCount: true, customerrecordviewId, index: 1 });
  const all = [];
  for (let page = 0; page * 50 < counted.totalCount; page++)
    all.push(...(await list({ customerrecordviewId, page })).guestInfo);
  // An alert can come from the stay, from its chat or from one of its children, and the badge has
  // to count these three cases.
  const alerting = all.filter(
    ({ guestAlert, chatAlert, childalertstatus }) => guestAlert || chatAlert || childalertstatus,
  );
  expect(counted.guestInfo).toHaveLength(alerting.length);
  // Rules out that the two lengths agree just because there are no alerts.
  expect(alerting.length).toBeGreaterThan(0);
});

test('a guest who writes after the check-out is listed and counted until the message has been read', async () => {
  const { store } = running.server;
  const [inHouse, leads] = [await viewNamed('In House'), await viewNamed('Leads')];
  // A checked-out stay without a master, so that it would be a row of its own and not be listed
  // under a group.
  const gone = stays(store).find((stay) => stay.customerId === 1 && stay.statusFlag === 4 && !stay.masterId)!;
  const finds = async ({ customerrecordviewId }: RecordView, request = {}) => {
    const { guestInfo, totalCount } = await list({ customerrecordviewId, ...request });
    const isThere = guestInfo.some(({ customerguestinstanceId: id }) => id === gone.id);
    return [isThere, totalCount];
  };
  const byName = { nameSearch: gone.confirmationNumber };
  // In order: the badge, a plain search, a search for checked-out stays, and a search for a status
  // that the stay doesn't have.
  const requests = [
    { alertCount: true, guestStatus: [3], filterBy: 'currentlyStaying' },
    byName,
    { ...byName, guestStatus: [4] },
    { ...byName, guestStatus: [2] },
  ];
  // `Promise.all` keeps the order of the requests, so the results can be compared by position.
  const found = async () =>
    (await Promise.all(requests.map((request) => finds(inHouse, request)))).map(([isFound]) => isFound);
  // Before the message, the stay turns up only when its own status is asked for.
  expect(await found()).toEqual([false, false, true, false]);
  stays(store).update(gone.id, { chatAlert: 1 });
  // The unread message brings the stay into the badge and the plain search, but doesn't override a
  // filter for another status.
  expect(await found()).toEqual([true, true, true, false]);
  expect(await finds(leads, byName)).toEqual([false, 0]);
  // The store is shared, so the alert has to go before the next tests run.
  stays(store).update(gone.id, { chatAlert: 0 });
});

test('only users with the right see contacts, but everybody can ask for the contacts badge', async () => {
  const allowed = running.as('contacts@demo.test');
  const { data } = await allowed.call<ContactRecord[]>('/contacts/getContacts/', {
    contactActiveStatus: 0,
    orderBy: 'firstName',
  });
  expect(data.length).toBeGreaterThan(0);
  // The status 0 must act as a filter. If it were taken for "not sent", active contacts would be
  // in the list too.
  expect(new Set(data.map(({ activeStatus }) => activeStatus))).toEqual(new Set([0]));
  expect((await desk().call('/contacts/getContacts', {})).status).toBe(403);
  // The same user as in the refused request above: asking for the badge gives an empty list
  // instead of an error.
  expect((await desk().call('/contacts/getContacts', { contactAlerts: true })).data).toEqual([]);
  expect((await allowed.call('/guest/getGuests', {})).status).toBe(403);
});

test('users have no access to records and views of other customers', async () => {
  const foreign = stays(running.server.store).find(({ customerId }) => customerId === 2)!;
  const { call } = desk();
  expect(
    (await call('/checkGuestCustomer/', { guestId: String(foreign.id), guestMasterId: '1', type: 'guest' })).status,
  ).toBe(404);
  // The same request with a stay of the user's own customer succeeds, so the 404 above is due to
  // the foreign stay and not to the form of the request.
  expect((await call('/checkGuestCustomer/', { guestId: '1', guestMasterId: '1', type: 'guest' })).status).toBe(200);
  const foreignView = (await running.as('admin@other.test').call<RecordView[]>('/configuration/getRecordView'))
    .data[0]!;
  expect((await call('/guest/getGuests', { customerrecordviewId: foreignView.customerrecordviewId })).status).toBe(403);
  expect(
    (await list({})).guestInfo.every(({ customerguestinstanceId }) => customerguestinstanceId !== foreign.id),
  ).toBe(true);
});

test('the short lists of the record forms answer to POST requests', async () => {
  for (const address of [recordAddresses.contactTypes, recordAddresses.instanceTypes, recordAddresses.optionStatuses]) {
    expect((await desk().call<unknown[]>(address, {})).data.length, address).toBeGreaterThan(2);
  }
});

test("a company's user sees only the stays of that company", async () => {
  const { call, user } = running.as('travel@northwind.test');
  const [view] = (await call<RecordView[]>('/configuration/getRecordViewByUserId')).data;
  // The request tries to switch the restriction to company records off. The answer must stay
  // within the user's company all the same.
  const { data } = await call<Page>('/guest/getGuests', {
    customerrecordviewId: view!.customerrecordviewId,
    onlycompanyrecords: 0,
  });
  expect(data.totalCount).toBeGreaterThan(0);
  expect(new Set(data.guestInfo.map(({ companyId }) => companyId))).toEqual(new Set([user.companyId]));
});

test('system labels work in filters and appear on the rows of a list', async () => {
  const { store } = running.server;
  const row = (tagId: number) => ({ tagId, tagValueTypeId: 1, connectorId: 1 });
  const { guestInfo } = await list({ labels: [row(systemLabel.returningGuest), row(systemLabel.noCard)] });
  expect(guestInfo.length).toBeGreaterThan(0);
  for (const { guestMasterId, SessionStartDate, cctype, stripeBankAccount, tags } of guestInfo) {
    // A returning guest must have a stay that ended by the day on which the listed one begins. A
    // later stay alone is not enough.
    expect(
      stays(store)
        .by('contactId', guestMasterId!)
        .some(({ departure }) => departure <= SessionStartDate!),
    ).toBe(true);
    expect([cctype, stripeBankAccount]).toEqual([null, 0]);
    expect(tags!.map(({ tagName }) => tagName)).toContain('Returning Guest');
  }

  const contactsWith = async (tagId: number) =>
    (
      await running.as('manager@demo.test').call<ContactRecord[]>('/contacts/getContacts', { labels: [row(tagId)] })
    ).data.map(({ guestMasterId }) => guestMasterId);
  const returning = await contactsWith(systemLabel.returningGuest);
  // The contact list may hold more returning guests than the page of stays, so it has to include
  // these contacts but not equal them.
  expect(returning).toEqual(expect.arrayContaining(guestInfo.map(({ guestMasterId }) => guestMasterId)));
  expect(returning.filter((id) => stays(store).by('contactId', id!).length < 2)).toEqual([]);
  const withoutCard = await contactsWith(systemLabel.noCard);
  // The label for a missing card depends on the contact alone, so it must also reach contacts who
  // have no stays.
  expect(withoutCard.some((id) => !stays(store).by('contactId', id!).length)).toBe(true);
  expect(withoutCard).not.toContain(
    contacts(store).find(({ customerId, cctype }) => customerId === 1 && Boolean(cctype))!.id,
  );
});

test('the label filter of a list checks the labels of the stay and of its guest', async () => {
  const label = labels(running.server.store).by('tagName', 'Parking')[0]!;
  const row = { tagId: label.id, tagValueTypeId: label.tagValueTypeId, moduleId: ModuleId.stay, tag: {} as Label };
  // The same label row three ways: left out, required, and negated.
  const [all, parking, without] = [
    await list({}),
    await list({ labels: [row] }),
    await list({ labels: [{ ...row, negation: 1 }] }),
  ];
  expect(parking.totalCount).toBeGreaterThan(0);
  expect(without.totalCount).toBeGreaterThan(parking.totalCount);
  // A stay must fall under the label or its negation, so the two counts together reach at least
  // the total. The check allows for a stay that is counted in both.
  expect(all.totalCount).toBeLessThanOrEqual(parking.totalCount + without.totalCount);
  // One opening bracket without a closing one.
  const refused = await desk().call('/guest/getGuests', { labels: [{ ...row, numberOpenBrackets: 1 }] });
  expect(refused).toMatchObject({
    status: 400,
    error: 'The number of open and close brackets in the Label Filter must match',
  });
});

test("among a guest's stays, the present one comes first, then the one that begins nearest to today", async () => {
  const { store } = running.server;
  const { newContact, newStay } = fixtures(running);
  const contactId = newContact({ lastName: 'Twice' });
  // Days are counted from today at customer 1, the customer of the front desk user, so the test
  // gives the same result on any date.
  const day = (days: number) => dayPlus(todayOf(store, 1), { days });
  const { reserved, checkedIn } = StayStatus;
  // The second stay should have begun 20 days ago, but the guest never came. It is still in "Arrivals".
  for (const [arrival, statusFlag] of [
    [100, reserved],
    [-20, reserved],
    [40, reserved],
    [0, reserved],
    [-60, checkedIn],
  ] as const)
    newStay(day(arrival), day(120), { contactId, statusFlag });
  // The stays share one guest and one departure day, so these sort orders can't tell them apart
  // and the rule for a guest's own stays decides. The checked-in stay comes first although it
  // began 60 days ago; the others follow by their distance from today: 0, 20, 40 and 100 days.
  // Descending order must not reverse this.
  for (const order of [{}, { orderType: 'DESC' }, { orderBy: 'departure' }]) {
    const { guestInfo } = await list({ nameSearch: 'twice', ...order });
    expect(guestInfo.map(({ SessionStartDate }) => SessionStartDate)).toEqual([-60, 0, -20, 40, 100].map(day));
  }
});
