/*
 * Plays random sequences of desk work on many stays and compares what the server bills with a
 * calculation of its own. Each Played owns one stay with three rooms, and updates its account of
 * dates, rooms, prices and invoices beside each request. First play runs the random steps, then
 * addUp makes the charges still due and returns both sides for the comparison. Messages from the
 * server are collected in a shared map, from which each stay takes its own.
 */
import { afterAll, expect, test, vi } from 'vitest';

import type { InvoiceItem } from '../../../src/app/invoices/invoice-item.model.ts';
import type { RecordDetails, RecordUpdateReply } from '../../../src/app/records/open-record.model.ts';
import { StayStatus } from '../../../src/app/records/stay-status.model.ts';
import { dayPlus, daysBetween, shownDay } from '../../platform/days.ts';
import { startTestServer } from '../../test-client.ts';
import { discountTemplates, rates } from '../rates/rates.service.ts';
import { contactOf, stays } from '../records/records.service.ts';
import { rooms } from '../rooms/rooms.service.ts';
import { schedules } from './schedules/schedules.service.ts';
import { itemTemplates } from './setup/setup.service.ts';

// Stays are changed and billed in random orders, and each is added up by hand. `SEED=7` plays other orders.
const seed = Number(process.env['SEED'] ?? 84);
const [stayCount, stepCount] = [100, 12];

