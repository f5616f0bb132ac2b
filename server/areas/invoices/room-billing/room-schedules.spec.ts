/*
 * Checks, against a test server with a set date, which schedules a room's rates bring to a stay
 * and which charges, journey entries and hints follow. A test sets the day, sends the requests
 * staff would send, mostly through a `Desk` that remembers the stay's id, and then runs the jobs,
 * which first apply the automation rules and then create the due charges. The results are read
 * from the server's store or from its replies. One server and one monthly schedule serve the whole
 * run, so tests create their own rooms and put back the shared records they change.
 */
import { afterAll, expect, onTestFinished, test, vi } from 'vitest';

import type { GuestImportSheetResult } from '../../../../src/app/administration/guest-import/guest-import.model.ts';
import type { WorkflowRule } from '../../../../src/app/automation/workflow-rule.model.ts';
import { PayeeType, PriceType } from '../../../../src/app/invoices/billing-setup.model.ts';
import type { InvoiceItem } from '../../../../src/app/invoices/invoice-item.model.ts';
import { ScheduleDate, ScheduleFrequency } from '../../../../src/app/invoices/schedule.model.ts';
import type { NewRecordReply, RecordUpdateReply } from '../../../../src/app/records/open-record.model.ts';
import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { dayPlus } from '../../../platform/days.ts';
import { systemCall } from '../../../platform/house.ts';
import { startTestServer } from '../../../test-client.ts';
import { fixtures, itIs } from '../../../test-fixtures.ts';
import { roomRuleInWords } from '../../automation/room-rule.service.ts';
import { workflowRules } from '../../automation/workflow-rule.service.ts';
import { companies } from '../../companies/companies.service.ts';
import { journeyOf } from '../../journey/journey.service.ts';
import { rates } from '../../rates/rates.service.ts';
import { type Stay, stays } from '../../records/records.service.ts';
import { rooms } from '../../rooms/rooms.service.ts';
import { addChargeFromTemplate } from '../automation.service.ts';
import { itemsFor } from '../invoices.service.ts';
import { scheduleLinks, schedules } from '../schedules/schedules.service.ts';
import { itemTemplates } from '../setup/setup.service.ts';
import { houseRuleName } from './room-schedules.service.ts';
import { typesWithoutSchedule } from './unbilled-rooms.service.ts';

// Only `Date` is replaced. Timers keep running in real time, so requests to the server can still
// finish while the calendar stands on a chosen day.
vi.useFakeTimers({ toFake: ['Date'] });
const { server, as, close } = await startTestServer();
afterAll(close);
const { store, jobs } = server;

/**
 * `fee` and `monthly` are both 3 but belong to different lists: `fee` goes into `ratetypeId`,
 * `monthly` into `pricetypeId`.
 */
const [rent, parking, fee, monthly] = [1, 2, 3, 3];
const { newStay, newRateTemplate, post } = fixtures({ server, as });
const template = (name: string, ratetypeId: number) =>
  newRateTemplate(name, ratetypeId, { payeetypeId: PayeeType.financial });
/**
 * Studio and Flat both bill rent. Having two templates lets a test tell which room's schedule a
 * stay has, even where the rate type is the same.
 */
const [ofStudio, ofFlat, ofCar] = [template('Studio', rent), template('Flat', rent), template('Car', parking)];
const ofFee = template('Fee', fee);
/**
 * A copy, since `id: undefined` makes the insert create a new record. Tests that switch
 * `createinpast` on for this schedule thus leave the one it was copied from alone, but they have
 * to switch it off again for the tests after them.
 */
const eachMonth = schedules(store).insert({
  ...schedules(store).by('invoiceitemschedulename', 'Monthly, from now on')[0]!,
  id: undefined,
}).id;
const firm = companies(store).by('customerId', 1)[0]!.id;

/**
 * The price, then the template that bills it, then fields that replace the defaults of the rate in
 * `newRoom`.
 */
type Price = [price: number, template?: number, more?: object];
const model = rooms(store).by('LocationNumber', 'L101')[0]!;
/**
 * Copies the model room under a new number and gives it one rate per price. Without a template the
 * rate also gets no schedule, so `[1200]` is a rent that nothing bills by itself. Only the Car
 * template makes a parking rate. Any other is stored as rent unless `more`, which is spread last,
 * says otherwise, as the prices with `ofFee` do.
 */
function newRoom(LocationNumber: string, ...prices: Price[]): number {
  const { id: roomId } = rooms(store).insert({ ...model, id: undefined, LocationNumber });
  for (const [price, invoiceItemTemplateId = null, more] of prices)
    rates(store).insert({
      customerId: 1,
      roomId,
      stayId: null,
      companyId: null,
      ratetypeId: invoiceItemTemplateId === ofCar ? parking : rent,
      pricetypeId: monthly,
      price,
      startdate: '2030-01-01',
      enddate: '2039-12-31',
      invoiceItemTemplateId,
      invoiceItemScheduleId: invoiceItemTemplateId && eachMonth,
      ...more,
    });
  return roomId;
}
/**
 * These are functions, so each call makes a room of its own, with no guests from another test in
 * it. The second price of the studio applies to guests of the firm, and the third one with the
 * garage is optional.
 */
const newRooms = {
  studio: () => newRoom('Studio', [1500, ofStudio], [1400, ofStudio, { companyId: firm }]),
  nextStudio: () => newRoom('Next studio', [1550, ofStudio]),
  flat: () => newRoom('Flat', [1638, ofFlat]),
  withGarage: () => newRoom('With garage', [1500, ofStudio], [100, ofCar], [70, ofCar, { ratetypeId: 5, optional: 1 }]),
  byHand: () => newRoom('By hand', [1200]),
};
type Room = keyof typeof newRooms;

/**
 * The order matters: the rules add the schedule of a room, and the second job turns schedules into
 * charges. This way a booking is already charged in the run that adds its schedule.
 */
const runJobs = async () => {
  for (const name of ['automation rules', 'scheduled charges']) await jobs.run(name);
};

/** The actions of staff for one guest. */
class Desk {
  /**
   * Stays 0 until `book` has been answered. One test uses that to book on the first day of its
   * loop only.
   */
  stayId = 0;

  /**
   * `more` is spread last and can replace the dates, the status and the room. The room named by
   * the first argument is created even if `more` brings another one, and then simply stays empty.
   */
  async book(room: Room, more: object = {}): Promise<void> {
    const days = { SessionStartDate: '2030-12-01', SessionEndDate: '2031-03-31' };
    const guest = { firstName: 'Ann', lastName: 'Bell', statusflag: StayStatus.reserved };
    const sent = { ...guest, ...days, customerTabletid: newRooms[room](), ...more };
    const { result } = await post<NewRecordReply>('/guest/addNewGuest', sent);
    this.stayId = result.customerGuestInstanceId!;
  }

  /**
   * Runs no jobs, so a test can look at what the request itself has done, or make several changes
   * before the rules see the stay.
   */
  setStatus = (status: keyof typeof StayStatus) =>
    post('/guest/updateGuestStatusFlag', { customerGuestInstanceId: this.stayId, statusFlagId: StayStatus[status] });

  /** `meanwhile` is done before the jobs carry out the move. */
  async move(room: Room, answer: 'Yes' | 'No' = 'No', meanwhile?: () => Promise<unknown>): Promise<void> {
    // The target is a new room each time: moving to "studio" after "flat" leads to another studio
    // with the same prices, not back to the first one.
    const sent = { datatype: 1, guestId: this.stayId, customerTabletId: newRooms[room]() };
    const { transactionId, chargeUpdates } = await post<RecordUpdateReply>('/guest/updateGuestDetails', sent);
    await meanwhile?.();
    await runJobs();
    // The answer is sent only if the server offered to change charges, and after the jobs have
    // run. "Yes" calculates the existing charges anew, "No" leaves them as they are.
    const address = answer === 'Yes' ? '/invoices/checkForChargeUpdates/' : '/invoices/keepCharges';
    if (chargeUpdates) await post(address, { transactionId });
  }

  /**
   * Reads the store on each call. Whoever needs the schedules from before a change has to keep the
   * list first.
   */
  schedules = () => scheduleLinks(store).by('stayId', this.stayId);

  /**
   * Without an argument it removes what the stay has at the moment of the call. A list kept from
   * earlier removes just those, and spares schedules added since.
   */
  async removeSchedules(links = this.schedules()): Promise<void> {
    for (const { id } of links)
      await post('/invoices/linkTemplateSchedule', { unlink: true, lnkinvoiceiteminvoiceitemscheduleId: id });
  }

  addSchedule = (invoiceitemtemplateId: number) =>
    post('/invoices/linkTemplateSchedule', {
      customerguestinstanceId: this.stayId,
      invoiceitemtemplateId,
      invoiceitemscheduleId: eachMonth,
    });

