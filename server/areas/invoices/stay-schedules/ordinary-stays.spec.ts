/*
 * Moves a test server through 360 simulated days while a crowd of guests act on it, then compares
 * the charged nights with those of each stay. A guest is an async generator: the loop in the test
 * resumes it once a day, and it runs until its next `yield`. Between two resumptions the jobs run
 * twice, before and after the date changes. Warnings that the server would push to the browser are
 * collected per guest in `told`, and `faults` searches them for dates. All guests share the
 * variable `today` and the faked clock, which must move together.
 */
import { afterAll, expect, test, vi } from 'vitest';

import type { InvoiceItem } from '../../../../src/app/invoices/invoice-item.model.ts';
import { ScheduleDate, type ScheduledTemplate } from '../../../../src/app/invoices/schedule.model.ts';
import type {
  NewRecordReply,
  RecordDetails,
  RecordUpdateReply,
} from '../../../../src/app/records/open-record.model.ts';
import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { dayPlus, daysBetween } from '../../../platform/days.ts';
import { startTestServer } from '../../../test-client.ts';
import { fixtures, itIs } from '../../../test-fixtures.ts';
import { randomNumbers } from '../../core/sample/sample-values.service.ts';
import { journeyOf } from '../../journey/journey.service.ts';
import { rates } from '../../rates/rates.service.ts';
import { stays } from '../../records/records.service.ts';
import { rooms } from '../../rooms/rooms.service.ts';
import { invoices } from '../invoices.service.ts';
import { schedules } from '../schedules/schedules.service.ts';
import { itemTemplates } from '../setup/setup.service.ts';

// A randomised test: guests stay at 100 a night in rooms that bring their schedules, and for each guest the desk does up to three
// ordinary things. At the end, each night must be charged once, or the desk must have read its date. To repeat a failed run or
// to try others, set the environment variables `SEED` and `STAYS` (the number of stays).
const seed = Number(process.env['SEED'] ?? 118);
const stayCount = Number(process.env['STAYS'] ?? 200);

/**
 * ISO text, so that `<` and `>=` put days in calendar order. Whoever changes it must call `itIs`
 * as well, or the test and the server disagree about the day.
 */
let today = '2031-01-05';
// Only `Date` is faked. Real timers go on running, so asynchronous work that waits for one still
// finishes.
vi.useFakeTimers({ toFake: ['Date'] });
itIs(today);
const { server, as, close } = await startTestServer();
afterAll(close);
// Hides expected warnings: the rates of some sample stays end.
vi.spyOn(console, 'warn').mockImplementation(() => undefined);
const { store, jobs } = server;
const { newRateTemplate, post: send } = fixtures({ server, as });

/** These rules also run shortly after each change. */
async function post<T = object>(path: string, body: object): Promise<T> {
  // This is the answer from before the rules ran. A caller that needs their effect has to ask
  // again, as `#items` does.
  const data = await send<T>(path, body);
  await jobs.run('automation rules');
  return data;
}

/** The warnings that the desk has read about each stay. */
const told = new Map<unknown, string[]>();
// Replaces the sending, so nothing goes out to a browser. It must be in place before the first
// guest acts, or early warnings would be missing from `told`.
vi.spyOn(server.events, 'toBrowser').mockImplementation((_caller, _access, _event, payload) => {
  const { guestId, notifications = [] } = payload as RecordDetails;
  // Notifications of other types don't count as read warnings, so a date in one of them excuses no
  // night by this way.
  const warnings = notifications.filter(({ notificationtypeId }) => notificationtypeId === 2);
  told.set(guestId, [...(told.get(guestId) ?? []), ...warnings.map(({ text }) => text)]);
});

/**
 * The first two are price types and the third is a rate type, so the two equal numbers aren't
 * interchangeable.
 */
