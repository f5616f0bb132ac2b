import type { Area } from '../../platform/area.ts';
import { addOrdering } from './ordering.ts';
import { addSampleServices } from './sample.ts';

/** The catalogue of what guests can order, and the orders that staff place for them. */
export const servicesArea: Area = { name: 'services', setUp: addOrdering, sample: addSampleServices };
