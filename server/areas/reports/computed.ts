/*
 * Converts computed reports into the fields of a UserReport: the head, the parameters, and the
 * figures as a table or a chart. figuresOf runs the report and chooses the form by whether it has
 * a chart. clickThrough looks up the clicked report or detail among those that the user may see,
 * and answers with an address or with the table of the detail. Labels, datasets and options are
 * sent as JSON text, but the rows of a table stay objects.
 */
import { may } from '../../../src/app/core/session/rights.model.ts';
import { ReportFramework, type UserReport } from '../../../src/app/reports/report.model.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field, read } from '../../platform/fields.ts';
import type { Asker } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import { reportsFor } from './catalogue/catalogue.ts';
import {
  type Chart,
  type Chosen,
  isDependent,
  type Link,
  type Report,
  type ReportTable,
  sentParameter,
  totalsOf,
} from './report.ts';

// Turns the computed reports into the form in which the console gets them.

export const computedHead = ({ reportId, reportname, reportdescription }: Report) => ({
  reportId,
  reportname,
  reportdescription,
  reportframeworkId: ReportFramework.computed,
});

/** The report without its data. */
export const computedReport = (asker: Asker, report: Report, chosen: Chosen): UserReport => ({
  ...computedHead(report),
  ...linkFields(asker, report.link),
  reporttypename: report.chart?.reporttypename ?? 'Table',
  childReportId: report.detail?.reportId ?? null,
  parameters: report.parameters
    // The console requires a value for each parameter that it gets. So dependent parameters without a value are left out.
    .filter((parameter) => chosen[parameter.placeholder] || !isDependent(parameter, report.parameters))
    .map((parameter) => ({
      ...sentParameter(asker, parameter, chosen),
      selectedvalue: chosen[parameter.placeholder] ?? parameter.selectedvalue,
    })),
});

export function figuresOf(asker: Asker, report: Report, chosen: Chosen): Partial<UserReport> {
  const table = report.compute(asker, chosen);
  return report.chart ? chartFields(table, report.chart) : tableFields(table);
}

/**
 * The values stay unread because their kind depends on the report. They are read later, by the
 * link below or by the computation of the detail.
 */
export const clickRequest = {
  reportId: field.id().like(2),
  params: field.list({ label: field.exactText().or(''), value: field.unread() }, 200),
};

/**
 * Opens the detail of a clicked figure. After a click on a chart, the first parameter is the category. After a click on a
 * table, the parameters begin with the fields of the row. Those of the report follow.
 */
export function clickThrough(call: Call<typeof clickRequest>): UserReport | { redirectTo: string } {
  const { reportId, params } = call.sent;
  // If a label occurs twice, the last value wins, so a parameter of the report replaces a field of
  // the row with the same name.
  const chosen: Chosen = Object.fromEntries(params.map(({ label, value }) => [label, value]));
  // Details are searched as well, because their tables can be clicked too. They come from the
  // reports that the user may see, so each detail has the same access as its report.
  const clicked: Pick<Report, 'detail' | 'link'> | undefined = reportsFor(call)
    .flatMap((report) => [report, ...(report.detail ? [report.detail] : [])])
    .find((report) => report.reportId === reportId);
  if (clicked?.link) {
    // Each mark is filled with the field of the same name, read as an id: a stayId of 42 turns
    // /main/records/guest/{stayId} into /main/records/guest/42.
    const valueOf = (name: string) => String(read(call, field.id(), chosen[name], name));
    return { redirectTo: clicked.link.urlTemplate.replace(/\{(\w+)\}/g, (_mark, name: string) => valueOf(name)) };
  }
  // An id that doesn't exist and a report that the user may not see get the same answer.
  if (!clicked?.detail) throw new Refusal(404, "This report doesn't exist");
  const { detail } = clicked;
  // The label of the first parameter is the category, and its value isn't used for it.
  const category = params[0]?.label ?? '';
  return {
    reportId: detail.reportId,
    reportname: `${detail.reportname}: ${category}`,
    reportframeworkId: ReportFramework.computed,
    reporttypename: 'Table',
    parameters: [],
    ...linkFields(call, detail.link),
    ...tableFields(detail.compute(call, category, chosen)),
  };
}

/**
 * Without the right to the target, no fields are added, so the console gets the table without a
 * clickable column.
 */
const linkFields = ({ user }: Asker, link: Link | undefined) =>
  link && may(user, link.access) ? { urlTemplate: link.urlTemplate, clickableColumns: link.column } : {};

const tableFields = (table: ReportTable) => ({
  labels: JSON.stringify(table.labels),
  options: JSON.stringify({ moneyColumns: table.moneyColumns, totals: totalsOf(table) }),
  tabulardata: table.tabulardata,
});

/**
 * Number formats in the form of Intl.NumberFormat. Whole amounts lose their zeros, so 1200 becomes
 * $1,200, but 12.5 stays $12.50. The percent format uses the style "unit" because the figures
 * already run to 100, and the style "percent" would multiply them by 100 again.
 */
const unitFormats = {
  money: {
    style: 'currency',
    currency: 'USD',
    trailingZeroDisplay: 'stripIfInteger',
    minimumFractionDigits: 2,
    maximumFractionDigits: 2,
  },
  percent: { style: 'unit', unit: 'percent' },
};

function chartFields({ labels, tabulardata }: ReportTable, { reporttypename, axis, unit, series }: Chart) {
  // The first label names the categories. The others become the series, unless the chart names its
  // own.
  const [category = '', ...others] = labels;
  const categories = { title: { display: true, text: category } };
  // Figures without a unit get ticks without decimals. Shares always have an axis up to 100, so
  // that charts can be compared.
  const figures = {
    title: { display: true, text: axis },
    ticks: unit ? { format: unitFormats[unit] } : { precision: 0 },
    ...(unit === 'percent' && { max: 100 }),
  };
  // Horizontal bars swap the two axes, and a polar chart has only a radial one. All other types
  // use the last pair.
  const scales = {
    'Horizontal Bar Chart': { x: figures, y: categories },
    'Polar Area Chart': { r: figures },
  }[reporttypename as string] ?? { x: categories, y: figures };
  return {
    labels: JSON.stringify(tabulardata.map((row) => row[category])),
    datasets: JSON.stringify(
      (series ?? others).map((label) => ({ label, data: tabulardata.map((row) => row[label]) })),
    ),
    options: JSON.stringify({ scales }),
  };
}
