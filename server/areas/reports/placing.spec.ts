/*
 * Runs the report endpoints on a test server, signed in as demo users with different rights. Most
 * calls are made as the manager through small helpers that place a report, run it again and list
 * the page. All tests share one server and its store, so placements made in one test are still
 * there in the next, and a test that changes other records has to restore them.
 */
import { afterAll, expect, test } from 'vitest';

import type { ReportCatalogueEntry, UserReport } from '../../../src/app/reports/report.model.ts';
import { shownDay, todayOf } from '../../platform/days.ts';
import { startTestServer } from '../../test-client.ts';
import { buildings, listValues } from '../labels/labels.service.ts';

const { server, as, close } = await startTestServer();
afterAll(close);
const manager = as('manager@demo.test');

/**
 * Turns { days: 7 } into [{ placeholder: 'days', selectedvalue: 7 }], the form in which the
 * endpoint expects parameters.
 */
const parameters = (chosen: object) =>
  Object.entries(chosen).map(([placeholder, selectedvalue]: [string, unknown]) => ({ placeholder, selectedvalue }));
/**
 * Returns the whole answer and not only its data, so that tests can also check the status of a
 * refusal.
 */
const place = (reportId: number, chosen = {}, user = manager) =>
  user.call<UserReport>('/reports/saveUserReport', { reportId, reportgroupId: null, parameters: parameters(chosen) });
/**
 * Loads the report by the id of its placement, so the result shows what was stored and not what
 * the request contained.
 */
const run = async ({ lnkreportuserId }: UserReport) =>
  (await manager.call<UserReport>('/reports/getReportForUser', { lnkreportuserId })).data;
const series = ({ datasets }: UserReport) => JSON.parse(datasets!) as { data: number[] }[];
const listed = async (reportgroupId = 0) =>
  (await manager.call<UserReport[]>('/reports/getReportGroupListForUser/', { reportgroupId })).data.map(
    (report) => report.lnkreportuserId!,
  );

test('every chart has a detail table whose rows lead to their records', async () => {
  const { data: catalogue } = await manager.call<ReportCatalogueEntry[]>('/getreportsforcustomer/');
  // One set of values fits every report, because saveUserReport keeps only the parameters that a
  // report has.
  const chosen = { days: 30, months: 3, start: todayOf(server.store, 1) };
  const click = async (reportId: number, params: object[]) =>
    (await manager.call<UserReport & { redirectTo: string }>('/reports/clickThroughReport/', { reportId, params }))
      .data;
  const placed = await Promise.all(catalogue.map(async ({ reportId }) => (await place(reportId, chosen)).data));
  const charts = placed.filter(({ datasets }) => datasets);
  // Five is the number of chart types in the Chart interface, so each type must occur in the
  // catalogue at least once.
  expect(new Set(charts.map(({ reporttypename }) => reporttypename)).size).toBe(5);
  for (const chart of charts) {
    // Clicks the first category with a value other than 0, because an empty category may have no
    // detail rows to follow. For the data [0, 0, 4] this is the third label.
    const label = (JSON.parse(chart.labels!) as string[])[series(chart)[0]!.data.findIndex(Boolean)];
    const own = Object.entries(chosen).map(([name, value]) => ({ label: name, value }));
    const detail = await click(chart.reportId, [{ label }, ...own]);
    const row = Object.entries(detail.tabulardata![0]!).map(([name, value]) => ({ label: name, value }));
    // The second click sends the fields of a detail row and must lead to an address that ends with
    // a record's id.
    expect((await click(detail.reportId, row)).redirectTo, chart.reportname).toMatch(/^\/main\/[a-z/]+\/\d+$/);
  }
});

test('an arrivals report without a first day always begins today', async () => {
  const today = shownDay(todayOf(server.store, 1));
  const { data } = await place(1, { days: 3660 });
  const days = data.tabulardata!.map((row) => String(row['Arrival']));
  // Without this check, an empty table would pass the comparison below.
  expect(days.length).toBeGreaterThan(0);
  // Puts the year first so that days can be compared as text: 01/31/2030 becomes 203001/31.
  const sorted = (day: string) => day.slice(6) + day.slice(0, 5);
  expect(days.every((day) => sorted(day) >= sorted(today))).toBe(true);
});

test('each placed report keeps its own parameters and refuses invalid ones', async () => {
  const [{ data: week }, { data: month }] = [await place(3, { days: 7 }), await place(3, { days: 30 })];
  const changed = await manager.call('/reports/saveUserReport', {
    lnkreportuserId: week.lnkreportuserId,
    grid: {},
    parameters: parameters({ days: 9999 }),
  });
  expect(changed).toMatchObject({ status: 400, error: '"Days" must be 366 or less' });
  // The refused 9999 must not have replaced the 7 of the first placement, and the second placement
  // of the same report must still have its 30.
  expect([series(await run(week))[0]!.data.length, series(await run(month))[0]!.data.length]).toEqual([7, 30]);
});

test('a placed report still shows its building after this has become inactive', async () => {
  const house = buildings(server.store, manager.user.customerId).find(({ valuename }) => valuename === 'Lighthouse')!;
  const { data: placed } = await place(1, { days: 7, building: house.id });
  const offered = async (report: UserReport) =>
    (await run(report))
      .parameters!.find(({ placeholder }) => placeholder === 'building')!
      .parametervalues!.some(({ parametervalue }) => parametervalue === house.id);
  listValues(server.store).update(house.id, { active: 0 });
  const { data: other } = await place(1, { days: 7, building: 'all' });
  // An inactive building is offered only where it is already chosen, so the placement for all
  // buildings must not list it.
  expect([await offered(placed), await offered(other)]).toEqual([true, false]);
  // Makes the building active again for the tests that follow on the same server.
  listValues(server.store).update(house.id, { active: 1 });
});

test('an order that contains only the moved reports is stored, also after a report was removed', async () => {
  await manager.call('/reports/removeUserReport/', { lnkreportuserId: (await listed())[0] });
  const [first, second, third, ...rest] = await listed();
  const reportOrderList = [
    { lnkreportuserId: third, order: 1 },
    { lnkreportuserId: second, order: 2 },
  ];
  await manager.call('/reports/saveReportOrder/', { reportOrderList });
  // The two moved reports take positions 1 and 2, counted from 0, and the others fill the
  // remaining places in their old order.
  expect(await listed()).toEqual([first, third, second, ...rest]);
});

test('users have no access to reports beyond their rights, or to reports placed by colleagues', async () => {
  const newUser = as('new@demo.test');
  expect((await as('contacts@demo.test').call('/getreportsforcustomer/')).data).toEqual([]);
  // The answer is 404 and not 403, so it doesn't reveal that the report exists.
  expect((await place(6, {}, newUser)).status).toBe(404);
  expect(
    (await newUser.call('/reports/clickThroughReport/', { reportId: 7, params: [{ label: 'Not overdue' }] })).status,
  ).toBe(404);
  // This placement belongs to the manager, so its id must be useless to another user on each of
  // these paths.
  const [lnkreportuserId] = await listed();
  for (const path of ['getReportForUser', 'removeUserReport', 'saveUserReport']) {
    expect((await newUser.call(`/reports/${path}`, { lnkreportuserId })).status).toBe(404);
  }
});
