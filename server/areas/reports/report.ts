import type { Access } from '../../../src/app/core/session/rights.model.ts';
import type { ParameterChoice, ReportParameter } from '../../../src/app/reports/report.model.ts';
import { sum } from '../../../src/app/shared/money/money.model.ts';
import { type Field, field, read } from '../../platform/fields.ts';
import type { Asker } from '../../platform/owned.ts';

/** The chosen parameter values by the parameters' `placeholder`, not validated yet. */
export type Chosen = Record<string, unknown>;

export interface Parameter extends Omit<ReportParameter, 'parametervalues'> {
  /** The choices of a select parameter. They may depend on other chosen values. */
  choices?(asker: Asker, chosen: Chosen): ParameterChoice[];
  /** Whether a dependent parameter is shown. This may depend on other chosen values. */
  applies?(asker: Asker, chosen: Chosen): boolean;
}

export interface ReportTable {
  /** The column names, in order. */
  labels: string[];
  /** The rows. They may have more fields than columns, such as ids for links. */
  tabulardata: Record<string, string | number>[];
  /** The columns that hold amounts. */
  moneyColumns?: string[];
}

/** The row with the totals of all amounts. Undefined if there are no amounts or fewer than two rows. */
export function totalsOf({
  labels,
  tabulardata,
  moneyColumns = [],
}: ReportTable): ReportTable['tabulardata'][number] | undefined {
  if (!moneyColumns.length || tabulardata.length < 2) return undefined;
  const sums = moneyColumns.map((name) => [name, sum(tabulardata.map((row) => row[name]))]);
  return { [labels[0]!]: 'Total', ...(Object.fromEntries(sums) as Record<string, number>) };
}

/** How to draw a table as a chart. The first column has the categories, and each other column is a series. */
export interface Chart {
  reporttypename: 'Bar Chart' | 'Horizontal Bar Chart' | 'Stacked Column Chart' | 'Line Chart' | 'Polar Area Chart';
  /** The title of the axis with the numbers. */
  axis: string;
  unit?: 'money' | 'percent';
  /** The columns to draw, if not all. */
  series?: string[];
}

/**
 * The link in a column of the table, for users with this right. "{name}" in the address is replaced by that field of the row.
 */
export interface Link {
  column: string;
  urlTemplate: string;
  access: Access;
}

/** The table that opens after a click on a category of the chart. */
export interface Detail {
  reportId: number;
  reportname: string;
  link: Link;
  compute(asker: Asker, category: string, chosen: Chosen): ReportTable;
}

/** A report is a chart with a detail table, or only a table. */
type Shown =
  { chart: Chart; detail: Detail; link?: undefined } | { chart?: undefined; detail?: undefined; link?: Link };

/** A computed report. Never change its id or those of its parameters, because stored texts contain them. */
export type Report = Shown & {
  reportId: number;
  reportname: string;
  reportdescription: string;
  access: Access;
  /** All parameters, including dependent ones. */
  parameters: Parameter[];
  /** Computes the table. It must not name records that the user may not see. */
  compute(asker: Asker, chosen: Chosen): ReportTable;
};

/** The parameters that are shown first. Dependent parameters are added after the user has chosen a value. */
export const firstParameters = (asker: Asker, { parameters }: Report): ReportParameter[] =>
  parameters
    .filter((parameter) => !isDependent(parameter, parameters))
    .map((parameter) => sentParameter(asker, parameter, {}));

export const isDependent = ({ reportparameterId }: Parameter, among: Parameter[]): boolean =>
  among.some(({ childParameterId }) => childParameterId === reportparameterId);

export const sentParameter = (
  asker: Asker,
  { choices, applies: _applies, ...parameter }: Parameter,
  chosen: Chosen,
): ReportParameter => ({
  ...parameter,
  parametervalues: choices?.(asker, chosen) ?? [],
});

/** Validates a chosen value. An error names the parameter. */
export const valueOf = <T>(asker: Asker, chosen: Chosen, parameter: Parameter, kind: Field<T>): T =>
  read(asker, kind, chosen[parameter.placeholder], parameter.parametername) as T;

/** The ids in a single or multiple choice. */
export const idsOf = (asker: Asker, chosen: Chosen, parameter: Parameter): number[] =>
  valueOf(asker, chosen, parameter, field.list(field.id()));
