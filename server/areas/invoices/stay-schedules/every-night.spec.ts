import { afterAll, expect, test, vi } from 'vitest';

import type { InvoiceItem } from '../../../../src/app/invoices/invoice-item.model.ts';
import { calculateInvoiceItem } from '../../../../src/app/invoices/pricing/pricing.model.ts';
import type { RecordDetails, RecordUpdateReply } from '../../../../src/app/records/open-record.model.ts';
import { dayPlus, daysBetween, latest, shownDay } from '../../../platform/days.ts';
import { startTestServer } from '../../../test-client.ts';
import { fixtures, itIs } from '../../../test-fixtures.ts';
import { randomNumbers } from '../../core/sample/sample-values.service.ts';
import { discountTemplates, rates } from '../../rates/rates.service.ts';
import { rooms } from '../../rooms/rooms.service.ts';
import { invoiceItems } from '../invoices.service.ts';
import { schedules } from '../schedules/schedules.service.ts';
import { itemTemplates } from '../setup/setup.service.ts';

// A randomised test: stays are changed and billed in random order, and the result is compared with sums that the test
// calculates itself. To repeat a failed run or to try another order, set the environment variable `SEED`.
const seed = Number(process.env['SEED'] ?? 84);
const [stayCount, roundCount, stepCount] = [50, 3, 5];

let today = '2031-05-20';
/** From this day on, each room has a different price. */
const season = '2031-06-10';
vi.useFakeTimers({ toFake: ['Date'] });
itIs(today);

const { server, as, close } = await startTestServer();
// Hides expected warnings: a lease that begins after the end of a shortened stay can't be billed.
vi.spyOn(console, 'warn').mockImplementation(() => undefined);
afterAll(close);
const { store } = server;
let desk = as('admin@demo.test');
/** A user who can't see charges. If this user changes a stay, the desk must decide later how its charges follow. */
let porter = as('new@demo.test');

/** Lets days pass. The schedules create their charges each day, independently of the desk. */
async function letDaysPass(days: number): Promise<void> {
  await server.jobs.run('scheduled charges');
  for (let day = 0; day < days; day++) {
    today = plus(today, 1);
    itIs(today);
    await server.jobs.run('scheduled charges');
  }
  [desk, porter] = [as('admin@demo.test'), as('new@demo.test')];
}

/** The messages about each stay that the desk hasn't processed yet. */
const told = new Map<unknown, string[]>();
vi.spyOn(server.events, 'toBrowser').mockImplementation((_caller, _access, _event, payload) => {
  const { guestId, notifications = [] } = payload as RecordDetails;
  told.set(guestId, [...(told.get(guestId) ?? []), ...notifications.map(({ text }) => text)]);
});

const plus = (day: string, days: number) => dayPlus(day, { days });
const nightsFrom = (first: string, until: string) =>
  Array.from({ length: Math.max(0, daysBetween(first, until)) }, (_, index) => plus(first, index));
const dayOf = (moment: string | null | undefined) => moment!.slice(0, 10);
/** The nights of a charge. Only a nightly charge may have the day after its last night as its end date. */
const nightsOf = ({ startdate, enddate, quantity, pricetypeId }: InvoiceItem) =>
  nightsFrom(dayOf(startdate), pricetypeId === 1 ? plus(dayOf(startdate), quantity!) : plus(dayOf(enddate), 1));
const isFee = ({ pricetypeId }: InvoiceItem) => pricetypeId === 4;
/** The stays that pay for a second set of furniture, in addition to the main payer. */
const secondPayers = new Set<number>();
/** A key for everything that is billed per night: the rent ("night"), the furniture, and the second payer's furniture. */
function keysOf(item: InvoiceItem): string[] {
  if (!item.invoiceitemname.startsWith('Furniture')) return nightsOf(item);
  return nightsOf(item).map(secondPayers.has(item.customerguestinstanceId!) ? sharedOn : besideOn);
}
const besideOn = (night: string) => `${night} of furniture`;
const sharedOn = (night: string) => `${besideOn(night)} by the second payer`;
/** The day of such a key, or of a regular fee. */
function dayIn(what: string): string {
  const [, month, day, year] = /^Cleaning (..).(..).(....)$/.exec(what) ?? [];
  return month ? `${year}-${month}-${day}` : what.slice(0, dayLength);
}
const besidePrice = 7;
const dayLength = 'YYYY-MM-DD'.length;