  /** Enters a month's rent by hand, without a template unless `more` names one. */
  async charge(month: string, amount = 1200, more: object = {}): Promise<void> {
    // The last day is found by going one month ahead and one day back, so 2031-02 runs from 02-01
    // to 02-28 without a table of month lengths.
    const [startdate, enddate] = [`${month}-01`, dayPlus(`${month}-01`, { months: 1, days: -1 })];
    const what = { invoiceitemname: 'By hand', ratetypeId: rent, pricetypeId: monthly, startdate, enddate };
    const charges = [{ chargename: 'By hand', price: amount, payeeId: stays(store).get(this.stayId)!.contactId }];
    const price = { baseprice: amount, quantity: 1, price: amount, charges };
    // `more` comes last, so it can turn the monthly price into another price type or add a
    // template.
    await post('/invoices/addInvoiceItem', { customerguestinstanceId: this.stayId, ...what, ...price, ...more });
  }

  /** Lets the charge for a month begin with the month before. */
  async beginEarlier(month: string, before: string): Promise<void> {
    // The charge keeps its end and gets twice the quantity and price: 1500 for February becomes
    // 3000 for January and February. The single line in `charges` has to carry the same sum as the
    // item.
    const sent = { customerguestinstanceId: this.stayId };
    const items = await post<InvoiceItem[]>('/invoices/getGuestInvoiceItems', sent);
    const item = items.find(({ startdate }) => startdate!.startsWith(month))!;
    const price = 2 * item.price;
    const charges = [{ ...item.charges[0], price }];
    await post('/invoices/updateInvoiceItem', { ...item, startdate: `${before}-01`, quantity: 2, price, charges });
  }

  async deleteCharge(month: string): Promise<void> {
    // Expects a charge that starts in this month. If there is none, the destructuring throws and
    // the test fails here rather than at a sum later on.
    const { id: invoiceitemId } = itemsFor(store, this.stayId).find(({ startdate }) => startdate.startsWith(month))!;
    await post('/invoices/deleteInvoiceItem', { invoiceitemId });
  }

  /** The sums of the charges from December to March. */
  sums = () =>
    ['2030-12', '2031-01', '2031-02', '2031-03'].map((month) =>
      itemsFor(store, this.stayId)
        .filter(({ startdate }) => startdate.startsWith(month))
        .reduce((sum, { price }) => sum + price, 0),
    );
}

/**
 * The keys are month and day without the year. From 2030-11-20 to 2031-03-31 no such day occurs
 * twice, so "12-01" means 2030 and "01-10" means 2031.
 */
type Months = Record<string, (desk: Desk) => Promise<unknown>>;
const inStudio = { '11-20': (desk: Desk) => desk.book('studio') };

// The actions of staff by day, and the expected sums from December to March, calculated by hand.
test.each<[string, Months, number[]]>([
  ['a guest who is booked', inStudio, [1500, 1500, 1500, 1500]],
  [
    'rent and parking, without what is optional',
    { '11-20': (desk) => desk.book('withGarage') },
    [1600, 1600, 1600, 1600],
  ],
  [
    'a guest whose firm has a rate',
    { '11-20': (desk) => desk.book('studio', { companyId: firm }) },
    [1400, 1400, 1400, 1400],
  ],
  [
    'a lead who books in December',
    {
      '11-20': (desk) => desk.book('studio', { statusflag: StayStatus.lead }),
      '12-01': (desk) => desk.setStatus('reserved'),
    },
    [1500, 1500, 1500, 1500],
  ],
  [
    'a check-in in the moment after the booking',
    {
      '12-01': async (desk) => {
        // Both requests are sent before the jobs run, so the rule first meets a stay that is
        // already checked in.
        await desk.book('studio');
        await desk.setStatus('checkedIn');
      },
    },
    [1500, 1500, 1500, 1500],
  ],
  [
    'a schedule that staff remove before the check-in',
    {
      ...inStudio,
      '11-21': (desk) => desk.removeSchedules(),
      '12-01': (desk) => desk.setStatus('checkedIn'),
    },
    [0, 0, 0, 0],
  ],
  [
    'a schedule that staff remove from a stay which is cancelled and booked again',
    {
      ...inStudio,
      '11-21': (desk) => desk.removeSchedules(),
      '11-22': (desk) => desk.setStatus('cancelled'),
      '11-23': (desk) => desk.setStatus('reserved'),
    },
    [0, 0, 0, 0],
  ],
  [
    'a stay that is cancelled and booked again',
    { ...inStudio, '11-22': (desk) => desk.setStatus('cancelled'), '12-10': (desk) => desk.setStatus('reserved') },
    [1500, 1500, 1500, 1500],
  ],
  [
    'a stay whose January was waived, and that is cancelled and booked again after that',
    {
      ...inStudio,
      '01-02': (desk) => desk.deleteCharge('2031-01'),
      '01-05': (desk) => desk.setStatus('cancelled'),
      '01-06': (desk) => desk.setStatus('reserved'),
    },
    [1500, 1500, 1500, 1500],
  ],
  [
    'a guest who was billed by hand until the end of January, and then gets a room with a schedule',
    {
      '11-20': (desk) => desk.book('byHand'),
      '12-01': (desk) => desk.charge('2030-12'),
      '01-01': (desk) => desk.charge('2031-01'),
      '01-10': (desk) => desk.move('flat'),
    },
    [1200, 1200, 1638, 1638],
  ],
  [
    'a guest who gets a room with a schedule on January 10th: only the nights there',
    { '11-20': (desk) => desk.book('byHand'), '01-10': (desk) => desk.move('flat') },
    [0, 0.71 * 1638, 1638, 1638],
  ],
  [
    'a dearer room with another template from January 10th on, "No" to new charges',
    { ...inStudio, '01-10': (desk) => desk.move('flat') },
    [1500, 1500, 1638, 1638],
  ],
  [
    'the same with "Yes": 9 days of January at the old price, 22 at the new one',
    { ...inStudio, '01-10': (desk) => desk.move('flat', 'Yes') },
    [1500, 0.29 * 1500 + 0.71 * 1638, 1638, 1638],
  ],
  [
    'another room before the arrival, and the first one again',
    { ...inStudio, '11-25': (desk) => desk.move('flat'), '11-26': (desk) => desk.move('studio') },
    [1500, 1500, 1500, 1500],
  ],
  [
    'another room with the same template',
    { ...inStudio, '01-31': (desk) => desk.move('nextStudio') },
    [1500, 1500, 1550, 1550],
  ],
  [
    'a room whose rate names no schedule: the old one goes on',
    { ...inStudio, '01-31': (desk) => desk.move('byHand') },
    [1500, 1500, 1200, 1200],
  ],
  [
    'a schedule that staff replace right after a move',
    {
      ...inStudio,
      '01-31': async (desk) => {
        // Kept before the move, because afterwards the list would also contain the schedule that
        // staff add. The Flat template takes the rent of the room the guest is in, hence 1550 from
        // February on and not 1638.
        const former = desk.schedules();
        await desk.move('nextStudio', 'No', () => desk.addSchedule(ofFlat));
        await desk.removeSchedules(former);
      },
    },
    [1500, 1500, 1550, 1550],
  ],
  [
    'a schedule that staff have added for a lead, who moves later',
    {
      '11-20': (desk) => desk.book('studio', { statusflag: StayStatus.lead }),
      '11-21': (desk) => desk.addSchedule(ofFlat),
      '11-22': (desk) => desk.setStatus('reserved'),
      '01-31': (desk) => desk.move('nextStudio'),
    },
    [1500, 1500, 1550, 1550],
  ],
])('the monthly charges are correct for %s', async (_what, months, sums) => {
  const desk = new Desk();
  // Days are ISO strings, which sort like dates, so `<=` is enough to compare them.
  for (let day = '2030-11-20'; day <= '2031-03-31'; day = dayPlus(day, { days: 1 })) {
    // On each day the clock comes first, then what staff do, then the jobs. A change on January
    // 10th is therefore seen by the jobs of that same day.
    itIs(day);
    await months[day.slice(5)]?.(desk);
    await runJobs();
  }
  // Parts of a month are rounded to two decimals. January 10th to 31st is 22 of 31 days, or 0.71,
  // and the 9 days before are 0.29. With "Yes", January costs 0.29 * 1500 + 0.71 * 1638 = 435 +
  // 1162.98 = 1597.98.
  expect(desk.sums()).toEqual(sums);
});

