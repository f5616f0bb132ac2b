import { may } from '../../../../src/app/core/session/rights.model.ts';
import type { Asker } from '../../../platform/owned.ts';
import type { Report } from '../report.ts';
import { arrivals } from './arrivals.ts';
import { occupancy, outlook } from './occupancy.ts';
import { openInvoices, receivables } from './open-invoices.ts';
import { paymentsReceived } from './payments.ts';
import { revenue } from './revenue.ts';
import { taskSearch, taskStatuses, taskTimes } from './tasks.ts';

/**
 * All computed reports. To add one, create a `Report` in this folder and add it here. The reports page and the placeholder
 * dialog then offer it. Its id is below 100, the id of its detail report is 100 higher, and the ids of its parameters begin
 * with its own id. Reports that only count or add up stays, charges or tasks need no code: users create them with "Create a new
 * report".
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