const { model, newStay } = fixtures({ server, as });
const weekly = schedules(store).by('invoiceitemschedulename', 'Weekly from arrival')[0]!;
const roomCharge = itemTemplates(store).by('priceFrom', 'rate')[0]!;
const cleaning = itemTemplates(store).insert({
  ...itemTemplates(store).by('invoiceitemtemplatename', 'Final Cleaning')[0]!,
  id: undefined,
  invoiceitemname: 'Cleaning [invoiceitem.startdate]',
});
/** The template of a lease that continues charges by hand, at the same price. */
const lease = itemTemplates(store).insert({
  ...roomCharge,
  id: undefined,
  priceFrom: 'fixed',
  price: 40,
  pricetypeId: 1,
});
const longStay = discountTemplates(store).by('name', 'Long Stay')[0]!;

/** Creates three rooms for a single stay. Each has one price before the season, and another one during it. */
function ownRooms(name: number, pricetypeId: number, price: () => number): Map<number, [number, number]> {
  const pattern = rooms(store).by('LocationNumber', 'L101')[0]!;
  const rent = { customerId: 1, stayId: null, companyId: null, ratetypeId: 1, pricetypeId };
  return new Map(
    ['A', 'B', 'C'].map((letter) => {
      const { id: roomId } = rooms(store).insert({ ...pattern, id: undefined, LocationNumber: `${letter}${name}` });
      const listed = { ...rent, roomId, discounttemplateId: longStay.id, price: price() };
      rates(store).insert({ ...listed, startdate: '2030-01-01', enddate: plus(season, -1) });
      rates(store).insert({ ...listed, startdate: season, enddate: '2032-12-31', price: listed.price + 5 });
      return [roomId, [listed.price, listed.price + 5]];
    }),
  );
}

/** A charge that the desk has entered by hand. `until` is the day after its last night. */
interface ByHand {
  from: string;
  until: string;
  price: number;
}

class Played {
  readonly log: string[] = [];
  readonly sums: Record<'billed' | 'byHand', { nights: string[]; fees: string[] }>[] = [];
  readonly #random;
  readonly #rooms: Map<number, [number, number]>;
  readonly #id: number;
  /**
   * How the stay is billed: by schedules for the rent, and for some stays also for a fee or for furniture. "By hand" stays may
   * get a lease later, with a schedule of its own.
   */
  readonly #kind: 'rent' | 'by hand' | 'rent and fee' | 'rent and furniture';
  readonly #links = new Map<
    typeof roomCharge,
    { invoiceitemscheduleId: number; lnkinvoiceiteminvoiceitemscheduleId: number }
  >();
  /** The price type: per night, day, month or 30 days. With all but the first, the day of departure is billed too. */
  readonly #priceType: number;
  readonly #feesEach: { weeks: number } | { months: number } | 'once';
  readonly #furniture: typeof roomCharge;
  /** The same furniture, billed to a second payer by another schedule. */
  readonly #shared: typeof roomCharge;
  /** Whether the schedules start after what was charged before. */
  readonly #follows: boolean;
  /**
   * The stays that pay for this one, one after the other. The last one has the schedules and the prices. It may be the stay
   * itself.
   */
  readonly #payerIds: number[];

  // The expected state, which the test tracks without asking the server.
  #arrival: string;
  #departure: string;
  #room: number;
  readonly #formerRooms: { room: number; until: string }[] = [];
  #agreed: { from: string; price: number }[] = [];
  #byHand: ByHand[] = [];
  /** The first day of the lease. The test never moves an arrival beyond this day. */
  #leaseFrom = '2099-12-31';
  /** Nights and fees on invoices. They keep their price. */
  readonly #invoiced = { nights: new Map<string, number>(), fees: new Set<string>() };
  /** Charges that the desk has left unchanged ("No"), and their nights. They may have an old price or lie outside the stay. */
  readonly #kept = { ids: new Set<number>(), nights: new Set<string>() };
  /** Nights and fees whose charges the desk has deleted while their schedule ran, and when. They must not be billed again. */
  readonly #waived = new Map<string, string>();
  /** The schedule that has charged a night or a fee. */
  readonly #chargedBy = new Map<string, number>();
  /** True if a user who can't see charges has changed the stay, and the desk hasn't answered yet how the charges follow. */
  #isOpen = false;

