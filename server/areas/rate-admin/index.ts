/*
 * Bundles the endpoints of this area: setUp registers them group by group on the server it is
 * given, and sample passes on the function for sample rates.
 */
import type { Area } from '../../platform/area.ts';
import { addDiscounts } from './discounts.ts';
import { addSampleRates } from './sample.ts';
import { addRateTemplates } from './templates.ts';
import { addTimelines } from './timelines.ts';
import { addUnitRates } from './unit-rates.ts';

/** The requests by which staff change rates and discounts. */
export const rateAdminArea: Area = {
  name: 'rate-admin',
  setUp(server) {
    addTimelines(server);
    addUnitRates(server);
    addRateTemplates(server);
    addDiscounts(server);
  },
  sample: addSampleRates,
};
