/*
 * Plays whole months of billing on a test server by moving a faked clock from day to day, running
 * the jobs that make charges and expenses, and posting staff's actions in between. The results are
 * then read back and compared by month or by first day. All tests share one server and its store,
 * so each keeps its results apart by creating its own stays or by looking up expenses by link. The
 * order within a day matters: the clock is set first, then a job runs, and only then can staff
 * change what it made.
 */
import { afterAll, describe, expect, test, vi } from 'vitest';

import type { ScheduledExpense } from '../../../../src/app/expenses/expense.model.ts';
import { PriceType } from '../../../../src/app/invoices/billing-setup.model.ts';
import type { InvoiceItem } from '../../../../src/app/invoices/invoice-item.model.ts';
import { ScheduleDate, ScheduleFrequency } from '../../../../src/app/invoices/schedule.model.ts';
import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { product } from '../../../../src/app/shared/money/money.model.ts';
import { dayPlus } from '../../../platform/days.ts';
import { startTestServer } from '../../../test-client.ts';
import { fixtures, itIs } from '../../../test-fixtures.ts';
import { expenses, expenseTemplates } from '../../expenses/expenses.service.ts';
import type { Stay } from '../../records/records.service.ts';
import type { StoredSchedule } from '../schedules/schedules.service.ts';
import { itemTemplates } from '../setup/setup.service.ts';

// Four months of a tenant: schedules run automatically, and staff do their ordinary work. The expected sums were calculated by
// hand.

vi.useFakeTimers({ toFake: ['Date'] });
/**
 * The clock is faked before the server starts, so the server never sees the real date. Only `Date`
 * is replaced; timers stay real, so that waiting for the server still works.
 */
const { server, as, close } = await startTestServer();
afterAll(close);
const { store, jobs } = server;

const { model, newStay, newTemplate, newSchedule, post } = fixtures({ server, as });
const { monthly, full } = PriceType;
const templates = {
  rent: newTemplate('Rent', 1000, monthly),
  nextRent: newTemplate('Rent 2031', 1100, monthly),
  parking: newTemplate('Parking', 100, monthly, { ratetypeId: 2 }),
  cleaning: newTemplate('Cleaning', 50, full, { ratetypeId: 5 }),
};
const [eachWeek, eachMonth] = [newSchedule(ScheduleFrequency.weekly), newSchedule(ScheduleFrequency.monthly)];
/**
 * The stay covers exactly the days that the loops below step through: four whole months, so that a
 * monthly price is due four times.
 */
const newTenant = () => newStay('2030-12-01', '2031-03-31');

/** The actions of staff for a tenant. A company may pay for this tenant. */
class Desk {
  /**
   * Each desk creates its own two stays, so the charges of one case can't count in the sums of
   * another.
   */
  readonly tenant = newTenant();
  readonly firm = newTenant();
  /**
   * Holds the server's reply for the latest link of each template. Scheduling the same template
   * for a second payer replaces the first reply, and `remove` then reaches only the second link.
   */
  readonly #links = new Map<string, object>();

  /**
   * With another payer, the tenant becomes the assigned guest: the payer owes the charge, but it
   * is still for the tenant.
   */
  async schedule(what: keyof typeof templates, payer = this.tenant): Promise<void> {
    const link = {
      customerguestinstanceId: payer,
      assignedguestinstanceId: payer === this.tenant ? null : this.tenant,
      invoiceitemtemplateId: templates[what],
      invoiceitemscheduleId: what === 'cleaning' ? eachWeek : eachMonth,
    };
    this.#links.set(what, await post('/invoices/linkTemplateSchedule', link));
  }

