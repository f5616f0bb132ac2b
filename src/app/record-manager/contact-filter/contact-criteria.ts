/*
 * Maps each filter field to a value that is truthy when the field narrows the list, then keeps the
 * captions of those, in the order written here.
 */
import { criteriaCount } from '../../invoices/list/stored-filter';
import type { ContactFilter } from '../../records/filters/record-filters.model';
import { taskCriteria } from '../../tasks/filter/task-filter.model';

/** The labels of those filter fields that make the list of contacts shorter. */
export function contactCriteria(filter: ContactFilter): string[] {
  // These names serve twice: they appear in the caption, and their number decides whether it is
  // shown.
  const ofTasks = taskCriteria(filter.task ?? {});
  const criteria = {
    Status: filter.contactStatus?.length,
    'Contact Type': filter.contactType?.length,
    Inactive: filter.contactActiveStatus === 0,
    Contact: [filter.contactId ?? []].flat().length,
    'Message Channel': filter.messageChanneId?.length,
    Company: filter.companyId,
    Labels: filter.labels?.length,
    [`Tasks (${ofTasks.join(', ')})`]: ofTasks.length,
    Invoices: criteriaCount(filter.invoice ?? {}),
  };
  return Object.entries(criteria).flatMap(([caption, applies]) => (applies ? caption : []));
}
