/*
 * Answers a request for one page of the rate grid: the units of one type, collected per building
 * and split into groups whose rates share company and period. groupRates picks and sorts the
 * buildings, groupsOf forms the groups of each, and listed turns a group into its part of the
 * reply. Periods are compared and sorted as year-month-day strings, and become day numbers only
 * for counting nights.
 */
import { dayNumber } from '../../../src/app/invoices/pricing/pricing.model.ts';
import type { Rate, RateFilter, RateGroup, RateLocation, RatePage } from '../../../src/app/rates/rate.model.ts';
import { atNoon } from '../../platform/days.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field, type FieldsOf } from '../../platform/fields.ts';
import { compareNames } from '../../platform/lists.ts';
import type { Store } from '../../platform/store.ts';
import { buildings, buildingWithParts, listValues, type StoredListValue } from '../labels/labels.service.ts';
import { rates, type StoredRate } from '../rates/rates.service.ts';
import { isBooked, stays } from '../records/records.service.ts';
import { type House, houseOf, nightsHeld } from '../records/room-nights.service.ts';
import { roomTypes, type Room } from '../rooms/rooms.service.ts';
import { checkTimeFrame, timeFrame } from './rate-fields.ts';
import { unitsByBuilding } from './units.ts';

export const gridRequest = {
  ratetypeId: field.id().titled('Rate Type'),
  ratesubtypeId: field.id().optional(),
  pricetypeId: field.id().titled('Price Type'),
  roomTypeId: field.id().titled('Unit Type'),
  ...timeFrame,
  countryId: field.id().optional(),
  state: field.text(200).optional(),
  cities: field.list(field.text(200)),
  buildings: field.list(field.id()),
  companyId: field.id().optional(),
  baseroom: field.flag(),
  items: field.wholeNumber(1, 10_000).or(20),
  offset: field.wholeNumber().or(0),
} satisfies FieldsOf<RateFilter, 'savedguestfiltername'>;

type Filter = Call<typeof gridRequest>['sent'];

/** Rates with the same company and period, each with its unit. A group without rates contains the units that have none. */
interface Group {
  building: StoredListValue;
  units: Room[];
  /**
   * Runs parallel to units: the rate at a place belongs to the unit at the same place. A unit with
   * two fitting rates of the same company and period is therefore entered twice.
   */
  rates: StoredRate[];
}

export function groupRates(call: Call<typeof gridRequest>): RatePage {
  const { store, customer, sent: filter } = call;
  checkTimeFrame(filter);
  const units = unitsByBuilding(call, filter.roomTypeId);
  const chosen = new Set(filter.buildings.flatMap((id) => buildingWithParts(store, customer.id, id)));
  // The check for an entry in units is what makes units.get(building.id)! hold further down. An
  // empty choice of buildings means no restriction.
  const groups = buildings(store, customer.id)
    .filter(({ id }) => units.has(id) && (!chosen.size || chosen.has(id)))
    .filter((building) => isAt(placeOf(store, building), filter))
    .sort((a, b) => compareNames(a.valuename, b.valuename))
    .flatMap((building) => {
      // With baseroom set, only units remain that are the base of the building or of the unit
      // type. If none remains, the building adds no group at all.
      const bases = [building.baseRoomId, roomTypes(store).get(filter.roomTypeId)?.roomTypeBaseId];
      const own = units.get(building.id)!.filter(({ id }) => !filter.baseroom || bases.includes(id));
      own.sort((a, b) => compareNames(a.LocationNumber, b.LocationNumber));
      return groupsOf(store, building, own, filter);
    });
  const house = houseOf(call);
  // The page is cut before listed runs, so occupancy is worked out only for groups that are shown.
  // Offset 40 with 20 items takes groups 41 to 60, while totalCount still covers all of them.
  return {
    allGroups: groups.slice(filter.offset, filter.offset + filter.items).map((group) => listed(house, group, filter)),
    totalCount: groups.length,
  };
}

/** The place of a building: its own address, or that of the nearest parent building with an address. */
export function placeOf(store: Store, building: StoredListValue): RateLocation {
  // A country alone doesn't count as an address: the search moves on to the parent, and the
  // building's own country is used only if no parent is found.
  const { state, city, countryId } = building.address ?? {};
  const parent = state || city ? undefined : listValues(store).get(building.parenttagvalueId ?? 0);
  return parent ? placeOf(store, parent) : { state: state || null, city: city || null, countryId: countryId ?? null };
}

const isAt = ({ state, city, countryId }: RateLocation, filter: Filter): boolean =>
  (!filter.countryId || filter.countryId === countryId) &&
  (!filter.state || filter.state === state) &&
  (!filter.cities.length || filter.cities.includes(city ?? ''));

/**
 * Both ends of a period are included, so a rate that ends on 06-30 fits a filter that starts on
 * 06-30.
 */
const fits = (rate: StoredRate, filter: Filter): boolean =>
  rate.ratetypeId === filter.ratetypeId &&
  rate.pricetypeId === filter.pricetypeId &&
  (!filter.ratesubtypeId || rate.ratesubtypeId === filter.ratesubtypeId) &&
  (!filter.companyId || rate.companyId === filter.companyId) &&
  rate.startdate <= filter.enddate &&
  rate.enddate >= filter.startdate;

