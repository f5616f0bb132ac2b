/*
 * Creates two sample pivot reports and then fills the report tabs of three demo users with pivot
 * and computed reports. The pivot reports come first, because a placement refers to its report by
 * id. The demo users must already be in the store, since they are looked up by username.
 */
import { newDefinition, type Slice } from '../../../src/app/reports/pivot.model.ts';
import { addOptions, ReportShareStatus } from '../../../src/app/reports/report.model.ts';
import { users } from '../../platform/accounts.ts';
import { pivotDataPath } from '../../platform/credentials.ts';
import type { Server } from '../../platform/server.ts';
import { arrivals } from './catalogue/arrivals.ts';
import { occupancy, outlook } from './catalogue/occupancy.ts';
import { openInvoices, receivables } from './catalogue/open-invoices.ts';
import { paymentsReceived } from './catalogue/payments.ts';
import { revenue } from './catalogue/revenue.ts';
import { taskStatuses, taskTimes } from './catalogue/tasks.ts';
import type { Chosen } from './report.ts';
import { firstPivotId, pivotReports, place, reportGroups } from './stored.ts';

const fields = (...names: string[]) => names.map((uniqueName) => ({ uniqueName }));

/**
 * The order matters: it determines the ids, 1001 and 1002, and which report is taken as `nights`
 * and which as `charges` below.
 */
const pivots = [
  {
    reportname: 'Nights by Building',
    description: 'Booked nights by building, room type and month of arrival',
    level: 'Stays',
    sharestatusId: ReportShareStatus.report,
    slice: {
      rows: fields('Building', 'Room Type'),
      columns: fields('Arrival Month'),
      measures: [{ uniqueName: 'Nights', aggregation: 'sum' }],
      reportFilters: [{ uniqueName: 'Stay Status', filter: { members: ['Reserved', 'Checked In', 'Checked Out'] } }],
    } satisfies Slice,
  },
  {
    reportname: 'Charges by Invoice Status',
    description: 'What is paid, open and not yet invoiced',
    level: 'Charges',
    sharestatusId: ReportShareStatus.template,
    slice: {
      rows: fields('Invoice Status', 'Rate Type'),
      measures: fields('Price', 'Tax', 'Total').map((field) => ({ ...field, aggregation: 'sum' })),
    } satisfies Slice,
  },
];

export function addSampleReports({ store }: Server): void {
  const [admin, manager, frontDesk] = ['admin', 'manager', 'frontdesk'].map(
    (name) => users(store).by('username', `${name}@demo.test`)[0]!,
  );
  const { customerId } = admin!;
  // `level` and `slice` are taken out of the stored record and go into `levels` and the
  // definition. For a customer with id 1, the first report gets the data name 'stays_1'.
  const [nights, charges] = pivots.map(({ level, slice, ...report }, index) =>
    pivotReports(store).insert({
      ...report,
      id: firstPivotId + index,
      customerId,
      userId: admin!.id,
      levels: [level],
      definition: {
        ...newDefinition(pivotDataPath, `${level.toLowerCase()}_${customerId}`, 'compact'),
        formats: [{ thousandsSeparator: ',', textAlign: 'right' }],
        slice,
      },
      templateId: null,
      sharedWith: [manager!.id],
    }),
  );

  for (const user of [admin!, manager!, frontDesk!]) {
    const asker = { store, user };
    // Returns a function that adds reports to the end of one tab, so the order of the calls is the
    // order in the tab. Without a name no group is created, and the reports go to the general tab.
    const tab = (reportgroupname?: string) => {
      const group = reportgroupname
        ? reportGroups(store).insert({ customerId, userId: user.id, reportgroupname })
        : null;
      return ({ reportId }: { reportId: number }, chosen: Chosen = {}, title = '') =>
        place(asker, { reportId, reportgroupId: group?.id ?? null, chosen, title, grid: addOptions });
    };
    const general = tab();
    general(outlook, { days: 60 });
    general(occupancy);
    general(arrivals, { days: 14 });
    // The front desk gets no named tabs and no pivot report, which is also not shared with them.
    if (user === frontDesk) {
      general(paymentsReceived, { days: 7 });
      continue;
    }
    general({ reportId: nights!.id }, {}, nights!.reportname);

    const finance = tab('Finance');
    finance(revenue, { months: 3 });
    finance(paymentsReceived, { days: 30 });
    finance(receivables);
    finance(openInvoices);
    // The manager can reach this report too, as it is shared with them, but only the admin has it
    // placed in a tab.
    if (user === admin) finance({ reportId: charges!.id }, {}, charges!.reportname);

    const operations = tab('Operations');
    operations(taskStatuses);
    operations(taskTimes, { days: 30 });
  }
}
