/*
 * Checks which charges, messages and journey entries a stay ends up with when rates are agreed
 * after its first charge, or when the guest moves to another room or changes dates. The tests go
 * through the HTTP endpoints of one test server, whose store they share, so nearly every stay gets
 * a new room with its own price. The usual path is to book, run the jobs that make the charges,
 * empty the list of messages, change something, and compare charges and messages. A faked date
 * decides what the jobs charge, and it has to be set before they run.
 */
import { afterAll, beforeEach, expect, test, vi } from 'vitest';

import { PayeeType, PriceType } from '../../../../src/app/invoices/billing-setup.model.ts';
import type { Charge, InvoiceItem } from '../../../../src/app/invoices/invoice-item.model.ts';
import type { Invoice } from '../../../../src/app/invoices/invoice.model.ts';
import type {
  NewRecordReply,
  RecordDetails,
  RecordUpdateReply,
} from '../../../../src/app/records/open-record.model.ts';
import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { sum } from '../../../../src/app/shared/money/money.model.ts';
import { users } from '../../../platform/accounts.ts';
import { dayPlus } from '../../../platform/days.ts';
import { startTestServer } from '../../../test-client.ts';
import { fixtures, itIs } from '../../../test-fixtures.ts';
import { randomNumbers } from '../../core/sample/sample-values.service.ts';
import { journeyEntries, resolveEntry } from '../../journey/journey.service.ts';
import { rates } from '../../rates/rates.service.ts';
import { contacts, stays } from '../../records/records.service.ts';
import { rooms } from '../../rooms/rooms.service.ts';
import { scheduleLinks, schedules } from '../schedules/schedules.service.ts';

// Fakes the date but leaves timers real, so that the awaited server calls still finish. The date
// then stands still until a test sets another one with `itIs`.
vi.useFakeTimers({ toFake: ['Date'] });
const { server, as, close } = await startTestServer();
afterAll(close);
const { store, jobs } = server;
const { byHand, newContact, newRateTemplate, post } = fixtures({ server, as });

/**
 * Collects the texts that the server would send to browsers. The spy below keeps a reference to
 * this array, so tests empty it with `told.length = 0` or `splice` and can't replace it.
 */
const told: string[] = [];
// The replacement sends nothing on. Payloads without notifications add nothing, so an empty `told`
// means that no text was sent since it was last emptied.
vi.spyOn(server.events, 'toBrowser').mockImplementation((_caller, _access, _event, payload) => {
  told.push(...((payload as RecordDetails).notifications ?? []).map(({ text }) => text));
});
// Hides expected warnings: the rates of some sample stays end.
vi.spyOn(console, 'warn').mockImplementation(() => undefined);
// Starts each test on the day before the arrival on 01/03 that most of them use. At this date the
// jobs already make the first calendar month's charge, 01/03 to 01/31. The store isn't reset here,
// so rows of earlier tests remain.
beforeEach(() => itIs('2031-01-02'));

const { nightly, daily, monthly, full } = PriceType;
const rent = newRateTemplate('Rent', 1, { payeetypeId: PayeeType.financial });
/**
 * Throws if no schedule has this name, because `[0]` is undefined then. A renamed schedule
 * therefore fails at once, and not later with a wrong sum.
 */
const scheduleNamed = (name: string) => schedules(store).by('invoiceitemschedulename', name)[0]!.id;
const byCalendar = scheduleNamed('Monthly, by the calendar');

type Price = [price: number, pricetypeId: number];
type Agreed = [...Price, from: string, to: string, payorId?: number | undefined];

/**
 * The rate type is the same for the prices of rooms and for agreed prices. That matters because
 * the server compares an agreed price with the room's price within one rate type.
 */
const rateOf = ([price, pricetypeId]: Price, startdate: string, enddate: string) => ({
  ratetypeId: 1,
  pricetypeId,
  price,
  startdate,
  enddate,
  companyId: null,
});

const model = rooms(store).by('LocationNumber', 'L101')[0]!;
/**
 * Copies a sample room without its id, so that the store gives the copy its own. The price belongs
 * to the room and not to a stay (`stayId` is null), which makes it the listed price that agreed
 * rates are compared with. It covers 2030 to 2039, so it never ends during a test.
 */
function newRoom(price: Price, invoiceItemScheduleId = byCalendar): number {
  const { id: roomId } = rooms(store).insert({ ...model, id: undefined, LocationNumber: 'New' });
  const billing = { invoiceItemTemplateId: rent, invoiceItemScheduleId };
  rates(store).insert({
    ...rateOf(price, '2030-01-01', '2039-12-31'),
    ...billing,
    customerId: 1,
    stayId: null,
    roomId,
  });
  return roomId;
}

