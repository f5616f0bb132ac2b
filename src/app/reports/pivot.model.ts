import { parsedJson } from '../core/stored-values.model.ts';

// The stored definition of a pivot report. It may have more members than declared here: keep these when you change one.

export type Direction = 'asc' | 'desc';

/** A field in one of the zones of a pivot report. */
export interface SliceField {
  uniqueName: string;
  /** How a measure is calculated, for example "sum". */
  aggregation?: string;
  sort?: Direction;
  /** The filter: shows only `members`, or all members except those in `exclude`. */
  filter?: { members?: string[]; exclude?: string[] };
}

/** The four zones into which users put fields. */
export type Zone = 'rows' | 'columns' | 'measures' | 'reportFilters';

export interface Slice extends Partial<Record<Zone, SliceField[]>> {
  /** The column by whose values the rows are sorted. */
  sorting?: { column?: { type: Direction; tuple: string[]; measure: SliceField } };
  flatSort?: SliceField[];
  /** Whether groups are collapsed at first, and the paths of the exceptions. */
  folds?: { all?: boolean; rows?: string[][]; columns?: string[][] };
}

export interface NumberFormat {
  thousandsSeparator?: string;
  textAlign?: string;
}

export interface PivotReportDefinition {
  dataSource?: {
    type?: string;
    url?: string;
    index?: string;
    withCredentials?: boolean;
    requestHeaders?: Record<string, string>;
  };
  slice?: Slice;
  options?: {
    datePattern?: string;
    /** The offset from UTC in hours. It is used to convert members that are points in time. */
    dateTimezoneOffset?: number;
    grid?: { type?: string };
    filter?: { dateFormat?: string };
  };
  formats?: NumberFormat[];
}

export type Member = string | number | null;

/** One field of the data, dictionary-encoded: `members` has each value once, and `codes` has its index for every record. */
export interface PivotColumn {
  uniqueName: string;
  type: 'text' | 'date' | 'number' | 'money';
  members: Member[];
  codes: number[];
}

export interface PivotData {
  count: number;
  fields: PivotColumn[];
}

export const isFigure = ({ type }: Pick<PivotColumn, 'type'>): boolean => type === 'number' || type === 'money';

/** Removes the user's credential before the definition is stored, because definitions are shared with colleagues. */
export function withoutCredential(definition: PivotReportDefinition): PivotReportDefinition {
  if (!definition.dataSource) return definition;
  const { requestHeaders: _headers, withCredentials: _sent, ...dataSource } = definition.dataSource;
  return { ...definition, dataSource };
}

/** Parses a stored definition. Undefined if the text is invalid. */
export function parsedDefinition(text: string | null | undefined): PivotReportDefinition | undefined {
  const parsed = parsedJson(text);
  return parsed && typeof parsed === 'object' && !Array.isArray(parsed) ? parsed : undefined;
}

export const newDefinition = (url: string | undefined, index: string, type?: string): PivotReportDefinition => ({
  dataSource: { type: 'api', url, index },
  options: { datePattern: 'MM.dd.yyyy', grid: { type }, filter: { dateFormat: 'MM/dd/yyyy' } },
  formats: [{ thousandsSeparator: '', textAlign: 'center' }],
});
