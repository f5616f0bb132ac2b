/*
 * Fills the store with sample templates, discounts and rates, and links current stays to the
 * templates that charge their rent. The room rates come first, because the leases then change the
 * billing of their rooms' rates. Agreed prices follow for guests whose stay has no rate yet, and
 * the remaining stays are linked last, when the rates that decide their template are stored. The
 * named item templates, schedules, labels and companies must already exist, as each is looked up
 * by its name.
 */
import { PayeeType, PriceType } from '../../../src/app/invoices/billing-setup.model.ts';
import { LabelValueType, ModuleId } from '../../../src/app/labels/label.model.ts';
import { StayStatus } from '../../../src/app/records/stay-status.model.ts';
import type { SampleStart } from '../../platform/area.ts';
import { dayPlus, daysBetween } from '../../platform/days.ts';
import type { Server } from '../../platform/server.ts';
import type { Store } from '../../platform/store.ts';
import { companies } from '../companies/companies.service.ts';
import { dayAfter } from '../core/sample/sample-values.service.ts';
import { invoiceItems, itemsFor } from '../invoices/invoices.service.ts';
import { isBilledForRoom } from '../invoices/room-billing/shared-rooms.service.ts';
import { pricedTypes } from '../invoices/room-billing/unbilled-rooms.service.ts';
import { schedules } from '../invoices/schedules/schedules.service.ts';
import { itemTemplates } from '../invoices/setup/setup.service.ts';
import { addLink } from '../invoices/stay-schedules/linking.service.ts';
import { labels } from '../labels/labels.service.ts';
import { discountTemplates, rates, rateTemplates } from '../rates/rates.service.ts';
import { stays } from '../records/records.service.ts';
import { findBuilding, rooms, roomTypes } from '../rooms/rooms.service.ts';

const customerId = 1;
/**
 * These are ids of rate types. The templates, the rates and the financial label must use the same
 * numbers to fit together.
 */
const [rent, parking, fee, extraBed] = [1, 2, 3, 7];
const nightlyRent = { customerId, ratetypeId: rent, pricetypeId: PriceType.nightly, companyId: null };

/**
 * A room whose type is missing here gets no rates at all.
 */
const nightlyPrices: Record<string, number> = {
  Studio: 129,
  'One Bedroom': 169,
  'Two Bedroom': 229,
  Loft: 289,
  'Shared Room': 59,
};
/**
 * Added to the nightly price. A building that is missing here adds 0.
 */
const surcharges: Record<string, number> = { Boathouse: -10, 'Midtown North': 20 };