/** Books a guest into a new room, and runs the jobs, so that the first charge is made. */
async function book(
  days: readonly [string, string],
  price: Price,
  scheduleId = byCalendar,
  more: { companyId?: number } = {},
): Promise<number> {
  // The tests call `runJobs` themselves after booking. That lets some of them agree rates before
  // the first charge exists, and others move the date first.
  const [SessionStartDate, SessionEndDate] = days;
  const guest = { firstName: 'Ann', lastName: 'Bell', email: 'ann@example.com', statusflag: StayStatus.checkedIn };
  const dates = { SessionStartDate, SessionEndDate, customerTabletid: newRoom(price, scheduleId) };
  const { result } = await post<NewRecordReply>('/guest/addNewGuest', { ...guest, ...dates, ...more });
  return result.customerGuestInstanceId!;
}
const runJobs = async () => {
  // The order counts: after "automation rules" alone, the test of the cancelled stay already finds
  // the schedule link from which a charge can be made. The jobs run one after the other, so the
  // second sees what the first has stored.
  for (const name of ['automation rules', 'scheduled charges']) await jobs.run(name);
};

/**
 * Kept apart from `agree`, so that a test can send the same body as another user and look at the
 * status of the reply.
 */
const agreement = (customerguestinstanceId: number, agreed: Agreed[]) => ({
  customerguestinstanceId,
  rates: agreed.map(([price, type, from, to, payorId]) => ({ ...rateOf([price, type], from, to), payorId })),
});
const agree = (stay: number, ...agreed: Agreed[]) => post('/invoices/saveRates', agreement(stay, agreed));
const itemsOf = (customerguestinstanceId: number) =>
  post<InvoiceItem[]>('/invoices/getGuestInvoiceItems', { customerguestinstanceId });
/** The charges of a stay, e.g. "01/03 01/31 8091". Payees are named unless only the guest, Ann Bell, pays. */
async function charged(stayId: number): Promise<string[]> {
  // Cuts month and day out of the date, e.g. "2031-01-03" becomes "01/03". Since each text begins
  // with its start, sorting the texts puts the charges of one year in the order of their days.
  const dayOf = (day?: string | null) => day!.slice(5, 10).replace('-', '/');
  return (await itemsOf(stayId))
    .map(({ startdate, enddate, price, charges }) => {
      // Payees stand in the order of the parts of the charge, so "Bell Payor" means that the guest
      // has the first part. A charge that the guest pays alone shows no name.
      const payees = charges.map(({ payeeId }) => contacts(store).get(payeeId!)!.lastName);
      return [dayOf(startdate), dayOf(enddate), price, ...(payees.join() === 'Bell' ? [] : payees)].join(' ');
    })
    .sort();
}

const payor = newContact({ firstName: 'Pat', lastName: 'Payor' });
const spring = ['2031-01-03', '2031-03-31'] as const;

test('a rent that is agreed after the first charge changes this charge, and the user reads both sums', async () => {
  // The first charge has 29 nights, 01/03 to 01/31, and 29 × 279 = 8091. With the rent, the sum
  // fits a share of the month rounded to two decimals: 29 / 31 is 0.94, and 0.94 × 2100 = 1974.
  const stay = await book(spring, [279, nightly]);
  await runJobs();
  expect(await charged(stay)).toEqual(['01/03 01/31 8091']);
  told.length = 0;
  await agree(stay, [2100, monthly, ...spring, payor]);
  expect(await charged(stay)).toEqual(['01/03 01/31 1974 Payor']);
  // The sums in the message include tax and so differ from the prices above. The pattern accepts
  // any amount and checks the payors, the dates and the order of new and old.
  const sumFrom = (name: string) => `\\$[\\d,.]+ \\(payor: ${name}\\)`;
  const now = `${sumFrom('Pat Payor')} for 01/03/2031 to 01/31/2031`;
  const text = new RegExp(`^"Rent" is now ${now} with tax\\. It was ${sumFrom('Ann Bell')}\\.$`);
  expect(told).toEqual([expect.stringMatching(text)]);
});

const stays2100 = /stays at the old price, \$279\.00 Nightly: from 01\/03\/2031 on, it is \$2,100\.00 Monthly/;
const all: Agreed = [2100, monthly, ...spring];
/**
 * Sends the whole charge with some fields replaced. A new price needs matching `charges`, so the
 * callers that change the price pass both.
 */
const update = (item: InvoiceItem, more: object) => post('/invoices/updateInvoiceItem', { ...item, ...more });
/** Lets two payees share a charge. */
const divide = (item: InvoiceItem) =>
  update(item, {
    charges: [
      { ...item.charges[0]!, price: 6091 },
      { chargename: 'A part', price: 2000, payeeId: payor },
    ],
  });

