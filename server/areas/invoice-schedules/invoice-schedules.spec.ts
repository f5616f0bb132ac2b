/*
 * Checks on which days schedules are due, and what the job for scheduled invoices makes of open
 * charges. A typical test sets the clock, adds a schedule, guests and charges, runs the job at
 * chosen moments, and looks up invoices and letters by payee. The server and its store are shared,
 * and only the schedules are removed before each test. That is why tests make new guests and look
 * at the results of those alone.
 */
import { DateTime } from 'luxon';
import { afterAll, afterEach, beforeEach, expect, test, vi } from 'vitest';

import {
  PaymentFrequency,
  type InvoiceSchedule,
  type PayeeWithoutSchedule,
} from '../../../src/app/invoice-schedules/invoice-schedule.model.ts';
import type { InvoiceItem } from '../../../src/app/invoices/invoice-item.model.ts';
import { StayStatus } from '../../../src/app/records/stay-status.model.ts';
import { users } from '../../platform/accounts.ts';
import { dayIn } from '../../platform/days.ts';
import { startTestServer } from '../../test-client.ts';
import { fixtures, itIs } from '../../test-fixtures.ts';
import { invoiceItems, invoices, shares } from '../invoices/invoices.service.ts';
import { recordTerms } from '../invoices/pricing/terms.service.ts';
import { journeyOf } from '../journey/journey.service.ts';
import { storedMessages } from '../guest-messages/stored-messages.service.ts';
import { contacts, stays, type Contact, type Stay } from '../records/records.service.ts';
import { lastDueDay } from './due.ts';
import { schedules } from './schedules.ts';

const running = await startTestServer();
afterAll(running.close);
const { store, jobs, outbox } = running.server;

const zone = 'America/New_York';
/**
 * The clock is set before the job starts, and it stays at that moment afterwards. What a test adds
 * after a run is therefore dated at that run until the clock is set again.
 */
const run = (moment: string) => (itIs(moment), jobs.run('scheduled invoices'));

beforeEach(() => {
  // Only `Date` is replaced. Timers stay real, so waiting for the server still works.
  vi.useFakeTimers({ toFake: ['Date'] });
  // The sample schedules would otherwise bill the guests of the tests too.
  for (const { id } of schedules(store).all()) schedules(store).remove(id);
});
afterEach(() => vi.useRealTimers());

const { weekly, biWeekly, monthly, atDeparture } = PaymentFrequency;
/**
 * Weekdays are numbered as in `getUTCDay`, with Sunday as 0. For a monthly schedule the same field
 * holds the day of the month.
 */
const [monday, friday] = [1, 5];
/**
 * The start date is a Monday. It fixes which weeks count for a schedule every other week, and the
 * day for schedules that have none set.
 */
const timing = (paymentfrequencytypeId: number, dayofinterval: number | null = null) => ({
  paymentfrequencytypeId,
  dayofinterval,
  startdate: '2027-01-04',
  enddate: '2027-12-31',
  sendinvoicetime: '09:00',
});