  constructor(number: number) {
    this.#random = randomNumbers(seed * 10_000 + number);
    const { between } = this.#random;
    this.#kind = (['rent', 'by hand', 'rent and fee', 'rent and furniture'] as const)[number % 4]!;
    this.#priceType = this.#kind === 'by hand' ? 1 : this.#random.pick([1, 1, 2, 3, 5]);
    this.#follows = this.#kind === 'by hand' || between(0, 3) > 0;
    this.#feesEach = this.#random.pick([{ weeks: 1 }, { weeks: 2 }, { months: 1 }, 'once', 'once']);
    const invoiceitemname = 'Furniture [invoiceitem.startdate] to [invoiceitem.enddate]';
    const fixed = { priceFrom: 'fixed', price: besidePrice, pricetypeId: this.#priceType } as const;
    this.#furniture = itemTemplates(store).insert({ ...roomCharge, id: undefined, invoiceitemname, ...fixed });
    this.#shared = { ...this.#furniture };
    this.#rooms = ownRooms(number, this.#priceType, () => 60 + 10 * between(0, 9));
    [this.#room] = this.#rooms.keys() as Iterable<number> as [number];
    this.#arrival = plus(today, -between(0, 40));
    this.#departure = plus(this.#arrival, between(3, 75));
    const [arrival, departure, roomId] = [this.#arrival, this.#departure, this.#room];
    this.#id = newStay(arrival, departure, { roomId, payeeId: null });
    const isPaidByOther = this.#kind !== 'by hand' && between(0, 3) === 0;
    this.#payerIds = [isPaidByOther ? this.#newPayer() : this.#id];
    this.log.push(
      `${this.#kind}, price type ${this.#priceType}, ${arrival} to ${departure}${isPaidByOther ? ', paid by another' : ''}`,
    );
  }

  async begin(): Promise<void> {
    if (this.#isPaidByOther) await this.#setPrice('2030-01-01');
    if (this.#kind !== 'by hand') await this.#link(roomCharge, this.#random.pick(this.#frequencies));
    if (this.#kind === 'by hand' && this.#random.between(0, 1)) {
      this.#leaseFrom = plus(this.#arrival, this.#random.between(0, 60));
      const from = { startdateconfigId: 1, startDate: this.#leaseFrom };
      await this.#link(lease, { ...this.#random.pick(this.#frequencies), ...from });
    }
    if (this.#kind === 'rent and fee') await this.#link(cleaning, this.#feeFrequency);
    if (this.#kind !== 'rent and furniture') return;
    await this.#link(this.#furniture, this.#random.pick(this.#frequencies));
    const payerId = this.#newPayer();
    secondPayers.add(payerId);
    await this.#link(this.#shared, this.#random.pick(this.#frequencies), payerId);
  }

  #newPayer = () => newStay('2031-01-01', '2032-01-01', { payeeId: null });

  get #payerId(): number {
    return this.#payerIds.at(-1)!;
  }

  get #isPaidByOther(): boolean {
    return this.#payerId !== this.#id;
  }

  /** Another stay takes over the payment, at the same prices. */
  async #payByAnother(): Promise<void> {
    const former = this.#payerId;
    this.#payerIds.push(this.#newPayer());
    this.log.push(`paid by ${this.#payerId} in place of ${former}`);
    await this.#savePrices();
    for (const template of this.#links.keys()) if (template !== this.#shared) await this.#link(template);
  }

  async step(): Promise<void> {
    this.log.push(`on ${today}`);
    await this.#noteSchedules();
    await this.#random.pick(this.#steps)();
  }

  /** Bills everything that is left, and stores the billed and the expected nights and fees. The stay then continues. */
  async addUp(): Promise<void> {
    if (this.#isOpen) await this.#change({});
    for (const template of this.#links.keys()) while (await this.#make(template));
    while (this.#kind === 'by hand' && (await this.#charge()));

    const items = (await this.#items()).filter((item) => !this.#isOver(item));
    const nights = items.filter((item) => !isFee(item));
    const stayed = nightsFrom(this.#arrival, this.#end);
    const beside = this.#kind === 'rent and furniture' ? stayed.map(besideOn) : [];
    if (this.#links.has(this.#shared)) beside.push(...stayed.map(sharedOn));
    const owed = [...stayed, ...beside].filter((night) => !this.#waived.has(night) || this.#byHandOn(night));
    const due = new Set([...owed, ...this.#invoiced.nights.keys()]);
    const priced = (night: string, price: number) =>
      this.#kept.nights.has(night) ? (due.has(night) ? `${night} as kept` : []) : `${night} ${price}`;
    this.sums.push({
      billed: {
        nights: nights.flatMap((item) => keysOf(item).flatMap((night) => priced(night, item.baseprice!))).sort(),
        fees: items.flatMap((item) => (isFee(item) ? this.#feeName(item) : [])).sort(),
      },
      byHand: { nights: [...due].sort().flatMap((night) => priced(night, this.#priceOf(night))), fees: this.#fees() },
    });
  }

  /** Whether an item lies outside the stay. This is only allowed for charges that the desk has left unchanged. */
  #isOver(item: InvoiceItem): boolean {
    const start = dayOf(item.startdate);
    // A fee on the day of departure belongs to a period that begins on that day.
    const isOver = isFee(item)
      ? start > this.#departure || start < this.#arrival
      : nightsOf(item).every((night) => night < this.#arrival || night >= this.#end);
    return isOver && this.#kept.ids.has(item.invoiceitemId!) && !item.charges.some(({ invoiceId }) => invoiceId);
  }

  /** The charge by hand for a night. There are none for furniture. */
  #byHandOn = (night: string) =>
    night.length === dayLength ? this.#byHand.find(({ from, until }) => from <= night && night < until) : undefined;

  #priceOf(night: string): number {
    if (night.startsWith(besideOn(night.slice(0, 10)))) return besidePrice;
    const agreed = this.#agreed.findLast(({ from }) => from <= night);
    const fixed = this.#invoiced.nights.get(night) ?? this.#byHandOn(night)?.price ?? agreed?.price;
    if (this.#kind === 'by hand') return 40;
    if (fixed) return fixed;
    const room = this.#formerRooms.find(({ until }) => night < until)?.room ?? this.#room;
    const nights = daysBetween(this.#arrival, this.#departure);
    const percent = nights < 30 ? 100 : nights < 90 ? 90 : 80;
    return Math.round(this.#rooms.get(room)![night < season ? 0 : 1] * percent) / 100;
  }

  /** The expected fees: one for each period that begins during the stay, including its last day. */
  #fees(): string[] {
    const due: string[] = [];
    if (this.#feesEach === 'once')
      return this.#kind === 'rent and fee' && !this.#waived.has('Cleaning') ? ['Cleaning'] : [];
    if (this.#kind === 'rent and fee')
      for (let day = this.#arrival; day <= this.#departure; day = dayPlus(day, this.#feesEach))
        due.push(`Cleaning ${shownDay(day)}`);
    const owed = due.filter((fee) => !this.#waived.has(fee));
    return [...new Set([...owed, ...this.#invoiced.fees])].sort();
  }

  /** The date of a one-time fee doesn't matter, so its name is compared without it. */
  #feeName = ({ invoiceitemname }: InvoiceItem) => (this.#feesEach === 'once' ? 'Cleaning' : invoiceitemname);

  get #feeFrequency(): object {
    if (this.#feesEach === 'once') return { invoiceitemschedulefrequencyId: 5 };
    return { invoiceitemschedulefrequencyId: 'months' in this.#feesEach ? 4 : 1 + this.#feesEach.weeks };
  }

  readonly #frequencies = [
    { invoiceitemschedulefrequencyId: 2 },
    { invoiceitemschedulefrequencyId: 3 },
    { invoiceitemschedulefrequencyId: 4 },
    { invoiceitemschedulefrequencyId: 4, prorate: true },
    { invoiceitemschedulefrequencyId: 5 },
  ];

  readonly #steps = [
    () => this.#make(roomCharge),
    () => this.#make(cleaning),
    () => this.#make(lease),
    () => this.#make(this.#random.pick([roomCharge, cleaning, this.#furniture, this.#shared])),
    () => this.#invoice(),
    () => this.#charge(),
    () => this.#date(),
    () => this.#setPrice(),
    // Not for long stays: if many charges have an old price, the message to the desk names only the first ones.
    async () => this.#length() < 80 && this.#change({ departure: plus(this.#departure, this.#random.between(1, 45)) }),
    () => this.#change({ departure: plus(this.#arrival, this.#random.between(1, this.#length())) }),
    () => this.#change({ room: this.#random.pick([...this.#rooms.keys()]) }),
    () => this.#change({ departure: plus(this.#arrival, this.#random.between(1, 80)) }, porter),
    () => this.#arriveOtherwise(),
    () => this.#move(this.#random.between(-40, 10)),
    async () => this.#isPaidByOther && this.#payByAnother(),
    () => this.#raise(),
    async () => this.#links.has(roomCharge) && this.#link(roomCharge, this.#random.pick(this.#frequencies)),
    // Replaces the schedule by the same one or a similar one.
    async () => this.#links.has(cleaning) && this.#link(cleaning, this.#random.pick([undefined, this.#feeFrequency])),
    async () => {
      // Nights that were cut off a charge stay waived, whatever becomes of the charge that the desk has entered for them.
      const open = (await this.#open()).filter(
        (item) => invoiceItems(store).get(item.invoiceitemId!)!.linkId || item.invoiceitemname.startsWith('By hand'),
      );
      if (open.length) await this.#delete(this.#random.pick(open));
    },
  ];

  /** The day after the last billed day. */
  get #end(): string {
    return plus(this.#departure, this.#priceType === 1 ? 0 : 1);
  }

  #length = () => daysBetween(this.#arrival, this.#departure);

  async #post<T = object>(path: string, body: object, who = desk): Promise<T> {
    const { status, data, error } = await who.call<T>(path, body);
    if (status !== 200) throw new Error([`${path}: ${error}`, ...this.log].join('\n'));
    return data;
  }

  #items = () => this.#post<InvoiceItem[]>('/invoices/getGuestInvoiceItems', { customerguestinstanceId: this.#id });
  #open = async () => (await this.#items()).filter(({ charges }) => !charges.some(({ invoiceId }) => invoiceId));

  /** Adds a schedule for a template, and removes the former one. */
  async #link(template: typeof roomCharge, frequency?: object, payerId = this.#payerId): Promise<void> {
    this.log.push(`schedule ${template.invoiceitemname} ${JSON.stringify(frequency)}`);
    const former = this.#links.get(template);
    if (former) {
      await this.#make(template);
      await this.#make(this.#shared);
      const own = (await this.#items()).filter((item) => item.invoiceitemtemplateId === template.id);
      const shared = own.filter((item) => secondPayers.has(item.customerguestinstanceId!));
      // If the former schedule has billed nothing yet, it isn't replaced: the new one would start after charges that were
      // entered by hand meanwhile, and a second payer who has paid nothing would take over.
      if (own.length === shared.length || (template === this.#furniture && !shared.length)) return;
      await this.#post('/invoices/linkTemplateSchedule', { ...former, unlink: true });
      // What was deleted on the same day is a correction of the former schedule. But a schedule that starts after the previous
      // charges leaves out the gaps between them.
      const previous = own.map((item) => dayOf(item.startdate)).filter((day) => this.#follows && day <= today);
      for (const [what, day] of this.#waived)
        if (day === today && this.#isOf(template, what) && dayIn(what) >= latest('', ...previous))
          this.#waived.delete(what);
    }
    const own = { ...weekly, id: undefined, createfollowingii: this.#follows, createinpast: true, ...frequency };
    const link = {
      customerguestinstanceId: payerId,
      assignedguestinstanceId: payerId === this.#id ? null : this.#id,
      invoiceitemtemplateId: template.id,
      invoiceitemscheduleId: frequency ? schedules(store).insert(own).id : former!.invoiceitemscheduleId,
    };
    const stored = await this.#post<{ lnkinvoiceiteminvoiceitemscheduleId: number }>(
      '/invoices/linkTemplateSchedule',
      link,
    );
    this.#links.set(template, { ...link, ...stored });
  }

  /** Whether a template charges this night or fee. */
  #isOf(template: typeof roomCharge, what: string): boolean {
    const owner = what.startsWith('Cleaning')
      ? cleaning
      : what.endsWith(' by the second payer')
        ? this.#shared
        : what.endsWith(' of furniture')
          ? this.#furniture
          : roomCharge;
    return template === owner;
  }

  #namesOf = (item: InvoiceItem) => (isFee(item) ? [this.#feeName(item)] : keysOf(item));

  async #noteSchedules(): Promise<void> {
    for (const item of await this.#items()) {
      const { linkId } = invoiceItems(store).get(item.invoiceitemId!)!;
      if (linkId) for (const what of this.#namesOf(item)) this.#chargedBy.set(what, linkId);
    }
  }

  /** Creates the next charge of a schedule. Returns false if there is none. */
  async #make(template: typeof roomCharge): Promise<boolean> {
    const link = this.#links.get(template);
    if (!link) return false;
    const { status, error } = await desk.call('/invoices/invoiceItemFromScheduledTemplate', link);
    this.log.push(`make ${template.invoiceitemname}: ${error ?? 'made'}`);
    // This is expected if the stay ends before its lease begins.
    if (status !== 200 && !/no further charge|is before its start date/.test(error!))
      throw new Error(this.log.join('\n'));
    return status === 200;
  }

  async #invoice(): Promise<void> {
    const open = (await this.#open()).filter(({ price }) => price);
    if (!open.length) return;
    const item = this.#random.pick(open);
    this.log.push(`invoice ${item.invoiceitemname}`);
    await this.#post('/invoices/addInvoice/', { payeeId: model.contactId, charges: item.charges });
    if (isFee(item)) this.#invoiced.fees.add(item.invoiceitemname);
    else
      for (const night of keysOf(item))
        this.#invoiced.nights.set(night, this.#isOpen ? item.baseprice! : this.#priceOf(night));
  }

  /** Charges some unbilled nights by hand. Returns false if there are none. */
  async #charge(): Promise<boolean> {
    const billed = new Set((await this.#items()).flatMap((item) => (isFee(item) ? [] : nightsOf(item))));
    const free = nightsFrom(this.#arrival, this.#end).filter((night) => !billed.has(night));
    if (!free.length) return false;
    const [from, most] = [this.#random.pick(free), this.#random.between(1, 20)];
    let quantity = 1;
    while (quantity < most && free.includes(plus(from, quantity))) quantity++;
    const [until, baseprice] = [plus(from, quantity), this.#kind === 'by hand' ? 40 : this.#random.between(20, 50)];
    const [invoiceitemname, price] = [`By hand ${shownDay(from)} to ${shownDay(until)}`, quantity * baseprice];
    this.log.push(`${invoiceitemname} at ${baseprice}`);
    const payeeId = model.contactId;
    await this.#post('/invoices/addInvoiceItem', {
      customerguestinstanceId: this.#id,
      // From this template, it takes the place of the schedule's charges.
      invoiceitemtemplateId: (this.#kind === 'by hand' ? lease : roomCharge).id,
      invoiceitemname,
      ratetypeId: 1,
      pricetypeId: this.#priceType === 1 ? 1 : 2,
      baseprice,
      quantity,
      price,
      startdate: from,
      enddate: this.#priceType === 1 ? until : plus(until, -1),
      payeeId,
      taxratetypeIds: [],
      charges: [{ chargename: invoiceitemname, price, payeeId }],
    });
    this.#byHand.push({ from, until, price: baseprice });
    return true;
  }

  /** Changes the arrival. Stays with regular fees move by whole periods, so that the other fees begin on the same days. */
  async #arriveOtherwise(): Promise<void> {
    const { between, pick } = this.#random;
    if (this.#feesEach === 'once') return this.#move(between(-20, -1), 0);
    const { weeks, months } = { weeks: 0, months: 0, ...this.#feesEach };
    const periods = [-1, 1].map((sign) => dayPlus(this.#arrival, { weeks: sign * weeks, months: sign * months }));
    const arrival =
      this.#kind === 'rent and fee' ? pick(periods) : plus(this.#arrival, between(-6, Math.min(6, this.#length() - 1)));
    if (arrival < this.#departure && arrival.slice(8) <= '28' && this.#arrival.slice(8) <= '28')
      await this.#change({ arrival });
  }

  /** Moves a stay. Not for stays with regular fees, because their periods would begin on other days. */
  async #move(days: number, until = days): Promise<void> {
    if (this.#kind === 'rent and fee' && this.#feesEach !== 'once') return;
    await this.#change({ arrival: plus(this.#arrival, days), departure: plus(this.#departure, until) });
  }

  /** Changes the prices of the guest's room. */
  async #raise(): Promise<void> {
    const [roomId, { between }] = [this.#room, this.#random];
    if (this.#departure < today || this.#formerRooms.some(({ room }) => room === roomId)) return;
    const prices: [number, number] = [between(60, 160), between(60, 160)];
    this.log.push(`room ${roomId} at ${prices.join(', then ')}`);
    const timeline = await this.#post<{ startdate: string }[]>('/invoices/getRates', { customertabletId: roomId });
    const priced = timeline.map((rate) => ({ ...rate, price: prices[dayOf(rate.startdate) < season ? 0 : 1] }));
    await this.#post('/invoices/saveRates', { customertabletId: roomId, rates: priced });
    this.#rooms.set(roomId, prices);
    await this.#read();
  }

  /** Gives a fee another date, e.g. the day of the cleaning. */
  async #date(): Promise<void> {
    const fees = (await this.#open()).filter(isFee);
    if (!fees.length) return;
    const fee = this.#random.pick(fees);
    const startdate = plus(dayOf(fee.startdate), this.#random.between(0, 3));
    this.log.push(`date ${fee.invoiceitemname} ${startdate}`);
    await this.#post('/invoices/updateInvoiceItem', { ...fee, startdate, enddate: startdate });
  }

  async #setPrice(from = plus(this.#arrival, this.#random.between(0, 60))): Promise<void> {
    const price = this.#random.between(100, 199);
    this.log.push(`price ${price} from ${from}`);
    this.#agreed = [...this.#agreed.filter((other) => other.from < from), { from, price }];
    await this.#savePrices();
    await this.#read();
  }

  async #savePrices(): Promise<void> {
    const timeline = this.#agreed.map((agreement, index) => {
      const next = this.#agreed[index + 1];
      const enddate = next ? plus(next.from, -1) : '2033-12-31';
      return {
        ratetypeId: 1,
        pricetypeId: this.#priceType,
        price: agreement.price,
        startdate: agreement.from,
        enddate,
      };
    });
    for (const customerguestinstanceId of this.#payerIds)
      await this.#post('/invoices/saveRates', { customerguestinstanceId, rates: timeline });
  }

  async #change(
    { arrival = this.#arrival, departure = this.#departure, room = this.#room },
    who = desk,
  ): Promise<void> {
    if (arrival > this.#leaseFrom) return;
    this.log.push(`change to ${arrival} to ${departure}, room ${room}${who === porter ? ' by the porter' : ''}`);
    const days = { arrivalDate: arrival, departureDate: departure };
    const change = { datatype: 1, guestId: this.#id, ...days, customerTabletId: room };
    const path = '/guest/updateGuestDetails';
    const { transactionId, chargeUpdates } = await this.#post<RecordUpdateReply>(path, change, who);
    if (room !== this.#room && this.#arrival < today) this.#formerRooms.push({ room: this.#room, until: today });
    [this.#arrival, this.#departure, this.#room] = [arrival, departure, room];
    this.#forgetWaived();
    this.#isOpen = who === porter;
    if (this.#isOpen) return;
    const says = this.#random.pick(['yes', 'yes', 'no']);
    if (chargeUpdates) this.log.push(`  ${says}`);
    if (chargeUpdates && says === 'no')
      for (const item of await this.#items())
        if (item.charges.some(({ chargeId }) => chargeUpdates.includes(chargeId!))) {
          this.#kept.ids.add(item.invoiceitemId!);
          for (const night of keysOf(item)) this.#kept.nights.add(night);
        }
    // "Yes" removes the lost days from charges that were entered by hand.
    if (chargeUpdates && says === 'yes')
      this.#byHand = this.#byHand.flatMap((byHand) => {
        const [from, until] = [
          byHand.from < arrival ? arrival : byHand.from,
          byHand.until > this.#end ? this.#end : byHand.until,
        ];
        return from < until ? { ...byHand, from, until } : [];
      });
    const answer = { customerguestinstanceId: this.#id, transactionId };
    if (chargeUpdates)
      await this.#post(`/invoices/${says === 'no' ? 'keepCharges' : 'checkForChargeUpdates/'}`, answer);
    await this.#read();
  }

  /** If a stay loses deleted nights and gets them back later, they are billed like all others. */
  #forgetWaived(): void {
    const last = plus(this.#end, -1);
    for (const what of new Set([...this.#waived.keys(), ...this.#chargedBy.keys()])) {
      const night = dayIn(what);
      const isLost = night < this.#arrival || night > (what.startsWith('Cleaning') ? this.#departure : last);
      if (what === 'Cleaning' || !isLost) continue;
      this.#waived.delete(what);
      this.#chargedBy.delete(what);
    }
  }

  /** Reads the messages to the desk, and corrects the charges that have an old price. */
  async #read(): Promise<void> {
    const texts = [...new Set([this.#id, ...this.#payerIds])].flatMap((id) => told.get(id) ?? []);
    for (const id of [this.#id, ...this.#payerIds]) told.delete(id);
    this.log.push(...texts.map((text) => `  ${text}`));
    const stale = texts.flatMap((text) => /"([^"]+)" stays at the old price/.exec(text)?.[1] ?? []);
    if (!stale.length) return;
    for (const item of await this.#open()) if (stale.includes(item.invoiceitemname)) await this.#correct(item);
  }

  /** Corrects the price of a charge. If its nights have several prices, it is divided into several charges. */
  async #correct(item: InvoiceItem): Promise<void> {
    const stayed = nightsOf(item).filter((night) => night >= this.#arrival && night < this.#end);
    // The stay may get these nights back before the desk has answered how the charges follow.
    const nights = stayed.length ? stayed : nightsOf(item);
    const starts = nights.filter(
      (night, index) => !index || this.#priceOf(night) !== this.#priceOf(nights[index - 1]!),
    );
    for (const [index, startdate] of starts.entries()) {
      const until = starts[index + 1] ?? plus(nights.at(-1)!, 1);
      const enddate = this.#priceType === 1 ? until : plus(until, -1);
      const part = { ...item, startdate, enddate, invoiceenddate: enddate, baseprice: this.#priceOf(startdate) };
      const priced = calculateInvoiceItem(part);
      const [charge] = item.charges;
      this.log.push(`correct ${item.invoiceitemname} from ${startdate} on: ${part.baseprice}`);
      if (!index)
        await this.#post('/invoices/updateInvoiceItem', { ...priced, charges: [{ ...charge, price: priced.price }] });
      else {
        const added = { ...priced, linkId: undefined, period: undefined, invoiceitemId: undefined };
        const charges = [{ ...charge, chargeId: undefined, price: priced.price }];
        await this.#post('/invoices/addInvoiceItem', { ...added, charges });
      }
    }
  }

  async #delete(item: InvoiceItem): Promise<void> {
    this.log.push(`delete ${item.invoiceitemname}`);
    await this.#noteSchedules();
    await this.#post('/invoices/deleteInvoiceItem', item);
    const isOther = ({ from, until }: ByHand) =>
      from !== dayOf(item.startdate) || until !== plus(dayOf(item.enddate), this.#priceType === 1 ? 0 : 1);
    if (item.invoiceitemname.startsWith('By hand')) this.#byHand = this.#byHand.filter(isOther);
    // Without a schedule, the desk will charge these nights again.
    if (this.#kind === 'by hand') return;
    // The schedule that runs now charges what a former one had charged.
    const running = [...this.#links.values()].map((link) => link.lnkinvoiceiteminvoiceitemscheduleId);
    for (const what of this.#namesOf(item))
      if (running.includes(this.#chargedBy.get(what)!)) this.#waived.set(what, today);
    this.#forgetWaived();
  }
}

test('in any order of changes, each night is billed once at its own price, and each fee once per period', async () => {
  const all = Array.from({ length: stayCount }, (_, number) => new Played(number));
  const days = randomNumbers(seed);
  // All stays are processed in parallel, as if several people were working.
  const each = (work: (stay: Played) => Promise<void>) => Promise.all(all.map(work));
  await each((stay) => stay.begin());
  for (let round = 0; round < roundCount; round++) {
    for (let step = 0; step < stepCount; step++) {
      await each((stay) => stay.step());
      await letDaysPass(days.between(0, 5));
    }
    await each((stay) => stay.addUp());
  }
  for (const { log, sums } of all)
    for (const { billed, byHand } of sums) expect(billed, log.join('\n')).toEqual(byHand);
});