// A row holds what staff do to the first charge, the rates that are agreed then, the charges
// expected afterwards, and one pattern for each message in order. In the first row, 10 nights at
// 100 give 1000, and 19 of 31 days round to 0.61, so 0.61 × 3100 = 1891. A row without patterns
// expects silence, because the whole list is compared.
test.each<[string, (item: InvoiceItem) => unknown, Agreed[], string[], RegExp[]]>([
  [
    'several prices divide a charge, each with the payor of its days',
    () => undefined,
    [
      [100, nightly, '2031-01-03', '2031-01-12'],
      [3100, monthly, '2031-01-13', '2031-03-31', payor],
    ],
    ['01/03 01/12 1000', '01/13 01/31 1891 Payor'],
    [/^"Rent" is now .* for 01\/03\/2031 to 01\/13\/2031 and .* for 01\/13\/2031 to 01\/31\/2031 with tax\. It was /],
  ],
  [
    'a payor for only some of its days does not divide it',
    () => undefined,
    [
      [2100, monthly, '2031-01-03', '2031-01-12'],
      [2100, monthly, '2031-01-13', '2031-03-31', payor],
    ],
    ['01/03 01/31 1974'],
    [/ is now /, /stays with Ann Bell: from 01\/13\/2031 on, .* Payor pays/],
  ],
  ['a fee is for the whole charge', () => undefined, [[500, full, ...spring]], ['01/03 01/31 500'], [/ is now /]],
  ['the payees of a charge keep their shares', divide, [all], ['01/03 01/31 1974 Bell Payor'], [/ is now /]],
  [
    'a charge with several payees never becomes $0',
    divide,
    [[0, nightly, ...spring]],
    ['01/03 01/31 8091 Bell Payor'],
    [/stays at the old price/],
  ],
  [
    'several payees keep a charge, whoever pays by the rates',
    divide,
    [[279, nightly, ...spring, payor]],
    ['01/03 01/31 8091 Bell Payor'],
    [],
  ],
  [
    'the user also reads that a flat price stays',
    (item) =>
      update(item, {
        pricetypeId: full,
        quantity: 1,
        baseprice: 7000,
        price: 7000,
        charges: [{ ...item.charges[0]!, price: 7000 }],
      }),
    [all],
    ['01/03 01/31 7000'],
    [/stays at the old price, \$7,000\.00 Full: from 01\/03\/2031 on, it is \$2,100\.00 Monthly/],
  ],
  ['a charge whose days are over stays', () => itIs('2031-02-01'), [all], ['01/03 01/31 8091'], [stays2100]],
  [
    'a charge on an invoice stays',
    ({ payeeId, charges }) => post('/invoices/addInvoice/', { payeeId, charges }),
    [all],
    ['01/03 01/31 8091'],
    [stays2100],
  ],
  [
    'a price that was entered by hand stays, and the user reads so',
    (item) => update(item, { baseprice: 200, price: 5800, charges: [{ ...item.charges[0]!, price: 5800 }] }),
    [all],
    ['01/03 01/31 5800'],
    [/stays at the old price, \$200\.00 Nightly: from 01\/03\/2031 on, it is \$2,100\.00 Monthly/],
  ],
  [
    'the user reads nothing of another price if the days cost the same as before',
    (item) => update(item, { baseprice: 200, price: 5800, charges: [{ ...item.charges[0]!, price: 5800 }] }),
    [[2100, monthly, '2031-02-01', '2031-03-31']],
    ['01/03 01/31 5800'],
    [],
  ],
])('when rates are agreed later: %s', async (_what, correct, agreed, sums, texts) => {
  const stay = await book(spring, [279, nightly]);
  await runJobs();
  const [item] = await itemsOf(stay);
  await correct(item!);
  // Emptied after the correction, so that messages about the correction itself don't count. What
  // remains comes from agreeing the rates.
  told.length = 0;
  await agree(stay, ...agreed);
  expect(await charged(stay)).toEqual(sums);
  expect(told).toEqual(texts.map((text) => expect.stringMatching(text)));
});

/** Changes the departure. No question is asked, or it stays open. */
const leaveOn = (departureDate: string) => (item: InvoiceItem) =>
  post('/guest/updateGuestDetails', { datatype: 1, guestId: item.customerguestinstanceId, departureDate });

// The day of departure has no night. Leaving on 01/31 leaves 28 nights, so 2800 at 100 each,
// although the charge still names 01/31. Leaving on 01/20 leaves 17 nights, so 1700. In the last
// row, the month was divided at 01/12, and a single fee has to join it again: 500 once, not once
// for each part.
test.each<[string, Price, number, (item: InvoiceItem) => unknown, Agreed[], string[]]>([
  [
    'a month that has lost its last night',
    [2100, monthly],
    byCalendar,
    leaveOn('2031-01-31'),
    [[100, nightly, '2031-01-03', '2031-01-31']],
    ['01/03 01/31 2800'],
  ],
  [
    'a fee, only for the days that the stay still has',
    [5000, full],
    scheduleNamed('Once at arrival'),
    leaveOn('2031-01-20'),
    [[100, nightly, '2031-01-03', '2031-01-20']],
    ['01/03 01/20 1700'],
  ],
  [
    'a fee whose rate is only for its first day',
    [60, full],
    scheduleNamed('Once at arrival'),
    () => undefined,
    [[80, full, '2031-01-03', '2031-01-03']],
    ['01/03 03/31 80'],
  ],
  [
    'a month that was divided, as a single fee that a part of it had already',
    [500, full],
    byCalendar,
    ({ customerguestinstanceId }) => agree(customerguestinstanceId!, [100, nightly, '2031-01-03', '2031-01-12']),
    [[500, full, ...spring]],
    ['01/03 01/31 500'],
  ],
])('rates that are agreed later change %s', async (_what, price, scheduleId, change, agreed, sums) => {
  const stay = await book(spring, price, scheduleId);
  // Moves the date to the arrival before the jobs run, because some rows use the schedule "Once at
  // arrival". The booking was made the day before.
  itIs('2031-01-03');
  await runJobs();
  const [item] = await itemsOf(stay);
  await change(item!);
  await agree(stay, ...agreed);
  expect(await charged(stay)).toEqual(sums);
});