// The columns are the schedule, the moment up to which it is done, the present moment and the
// expected day. With several missed Fridays, the search goes back from 28 March and stops at the
// 26th, so the 12th and 19th give no days of their own. Every other week, 11 January is 7 days
// after the start, an odd week, and 18 January is 14 days after it, an even one. In February, the
// 30th becomes the smaller of 30 and 28.
test.each<[string, Partial<InvoiceSchedule>, string, string, string | undefined]>([
  ['weekly', timing(weekly, friday), '2027-03-01T12:00', '2027-03-05T09:00', '2027-03-05'],
  ['before its time', timing(weekly, friday), '2027-03-01T12:00', '2027-03-05T08:59', undefined],
  ['just done', timing(weekly, friday), '2027-03-05T09:00', '2027-03-05T09:01', undefined],
  ['switched on later that day', timing(weekly, friday), '2027-03-05T10:00', '2027-03-05T12:00', undefined],
  ['several missed', timing(weekly, friday), '2027-03-05T09:00', '2027-03-28T12:00', '2027-03-26'],
  ['every other week', timing(biWeekly, monday), '2027-01-04T09:00', '2027-01-11T12:00', undefined],
  ['every other week', timing(biWeekly, monday), '2027-01-04T09:00', '2027-01-18T12:00', '2027-01-18'],
  ['on the 30th', timing(monthly, 30), '2027-02-01T00:00', '2027-02-28T09:00', '2027-02-28'],
  ['without a day', timing(monthly), '2027-02-01T00:00', '2027-02-28T09:00', '2027-02-04'],
  [
    'not begun',
    { ...timing(weekly, friday), startdate: '2027-03-06' },
    '2027-03-01T00:00',
    '2027-03-07T00:00',
    undefined,
  ],
  ['ended', { ...timing(weekly, friday), enddate: '2027-03-04' }, '2027-03-01T00:00', '2027-03-07T00:00', undefined],
])('the day on which invoices are due: %s', (_case, schedule, since, now, day) => {
  itIs(now);
  // The table has local times, while the stored moments are in UTC. A due time equal to this
  // moment counts as done.
  const moment = DateTime.fromISO(since, { zone }).toUTC().toISO()!;
  expect(lastDueDay(schedule as InvoiceSchedule, zone, moment)).toBe(day);
});

const message = storedMessages(store).by('Description', 'Your invoice')[0]!;
/**
 * `doneUntil` and `setOn` come from the clock, so the clock has to be set before this is called.
 * `more` comes last and can replace any value, and nothing here passes the checks of the endpoint.
 */
function schedule(frequency: number, more: object = {}) {
  const doneUntil = new Date().toISOString();
  const guest = { guestschedule: 1, userId: null, sendinvoicemessageId: message.id } as const;
  const setOn = dayIn(zone);
  return schedules(store).insert({ ...timing(frequency), ...guest, customerId: 1, setOn, doneUntil, ...more });
}

const { newContact, newStay } = fixtures(running);
/** A stay of a new contact, whose card is valid. */
function newGuest(changes: Partial<Stay> = {}, person: Partial<Contact> = {}): Stay {
  // A contact is made on each call. If `changes` has a `contactId`, the stay belongs to that one
  // instead, which is how one guest gets a second room.
  const contactId = newContact({ cctype: 'Visa', ccdigits: '1111', ccexp: '08/39', ...person });
  return stays(store).get(newStay('2027-03-01', '2027-03-10', { contactId, ...changes }))!;
}
function charge(stay: Stay, price = 100, payeeId = stay.contactId) {
  // An existing item and an existing share serve as patterns, so that only the values that matter
  // here have to be given. The new share has no invoice and is therefore open. With another
  // `payeeId`, somebody else pays for this stay.
  const { id: _item, ...item } = invoiceItems(store).find(({ stayId }) => stayId !== null)!;
  const own = { stayId: stay.id, assignedguestinstanceId: stay.id, invoiceitemscheduleId: null, price };
  const today = { startdate: dayIn(zone), createdDate: new Date().toISOString() };
  const { id: invoiceitemId } = invoiceItems(store).insert({ ...item, ...own, ...today });
  const { id: _share, ...pattern } = shares(store).get(1)!;
  return shares(store).insert({ ...pattern, invoiceitemId, invoiceId: null, payeeId, price, tax: 0 });
}
/**
 * An entry without a status is still open. The messages of closed entries are left out.
 */
const openPoints = ({ id }: Stay) =>
  journeyOf(store, ['stay', id]).flatMap(({ status, message }) => (status ? [] : message));
const invoicesOf = (payeeId: number) => invoices(store).by('payeeId', payeeId);
const lettersTo = (payeeId: number) =>
  outbox.newestFirst(Infinity).filter(({ to }) => to === contacts(store).get(payeeId)!.email);

