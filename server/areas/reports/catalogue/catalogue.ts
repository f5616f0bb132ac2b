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
 * What counts or adds up stays, charges or tasks needs no code: "Create a new report" on the reports page does it.
 * Any other report is a `Report` in this folder and a name here. The reports page and the placeholder inserter then offer it,
 * and texts show its table. Its id is below 100, that of its detail 100 more, and those of its parameters begin with its own.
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