test('who agrees another payor for a part, and then for all, reads both times that the charge stays', async () => {
  // The price is 279 before and after, so the payor is the sole difference. `told` isn't emptied
  // between the two agreements: the first message names 01/13, where the other payor begins, and
  // the second 01/03.
  const stay = await book(spring, [279, nightly]);
  await runJobs();
  told.length = 0;
  await agree(stay, [279, nightly, '2031-01-03', '2031-01-12'], [279, nightly, '2031-01-13', '2031-03-31', payor]);
  await agree(stay, [279, nightly, ...spring, payor]);
  expect(told).toEqual(
    ['13', '03'].map((day) => expect.stringContaining(`stays with Ann Bell: from 01/${day}/2031 on`)),
  );
});

test('after "No" to "Update Charges?", a charge keeps its days when rates are agreed', async () => {
  const stay = await book(spring, [279, nightly]);
  await runJobs();
  // The earlier departure makes the server ask about the charges, and `transactionId` links the
  // answer to that question. After "No", the charge keeps its 29 nights, so 29 × 100 = 2900. By
  // the shortened stay, it would be 17 nights and 1700.
  const sent = { datatype: 1, guestId: stay, departureDate: '2031-01-20' };
  const { transactionId } = await post<RecordUpdateReply>('/guest/updateGuestDetails', sent);
  await post('/invoices/keepCharges', { customerguestinstanceId: stay, transactionId });
  await agree(stay, [100, nightly, ...spring]);
  expect(await charged(stay)).toEqual(['01/03 01/31 2900']);
});

test('a cancelled stay is charged for no further days when rates are agreed', async () => {
  const stay = await book(spring, [279, nightly]);
  await agree(stay, [100, nightly, '2031-01-03', '2031-01-15']);
  // Runs the first job alone and then charges the schedule link directly, so exactly one charge
  // exists before the stay is cancelled. It ends on 01/15 with the first agreed rate. The later
  // rates reach to 03/31, but the price changes for the same 13 days: 13 × 90 = 1170.
  await jobs.run('automation rules');
  const [link] = scheduleLinks(store).by('stayId', stay);
  await post('/invoices/invoiceItemFromScheduledTemplate', { lnkinvoiceiteminvoiceitemscheduleId: link!.id });
  await post('/guest/updateGuestStatusFlag', { customerGuestInstanceId: stay, statusFlagId: StayStatus.cancelled });
  await agree(stay, [90, nightly, ...spring]);
  expect(await charged(stay)).toEqual(['01/03 01/15 1170']);
});

test('a price that staff have entered for the day of departure stays when nights are agreed with another payor', async () => {
  const stay = await book(['2031-01-03', '2031-02-01'], [2100, monthly]);
  // On 01/28 the jobs make the charge for February as well as the one for January. February has
  // just the day of departure, one of 28 days, which rounds to 0.04 of a month: 0.04 × 1000 = 40
  // is the price entered here.
  itIs('2031-01-28');
  await runJobs();
  const last = (await itemsOf(stay)).find(({ startdate }) => startdate!.startsWith('2031-02'))!;
  const price = { baseprice: 1000, price: 40, charges: [{ ...last.charges[0]!, price: 40 }] };
  await update(last, price);
  await agree(stay, [100, nightly, ...spring, payor]);
  expect(await charged(stay)).toEqual(['01/03 01/31 2900 Payor', '02/01 02/01 40']);
});

test('a fee that staff have moved to another day stays there at its new price', async () => {
  const stay = await book(spring, [60, full], scheduleNamed('Once at arrival'));
  itIs('2031-01-03');
  await runJobs();
  // Moves the start of the fee from 01/03 to 01/09. The agreed fee begins on 01/03, so a charge
  // that was set back to the dates of the schedule would show 01/03 in the result.
  await update((await itemsOf(stay))[0]!, { startdate: '2031-01-09' });
  await agree(stay, [80, full, ...spring]);
  expect(await charged(stay)).toEqual(['01/09 03/31 80']);
});

test('the night of the departure is charged if nights are agreed, and the stay gets longer', async () => {
  const stay = await book(['2031-01-03', '2031-01-08'], [2100, monthly]);
  await runJobs();
  // Five nights at 100 replace the rent, and the charge still names 01/08 as its end. The night
  // from 01/08 isn't paid by that, so the longer stay has to begin its next charge on the same
  // day: two nights, 200.
  await agree(stay, [100, nightly, ...spring]);
  await post('/guest/updateGuestDetails', { datatype: 1, guestId: stay, departureDate: '2031-01-10' });
  itIs('2031-01-08');
  await runJobs();
  expect(await charged(stay)).toEqual(['01/03 01/08 500', '01/08 01/10 200']);
});

