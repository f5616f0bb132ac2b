/*
 * Checks the exact text of the expense export, above all the quoting of cells and the defusing of
 * formulas, and the name of the file.
 */
import type { ExpenseJournal } from '../expense.model';
import { csvName, expensesCsv } from './expense-csv';

const heading =
  '\uFEFFDate,Expense Record Type,Expense Record,Expense Description,Expense type,Vendor,Vendor Contact,' +
  'Payment date,Due date,Payment type,Total amount,Status\n';

/**
 * The time is built in the local zone, so the expected day is March 7 wherever the test runs, even
 * where 23:30 is already March 8 in UTC.
 */
const journal = (entryDetails: string): ExpenseJournal => ({
  createdDate: new Date(2025, 2, 7, 23, 30).toISOString(),
  dueDate: '2025-03-20T12:00:00.000Z',
  totalAmt: -12.5,
  journalRecordType: 'Room',
  expenseRecord: '101',
  companyname: 'Łódź Linen',
  journalstatusname: 'Paid',
  lineItems: [{ entryDetails, ratetypename: 'Laundry' }],
});

test.each([
  ['Towels, "large"', '"Towels, ""large"""'],
  ['=HYPERLINK("x")', `"'=HYPERLINK(""x"")"`],
  [' +1', `"' +1"`],
  ['@sum', `"'@sum"`],
])('the CSV export writes the description %s as %s', (description, cell) => {
  // The journal has no contact, payment date or payment type, so those cells are empty, N/A and
  // empty.
  const line = `03-07-2025,"Room","101",${cell},"Laundry","Łódź Linen",,N/A,03-20-2025,,-12.5,"Paid"`;
  expect(expensesCsv([journal(description), journal(description)])).toBe(`${heading}${line}\n${line}`);
});

test('an empty CSV export contains only the header, and its file name uses the 12-hour clock', () => {
  // The header keeps its line break even without rows.
  expect(expensesCsv([])).toBe(heading);
  expect(csvName(new Date(2025, 2, 7, 13, 5))).toBe('TEST_03-07-2025_0105.csv');
});
