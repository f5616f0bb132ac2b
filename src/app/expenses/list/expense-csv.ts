/*
 * Turns expenses into CSV text and names the file for it. Each column is a function from an
 * expense to a finished cell, so quoting happens in the helpers and the export only joins the
 * cells.
 */
import { shownDate } from '../../shared/dates/shown-date.model';
import { neverFormula } from '../../shared/files/spreadsheet';
import type { ExpenseJournal } from '../expense.model';

const text = (value: string | null | undefined): string =>
  value ? `"${neverFormula(value).replaceAll('"', '""')}"` : '';

/**
 * Amounts stay unquoted: -12.5 is written as it is. A string such as '1,200' is not a plain number
 * and gets quotes, as its comma would split the cell.
 */
const number = (value: ExpenseJournal['totalAmt']): string =>
  typeof value === 'string' && !/^-?\d*\.?\d+$/.test(value) ? text(value) : String(value ?? '');

const day = (date: string | null | undefined, clock?: 'local'): string => shownDate(date, 'dashedDay', clock) || 'N/A';

/**
 * The order of the keys sets the order of both the header and the cells. The names are written
 * without quotes, so they must not contain commas.
 */
const columns: Record<string, (journal: ExpenseJournal) => string> = {
  Date: ({ createdDate }) => day(createdDate, 'local'),
  'Expense Record Type': ({ journalRecordType }) => text(journalRecordType),
  'Expense Record': ({ expenseRecord }) => text(expenseRecord),
  'Expense Description': ({ lineItems }) => text(lineItems[0]?.entryDetails),
  'Expense type': ({ lineItems }) => text(lineItems[0]?.ratetypename),
  Vendor: ({ companyname }) => text(companyname),
  'Vendor Contact': ({ payeename }) => text(payeename),
  'Payment date': ({ paymentDate }) => day(paymentDate),
  'Due date': ({ dueDate }) => day(dueDate),
  'Payment type': ({ paymentmethodname }) => text(paymentmethodname),
  'Total amount': ({ totalAmt }) => number(totalAmt),
  Status: ({ journalstatusname }) => text(journalstatusname),
};

export function expensesCsv(journals: readonly ExpenseJournal[]): string {
  const lines = journals.map((journal) => Object.values(columns).map((cell) => cell(journal)));
  // The byte order mark lets spreadsheet programs recognise UTF-8, which names such as Łódź need.
  return `\uFEFF${Object.keys(columns).join(',')}\n${lines.map((cells) => cells.join(',')).join('\n')}`;
}

/**
 * Cuts the am or pm, so 13:05 ends in 0105.
 */
export const csvName = (now: Date): string => `TEST_${shownDate(now, 'fileMoment').replace(/[ap]m$/, '')}.csv`;