test('a user who is limited to a company can divide a charge that somebody from outside pays', async () => {
  const [user] = users(store).by('username', 'travel@northwind.test');
  // Changes the stored user, and nothing sets the access back. Tests further down that used this
  // user would see the changed access too.
  users(store).update(user!.id, { security: { ...user!.security, invoices: 1 } });
  const stay = await book(spring, [279, nightly], byCalendar, { companyId: 1 });
  await runJobs();
  await agree(stay, [279, nightly, ...spring, payor]);
  // The colleague is in the company of the stay, while the payor from outside is not. The charge
  // is divided at 01/13, where the price changes, but not at 01/21, where just the payee does: 19
  // × 90 = 1710 stays in one piece with the outside payor.
  const colleague = newContact({ companyId: 1 });
  const agreed: Agreed[] = [
    [100, nightly, '2031-01-03', '2031-01-12'],
    [90, nightly, '2031-01-13', '2031-01-20'],
    [90, nightly, '2031-01-21', '2031-03-31', colleague],
  ];
  const { status } = await as(user!.username).call('/invoices/saveRates', agreement(stay, agreed));
  expect([status, ...(await charged(stay))]).toEqual([200, '01/03 01/12 1000', '01/13 01/31 1710 Payor']);
});

/** Moves a guest to a room with another price, and answers the question "Update Charges?". */
async function move(guestId: number, price: Price, answer = 'checkForChargeUpdates/', meanwhile?: () => unknown) {
  // The reply carries the id of the question that the move has raised. `meanwhile` runs between
  // question and answer, so a test can change rates while the question is still open. `answer` is
  // the last part of the endpoint's path.
  const sent = { datatype: 1, guestId, customerTabletId: newRoom(price) };
  const { transactionId } = await post<RecordUpdateReply>('/guest/updateGuestDetails', sent);
  await meanwhile?.();
  await as('admin@demo.test').call(`/invoices/${answer}`, { customerguestinstanceId: guestId, transactionId });
}

test.each([
  ['checkForChargeUpdates/', 300],
  ['keepCharges', 279],
])('a later answer to "Update Charges?" keeps agreed prices: %s', async (answer, price) => {
  const stay = await book(spring, [279, nightly]);
  await runJobs();
  // The rates are agreed after the move but before the answer. The first ten nights cost 100
  // either way, and the answer decides about the other 19: 19 × 300 = 5700 after "Yes", 19 × 279 =
  // 5301 after "No".
  await move(stay, [300, nightly], answer, () => agree(stay, [100, nightly, '2031-01-03', '2031-01-12']));
  expect(await charged(stay)).toEqual(['01/03 01/12 1000', `01/13 01/31 ${19 * price}`]);
});

test.each<[string, Price, string[]]>([
  ['is free', [0, nightly], ['01/03 01/31 0']],
  ['has a price for the whole period', [500, full], ['01/03 01/31 500']],
])('after a move, "Yes" also updates the charges if the new room %s', async (_what, price, sums) => {
  const stay = await book(spring, [100, nightly]);
  await runJobs();
  await move(stay, price);
  expect(await charged(stay)).toEqual(sums);
});

const bill = async (charges: Charge[]) =>
  (await post<Invoice>('/invoices/addInvoice/', { payeeId: charges[0]!.payeeId, charges })).invoiceId;

// For each day, what happens one after the other. A letter is the room into which the guest moves from A.
test.each<[string, Record<string, string>, string[]]>([
  ['to a room with another price', { '01-05': 'B' }, ['B on 01/05']],
  ['to a room with the same price', { '01-05': 'A2' }, []],
  ['before the arrival', { '01-02': 'B' }, ['B on 01/03']],
  ['twice', { '01-05': 'B', '01-07': 'C' }, ['B on 01/05', 'C on 01/07']],
  ['on before a night', { '01-05': 'B C' }, ['C on 01/05']],
  ['on before a night, to a room with the same price', { '01-05': 'B B2' }, ['B2 on 01/05']],
  ['on after a night, to a room with the same price', { '01-05': 'B', '01-06': 'B2' }, ['B on 01/05']],
  ['back before a night', { '01-05': 'B A' }, []],
  ['back after a night', { '01-05': 'B', '01-06': 'A' }, ['B on 01/05']],
  ['on and back before the arrival', { '01-02': 'B C B' }, ['B on 01/03']],
  ['on and back before a night, after staff have resolved the entry', { '01-05': 'B resolve', '01-07': 'C B' }, []],
  ['on after staff have resolved the entry', { '01-05': 'B resolve', '01-07': 'C' }, ['C on 01/07']],
  ['often before the arrival', { '01-02': 'B resolve C resolve D' }, ['D on 01/03']],
])('staff read about the invoice of a guest who moves %s', async (_what, days, entries) => {
  // The order of the keys ties names to rooms: `roomIds` is built from the values in the same
  // order, and both the renaming and the lookup of an act go by the index. A and A2 share a price,
  // as do B and B2, for the moves that change the room but not the price.
  const prices = { A: 99, A2: 99, B: 209, B2: 209, C: 150, D: 120 };
  const roomIds = Object.values(prices).map((price) => newRoom([price, nightly]));
  Object.keys(prices).forEach((LocationNumber, at) => rooms(store).update(roomIds[at]!, { LocationNumber }));
  const guestId = await book(['2031-01-03', '2031-01-13'], [99, nightly]);
  // Puts the guest into room A directly in the store. Going through the endpoint would count as a
  // move and could leave an entry before the first act.
  stays(store).update(guestId, { roomId: roomIds[0]! });
  await runJobs();
  // The charge has to be on an invoice before the guest moves, because the entries are about
  // invoices that keep the former price.
  const invoiceId = await bill((await itemsOf(guestId))[0]!.charges);

  // Reads the journey anew at each call, so that "resolve" closes what is open at that moment, and
  // the final check leaves out entries that were resolved or have closed by themselves.
  const open = () =>
    journeyEntries(store)
      .by('subject', `stay ${guestId}`)
      .filter(({ status }) => !status);
  // The days run in the order in which the row lists them, so a row has to list them ascending.
  // Acts on one day share the same date: with "B C" on 01/05 the guest has no night in B, so the
  // entry about B closes and the one about C remains.
  for (const [day, acts] of Object.entries(days)) {
    itIs(`2031-${day}`);
    for (const act of acts.split(' ')) {
      if (act === 'resolve') for (const entry of open()) resolveEntry(server, entry, as('admin@demo.test').user);
      else {
        const customerTabletId = roomIds[Object.keys(prices).indexOf(act)];
        await post('/guest/updateGuestDetails', { datatype: 1, guestId, customerTabletId });
      }
    }
  }
  // A row such as "B on 01/05" is completed by the year. For moves before the arrival, the
  // expected day is 01/03, the first day in the room, and not the day on which staff entered the
  // move.
  const texts = entries.map(
    (room) =>
      `"Rent" is on invoice ${invoiceId} at the price from before the move into room ${room}/2031. If the guest owes more, ` +
      'use "Add Charge". If the guest gets something back, open the invoice, add a charge with a minus there, and refund what was ' +
      'paid too much.',
  );
  expect(open().map(({ details }) => details.message)).toEqual(texts);
});

