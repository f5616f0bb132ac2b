import type { Area } from '../index.ts';
import { addSampleRecords } from './sample.ts';

export const recordsArea: Area = {
  name: 'records',
  setUp() {},
  sample: addSampleRecords,
};