// The sums count a charge in the month in which it starts. The single charge begins on February
// 10th and lasts until March 31st: one month up to March 9th and 22 of 31 days after it, so 1.71 *
// 1500 = 2565 stands under February and March shows 0. The monthly one goes back to the first of
// the running month, but no further.
test.each<[string, object, number[], string]>([
  ['each month', { createinpast: true }, [0, 0, 1500, 1500], '02/01/2031'],
  ['once', { invoiceitemschedulefrequencyId: ScheduleFrequency.once }, [0, 0, 1.71 * 1500, 0], '02/10/2031'],
])(
  'a tenant who is entered ten weeks after the arrival is not charged for the past: %s',
  async (_what, how, sums, firstDay) => {
    const desk = new Desk();
    // The variant gets a record of its own, so the settings in `how` don't reach the other tests
    // through `eachMonth`.
    const schedule = { ...schedules(store).get(eachMonth)!, id: undefined, ...how };
    const roomId = newRoom('Entered late', [
      1500,
      ofStudio,
      { invoiceItemScheduleId: schedules(store).insert(schedule).id },
    ]);
    for (let day = '2031-02-10'; day <= '2031-03-31'; day = dayPlus(day, { days: 1 })) {
      itIs(day);
      // Books on the first pass only, when `stayId` is still 0.
      if (!desk.stayId) await desk.book('studio', { customerTabletid: roomId });
      await runJobs();
    }
    expect(desk.sums()).toEqual(sums);
    // Staff have to learn from the journey from which day on the rent is charged, as the weeks
    // before are left to them.
    expect(journeyOf(store, ['stay', desk.stayId]).map(({ message }) => message)).toContainEqual(
      expect.stringContaining(`Rent is charged only from ${firstDay} on`),
    );
  },
);

const nightly = PriceType.nightly;
// The stay in the first case has four nights: two at 100 and two at 120. The rule has charged the
// first one, so the schedule adds 100 for January 2nd and 240 for the last two. The price of 80 is
// valid on the day of the booking, but must not be used, since it ends before the arrival.
test.each<[string, Price[], string, number[]]>([
  [
    'night',
    [
      [80, ofStudio, { pricetypeId: nightly, enddate: '2030-12-31' }],
      [100, ofStudio, { pricetypeId: nightly, startdate: '2031-01-01', enddate: '2031-01-02' }],
      [120, ofStudio, { pricetypeId: nightly, startdate: '2031-01-03' }],
    ],
    '2031-01-05',
    [100, 100, 240],
  ],
  ['month', [[1500, ofStudio]], '2031-03-31', [1500, 1500, 1500]],
])(
  'if a rule charges the first %s at the booking, the schedule of the room goes on from there',
  async (_unit, prices, SessionEndDate, sums) => {
    itIs('2030-12-20');
    const desk = new Desk();
    const days = { SessionStartDate: '2031-01-01', SessionEndDate };
    await desk.book('studio', { ...days, customerTabletid: newRoom('First charge', ...prices) });
    const [template, stay] = [itemTemplates(store).get(ofStudio)!, stays(store).get(desk.stayId)!];
    // Does directly what a rule with this action would do. It has to come before the first run of
    // the jobs, because the point is that the schedule finds the first unit already charged.
    addChargeFromTemplate(server, systemCall(store, 1), template, stay);
    for (let day = '2030-12-20'; day <= SessionEndDate; day = dayPlus(day, { days: 1 })) {
      itIs(day);
      await runJobs();
    }
    expect(itemsFor(store, desk.stayId).map(({ price }) => price)).toEqual(sums);
  },
);

/**
 * Much less than the rent of 1500. A January charge of this size must not count as the rent for
 * January, so the entry stays open until 1200 is charged as well.
 */
const extraBed = 100;
/**
 * One sum for the whole time instead of a price per month. It names the rent template, which shows
 * that the charge is for the rent.
 */
const asFull = { pricetypeId: PriceType.full, invoiceitemtemplateId: ofStudio };
test.each<[string, ((desk: Desk) => Promise<unknown>)[]]>([
  [
    'by hand',
    [(desk) => desk.charge('2030-12'), (desk) => desk.charge('2031-01', extraBed), (desk) => desk.charge('2031-01')],
  ],
  [
    'by hand after a move',
    [(desk) => desk.move('flat'), (desk) => desk.charge('2030-12'), (desk) => desk.charge('2031-01')],
  ],
  ['with the template, as "Full"', ['2030-12', '2031-01'].map((month) => (desk) => desk.charge(month, 1500, asFull))],
  [
    'with an earlier start of the first charge',
    [(desk) => desk.charge('2030-12'), (desk) => desk.beginEarlier('2031-02', '2031-01')],
  ],
])(
  'the entry about the time before a late entry is settled as soon as all of it is charged: %s',
  async (_how, acts) => {
    // The arrival was on December 1st, so December and January lie before the first day that the
    // schedule charges. The acts cover these two months bit by bit.
    itIs('2031-02-10');
    const desk = new Desk();
    // This schedule starts after the previous charges.
    const invoiceItemScheduleId = schedules(store).by('invoiceitemschedulename', 'Monthly, by the calendar')[0]!.id;
    await desk.book('studio', { customerTabletid: newRoom('Late', [1500, ofStudio, { invoiceItemScheduleId }]) });
    await runJobs();
    // Looks the entry up anew each time. Status 0 means that it is still open, so an entry that
    // has been settled no longer matches even though its text remains.
    const isOpen = () =>
      journeyOf(store, ['stay', desk.stayId]).some(
        ({ status, message }) => status === 0 && message!.includes('is charged only from 02/01/2031 on'),
      );
    // The entry must be open before each act and closed after the last one. An entry that is
    // settled too early, say after December alone, fails at the next pass.
    for (const act of acts) {
      expect(isOpen()).toBe(true);
      await act(desk);
    }
    expect(isOpen()).toBe(false);
  },
);

test('staff read that the schedule of a room also charges a month that was entered before as one sum', async () => {
  itIs('2030-11-20');
  const desk = new Desk();
  await desk.book('byHand');
  // Entered by hand as "Full" and without a template. Such a sum doesn't keep the schedule from
  // charging December again, so staff have to be told.
  await desk.charge('2030-12', 1600, { pricetypeId: PriceType.full });
  await desk.move('flat');
  expect(journeyOf(store, ['stay', desk.stayId]).map(({ message }) => message)).toContainEqual(
    expect.stringMatching(
      /By hand.* doesn.*t stop the schedule of .*Flat.* from charging 12\/01\/2030 to 12\/31\/2030/,
    ),
  );
});

/**
 * Keeps the order in which the store returns the links. Tests compare whole lists, so they also
 * notice a schedule that is there twice or shouldn't be there.
 */
const templatesOf = (stayId: number) =>
  scheduleLinks(store)
    .by('stayId', stayId)
    .map(({ invoiceitemtemplateId }) => invoiceitemtemplateId);

/** A stay that was stored without starting any rule, like one from before the rule existed. */
const oldStay = (more: Partial<Stay>) =>
  newStay('2031-01-01', '2031-06-30', { statusFlag: StayStatus.reserved, ...more });

test.each<[string, (roomId: number) => Promise<number>]>([
  [
    'an option that is booked',
    async (customerTabletId) => {
      // The room is left out here, as it is the deal that brings both the room and the booking.
      const stay = oldStay({ statusFlag: StayStatus.lead, roomId: null });
      await post('/deals/saveDeal/', { customerGuestInstanceId: stay, customerTabletId, dealStatusId: 3 });
      return stay;
    },
  ],
  [
    'a merge of a booked stay into a lead that is booked then',
    async (roomId) => {
      // The lead has the room and the other stay has the booking, so neither of them alone would
      // get a schedule. After the merge the lead still has to be set to reserved.
      const [lead, booked] = [oldStay({ statusFlag: StayStatus.lead, roomId }), oldStay({ roomId: null })];
      await post('/management/mergeGuestRecords/', { masterGuestId: lead, guestList: [booked] });
      await post('/guest/updateGuestStatusFlag', {
        customerGuestInstanceId: lead,
        statusFlagId: StayStatus.reserved,
      });
      return lead;
    },
  ],
])('%s adds the schedule of the room', async (_what, book) => {
  itIs('2030-12-01');
  const stay = await book(newRooms.flat());
  await runJobs();
  expect(templatesOf(stay)).toEqual([ofFlat]);
});

test('an import starts no rule, and the user is told so', async () => {
  // The import finds a room by its number, so the new flat gets one that the row can name.
  rooms(store).update(newRooms.flat(), { LocationNumber: 'Imported' });
  const row = { 'First Name': 'Ines', 'Last Name': 'Quarry', Arrival: '2031-01-01', Departure: '2031-06-30' };
  const data = { Guest: [{ ...row, 'Room Number': 'Imported' }] };
  const { Guest } = await post<Record<string, GuestImportSheetResult>>('/standardInterface/callStandardInterface', {
    data,
  });
  expect(Guest!.successes).toMatchObject([{ Reason: expect.stringContaining('Not billed by itself yet') }]);
});

/** Creates the rule for the whole house from the catalog, as the editor does. */
async function billHouse(): Promise<void> {
  // The catalog holds templates of rules. Saving one with `template: false` turns it into a rule
  // of the house, which the jobs then carry out.
  const templates = await post<WorkflowRule[]>('/workflowengine/getTemplateRules', {});
  const template = templates.find(({ transactionworkflowname }) => transactionworkflowname === houseRuleName);
  await post('/workflowengine/saveWorkflowEngineRule', { ...template, template: false, usingTemplate: true });
}