test.each([
  ['an invoice', async (guestId: number) => void (await bill((await itemsOf(guestId))[0]!.charges))],
  ['an agreed price', async (guestId: number) => void (await agree(guestId, [90, nightly, ...spring]))],
])('staff read nothing about %s of a guest who moves in with the main guest, who pays', async (_what, begin) => {
  const days = ['2031-01-03', '2031-01-13'] as const;
  const [main, guestId] = [await book(days, [209, nightly]), await book(days, [99, nightly])];
  await post('/guest/setMasterGuest', { masterGuestInstanceId: main, customerGuestInstanceIds: [guestId] });
  await runJobs();
  await begin(guestId);
  told.length = 0;
  const customerTabletId = stays(store).get(main)!.roomId;
  // The guest joins the room of the main guest, who pays for it, so neither the former price on an
  // invoice nor an agreed price matters any more. Both the messages and the journey are searched,
  // since the notice could appear in either, and closed entries are included.
  await post('/guest/updateGuestDetails', { datatype: 1, guestId, customerTabletId });
  const entries = journeyEntries(store).by('subject', `stay ${guestId}`);
  const texts = [...told, ...entries.map(({ details }) => details.message)];
  expect(texts.filter((text) => /before the move|at the agreed/.test(text!))).toEqual([]);
});

test('after each move, "Results" names the price on each invoice', async () => {
  const guestId = await book(['2031-01-03', '2031-01-13'], [99, nightly]);
  await byHand(guestId, 'First nights', '2031-01-03', '2031-01-08', 5, { baseprice: 99, invoiceitemtemplateId: rent });
  await byHand(guestId, 'Last nights', '2031-01-08', '2031-01-13', 5, { baseprice: 99, invoiceitemtemplateId: rent });
  const invoiceIds: number[] = [];
  // Bills the two charges on separate invoices. The expected texts match an invoice to its first
  // day by position, so the charge from 01/03 has to come first here.
  for (const { charges } of await itemsOf(guestId)) invoiceIds.push(await bill(charges));
  // The second move goes from 209 to 150, yet the texts must still name $99.00, the price on the
  // invoices, and not that of the room in between.
  for (const price of [209, 150]) {
    told.length = 0;
    await post('/guest/updateGuestDetails', { datatype: 1, guestId, customerTabletId: newRoom([price, nightly]) });
    expect(told).toEqual(
      ['03', '08'].map(
        (day, at) =>
          `"Rent" is on invoice ${invoiceIds[at]} at $99.00: from 01/${day}/2031 on, the room costs $${price}.00.`,
      ),
    );
  }
});

const later = ['2031-01-15', '2031-03-31'] as const;
const agreedRent: Agreed = [2100, monthly, ...later];