const [nightly, full, rent] = [1, 4, 1];
const price = 100;
const templateIds = ['Room', 'Apartment'].map((name) => newRateTemplate(name, rent));
/** The schedules that follow the stay: one of each kind, with and without "Start After Previous Invoice Item". */
const scheduleIds = schedules(store)
  .filter(({ startdateconfigId }) => startdateconfigId === ScheduleDate.ofStay)
  .flatMap((schedule) =>
    [false, true].map(
      (createfollowingii) => schedules(store).insert({ ...schedule, id: undefined, createfollowingii }).id,
    ),
  );

const roomModel = rooms(store).by('LocationNumber', 'L101')[0]!;

const plus = (day: string, days: number) => dayPlus(day, { days });
/**
 * `until` is exclusive, like a departure day: from 2031-01-05 until 2031-01-08 gives the nights of
 * the 5th, 6th and 7th. If `until` isn't after `first`, the list is empty.
 */
const nightsFrom = (first: string, until: string) =>
  Array.from({ length: Math.max(0, daysBetween(first, until)) }, (_, index) => plus(first, index));
/**
 * An item with one full price has the quantity 1 whatever its length, so its nights come from its
 * end date. For other items the quantity is the number of nights. Four nights from 2031-01-05 thus
 * give the 5th to the 8th either way: by the end date 2031-01-09, or by the quantity 4.
 */
const nightsOf = ({ startdate, enddate, quantity, pricetypeId }: InvoiceItem) => {
  const [first, last] = [startdate!.slice(0, 10), enddate!.slice(0, 10)];
  return nightsFrom(first, pricetypeId === full ? last : plus(first, quantity!));
};

/** The days that a text names: "01/05/2031", or "01/05/2031 to 01/09/2031". */
function daysIn(text: string): string[] {
  const day = String.raw`(\d\d)/(\d\d)/(\d{4})`;
  return [...text.matchAll(new RegExp(`${day}(?: to ${day})?`, 'g'))].flatMap(([, ...parts]) => {
    // A match has six groups. For a single date the last three are undefined, `flatMap` drops
    // them, and `last` falls back to `first`.
    const [first, last = first] = [parts.slice(0, 3), parts.slice(3)].flatMap(([month, date, year]) =>
      year ? `${year}-${month}-${date}` : [],
    );
    // The last day of a range is named and therefore counts, but `nightsFrom` excludes its end,
    // hence one day more. "01/05/2031 to 01/09/2031" gives five days.
    return nightsFrom(first!, plus(last!, 1));
  });
}

/**
 * One stay, with its own random numbers and two rooms. `stay` acts day by day and `faults` judges
 * at the end. The private dates and the room repeat what was last sent to the server, so every act
 * that changes them must go through `#change`.
 */
class Guest {
  readonly log: string[] = [];
  readonly #random;
  readonly #roomIds: number[];
  #id = 0;
  #room = 0;
  #arrival = '';
  #departure = '';
  /** The past nights that were left out when the stay was entered late. They must never be charged. */
  #leftOut: string[] = [];

  constructor(number: number) {
    // Must come first, because `#newRoom` draws from it through `#billing`. With the seed 118,
    // guest 7 starts from 1180007, whatever the number of stays. From 10,000 stays on, the numbers
    // would run into those of the next seed.
    this.#random = randomNumbers(seed * 10_000 + number);
    this.#roomIds = ['A', 'B'].map((letter) => this.#newRoom(`${letter}${number}`));
  }