const february: [string, number][] = [['2031-02-01', 1500]];
/**
 * February 15th to 28th is 14 of 28 days, so half of 1500.
 */
const midMonth: [string, number][] = [['2031-02-15', 750]];
// The fourth value lists the expected charges with their first days. The last one is the reason
// given in the journey, or undefined if staff need not be told anything.
test.each<[string, Partial<Stay>, string, [string, number][], string | undefined]>([
  ['who were imported', { bookedOn: null }, '2030-01-01', february, 'the stay was entered later'],
  ['who were imported, if the price begins this month', { bookedOn: null }, '2031-02-01', february, undefined],
  ['who were imported, if it begins later', { bookedOn: null }, '2031-02-15', midMonth, 'its price begins then'],
  [
    'who were imported a few days after their arrival, if it begins later',
    { bookedOn: null, arrival: '2031-02-12' },
    '2031-02-15',
    midMonth,
    'its price begins then',
  ],
  ['who were booked long before the price', { bookedOn: '2030-11-01' }, '2031-02-01', february, undefined],
])(
  'the rule for the house bills guests %s, only from the running month on',
  async (_who, more, startdate, charges, why) => {
    itIs('2031-02-16');
    // With `createinpast` the schedule itself would go back to the arrival in November. If only
    // February is charged, this is due to the rule.
    const schedule = { ...schedules(store).get(eachMonth)!, id: undefined, createinpast: true };
    const invoiceItemScheduleId = schedules(store).insert(schedule).id;
    const roomId = newRoom('Moved in', [1500, ofStudio, { startdate, invoiceItemScheduleId }]);
    // Stored without starting a rule, so the rule for the house is the first one to deal with this
    // guest.
    const guest = newStay('2030-11-10', '2031-06-30', { roomId, ...more });
    await billHouse();
    itIs('2031-02-17');
    await runJobs();
    expect(itemsFor(store, guest).map((item) => [item.startdate, item.price])).toEqual(charges);
    // Keeps the open entries only: a status other than 0 gives an empty list, which `flatMap`
    // drops.
    const told = journeyOf(store, ['stay', guest]).flatMap(({ status, message }) => (status ? [] : message));
    expect(told).toEqual(why ? [expect.stringContaining(`because ${why}.`)] : []);
  },
);

/** Imports a tenant on this day who has lived in the room since 11/10/2030, or will from then on. */
async function importTenant(day: string, LocationNumber: string): Promise<number> {
  // The clock has to be set before the import, since the tests depend on whether a tenant is
  // entered before or after the arrival on 2030-11-10.
  itIs(day);
  const stay = { Arrival: '2030-11-10', Departure: '2031-06-30', Status: 'Checked In', 'Room Number': LocationNumber };
  const data = { Guest: [{ 'First Name': 'Ines', 'Last Name': LocationNumber, ...stay }] };
  await post('/standardInterface/callStandardInterface', { data });
  // The reply isn't used for the id. The stay is found through its room, so the number must belong
  // to a single room at this moment and the room must have no other stay.
  return stays(store).by('roomId', rooms(store).by('LocationNumber', LocationNumber)[0]!.id)[0]!.id;
}
/**
 * Has the same signature as the imports in the table below, but stores the stay directly and
 * leaves `bookedOn` to the case.
 */
const tenant = (more: Partial<Stay>) => (_number: string, roomId: number) =>
  newStay('2030-11-10', '2031-06-30', { roomId, ...more });

const [early, since, fromFebruary] = ['2030-01-01', '2030-11-10', '2031-02-01'];
/**
 * November 10th to 30th is 21 of 30 days, so 0.7 * 1500 = 1050. Three full months follow until
 * February.
 */
const rentSince = [1050, 1500, 1500, 1500];
// Each case names how the tenant is entered, the first day of the prices, changes to the fee, and
// the sums in ascending order. A list without 500 means that the fee counts as paid. The fee that
// depends on the time runs from the import on February 16th to June 30th, which is four and a half
// months, hence 4.5 * 500 = 2250.
test.each<[string, (number: string, roomId: number) => Promise<number> | number, string, object, number[]]>([
  ['was imported before the arrival', (number) => importTenant('2030-11-01', number), early, {}, [500, ...rentSince]],
  ['was imported months later', (number) => importTenant('2031-02-16', number), early, {}, [1500]],
  [
    'was imported months later, but owes the fee only from now on',
    (number) => importTenant('2031-02-16', number),
    early,
    { startdateconfigId: ScheduleDate.fixed, startDate: '2031-02-12' },
    [500, 1500],
  ],
  [
    'was imported months later, but owes the fee each month',
    (number) => importTenant('2031-02-16', number),
    early,
    { invoiceitemschedulefrequencyId: ScheduleFrequency.monthly },
    [500, 1500],
  ],
  [
    'was imported before the arrival, but after the day of the schedule',
    (number) => importTenant('2030-11-01', number),
    early,
    { startdateconfigId: ScheduleDate.fixed, startDate: '2030-09-01' },
    [500, ...rentSince],
  ],
  [
    'was imported months later, but owes a fee that depends on the time',
    (number) => importTenant('2031-02-16', number),
    early,
    { pricetypeId: monthly },
    [1500, 4.5 * 500],
  ],
  ['was booked late, when the prices had begun', tenant({ bookedOn: '2031-02-03' }), fromFebruary, {}, [500, 1500]],
  ['was booked before the prices began', tenant({ bookedOn: '2030-11-01' }), fromFebruary, {}, [1500]],
  ['was booked when they had begun', tenant({ bookedOn: since }), early, {}, [500, ...rentSince]],
  ['was imported by an earlier version', tenant({ bookedOn: null }), fromFebruary, {}, [1500]],
])(
  'the rule for the house charges a fee unless it counts as paid: a tenant who %s',
  async (who, enter, startdate, how, sums) => {
    // `how` is spread last, so a case can make the fee a monthly one or give it a fixed first day.
    const once = { invoiceitemschedulefrequencyId: ScheduleFrequency.once, ...how };
    const [monthlyRent, onceOnly] = [{}, once].map(
      (more) =>
        schedules(store).insert({ ...schedules(store).get(eachMonth)!, id: undefined, createinpast: true, ...more }).id,
    );
    const asFee = { ratetypeId: fee, pricetypeId: PriceType.full, invoiceItemScheduleId: onceOnly };
    // `how` goes into the rate of the fee as well, because the case with a monthly price has to
    // replace the "Full" in `asFee`.
    const roomId = newRoom(
      who,
      [1500, ofStudio, { startdate, invoiceItemScheduleId: monthlyRent }],
      [500, ofFee, { startdate, ...asFee, ...how }],
    );
    const guest = await enter(who, roomId);
    itIs('2031-02-17');
    // Before the rule exists, the rent lacks a schedule for each of these tenants. The fee is
    // named only if it is owed, which shows in a sum that is no rent: [1500] gives rent alone,
    // [500, 1500] gives both.
    expect(typesWithoutSchedule(store, stays(store).get(guest)!)).toEqual(
      sums.every((sum) => rentSince.includes(sum)) ? [rent] : [rent, fee],
    );
    await billHouse();
    itIs('2031-02-18');
    await runJobs();
    // Sorted, because only the amounts matter here and not the order in which rent and fee were
    // charged.
    expect(
      itemsFor(store, guest)
        .map(({ price }) => price)
        .sort((a, b) => a - b),
    ).toEqual(sums);
    // Afterwards nothing may be reported as unbilled, not even a fee that was left out because it
    // counts as paid.
    expect(typesWithoutSchedule(store, stays(store).get(guest)!)).toEqual([]);
  },
);

/**
 * The schedule for a fee that is due once, at the arrival. A tenant who is imported months after
 * it counts as having paid.
 */
const onceAtArrival = schedules(store).by('invoiceitemschedulename', 'Once at arrival')[0]!.id;
const asFee = { ratetypeId: fee, pricetypeId: PriceType.full, invoiceItemScheduleId: onceAtArrival };
/**
 * Sends the move alone. Unlike `Desk.move`, it neither runs jobs nor answers a question about
 * charges, so each test decides when the rules see the new room.
 */
const intoRoom = (customerTabletId: number) => (guestId: number) =>
  post('/guest/updateGuestDetails', { datatype: 1, guestId, customerTabletId });

/** Books the time after the stay, in the same room or another, and merges both stays. */
const mergeBooking = (another?: number) => async (masterGuestId: number, roomId: number, other: Desk) => {
  // The second stay belongs to the same contact and begins on the day on which the first one ends,
  // so the two follow each other without a gap.
  await other.book('byHand', {
    customerTabletid: another ?? roomId,
    guestMasterId: stays(store).get(masterGuestId)!.contactId,
    SessionStartDate: '2031-06-30',
    SessionEndDate: '2031-08-31',
  });
  // Only the rules run here. The second booking can get its schedules before the merge, but
  // nothing is charged for it yet.
  await jobs.run('automation rules');
  await post('/management/mergeGuestRecords/', { masterGuestId, guestList: [other.stayId] });
};

