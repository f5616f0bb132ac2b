/*
 * Checks expenses, their filter and their scheduled templates by calling the API of one test
 * server, and reads or changes its store directly where a call wouldn't show or allow enough. The
 * tests share that store and don't reset it, so most of them book a stay of their own and look
 * only at its expenses. Those for schedules go through `scheduled`, which saves a template, links
 * it to a record and returns functions that read the preview or create the expense. Dates lie in
 * 2031, so that nothing is due yet unless a test forces it.
 */
import { afterAll, describe, expect, test, vi } from 'vitest';

import type { ExpenseJournal, ScheduledExpense } from '../../../src/app/expenses/expense.model.ts';
import { ScheduleFrequency } from '../../../src/app/invoices/schedule.model.ts';
import type { RecordDetails } from '../../../src/app/records/open-record.model.ts';
import { StayStatus } from '../../../src/app/records/stay-status.model.ts';
import { users } from '../../platform/accounts.ts';
import { startTestServer } from '../../test-client.ts';
import { fixtures } from '../../test-fixtures.ts';
import { schedules } from '../invoices/schedules/schedules.service.ts';
import { buildings, labels } from '../labels/labels.service.ts';
import { rates } from '../rates/rates.service.ts';
import { contactOf, stays } from '../records/records.service.ts';
import { expenses } from './expenses.service.ts';

/**
 * The server must run before the tests are collected, because the describe blocks below already
 * use its store and API in their own bodies.
 */
const { server, as, close } = await startTestServer();
afterAll(close);
const { store } = server;
const manager = as('manager@demo.test');
/**
 * A refusal comes back as `status` and `error` and isn't thrown, so a step whose reply isn't
 * checked can fail unnoticed until a later expectation.
 */
const post = <T = { journalId: number }>(operation: string, body: object, who = manager) =>
  who.call<T>(`/accountPayable/${operation}`, body);
const find = async (query: object, who = manager) => (await post<ExpenseJournal[]>('getExpenses', query, who)).data;

const { model, newStay, newSchedule } = fixtures({ server, as });
/**
 * These are 15 nights, which a weekly schedule from arrival splits into 7, 7 and 1. Many dates
 * expected below follow from this: 03/10, 03/17 and 03/24 start the three periods.
 */
const stayDays = ['2031-03-10', '2031-03-25'] as const;

const line = { moduleId: 1, entryDetails: 'Flowers', ratetypeId: 5, amount: 10 };
/**
 * The least that is accepted. Tests spread it and replace single fields, so that a refusal can
 * only come from what they changed.
 */
const journal = { moduleId: 1, vendorId: 1, entryStatusId: 1, lineItems: [line] };
const create = async (more: object) => (await post('createExpenses', { ...journal, ...more })).data.journalId;

