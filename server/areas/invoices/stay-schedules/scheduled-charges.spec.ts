/*
 * Runs the jobs for scheduled charges and scheduled expenses on a test server with a faked date,
 * and checks what a stay is billed and when. A test links a schedule to a stay through the
 * server's endpoints, moves the clock with run, and reads the stored charges back from the store.
 * Server and store are shared by the tests, so the links are removed before each one. Otherwise
 * the jobs would go on billing the stays of earlier tests.
 */
import { afterAll, beforeEach, expect, test, vi } from 'vitest';

import { type ChargesAtOnce, ScheduleFrequency } from '../../../../src/app/invoices/schedule.model.ts';
import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { startTestServer } from '../../../test-client.ts';
import { fixtures, itIs } from '../../../test-fixtures.ts';
import { expenseLinks, expenses, expenseTemplates } from '../../expenses/expenses.service.ts';
import { journeyOf } from '../../journey/journey.service.ts';
import { stays, type Stay } from '../../records/records.service.ts';
import { invoiceItems } from '../invoices.service.ts';
import { scheduleLinks, schedules, type StoredSchedule } from '../schedules/schedules.service.ts';
import { itemTemplates } from '../setup/setup.service.ts';

// Charges that linked schedules create automatically.

vi.useFakeTimers({ toFake: ['Date'] });
/**
 * Just Date is faked, and before the server starts. Timeouts stay real, which vi.waitFor in the
 * last test depends on.
 */
const running = await startTestServer();
afterAll(running.close);
const { store, jobs } = running.server;
const warned = vi.spyOn(console, 'warn').mockImplementation(() => undefined);

/**
 * The clock is set first, because the jobs decide by the current date what is due. They are
 * awaited in turn, so the results are stored when run returns.
 */
const run = async (moment: string) => {
  itIs(moment);
  for (const name of ['scheduled charges', 'scheduled expenses']) await jobs.run(name);
};
beforeEach(() => {
  itIs('2031-01-10T12:00');
  for (const links of [scheduleLinks(store), expenseLinks(store)]) for (const { id } of links.all()) links.remove(id);
});

const { newStay, newSchedule, post } = fixtures(running);
const newTenant = (more: Partial<Stay> = {}) =>
  newStay('2031-01-15', '2031-04-14', { statusFlag: StayStatus.reserved, ...more });
/**
 * With an offset of -5 a charge is due five days before its period begins: the one for January 15
 * on January 10, which is also the day that beforeEach sets.
 */
const newMonthly = (more: Partial<StoredSchedule> = {}) =>
  newSchedule(ScheduleFrequency.monthly, { offsetdays: -5, ...more });
const rent = itemTemplates(store).by('invoiceitemtemplatename', 'Monthly Rent')[0]!.id;

const link = (customerguestinstanceId: number, more: Partial<StoredSchedule> = {}) =>
  post('/invoices/linkTemplateSchedule', {
    customerguestinstanceId,
    invoiceitemtemplateId: rent,
    invoiceitemscheduleId: newMonthly(more),
  });
const startsOf = (stayId: number) =>
  invoiceItems(store)
    .by('stayId', stayId)
    .map(({ startdate }) => startdate.slice(5));

test('a schedule creates each charge once on its day, and catches up after the server was off', async () => {
  const stay = newTenant();
  await link(stay);
  const made = [];
  // The first period is due on 01-10 at midnight, the second on 02-10. The jump to 04-20 makes up
  // for February and March in one run, hence 3. The stay ends on 04-14, so a run in May adds
  // nothing.
  for (const moment of ['01-09T23:59', '01-10T00:00', '01-10T00:01', '02-09T23:59', '04-20T12:00', '05-20T12:00']) {
    await run(`2031-${moment}`);
    made.push(startsOf(stay).length);
  }
  expect(made).toEqual([0, 1, 1, 1, 3, 3]);
  expect(startsOf(stay)).toEqual(['01-15', '02-15', '03-15']);
});