// Each case names what happens to the tenant, all prices charged to both stays, and a part of the
// open entry, if one is expected.
test.each<[string, (guest: number, roomId: number, other: Desk) => Promise<unknown>, number[], string?]>([
  [
    'moves into the next room, back, and there again',
    async (guest, roomId) => {
      // The same room is used for both visits. Its fee of 600 is due because it isn't the one that
      // counts as paid, but it must be charged once and not twice.
      const next = newRoom('Next', [600, ofFee, asFee]);
      for (const room of [next, roomId, next]) {
        await intoRoom(room)(guest);
        await jobs.run('automation rules');
      }
    },
    [600],
  ],
  [
    'moves into the same room, which an import has added again in its building',
    (guest, roomId) => {
      // The number differs from that of the old room only in its capitals, so both still count as
      // the same room and the fee isn't due again.
      const inCapitals = rooms(store).get(roomId)!.LocationNumber.toUpperCase();
      return intoRoom(newRoom(inCapitals, [500, ofFee, asFee]))(guest);
    },
    [],
  ],
  [
    'was in a wrong room for a moment',
    async (guest, roomId) => {
      // The fee of this room uses the monthly schedule instead of the one at arrival, so that the
      // next run charges the 40 before the guest goes back.
      await intoRoom(newRoom('Wrong', [40, ofFee, { ...asFee, invoiceItemScheduleId: eachMonth }]))(guest);
      await runJobs();
      await intoRoom(roomId)(guest);
    },
    [40],
    'was charged for another room, which this guest had today',
  ],
  [
    'comes back into the room after repairs',
    async (guest, roomId) => {
      await intoRoom(newRoom('During repairs'))(guest);
      await runJobs();
      // Ten days after the import, so the way back isn't a correction made on the same day.
      itIs('2031-02-26');
      await intoRoom(roomId)(guest);
    },
    [],
  ],
  [
    'shares the room with a guest who was booked alone',
    async (guest, customerTabletid, other) => {
      await other.book('byHand', { customerTabletid, SessionStartDate: '2031-02-25' });
      await jobs.run('automation rules');
      // Both guests were booked separately and are linked only now, after the rules have already
      // dealt with the second one.
      await post('/guest/setMasterGuest', { masterGuestInstanceId: guest, customerGuestInstanceIds: [other.stayId] });
    },
    [],
  ],
  [
    'leaves before the partner',
    async (customerGuestInstanceId, customerTabletid, other) => {
      await other.book('byHand', { customerTabletid, masterguestinstanceId: [customerGuestInstanceId] });
      itIs('2031-02-17');
      // The jobs have to see both guests in the room before the first one leaves.
      await runJobs();
      // This user may not see charges, so the journey would name a fee that has not been charged.
      await as('new@demo.test').call('/guest/updateGuestStatusFlag', {
        customerGuestInstanceId,
        statusFlagId: StayStatus.checkedOut,
      });
    },
    [],
    'no e-mail address',
  ],
  ['stays on with a second booking', mergeBooking(), []],
  ['gives up a second booking for another room', mergeBooking(newRoom('Given up', [600, ofFee, asFee])), []],
])('a tenant whose fee counts as paid %s', async (what, act, sums, entry) => {
  const roomId = newRoom(what, [500, ofFee, asFee]);
  // The copied labels are removed from this room, while rooms made later by `newRoom` keep those
  // of the model. The two differ in this even when they have the same number.
  rooms(store).update(roomId, { labels: [] });
  const [guest, other] = [await importTenant('2031-02-16', what), new Desk()];
  await act(guest, roomId, other);
  await runJobs();
  // A month later the jobs run again, to catch a fee that would be charged only with a delay.
  itIs('2031-03-16');
  await runJobs();
  const items = [guest, other.stayId].flatMap((id) => itemsFor(store, id));
  expect(items.map(({ price }) => price)).toEqual(sums);
  // A merged stay can be gone from the store, and `other` has no stay at all if the case didn't
  // book one. `?? []` drops both.
  const present = [guest, other.stayId].flatMap((id) => stays(store).get(id) ?? []);
  expect(present.flatMap((stay) => typesWithoutSchedule(store, stay))).toEqual([]);
  const told = journeyOf(store, ['stay', guest]).flatMap(({ status, message }) => (status ? [] : message));
  expect(told).toEqual(entry ? [expect.stringContaining(entry)] : []);
});

test('a tenant who was imported before the arrival owes the fee, also after repairs and with a new price', async () => {
  // The price of the fee is split on January 15th. The tenant leaves the room under the first
  // price and returns under the second, and still owes 500 only once.
  const prices = [{ enddate: '2031-01-14' }, { startdate: '2031-01-15' }];
  const roomId = newRoom('Not paid', ...prices.map((days): Price => [500, ofFee, { ...asFee, ...days }]));
  const guest = await importTenant('2030-11-01', 'Not paid');
  itIs('2031-01-10');
  await intoRoom(newRoom('Meanwhile'))(guest);
  itIs('2031-01-20');
  await intoRoom(roomId)(guest);
  await runJobs();
  expect(itemsFor(store, guest).map(({ price }) => price)).toEqual([500]);
});

test('a tenant who moves out of a twin of the room on the day of the import pays the rent since the first of the month', async () => {
  const twin = newRoom('Since the first');
  rooms(store).update(twin, { labels: [] });
  // The import has to come before the second room with this number is created, because
  // `importTenant` looks the room up by its number.
  const guest = await importTenant('2031-02-16', 'Since the first');
  const invoiceItemScheduleId = schedules(store).by('invoiceitemschedulename', 'Monthly, by the calendar')[0]!.id;
  // The new room has the rent that the old one lacked. As the move happens on the day of the
  // import, the schedule by the calendar charges all of February and not just the days from the
  // 16th on.
  await intoRoom(newRoom('Since the first', [1500, ofStudio, { invoiceItemScheduleId }]))(guest);
  await runJobs();
  expect(itemsFor(store, guest).map(({ startdate, price }) => [startdate, price])).toEqual(february);
});

test('a tenant who was imported before the arrival owes the fee, also in a room that was imported again', async () => {
  rooms(store).update(newRoom('Twice'), { labels: [] });
  const guest = await importTenant('2030-11-01', 'Twice');
  // More than two months after the import, and there was no fee on the old room. It must still be
  // charged now, as the tenant was known before the arrival.
  itIs('2031-01-20');
  await intoRoom(newRoom('Twice', [500, ofFee, asFee]))(guest);
  await runJobs();
  expect(itemsFor(store, guest).map(({ price }) => price)).toEqual([500]);
});

test('before it is due, no fee counts as paid: staff read that its price begins too late', async () => {
  itIs('2031-01-02');
  const guest = new Desk();
  await guest.book('byHand', { SessionStartDate: '2031-02-10', SessionEndDate: '2031-06-30' });
  itIs('2031-01-03');
  // The price begins on March 1st, but the fee is due at the arrival on February 10th. Without a
  // price for that day nothing can be charged, so an open entry has to say so.
  await intoRoom(newRoom('From March', [500, ofFee, { ...asFee, startdate: '2031-03-01' }]))(guest.stayId);
  await runJobs();
  const told = journeyOf(store, ['stay', guest.stayId]).flatMap(({ status, message }) => (status ? [] : message));
  expect(told).toEqual([expect.stringContaining('This record has no Fee rate for 02/10/2031')]);
});

test('a guest who was booked in time pays from the arrival on, even if the room is chosen later', async () => {
  itIs('2030-12-01');
  const guest = new Desk();
  // An explicit null replaces the new room, so the guest is booked without one.
  await guest.book('studio', { customerTabletid: null });
  await guest.setStatus('checkedIn');
  itIs('2031-02-16');
  const invoiceItemScheduleId = schedules(store).insert({
    ...schedules(store).get(eachMonth)!,
    id: undefined,
    createinpast: true,
  }).id;
  // `moveTo` is declared further down. That works because the tests run only after the whole
  // module has been evaluated.
  await moveTo(guest, newRoom('Late', [1500, ofStudio, { invoiceItemScheduleId }]));
  // The booking was made on the day of the arrival, so this is no late entry. All months since
  // then are charged, although the room came in February.
  expect(itemsFor(store, guest.stayId).map(({ startdate }) => startdate)).toEqual([
    '2030-12-01',
    '2031-01-01',
    '2031-02-01',
  ]);
});

test('a price that is corrected after a late entry counts from the running month on', async () => {
  itIs('2031-01-12');
  const roomId = newRoom('Typo', [1500, ofStudio, { startdate: '2031-02-01' }]);
  const guest = new Desk();
  await guest.book('studio', { SessionStartDate: '2031-01-03', customerTabletid: roomId });
  await guest.setStatus('checkedIn');
  await runJobs();
  expect(itemsFor(store, guest.stayId)).toEqual([]);
  const [rate] = rates(store).by('roomId', roomId);
  // The first run found no price for January and charged nothing. With the corrected start the
  // next run charges from the arrival on January 3rd, which lies in the running month.
  rates(store).update(rate!.id, { startdate: '2031-01-01' });
  itIs('2031-01-13');
  await runJobs();
  expect(itemsFor(store, guest.stayId).map(({ startdate }) => startdate)).toEqual(['2031-01-03']);
});