describe('an expense', () => {
  test('gets the sum of its lines as total, whatever total was sent', async () => {
    // The first line adds up to 0.1 + 0.2, which is 0.30000000000000004 in floating point, so the
    // expected 0.3 also proves rounding. An amount sent as text must count as a number. The totals
    // 9 and 5 that are sent must be ignored: 0.3 + 100 gives 100.3.
    const lineItems = [
      { ...line, amount: '0.1', tax: 0.2, lineTotalAmount: 9 },
      { ...line, amount: 100 },
    ];
    const [stored] = await find({ journalId: await create({ lineItems, totalAmt: 5 }) });
    expect([stored!.totalAmt, stored!.lineItems.map((item) => item.lineTotalAmount)]).toEqual([100.3, [0.3, 100]]);
  });

  // Each case breaks one rule of an otherwise valid expense. The last one expects that a
  // `tagvalueId` is checked to be a building.
  test.each([
    [{ lineItems: [] }, 'at least one line'],
    [{ lineItems: [{ ...line, amount: 'ten' }] }, '"Amount" must be a number'],
    [{ lineItems: [{ ...line, startDate: '2031-03-02', endDate: '2031-03-01' }] }, 'is before its start date'],
    [{ tagvalueId: 1 }, 'must be a building'],
  ])('is refused with %j', async (more, words) => {
    expect((await post('createExpenses', { ...journal, ...more })).error).toContain(words);
  });

  test('is listed for its own record and those of its lines, but not for a room with the same id as the stay', async () => {
    const [stayId, tagvalueId] = [newStay(...stayDays), buildings(store, 1)[0]!.id];
    // The expense itself is for the building and only its line is for the stay, so the query by
    // stay can find it only through the line.
    const journalId = await create({ tagvalueId, lineItems: [{ ...line, customerguestinstanceId: stayId }] });
    const has = async (query: object) => (await find(query)).some((journal) => journal.journalId === journalId);
    // The third query sends the building's id as that of a room. It would match if ids were
    // compared without regard to their kind.
    const queries = [
      { tagvalueId },
      { customerguestinstanceId: stayId },
      { customerTabletid: tagvalueId },
      { all: false },
    ];
    expect(await Promise.all(queries.map(has))).toEqual([true, true, false, false]);
  });

  test('can be reviewed only when it is paid and unchanged, by users with the right, and all or none at once', async () => {
    const [paid, open] = [await create({ entryStatusId: 2 }), await create({})];
    const clerk = users(store).by('username', 'frontdesk@demo.test')[0]!;
    // With this right the clerk may work with expenses, but reviewing still gives 403. The change
    // stays in the store for the tests that follow.
    users(store).update(clerk.id, { security: { ...clerk.security, invoices: 1 } });
    expect((await post('reviewExpense', { journalId: paid }, as(clerk.username))).status).toBe(403);
    // One open expense among them refuses the whole call, so the paid one must not be reviewed
    // either.
    expect((await post('bulkReviewExpenses', { journals: [{ journalId: paid }, { journalId: open }] })).status).toBe(
      409,
    );
    // Review fields sent with an ordinary update must have no effect, or the update would be a way
    // around the checks of `reviewExpense`.
    await post('updateExpenses', { ...journal, journalId: open, reviewDate: '2031-01-01', reviewUserId: 1 });
    // Read from the store after all three attempts, so one that wrote a review in spite of its
    // refusal would show here.
    expect([paid, open].map((id) => expenses(store).get(id)!.review ?? null)).toEqual([null, null]);

    await post('reviewExpense', { journalId: paid });
    const [reviewed] = await find({ journalId: paid });
    // Sends the expense back as it was read. A new comment keeps the review, while a changed
    // amount, 11 instead of 10 below, removes it.
    await post('updateExpenses', { ...reviewed, entryComment: 'Receipt filed' });
    expect((await find({ journalId: paid }))[0]).toMatchObject({ username: 'Marcus Oyelaran', qbId: 7000 + paid });
    await post('updateExpenses', { ...reviewed, lineItems: [{ ...line, amount: 11 }] });
    expect((await find({ journalId: paid }))[0]!.reviewDate).toBeUndefined();
  });

  test("is visible to a company's user only if it is for one of its stays", async () => {
    const { id, security } = users(store).by('username', 'travel@northwind.test')[0]!;
    users(store).update(id, { security: { ...security, invoices: 1 } });
    const [limited, own] = [
      as('travel@northwind.test'),
      stays(store).find((stay) => contactOf(store, stay).companyId === 1)!,
    ];
    // `mine` is for a stay of company 1 although its line is for another stay. `other` is for a
    // room, which has no guest and so belongs to no company.
    const [mine, other] = [
      await create({
        customerguestinstanceId: own.id,
        vendorId: 10,
        lineItems: [{ ...line, customerguestinstanceId: model.id }],
      }),
      await create({ customerTabletid: model.roomId }),
    ];
    const seen = await find({ all: true }, limited);
    expect(seen.map(({ journalId }) => journalId)).toContain(mine);
    expect(seen.filter(({ moduleId }) => moduleId !== 1)).toEqual([]);
    // Starts from the expense as the limited user sees it, so that each call below differs from
    // the stored one only in what it names.
    const change = (more: object) =>
      post('updateExpenses', { ...journal, ...seen.find(({ journalId }) => journalId === mine), ...more }, limited);
    expect((await change({ entryComment: 'Seen' })).status).toBe(200);
    // Changing the vendor from 10 to 11 is refused as not found, whereas the comment alone could
    // be changed.
    expect((await change({ vendorId: 11 })).status).toBe(404);
    // The line for `model` that the expense already has didn't prevent the change of the comment,
    // but a line for a further stay outside the company is refused.
    const foreign = { ...line, customerguestinstanceId: newStay(...stayDays) };
    expect((await change({ lineItems: [foreign] })).status).toBe(404);
    // An expense out of reach is reported as missing (404), while creating one for a room is
    // forbidden (403).
    expect((await post('deleteExpenses', { journalId: other }, limited)).status).toBe(404);
    expect((await post('createExpenses', { ...journal, customerTabletid: model.roomId }, limited)).status).toBe(403);
    // A user of another customer gets an empty list, not a refusal.
    expect(await find({ journalId: mine }, as('admin@other.test'))).toEqual([]);
  });
});