const today = '2031-05-20';
/** From here on, each room costs 5 more. */
const season = '2031-06-10';
// Only Date is faked, so timers still run for the server and the requests. This comes before the
// server starts, so that it starts on this day.
vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${today}T16:00:00Z`) });

const { server, as, close } = await startTestServer();
afterAll(close);
const { store } = server;
const desk = as('admin@demo.test');

/** What the desk has read about each stay since it last looked. */
const told = new Map<unknown, string[]>();
vi.spyOn(server.events, 'toUser').mockImplementation((_user, _access, _event, payload) => {
  const { guestId, notifications = [] } = payload as RecordDetails;
  // Several messages may arrive before a stay reads them, so they are appended and not replaced.
  told.set(guestId, [...(told.get(guestId) ?? []), ...notifications.map(({ text }) => text)]);
});

/** The same row of numbers for the same seed. */
function randomFrom(state: number) {
  const next = () => {
    // The bitwise operations and Math.imul keep the state within 32 bits, so the row repeats
    // exactly for a seed. The result is at least 0 and below 1.
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
  // Both ends are included: between(0, 9) has ten possible results.
  const between = (least: number, most: number) => least + Math.floor(next() * (most - least + 1));
  return { between, pick: <T>(all: readonly T[]) => all[between(0, all.length - 1)]! };
}

const plus = (day: string, days: number) => dayPlus(day, { days });
/**
 * The day `until` is left out: from the 20th until the 23rd gives the nights of the 20th, 21st and
 * 22nd. If `until` is not after `first`, there are none.
 */
const nightsFrom = (first: string, until: string) =>
  Array.from({ length: Math.max(0, daysBetween(first, until)) }, (_, index) => plus(first, index));
const dayOf = (moment: string | null | undefined) => moment!.slice(0, 10);
/**
 * Counted from start and quantity, without a look at the end date.
 */
const nightsOf = ({ startdate, quantity }: InvoiceItem) =>
  nightsFrom(dayOf(startdate), plus(dayOf(startdate), quantity!));
const isFee = ({ pricetypeId }: InvoiceItem) => pricetypeId === 4;

/**
 * Each played stay is a copy of this one, and its contact is the payee of all invoices and of the
 * charges by hand.
 */
const model = stays(store).find((stay) => stay.roomId! > 1 && !stay.masterId && !contactOf(store, stay).companyId)!;
const weekly = schedules(store).by('invoiceitemschedulename', 'Weekly from arrival')[0]!;
const roomCharge = itemTemplates(store).by('priceFrom', 'rate')[0]!;
/**
 * The start date in the name tells the fees of a stay apart, because the comparison knows them by
 * name alone.
 */
const cleaning = itemTemplates(store).insert({
  ...itemTemplates(store).by('invoiceitemtemplatename', 'Final Cleaning')[0]!,
  id: undefined,
  invoiceitemname: 'Cleaning [invoiceitem.startdate]',
});
const longStay = discountTemplates(store).by('name', 'Long Stay')[0]!;

/** Three rooms for one stay, each at a price of its own. */
function ownRooms(name: number, price: () => number): Map<number, number> {
  const pattern = rooms(store).by('LocationNumber', 'L101')[0]!;
  const rent = { customerId: 1, stayId: null, companyId: null, ratetypeId: 1, pricetypeId: 1 };
  // Maps each room to its price before the season. The calculation adds the 5 itself.
  return new Map(
    ['A', 'B', 'C'].map((letter) => {
      const { id: roomId } = rooms(store).insert({ ...pattern, id: undefined, LocationNumber: `${letter}${name}` });
      const listed = { ...rent, roomId, discounttemplateId: longStay.id, price: price() };
      // The end date of a rate is its last day, so the first rate ends on the day before the
      // season and the second follows without a gap.
      rates(store).insert({ ...listed, startdate: '2030-01-01', enddate: plus(season, -1) });
      rates(store).insert({ ...listed, startdate: season, enddate: '2032-12-31', price: listed.price + 5 });
      return [roomId, listed.price];
    }),
  );
}

/** `until` is the first night that no longer belongs to it. */
interface ByHand {
  from: string;
  until: string;
  price: number;
}

/**
 * One stay, the steps played on it, and what the desk expects of it. A step that changes the stay
 * on the server must change the private fields as well, or the two sums differ at the end.
 */
class Played {
  /**
   * Becomes the message of a failure, so that the steps that led there can be read in order.
   */
  readonly log: string[] = [];
  readonly #random;
  readonly #rooms: Map<number, number>;
  readonly #id: number;
  /** Some are billed by a schedule, some by hand alone, and some by a schedule that takes a fee each week as well. */
  readonly #kind: 'rent' | 'by hand' | 'rent and fee';
  /**
   * Holds the server's reply for each linked template, which is sent back to make a charge or to
   * unlink.
   */
  readonly #links = new Map<typeof roomCharge, object>();

  // What the desk knows, without asking the server.
  #arrival: string;
  /**
   * The day of departure. Its night no longer belongs to the stay.
   */
  #departure: string;
  #room: number;
  readonly #formerRooms: { room: number; until: string }[] = [];
  /**
   * Sorted by start. Each price applies until the next one begins.
   */
  #agreed: { from: string; price: number }[] = [];
  #byHand: ByHand[] = [];
  /**
   * Names of charges that the server has reported as lying outside the stay. They are deleted only
   * when all is added up, because the stay may reach them again.
   */
  readonly #outside = new Set<string>();
  /** What is on an invoice stays at its price. */
  readonly #invoiced = { nights: new Map<string, number>(), fees: new Set<string>() };

  constructor(number: number) {
    // Each stay has its own row of numbers, so stays that run side by side don't change each
    // other's steps. With seed 84, stay 7 starts from 840007.
    this.#random = randomFrom(seed * 10_000 + number);
    const { between } = this.#random;
    // The kinds take turns: stay 0 is "rent", 1 is "by hand", 2 is "rent and fee", and 3 is "rent"
    // again.
    this.#kind = (['rent', 'by hand', 'rent and fee'] as const)[number % 3]!;
    this.#rooms = ownRooms(number, () => 60 + 10 * between(0, 9));
    [this.#room] = this.#rooms.keys() as Iterable<number> as [number];
    // The arrival is up to 40 days ago and the stay lasts 3 to 75 nights, so some stays are
    // already over today and others reach into the season.
    this.#arrival = plus(today, -between(0, 40));
    this.#departure = plus(this.#arrival, between(3, 75));
    const [arrival, departure, roomId] = [this.#arrival, this.#departure, this.#room];
    const own = { id: undefined, arrival, departure, roomId, statusFlag: StayStatus.checkedIn, payeeId: null };
    this.#id = stays(store).insert({ ...model, ...own, labels: [] }).id;
    this.log.push(`${this.#kind}, ${arrival} to ${departure}`);
  }

  async play(): Promise<void> {
    if (this.#kind !== 'by hand') await this.#link(roomCharge, this.#random.pick(this.#frequencies));
    // The empty object leaves the frequency of the weekly schedule as it is, which the weeks in
    // #fees rely on.
    if (this.#kind === 'rent and fee') await this.#link(cleaning, {});
    // The steps of one stay wait for each other, because each builds on what the last has left. A
    // step that finds nothing to do still counts.
    for (let step = 0; step < stepCount; step++) await this.#random.pick(this.#steps)();
  }

  async addUp() {
    for (const item of await this.#open()) {
      const [start, end] = [dayOf(item.startdate), dayOf(item.enddate)];
      // A fee of the last day is for a week that begins.
      const isOver = isFee(item) ? start > this.#departure : start >= this.#departure || end <= this.#arrival;
      // Only what the server has reported is deleted. A charge outside the stay without a message
      // remains and shows up as a difference.
      if (isOver && this.#outside.has(item.invoiceitemname)) await this.#delete(item);
    }
    // Each template is asked until the server has no further charge for it.
    for (const template of this.#links.keys()) while (await this.#make(template));
    // Ends because each round bills at least one free night.
    while (this.#kind === 'by hand' && (await this.#charge()));

    const items = await this.#items();
    const nights = items.filter((item) => !isFee(item));
    // A night on an invoice remains due even if the stay has lost it since.
    const due = new Set([...nightsFrom(this.#arrival, this.#departure), ...this.#invoiced.nights.keys()]);
    // The billed side is a sorted list and not a set, so a night that is billed twice appears
    // twice and fails the comparison.
    return {
      billed: {
        nights: nights.flatMap((item) => nightsOf(item).map((night) => `${night} ${item.baseprice}`)).sort(),
        fees: items.flatMap((item) => (isFee(item) ? item.invoiceitemname : [])).sort(),
      },
      byHand: { nights: [...due].sort().map((night) => `${night} ${this.#priceOf(night)}`), fees: this.#fees() },
    };
  }

  #priceOf(night: string): number {
    const byHand = this.#byHand.find(({ from, until }) => from <= night && night < until);
    const agreed = this.#agreed.findLast(({ from }) => from <= night);
    // The order decides: an invoice fixes the price, then comes a charge by hand, then the agreed
    // price. Only without these does the price of the room count.
    const fixed = this.#invoiced.nights.get(night) ?? byHand?.price ?? agreed?.price;
    if (this.#kind === 'by hand') return 40;
    if (fixed) return fixed;
    // All former rooms end today, so the first entry wins. After moves from A to B to C, the
    // nights before today belong to A and the later ones to C.
    const room = this.#formerRooms.find(({ until }) => night < until)?.room ?? this.#room;
    const nights = daysBetween(this.#arrival, this.#departure);
    // The length of the whole stay sets the discount for each of its nights: 29 nights pay in
    // full, 30 pay 90 percent, and 90 pay 80 percent. One more night can therefore change the
    // price of all that are not fixed.
    const percent = nights < 30 ? 100 : nights < 90 ? 90 : 80;
    // Rounded to cents. A room at 70 costs 75 in the season, and 67.5 with 90 percent.
    return Math.round((this.#rooms.get(room)! + (night < season ? 0 : 5)) * percent) / 100;
  }

  /** One for each week that begins, on the last day too. */
  #fees(): string[] {
    // A stay of 14 nights has three fees, on days 0, 7 and 14, the last of them on the day of
    // departure. With 13 nights there are two.
    const weeks = this.#kind === 'rent and fee' ? Math.floor(daysBetween(this.#arrival, this.#departure) / 7) + 1 : 0;
    const due = Array.from({ length: weeks }, (_, week) => `Cleaning ${shownDay(plus(this.#arrival, 7 * week))}`);
    // Invoiced fees stay even if the stay has become shorter. The set counts a fee once that is
    // both due and invoiced.
    return [...new Set([...due, ...this.#invoiced.fees])].sort();
  }

  /**
   * The expected sums don't depend on the frequency, because prices are compared night by night.
   */
  readonly #frequencies = [
    { invoiceitemschedulefrequencyId: 2 },
    { invoiceitemschedulefrequencyId: 3 },
    { invoiceitemschedulefrequencyId: 4 },
    { invoiceitemschedulefrequencyId: 4, prorate: true },
    { invoiceitemschedulefrequencyId: 5 },
  ];

  /**
   * Each step is equally likely. They are functions, so dates and links are read when the step
   * runs.
   */
  readonly #steps = [
    () => this.#make(roomCharge),
    () => this.#make(cleaning),
    () => this.#make(this.#random.pick([roomCharge, cleaning])),
    () => this.#invoice(),
    () => this.#charge(),
    () => this.#date(),
    () => this.#setPrice(),
    () => this.#change({ departure: plus(this.#departure, this.#random.between(1, 45)) }),
    () => this.#change({ departure: plus(this.#arrival, this.#random.between(1, this.#length())) }),
    () => this.#change({ room: this.#random.pick([...this.#rooms.keys()]) }),
    // The weeks of a fee would begin on other days.
    async () =>
      this.#kind !== 'rent and fee' &&
      this.#change({ arrival: plus(this.#arrival, this.#random.between(-6, Math.min(6, this.#length() - 1))) }),
    async () => this.#links.has(roomCharge) && this.#link(roomCharge, this.#random.pick(this.#frequencies)),
    async () => {
      const open = await this.#open();
      if (open.length) await this.#delete(this.#random.pick(open));
    },
  ];

  #length = () => daysBetween(this.#arrival, this.#departure);

  async #post<T = object>(path: string, body: object): Promise<T> {
    const { status, data, error } = await desk.call<T>(path, body);
    if (status !== 200) throw new Error([`${path}: ${error}`, ...this.log].join('\n'));
    return data;
  }

  #items = () => this.#post<InvoiceItem[]>('/invoices/getGuestInvoiceItems', { customerguestinstanceId: this.#id });
  /**
   * An item is no longer open as soon as one of its shares is on an invoice.
   */
  #open = async () => (await this.#items()).filter(({ charges }) => !charges.some(({ invoiceId }) => invoiceId));

  /** In place of the schedule that the template had. */
  async #link(template: typeof roomCharge, frequency: object): Promise<void> {
    this.log.push(`schedule ${template.invoiceitemname} ${JSON.stringify(frequency)}`);
    const former = this.#links.get(template);
    // Unlinked first, so that the template doesn't run on two schedules for the stay.
    if (former) await this.#post('/invoices/linkTemplateSchedule', { ...former, unlink: true });
    const own = { ...weekly, id: undefined, createfollowingii: true, createinpast: true, ...frequency };
    const link = {
      customerguestinstanceId: this.#id,
      invoiceitemtemplateId: template.id,
      invoiceitemscheduleId: schedules(store).insert(own).id,
    };
    this.#links.set(template, await this.#post('/invoices/linkTemplateSchedule', link));
  }

  /** Whether there was one to make. */
  async #make(template: typeof roomCharge): Promise<boolean> {
    const link = this.#links.get(template);
    if (!link) return false;
    const { status, error } = await desk.call('/invoices/invoiceItemFromScheduledTemplate', link);
    this.log.push(`make ${template.invoiceitemname}: ${error ?? 'made'}`);
    // The refusal that there is no further charge is an expected end. Any other error fails the
    // test.
    if (status !== 200 && !error?.includes('no further charge')) throw new Error(this.log.join('\n'));
    return status === 200;
  }

  async #invoice(): Promise<void> {
    const open = (await this.#open()).filter(({ price }) => price);
    if (!open.length) return;
    const item = this.#random.pick(open);
    this.log.push(`invoice ${item.invoiceitemname}`);
    await this.#post('/invoices/addInvoice/', { payeeId: model.contactId, charges: item.charges });
    // The price of each night is taken now and kept, because later changes of length, room or
    // agreed price must not alter what is invoiced.
    if (isFee(item)) this.#invoiced.fees.add(item.invoiceitemname);
    else for (const night of nightsOf(item)) this.#invoiced.nights.set(night, this.#priceOf(night));
  }

  /** Some nights that nobody has billed yet. Whether there were any. */
  async #charge(): Promise<boolean> {
    const billed = new Set((await this.#items()).flatMap((item) => (isFee(item) ? [] : nightsOf(item))));
    const free = nightsFrom(this.#arrival, this.#departure).filter((night) => !billed.has(night));
    if (!free.length) return false;
    const [from, most] = [this.#random.pick(free), this.#random.between(1, 20)];
    let quantity = 1;
    // Extends the charge until it is long enough or meets a night that is billed or outside the
    // stay. With the 1st, 2nd, 3rd and 5th free, a start on the 2nd gives at most two nights.
    while (quantity < most && free.includes(plus(from, quantity))) quantity++;
    // A stay that is billed by hand alone must always pay 40, because #priceOf counts on it.
    const [until, baseprice] = [plus(from, quantity), this.#kind === 'by hand' ? 40 : this.#random.between(20, 50)];
    const [invoiceitemname, price] = [`By hand ${shownDay(from)} to ${shownDay(until)}`, quantity * baseprice];
    this.log.push(`${invoiceitemname} at ${baseprice}`);
    const payeeId = model.contactId;
    await this.#post('/invoices/addInvoiceItem', {
      customerguestinstanceId: this.#id,
      invoiceitemname,
      ratetypeId: 1,
      pricetypeId: 1,
      baseprice,
      quantity,
      price,
      startdate: from,
      enddate: until,
      payeeId,
      taxratetypeIds: [],
      charges: [{ chargename: invoiceitemname, price, payeeId }],
    });
    this.#byHand.push({ from, until, price: baseprice });
    return true;
  }

  /** Gives a fee the day on which it was earned. */
  async #date(): Promise<void> {
    const fees = (await this.#open()).filter(isFee);
    if (!fees.length) return;
    const fee = this.#random.pick(fees);
    const startdate = plus(dayOf(fee.startdate), this.#random.between(0, 3));
    this.log.push(`date ${fee.invoiceitemname} ${startdate}`);
    // The name that is sent back already contains the first date, so the fee keeps the name that
    // #fees expects while its date moves.
    await this.#post('/invoices/updateInvoiceItem', { ...fee, startdate, enddate: startdate });
  }

  async #setPrice(): Promise<void> {
    const from = plus(this.#arrival, this.#random.between(0, 60));
    const price = this.#random.between(100, 199);
    this.log.push(`price ${price} from ${from}`);
    // A new price replaces all that begin on the same day or later, which also keeps the list
    // sorted.
    this.#agreed = [...this.#agreed.filter((one) => one.from < from), { from, price }];
    const timeline = this.#agreed.map((one, index) => {
      const next = this.#agreed[index + 1];
      // Each rate ends on the day before the next begins, so the timeline has neither gaps nor
      // overlaps.
      const enddate = next ? plus(next.from, -1) : '2033-12-31';
      return { ratetypeId: 1, pricetypeId: 1, price: one.price, startdate: one.from, enddate };
    });
    await this.#post('/invoices/saveRates', { customerguestinstanceId: this.#id, rates: timeline });
    await this.#read();
  }

  async #change({ arrival = this.#arrival, departure = this.#departure, room = this.#room }): Promise<void> {
    this.log.push(`change to ${arrival} to ${departure}, room ${room}`);
    const { transactionId, chargeUpdates } = await this.#post<RecordUpdateReply>('/guest/updateGuestDetails', {
      datatype: 1,
      guestId: this.#id,
      arrivalDate: arrival,
      departureDate: departure,
      customerTabletId: room,
    });
    // A guest who arrived before today has spent the earlier nights in the old room. For an
    // arrival today or later, the new room counts from the start. This must read the old arrival
    // and room, so it comes before they are replaced.
    if (room !== this.#room && this.#arrival < today) this.#formerRooms.push({ room: this.#room, until: today });
    [this.#arrival, this.#departure, this.#room] = [arrival, departure, room];
    // A charge by hand loses what the stay has lost. One that lies outside waits for the stay to reach it again.
    this.#byHand = this.#byHand.map((one) => {
      // With a new departure on the 9th, a charge from the 5th to the 12th ends on the 9th. One
      // from the 10th to the 12th would be left empty, so it keeps its dates.
      const [from, until] = [one.from < arrival ? arrival : one.from, one.until > departure ? departure : one.until];
      return from < until ? { ...one, from, until } : one;
    });
    const answer = { customerguestinstanceId: this.#id, transactionId };
    // If the server offers updates of the charges, the desk accepts them with the id of the same
    // change.
    if (chargeUpdates) await this.#post('/invoices/checkForChargeUpdates/', answer);
    await this.#read();
  }

  /** What the desk reads to be at an old price, it deletes, to have it made anew. */
  async #read(): Promise<void> {
    const texts = told.get(this.#id) ?? [];
    // Removed once read, so that the next look finds only newer messages.
    told.delete(this.#id);
    this.log.push(...texts.map((text) => `  ${text}`));
    for (const text of texts) {
      const outside = /^"([^"]+)".* it lies outside/.exec(text);
      if (outside) this.#outside.add(outside[1]!);
    }
    const stale = texts.flatMap((text) => /"([^"]+)" stays at the old price/.exec(text)?.[1] ?? []);
    if (!stale.length) return;
    // Only open items can be deleted. What a schedule has made is made anew by a later step or in
    // addUp.
    for (const item of await this.#open()) if (stale.includes(item.invoiceitemname)) await this.#delete(item);
  }

  async #delete(item: InvoiceItem): Promise<void> {
    this.log.push(`delete ${item.invoiceitemname}`);
    await this.#post('/invoices/deleteInvoiceItem', item);
    // A charge by hand is recognized by both its dates. Once it is forgotten here, its nights fall
    // back to the agreed price or the price of the room.
    const isOther = ({ from, until }: ByHand) => from !== dayOf(item.startdate) || until !== dayOf(item.enddate);
    if (item.invoiceitemname.startsWith('By hand')) this.#byHand = this.#byHand.filter(isOther);
  }
}

test('whatever is done in whatever order, each night is billed once at its own price, and each fee once for its period', async () => {
  const all = Array.from({ length: stayCount }, (_, number) => new Played(number));
  // Side by side, as at several desks.
  const sums = await Promise.all(
    all.map(async (stay) => {
      await stay.play();
      return { stay, ...(await stay.addUp()) };
    }),
  );
  // The log of the stay is shown with a difference, so its steps can be followed.
  for (const { stay, billed, byHand } of sums) expect(billed, stay.log.join('\n')).toEqual(byHand);
});