test('the rule for the house bills a shared room only once, also if the main guest leaves first', async () => {
  itIs('2031-02-10');
  const roomId = newRooms.studio();
  const main = newStay('2031-02-08', '2031-06-30', { roomId });
  const wife = newStay('2031-02-08', '2031-06-30', { roomId, masterId: main });
  await billHouse();
  // On the 11th the rule gives the schedule to the main guest, on the 12th that guest checks out
  // after the jobs, and the run on the 13th could bill the room a second time. The wife must not
  // get a schedule then.
  for (const day of ['2031-02-11', '2031-02-12', '2031-02-13']) {
    itIs(day);
    await runJobs();
    const leaves = { customerGuestInstanceId: main, statusFlagId: StayStatus.checkedOut };
    if (day === '2031-02-12') await post('/guest/updateGuestStatusFlag', leaves);
  }
  expect([main, wife].map(templatesOf)).toEqual([[ofStudio], []]);
});

test('the hint at a rate names the rule for new bookings, and not the one for the house', async () => {
  const [rule] = workflowRules(store)
    .by('customerId', 1)
    .filter(({ transactionworkflowname }) => transactionworkflowname === 'Status or Room changed');
  await billHouse();
  workflowRules(store).update(rule!.id, { active: 0 });
  // Registered before the assertion, so the rule is switched on again even if the test fails.
  onTestFinished(() => void workflowRules(store).update(rule!.id, { active: 1 }));
  expect(roomRuleInWords(store, 1)).toContain('the rule "Status or Room changed" is off');
});

test('after a merge, only the schedules of the remaining stay continue', async () => {
  const [kept, merged] = [new Desk(), new Desk()];
  await kept.book('flat');
  await merged.book('withGarage');
  await runJobs();
  const fixed = {
    ...itemTemplates(store).get(ofStudio)!,
    id: undefined,
    priceFrom: 'fixed',
    pricetypeId: monthly,
  } as const;
  // Both are copies of the Studio template and differ only in their price. The kept stay has a
  // rent already, so the 1400 is dropped as a second rent, while the 50 and the parking are taken
  // over.
  const [newRent, furniture] = [1400, 50].map((price) => itemTemplates(store).insert({ ...fixed, price }).id);
  for (const invoiceitemtemplateId of [newRent, furniture])
    await post('/invoices/linkTemplateSchedule', {
      customerguestinstanceId: merged.stayId,
      invoiceitemtemplateId,
      invoiceitemscheduleId: eachMonth,
    });
  await post('/management/mergeGuestRecords/', { masterGuestId: kept.stayId, guestList: [merged.stayId] });
  expect(templatesOf(kept.stayId)).toEqual([ofFlat, ofCar, furniture]);
});

type Group = Record<string, Desk>;
/**
 * Entries about mail that was not sent are left out, since they have nothing to do with billing.
 * The name in front shows which guest an entry belongs to.
 */
const openEntries = (group: Group) =>
  Object.entries(group).flatMap(([name, { stayId }]) =>
    journeyOf(store, ['stay', stayId]).flatMap(({ status, message }) =>
      status === 0 && !message!.includes('was not sent') ? `${name}: ${message}` : [],
    ),
  );
const scheduled = (group: Group) => Object.keys(group).filter((name) => group[name]!.schedules().length);

/** Books guests of one group, each into the room with this letter. The first is the main stay, "-" means no room. */
async function bookGroup(places: Record<string, string>): Promise<{ group: Group; roomIds: Record<string, number> }> {
  const roomIds: Record<string, number> = {};
  const group: Group = {};
  for (const [name, place] of Object.entries(places)) {
    // Taken before the new guest is added, so it is undefined for the first one, who thereby
    // becomes the main stay.
    const [main] = Object.values(group);
    // One room per letter: the first guest with "A" creates it, the next ones share it. The count
    // of stays in the number tells the rooms of different groups apart.
    if (place !== '-') roomIds[place] ??= newRoom(`${place} ${stays(store).size}`, [1500, ofStudio]);
    group[name] = new Desk();
    await group[name].book('studio', {
      customerTabletid: roomIds[place] ?? null,
      ...(main && { masterguestinstanceId: [main.stayId] }),
    });
    // Run after each booking, so the rules know who is already billed for a room when the next
    // guest arrives in it.
    await runJobs();
  }
  return { group, roomIds };
}

/**
 * Takes the id of an existing room, whereas `Desk.move` creates one. Groups need this to bring
 * guests together in the same room.
 */
const moveTo = async ({ stayId }: Desk, customerTabletId: number) => {
  await post('/guest/updateGuestDetails', { datatype: 1, guestId: stayId, customerTabletId });
  await runJobs();
};
/**
 * With null as the master, the chosen guests are taken out of their group.
 */
const link = (master: Desk | null, ...chosen: Desk[]) =>
  post('/guest/setMasterGuest', {
    masterGuestInstanceId: master?.stayId ?? null,
    customerGuestInstanceIds: chosen.map(({ stayId }) => stayId),
  });

test.each<[string, Record<string, string>, string[]]>([
  ['a family in one room', { main: 'A', child: 'A' }, ['main']],
  [
    'a wedding party in rooms of its own',
    { main: 'A', aunt: 'B', uncle: 'B', friend: 'C' },
    ['main', 'aunt', 'friend'],
  ],
  ['a group whose main stay has no room', { main: '-', one: 'A', other: 'A', third: 'B' }, ['one', 'third']],
])('each room is billed once for %s', async (_what, places, billed) => {
  itIs('2030-12-05');
  const { group } = await bookGroup(places);
  expect(scheduled(group)).toEqual(billed);
  // Looks at the charges as well as at the schedules, because a schedule that was removed later
  // could have charged the room before.
  expect(Object.keys(group).filter((name) => itemsFor(store, group[name]!.stayId).length)).toEqual(billed);
});

test.each<[string, (group: Group, roomIds: Record<string, number>) => Promise<unknown>, string[]]>([
  ['moves to the main stay', ({ aunt }, { A }) => moveTo(aunt!, A!), ['main']],
  ['gets the main stay into the room', ({ main }, { B }) => moveTo(main!, B!), ['main']],
])('a sub tenant who %s loses the schedule, and staff are told of its charges', async (_what, join, billed) => {
  itIs('2030-12-05');
  const { group, roomIds } = await bookGroup({ main: 'A', aunt: 'B' });
  await join(group, roomIds);
  expect(scheduled(group)).toEqual(billed);
  expect(openEntries(group)).toEqual([expect.stringMatching('aunt: This guest now shares a room')]);
});

test('a sub tenant who stays on in the room of the main stay has an open entry, even with charges for the days before', async () => {
  itIs('2030-12-05');
  const { group, roomIds } = await bookGroup({ main: 'A', aunt: 'B' });
  await moveTo(group['aunt']!, roomIds['A']!);
  // The aunt lost her schedule when she joined the main stay, so nobody pays for room A once the
  // main stay has left. Her charges for room B must not hide that.
  await group['main']!.setStatus('checkedOut');
  expect(openEntries(group)).toContainEqual(expect.stringMatching('aunt: Nobody is billed for room'));
});

test.each<[string, string, string, boolean]>([
  ['names no price if the main guest is billed for all nights', 'A', '2031-03-31', false],
  ['names none if the guest had a room of her own before', 'B', '2031-03-31', false],
  ['names the rent if the main guest is billed for fewer nights', 'A', '2030-12-20', true],
])(
  'after the main guest has checked out, "Payments" of who shares the room %s',
  async (_what, place, departureDate, isNamed) => {
    itIs('2030-12-05');
    const { group, roomIds } = await bookGroup({ main: 'A', wife: place });
    const [main, wife] = [group['main']!, group['wife']!];
    for (const each of [main, wife]) await each.setStatus('checkedIn');
    itIs('2030-12-10');
    await moveTo(wife, roomIds['A']!);
    // Her stay lasts until 2031-03-31. If the main guest is billed up to that day, nothing is left
    // to charge after the check-out. If his nights end on December 20th, those after it have no
    // payer.
    await post('/guest/updateGuestDetails', { datatype: 1, guestId: main.stayId, departureDate });
    const hints = () => post<string[]>('/invoices/getBillingHints', { customerguestinstanceId: wife.stayId });
    expect(await hints()).toEqual([]);
    await main.setStatus('checkedOut');
    expect(await hints()).toEqual(isNamed ? [expect.stringContaining('There is a price for Rent')] : []);
  },
);