test('a schedule puts the open charges of each guest on one invoice, and sends it with its PDF once', async () => {
  itIs('2027-03-01T12:00');
  schedule(weekly, { dayofinterval: friday });
  const [guest, other, credited] = [newGuest(), newGuest(), newGuest()];
  const cancelled = newGuest({ statusFlag: StayStatus.cancelled });
  // The id is cleared, so that the copy doesn't take the id of the original.
  const ownMessage = storedMessages(store).insert({ ...message, id: undefined, emailSubject: 'As you wished' });
  const byHand = newGuest({ manualSendOnly: 1 });
  stays(store).update(other.id, { invoiceMessageId: ownMessage.id });
  for (const stay of [guest, guest, other, cancelled, byHand]) charge(stay);
  charge(credited, -50);
  // This share is owed by somebody who is neither the guest nor the main guest of the stay. The
  // totals below show that the schedule for guests leaves it open: `other` gets 100, not 170.
  charge(guest, 70, other.contactId);

  // The first run is a minute early, the second is on time, and the third must not bill again.
  for (const moment of ['2027-03-05T08:59', '2027-03-05T09:00', '2027-03-05T09:01']) await run(moment);
  const totals = [guest, other, credited, cancelled, byHand].map(({ contactId }) =>
    invoicesOf(contactId).map(({ total }) => total),
  );
  // Two charges of 100 make one invoice. A credit alone and a cancelled stay give none, and a stay
  // with `manualSendOnly` gets its invoice but no letter.
  expect(totals).toEqual([[200], [100], [], [], [100]]);
  const { id } = invoicesOf(guest.contactId)[0]!;
  expect(lettersTo(guest.contactId)).toMatchObject([{ attachments: [{ fileName: `Invoice ${id}.pdf` }] }]);
  expect(lettersTo(other.contactId)).toMatchObject([{ subject: 'As you wished' }]);
  expect(lettersTo(byHand.contactId)).toEqual([]);

  // After three weeks in which the server was off, one more invoice is sent, and the first one isn't sent again.
  charge(guest, 30);
  await run('2027-03-27T12:00');
  expect(invoicesOf(guest.contactId).map(({ total }) => total)).toEqual([200, 30]);
  expect(lettersTo(guest.contactId)).toHaveLength(2);
});

test('a payee who is a user gets the invoice at the address of their contact record', async () => {
  itIs('2027-03-01T12:00');
  const [stay, owner] = [newGuest(), newGuest()];
  const { id: userId } = users(store).find(({ contactId }) => Boolean(contactId))!;
  // The user is now linked to the new contact, and the schedule finds its payee through this link.
  users(store).update(userId, { contactId: owner.contactId });
  schedule(monthly, { dayofinterval: 5, guestschedule: 0, userId });
  charge(stay, 100);
  charge(stay, 40, owner.contactId);
  await run('2027-03-05T09:00');
  // The guest's own 100 stays open, as this schedule invoices only the chosen payee.
  expect([stay, owner].map(({ contactId }) => invoicesOf(contactId).length)).toEqual([0, 1]);
});

test('a schedule at departure bills a stay on its booked departure day, and later charges on the next day', async () => {
  itIs('2027-03-08T12:00');
  schedule(atDeparture);
  // Without changes, a new guest leaves on 10 March. The other one leaves after the last run.
  const [leaving, staying] = [newGuest(), newGuest({ departure: '2027-03-20' })];
  for (const stay of [leaving, staying]) charge(stay);
  const sent: number[] = [];
  for (const day of ['09', '10', '11', '12']) {
    // The clock still stands at 9:00 on the 10th, so this charge comes just after the invoice of
    // that day.
    if (day === '11') charge(leaving, 5);
    await run(`2027-03-${day}T09:00`);
    sent.push(invoicesOf(leaving.contactId).length);
  }
  // Nothing on the 9th, the stay on the 10th, the late charge on the 11th, and nothing more on the
  // 12th.
  expect(sent).toEqual([0, 1, 2, 2]);
  expect(invoicesOf(staying.contactId)).toEqual([]);
});