export function addSampleRates({ store }: Server, { today }: SampleStart): void {
  // The id is left out, so that the copies below are stored as new templates and the original
  // stays as it is.
  const { id: _id, ...roomCharge } = itemTemplates(store).by('invoiceitemtemplatename', 'Nightly Room Charge')[0]!;
  // This copy has no price of its own but takes it from the rent rate. Its priceratetypeId must
  // equal the type of the rates that use it, or checkBilling would refuse them when they are
  // changed.
  const byRate = itemTemplates(store).insert({
    ...roomCharge,
    invoiceitemtemplatename: 'Rent at the Current Rate',
    payeetypeId: PayeeType.financial,
    priceFrom: 'rate',
    priceratetypeId: rent,
    price: null,
    pricetypeId: null,
  });

  // `more` is spread last, so that it can replace the defaults, as "Garage Space" does with
  // optional.
  const template = (
    ratetemplatename: string,
    description: string,
    ratetypeId: number,
    pricetypeId: number,
    more = {},
  ) =>
    rateTemplates(store).insert({
      customerId,
      ratetemplatename,
      description,
      ratetypeId,
      pricetypeId,
      optional: 0,
      isExpense: 0,
      ...more,
    });
  // By the month, so that a long stay isn't charged for all its nights at the arrival.
  const billing = { invoiceItemTemplateId: byRate.id, invoiceItemScheduleId: monthlySchedule(store) };
  // The id is kept, because the room rates below name this template as their origin.
  const nightly = template('Nightly Rent', 'Short stays', rent, PriceType.nightly, billing);
  // It has no schedule, which checkBilling allows as long as there is a template.
  template('Monthly Lease', 'A month and longer', rent, PriceType.monthly, { invoiceItemTemplateId: byRate.id });
  template('Garage Space', 'One car', parking, PriceType.daily, { optional: 1 });
  template('Pet Fee', 'Once for each pet', fee, PriceType.full, { ratesubtypeId: 2, optional: 1 });

  const discount = (
    name: string,
    ...ranges: [startday: number, endday: number, percentage: number, flatfee: number][]
  ) =>
    discountTemplates(store).insert({
      customerId,
      name,
      default: 0,
      range: ranges.map(([startday, endday, percentage, flatfee]) => ({ startday, endday, percentage, flatfee })),
    });
  // Days 30 to 89 take off 10 percent, days 90 to 365 take 20. The ranges adjoin without sharing a
  // day.
  const longStay = discount('Long Stay', [30, 89, 10, 0], [90, 365, 20, 0]);
  discount('Full Week', [7, 29, 0, 10]);

  // Cuts the day off the date, so "-17" at its end becomes "-01". Starting from the first of the
  // month keeps the seasons on whole months.
  const month = `${today.toISOString().slice(0, 8)}01`;
  // The end is the day before the month `until`, because a rate includes its end date. If the
  // present month is May, season(-6, 3) runs from 1 November to 31 July, and season(3, 12) begins
  // on 1 August.
  const season = (from: number, until: number) => ({
    startdate: dayPlus(month, { months: from }),
    enddate: dayPlus(month, { months: until, days: -1 }),
  });
  const partner = companies(store).by('companyname', 'Meridian Pharma')[0]!.id;
  for (const room of rooms(store).by('customerId', customerId)) {
    // Rooms without a building are skipped below, as are those whose type has no price.
    const building = findBuilding(store, room)?.valuename;
    const type = roomTypes(store).get(room.roomTypeId ?? 0)?.roomTypeName ?? '';
    // The shared rooms of the Boathouse have no prices, as an example of missing rates.
    if (!building || !nightlyPrices[type] || (building === 'Boathouse' && type === 'Shared Room')) continue;
    // A Studio in Midtown North costs 129 + 20 = 149, and 169 in the later season. In the
    // Boathouse it is 119, then 139.
    const price = nightlyPrices[type] + (surcharges[building] ?? 0);
    const common = { roomId: room.id, stayId: null, ratetemplateId: nightly.id, minStayLength: 2 };
    const rate = { ...nightlyRent, ...billing, ...common };
    const discounttemplateId = building === 'Lighthouse' ? longStay.id : null;
    // These rates are inserted without settleOverlaps, so the seasons themselves must leave no
    // overlap.
    rates(store).insert({ ...rate, ...season(-6, 3), price, discounttemplateId });
    rates(store).insert({ ...rate, ...season(3, 12), price: price + 20, discounttemplateId });
    // The partner's price covers both seasons in one rate: 149 - 15 = 134 for a Studio, also when
    // the usual price has risen to 169.
    if (building === 'Midtown North')
      rates(store).insert({ ...rate, ...season(-6, 12), price: price - 15, companyId: partner });
  }
  // The order matters: the first call gives leases their own rates, by which the second one leaves
  // them out. The third asks for the priced types of a stay, so it comes after both.
  addRentOfLeases(store, today);
  addAgreedRates(store);
  addRentOfOtherStays(store, today);
  itemTemplates(store).insert({
    ...roomCharge,
    invoiceitemtemplatename: 'Extra Bed',
    invoiceitemname: 'Extra Bed',
    ratetypeId: extraBed,
    price: 20,
    // Without the city tax, which is a fixed amount for each night of the room.
    taxratetypeIds: [1, 3],
  });
}

/**
 * Fails at once if the schedule doesn't exist, instead of storing rates without one.
 */
const monthlySchedule = (store: Store) =>
  schedules(store).by('invoiceitemschedulename', 'Monthly, by the calendar')[0]!.id;

/** Adds rates that charge the monthly rent of leased rooms. Existing leases keep their present rent. */
function addRentOfLeases(store: Store, today: Date): void {
  const { id: _id, ...monthlyRent } = itemTemplates(store).by('invoiceitemtemplatename', 'Monthly Rent')[0]!;
  const byRate = { priceFrom: 'rate', priceratetypeId: rent, price: null, pricetypeId: null } as const;
  const invoiceItemTemplateId = itemTemplates(store).insert({
    ...monthlyRent,
    ...byRate,
    invoiceitemtemplatename: 'Rent of the Lease',
  }).id;
  const invoiceItemScheduleId = monthlySchedule(store);
  const linkedOn = dayAfter(today, 0);
  // A lease is recognized by its invoice item named "Rent", whose price type and base price become
  // those of the new rate.
  for (const { stayId, pricetypeId, baseprice: price } of invoiceItems(store).by('invoiceitemname', 'Rent')) {
    const { arrival, departure, roomId } = stays(store).get(stayId!)!;
    // Leases that end today or earlier need no further charges.
    if (departure <= linkedOn) continue;
    const agreed = { customerId, stayId, roomId: null, companyId: null, startdate: arrival, enddate: departure };
    // The rate belongs to the stay, so its roomId is null. It names no template or schedule, as
    // the link below does the billing.
    rates(store).insert({ ...agreed, ratetypeId: rent, pricetypeId, price });
    // Replaces the billing that addSampleRates gave to the rates of this room, including a
    // partner's rate. The stay's own rate isn't found here, because it has no roomId.
    for (const { id } of rates(store).by('roomId', roomId))
      rates(store).update(id, { invoiceItemTemplateId, invoiceItemScheduleId });
    addLink(store, {
      customerId,
      stayId,
      contactId: null,
      assignedguestinstanceId: stayId,
      linkedOn,
      invoiceitemtemplateId: invoiceItemTemplateId,
      invoiceitemscheduleId: invoiceItemScheduleId,
      roomId,
    });
  }
}