// A row holds the price of the first room, the agreed rate, what is changed, and the messages
// expected. The agreed rates begin on 01/15 or later, so an earlier arrival opens days without an
// agreed price, which cost what the room costs.
test.each<[string, Price, Agreed, { price?: Price; arrivalDate?: string; payeeId?: number }, string[]]>([
  [
    'an agreed rent goes on in a room with another price',
    [2200, monthly],
    agreedRent,
    { price: [2400, monthly] },
    [
      '"Rent" stays at the agreed $2,100.00 Monthly, the new room costs $2,400.00 Monthly. To change that, use "Set Financials".',
    ],
  ],
  ['nothing if the new room costs the same', [2200, monthly], agreedRent, { price: [2200, monthly] }, []],
  ['nothing if the new room has the agreed price', [2200, monthly], agreedRent, { price: [2100, monthly] }, []],
  [
    'what the days before the agreed rent cost, if the guest arrives earlier',
    [120, nightly],
    [100, nightly, ...later],
    { arrivalDate: '2031-01-10' },
    ['"Rent" costs $120.00 Nightly before 01/15/2031: the rates under "Set Financials" begin then.'],
  ],
  [
    'also who pays only for the later days',
    [2400, monthly],
    [2100, monthly, ...later, payor],
    { arrivalDate: '2031-01-10' },
    [
      '"Rent" costs $2,400.00 Monthly before 01/15/2031: the rates under "Set Financials" begin then. Pat Payor pays only from then on.',
    ],
  ],
  [
    'nothing about the payor who pays for the earlier days, too',
    [2400, monthly],
    [2100, monthly, ...later, payor],
    { arrivalDate: '2031-01-10', payeeId: payor },
    [expect.stringMatching(/begin then\.$/)],
  ],
  [
    'nothing if the guest arrives later',
    [120, nightly],
    [100, nightly, '2031-01-20', '2031-03-31'],
    { arrivalDate: '2031-01-16' },
    [],
  ],
])(
  'who changes a stay with an agreed rent reads %s',
  async (_what, price, agreed, { price: newPrice, payeeId, ...dates }, texts) => {
    const guestId = await book(later, price);
    await runJobs();
    await agree(guestId, agreed);
    // Sets the payee of the stay directly in the store and before the messages are emptied. The
    // row that uses it expects no sentence about the payor, because the same person pays for the
    // earlier days as well.
    if (payeeId) stays(store).update(guestId, { payeeId });
    told.length = 0;
    // Creates a room just for the rows with a new price. Otherwise `room` is undefined, and
    // spreading it adds nothing to the request, so the guest stays where he is.
    const room = newPrice && { customerTabletId: newRoom(newPrice) };
    await post('/guest/updateGuestDetails', { datatype: 1, guestId, ...dates, ...room });
    expect(told).toEqual(texts);
  },
);

test('the user reads once that an agreed rent goes on, and not again after the answer to "Update Charges?"', async () => {
  const stay = await book(spring, [279, nightly]);
  await agree(stay, all);
  await runJobs();
  told.length = 0;
  // Moves the guest and shortens the stay in one request. The agreed rent goes on in the new room,
  // and the lost days still leave something to ask about.
  const sent = { datatype: 1, guestId: stay, customerTabletId: newRoom([2400, monthly]), departureDate: '2031-01-20' };
  const { transactionId } = await post<RecordUpdateReply>('/guest/updateGuestDetails', sent);
  // `splice(0)` returns the messages and empties the list in one step, so the last check sees just
  // what the answer has caused.
  expect(told.splice(0)).toEqual([expect.stringContaining('"Rent" stays at the agreed $2,100.00 Monthly')]);
  await post('/invoices/checkForChargeUpdates/', { customerguestinstanceId: stay, transactionId });
  expect(told).toEqual([expect.stringContaining('"Rent" is now $')]);
});

test('if the user may not see charges, staff read in the journey that an agreed rent goes on, until they agree another', async () => {
  const stay = await book(spring, [279, nightly]);
  await agree(stay, all);
  await runJobs();
  const entries = () =>
    journeyEntries(store)
      .by('subject', `stay ${stay}`)
      .filter(({ status, details }) => !status && details.message?.includes('at the agreed price'));
  const sent = { datatype: 1, guestId: stay, customerTabletId: newRoom([2400, monthly]) };
  told.length = 0;
  // This user doesn't get the notice as a message, so `told` has to stay empty and the journey has
  // to hold one open entry instead.
  expect((await as('new@demo.test').call('/guest/updateGuestDetails', sent)).error).toBeUndefined();
  expect([told, entries().length]).toEqual([[], 1]);
  // Saving the same rent again is enough to close the entry: what counts is that somebody has set
  // the rates after the move.
  await agree(stay, all);
  expect(entries()).toEqual([]);
});

test('who agrees a rent while "Update Charges?" is open after a move is not told to change it', async () => {
  const stay = await book(spring, [279, nightly]);
  await runJobs();
  await post('/guest/updateGuestDetails', { datatype: 1, guestId: stay, customerTabletId: newRoom([300, nightly]) });
  // A charge with `outdatedBy` has an open question "Update Charges?". Agreeing a rent must clear
  // it, or a later answer would concern a price that no longer applies.
  const openQuestions = async () => (await itemsOf(stay)).filter(({ outdatedBy }) => outdatedBy);
  expect(await openQuestions()).toHaveLength(1);
  await agree(stay, all);
  expect(await openQuestions()).toEqual([]);
});

test('a charge with several payees stays after a move to a free room, and the user reads why', async () => {
  const stay = await book(spring, [279, nightly]);
  await runJobs();
  // Divides 8091 into 6091 and 2000. At a price of 0, there would be nothing left to divide in
  // this proportion, so the old price stays.
  await divide((await itemsOf(stay))[0]!);
  told.length = 0;
  await move(stay, [0, nightly]);
  expect(await charged(stay)).toEqual(['01/03 01/31 8091 Bell Payor']);
  expect(told).toEqual([expect.stringContaining('its payees would lose their shares at $0')]);
});

