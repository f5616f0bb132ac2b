import type { Area } from '../index.ts';
import { addSampleLabels } from './sample.ts';

export const labelsArea: Area = {
  name: 'labels',
  setUp() {},
  sample: addSampleLabels,
};