test('a schedule at departure also bills guests whose departure or check-out was entered late', async () => {
  const reserved = { departure: '2027-03-10', statusFlag: StayStatus.reserved };
  // All four are open when the schedule is set on 8 March. The first has never checked in, the
  // next two are still booked until the end of the month, and the last one left on the 7th, before
  // the schedule was set.
  const [late, shortened, early, before] = [
    newGuest(reserved),
    newGuest({ departure: '2027-03-31' }),
    newGuest({ departure: '2027-03-31' }),
    newGuest({ departure: '2027-03-07' }),
  ];
  itIs('2027-03-08T12:00');
  schedule(atDeparture);
  for (const stay of [late, shortened, early, before]) charge(stay);
  const billed = () => [late, shortened, early, before].map(({ contactId }) => invoicesOf(contactId).length);
  await run('2027-03-14T09:00');
  expect(billed()).toEqual([0, 0, 0, 0]);

  // The three changes are entered after the run of the 14th, with departures on the 14th, 12th and
  // 13th. The run of the 15th has to find all of them, though none is on its own day. The fourth
  // guest stays unbilled.
  stays(store).update(late.id, { statusFlag: StayStatus.checkedOut, endedOn: '2027-03-14' });
  stays(store).update(shortened.id, { departure: '2027-03-12' });
  stays(store).update(early.id, { statusFlag: StayStatus.checkedOut, endedOn: '2027-03-13' });
  await run('2027-03-15T09:00');
  expect(billed()).toEqual([1, 1, 1, 0]);
});

// The columns are how the main guest leaves, the booked departure, a change made after the run of
// the 12th, the departure of the members, and the expected due days with the paid amounts. The
// first charges are 100 + 200 = 300, and two later ones of 35 make 70. If the main guest leaves
// before the member, the 300 are billed then, and the 70 wait until the member leaves on the 15th.
// If the main guest leaves last, all 370 come together.
test.each<[string, string, Partial<Stay>, string, string[]]>([
  ['first', '2027-03-12', {}, '2027-03-15', ['2027-03-12 300', '2027-03-15 70']],
  ['last', '2027-03-15', {}, '2027-03-12', ['2027-03-15 370']],
  [
    'early, after the time of the invoices',
    '2027-03-20',
    { statusFlag: StayStatus.checkedOut, endedOn: '2027-03-12' },
    '2027-03-15',
    ['2027-03-13 300', '2027-03-15 70'],
  ],
])('a main guest who leaves %s gets one invoice for the group', async (_case, departure, checkOut, until, billed) => {
  itIs('2027-03-08T12:00');
  schedule(atDeparture);
  const main = newGuest({ departure, autochargeCC: 1 });
  // Both belong to the group, but only the first one's charges are paid by the main guest.
  const [member, payingHerself] = [0, 1].map(() => newGuest({ masterId: main.id, departure: until })) as [Stay, Stay];
  charge(main, 100);
  charge(member, 200, main.contactId);
  charge(payingHerself, 50);
  // With this payment term, an invoice is due on the day on which it is made.
  recordTerms(store).insert({ customerId: 1, stayId: main.id, contactId: null, payeeId: null, paymenttermId: 1 });
  for (const day of ['11', '12', '13', '14', '15', '16']) {
    itIs(`2027-03-${day}T08:00`);
    // These are made an hour before the run of the same day, and still don't go on the invoice of
    // the main guest's departure.
    if (['12', '13'].includes(day)) charge(member, 35, main.contactId);
    await run(`2027-03-${day}T09:00`);
    // On this day the 9:00 run is already over, so a check-out entered now is first seen by the
    // run of the 13th.
    if (day === '12') stays(store).update(main.id, checkOut);
  }
  // "Auto Charge" of the main guest counts, so everything is paid.
  expect(invoicesOf(main.contactId).map(({ duedate, paid }) => `${duedate} ${paid}`)).toEqual(billed);
  // The main guest's "Auto Charge" doesn't reach a member who pays for herself.
  expect(invoicesOf(payingHerself.contactId)).toMatchObject([{ total: 50, paid: 0 }]);
});

