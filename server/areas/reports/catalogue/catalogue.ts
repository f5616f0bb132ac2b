import { may } from '../../../../src/app/core/rights.model.ts';
import type { Asker } from '../../../platform/owned.ts';
import type { Report } from '../report.ts';
import { arrivals } from './arrivals.ts';
import { occupancy, outlook } from './occupancy.ts';
import { openInvoices, receivables } from './open-invoices.ts';
import { paymentsReceived } from './payments.ts';
import { revenue } from './revenue.ts';
import { taskSearch, taskStatuses, taskTimes } from './tasks.ts';

/**
 * A new report is a `Report` in this folder and a name here. The reports page and the placeholder inserter then offer it, and
 * texts show its table. Its id is below 100, and that of its detail 100 more.
 */
const catalogue: Report[] = [
  arrivals,
  occupancy,
  outlook,
  revenue,
  paymentsReceived,
  openInvoices,
  receivables,
  taskTimes,
  taskStatuses,
  taskSearch,
];

export const reportsFor = ({ user }: Asker): Report[] => catalogue.filter(({ access }) => may(user, access));

export const findReport = (asker: Asker, id: number): Report | undefined =>
  reportsFor(asker).find(({ reportId }) => reportId === id);