// Vitest awaits this async body while it collects the tests, so the expense exists before the
// first case runs.
describe('the expense filter', async () => {
  const customerguestinstanceId = newStay(...stayDays);
  // Only the second line has a start date and `ratetypeId` 2, and the expense has no payment date.
  // The cases below depend on these differences.
  await create({
    customerguestinstanceId,
    dueDate: '2031-03-10',
    lineItems: [line, { ...line, ratetypeId: 2, startDate: '2031-04-01' }],
  });
  // Passes null on as it is, for a filter whose comparison was chosen but whose date is still
  // empty.
  const on = (dateType: string, date: string | null) => ({ dateType, date: date && `${date}T00:00:00.000Z` });

  // "before" excludes the day itself and "between" includes both ends. A missing payment date
  // matches no comparison, and a comparison without a date restricts nothing. Conditions on lines
  // must hold for the same line: type 5 and the start on 04/01 both occur, but on different lines,
  // so that case finds 0.
  test.each([
    [{ dueDate: on('equals', '2031-03-10') }, 1],
    [{ dueDate: on('before', '2031-03-10') }, 0],
    [{ dueDate: on('after', '2031-03-09') }, 1],
    [{ dueDate: { dateType: 'between', dateStart: '2031-03-10', dateEnd: '2031-03-10' } }, 1],
    [{ paymentDate: on('before', '2040-01-01') }, 0],
    [{ dueDate: on('before', null) }, 1],
    [{ ratetypeId: 2, startDate: on('equals', '2031-04-01') }, 1],
    [{ ratetypeId: 5, startDate: on('equals', '2031-04-01') }, 0],
    [{ entrystatusId: 2 }, 0],
    [{ vendorId: 2 }, 0],
  ])('with %j finds %i expenses', async (filter, count) => {
    // The stay is added to every filter, so expenses of other tests can't change the count.
    expect(await find({ all: true, filter: { ...filter, moduleId: 1, customerguestinstanceId } })).toHaveLength(count);
  });
});