// Each row has one person who is still only reserved after the departure day, 10 March. In the
// first row the charge is there from the start, but is billed only on the 11th, when the main
// guest can no longer be expected. In the second, a charge made on the 11th is billed the same
// day.
test.each([
  ['main guest', { statusFlag: StayStatus.reserved }, {}, '08'],
  ['member', {}, { statusFlag: StayStatus.reserved }, '11'],
])('a %s who has never come holds back no invoice of the group', async (_who, main, member, chargedOn) => {
  itIs('2027-03-08T12:00');
  schedule(atDeparture);
  const { id: masterId, contactId } = newGuest(main);
  const stay = newGuest({ masterId, ...member });
  const made: number[] = [];
  for (const day of ['08', '10', '11', '12']) {
    itIs(`2027-03-${day}T08:00`);
    if (day === chargedOn) charge(stay, 100, contactId);
    await run(`2027-03-${day}T09:00`);
    made.push(invoicesOf(contactId).length);
  }
  expect(made).toEqual([0, 0, 1, 1]);
});

test('who pays for a member of the group gets the letter, with the payment settings of the main stay', async () => {
  itIs('2027-03-01T12:00');
  // The template names no recipients, so a letter can reach the payer only because they are the
  // payer.
  const toNobody = storedMessages(store).insert({ ...message, id: undefined, recipientList: [] });
  schedule(weekly, { dayofinterval: friday, sendinvoicemessageId: toNobody.id });
  const group = () => {
    const main = newGuest();
    // The second room has the same contact as the main stay, and the member has a contact of their
    // own.
    const [member, secondRoom] = [{}, { contactId: main.contactId }].map((more) =>
      newGuest({ masterId: main.id, ...more }),
    ) as [Stay, Stay];
    charge(member, 100, main.contactId);
    return { main, member, secondRoom };
  };
  const [family, held, secondHeld] = [group(), group(), group()];
  // The member's settings must have no effect, as the main guest pays.
  stays(store).update(held.member.id, { manualSendOnly: 1, autochargeCC: 1 });
  stays(store).update(secondHeld.secondRoom.id, { manualSendOnly: 1 });
  // This puts a charge of the held room on the invoice, and so its setting holds back the letter
  // for the main guest.
  charge(secondHeld.secondRoom, 50);
  await run('2027-03-05T09:00');
  const letters = [family, held, secondHeld].map(({ main, member }) =>
    [main, member].map(({ contactId }) => lettersTo(contactId).length),
  );
  expect(letters).toEqual([
    [1, 0],
    [1, 0],
    [0, 0],
  ]);
});