test('a small charge for one guest does not hide the missing rent of the room that another one owes', async () => {
  itIs('2030-12-05');
  const { group } = await bookGroup({ main: 'A', aunt: 'B', uncle: 'B' });
  const [aunt, uncle] = [group['aunt']!, group['uncle']!];
  // After this the aunt has neither a schedule nor charges. The uncle's 50 is far below the rent
  // of 1500, so the hint about the rent must still appear.
  await aunt.removeSchedules();
  for (const { id } of itemsFor(store, aunt.stayId)) await post('/invoices/deleteInvoiceItem', { invoiceitemId: id });
  await uncle.charge('2030-12', 50);
  const hints = await post<string[]>('/invoices/getBillingHints', { customerguestinstanceId: aunt.stayId });
  expect(hints).toContainEqual(expect.stringContaining('There is a price for Rent'));
});

test('a sub tenant who leaves the main stay for the former room is billed there again', async () => {
  // Before the arrival on December 1st, so no night has been charged in either room and no entry
  // has to remain after moving there and back.
  itIs('2030-11-05');
  const { group, roomIds } = await bookGroup({ main: 'A', aunt: 'B' });
  await moveTo(group['aunt']!, roomIds['A']!);
  await moveTo(group['aunt']!, roomIds['B']!);
  expect([scheduled(group), openEntries(group)]).toEqual([['main', 'aunt'], []]);
});

test('who is linked to the main stay in the same room loses the schedule, and is not billed after leaving the group', async () => {
  itIs('2030-11-05');
  const { group, roomIds } = await bookGroup({ main: 'A' });
  const friend = new Desk();
  // Booked on its own and not as part of the group, so the friend first gets a schedule although
  // the room is already billed to the main guest.
  await friend.book('studio', { customerTabletid: roomIds['A'] });
  await runJobs();
  const all = { ...group, friend };
  expect(scheduled(all)).toEqual(['main', 'friend']);
  await link(group['main']!, friend);
  expect([scheduled(all), openEntries(all)]).toEqual([['main'], []]);
  // Leaving the group doesn't bring the schedule back. Staff get an open entry instead and decide
  // who pays.
  await link(null, friend);
  expect(openEntries(all)).toEqual([expect.stringMatching('friend: Nobody is billed for room')]);
});

/**
 * The cast only satisfies the type of the table. At run time this is a matcher that `toEqual`
 * applies to the entry.
 */
const nobody = (name: string) => expect.stringMatching(`${name}: Nobody is billed for room`) as string;
test.each<[string, (group: Group, roomIds: Record<string, number>) => Promise<unknown>, string[]]>([
  ['checks out', ({ main }) => main!.setStatus('checkedOut'), [nobody('wife')]],
  ['is cancelled', ({ main }) => main!.setStatus('cancelled'), [nobody('wife')]],
  ['gets another room', ({ main }) => moveTo(main!, newRooms.nextStudio()), [nobody('wife')]],
  [
    'is checked out by mistake',
    async ({ main }) => {
      await main!.setStatus('checkedOut');
      await main!.setStatus('checkedIn');
    },
    [],
  ],
  [
    'checks out, and the next one after it',
    async ({ main, wife }) => {
      // The entry goes on to whoever remains: first the wife would have it, and after her
      // check-out only the son.
      await main!.setStatus('checkedOut');
      await wife!.setStatus('checkedOut');
    },
    [nobody('son')],
  ],
  [
    'checks out with all',
    async ({ main, wife, son }) => {
      for (const each of [main, wife, son]) await each!.setStatus('checkedOut');
    },
    [],
  ],
  [
    'checks out, and somebody in the room gets a schedule',
    async ({ main, son }) => {
      await main!.setStatus('checkedOut');
      await son!.addSchedule(ofStudio);
    },
    [],
  ],
])('if the main stay %s, one of those who stay on has an open entry', async (_what, leave, told) => {
  itIs('2030-12-05');
  // The aunt has room B to herself, with a schedule of her own. She must never get an entry,
  // whatever the main stay does.
  const { group, roomIds } = await bookGroup({ main: 'A', wife: 'A', son: 'A', aunt: 'B' });
  for (const each of Object.values(group)) await each.setStatus('checkedIn');
  await leave(group, roomIds);
  expect(openEntries(group)).toEqual(told);
});

test('no schedule is added to an old stay at check-in, to a sub tenant in the same room, or while the rule is switched off', async () => {
  const roomId = newRooms.studio();
  const master = oldStay({ roomId });
  await post('/guest/updateGuestStatusFlag', {
    customerGuestInstanceId: master,
    statusFlagId: StayStatus.checkedIn,
  });
  const [child, unseen] = [new Desk(), new Desk()];
  await child.book('studio', { customerTabletid: roomId, masterguestinstanceId: [master] });
  await runJobs();
  const rule = workflowRules(store)
    .by('customerId', 1)
    .find((rule) => rule.transactionworkflowname.startsWith('Status or'))!;
  const toggle = (active: boolean) =>
    post('/workflowengine/toggleWorkflowRuleActive', { transactionworkflowId: rule.id, active });
  // The booking is made while the rule is off. Switching it on again and checking the guest in
  // must not add the schedule afterwards.
  await toggle(false);
  await unseen.book('studio');
  await runJobs();
  await toggle(true);
  await unseen.setStatus('checkedIn');
  await runJobs();
  expect([master, child.stayId, unseen.stayId].map(templatesOf)).toEqual([[], [], []]);
});

test.each<[string, (desk: Desk) => unknown, named: boolean]>([
  ['no schedule', () => undefined, true],
  ['a schedule for furniture', (desk) => desk.addSchedule(fixed(100)), true],
  ['an agreed rent', (desk) => desk.addSchedule(fixed(1100)), false],
  ['a rent that is charged by hand', (desk) => desk.charge('2030-12'), false],
])("users who add a schedule to a rate read which guests it doesn't bill: one with %s", async (_what, add, isNamed) => {
  const desk = new Desk();
  await desk.book('byHand');
  await add(desk);
  await runJobs();
  const { roomId } = stays(store).get(desk.stayId)!;
  const context = { customertabletId: roomId };
  const [rate] = await post<object[]>('/invoices/getRates', context);
  const save = (more: object) =>
    as('manager@demo.test').call('/invoices/saveRates', { ...context, rates: [{ ...rate, ...more }] });
  // The rate is one for rent, but the Car template takes its price from parking. The schedule
  // would therefore bill something else, and saving is refused.
  expect(await save({ invoiceItemTemplateId: ofCar, invoiceItemScheduleId: eachMonth })).toMatchObject({
    error: expect.stringContaining('"Car" doesn\'t take its price from the Rent rate'),
  });
  const named = { invoiceItemTemplateId: ofStudio, invoiceItemScheduleId: eachMonth };
  const remarks = isNamed ? [expect.stringContaining('Ann Bell. If they owe it, ')] : [];
  // The reply has no `remarks` if there is nothing to say, so the empty list stands in for it. An
  // amount of 100 beside a rent of 1200 doesn't count as rent, 1100 does.
  expect({ remarks: [], ...(await save(named)) }).toMatchObject({ remarks });
  // Saving the same rate again changes nothing, so the guests aren't listed a second time.
  expect(await save(named)).not.toHaveProperty('remarks');
});

/**
 * A rent template whose price is set by itself: `priceratetypeId: null` cuts its link to the rate,
 * so a move doesn't change what it bills.
 */
const fixed = (price: number) =>
  itemTemplates(store).update(template(`Lease at ${price}`, rent), {
    priceFrom: 'fixed',
    price,
    pricetypeId: monthly,
    priceratetypeId: null,
  }).id;
/**
 * Copies the rent of a new flat, 1638, but ties it to the stay instead of a room, which makes it a
 * price agreed with this guest.
 */
const agreedRent = ({ stayId }: Desk) =>
  rates(store).insert({ ...rates(store).by('roomId', newRooms.flat())[0]!, id: undefined, roomId: null, stayId });

test.each<[string, Room, (desk: Desk) => unknown, boolean]>([
  ['that has another price', 'flat', () => undefined, true],
  ['at this price', 'studio', () => undefined, false],
  ['at the price of the former one', 'byHand', () => undefined, false],
  ['at the price of another schedule', 'byHand', (desk) => desk.addSchedule(fixed(1200)), false],
  ['whose price another schedule takes', 'flat', (desk) => desk.addSchedule(ofFlat), false],
  ['whose price does not matter, because another one was agreed', 'flat', agreedRent, false],
])(
  'after a move to a room %s, staff read of the fixed price only if it is a different one',
  async (_what, room, prepare, isTold) => {
    itIs('2030-12-05');
    const desk = new Desk();
    await desk.book('byHand');
    // The guest leaves a room at 1200 with a fixed rent of 1500. The flat at 1638 matches neither,
    // so staff are told. The studio costs the same 1500, and another room at 1200 costs what the
    // former one did.
    await desk.addSchedule(fixed(1500));
    await prepare(desk);
    await desk.move(room);
    const entries = () => openEntries({ desk }).filter((entry) => entry.includes('the new room has another price'));
    const text = /^desk: Rent goes on at the price of .*Lease at 1500.* has to replace the schedule under/;
    expect(entries()).toEqual(isTold ? [expect.stringMatching(text)] : []);
    // A schedule that takes its price from the rate of the new room answers the question, so the
    // entry must be settled at once, without a run of the jobs.
    await desk.addSchedule(ofStudio);
    expect(entries()).toEqual([]);
  },
);

