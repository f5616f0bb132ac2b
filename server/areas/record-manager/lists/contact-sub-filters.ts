import { type Access, may } from '../../../../src/app/core/session/rights.model.ts';
import { taskCriteria } from '../../../../src/app/tasks/filter/task-filter.model.ts';
import { field, type Sent } from '../../../platform/fields.ts';
import type { Asker } from '../../../platform/owned.ts';
import { Refusal } from '../../../platform/refusal.ts';
import { findInvoices, invoiceFilter } from '../../invoices/bills/invoice-filter.service.ts';
import type { Contact } from '../../records/records.service.ts';
import { contactIdOf, selectTasks, taskFilter } from '../../tasks/filter/task-filter.service.ts';

export const subFilters = {
  task: field.group(taskFilter).optional(),
  invoice: field.group(invoiceFilter).optional(),
};

/** Tests whether a contact has a matching task and pays a matching invoice. An empty sub-filter matches every contact. */
export function subFilterTest(asker: Asker, { task, invoice }: Sent<typeof subFilters>): (contact: Contact) => boolean {
  const found: Set<number | null>[] = [];
  // The browser keeps the filter when another user signs in, who may have fewer rights.
  const allow = (access: Access, what: string) => {
    if (!may(asker.user, access)) throw new Refusal(400, `The filter asks for ${what}, which you may not see`);
  };
  if (task && taskCriteria(task).length) {
    allow(['taskManager', 'recordTasks'], 'tasks');
    found.push(new Set(selectTasks(asker, task).map((selected) => contactIdOf(asker.store, selected))));
  }
  if (invoice && asksSomething(invoice)) {
    allow('invoices', 'invoices');
    found.push(new Set(findInvoices(asker, invoice).map(({ payeeId }) => payeeId)));
  }
  return ({ id }) => found.every((ids) => ids.has(id));
}

/**
 * Whether the invoice filter has any criteria. The second amount alone is none: it is left over from a "between" comparison.
 */
const asksSomething = ({
  dateType: _type,
  searchByAmt,
  invoiceAmount2,
  companyIds,
  ...values
}: Sent<typeof invoiceFilter>) =>
  companyIds.length > 0 ||
  (searchByAmt === 'Between' && invoiceAmount2 !== null) ||
  Object.values(values).some((value) => value !== null);