/**
 * Finds the group of a rate by start date first, then by end date and company. Units with no
 * fitting rate form one last group with an empty rates list.
 */
function groupsOf(store: Store, building: StoredListValue, units: Room[], filter: Filter): Group[] {
  const byStart = new Map<string, Group[]>();
  const unpriced = units.filter((unit) => {
    const found = rates(store)
      .by('roomId', unit.id)
      .filter((rate) => fits(rate, filter));
    for (const rate of found) {
      let starting = byStart.get(rate.startdate);
      if (!starting) byStart.set(rate.startdate, (starting = []));
      // A new group gets its first rate before the next search, so rates[0]! holds.
      let group = starting.find(
        ({ rates }) => rates[0]!.enddate === rate.enddate && rates[0]!.companyId === rate.companyId,
      );
      if (!group) starting.push((group = { building, units: [], rates: [] }));
      group.units.push(unit);
      group.rates.push(rate);
    }
    return !found.length;
  });
  // Sorting the keys as strings gives the order of time. Groups with the same start stay in the
  // order in which the sorted units brought them up.
  const priced = [...byStart.keys()].sort().flatMap((start) => byStart.get(start)!);
  return unpriced.length ? [...priced, { building, units: unpriced, rates: [] }] : priced;
}

function listed(house: House, { building, units, rates }: Group, filter: Filter): RateGroup {
  const { store } = house;
  const [first] = rates;
  const { startdate, enddate } = first ?? filter;
  // The part of the period inside the filter, with until as the day after the last one. For a
  // filter from 01-01 to 01-10 and a rate for the whole year, until is 01-11, which gives 10
  // nights.
  const seen = {
    from: Math.max(dayNumber(startdate), dayNumber(filter.startdate)),
    until: Math.min(dayNumber(enddate), dayNumber(filter.enddate)) + 1,
  };
  const individual = units.map((unit, place): Rate => ({
    ...listedRate(rates[place]),
    customertabletId: unit.id,
    locationNumber: unit.LocationNumber,
    occupancy: occupancyOf(house, unit, seen),
  }));
  // In a group without rates, every returns true without calling its function, so first! isn't
  // read while it is undefined.
  const isShared = (name: 'price' | 'discounttemplateId') => rates.every((rate) => rate[name] === first![name]);
  // Where the rates differ, the template becomes null and the price is left out. Occupancy is the
  // mean over the units: 50 and 0 give 0.5 / 2, shown as 25.
  const common = {
    building: { tagvalueId: building.id, valuename: building.valuename },
    roomTypeName: roomTypes(store).get(filter.roomTypeId)?.roomTypeName,
    unitCount: units.length,
    occupancy: percent(individual.reduce((all, { occupancy }) => all + occupancy!, 0) / 100 / units.length),
    companyId: first?.companyId ?? ('' as const),
    startdate: atNoon(startdate),
    enddate: atNoon(enddate),
    rateIds: rates.map(({ id }) => id),
    discountTemplate: { discounttemplateId: (isShared('discounttemplateId') && first?.discounttemplateId) || null },
    ...(first && isShared('price') && { price: first.price }),
  };
  return { group: { common, individual } };
}

const listedRate = (rate: StoredRate | undefined): Rate => ({
  companyId: rate?.companyId ?? '',
  discountTemplate: { discounttemplateId: rate?.discounttemplateId ?? null },
  ...(rate && {
    rateId: rate.id,
    price: rate.price,
    minBookingWindow: rate.minBookingWindow ?? null,
    maxBookingWindow: rate.maxBookingWindow ?? null,
    minStayLength: rate.minStayLength ?? null,
    maxDownDays: rate.maxDownDays ?? null,
    invoiceItemTemplateId: rate.invoiceItemTemplateId ?? null,
    invoiceItemScheduleId: rate.invoiceItemScheduleId ?? null,
  }),
});

/**
 * Turns a share into a percentage with two decimals: 1/3 becomes 3333.33, then 3333, then 33.33.
 */
const percent = (share: number) => Math.round(share * 10_000) / 100;

/** The percentage of nights that are booked. A night with two stays counts once. */
function occupancyOf(house: House, unit: Room, { from, until }: { from: number; until: number }): number {
  const booked = stays(house.store)
    .by('roomId', unit.id)
    .filter(isBooked)
    .flatMap((stay) => nightsHeld(house, stay))
    .map(({ start, end }) => ({ start: dayNumber(start), end: Math.min(dayNumber(end), until) }))
    .sort((a, b) => a.start - b.start);
  // Nights before counted are already dealt with, which is why the list must be sorted by start.
  // With from at 01-01 and until at 01-11, a stay until 01-06 adds 5 nights; another from 01-03 to
  // 01-06 adds 0, so the result is 50.
  let [nights, counted] = [0, from];
  for (const { start, end } of booked) {
    nights += Math.max(0, end - Math.max(start, counted));
    counted = Math.max(counted, end);
  }
  return percent(nights / (until - from));
}
