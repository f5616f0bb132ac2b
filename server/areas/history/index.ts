import type { Access } from '../../../src/app/core/rights.model.ts';
import type { Area } from '../../platform/area.ts';
import { demand, type Call } from '../../platform/endpoint.ts';
import { field } from '../../platform/fields.ts';
import type { Owned, OwnedRecord } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import { ownCompanies } from '../companies/companies.service.ts';
import { ownInvoices } from '../invoices/invoices.service.ts';
import { ownOptions } from '../options/options.service.ts';
import { companyLimit } from '../record-views/record-view.service.ts';
import { ownStays } from '../records/records.service.ts';
import { ownTasks } from '../tasks/tasks.service.ts';
import { historyOf, type HistorySubject, ownTransactions } from './history.service.ts';

/** How a request names the record whose history it wants, and who may see such a record. */
const subjects: [member: string, subject: HistorySubject, access: Access][] = [
  ['customerguestinstanceId', 'stay', ['recordManager', 'dashboard']],
  ['companyId', 'company', 'manage'],
  ['maintenanceId', 'task', ['taskManager', 'recordTasks', 'dashboard']],
  ['customertabletId', 'room', 'admin'],
  ['invoiceId', 'invoice', 'invoices'],
  ['buildingId', 'building', 'admin'],
  ['dealId', 'option', ['recordDeals', 'dashboard']],
];

/** Who is limited to a company reads the history of these alone, and only of those within reach. */
const ofCompanies: Partial<Record<HistorySubject, Pick<Owned<OwnedRecord>, 'find'>>> = {
  company: ownCompanies,
  invoice: ownInvoices,
  task: ownTasks,
  option: ownOptions,
};

const whose = Object.fromEntries(subjects.map(([member]) => [member, field.id().optional()]));

/** Who changed what on a record, and when. The areas write it, with `writeChanges`. */
export const historyArea: Area = {
  name: 'history',
  setUp(server) {
    // The right depends on the kind of record.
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
  // A stay's history also tells what became of its contact.
  if (subject === 'stay') return historyOf(store, ['stay', id], ['contact', ownStays.get(call, id).contactId]);
  const entries = historyOf(store, [subject, id]);
  // A task may be private.
  const reached =
    companyLimit(call) || subject === 'task'
      ? ofCompanies[subject]?.find(call, id)
      : !entries[0] || ownTransactions.find(call, entries[0].transactionId);
  if (!reached) throw new Refusal(404, `There is no such ${subject}`);
  return entries;
}
