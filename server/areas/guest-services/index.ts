import type { Area } from '../../platform/area.ts';
import { addCategories, addFamilies } from './groups.ts';
import { addItems } from './items.ts';
import { addOptions } from './options.ts';
import { addOrdering } from './ordering.ts';
import { addSampleServices } from './sample.ts';

/** The services that guests can order, and the orders that staff place for them. */
export const guestServicesArea: Area = {
  name: 'guest-services',
  setUp(server) {
    for (const add of [addItems, addOptions, addCategories, addFamilies, addOrdering]) add(server);
  },
  sample: addSampleServices,
};
