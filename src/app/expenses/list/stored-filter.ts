import { type ExpenseFilter, filteredDates } from '../expense.model';

export const filterKey = 'mainExpenseFilter';

/** The captions of the filter's active conditions. */
export function criteriaOf(filter: ExpenseFilter | undefined): string[] {
  const [due, payment, start, end] = filteredDates.map((name) => filter?.[name]?.dateType);
  const asked = {
    Status: filter?.entrystatusId,
    'Due Date': due,
    'Payment Date': payment,
    'Start Date': start,
    'End Date': end,
    'Rate Type': filter?.ratetypeId,
    Vendor: filter?.vendorId,
    'Assigned to': filter?.moduleId,
  };
  return Object.entries(asked).flatMap(([caption, value]) => (value ? caption : []));
}
