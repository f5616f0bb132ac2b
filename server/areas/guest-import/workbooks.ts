import {
  type GuestImportSheetResult,
  type ImportRow,
  plainName,
} from '../../../src/app/administration/guest-import/guest-import.model.ts';
import { LabelValueType as type } from '../../../src/app/labels/label.model.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field } from '../../platform/fields.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import { writableLabels } from '../labels/labels.service.ts';
import { unlimitedUsers } from '../record-views/record-view.service.ts';
import { Cells } from './cells.ts';
import type { GuestRow } from './imported.ts';
import { guestRows, type Sheet, sheets } from './sheets.ts';

const typed: number[] = [type.yesNo, type.text, type.number, type.list, type.email, type.phone, type.date];

/** The customer's labels that have a column in this sheet. If two labels have the same name, the first one gets the column. */
function labelsOn({ store, customer }: Call, sheet: Sheet) {
  const heads = new Set(sheet.columns.map(plainName));
  return writableLabels(store, customer.id, sheet.moduleId).filter(
    ({ tagName, tagValueTypeId }) =>
      typed.includes(tagValueTypeId) && !heads.has(plainName(tagName)) && heads.add(plainName(tagName)),
  );
}

const headsOf = (call: Call, sheet: Sheet) => [
  ...sheet.columns,
  ...labelsOn(call, sheet).map(({ tagName }) => tagName),
];

const cell = field.unread().must('a text or a number', (value) => typeof value !== 'object' || value === null);
const batch = {
  data: field.byName(field.list(field.byName(cell), 500)),
  /** All rows of the workbook that may belong to the same bookings. The console sends the rows in several requests. */
  related: field.list(field.byName(cell)).ifSent(),
};
const moduleIds = field.list(field.oneOf(sheets.map(({ moduleId }) => moduleId)), 10);

export function addWorkbooks(server: Server): void {
  server.post('/standardInterface/getimporttemplatefields', 'admin', { moduleIds }, (call) =>
    Object.fromEntries(
      sheets
        .filter(({ moduleId }) => call.sent.moduleIds.includes(moduleId))
        .map((sheet) => [sheet.name, headsOf(call, sheet).map((fieldname) => ({ fieldname }))]),
    ),
  );
  unlimitedUsers(server).post('/standardInterface/callStandardInterface', 'admin', batch, (call) => {
    // Automation rules don't run for imported stays. Otherwise, guests who booked long ago would get messages.
    const importing = { ...call, user: { ...call.user, origin: { startsNoRules: true } } };
    return Object.fromEntries(
      Object.entries(call.sent.data).map(([name, rows]) => [
        name,
        importRows(server, importing, name, rows as ImportRow[]),
      ]),
    );
  });
}

/** Imports the rows of a sheet. If a row has an error, nothing of it is stored, and the import goes on. */
function importRows(server: Server, call: Call<typeof batch>, name: string, rows: ImportRow[]): GuestImportSheetResult {
  const withReason = (row: ImportRow, Reason: string) => Object.assign({ Reason }, row, { Reason });
  const sheet = sheets.find((sheet) => plainName(sheet.name) === plainName(name));
  if (!sheet)
    return { errors: rows.map((row) => withReason(row, `The template has no sheet "${name}"`)), successes: [] };

  const [labels, heads] = [labelsOn(call, sheet), new Set(headsOf(call, sheet).map(plainName))];
  let related: GuestRow[] | undefined;
  const workbook = () => (related ??= guestRows(call, (call.sent.related as ImportRow[] | undefined) ?? rows));
  const [errors, successes]: [ImportRow[], ImportRow[]] = [[], []];
  for (const row of rows) {
    try {
      const cells = new Cells(row);
      const stray = Object.keys(row).find((head) => !heads.has(plainName(head)) && cells.text(head));
      if (stray !== undefined) throw new Refusal(400, `The template has no column "${stray}"`);
      const { isThere, remark } = call.store.savepoint(() =>
        sheet.add(server, call, cells, () => cells.labels(call, labels), workbook),
      );
      (isThere ? errors : successes).push(remark ? withReason(row, remark) : row);
    } catch (failure) {
      if (!(failure instanceof Refusal)) throw failure;
      errors.push(withReason(row, failure.message));
    }
  }
  return { errors, successes };
}
