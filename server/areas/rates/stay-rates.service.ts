import { may } from '../../../src/app/core/session/rights.model.ts';
import { dayNumber } from '../../../src/app/invoices/pricing/pricing.model.ts';
import type { LabelValue } from '../../../src/app/labels/label.model.ts';
import { ratesClash } from '../../../src/app/rates/rate.model.ts';
import { minus, product, shownMoney } from '../../../src/app/shared/money/money.model.ts';
import { dayPlus, daysBetween, todayOf } from '../../platform/days.ts';
import type { Asker } from '../../platform/owned.ts';
import type { Store } from '../../platform/store.ts';
import { companies } from '../companies/companies.service.ts';
import { priceTypeName } from '../core/rate-types.service.ts';
import { contactOf, type Stay } from '../records/records.service.ts';
import { roomsInTurn } from '../records/room-nights.service.ts';
import { findBuilding, rooms } from '../rooms/rooms.service.ts';
import { giveWay } from './overlaps.service.ts';
import { discountTemplates, rates, unitDiscounts, type StoredRate } from './rates.service.ts';

/**
 * The rates that a stay pays for a rate type. If two are valid on the same day, the first in the list counts. The order:
 *
 *  1. Rates that were agreed for the stay, the newest first. But those for the assigned guest come before all others, and those
 *     for another company than the guest's come last.
 *  2. The room's rates minus the discount. Those for the guest's company come first.
 */
export function ratesForStay(store: Store, stay: Stay, ratetypeId: number, assignedId?: number | null): StoredRate[] {
  const { companyId } = contactOf(store, stay);
  const isIncome = (rate: StoredRate) => rate.ratetypeId === ratetypeId && !rate.isExpense;
  const isForOthers = (rate: StoredRate) => Boolean(rate.companyId) && rate.companyId !== companyId;
  const forAll = (rate: StoredRate) => Number([stay.id, null].includes(rate.assignedguestinstanceId || null));
  const own = rates(store)
    .by('stayId', stay.id)
    .filter(
      (rate) =>
        isIncome(rate) && (!rate.assignedguestinstanceId || rate.assignedguestinstanceId === (assignedId ?? stay.id)),
    )
    .sort((a, b) => forAll(a) - forAll(b) || Number(isForOthers(a)) - Number(isForOthers(b)) || b.id - a.id);
  // Each night has the price of the room in which the guest sleeps.
  const listed = roomsInTurn(stay)
    .flatMap(({ roomId, start, end }) =>
      rates(store)
        .by('roomId', roomId ?? 0)
        .filter((rate) => isIncome(rate) && !isForOthers(rate) && rate.startdate < end && start <= rate.enddate)
        .map((rate) => ({
          ...rate,
          startdate: rate.startdate < start ? start : rate.startdate,
          enddate: rate.enddate < end ? rate.enddate : dayPlus(end, { days: -1 }),
        })),
    )
    .sort((a, b) => Number(!a.companyId) - Number(!b.companyId));
  return [...own, ...listed.map((rate) => ({ ...rate, price: discounted(store, rate, stay) }))];
}

/** Call it before a merge: the agreed prices of the remaining stay continue, whatever company they were for. */
export function leavePrices(store: Store, mergedId: number, targetId: number): void {
  const meant = ({ assignedguestinstanceId: forId = null, ...rate }: StoredRate) => ({
    ...rate,
    companyId: null,
    assignedguestinstanceId: forId === mergedId || forId === targetId ? null : forId,
  });
  for (const agreed of rates(store).by('stayId', targetId)) {
    const others = rates(store).by('stayId', mergedId);
    for (const other of others.filter((rate) => ratesClash(meant(agreed), meant(rate)))) giveWay(store, other, agreed);
  }
}

export const ratePayors = (store: Store, stay: Stay, ratetypeId: number): number[] =>
  rates(store)
    .by('stayId', stay.id)
    .flatMap((rate) => (rate.ratetypeId === ratetypeId && !rate.isExpense && rate.payorId) || []);

export const rateOn = (found: StoredRate[], day: string): StoredRate | undefined =>
  found.find(({ startdate, enddate }) => startdate <= day && day <= enddate);

/** The rate for this day, or else the one whose period is closest to it. */
export function rateNear(found: StoredRate[], day: string): StoredRate | undefined {
  const away = ({ startdate, enddate }: StoredRate) =>
    Math.max(0, dayNumber(startdate) - dayNumber(day), dayNumber(day) - dayNumber(enddate));
  return found.toSorted((a, b) => away(a) - away(b))[0];
}

/** The price of a room's rate minus the discount: the one for the length of the stay or the company's, whichever is larger. */
function discounted(store: Store, rate: StoredRate, stay: Stay): number {
  const discount = Math.max(lengthDiscount(store, rate, stay), companyDiscount(store, rate, stay));
  return discount ? Math.max(0, minus(rate.price, discount)) : rate.price;
}

/**
 * The discount for the length of a stay. The template comes from the rate, or else the unit, the building, or the default. The
 * number of nights selects the range.
 */
function lengthDiscount(store: Store, rate: StoredRate, stay: Stay): number {
  const room = rooms(store).get(rate.roomId!)!;
  const id =
    rate.discounttemplateId ??
    unitDiscounts(store).by('roomId', room.id)[0]?.discounttemplateId ??
    findBuilding(store, room)?.discounttemplateId;
  const own = discountTemplates(store).by('customerId', rate.customerId);
  const template = own.find((template) => template.id === id) ?? own.find((template) => template.default);
  const nights = daysBetween(stay.arrival, stay.departure);
  const range = template?.range.find(({ startday, endday }) => startday! <= nights && nights <= endday!);
  return range ? range.flatfee || percentOf(rate, range.percentage) : 0;
}

/** The company's discount. A rate for the company itself is an agreed price, so it gets no further discount. */
function companyDiscount(store: Store, rate: StoredRate, stay: Stay): number {
  const company = companies(store).get(contactOf(store, stay).companyId ?? 0);
  if (rate.companyId || !company?.discountRateTypes?.includes(rate.ratetypeId)) return 0;
  return percentOf(rate, Number(company.discountAmount));
}

const percentOf = ({ price }: StoredRate, percentage: number): number => product([price, percentage], { per: 100 });

/** Adds a text with the present rate to each financial label of a stay. */
export function withFinancialValues({ store, user }: Asker, stay: Stay, values: LabelValue[]): LabelValue[] {
  const labelled = may(user, 'invoices')
    ? rates(store)
        .by('stayId', stay.id)
        .filter(({ tagId }) => tagId)
    : [];
  const worded = [...Map.groupBy(labelled, ({ tagId }) => tagId!)].map(([tagId, found]): LabelValue => {
    const { price, pricetypeId } = rateNear(found, todayOf(store, stay.customerId))!;
    const functionalValue = `${shownMoney(price)} ${priceTypeName(pricetypeId)}`;
    return {
      ...values.find((value) => value.tagId === tagId),
      tagId,
      functionalValue,
      customerguestinstanceId: stay.id,
    };
  });
  return [...values.filter((value) => !worded.some(({ tagId }) => tagId === value.tagId)), ...worded];
}