test('payment settings of the main stay reach what its guest pays for the group, and no others', async () => {
  itIs('2027-03-01T12:00');
  schedule(weekly, { dayofinterval: friday });
  // Three weekly runs give the main guest three invoices: one with the member's charge only, one
  // with the second room's only, and one with charges of the main stay and the second room.
  const main = newGuest();
  const [member, secondRoom] = [{}, { contactId: main.contactId }].map((more) =>
    newGuest({ masterId: main.id, ...more }),
  ) as [Stay, Stay];
  charge(member, 100, main.contactId);
  await run('2027-03-05T09:00');
  charge(secondRoom, 50);
  await run('2027-03-12T09:00');
  charge(main, 60);
  charge(secondRoom, 60);
  await run('2027-03-19T09:00');
  const [forMember, forSecondRoom, forBoth] = invoicesOf(main.contactId).map(({ id }) => id) as [
    number,
    number,
    number,
  ];
  // An item that is added on the page of the invoice belongs to no stay.
  const added = charge(main, 20);
  // Without a stay, the item has no settings of its own. It must not keep the first invoice from
  // following the main stay.
  invoiceItems(store).update(added.invoiceitemId, { stayId: null, assignedguestinstanceId: null });
  shares(store).update(added.id, { invoiceId: forMember });

  const manager = running.as('manager@demo.test');
  const settings: string[] = [];
  // The steps build on each other, so each row shows the invoices with all settings made so far.
  // The order is part of what is expected below.
  for (const [modifiedField, key] of [
    ['autoCharge', 'autochargeCC'],
    ['manualSend', 'manualSendOnly'],
  ] as const)
    for (const [name, { id }, isOn] of [
      ['member', member, 1],
      ['main', main, 1],
      ['second', secondRoom, 1],
      ['main', main, 0],
      ['second', secondRoom, 0],
    ] as const) {
      await manager.call('/guest/updateGuestSetting', { cgiId: id, modifiedField, [key]: isOn });
      const values = [forMember, forSecondRoom, forBoth].map((invoiceId) => invoices(store).get(invoiceId)![key]);
      settings.push(`${key} ${name} ${isOn}: ${values}`);
    }
  // The member changes nothing. Switching off "Auto Charge" on the main stay switches it off on
  // all three, though the second room still has it on. Holding back letters is different: when the
  // main stay is released, the two invoices with charges of the second room stay held until that
  // room is released too.
  expect(settings).toEqual([
    'autochargeCC member 1: 0,0,0',
    'autochargeCC main 1: 1,1,1',
    'autochargeCC second 1: 1,1,1',
    'autochargeCC main 0: 0,0,0',
    'autochargeCC second 0: 0,0,0',
    'manualSendOnly member 1: 0,0,0',
    'manualSendOnly main 1: 1,1,1',
    'manualSendOnly second 1: 1,1,1',
    'manualSendOnly main 0: 0,1,1',
    'manualSendOnly second 0: 0,0,0',
  ]);
});

// The manager has a monthly schedule of their own, due on the 20th and ending on the 21st, beside
// the weekly one for guests. On the 5th, the weekly one bills the manager's own stay, 1000, and
// leaves the 5 of the group. On the 20th, the manager's schedule takes 5 + 20 = 25. By the 26th it
// has ended, so the weekly one bills the 26.
test('a payee with an invoice schedule of their own gets the charges of the group by that one until it ends', async () => {
  itIs('2027-03-01T12:00');
  schedule(weekly, { dayofinterval: friday });
  const manager = newGuest({ departure: '2027-03-31' });
  const { id: userId } = users(store).find(({ contactId }) => Boolean(contactId))!;
  users(store).update(userId, { contactId: manager.contactId });
  schedule(monthly, { dayofinterval: 20, enddate: '2027-03-21', guestschedule: 0, userId });
  const billed: number[][] = [];
  for (const day of ['05', '20', '26']) {
    itIs(`2027-03-${day}T08:00`);
    // The day serves as the price, so the totals show which charges are on which invoice.
    charge(newGuest({ masterId: manager.id, departure: '2027-03-31' }), Number(day), manager.contactId);
    if (day === '05') charge(manager, 1000);
    await run(`2027-03-${day}T09:00`);
    billed.push(invoicesOf(manager.contactId).map(({ total }) => total));
  }
  expect(billed).toEqual([[1000], [1000, 25], [1000, 25, 26]]);
});

