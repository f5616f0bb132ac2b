import type { Access } from '../../../src/app/core/session/rights.model.ts';
import type { Area } from '../../platform/area.ts';
import { demand, type Call } from '../../platform/endpoint.ts';
import { field } from '../../platform/fields.ts';
import type { Owned, OwnedRecord } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import { ownCompanies } from '../companies/companies.service.ts';
import { ownInvoices } from '../invoices/invoices.service.ts';
import { ownOptions } from '../records/options.service.ts';
import { companyLimit } from '../record-views/record-view.service.ts';
import { ownStays } from '../records/records.service.ts';
import { ownTasks } from '../tasks/tasks.service.ts';
import { historyOf, type HistorySubject, ownTransactions } from './history.service.ts';

/** For each kind of record: its id field in the request, and the right that is needed. */
const subjects: [member: string, subject: HistorySubject, access: Access][] = [
  ['customerguestinstanceId', 'stay', ['recordManager', 'dashboard']],
  ['companyId', 'company', 'manage'],
  ['maintenanceId', 'task', ['taskManager', 'recordTasks', 'dashboard']],
  ['customertabletId', 'room', 'admin'],
  ['invoiceId', 'invoice', 'invoices'],
  ['buildingId', 'building', 'admin'],
  ['dealId', 'option', ['recordDeals', 'dashboard']],
];

/** The records whose history users may read even if they are limited to a company, as far as they may see the record. */
const ofCompanies: Partial<Record<HistorySubject, Pick<Owned<OwnedRecord>, 'find'>>> = {
  company: ownCompanies,
  invoice: ownInvoices,
  task: ownTasks,
  option: ownOptions,
};

const whose = Object.fromEntries(subjects.map(([member]) => [member, field.id().optional()]));

/** The change history of all records. Areas write to it with `writeChanges`. */
export const historyArea: Area = {
  name: 'history',
  setUp(server) {
    // The required right depends on the kind of record and is checked in the handler.
    server.post('/transactionType/getTransactionInfo', 'everyone', whose, askedHistory);
  },
};

function askedHistory(call: Call<typeof whose>) {
  const { store, user, sent } = call;
  const asked = subjects.find(([member]) => sent[member]);
  if (!asked) throw new Refusal(400, 'Whose history?');
  const [member, subject, access] = asked;
  const id = sent[member]!;
  demand(user, access);
  // The history of a stay includes that of its contact.
  if (subject === 'stay') return historyOf(store, ['stay', id], ['contact', ownStays.get(call, id).contactId]);
  const entries = historyOf(store, [subject, id]);
  // A task can be private, so the user must be able to see it.
  const reached =
    companyLimit(call) || subject === 'task'
      ? ofCompanies[subject]?.find(call, id)
      : !entries[0] || ownTransactions.find(call, entries[0].transactionId);
  if (!reached) throw new Refusal(404, `There is no such ${subject}`);
  return entries;
}
