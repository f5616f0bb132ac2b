import { may } from '../../../../src/app/core/rights.model.ts';
import type { Asker } from '../../../platform/owned.ts';
import type { Report } from '../report.ts';
import { arrivals } from './arrivals.ts';
import { occupancy } from './occupancy.ts';

/** A new report is a file in this folder and a name here. The placeholder inserter then offers it, and texts show its table. */
const catalogue: Report[] = [arrivals, occupancy];

export const reportsFor = ({ user }: Asker): Report[] => catalogue.filter(({ access }) => may(user, access));