test('the page lists the payees whose open charges no schedule invoices', async () => {
  const [manager, limited] = [running.as('manager@demo.test'), running.as('travel@northwind.test')];
  const ask = (user = manager) => user.call<PayeeWithoutSchedule[]>('/invoices/getPayeesWithoutSchedule', {});
  const [stay, lead] = [newGuest(), newGuest({ statusFlag: StayStatus.lead })];
  const company = newGuest({}, { firstName: 'Northwind', lastName: '', companyId: 1 });
  for (const price of [100, 50]) charge(stay, price, company.contactId);
  for (const own of [stay, lead]) charge(own);
  // Other tests leave open charges in the same store, so only the payees of this test are kept.
  const left = async () => {
    const { data } = await ask();
    return data.filter(({ payeeId }) => [stay, lead, company].some(({ contactId }) => contactId === payeeId));
  };
  const northwind = { payeeId: company.contactId, firstName: 'Northwind', openAmount: 150 };

  // Neither of these two schedules helps: one has already ended, and the other ends a day before
  // the guest leaves on the 10th.
  schedule(monthly, { enddate: '2020-01-01' });
  // This schedule ends before the guest leaves.
  schedule(atDeparture, { enddate: '2027-03-09' });
  // The guest with the status `lead` isn't listed in spite of an open charge. The company is
  // listed with 100 + 50.
  expect(await left()).toMatchObject([northwind, { payeeId: stay.contactId, openAmount: 100 }]);
  // A running schedule for guests covers the guest, but not the company, which pays for somebody
  // else's stay. That takes a schedule for the company's own user.
  schedule(monthly, { enddate: '2099-01-01' });
  expect(await left()).toMatchObject([northwind]);
  const { id: userId } = users(store).find(({ contactId }) => Boolean(contactId))!;
  users(store).update(userId, { contactId: company.contactId });
  schedule(monthly, { enddate: '2099-01-01', guestschedule: 0, userId });
  expect(await left()).toEqual([]);
  expect((await ask(limited)).status).toBe(403);
});

test('"At Departure" names the payee if nobody has come, as nothing is invoiced then', async () => {
  itIs('2027-03-08T12:00');
  schedule(atDeparture);
  const main = newGuest({ statusFlag: StayStatus.reserved });
  charge(newGuest({ masterId: main.id, statusFlag: StayStatus.reserved }), 100, main.contactId);
  // Asks the page anew each time, since the answer depends on the clock.
  const isNamed = async () => {
    const asked = await running
      .as('manager@demo.test')
      .call<PayeeWithoutSchedule[]>('/invoices/getPayeesWithoutSchedule', {});
    return asked.data.some(({ payeeId }) => payeeId === main.contactId);
  };
  const named = [await isNamed()];
  await run('2027-03-11T09:00');
  named.push(await isNamed());
  // On the 8th the guests may still come, so the schedule counts as one that will invoice. After
  // the booked departure, with both still only reserved, it won't, and the payee is named.
  expect(named).toEqual([false, true]);
});

test('where guests are invoiced by a schedule, "Payments" names the payees whom no schedule invoices', async () => {
  const stay = newGuest();
  const payee = newGuest({}, { firstName: 'Maya', lastName: 'Dahl' });
  charge(stay);
  for (const price of [1200, 87.4]) charge(stay, price, payee.contactId);
  const ask = (user: string) =>
    running.as(user).call<string[]>('/invoices/getBillingHints', { customerguestinstanceId: stay.id });
  // The answer may also have hints about prices without a schedule, which don't matter here.
  const named = async () => (await ask('manager@demo.test')).data.filter((text) => text.startsWith('No schedule'));

  // Without a schedule for guests there are no such hints, although the same charges are open.
  // With one, the guest's own 100 is covered, and only the other payee is named, with 1200 +
  // 87.40.
  expect(await named()).toEqual([]);
  schedule(monthly, { enddate: '2099-01-01' });
  expect(await named()).toEqual([
    'No schedule invoices Maya Dahl: $1,287.40 open. Tick the charges, and press "Add Charges to Invoice".',
  ]);
  expect((await ask('new@demo.test')).status).toBe(403);
});