test('a new room brings its schedule for the rent, although staff have added one for furniture right after the move', async () => {
  itIs('2030-12-05');
  const desk = new Desk();
  await desk.book('studio');
  await runJobs();
  const furniture = fixed(100);
  // Staff add the furniture between the request and the jobs. It must not be mistaken for a rent
  // that they have chosen in place of the room's own, so the Studio schedule still gives way to
  // that of the flat.
  await desk.move('flat', 'No', () => desk.addSchedule(furniture));
  expect(templatesOf(desk.stayId)).toEqual([furniture, ofFlat]);
});

test.each([
  ['adds its schedule to that for a desk that staff added before', 100, true],
  ['leaves the rent to staff who have agreed on another one', 1200, false],
])('the first room %s', async (_what, price, isAdded) => {
  const desk = new Desk();
  await desk.book('byHand');
  const byStaff = fixed(price);
  await desk.addSchedule(byStaff);
  await desk.move('flat');
  // 100 beside a rent of 1200 is an extra, so the flat adds its schedule. 1200 is a rent that
  // staff have agreed on, so the flat adds none.
  expect(templatesOf(desk.stayId)).toEqual(isAdded ? [byStaff, ofFlat] : [byStaff]);
});

const [caretaker, furniture] = [300, 100];
const add = (price: number) => (desk: Desk) => desk.addSchedule(fixed(price));
/** Removes the oldest schedule. */
const endRent = (desk: Desk) => desk.removeSchedules(desk.schedules().slice(0, 1));
const moveBefore = (desk: Desk) => desk.move('nextStudio');
const mergeDuplicate = async (desk: Desk) => {
  // The duplicate has a Studio schedule of its own. Merging it must not make the rules forget that
  // staff replaced the rent of the kept stay.
  const duplicate = new Desk();
  await duplicate.book('studio');
  await runJobs();
  await post('/management/mergeGuestRecords/', { masterGuestId: desk.stayId, guestList: [duplicate.stayId] });
};

// What staff do by day, and the monthly prices after the move to a flat on December 20th.
test.each<[string, Record<string, ((desk: Desk) => Promise<unknown>)[]>, (number | 'flat')[]]>([
  [
    'the agreed rent, added on the day on which the former one ended',
    { '12-10': [endRent, add(caretaker)] },
    [caretaker],
  ],
  ['the agreed rent, added before the former one ended that day', { '12-10': [add(caretaker), endRent] }, [caretaker]],
  ['the agreed rent, added a day later', { '12-10': [endRent], '12-11': [add(caretaker)] }, [caretaker]],
  [
    'the agreed rent and furniture',
    { '12-06': [add(furniture)], '12-10': [endRent, add(caretaker)] },
    [furniture, caretaker],
  ],
  ['the agreed rent, after another move', { '12-10': [endRent, add(caretaker)], '12-15': [moveBefore] }, [caretaker]],
  [
    'the agreed rent, after a merge with a duplicate',
    { '12-10': [endRent, add(caretaker)], '12-15': [mergeDuplicate] },
    [caretaker],
  ],
  ['a similar rent, added a day before the former one ended', { '12-10': [add(1200)], '12-11': [endRent] }, [1200]],
  ['the flat, and furniture beside the rent', { '12-10': [add(furniture)] }, [furniture, 'flat']],
  [
    'the flat, and furniture from the days before the rent ended',
    { '12-10': [add(furniture)], '12-11': [endRent] },
    [furniture, 'flat'],
  ],
  [
    'the flat, and furniture from the days before an agreed rent ended',
    { '12-06': [endRent, add(1200)], '12-10': [add(furniture)], '12-11': [endRent] },
    [furniture, 'flat'],
  ],
])('after a move, a guest pays for %s', async (_what, days, expected) => {
  const desk = new Desk();
  itIs('2030-12-05');
  await desk.book('studio');
  await runJobs();
  // The days are handled in the order in which they are written, so each case has to list them
  // from early to late.
  for (const [day, acts] of Object.entries(days)) {
    itIs(`2030-${day}`);
    for (const act of acts) await act(desk);
  }
  itIs('2030-12-20');
  await desk.move('flat');
  // The Flat template takes its price from the rate and so has none to show here. The others have
  // a fixed price that identifies them.
  const paid = templatesOf(desk.stayId).map((id) => (id === ofFlat ? 'flat' : itemTemplates(store).get(id)!.price));
  expect(paid).toEqual(expected);
  // If the room has added its schedule, staff needn't replace any.
  const told = openEntries({ desk }).filter((entry) => entry.includes('the new room has another price'));
  // Either the flat bills its own rent, or an agreed rent goes on and one entry tells staff that
  // the new room costs something else.
  expect(told).toHaveLength(expected.includes('flat') ? 0 : 1);
});

test('a new room charges no months for which a guest has paid an agreed rent that has ended since', async () => {
  // `eachMonth` is shared by all tests, so its former values are kept and restored when the test
  // has finished, whether it passes or not.
  const before = schedules(store).get(eachMonth)!;
  onTestFinished(() => void schedules(store).update(eachMonth, before));
  schedules(store).update(eachMonth, { createinpast: true });
  itIs('2030-12-05');
  const desk = new Desk();
  await desk.book('studio');
  await runJobs();
  await endRent(desk);
  // December was already charged at 1500. Without deleting that, the sum for December would be
  // 1800 and not the agreed 300.
  await desk.deleteCharge('2030-12');
  await add(caretaker)(desk);
  for (const day of ['2030-12-05', '2031-01-01', '2031-02-01']) {
    itIs(day);
    await runJobs();
  }
  // The agreed rent ends after it has charged February. The new schedule may reach into the past,
  // but finds three months that are paid, so its first charge is 1550 for March.
  await endRent(desk);
  itIs('2031-02-10');
  await desk.move('nextStudio');
  itIs('2031-03-01');
  await runJobs();
  expect(desk.sums()).toEqual([caretaker, caretaker, caretaker, 1550]);
});

test('a sub tenant who got furniture in the room of the main stay pays for a room of her own', async () => {
  itIs('2030-12-05');
  const { group, roomIds } = await bookGroup({ main: 'A', aunt: 'B' });
  await moveTo(group['aunt']!, roomIds['A']!);
  // The aunt lost her rent when she moved in with the main stay. The furniture is her only
  // schedule then and must not pass for an agreed rent.
  await add(furniture)(group['aunt']!);
  await group['aunt']!.move('flat');
  expect(templatesOf(group['aunt']!.stayId)).toContain(ofFlat);
});

test('a room charges no nights in the former room, also if the arrival moves to a later day and back', async () => {
  vi.setSystemTime(new Date('2030-11-20T16:00:00Z'));
  const desk = new Desk();
  await desk.book('byHand');
  await desk.setStatus('checkedIn');
  vi.setSystemTime(new Date('2030-12-20T16:00:00Z'));
  // Lets the schedule charge days that have gone by. Only then could nights before the move on
  // December 20th be charged by mistake.
  schedules(store).update(eachMonth, { createinpast: true });
  await desk.move('studio');
  // Changing the arrival makes the server look at the dates of the stay again. Going to December
  // 10th and back to the 1st must not open the nights in the former room to the new schedule.
  for (const arrivalDate of ['2030-12-10', '2030-12-01'])
    await post('/guest/updateGuestDetails', { datatype: 1, guestId: desk.stayId, arrivalDate });
  await runJobs();
  schedules(store).update(eachMonth, { createinpast: false });
  expect(itemsFor(store, desk.stayId).map(({ startdate }) => startdate)).toEqual(['2030-12-20']);
});

test('staff are informed if the price of a template has changed since', async () => {
  const desk = new Desk();
  await desk.book('flat');
  // Changed between the booking and the jobs, so the rule finds a template that no longer follows
  // the rate of the room. It then adds no schedule and leaves an open entry.
  itemTemplates(store).update(ofFlat, { priceFrom: 'fixed', price: 2850, priceratetypeId: null });
  await runJobs();
  // Put back before the assertions, so a failure here doesn't leave the shared Flat template with
  // a fixed price.
  itemTemplates(store).update(ofFlat, { priceFrom: 'rate', price: null, priceratetypeId: rent });
  expect(templatesOf(desk.stayId)).toEqual([]);
  expect(journeyOf(store, ['stay', desk.stayId])).toContainEqual(
    expect.objectContaining({ status: 0, message: expect.stringContaining('no longer takes its price from the rate') }),
  );
});