  #newRoom(LocationNumber: string): number {
    const { id: roomId } = rooms(store).insert({ ...roomModel, id: undefined, LocationNumber });
    // The period covers the whole run, including the earliest late arrival, 60 days before the
    // first day. Nights therefore don't go uncharged for want of a rate.
    rates(store).insert({
      customerId: 1,
      roomId,
      stayId: null,
      companyId: null,
      ratetypeId: rent,
      pricetypeId: nightly,
      price,
      startdate: '2030-01-01',
      enddate: '2032-12-31',
      ...this.#billing(),
    });
    return roomId;
  }

  #billing = () => ({
    invoiceItemTemplateId: this.#random.pick(templateIds),
    invoiceItemScheduleId: this.#random.pick(scheduleIds),
  });

  /** What the desk does for this guest. At each `yield`, it waits for the next day. */
  async *stay(): AsyncGenerator<void> {
    const { between, chance, pick } = this.#random;
    yield* this.#wait(60);
    const isLate = chance(25);
    this.#arrival = plus(today, isLate ? -between(8, 60) : between(0, 30));
    // A late stay counts its length from today, so it still has at least 3 days to go. Entered on
    // 2031-02-01 with the draws 10 and 5, it runs from 2031-01-22 to 2031-02-06.
    this.#departure = plus(isLate ? today : this.#arrival, between(3, 75));
    await this.#book();
    yield;
    // The jobs have run since the booking, and `today` is one day further. For a stay entered on
    // the 10th this runs on the 11th, and the exclusive end is the 10th, so the last night looked
    // at is the 9th.
    if (isLate) this.#leftOut = await this.#uncharged(this.#arrival, plus(today, -1));
    this.#note(`late: ${isLate}, left out: ${this.#leftOut.length} nights`);
    for (let acts = between(0, 3); acts; acts--) {
      yield* this.#wait(20);
      // No act starts unless the departure is at least two days off. The wait in
      // `#cancelAndBookAgain` relies on this.
      if (plus(today, 1) >= this.#departure) return;
      // `yield*` runs the act to its end, with all the days that it waits, before the next one is
      // drawn. Two acts of one guest never overlap.
      yield* pick(this.#acts)();
    }
  }

  *#wait(most: number): Generator<void> {
    // The draw can be 0, so two acts may fall on the same day.
    for (let days = this.#random.between(0, most); days; days--) yield;
  }

  #note = (what: string) => this.log.push(`${today} ${what}`);

  async #book(): Promise<void> {
    this.#room = this.#roomIds[0]!;
    const sent = { firstName: 'Ann', lastName: 'Bell', statusflag: this.#status, customerTabletid: this.#room };
    const days = { SessionStartDate: this.#arrival, SessionEndDate: this.#departure };
    const { result } = await post<NewRecordReply>('/guest/addNewGuest', { ...sent, ...days });
    this.#id = result.customerGuestInstanceId!;
    this.#note(`book ${this.#arrival} to ${this.#departure}, ${this.#schedulesInWords()}`);
  }

  #schedulesInWords = () =>
    this.#roomIds
      .map((roomId) => {
        const { invoiceItemTemplateId, invoiceItemScheduleId } = rates(store).by('roomId', roomId)[0]!;
        return this.#billingInWords(invoiceItemTemplateId!, invoiceItemScheduleId!);
      })
      .join(', then ');

  #billingInWords(templateId: number, scheduleId: number): string {
    const { invoiceitemschedulename, createfollowingii } = schedules(store).get(scheduleId)!;
    const { invoiceitemname } = itemTemplates(store).get(templateId)!;
    return `"${invoiceitemname}" ${invoiceitemschedulename}${createfollowingii ? ', following' : ''}`;
  }

  /**
   * The day of arrival already counts as checked in. `#cancelAndBookAgain` reads this after its
   * wait, so a stay cancelled before its arrival can come back as checked in.
   */
  get #status(): number {
    return today < this.#arrival ? StayStatus.reserved : StayStatus.checkedIn;
  }

  #items = () => post<InvoiceItem[]>('/invoices/getGuestInvoiceItems', { customerguestinstanceId: this.#id });
  /**
   * One invoiced charge is enough to take an item off this list. An item without charges stays on
   * it.
   */
  #open = async () => (await this.#items()).filter(({ charges }) => !charges.some(({ invoiceId }) => invoiceId));

  /** How often each night is charged. An extra bed isn't the room. */
  async #charged(): Promise<Map<string, number>> {
    const items = (await this.#items()).filter(({ invoiceitemname }) => invoiceitemname !== 'Extra bed');
    // Each item adds one entry for every night it covers, so two overlapping items give a night
    // the count 2. An uncharged night is missing from the map rather than 0, which is why callers
    // use `has` or `?? 0`.
    const nights = Map.groupBy(items.flatMap(nightsOf), (night) => night);
    return new Map([...nights].map(([night, all]) => [night, all.length]));
  }

  async #uncharged(from: string, until: string): Promise<string[]> {
    const charged = await this.#charged();
    return nightsFrom(from, until).filter((night) => !charged.has(night));
  }

  async #charge(
    invoiceitemname: string,
    from: string,
    nights: number,
    pricePerNight: number,
    template?: number | null,
  ) {
    const pricetypeId = this.#random.chance(25) ? full : nightly;
    const isFull = pricetypeId === full;
    this.#note(
      `charge ${invoiceitemname} ${from}, ${nights} nights${isFull ? ' in one price' : ''}${template ? ' from a template' : ''}`,
    );
    const sum = nights * pricePerNight;
    // Four nights at 100 are sent as 1 × 400 or as 4 × 100, with the sum 400 in both cases.
    // `nightsOf` depends on this split to find the nights again.
    const [quantity, baseprice] = isFull ? [1, sum] : [nights, pricePerNight];
    await post('/invoices/addInvoiceItem', {
      customerguestinstanceId: this.#id,
      invoiceitemtemplateId: template,
      invoiceitemname,
      ratetypeId: rent,
      pricetypeId,
      baseprice,
      quantity,
      price: sum,
      startdate: from,
      enddate: plus(from, nights),
      charges: [{ chargename: invoiceitemname, price: sum, payeeId: stays(store).get(this.#id)!.contactId }],
    });
  }

  async #change({ departure = this.#departure, room = this.#room }): Promise<void> {
    this.#note(`change to ${departure}, room ${room === this.#roomIds[0] ? 'A' : 'B'}`);
    // Kept in step with the request, because later acts and `faults` go by these fields and not by
    // the server's record.
    [this.#departure, this.#room] = [departure, room];
    const details = { arrivalDate: this.#arrival, departureDate: departure, customerTabletId: room };
    const sent = { datatype: 1, guestId: this.#id, ...details };
    const { transactionId, chargeUpdates } = await post<RecordUpdateReply>('/guest/updateGuestDetails', sent);
    // The reply decides whether this second request is due, and `transactionId` ties it to the
    // change just made.
    if (chargeUpdates) await post('/invoices/checkForChargeUpdates/', { transactionId });
  }

  #setStatus = (statusFlagId: number) =>
    post('/guest/updateGuestStatusFlag', { customerGuestInstanceId: this.#id, statusFlagId });

  async *#cancelAndBookAgain() {
    this.#note('cancel');
    await this.#setStatus(StayStatus.cancelled);
    // In the other half of the cases the open items stay, and the stay is booked again with them
    // in place. Extra beds are deleted too.
    if (this.#random.chance(50)) for (const item of await this.#open()) await this.#delete(item);
    // Ends the wait at least one day before the departure, so there is still a night left to book
    // again.
    yield* this.#wait(Math.min(5, daysBetween(today, this.#departure) - 1));
    this.#note('book again');
    await this.#setStatus(this.#status);
  }

  async #delete(item: InvoiceItem): Promise<void> {
    this.#note(`delete ${nightsOf(item)[0]}, ${nightsOf(item).length} nights`);
    await post('/invoices/deleteInvoiceItem', item);
  }

  async *#payAhead() {
    const from = today < this.#arrival ? this.#arrival : today;
    const [first, ...others] = await this.#uncharged(from, this.#departure);
    if (!first) return;
    // Finds the first gap. If the 5th, 6th, 7th and 10th are uncharged, `others` holds the 6th,
    // 7th and 10th. The 10th at index 2 isn't the expected 8th, so `most` becomes 3. Charging past
    // the gap would charge a night twice.
    const end = others.findIndex((night, index) => night !== plus(first, index + 1));
    const most = 1 + (end < 0 ? others.length : end);
    const quantity = Math.min(most, this.#random.between(1, 31));
    await this.#charge('By hand', first, quantity, price, await this.#maybeTemplate());
  }

  /**
   * Uses `call` and not `post`, so asking for the list doesn't set off the automation rules.
   */
  async #scheduled(): Promise<ScheduledTemplate[]> {
    const listed = `/invoices/getScheduledTemplates?customerguestinstanceId=${this.#id}`;
    return (await as('admin@demo.test').call<ScheduledTemplate[]>(listed)).data;
  }

  /** The template of the guest's schedule, or none. */
  async #maybeTemplate(): Promise<number | undefined> {
    const [running] = await this.#scheduled();
    return this.#random.chance(50) ? running?.invoiceitemtemplateId : undefined;
  }

  /**
   * May begin on any night of the stay, even a past one, and ends by the departure. The name
   * matters: `#charged` and `#chargeAnew` leave out items by it.
   */
  async *#extraBed() {
    const from = this.#random.pick(nightsFrom(this.#arrival, this.#departure));
    const quantity = this.#random.between(1, daysBetween(from, this.#departure));
    await this.#charge('Extra bed', from, quantity, 30);
  }

  async *#extend() {
    await this.#change({ departure: plus(this.#departure, this.#random.between(1, 40)) });
  }

  async *#shorten() {
    // The new departure is tomorrow at the earliest, or the day after an arrival still to come,
    // and always earlier than the present one. On the 10th, with a departure on the 14th, the
    // choice is the 11th, 12th or 13th.
    const first = plus(today < this.#arrival ? this.#arrival : today, 1);
    await this.#change({ departure: this.#random.pick(nightsFrom(first, this.#departure)) });
  }

  async *#move() {
    await this.#change({ room: this.#roomIds.find((room) => room !== this.#room)! });
  }

  async *#moveBack() {
    yield* this.#move();
    yield* this.#wait(7);
    // `#move` goes to whichever room the guest isn't in, so a second run leads back. It is skipped
    // if the stay ended during the wait.
    if (today < this.#departure) yield* this.#move();
  }

  async *#replaceSchedule() {
    const { pick } = this.#random;
    const [former] = await this.#scheduled();
    if (!former) return;
    // The schedule always differs from the former one, while the template may be the same.
    const invoiceitemscheduleId = pick(scheduleIds.filter((id) => id !== former.invoiceitemscheduleId));
    const template = { invoiceitemtemplateId: pick(templateIds), invoiceitemscheduleId };
    const add = async () => {
      this.#note(`add ${this.#billingInWords(template.invoiceitemtemplateId, invoiceitemscheduleId)}`);
      await post('/invoices/linkTemplateSchedule', { customerguestinstanceId: this.#id, ...template });
    };
    const remove = async (link = former) => {
      this.#note(`remove ${this.#billingInWords(link.invoiceitemtemplateId, link.invoiceitemscheduleId)}`);
      const { lnkinvoiceiteminvoiceitemscheduleId } = link;
      await post('/invoices/linkTemplateSchedule', { lnkinvoiceiteminvoiceitemscheduleId, unlink: true });
    };
    // Adding first leaves the stay with both schedules for a while, removing first with none. When
    // the `yield` below is taken, the jobs run in that state.
    const [first, second] = pick([
      [add, remove],
      [remove, add],
    ]) as [typeof add, typeof add];
    await first();
    if (this.#random.chance(33)) yield;
    // If the guest has moved, the new room may have brought a schedule meanwhile. The list shows it.
    if (second === add) for (const link of await this.#scheduled()) await remove(link);
    await second();
  }

  async *#invoice() {
    const charges = (await this.#open()).flatMap((item) => item.charges);
    if (!charges.length) return;
    this.#note(`invoice ${charges.length} charges`);
    // One payee gets all open charges, extra beds included.
    const { payeeId } = charges[0]!;
    const { invoiceId } = await post<{ invoiceId: number }>('/invoices/addInvoice/', { payeeId, charges });
    yield* this.#wait(5);
    if (this.#random.chance(50)) return;
    this.#note('void');
    // Only a sent invoice can be voided. Sending it would need a guest with an address.
    invoices(store).update(invoiceId, { sentOn: new Date().toISOString() });
    await post('/invoices/voidInvoice', { invoiceId });
  }

  async *#chargeAnew() {
    const open = (await this.#open()).filter(({ invoiceitemname }) => invoiceitemname !== 'Extra bed');
    if (!open.length) return;
    const item = this.#random.pick(open);
    // Comes before the new charge, or the nights would be charged twice when the rules run after
    // the request.
    await this.#delete(item);
    await this.#charge('Anew', nightsOf(item)[0]!, nightsOf(item).length, price, await this.#maybeTemplate());
  }

  /**
   * Acts that never wait are generators too, so that `stay` can run each of them with `yield*`.
   * The arrow functions keep `this`, since the picked act is called on its own.
   */
  readonly #acts = [
    () => this.#cancelAndBookAgain(),
    () => this.#payAhead(),
    () => this.#extraBed(),
    () => this.#extend(),
    () => this.#shorten(),
    () => this.#move(),
    () => this.#moveBack(),
    () => this.#replaceSchedule(),
    () => this.#invoice(),
    () => this.#chargeAnew(),
  ];

  /** The nights that are charged wrongly, and whose dates the desk hasn't read. */
  async faults(): Promise<string[]> {
    const listed = await this.#scheduled();
    const texts = [
      ...(told.get(this.#id) ?? []),
      ...journeyOf(store, ['stay', this.#id]).map(({ message }) => message ?? ''),
      ...listed.map(({ validation }) => validation?.['next']?.warntext ?? ''),
    ];
    const read = new Set(texts.flatMap(daysIn));
    const charged = await this.#charged();
    // A left-out night must have no charge, and no warning excuses one. Any other night needs
    // exactly one charge, unless its date was read: charged twice and named in a text, it passes.
    const wrong = nightsFrom(this.#arrival, this.#departure).flatMap((night) => {
      const times = charged.get(night) ?? 0;
      const isLeftOut = this.#leftOut.includes(night);
      const isRight = times === (isLeftOut ? 0 : 1);
      return isRight || (!isLeftOut && read.has(night)) ? [] : { night, what: `charged ${times} times` };
    });
    const faults = Map.groupBy(wrong, ({ what }) => what);
    this.log.push(...texts.map((text) => `  ${text}`));
    return [...faults].map(([what, nights]) => `${what}: ${nights.map(({ night }) => night).join(' ')}`);
  }
}

test('each night is charged once, whatever the desk does, or the desk has read its date', async () => {
  const guests = Array.from({ length: stayCount }, (_, number) => new Guest(number));
  const running = new Map(guests.map((guest) => [guest, guest.stay()]));
  // The order counts: the rules run before the scheduled charges.
  const runJobs = async () => {
    for (const name of ['automation rules', 'scheduled charges']) await jobs.run(name);
  };
  // Long enough for the longest case: 60 days before booking, 30 until arrival, 75 nights and
  // three extensions of 40 make 285 days.
  const lastDay = plus(today, 360);
  while (today < lastDay) {
    // Guests act one after another, which keeps the order of requests the same for a seed. A guest
    // that is done leaves the map, but the jobs go on handling the stay until the last day.
    for (const [guest, days] of running) if ((await days.next()).done) running.delete(guest);
    await runJobs();
    today = plus(today, 1);
    itIs(today);
    await runJobs();
  }
  const wrong: string[] = [];
  for (const guest of guests) {
    const faults = await guest.faults();
    if (faults.length) wrong.push([...guest.log, ...faults].join('\n'));
  }
  // The message holds the log and the faults of every failed stay, so a failure shows which steps
  // led to it.
  expect(wrong.length, `${wrong.join('\n\n')}\n\nstays with wrong nights`).toBe(0);
});