test('before a schedule is added, the user sees what it will charge immediately', async () => {
  itIs('2031-03-01T12:00');
  const [present, coming, lead] = [
    newTenant(),
    newTenant({ arrival: '2031-03-20' }),
    newTenant({ statusFlag: StayStatus.lead }),
  ];
  const ahead = (customerguestinstanceId: number, invoiceitemscheduleId: number) => {
    const ids = { customerguestinstanceId, invoiceitemtemplateId: rent, invoiceitemscheduleId };
    return post<ChargesAtOnce>('/invoices/getChargesAtOnce', ids);
  };
  const noon = (day: string) => `2031-${day}T12:00:00.000Z`;
  // On March 1 the periods from 01-15 and 02-15 are due, so two months up to 03-14 cost 5700. The
  // next period begins on 03-15 and is due five days earlier, on 03-10.
  const all = { count: 2, startdate: noon('01-15'), enddate: noon('03-14'), price: 5700, createdOn: noon('03-10') };
  expect(await ahead(present, newMonthly())).toEqual(all);
  expect(await ahead(coming, newMonthly())).toMatchObject({
    count: 0,
    startdate: noon('03-20'),
    createdOn: noon('03-15'),
  });
  expect(await ahead(lead, newMonthly())).toMatchObject({ count: 0, err: expect.stringContaining('not booked') });
  expect(await ahead(present, newMonthly({ startdateconfigId: 3 }))).toMatchObject({
    count: 0,
    err: expect.stringContaining('no start date'),
  });

  // The preview must not store anything. After the link, the job makes exactly the two charges
  // that were announced.
  expect(startsOf(present)).toEqual([]);
  await link(present);
  await run('2031-03-01T12:01');
  expect(startsOf(present)).toEqual(['01-15', '02-15']);
});

test('"Create In Past" decides whether periods are billed that had ended before the schedule was linked', async () => {
  const [all, present] = [newTenant(), newTenant()];
  itIs('2031-03-01T12:00');
  // On March 1 the period from 01-15 to 02-14 is over, while the one from 02-15 still runs.
  // Without createinpast only the running one is billed.
  await link(all);
  await link(present, { createinpast: false });
  await run('2031-03-01T12:01');
  expect([startsOf(all), startsOf(present)]).toEqual([['01-15', '02-15'], ['02-15']]);
});

test("a schedule follows an extended stay and an earlier arrival immediately, and doesn't repeat a deleted charge", async () => {
  const stay = newTenant({ arrival: '2031-02-15', departure: '2031-03-14' });
  await link(stay);
  const after = async (moment: string) => (await run(`2031-${moment}`), startsOf(stay));
  expect(await after('01-20T12:00')).toEqual([]);
  // The new arrival moves the due day from 02-10 to 01-20, which is the present day, so the next
  // run charges at once.
  stays(store).update(stay, { arrival: '2031-01-25' });
  expect(await after('01-20T12:01')).toEqual(['01-25']);
  expect(await after('04-01T12:00')).toEqual(['01-25', '02-25']);
  // The period from 02-25 was cut off at the departure on 03-14. Its missing days begin on 03-15,
  // and the next regular period on 03-25.
  stays(store).update(stay, { departure: '2031-04-14' });
  // The rest of the interrupted period is billed first.
  const all = ['01-25', '02-25', '03-15', '03-25'];
  expect(await after('04-01T12:01')).toEqual(all);
  const [first] = invoiceItems(store).by('stayId', stay);
  await post('/invoices/deleteInvoiceItem', { invoiceitemId: first!.id });
  expect(await after('04-01T12:02')).toEqual(all.slice(1));
});

test("leads and cancelled stays are not charged, and a schedule without its dates doesn't stop the others", async () => {
  const [lead, cancelled] = [StayStatus.lead, StayStatus.cancelled].map((statusFlag) => newTenant({ statusFlag }));
  const [faulty, sound] = [newTenant(), newTenant()];
  for (const stay of [lead!, cancelled!, sound]) await link(stay);
  await link(faulty, { startdateconfigId: 3, startdatelabelId: null });
  // Linking may have warned as well. Only the two runs are counted, and the second must not repeat
  // the warning of the first.
  warned.mockClear();
  for (const minute of ['01', '02']) await run(`2031-01-10T12:${minute}`);
  expect([lead!, cancelled!, faulty, sound].map((stay) => startsOf(stay).length)).toEqual([0, 0, 0, 1]);
  expect(warned).toHaveBeenCalledOnce();
  // After the lead has booked, it is charged.
  stays(store).update(lead!, { statusFlag: StayStatus.reserved });
  await run('2031-01-10T12:03');
  expect(startsOf(lead!)).toEqual(['01-15']);
});

