import type { ReportGridPosition, ReportRow, UserReport } from './report.model';

export interface ChartSeries {
  label?: string;
  /** A value for each category, or points with their own labels. */
  data: (number | string | null | { label?: string; x?: unknown; y?: unknown })[];
}

export interface TableOptions {
  /** The columns that contain amounts of money. */
  moneyColumns?: string[];
  totals?: ReportRow;
}

/** A computed report, as cards and the drill-down dialog show it. */
export interface ShownReport extends Omit<UserReport, 'clickableColumns' | 'options'> {
  hasChild?: number | null;
  clickableColumns: string[];
  data: { datasets: ChartSeries[] | null; labels: string[] | null; tabledata?: ReportRow[] | null };
  /** The options of the chart or the table. */
  options: TableOptions & Record<string, unknown>;
  type: string | undefined;
  /** When the report was loaded, as ISO 8601 text. */
  updated: string;
}

export interface ReportCardModel extends Pick<UserReport, 'reportId' | 'lnkreportuserId' | 'reportgroupId'> {
  report: ShownReport;
  grid: ReportGridPosition & { dragHandle: string; minRows: number; minCols: number };
}

const parsed = <T>(text: string | null | undefined): T | null => (text ? (JSON.parse(text) as T) : null);

export function cardModel(reply: UserReport): ReportCardModel {
  const { datasets, labels, tabulardata, options, clickableColumns, grid, ...report } = reply;
  return {
    reportId: reply.reportId,
    lnkreportuserId: reply.lnkreportuserId,
    reportgroupId: reply.reportgroupId,
    report: {
      ...report,
      reportName: reply.reportname,
      hasChild: reply.childReportId,
      clickableColumns: clickableColumns ? clickableColumns.split(',') : [],
      data: { datasets: parsed(datasets), labels: parsed(labels), tabledata: tabulardata },
      options: { ...parsed<object>(options), responsive: true, maintainAspectRatio: false },
      type: chartType(reply.reporttypename),
      updated: new Date().toISOString(),
    },
    grid: { ...grid, dragHandle: '.move-drag', minRows: 1, minCols: 1 },
  };
}

/**
 * Converts the name of a chart type into the key of `kinds`. "Horizontal Bar Chart" becomes "horizontalBar", but "Horizontal
 * Bar" becomes "horizontal bar".
 */
export function chartType(reporttypename: string | null | undefined): string | undefined {
  if (!reporttypename) return undefined;
  const [kind = '', ...cut] = reporttypename.toLowerCase().split(' c');
  return cut.length ? kind.replace(/[ _-]+([a-z\d])/g, (_run, first: string) => first.toUpperCase()) : kind;
}