  /**
   * Unlinking uses the same path as linking. It sends back the stored reply, which identifies the
   * link, with `unlink` added.
   */
  remove = (what: keyof typeof templates) =>
    post('/invoices/linkTemplateSchedule', { ...this.#links.get(what), unlink: true });

  /**
   * Asks for the tenant only, but the reply also has to include what the firm pays for this
   * tenant, because the sums of both are taken from it.
   */
  items = () => post<InvoiceItem[]>('/invoices/getGuestInvoiceItems', { customerguestinstanceId: this.tenant });

  /**
   * Finds a charge by the name of its template and the beginning of its first day, so `day` can
   * also be a month like "2031-01". If several match, it takes the first in the reply. The names
   * of the templates must therefore differ.
   */
  async charge(what: keyof typeof templates, day: string): Promise<InvoiceItem> {
    const { invoiceitemname } = itemTemplates(store).get(templates[what])!;
    return (await this.items()).find(
      (item) => item.invoiceitemname === invoiceitemname && item.startdate!.startsWith(day),
    )!;
  }

  /** Changes the days of a charge. */
  async change(item: InvoiceItem, days: { startdate?: string; enddate?: string }, quantity: number): Promise<void> {
    // The price follows from the quantity: rent of 1000 for January 5th to 31st is 27 of 31 days,
    // so 0.87 and 870. The line below sets the same price in the charge's first part, so that both
    // agree.
    const price = product([item.baseprice!, quantity]);
    const charges = [{ ...item.charges[0], price }];
    await post('/invoices/updateInvoiceItem', { ...item, ...days, quantity, price, charges });
  }

  delete = (item: InvoiceItem) => post('/invoices/deleteInvoiceItem', item);

  /** Adds a charge by hand from a template. */
  add(what: keyof typeof templates, startdate: string, enddate: string, payer = this.tenant): Promise<unknown> {
    // Takes the full price of the template for whatever days are given. No schedule is named,
    // which is what makes it a charge by hand.
    const { invoiceitemname, price, ratetypeId, pricetypeId } = itemTemplates(store).get(templates[what])!;
    return post('/invoices/addInvoiceItem', {
      customerguestinstanceId: payer,
      assignedguestinstanceId: payer === this.tenant ? null : this.tenant,
      invoiceitemtemplateId: templates[what],
      invoiceitemname,
      ratetypeId,
      pricetypeId,
      baseprice: price,
      quantity: 1,
      price,
      startdate,
      enddate,
      charges: [{ chargename: invoiceitemname, price, payeeId: model.contactId }],
    });
  }
}

/** The actions of staff by day. They happen after the schedules have created their charges. */
type Months = Record<string, (desk: Desk) => Promise<unknown>>;

/** The expected sums from December to March. */
type Sums = [number, number, number, number];

const january = ['2031-01-01', '2031-01-31'] as const;
const february = ['2031-02-01', '2031-02-28'] as const;
/**
 * Spread into most cases. A case that has its own entry for "12-01" can't use it too, as one would
 * replace the other.
 */
const withRent = { '12-01': (desk: Desk) => desk.schedule('rent') };

// Each row has a name, the actions by month and day, the tenant's sums and, if a firm pays too,
// the firm's. Without the last, the firm must owe nothing.
test.each<[string, Months, Sums, Sums?]>([
  ['rent', withRent, [1000, 1000, 1000, 1000]],
  [
    'a tenant who pays only from January 5th',
    {
      ...withRent,
      '01-03': async (desk) => desk.change(await desk.charge('rent', '2031-01'), { startdate: '2031-01-05' }, 0.87),
    },
    [1000, 870, 1000, 1000],
  ],
  [
    'January waived',
    { ...withRent, '01-03': async (desk) => desk.delete(await desk.charge('rent', '2031-01')) },
    [1000, 0, 1000, 1000],
  ],
  [
    "next year's rent, added before this year's is removed",
    {
      ...withRent,
      '12-28': async (desk) => {
        await desk.schedule('nextRent');
        // Runs the job while both schedules exist. The new one mustn't bill December again at
        // 1100, as the old one has already charged it: December stays at 1000.
        await jobs.run('scheduled charges');
        await desk.remove('rent');
      },
    },
    [1000, 1100, 1100, 1100],
  ],
  [
    "next year's rent, added after this year's was removed",
    {
      ...withRent,
      '12-20': (desk) => desk.remove('rent'),
      '12-28': (desk) => desk.schedule('nextRent'),
    },
    [1000, 1100, 1100, 1100],
  ],
  [
    'two payers, of whom one has paid February ahead',
    {
      '12-01': async (desk) => {
        await desk.schedule('rent');
        // Both payers owe the full rent. The firm's February by hand takes the place of its
        // scheduled one, so its sum stays 1000 and not 2000, while the tenant's February is still
        // charged.
        await desk.schedule('rent', desk.firm);
      },
      '01-20': (desk) => desk.add('rent', ...february, desk.firm),
    },
    [1000, 1000, 1000, 1000],
    [1000, 1000, 1000, 1000],
  ],
  [
    'a car from the 15th of December on, which is sold on February 14th',
    {
      ...withRent,
      '12-15': (desk) => desk.schedule('parking'),
      // The car arrived in the middle of the month, so the desk shortens the first charge too.
      '12-16': async (desk) => desk.change(await desk.charge('parking', '2030-12'), { startdate: '2030-12-15' }, 0.55),
      '02-14': async (desk) => {
        // Removing the schedule keeps the charge made on February 1st, so that one still has to be
        // halved: 14 of 28 days are 50, and with the rent 1050. March then has rent only.
        await desk.remove('parking');
        await desk.change(await desk.charge('parking', '2031-02'), { enddate: '2031-02-14' }, 0.5);
      },
    },
    [1055, 1100, 1050, 1000],
  ],
  [
    'a weekly cleaning, with one left out at Christmas and one more in January',
    {
      '12-01': (desk) => desk.schedule('cleaning'),
      '12-23': async (desk) => desk.delete(await desk.charge('cleaning', '2030-12-22')),
      '01-10': (desk) => desk.add('cleaning', '2031-01-10', '2031-01-10'),
    },
    // December has cleanings on the 1st, 8th, 15th and 29th. January has four and the one entered by hand. February has four,
    // March five.
    [200, 250, 200, 250],
  ],
  [
    'January waived, and a firm that pays from February on',
    {
      ...withRent,
      '01-03': async (desk) => desk.delete(await desk.charge('rent', '2031-01')),
      '01-30': async (desk) => {
        // The tenant's link must be removed first, because both are kept under "rent". The firm's
        // schedule is added while January is still running, but mustn't bill the waived month.
        await desk.remove('rent');
        await desk.schedule('rent', desk.firm);
      },
    },
    [1000, 0, 0, 0],
    [0, 0, 1000, 1000],
  ],
  [
    'a charge by hand in the minute before the schedule makes the same',
    { ...withRent, '12-31': (desk) => desk.add('rent', ...january) },
    [1000, 1000, 1000, 1000],
  ],
  [
    'a charge by hand in the minute after the schedule has made the same, and one of the two deleted',
    {
      ...withRent,
      '01-01': async (desk) => {
        await desk.add('rent', ...january);
        // Two charges match here, and either may be the one deleted. The other still covers
        // January, so the job that runs afterwards mustn't make a new one.
        await desk.delete(await desk.charge('rent', '2031-01'));
      },
    },
    [1000, 1000, 1000, 1000],
  ],
])('the monthly charges are correct for: %s', async (_what, months, ofTenant, ofFirm = [0, 0, 0, 0]) => {
  const desk = new Desk();
  // Days are texts like "2030-12-01", which sort in the order of time, so they can be compared
  // directly.
  for (let day = '2030-12-01'; day <= '2031-03-31'; day = dayPlus(day, { days: 1 })) {
    itIs(day);
    // Makes the charges of this day before staff act, so that an action on January 1st already
    // finds January's rent.
    await jobs.run('scheduled charges');
    await months[day.slice(5)]?.(desk);
    // Runs again for what the actions changed: a schedule added on December 1st makes its first
    // charge here. On a day without actions, this run must add nothing.
    await jobs.run('scheduled charges');
  }
  const items = await desk.items();
  // A charge counts in full in the month of its first day. The cleaning of December 29th is thus
  // December's, even if its week ends in January.
  const sumsOf = (payer: number) =>
    ['2030-12', '2031-01', '2031-02', '2031-03'].map((month) =>
      items
        .filter((item) => item.customerguestinstanceId === payer && item.startdate!.startsWith(month))
        .reduce((sum, { price }) => sum + price!, 0),
    );
  expect([sumsOf(desk.tenant), sumsOf(desk.firm)]).toEqual([ofTenant, ofFirm]);
});

test('the maintenance of a lift costs the same each month, whatever date the bill has', async () => {
  const { id: expensetemplateId } = expenseTemplates(store).by('expensetemplatename', 'Lift Maintenance Contract')[0]!;
  const customerguestinstanceId = newTenant();
  itIs('2030-12-01');
  const link = { customerguestinstanceId, expensetemplateId, scheduleId: eachMonth };
  await post('/accountPayable/linkExpenseTemplateSchedule', link);
  for (let day = '2030-12-01'; day <= '2031-03-31'; day = dayPlus(day, { days: 1 })) {
    itIs(day);
    await jobs.run('scheduled expenses');
    // By January 20th, the expenses of December and January exist. Staff then move all lines of
    // the newest one to this single day. The rest of January mustn't count as unpaid because of
    // that: a fifth expense would fail the test.
    if (day !== '2031-01-20') continue;
    const listed = await post<{ lineItems: object[] }[]>('/accountPayable/getExpenses', { customerguestinstanceId });
    const [newest] = listed;
    const lineItems = newest!.lineItems.map((line) => ({ ...line, startDate: day, endDate: day }));
    await post('/accountPayable/updateExpenses', { ...newest, lineItems });
  }
  const made = expenses(store).by('customerguestinstanceId', customerguestinstanceId);
  expect(made.map(({ totalAmt }) => totalAmt)).toEqual([390, 390, 390, 390]);
});

test('a month of maintenance that staff had deleted stays free for the next schedule, and its panel names it', async () => {
  const { id: expensetemplateId } = expenseTemplates(store).by('expensetemplatename', 'Lift Maintenance Contract')[0]!;
  const customerguestinstanceId = newTenant();
  const on = async (day: string) => {
    itIs(day);
    await jobs.run('scheduled expenses');
  };
  // Creates a new schedule on each call, so the second link shares the template with the former
  // one, but not the schedule.
  const schedule = () => {
    const link = { customerguestinstanceId, expensetemplateId, scheduleId: newSchedule(ScheduleFrequency.monthly) };
    return post('/accountPayable/linkExpenseTemplateSchedule', link);
  };
  // The job runs before the link exists, so December's expense is made only by the run on the 5th.
  await on('2030-12-01');
  const former = await schedule();
  await on('2030-12-05');
  const [december] = expenses(store).by('customerguestinstanceId', customerguestinstanceId);
  await post('/accountPayable/deleteExpenses', { journalId: december!.id });
  // The job runs once more between the deletion and the unlinking, while the former link is still
  // there.
  await on('2030-12-06');
  await post('/accountPayable/linkExpenseTemplateSchedule', { ...former, unlink: true });
  await schedule();
  const listed = await post<ScheduledExpense[]>('/accountPayable/getScheduledExpenses', { customerguestinstanceId });
  expect(listed.map(({ validation }) => [validation.nextexpensedate?.slice(0, 10), validation.warntext])).toEqual([
    [
      '2031-01-01',
      'In place of "Lift Maintenance Contract". ' +
        'These days are not charged, because staff had deleted or shortened their expense: 12/01/2030 to 12/31/2030. ' +
        'If they are owed, press "Add a New Expense" and apply the template "Lift Maintenance Contract".',
    ],
  ]);
});

describe('who schedules the internet reads that it also makes expenses for past months,', () => {
  const [lift] = expenseTemplates(store).by('expensetemplatename', 'Lift Maintenance Contract');
  // Copies the lift's template under another name and vendor. Clearing the id lets the store give
  // each copy its own.
  const internetFrom = (vendorId: number) =>
    expenseTemplates(store).insert({ ...lift!, id: undefined, expensetemplatename: 'Internet', vendorId }).id;

  /** Schedules it on February 10th. Returns what the user reads, and for which past months expenses are made on that day. */
  async function schedule(record: object, expensetemplateId: number, more: Partial<StoredSchedule> = {}) {
    itIs('2031-02-10');
    const link = { ...record, expensetemplateId, scheduleId: newSchedule(ScheduleFrequency.monthly, more) };
    const path = '/accountPayable/linkExpenseTemplateSchedule';
    // Uses `call` and not `post`, because the remarks stand beside the data in the reply.
    const reply = await as('manager@demo.test').call<{ lnkexpensetemplatescheduleId: number }>(path, link);
    const { remarks = [] } = reply as { remarks?: string[] };
    // The remarks were given before this run, so the test compares what the user was told with
    // what the job then makes.
    await jobs.run('scheduled expenses');
    const months = expenses(store)
      .by('linkId', reply.data.lnkexpensetemplatescheduleId)
      .map(({ madeFor }) => madeFor!.firstDay.slice(0, 7));
    // The running month is left out: on February 10th, only months before "2031-02" are past.
    return { remarks, past: months.filter((month) => month < '2031-02') };
  }
  const nothing = { remarks: [], past: [] };
  const sinceDecember = {
    remarks: [
      'Within a minute, "Internet" also makes the expenses since 12/01/2030. Delete the ones that are not owed.',
    ],
    past: ['2030-12', '2031-01'],
  };

  const guest = (more: Partial<Stay> = {}) => ({
    customerguestinstanceId: newStay('2030-12-01', '2031-03-31', more),
  });
  // A room has no arrival to begin with, so `contract` gives the schedule fixed dates.
  const room = { customertabletId: model.roomId };
  const [startdateconfigId, enddateconfigId] = [ScheduleDate.fixed, ScheduleDate.fixed];
  const contract = { startdateconfigId, startDate: '2030-12-01', enddateconfigId, endDate: '2031-11-30' };

  test.each<[string, object, Partial<StoredSchedule>, object]>([
    ['for a guest', guest(), {}, sinceDecember],
    ['for a room', room, contract, sinceDecember],
    ['but not without "Create In Past"', guest(), { createinpast: false }, nothing],
    ['but not from this month on', guest(), { startdateconfigId, startDate: '2031-02-01' }, nothing],
    ['but not from next month on', guest(), { startdateconfigId, startDate: '2031-03-01' }, nothing],
    ['but not for a lead, who gets no expenses', guest({ statusFlag: StayStatus.lead }), {}, nothing],
    ['but not for a room without the dates that the schedule needs', room, {}, nothing],
  ])('%s', async (_what, record, more, expected) => {
    expect(await schedule(record, internetFrom(1), more)).toEqual(expected);
  });

  test('but not while a former schedule of the same vendor runs', async () => {
    const record = guest();
    // This one makes nothing for the past, but it runs, and that alone must keep the next one of
    // the same vendor from doing so. Each call creates another template, all named "Internet", so
    // only the vendor tells the last case from the one before.
    await schedule(record, internetFrom(1), { createinpast: false });
    expect(await schedule(record, internetFrom(1))).toEqual(nothing);
    expect(await schedule(record, internetFrom(2)), 'of another vendor').toEqual(sinceDecember);
  });
});