test('"Auto Charge" charges the card, and after a refusal leaves the invoice open with a journey entry', async () => {
  itIs('2027-03-01T12:00');
  schedule(weekly, { dayofinterval: friday });
  // One guest has a valid card, one a valid card but no e-mail address, and one a card that has
  // expired.
  const [good, unreached, refused] = [{}, { email: null }, { ccexp: '08/19' }].map((person) =>
    newGuest({ autochargeCC: 1 }, person),
  ) as [Stay, Stay, Stay];
  for (const stay of [good, unreached, refused]) charge(stay);
  // Through this charge of a group member, the refused invoice comes to 100 + 20 = 120, the amount
  // in the letter below.
  charge(newGuest({ masterId: refused.id }), 20, refused.contactId);
  await run('2027-03-05T09:00');
  expect([good, unreached, refused].map(({ contactId }) => invoicesOf(contactId)[0]!.paid)).toEqual([100, 100, 0]);
  // Once the card has paid, a missing address leaves nothing open for staff.
  expect([good, unreached].flatMap(openPoints)).toEqual([]);
  expect(openPoints(refused)).toEqual([expect.stringContaining('Payment failed: Your card has expired.')]);
  // The card is charged before the letter is written.
  const asked = [good, refused].map(({ contactId }) => invoicesOf(contactId)[0]!.sentMessages[0]!.emailText);
  // The paid invoice must not ask for money, while the refused one must.
  expect(asked).toEqual([expect.not.stringContaining('is due by'), expect.stringContaining('$120.00 is due by')]);
});

test('a refused card of a main guest is reported on the main stay until the invoice is paid', async () => {
  itIs('2027-03-01T12:00');
  schedule(weekly, { dayofinterval: friday });
  const main = newGuest({ autochargeCC: 1 }, { ccexp: '08/19' });
  const member = newGuest({ masterId: main.id });
  // The charge belongs to the member's stay, but the card is that of the main guest, so the entry
  // has to be on the main stay.
  charge(member, 20, main.contactId);
  await run('2027-03-05T09:00');
  expect([main, member].map((stay) => openPoints(stay).length)).toEqual([1, 0]);
  const { id: invoiceId } = invoicesOf(main.contactId)[0]!;
  const payment = { invoiceId, payFull: true, paymentmethodId: 3 };
  // The member leaves the group before the payment. The entry on the main stay must close even so.
  stays(store).update(member.id, { masterId: null });
  await running.as('admin@demo.test').call('/invoices/payCharges', payment);
  expect(openPoints(main)).toEqual([]);
});

test('an invoice that could not be created or sent has an open journey entry until it has worked', async () => {
  itIs('2027-03-01T12:00');
  schedule(weekly, { dayofinterval: friday });
  const [unreached, changed] = [newGuest({}, { email: null }), newGuest()];
  // Nine nights at 100 from the 1st to the 10th, which matches the share of 900 and the stay as it
  // was booked.
  const item = { startdate: '2027-03-01', enddate: '2027-03-10', pricetypeId: 1, baseprice: 100, quantity: 9 };
  for (const stay of [unreached, changed]) invoiceItems(store).update(charge(stay, 900).invoiceitemId, item);
  const departureDate = '2027-03-12';
  const desk = running.as('frontdesk@demo.test');
  // The stay now ends two days after the charge does. The charge no longer fits, and the job
  // leaves it off any invoice.
  await desk.call('/guest/updateGuestDetails', { datatype: 1, guestId: changed.id, departureDate });
  await run('2027-03-05T09:00');
  expect([unreached, changed].map(({ contactId }) => invoicesOf(contactId).length)).toEqual([1, 0]);
  const [invoice] = invoicesOf(unreached.contactId);
  // The two guests fail at different steps: here the invoice exists but has no address to go to,
  // while for the other one none was made.
  expect(openPoints(unreached)).toEqual([
    expect.stringContaining(`Invoice ${invoice!.id} was not sent: no e-mail address`),
  ]);
  expect(openPoints(changed)).toEqual([expect.stringContaining('Some charges were not invoiced')]);

  const admin = running.as('admin@demo.test');
  await admin.call('/invoices/payCharges', { invoiceId: invoice!.id, payFull: true, paymentmethodId: 3 });
  const { data } = await admin.call<InvoiceItem[]>('/invoices/getGuestInvoiceItems', {
    customerguestinstanceId: changed.id,
  });
  // Settles the outdated charge through the change that it names. Neither this nor the payment
  // above runs the job again, so the entries close by these steps alone.
  await admin.call('/invoices/checkForChargeUpdates/', { transactionId: data[0]!.outdatedBy });
  expect([unreached, changed].flatMap(openPoints)).toEqual([]);
});
