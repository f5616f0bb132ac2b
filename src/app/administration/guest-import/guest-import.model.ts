export interface GuestImportSource {
  importSourceId: number | string;
  importSourceName: string;
}

export interface GuestImportDetails {
  propertyId?: string | null;
  fromEmail?: string | null;
  sourceId?: number | string | null;
}

export interface GuestImportCredentials {
  username: string;
  /** The password or key, as typed. */
  imprtpss: string;
  propertyId: string;
  sourceId: string;
  fromEmail: string;
}

export interface GuestImportLogEntry {
  successfullLogin: number;
  startdate: string;
  guestsReceived: number;
  numberOfInserts: number;
  numberOfCancellations: number;
  passwordUpdated: string | null;
}

/** What a source asks for: the caption of each of its fields. */
export interface CredentialFields {
  propertyId?: string;
  fromEmail?: string;
  username?: string;
  password?: string;
  /** Its `username` is a secret too. */
  usernameIsKey?: true;
}

const user = { username: 'User Name', password: 'Password' };
const fieldsBySource: Record<number, CredentialFields> = {
  2: { fromEmail: 'From Email Address' },
  3: { propertyId: 'Client Code', ...user },
  4: { propertyId: 'HotelId', username: 'API Key', usernameIsKey: true },
  5: { username: 'Property URL', password: 'XML Key' },
};

export const credentialFields = (sourceId: GuestImportDetails['sourceId']): CredentialFields =>
  Number(sourceId) ? (fieldsBySource[Number(sourceId)] ?? { propertyId: 'Property Id', ...user }) : {};

/** What a spreadsheet can bring, by `ModuleId`. */
export const importTypes = [
  { value: 1, text: 'Guest' },
  { value: 3, text: 'Room' },
  { value: 8, text: 'Building' },
];

/** By the name of the sheet. */
export type GuestImportTemplateFields = Record<string, { fieldname: string }[]>;

/** The cells that hold something, by the head of their column. */
export type ImportRow = Record<string, string | number | boolean>;

/** The rows of one sheet, under its name. */
export type GuestImportBatch = Record<string, ImportRow[]>;

export interface GuestImportSheetResult {
  errors?: ImportRow[];
  successes?: ImportRow[];
}

/** Names of sheets, columns and choices are compared as people type them. */
export const plainName = (name: unknown): string => String(name).trim().replace(/\s+/g, ' ').toLowerCase();

/**
 * The first cell with a date like "25/3/2031". Such dates are read with the month first: this one is refused, but others
 * that were written like it, such as "4/3/2031", would be taken for another day.
 */
export const findDayFirst = (rows: ImportRow[]): string | undefined =>
  rows
    .flatMap((row) => Object.values(row).map(String))
    .find((cell) => /^(1[3-9]|2\d|3[01])([/-])(0?[1-9]|1[0-2])\2(\d\d){1,2}$/.test(cell));