test('a price for each night leaves nothing of the day of departure, until the stay gets longer', async () => {
  const stay = await book(['2031-01-03', '2031-02-01'], [2000, monthly]);
  // On 01/28 the guest has spent 25 nights at the old rent: 25 / 31 rounds to 0.81, and 0.81 ×
  // 2000 = 1620. The four nights from 01/28 cost 400 in the new room. A rent by the month charged
  // 02/01 too, at 0.04 × 2000 = 80, but a price for each night has nothing to charge on the day of
  // departure.
  itIs('2031-01-28');
  await runJobs();
  expect(await charged(stay)).toEqual(['01/03 01/31 1880', '02/01 02/01 80']);
  told.length = 0;
  await move(stay, [100, nightly]);
  const nights = ['01/03 01/27 1620', '01/28 01/31 400'];
  expect(await charged(stay)).toEqual(nights);
  expect(told).toContainEqual(
    expect.stringContaining('is removed: the price is for each night now, and 02/01/2031 has none'),
  );
  // With the later departure, 02/01 and 02/02 become nights, so the removed day comes back as part
  // of a new charge: 2 × 100 = 200.
  await post('/guest/updateGuestDetails', { datatype: 1, guestId: stay, departureDate: '2031-02-03' });
  await runJobs();
  expect(await charged(stay)).toEqual([...nights, '02/01 02/03 200']);
});

test('the night of the former departure is charged if a guest moves to a price for each night, and stays longer later', async () => {
  const stay = await book(['2031-01-03', '2031-01-22'], [2100, monthly]);
  await runJobs();
  // The guest moves before the arrival, so the new price counts for all 19 nights up to 01/22,
  // which is 1900. The longer stay adds the nights of 01/22, 01/23 and 01/24, so its charge begins
  // on the former day of departure and comes to 300.
  await move(stay, [100, nightly]);
  await post('/guest/updateGuestDetails', { datatype: 1, guestId: stay, departureDate: '2031-01-25' });
  itIs('2031-01-22');
  await runJobs();
  expect(await charged(stay)).toEqual(['01/03 01/22 1900', '01/22 01/25 300']);
});

// A randomised test. To try other stays, set the environment variable `SEED`.
test('the same rates give the same sums, whether they are agreed before the first charge or days after it', async () => {
  // Without `SEED`, the same number is used in each run, so a failure can be repeated. Adding or
  // reordering calls of `between` or `pick` gives other stays for the same seed.
  const { between, pick } = randomNumbers(Number(process.env['SEED'] ?? 134));
  const names = ['Monthly, by the calendar', 'Monthly, from now on', 'Once at arrival', 'Weekly from arrival'];
  const randomPrice = (): Price =>
    pick([
      [between(50, 150), nightly],
      [between(50, 150), daily],
      [between(10, 30) * 100, monthly],
      [500, full],
      [0, nightly],
    ]);
  const pairs = [];
  for (let count = 0; count < 60; count++) {
    const [arrival, price, scheduleId] = [
      dayPlus('2031-01-05', { days: between(0, 20) }),
      randomPrice(),
      scheduleNamed(pick(names)),
    ];
    // Besides a random length, the departure may be the last day of February or the first of
    // March, where the borders of months are most likely to go wrong.
    const departure = pick([dayPlus(arrival, { days: between(7, 80) }), '2031-02-28', '2031-03-01']);
    const change = dayPlus(arrival, { days: between(3, 40) });
    // The second rate may end a day before the departure, on it, or 30 days later. If the change
    // falls after that end, the rate would end before it begins, e.g. a change after 40 days in a
    // stay of 7, so it is filtered out before it is sent.
    const agreed: Agreed[] = [
      [...randomPrice(), arrival, dayPlus(change, { days: -1 })],
      [...randomPrice(), change, dayPlus(departure, { days: pick([-1, 0, 30]) })],
    ];
    // Two stays with the same dates, price and schedule, each in its own room. One gets the agreed
    // rates now, the other on the day after its arrival.
    const [before, after] = [
      await book([arrival, departure], price, scheduleId),
      await book([arrival, departure], price, scheduleId),
    ];
    await agree(before, ...agreed.filter(([, , from, to]) => from <= to));
    pairs.push({ before, after, agreed, arrival, departure });
  }
  // Runs the jobs day by day, as they would run in use. The latest arrival is 01/25 and the
  // longest stay has 80 days, so the last departure is 04/15, and the loop ends well after it.
  for (let today = '2031-01-02'; today < '2031-05-01'; today = dayPlus(today, { days: 1 })) {
    itIs(today);
    // Agrees the rates before the jobs of that day. The jobs of the arrival day have already run
    // at the room's own price, so existing charges have to be changed.
    for (const { after, agreed, arrival } of pairs)
      if (today === dayPlus(arrival, { days: 1 })) await agree(after, ...agreed.filter(([, , from, to]) => from <= to));
    await runJobs();
  }
  const wrong = [];
  for (const { before, after, ...pair } of pairs) {
    const totals = [];
    for (const stay of [before, after]) totals.push(sum((await itemsOf(stay)).map(({ price }) => price)));
    // A difference of up to 1 passes, which leaves room for rounding when the same days are
    // charged in other pieces. Pairs that differ more are collected with their dates, rates and
    // charges, so that one run shows them all.
    if (Math.abs(totals[0]! - totals[1]!) > 1)
      wrong.push({ ...pair, totals, before: await charged(before), after: await charged(after) });
  }
  expect(wrong).toEqual([]);
});