describe('a scheduled template', () => {
  const scheduleId = schedules(store).by('invoiceitemschedulename', 'Weekly from arrival')[0]!.id;
  const adults = labels(store).by('tagName', 'Number of Adults')[0]!.id;

  // `ids` names the record, and `price` is spread over the template last, so it can replace other
  // fields too, such as the vendor. The reply to the save carries the template's id, which the
  // link needs.
  async function scheduled(ids: object, price: object, chosen = scheduleId) {
    const template = {
      expensetemplatename: 'Linen',
      vendorId: 1,
      typeId: 1,
      ratetypeId: 6,
      description: 'For [guest.firstName]',
    };
    const { data } = await post<object>('saveExpenseTemplate', { ...template, ...price });
    await post('linkExpenseTemplateSchedule', { ...ids, ...data, scheduleId: chosen });
    // Asks the server anew on each call, so it shows the state after the latest change. It takes
    // the first link listed, so with several links on a record it isn't necessarily the one made
    // here.
    const entry = async () => (await post<ScheduledExpense[]>('getScheduledExpenses', ids)).data[0]!;
    // Read once, so `make` keeps aiming at this link even after it was removed or added again
    // under another id.
    const lnkexpensetemplatescheduleIds = [(await entry()).lnkexpensetemplatescheduleId];
    // `forcecreation` creates the next expense before its day has come. Without it, a schedule in
    // 2031 would create nothing.
    const request = { lnkexpensetemplatescheduleIds, forcecreation: true };
    const make = (seen = {}) =>
      manager.call('/expensescheduler/getRecordsForExpenseSchedules', { ...request, ...seen });
    const link = () => post('linkExpenseTemplateSchedule', { ...ids, ...data, scheduleId });
    return { entry, make, link };
  }

  test('creates the previewed expense, bills each night once, and then stops', async () => {
    const ids = { customerguestinstanceId: newStay(...stayDays) };
    const { entry, make } = await scheduled(ids, { price: 3.5, pricetypeId: 1 });
    expect((await make({ forcecreation: false })).data, 'before its day').toEqual([]);
    const shown = [];
    // At 3.5 a night, the 15 nights give 7 × 3.5 = 24.5 twice and 1 × 3.5 = 3.5 for the rest.
    for (let round = 0; round < 3; round++) {
      const { price, nextexpensedate } = (await entry()).validation;
      shown.push(price);
      // Two colleagues create the same expense at the same time.
      const replies = await Promise.all([make({ nextexpensedate }), make({ nextexpensedate })]);
      // Both requests name the start date that was previewed. Once one of them has succeeded, the
      // next date has moved on, so the other gets 409 instead of billing the following week. The
      // statuses are sorted because either may win.
      expect(replies.map(({ status }) => status).sort()).toEqual([200, 409]);
    }
    expect(shown).toEqual([24.5, 24.5, 3.5]);
    // The list has the latest expense first, so it is reversed to compare it with the previews in
    // the order of creation.
    const made = (await find(ids)).reverse();
    expect(made.map(({ totalAmt }) => totalAmt)).toEqual(shown);
    expect(made[0]!.dueDate).toBe('2031-03-25T12:00:00.000Z');
    expect(made[0]!.lineItems[0]!.entryDetails).toBe(`For ${contactOf(store, model).firstName}`);
    // After the third round no nights are left: the preview says finished, and even a forced
    // creation is refused.
    expect([(await entry()).validation.finished, (await make()).status]).toEqual([1, 409]);
  });

  test('can be paid once on a later day, even after the expense for the first day was removed', async () => {
    const ids = { customerguestinstanceId: newStay(...stayDays) };
    const onceOn = (startDate: string) => newSchedule(ScheduleFrequency.once, { startdateconfigId: 1, startDate });
    const { entry, make } = await scheduled(ids, { price: 20, pricetypeId: 4 }, onceOn('2031-03-11'));
    const first = await entry();
    const { expensetemplateId } = first;
    // The same template now has two one-time schedules, for 03/11 and 03/20. `make` below still
    // creates only for the first.
    await post('linkExpenseTemplateSchedule', { ...ids, expensetemplateId, scheduleId: onceOn('2031-03-20') });
    await make();
    // This unlinks the first schedule, while the expense that it made remains. The second must
    // still be due on its own day, so that expense doesn't use up its single payment.
    await post('linkExpenseTemplateSchedule', { unlink: true, ...first });
    expect((await entry()).validation.nextexpensedate).toBe('2031-03-20T12:00:00.000Z');
  });

  test('does not create an expense again that was saved from its preview, even if the link is removed and added again', async () => {
    const ids = { customerguestinstanceId: newStay(...stayDays) };
    const { entry, make, link } = await scheduled(ids, { price: 3.5, pricetypeId: 1 });
    const starts = async () => (await entry()).validation.nextexpensedate?.slice(0, 10);
    // Builds what a form sends if the user saves the preview: the link's id tells which schedule
    // the expense belongs to, and the line has the previewed days unless `more` replaces them.
    const previewed = async (more = {}) => {
      const { lnkexpensetemplatescheduleId, validation } = await entry();
      const period = { startDate: validation.nextexpensedate, endDate: validation.nextexpenseenddate };
      return { ...journal, ...ids, lnkexpensetemplatescheduleId, lineItems: [{ ...line, ...period, ...more }] };
    };
    const preview = await previewed();
    expect((await post('createExpenses', preview)).status).toBe(200);
    expect(await starts()).toBe('2031-03-17');
    // Sending the same preview again must not bill 03/10 to 03/16 twice. The message names the
    // first day of that period.
    expect((await post('createExpenses', preview)).error).toContain('already made the expense for 03/10/2031');

    const { lnkexpensetemplatescheduleId } = await entry();
    await post('linkExpenseTemplateSchedule', { unlink: true, lnkexpensetemplatescheduleId });
    // `make` still uses the id of the removed link, which can't create anything any more.
    expect((await make()).status).toBe(404);
    await link();
    // The new link has made no expense itself. It continues on 03/17 because the week billed
    // through the removed one still counts.
    expect(await starts()).toBe('2031-03-17');

    // The date of the bill has no influence on the days for which the expense is.
    expect((await post('createExpenses', await previewed({ endDate: '2031-03-17' }))).status).toBe(200);
    // The line ended on 03/17, but the whole week to 03/23 counts as billed, so the next period
    // starts on 03/24.
    expect(await starts()).toBe('2031-03-24');
    const [first] = (await find(ids)).filter(({ lineItems }) => lineItems[0]!.startDate!.startsWith('2031-03-17'));
    const lineItems = [{ ...line, startDate: '2031-03-18', endDate: '2031-03-18' }];
    // Moving the line to 03/18 must not move the week for which the expense was made.
    await post('updateExpenses', { ...journal, ...ids, journalId: first!.journalId, lineItems });
    expect(await starts()).toBe('2031-03-24');
    await post('deleteExpenses', { journalId: first!.journalId });
    // Deleting the expense doesn't free its week while its schedule is still linked. Otherwise the
    // schedule would create again what the user has just deleted.
    expect(await starts()).toBe('2031-03-24');

    // A second schedule beside this one, e.g. for another garage, bills separately. If it replaces this one, it continues where
    // this one ended.
    const former = await entry();
    const { expensetemplateId } = former;
    const other = newSchedule(ScheduleFrequency.weekly);
    await post('linkExpenseTemplateSchedule', { ...ids, expensetemplateId, scheduleId: other });
    const [, second] = (await post<ScheduledExpense[]>('getScheduledExpenses', ids)).data;
    // Two links have billed so far: the removed one 03/10 to 03/16, the present one the week
    // after. The additional schedule continues after the removed one only, hence 03/17 and not
    // 03/24.
    expect(second!.validation.nextexpensedate, 'after the removed one').toBe('2031-03-17T12:00:00.000Z');
    // The expense was deleted on the day on which its schedule is removed, so the next schedule makes it.
    await post('linkExpenseTemplateSchedule', { unlink: true, ...former });
    expect(await starts()).toBe('2031-03-17');
  });

  test("takes a removed one's place for the same type and vendor, but not that of an expense by hand", async () => {
    const ids = { customerguestinstanceId: newStay(...stayDays) };
    const daily = { price: 3, pricetypeId: 2 };
    // Takes the last link listed, which is the one added most recently, whereas `entry` takes the
    // first.
    const starts = async () => {
      const listed = (await post<ScheduledExpense[]>('getScheduledExpenses', ids)).data;
      return listed.at(-1)!.validation.nextexpensedate?.slice(0, 10);
    };
    const former = await scheduled(ids, daily);
    await former.make();
    await post('linkExpenseTemplateSchedule', { unlink: true, ...(await former.entry()) });
    // Has the same rate type as the template, and its line covers the whole stay. If expenses by
    // hand counted, no day would be left for the new schedule.
    await post('createExpenses', {
      ...journal,
      ...ids,
      lineItems: [{ ...line, ratetypeId: 6, startDate: '2031-03-10', endDate: '2031-04-30' }],
    });
    // This is a new template, not the former one linked again. It still continues on 03/17,
    // because type and vendor are the same.
    await scheduled(ids, daily);
    expect(await starts()).toBe('2031-03-17');
    await scheduled(ids, { ...daily, vendorId: 2 });
    expect(await starts(), 'of another vendor').toBe('2031-03-10');

    // After the former expense was deleted, the schedule in its place makes one for these days.
    const made = (await find(ids)).find(({ lineItems }) => lineItems[0]!.entryDetails?.startsWith('For '))!;
    // The expense by hand has the details "Flowers", so "For " identifies the one that the
    // schedule made. Deleting it frees 03/10 to 03/16 for the schedule in its place, because the
    // link that made it is gone.
    await post('deleteExpenses', { journalId: made.journalId });
    const [present] = (await post<ScheduledExpense[]>('getScheduledExpenses', ids)).data;
    expect(present!.validation.nextexpensedate).toBe('2031-03-10T12:00:00.000Z');
  });

  test.each([
    ['reads which schedule makes it now', StayStatus.checkedIn, ['"Linen" now charges 03/10/2031 to 03/16/2031.']],
    ['reads nothing if the stay is cancelled, because no schedule makes it then', StayStatus.cancelled, []],
  ])('that a user deletes after its schedule was replaced: the user %s', async (_what, statusFlag, texts) => {
    const id = newStay(...stayDays);
    const ids = { customerguestinstanceId: id };
    const daily = { price: 3, pricetypeId: 2 };
    const former = await scheduled(ids, daily);
    await former.make();
    await post('linkExpenseTemplateSchedule', { unlink: true, ...(await former.entry()) });
    await scheduled(ids, daily);
    // Written straight to the store, so that the messages caught below come from the deletion and
    // not from a change of status.
    stays(store).update(id, { statusFlag });
    // The spy only records and still lets the call through.
    const told = vi.spyOn(server.events, 'toBrowser');
    await post('deleteExpenses', { journalId: (await find(ids))[0]!.journalId });
    // The fourth argument of a call is its payload, and payloads without notifications add
    // nothing. With an empty `texts`, the expectation below therefore demands that no notification
    // was sent at all.
    const notifications = told.mock.calls.flatMap(([, , , payload]) => (payload as RecordDetails).notifications ?? []);
    told.mockRestore();
    expect(notifications.map(({ text }) => text)).toEqual(texts.map((text) => expect.stringContaining(text) as string));
  });

  test('is made again after it was deleted and its stay was cancelled and booked again, and the user reads so', async () => {
    const id = newStay(...stayDays);
    const ids = { customerguestinstanceId: id };
    const { make, entry } = await scheduled(ids, { price: 3, pricetypeId: 2 });
    await make();
    // Deleted before the spy is set up, so the message must come from the change of status.
    await post('deleteExpenses', { journalId: (await find(ids))[0]!.journalId });
    const told = vi.spyOn(server.events, 'toBrowser');
    // Goes through the API, unlike the test above, because the operation itself has to tell the
    // user.
    for (const statusFlagId of [StayStatus.cancelled, StayStatus.checkedIn])
      await manager.call('/guest/updateGuestStatusFlag', { customerGuestInstanceId: id, statusFlagId });
    const notifications = told.mock.calls.flatMap(([, , , payload]) => (payload as RecordDetails).notifications ?? []);
    told.mockRestore();
    expect(notifications.map(({ text }) => text)).toContainEqual(
      expect.stringContaining('"Linen" now charges 03/10/2031 to 03/16/2031.'),
    );
    // Deletion alone would leave this week billed, as an earlier test shows. Cancelling and
    // booking again in between makes it due again from 03/10.
    expect((await entry()).validation.nextexpensedate).toBe('2031-03-10T12:00:00.000Z');
  });

  test('of a merged stay counts for the schedule of the other one', async () => {
    const [kept, merged] = [newStay(...stayDays), newStay(...stayDays)];
    const daily = { price: 3, pricetypeId: 2 };
    const former = await scheduled({ customerguestinstanceId: merged }, daily);
    await former.make();
    // The merged stay brings along only a removed link and the expense for 03/10 to 03/16.
    await post('linkExpenseTemplateSchedule', { unlink: true, ...(await former.entry()) });
    const { entry } = await scheduled({ customerguestinstanceId: kept }, daily);
    await manager.call('/management/mergeGuestRecords/', { masterGuestId: kept, guestList: [merged] });
    // The kept stay's own schedule has made nothing yet. It starts on 03/17 because the merge
    // carries over the days billed for the other stay.
    expect((await entry()).validation.nextexpensedate).toBe('2031-03-17T12:00:00.000Z');
  });

  test('costs a flat fee once a week, even if the stay first ended within a week and was extended later', async () => {
    const ids = { customerguestinstanceId: newStay(...stayDays) };
    const { entry, make } = await scheduled(ids, { price: 20, pricetypeId: 4 });
    await make();
    // The expense gets the day of the cleaning, but still counts for its week.
    const [{ journalId }] = (await find(ids)) as [ExpenseJournal];
    // The line moves to 03/12, but the fee still stands for 03/10 to 03/16, so the next one is due
    // on 03/17 and not on 03/13.
    const lineItems = [{ ...line, startDate: '2031-03-12', endDate: '2031-03-12' }];
    expect((await post('updateExpenses', { ...journal, ...ids, journalId, lineItems })).status).toBe(200);
    expect((await entry()).validation.nextexpensedate).toBe('2031-03-17T12:00:00.000Z');
    // The next one counts for its week too, though the cleaning was a day early. A colleague with the same preview is informed.
    const { lnkexpensetemplatescheduleId, validation } = await entry();
    const { nextexpensedate } = validation;
    // 03/16 lies in the week already paid. The `nextexpensedate` sent along tells that the fee is
    // for the week from 03/17, and it also lets the second, identical request be recognised as
    // outdated.
    const early = { ...line, startDate: '2031-03-16', endDate: '2031-03-16' };
    const preview = { ...journal, ...ids, lnkexpensetemplatescheduleId, nextexpensedate, lineItems: [early] };
    const replies = [await post('createExpenses', preview), await post('createExpenses', preview)];
    expect(replies.map(({ status }) => status)).toEqual([200, 409]);
    // Creates the third fee, for the week from 03/24, which the departure on 03/25 cuts short.
    await make();
    stays(store).update(ids.customerguestinstanceId, { departure: '2031-04-02' });
    // The fee paid for the short week covers it up to 03/30 once the stay is longer, so the next
    // one is due on 03/31 and not right after the old departure.
    expect((await entry()).validation.nextexpensedate).toBe('2031-03-31T12:00:00.000Z');
  });

  test('creates a one-time expense only once, even if the dates of the stay change', async () => {
    const [stayId, [once]] = [newStay(...stayDays), schedules(store).by('invoiceitemschedulename', 'Once at arrival')];
    const { make } = await scheduled({ customerguestinstanceId: stayId }, { price: 95, pricetypeId: 4 }, once!.id);
    expect((await make()).status).toBe(200);
    // The stay moves once to before and once to after its first dates. Neither new arrival may
    // count as another occasion for the one-time expense.
    for (const [arrival, departure] of [
      ['2031-03-02', '2031-03-08'],
      ['2031-04-02', '2031-04-08'],
    ] as const) {
      stays(store).update(stayId, { arrival, departure });
      expect((await make()).status).toBe(409);
    }
  });

  // A label's value is the price itself, so 4 stays 4. The rate of 2 a night gives 14 for the
  // first 7 nights. Where the label or the rate has no value, the preview is invalid instead of
  // showing a price of 0.
  test.each([
    ['a label', { labels: [{ tagId: adults, valueint: 4 }] }, { pricelabelId: adults, pricetypeId: 4 }, { price: 4 }],
    ['an empty label', { labels: [] }, { pricelabelId: adults, pricetypeId: 4 }, { valid: false }],
    ["the stay's rate for expenses", {}, { priceratetypeId: 6 }, { price: 14 }],
    ['a rate that is missing', {}, { priceratetypeId: 4 }, { valid: false }],
  ])('takes its price from %s', async (_what, more, price, expected) => {
    const stayId = newStay(...stayDays, more);
    const rate = {
      customerId: 1,
      stayId,
      roomId: null,
      companyId: null,
      startdate: '2031-01-01',
      enddate: '2031-12-31',
    };
    // Two rates differ only in `isExpense` and price. If the one that isn't for expenses were
    // taken, the week would cost 7 × 9 = 63 instead of 14.
    for (const isExpense of [0, 1] as const)
      rates(store).insert({ ...rate, ratetypeId: 6, pricetypeId: 2, isExpense, price: isExpense ? 2 : 9 });
    const { entry } = await scheduled({ customerguestinstanceId: stayId }, price);
    expect((await entry()).validation).toMatchObject(expected);
  });

  test('names the past days that are not paid, because "Create In Past" is off', async () => {
    // The whole stay lies in the past, so the warning must name all of its days, from arrival to
    // departure.
    const ids = { customerguestinstanceId: newStay('2021-03-01', '2021-03-15') };
    const fromNowOn = newSchedule(ScheduleFrequency.weekly, { createinpast: false });
    const { entry } = await scheduled(ids, { price: 3, pricetypeId: 2 }, fromNowOn);
    expect((await entry()).validation.warntext).toBe(
      'The days from 03/01/2021 to 03/15/2021 are not charged, because "Create In Past" is off. If they are owed, press "Add a New Expense".',
    );
  });

  test('reports that a room has no dates of a stay, and is refused without a template', async () => {
    // The calls for schedules get the room as `customertabletId`, while expenses are created with
    // `customerTabletid`.
    const ids = { customertabletId: model.roomId };
    const { entry } = await scheduled(ids, { price: 1, pricetypeId: 4 });
    // The weekly schedule counts from an arrival, which a room doesn't have, so the preview
    // carries an error instead of a date.
    expect((await entry()).validation.err).toContain('no start date');
    expect((await post('linkExpenseTemplateSchedule', { ...ids, scheduleId })).status).toBe(400);
  });
});
