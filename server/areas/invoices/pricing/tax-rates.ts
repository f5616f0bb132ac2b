/*
 * Works out which tax rates apply to a billed period of a stay. The period is first extended by
 * the night after its last day where that is due, then the stay's room on the first day gives the
 * building address and room type that filter the customer's rates. Each remaining rate is fitted
 * to the period and may drop out there. Other code can start from an item and let its stay be
 * looked up, or use the period extension on its own.
 */
import { PriceType } from '../../../../src/app/invoices/billing-setup.model.ts';
import type { Priced, TaxRate } from '../../../../src/app/invoices/invoice-item.model.ts';
import { dayNumber, isByTime } from '../../../../src/app/invoices/pricing/pricing.model.ts';
import { rateForPeriod } from '../../../../src/app/invoices/pricing/taxes.model.ts';
import type { AddressRecord } from '../../../../src/app/labels/label.model.ts';
import type { Store } from '../../../platform/store.ts';
import { listValues } from '../../labels/labels.service.ts';
import type { Stay } from '../../records/records.service.ts';
import { roomOn } from '../../records/room-nights.service.ts';
import { findBuilding, rooms, roomTypeOf, roomTypes } from '../../rooms/rooms.service.ts';
import { stayFor, type StoredItem } from '../invoices.service.ts';
import { metadata } from '../setup/metadata.ts';
import { taxRates } from '../setup/setup.service.ts';
import { appliesAt } from '../setup/tax-rates.ts';

/** The taxes for a stay's address and room type. A day limit counts from the arrival. */
export function ratesOfStay(store: Store, stay: Stay, billed: Priced): TaxRate[] {
  const period = withLastNight(billed, stay);
  // The guest may change rooms, so the room on the first billed day decides address and room type
  // for the whole period.
  const there = { ...stay, roomId: roomOn(stay, period.startdate ?? stay.arrival) };
  const address = addressOf(store, there);
  const standardType = roomTypes(store).get(roomTypeOf(store, there) ?? 0)?.standardRoomTypeId;
  // An expired rate is left out, so calculating again after the expiry loses it. A rate without
  // room types applies to all of them.
  return taxRates(store)
    .by('customerId', stay.customerId)
    .filter(({ expired, roomTypes }) => !expired && (!roomTypes.length || roomTypes.includes(standardType ?? 0)))
    .filter((rate) => appliesAt(rate, address))
    .flatMap(({ id, taxratetypeId, taxratepercentage, taxratenightly, taxratedaily, taxableThreshold }) => {
      const { taxrateTypeName } = metadata.taxRateTypes.find((type) => type.reftaxratetypeId === taxratetypeId)!;
      const amounts = { taxratepercentage, taxratenightly, taxratedaily, taxableThreshold };
      // With a limit of 2 and an arrival on day 100, this is 102, even for an item that starts
      // later in the stay. No limit, or 0, gives undefined.
      const freeFrom = taxableThreshold ? dayNumber(stay.arrival) + taxableThreshold : undefined;
      return rateForPeriod({ taxrateId: id, taxratetypeId, taxrateTypeName, ...amounts }, period, freeFrom) ?? [];
    });
}

/**
 * Adds the night of the last day if the stay continues after it. Not for nightly prices, which define their nights themselves,
 * nor for a fee of a single day.
 */
export function withLastNight<T extends Priced>(item: T, { departure }: Stay): T {
  const { pricetypeId, startdate, enddate, invoiceenddate } = item;
  const isOneDay = !isByTime(item) && startdate === enddate && !invoiceenddate;
  if (pricetypeId === PriceType.nightly || isOneDay) return item;
  // Dates are ISO strings, so sorting puts the later one second: a last day of 2031-03-15 and a
  // departure on 2031-03-20 give 2031-03-20, while a departure on the last day adds no night.
  return { ...item, invoiceenddate: [enddate!, departure].sort()[1] };
}

export function ratesOfItem(store: Store, item: Omit<StoredItem, 'id'>): TaxRate[] {
  const stay = stayFor(store, item);
  return item.taxable && stay ? ratesOfStay(store, stay, item) : [];
}

/** The address of the room's building, or of the nearest parent building with an address. */
function addressOf(store: Store, stay: Stay): AddressRecord | undefined {
  const room = rooms(store).get(stay.roomId ?? 0);
  let building = findBuilding(store, room);
  // One of city, zip or postal is enough to stop the climb. If no parent is left, the loop ends
  // with undefined and so does the result.
  while (building && !building.address?.city && !building.address?.zip && !building.address?.postal)
    building = listValues(store).get(building.parenttagvalueId ?? 0);
  return building?.address ?? undefined;
}
