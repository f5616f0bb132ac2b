import type { Access } from '../../../src/app/core/rights.model.ts';
import type { ParameterChoice, ReportParameter } from '../../../src/app/reports/report.model.ts';
import { sum } from '../../../src/app/shared/money/money.model.ts';
import { type Field, field, read } from '../../platform/fields.ts';
import type { Asker } from '../../platform/owned.ts';

/** What was chosen, unread, by the parameters' `placeholder`. */
export type Chosen = Record<string, unknown>;

export interface Parameter extends Omit<ReportParameter, 'parametervalues'> {
  /** For a choice: what it offers, given what else is chosen. */
  choices?(asker: Asker, chosen: Chosen): ParameterChoice[];
  /** For a dependent one: whether it is asked at all, given what else is chosen. */
  applies?(asker: Asker, chosen: Chosen): boolean;
}

export interface ReportTable {
  /** The columns in their order. */
  labels: string[];
  /** A row may hold more than its columns: the ids that its link needs. */
  tabulardata: Record<string, string | number>[];
  /** The columns that hold amounts. */
  moneyColumns?: string[];
}

/** What the amounts of a table add up to, as a row of its own; nothing where there is nothing to add up. */
export function totalsOf({
  labels,
  tabulardata,
  moneyColumns = [],
}: ReportTable): ReportTable['tabulardata'][number] | undefined {
  if (!moneyColumns.length || tabulardata.length < 2) return undefined;
  const sums = moneyColumns.map((name) => [name, sum(tabulardata.map((row) => row[name]))]);
  return { [labels[0]!]: 'Total', ...(Object.fromEntries(sums) as Record<string, number>) };
}

/** Draws a table: its first column names the categories, and the others are the series. */
export interface Chart {
  reporttypename: 'Bar Chart' | 'Horizontal Bar Chart' | 'Stacked Column Chart' | 'Line Chart' | 'Polar Area Chart';
  /** What the figures are. */
  axis: string;
  unit?: 'money' | 'percent';
  /** Where not every column is drawn. */
  series?: string[];
}

/** Where a click on a cell leads, for who may go there. "{name}" in the address is that field of the row. */
export interface Link {
  column: string;
  urlTemplate: string;
  access: Access;
}

/** The table behind one category of a chart. */
export interface Detail {
  reportId: number;
  reportname: string;
  link: Link;
  compute(asker: Asker, category: string, chosen: Chosen): ReportTable;
}

/** What a report shows: a chart, with the table behind its figures, or a table. */
type Shown =
  { chart: Chart; detail: Detail; link?: undefined } | { chart?: undefined; detail?: undefined; link?: Link };

/** One report of the catalogue. Its id and those of its parameters are kept in stored texts: they never change. */
export type Report = Shown & {
  reportId: number;
  reportname: string;
  reportdescription: string;
  access: Access;
  /** Dependent ones too. */
  parameters: Parameter[];
  /** Reaches records through their kinds, so that it shows nobody more than they may see. */
  compute(asker: Asker, chosen: Chosen): ReportTable;
};

/** The parameters that are asked at first: the others come as these are answered. */
export const firstParameters = (asker: Asker, { parameters }: Report): ReportParameter[] =>
  parameters.filter((one) => !isDependent(one, parameters)).map((parameter) => sentParameter(asker, parameter, {}));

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

/** Reads one chosen value, or refuses it under the parameter's name. */
export const valueOf = <T>(asker: Asker, chosen: Chosen, parameter: Parameter, kind: Field<T>): T =>
  read(asker, kind, chosen[parameter.placeholder], parameter.parametername) as T;

/** The ids that a single or multiple choice holds. */
export const idsOf = (asker: Asker, chosen: Chosen, parameter: Parameter): number[] =>
  valueOf(asker, chosen, parameter, field.list(field.id()));
