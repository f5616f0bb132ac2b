import { fold } from '../../core/fold.model.ts';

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
export const plainName = (name: unknown): string => fold(String(name).trim().replace(/\s+/g, ' '));

/** Reads a row's cells under these heads, however the columns spell them. */
function readerOf(columns: string[], heads: string[]): (row: ImportRow) => ImportRow[string][] {
  const own = heads.map((head) => columns.find((column) => plainName(column) === plainName(head)) ?? head);
  return (row) => own.map((head) => row[head] ?? '');
}

const nameHeads = ['First Name', 'Last Name'];
const tellsApart = [...nameHeads, 'Arrival', 'Departure', 'Confirmation #', 'Room Number', 'Building', 'Room Type'];

/** The first guest who has several rows with nothing to tell these apart: only one of them becomes a stay. */
export function findRepeated(columns: string[], rows: ImportRow[]): { guest: string; count: number } | undefined {
  const [namesOf, cellsOf, emailOf] = [nameHeads, tellsApart, ['Email']].map((heads) => readerOf(columns, heads));
  const alike = Map.groupBy(rows, (row) => cellsOf!(row).map(plainName).join('\n'));
  const repeated = [...alike.values()].find((group) => {
    const emails = new Set(group.flatMap(emailOf!).filter(Boolean).map(plainName));
    return group.length > Math.max(1, emails.size);
  });
  return repeated && { guest: namesOf!(repeated[0]!).filter(Boolean).join(' '), count: repeated.length };
}

/**
 * Finds the sheet's rows with the name or number of one in a batch. What has changed in a booking, only all its rows can tell:
 * gives nothing when they are in the batch.
 */
export function relativesIn(columns: string[], rows: ImportRow[]): (batch: ImportRow[]) => ImportRow[] | undefined {
  const read = readerOf(columns, [...nameHeads, 'Confirmation #']);
  const marks = new Map(
    rows.map((row) => {
      const [first, last, number] = read(row).map(plainName);
      return [row, [`${first} ${last}`.trim(), number && `# ${number}`].filter(Boolean)];
    }),
  );
  return (batch) => {
    const sought = new Set(batch.flatMap((row) => marks.get(row)!));
    const found = rows.filter((row) => marks.get(row)!.some((mark) => sought.has(mark)));
    return found.every((row) => batch.includes(row)) ? undefined : found;
  };
}

/** A date as it is written, without the time behind it. */
export const dateIn = (text: string): string => text.slice(0, 60).replace(/[T ]\d\d?:\d\d.*$/, '');

/**
 * The first cell with a date like "25/3/2031". Such dates are read with the month first: this one is refused, but others
 * that were written like it, such as "4/3/2031", would be taken for another day.
 */
export const findDayFirst = (rows: ImportRow[]): string | undefined =>
  rows
    .flatMap((row) => Object.values(row).map(String))
    .find((cell) => /^(1[3-9]|2\d|3[01])([/-])(0?[1-9]|1[0-2])\2(\d\d){1,2}$/.test(dateIn(cell)));