test('a schedule without its dates has an open journey entry until the dates are set or the schedule is removed', async () => {
  const customerguestinstanceId = newTenant();
  await link(customerguestinstanceId, { startdateconfigId: 3, startdatelabelId: null });
  const { id: expensetemplateId } = expenseTemplates(store).by('expensetemplatename', 'Weekly Housekeeping')[0]!;
  const added = scheduleLinks(store).by('stayId', customerguestinstanceId)[0]!;
  const { invoiceitemscheduleId: scheduleId, id: linkId } = added;
  // The expense uses the very schedule of the rent. One change to its dates therefore settles the
  // entries of both.
  const ids = { customerguestinstanceId, expensetemplateId, scheduleId };
  await post('/accountPayable/linkExpenseTemplateSchedule', ids);
  const openAfter = async (minute: string) => {
    await run(`2031-01-10T12:${minute}`);
    const entries = journeyOf(store, ['stay', customerguestinstanceId]);
    // An entry with a status other than 0 is settled and left out, so the list holds the open
    // messages. Running twice must not double them.
    return entries.flatMap(({ status, message }) => (status ? [] : message));
  };
  const lacks = (what: string) => expect.stringMatching(`${what}.* This record has no start date`);
  const all = [lacks('Monthly Rent'), lacks('Weekly Housekeeping')];
  expect(await openAfter('01')).toEqual(all);
  expect(await openAfter('02')).toEqual(all);
  await post('/invoices/linkTemplateSchedule', { unlink: true, lnkinvoiceiteminvoiceitemscheduleId: linkId });
  expect(await openAfter('03')).toEqual(all.slice(1));
  schedules(store).update(scheduleId, { startdateconfigId: 2 });
  expect(await openAfter('04')).toEqual([]);
  expect(stays(store).get(customerguestinstanceId)).toMatchObject({ guestAlert: 0 });
  // A guest who leaves before the schedule begins owes nothing.
  schedules(store).update(scheduleId, { startdateconfigId: 1, startDate: '2031-05-01' });
  expect(await openAfter('05')).toEqual([]);
});

test('scheduled expenses follow the same rules as charges', async () => {
  const customerguestinstanceId = newTenant();
  const { id: expensetemplateId } = expenseTemplates(store).by('expensetemplatename', 'Weekly Housekeeping')[0]!;
  const { id: scheduleId } = schedules(store).by('invoiceitemschedulename', 'Weekly from arrival')[0]!;
  await post('/accountPayable/linkExpenseTemplateSchedule', { customerguestinstanceId, expensetemplateId, scheduleId });
  const made = [];
  // The weeks begin on 01-15, 01-22 and 01-29, which makes three by February 1. There is no lead
  // time here: one minute before the arrival day nothing exists.
  for (const moment of ['01-14T23:59', '01-15T00:00', '01-15T00:01', '02-01T12:00']) {
    await run(`2031-${moment}`);
    made.push(expenses(store).by('customerguestinstanceId', customerguestinstanceId).length);
  }
  expect(made).toEqual([0, 1, 1, 3]);
});

test('a guest is charged at once after the check-in, and one who is still to come within a minute', async () => {
  // Both begin as leads, so the first round of the jobs charges neither of them.
  const [walkIn, reserved] = [newTenant({ statusFlag: StayStatus.lead }), newTenant({ statusFlag: StayStatus.lead })];
  for (const stay of [walkIn, reserved]) await link(stay);
  // The job added last resolves the promise, which tells that the round is over. What is charged
  // afterwards comes from the check-in or from the explicit run.
  const { promise: firstRound, resolve: endRound } = Promise.withResolvers<void>();
  // Jobs run in the order in which they were added.
  jobs.add('end of the round', () => (endRound(), []));
  jobs.start();
  await firstRound;
  // The reservation is changed first. If that also charged at once, its charge would most likely
  // show by the time the walk-in has one.
  for (const [customerGuestInstanceId, statusFlagId] of [
    [reserved, StayStatus.reserved],
    [walkIn, StayStatus.checkedIn],
  ])
    await post('/guest/updateGuestStatusFlag', { customerGuestInstanceId, statusFlagId });
  await vi.waitFor(() => expect(startsOf(walkIn)).toEqual(['01-15']));
  expect(startsOf(reserved)).toEqual([]);
  await run('2031-01-10T12:01');
  expect(startsOf(reserved)).toEqual(['01-15']);
});
