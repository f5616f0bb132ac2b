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