/**
 * Who is booked or in the house is billed, too: for the whole stay at the arrival, or month by month. The job for scheduled charges
 * makes those that are due when the server starts.
 */
function addRentOfOtherStays(store: Store, today: Date): void {
  const templateId = (name: string) => itemTemplates(store).by('invoiceitemtemplatename', name)[0]!.id;
  const scheduleId = (name: string) => schedules(store).by('invoiceitemschedulename', name)[0]!.id;
  const linkedOn = dayAfter(today, 0);
  // Looks up each status separately and joins the results, so stays that have ended or were
  // cancelled aren't touched.
  const booked = [StayStatus.reserved, StayStatus.checkedIn].flatMap((status) => stays(store).by('statusFlag', status));
  for (const stay of booked) {
    const { id, arrival, departure } = stay;
    // Stays that already have invoice items are left out, so that the leases aren't linked a
    // second time.
    if (stay.customerId !== customerId || itemsFor(store, id).length || !isBilledForRoom(store, stay)) continue;
    // With a rent rate, the price comes from that rate. Otherwise the fixed "Nightly Room Charge"
    // applies. A stay of 30 nights is charged once at arrival, one of 31 nights by the month.
    const hasRate = pricedTypes(store, stay).includes(rent);
    addLink(store, {
      customerId,
      stayId: id,
      contactId: null,
      assignedguestinstanceId: id,
      linkedOn,
      invoiceitemtemplateId: templateId(hasRate ? 'Rent at the Current Rate' : 'Nightly Room Charge'),
      invoiceitemscheduleId: scheduleId(
        daysBetween(arrival, departure) > 30 ? 'Monthly, by the calendar' : 'Once at arrival',
      ),
    });
  }
}

/** Gives some present guests an agreed price, stored under a financial label. */
function addAgreedRates(store: Store): void {
  // The new label joins the group of an existing one, which must be there.
  const { tagGroupId } = labels(store).by('tagName', 'Booking Source')[0]!;
  // Its rate type and price type must agree with `nightlyRent`, because the agreed rates below are
  // stored with this label's id.
  const label = labels(store).insert({
    customerId,
    tagName: 'Agreed Rent',
    placeholderident: 'agreed_rent',
    tagGroupId,
    order: 9,
    labelViewIds: [],
    moduleId: [ModuleId.stay],
    isguestinstance: 1,
    tagValueTypeId: LabelValueType.text,
    active: 1,
    updateGuestDisplay: 1,
    isFunctionalLabel: 1,
    functionallabeltypeId: 1,
    rateTypeId: rent,
    priceTypeId: PriceType.nightly,
  });
  // Leaves out stays that have a rate already, such as the leases.
  const inHouse = stays(store)
    .by('statusFlag', StayStatus.checkedIn)
    .filter((stay) => stay.customerId === customerId && !rates(store).by('stayId', stay.id).length);
  // Guests in a room without prices need an agreed one.
  const agreeing = inHouse.filter(({ roomId }, place) => place < 8 || !rates(store).by('roomId', roomId).length);
  // `place` counts the chosen guests from 0, so the prices are 115, 120, 125 and so on.
  agreeing.forEach(({ id, arrival, departure }, place) => {
    const agreed = { roomId: null, stayId: id, assignedguestinstanceId: id, startdate: arrival, enddate: departure };
    rates(store).insert({ ...nightlyRent, ...agreed, tagId: label.id, price: 115 + 5 * place });
    // No schedule charges this price, as an example of the hint under "Payments".
    if (place === 1)
      rates(store).insert({ ...nightlyRent, ...agreed, ratetypeId: parking, pricetypeId: PriceType.daily, price: 15 });
  });
}
