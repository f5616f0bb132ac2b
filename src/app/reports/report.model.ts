/** How a parameter is entered, by its `parametertypeId`. */
export const ParameterType = { text: 2, number: 3, select: 4, date: 8, multiSelect: 10 } as const;

export interface ParameterChoice {
  parametervalue: string | number;
  parametervaluename: string;
}

/** Something that a report asks before it is computed. */
export interface ReportParameter {
  reportparameterId: number;
  parametername: string;
  parameterdescription?: string | null;
  parametertypeId: number;
  parametervalues?: ParameterChoice[];
  /** For a number that counts something: it is a whole one from 1 to this. */
  most?: number;
  /** It has a meaning when nothing is chosen. */
  mayBeEmpty?: boolean;
  /** A list for a multiple choice; a date as its field gives it, or as text. */
  selectedvalue?: unknown;
  /** The parameter whose choices depend on this one. It is asked for once this one has a value. */
  childParameterId?: number | null;
  /** The key under which the value travels in tokens and click-through requests. */
  placeholder: string;
}

export interface ReportGroup {
  reportgroupId: number;
  reportgroupname: string;
}

/** Every user has it without its being stored. */
export const generalGroup: ReportGroup = { reportgroupId: 0, reportgroupname: 'General' };

/** 0 and the empty text are no value; a list is one even when it is empty. */
export const hasValue = ({ selectedvalue }: ReportParameter): boolean => Boolean(selectedvalue);

/** "General" is stored as null and listed as 0. */
export const storedGroupId = (id: number | null | undefined): number | null => id || null;

/** By `reportframeworkId`: a chart or table that the server computes, or a pivot report. */
export const ReportFramework = { computed: 1, pivot: 2 } as const;

/** By `sharestatusId`: the others make reports of their own from it, or place this very one. */
export const ReportShareStatus = { template: 1, report: 2 } as const;

/** Stored with each placed report, and only carried. */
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
  /** A `PivotReportDefinition` as text. */
  reportJSON?: string | null;
  /** The names of a pivot report's data levels. */
  dataobjectId1?: string | null;
  dataobjectId2?: string | null;
  dataobjectId3?: string | null;
}

/** A report that the user may place. */
export interface ReportCatalogueEntry extends ReportHead {
  reportdetaileddescription?: string | null;
  /** Absent, it is for everybody; empty, for nobody. */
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

/** A report as one user has placed it, or a drill-down report. */
export interface UserReport extends ReportHead {
  lnkreportuserId?: number;
  reportgroupId?: number | null;
  pinned?: boolean;
  createduserId?: number;
  title?: string | null;
  /** Of a pivot report. */
  reportName?: string | null;
  reporttypename?: string | null;
  childReportId?: number | null;
  urlTemplate?: string | null;
  /** Column labels with commas between them. */
  clickableColumns?: string | null;
  /** These three are JSON texts. */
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

/** A catalogue entry with what the user has entered for it. */
export interface ChosenEntry extends ReportCatalogueEntry, ReportSharing {
  choosereport: string;
  reportgroupId: number;
  title: string;
  description?: string;
  grid?: ReportGridPosition;
}

export interface PivotReportRequest extends ReportSharing {
  reportgroupId: number;
  /** The type of its grid. */
  reportType: string;
  copyReportId?: number;
  title: string;
  description: string;
  dataobject: ReportDataObject;
  subdataobject?: ReportDataObject;
  subsubdataobject?: ReportDataObject;
  /** That of the deepest level. */
  indexname: string;
  grid?: ReportGridPosition;
}

/** Without `sharedusers` it stays shared as it is. */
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

/** The entries for a user of these departments, by the character codes of their names. */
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
    .sort((one, other) => Number(one.reportname > other.reportname) - Number(one.reportname < other.reportname));
}
