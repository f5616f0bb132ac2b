/** The type of field for a parameter, by its `parametertypeId`. */
export const ParameterType = { text: 2, number: 3, select: 4, date: 8, multiSelect: 10 } as const;

export interface ParameterChoice {
  parametervalue: string | number;
  parametervaluename: string;
}

/** A parameter that the user enters before the report is computed. */
export interface ReportParameter {
  reportparameterId: number;
  parametername: string;
  parameterdescription?: string | null;
  parametertypeId: number;
  parametervalues?: ParameterChoice[];
  /** The maximum, for an integer that counts something. The minimum is 1. */
  most?: number;
  /** Whether the parameter may stay empty. */
  mayBeEmpty?: boolean;
  /** The chosen value. A list for a multiple choice. A date is a `DateTime` from its field, or a text. */
  selectedvalue?: unknown;
  /** The id of a parameter whose choices depend on this one. It is shown when this one has a value. */
  childParameterId?: number | null;
  /** The name of the parameter in requests and in texts with placeholders. */
  placeholder: string;
}

export interface ReportGroup {
  reportgroupId: number;
  reportgroupname: string;
}

/** The group that all users have. It is not stored. */
export const generalGroup: ReportGroup = { reportgroupId: 0, reportgroupname: 'General' };

/** Whether a parameter has a value. 0 and an empty text don't count, an empty list does. */
export const hasValue = ({ selectedvalue }: ReportParameter): boolean => Boolean(selectedvalue);

/** Converts a group's id for storing. The group "General" has the id 0 in lists and null in the store. */
export const storedGroupId = (id: number | null | undefined): number | null => id || null;

/** The kinds of report, by their `reportframeworkId`: charts and tables that the server computes, and pivot reports. */
export const ReportFramework = { computed: 1, pivot: 2 } as const;

/** How a report is shared, by its `sharestatusId`: as a template for reports of one's own, or as the report itself. */
export const ReportShareStatus = { template: 1, report: 2 } as const;

/** The position in a grid. The console stores it with each report, but doesn't use it. */
export interface ReportGridPosition {
  col?: number;
  row?: number;
  sizex?: number;
  sizey?: number;
  resizable?: boolean;
  draggable?: boolean;
}

export const addOptions: ReportGridPosition = {
  col: 1,
  row: 8,
  sizex: 4,
  sizey: 3,
  resizable: false,
  draggable: false,
};

interface ReportHead {
  reportId: number;
  reportname: string;
  reportdescription?: string | null;
  reportframeworkId: number;
  parameters?: ReportParameter[];
  sharestatusId?: number | null;
  /** The `PivotReportDefinition` as JSON text. */
  reportJSON?: string | null;
  /** The names of a pivot report's data levels. */
  dataobjectId1?: string | null;
  dataobjectId2?: string | null;
  dataobjectId3?: string | null;
}

/** An entry of the catalogue: a report that the user can add to their page. */
export interface ReportCatalogueEntry extends ReportHead {
  reportdetaileddescription?: string | null;
  /** The departments that can use the report. Undefined means all, an empty list none. */
  departmentIds?: (number | string)[] | null;
  customerId?: number;
  reporttemplateId?: number | null;
  ownReport?: number;
  sharedReport?: number;
  sharedTemplate?: number;
  copyCount?: number;
  indexname?: string;
}

export type ReportRow = Record<string, unknown>;

/** A report on a user's page, or a drill-down report. */
export interface UserReport extends ReportHead {
  lnkreportuserId?: number;
  reportgroupId?: number | null;
  pinned?: boolean;
  createduserId?: number;
  title?: string | null;
  /** The name. Only pivot reports have one. */
  reportName?: string | null;
  reporttypename?: string | null;
  childReportId?: number | null;
  urlTemplate?: string | null;
  /** The labels of clickable columns, comma-separated. */
  clickableColumns?: string | null;
  /** The next three fields contain JSON. */
  datasets?: string | null;
  labels?: string | null;
  options?: string | null;
  tabulardata?: ReportRow[] | null;
  grid?: ReportGridPosition;
}

export interface ClickThroughParam {
  label: unknown;
  value: unknown;
}

export interface ReportDataObject {
  dataobjectname: string;
  indexname: string;
  subobjects?: ReportDataObject[];
}

export interface ReportSharing {
  sharedusers?: number[];
  sharestatusId?: number | null;
  isNotify?: boolean;
  notificationmessage?: string;
}

/** A report from the catalogue with the values that the user has entered. */
export interface ChosenEntry extends ReportCatalogueEntry, ReportSharing {
  choosereport: string;
  reportgroupId: number;
  title: string;
  description?: string;
  grid?: ReportGridPosition;
}

export interface PivotReportRequest extends ReportSharing {
  reportgroupId: number;
  /** The layout: "compact" or "flat". */
  reportType: string;
  copyReportId?: number;
  title: string;
  description: string;
  dataobject: ReportDataObject;
  subdataobject?: ReportDataObject;
  subsubdataobject?: ReportDataObject;
  /** The name of the deepest data level. */
  indexname: string;
  grid?: ReportGridPosition;
}

/** The settings of a pivot report. Without `sharedusers`, the sharing isn't changed. */
export interface PivotReportSettings extends ReportSharing {
  reportId: number;
  reportuserId?: number;
  reportName: string;
  description: string;
  reportgroupId: number;
  dataobject?: string | null;
  subdataobject?: string | null;
  subsubdataobject?: string | null;
}

/** The entries that a user of these departments can use, sorted by name. Uppercase letters come before lowercase ones. */
export function offeredTo(
  departmentIds: string | number[] | null | undefined,
  entries: ReportCatalogueEntry[],
): ReportCatalogueEntry[] {
  const own =
    String(departmentIds ?? '')
      .match(/\d+/g)
      ?.map(Number) ?? [];
  return entries
    .filter((entry) => entry.departmentIds?.some((id) => own.includes(Number(id))) ?? true)
    .sort((a, b) => Number(a.reportname > b.reportname) - Number(a.reportname < b.reportname));
}
