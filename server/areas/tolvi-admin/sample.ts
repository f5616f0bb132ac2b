/*
 * Fills the store with places, tax rates and API access for trying out the super-admin pages. Each
 * entry of `places` becomes one stored place per zip code, and the rates are attached to the ids
 * of those places.
 */
import type { SampleStart } from '../../platform/area.ts';
import type { Server } from '../../platform/server.ts';
import { widgetKeyOf, widgetKeys } from '../booking-widget/widget.service.ts';
import { apiAccess } from './api-access.ts';
import { placeRates, taxPlaces } from './tax-places.ts';

/** State, county, city and zip codes. The last parts may be missing. */
const places = [
  ['DE'],
  ['MA', 'Middlesex', 'Cambridge', '02138', '02139'],
  ['MA', 'Middlesex', 'Concord'],
  ['MA', 'Middlesex', 'Somerville', '02143'],
  ['MA', 'Suffolk', 'Boston', '02108', '02110', '02116'],
  ['MA', 'Suffolk', 'Revere', '02151'],
  ['NY', 'Kings', 'Brooklyn', '11201', '11211'],
  ['NY', 'New York', 'New York', '10001', '10004', '10019'],
  ['NY', 'Westchester', 'Yonkers', '10701'],
];
const stateTaxes: Record<string, number> = { MA: 0.057, NY: 0.04 };

export function addSampleOperations({ store }: Server, { today }: SampleStart): void {
  // The first day is in the past, so `findCurrentRate` finds these rates at once.
  const startDate = `${today.getUTCFullYear() - 1}-01-01`;
  const empty = { taxratenightly: null, taxratedaily: null, taxableThreshold: null, startDate };
  // Missing parts become null. The entry with only "DE" gives one place without county, city or
  // zip, while Cambridge with its two zip codes gives two places.
  for (const [state = '', county = null, city = null, ...zips] of places) {
    for (const zip of zips.length ? zips : [null]) {
      const { id: placeId } = taxPlaces(store).insert({ state, county, city, zip });
      const taxratepercentage = stateTaxes[state];
      // Concord has no zip code and "DE" has no entry in `stateTaxes`, so both are places without
      // a rate.
      if (zip && taxratepercentage)
        placeRates(store).insert({ ...empty, placeId, taxratetypeId: 1, taxratepercentage });
      // These places get a second rate of another type, beside the one for the state.
      if (city === 'New York')
        placeRates(store).insert({
          ...empty,
          placeId,
          taxratetypeId: 3,
          taxratepercentage: 0.05875,
          taxableThreshold: 30,
        });
    }
  }

  apiAccess(store).insert({ customerId: 1, extensionActive: true, bookingWidgetActive: true });
  // One customer was created as a copy of another, including its key.
  widgetKeys(store).update(widgetKeyOf(store, 3).id, { customerKey: widgetKeyOf(store, 2).customerKey });
}
