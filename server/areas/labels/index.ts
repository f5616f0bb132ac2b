import { idList, isOn, list, optionalNumber, record, text } from '../../platform/read.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { RequestCall } from '../../platform/server.ts';
import type { Store } from '../../platform/store.ts';
import type { Area } from '../../platform/area.ts';
import { findView } from '../record-views/record-view.service.ts';
import { findStay } from '../records/records.service.ts';
import { historyOf, type HistorySubject, transactions } from '../history/history.service.ts';
import { buildingLabel, customerLabels, labels, labelViews, sentLabel, type StoredLabel } from './labels.service.ts';
import { labelMetadata } from './lists.ts';
import { addSampleLabels } from './sample.ts';
import { customerSystemLabels } from './system-labels.service.ts';
import { addVisibilityEndpoints } from './visibility.ts';

export const labelsArea: Area = {
  name: 'labels',
  setUp(server) {
    const { store } = server;
    const send = (label: StoredLabel) => sentLabel(store, label);

    server.get('/management/getAllLabelsForCustomer', 'everyone', (call) => listedLabels(store, call).map(send));
    server.get('/tagging/getAllTagsForCustomer', 'everyone', ({ customer, query }) => {
      const modules = idList(query['moduleIds']?.replace(/[[\]]/g, ''), 'moduleIds');
      return customerLabels(store, customer.id)
        .filter(({ moduleId }) => moduleId.some((module) => modules.includes(module)))
        .map(send);
    });
    server.get('/tagging/getAllSystemTagsForCustomer', 'everyone', ({ customer }) =>
      customerSystemLabels(store, customer.id),
    );
    server.get('/tagging/getTagMetaData', 'everyone', () => labelMetadata);
    server.get('/tagging/getBuildingTag', 'everyone', ({ customer }) => {
      const structure = buildingLabel(store, customer.id);
      return structure && send(structure);
    });

    server.post('/labelViews/getLabelViews', 'everyone', ({ customer }) => sentViews(store, customer.id));
    server.post('/labelViews/saveLabelViews', 'admin', (call) => saveViews(store, call));

    server.post('/transactionType/getTransactionInfo', 'everyone', (call) => askedHistory(store, call));
    addVisibilityEndpoints(server);
  },
  sample: addSampleLabels,
};

/** How a request names the record whose history it wants, and the rights that show such a record: any of them will do. */
const histories: [field: string, subject: HistorySubject, rights: string[]][] = [
  ['customerguestinstanceId', 'stay', ['recordManager', 'dashboard']],
  ['companyId', 'company', ['manage']],
  ['maintenanceId', 'task', ['taskManager', 'recordTasks', 'dashboard']],
  ['customertabletId', 'room', ['admin']],
  ['invoiceId', 'invoice', ['invoices']],
  ['buildingId', 'building', ['admin']],
  ['dealId', 'option', ['recordDeals', 'dashboard']],
];

function askedHistory(store: Store, { body, customer, user }: RequestCall) {
  for (const [field, subject, rights] of histories) {
    const id = optionalNumber(body[field], field);
    if (!id) continue;
    if (!rights.some((right) => isOn(user.security[right])))
      throw new Refusal(403, 'You do not have the right to do this');
    // A stay's history also tells what became of its contact.
    if (subject === 'stay')
      return historyOf(store, ['stay', id], ['contact', findStay(store, customer.id, id).contactId]);
    const [first] = transactions(store).by('subject', `${subject} ${id}`);
    if (first && first.customerId !== customer.id) throw new Refusal(404, `There is no such ${subject}`);
    return historyOf(store, [subject, id]);
  }
  throw new Refusal(400, 'Whose history?');
}

function listedLabels(store: Store, { customer, query }: RequestCall): StoredLabel[] {
  const module = optionalNumber(query['moduleId'], 'moduleId');
  const view = findView(store, customer.id, optionalNumber(query['customerrecordviewId'], 'customerrecordviewId') ?? 0);
  return customerLabels(store, customer.id).filter(
    (label) =>
      (module === undefined || label.moduleId.includes(module)) &&
      !(isOn(query['skipSubLabels']) && label.ownerTagId) &&
      (!isOn(query['active']) || isOn(label.active)) &&
      !view?.tagId.includes(label.id) &&
      !view?.tagGroupId.includes(label.tagGroupId ?? 0),
  );
}

const sentViews = (store: Store, customerId: number) =>
  labelViews(store)
    .by('customerId', customerId)
    .map(({ id, labelviewname, moduleIds }) => ({ labelviewId: id, labelviewname, moduleIds }));

/** The sent list is all that there is from now on. */
function saveViews(store: Store, { body, customer }: RequestCall) {
  const stored = labelViews(store).by('customerId', customer.id);
  const kept = new Set<number>();
  for (const entry of list(body['labelViews'], 'labelViews', 500).map((view) => record(view, 'labelViews'))) {
    const view = {
      labelviewname: text(entry['labelviewname'], 'labelviewname', 100).trim(),
      moduleIds: idList(entry['moduleIds'], 'moduleIds'),
    };
    const id = optionalNumber(entry['labelviewId'], 'labelviewId');
    if (id && !stored.some((one) => one.id === id)) throw new Refusal(404, 'There is no such label view');
    kept.add(
      id ? labelViews(store).update(id, view).id : labelViews(store).insert({ ...view, customerId: customer.id }).id,
    );
  }
  for (const { id } of stored) if (!kept.has(id)) removeView(store, customer.id, id);
  return sentViews(store, customer.id);
}

function removeView(store: Store, customerId: number, id: number): void {
  labelViews(store).remove(id);
  for (const { id: label, labelViewIds } of labels(store).by('customerId', customerId)) {
    if (labelViewIds?.includes(id))
      labels(store).update(label, { labelViewIds: labelViewIds.filter((view) => view !== id) });
  }
}
