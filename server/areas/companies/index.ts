import type { Area } from '../index.ts';
import { addSampleCompanies } from './sample.ts';

export const companiesArea: Area = {
  name: 'companies',
  setUp() {},
  sample: addSampleCompanies,
};
