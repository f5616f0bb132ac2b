export interface ImportEmailParsingField {
  parserName: string;
  /** A regular expression. For a list field, the id of the chosen value. */
  parser: string;
  specialHandler: ImportEmailSpecialHandler;
  mappedField: string;
}

export interface ImportEmailTemplate {
  /** 0 for a new template. */
  templateId: number;
  templateName: string;
  domains: string[];
  fields: ImportEmailParsingField[];
}

export interface ImportEmailMappableField {
  interfacefieldId: number;
  fieldname: string;
  /** Set for the customer's own fields only. */
  tagId?: number;
  tagValueTypeId: number;
  values?: { tagvalueId: number; valuename: string }[];
}

export interface ImportEmailMetaData {
  domains?: string[];
  fields?: ImportEmailMappableField[];
}

export const specialHandlers = [
  { value: '', text: 'None' },
  { value: 'address', text: 'Address' },
  { value: 'city', text: 'City' },
  { value: 'state', text: 'State' },
  { value: 'zipcode', text: 'Zipcode' },
  { value: 'importdate', text: 'Import Date' },
  { value: 'companyname', text: 'Company Name' },
  { value: 'prependparsername', text: 'Prepend Parser Name' },
  { value: 'listdatastatic', text: 'List Data Static' },
  { value: 'followupupdate', text: 'Follow up - Update' },
  { value: 'followupexpired', text: 'Follow up - Expired' },
  { value: 'followupreminder', text: 'Follow up - Reminder' },
  { value: 'followupcancelled', text: 'Follow up - Cancelled' },
  { value: 'followupnotselected', text: 'Follow up - Not Selected' },
] as const;

export type ImportEmailSpecialHandler = (typeof specialHandlers)[number]['value'];

export const isFollowUp = (handler: string): boolean => handler.startsWith('followup');

export const isListField = (field: ImportEmailMappableField | undefined): boolean =>
  Number(field?.tagValueTypeId) === 4;

/** Whether a row with this handler can fill the field. */
export const isMappable = (field: ImportEmailMappableField, handler: string): boolean =>
  isFollowUp(handler) || isListField(field) === (handler === 'listdatastatic');

/** Undefined if the text isn't a valid regular expression. */
export function patternOf(parser: string): RegExp | undefined {
  try {
    return new RegExp(parser, 'gim');
  } catch {
    return undefined;
  }
}
