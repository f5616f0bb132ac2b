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
  /** The password or API key that the user has typed. */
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

/** The credentials that an import source needs, with the caption for each field. */
export interface CredentialFields {
  propertyId?: string;
  fromEmail?: string;
  username?: string;
  password?: string;
  /** True if `username` contains an API key and must be hidden like a password. */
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

/** The kinds of records that a spreadsheet can import. The values are `ModuleId`s. */
export const importTypes = [
  { value: 1, text: 'Guest' },
  { value: 3, text: 'Room' },
  { value: 8, text: 'Building' },
];

/** The columns of each sheet, by the sheet's name. */
export type GuestImportTemplateFields = Record<string, { fieldname: string }[]>;

/** A row of a sheet: the values by column header, without empty cells. */
export type ImportRow = Record<string, string | number | boolean>;

/** The rows of each sheet, by the sheet's name. */
export type GuestImportBatch = Record<string, ImportRow[]>;

export interface GuestImportSheetResult {
  errors?: ImportRow[];
  successes?: ImportRow[];
}

/** Converts a name for comparison, so that differences in case, accents and spaces don't matter. */
export const plainName = (name: unknown): string => fold(String(name).trim().replace(/\s+/g, ' '));

/** Returns a function that reads certain columns of a row, whatever the exact spelling of their headers. */
function readerOf(columns: string[], heads: string[]): (row: ImportRow) => ImportRow[string][] {
  const own = heads.map((head) => columns.find((column) => plainName(column) === plainName(head)) ?? head);
  return (row) => own.map((head) => row[head] ?? '');
}

const nameHeads = ['First Name', 'Last Name'];
const tellsApart = [...nameHeads, 'Arrival', 'Departure', 'Confirmation #', 'Room Number', 'Building', 'Room Type'];

/** Finds a guest with several identical rows. Only one of them would become a stay. */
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
 * Returns a function that finds a batch's related rows: those with the same guest name or booking number. The server needs all
 * rows of a booking to detect changes. Undefined if the batch already contains them.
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

/** Removes the time after a date. */
export const dateIn = (text: string): string => text.slice(0, 60).replace(/[T ]\d\d?:\d\d.*$/, '');

/**
 * Finds a date with the day before the month, such as "25/3/2031". The server expects the month first. It would refuse this
 * date, but would misread others in the same file, such as "4/3/2031".
 */
export const findDayFirst = (rows: ImportRow[]): string | undefined =>
  rows
    .flatMap((row) => Object.values(row).map(String))
    .find((cell) => /^(1[3-9]|2\d|3[01])([/-])(0?[1-9]|1[0-2])\2(\d\d){1,2}$/.test(dateIn(cell)));
