/*
 * Defines the area through which the console reads labels, system labels and the building label,
 * and through which administrators save label views. Handlers select stored labels for the calling
 * customer, and `send` then turns each into the form for the console. Filtering therefore works on
 * stored members such as `ownerTagId`, which the sent form no longer has.
 */
import type { Area } from '../../platform/area.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field } from '../../platform/fields.ts';
import { ownViews, unlimitedUsers } from '../record-views/record-view.service.ts';
import { labelViewsForm, listedViews, saveViews } from './label-views.ts';
import { buildingLabel, customerLabels, sentLabel, type StoredLabel } from './labels.service.ts';
import { addSampleLabels } from './sample.ts';
import { customerSystemLabels } from './system-labels.service.ts';

const labelSearch = {
  moduleId: field.wholeNumber().optional(),
  customerrecordviewId: field.id().optional(),
  skipSubLabels: field.flag(),
  active: field.flag(),
};

/** Labels are fields that a customer defines. All areas use them in their forms and filters. */
export const labelsArea: Area = {
  name: 'labels',
  setUp(server) {
    const { store } = server;
    const send = (label: StoredLabel) => sentLabel(store, label);

    server.get('/management/getAllLabelsForCustomer', 'everyone', labelSearch, (call) => listedLabels(call).map(send));
    const ofModules = { moduleIds: field.list(field.id()) };
    // A label passes if it shares at least one module with the request: modules 1 and 3 match a
    // request for 3 and 5. An empty list matches no label.
    server.get('/tagging/getAllTagsForCustomer', 'everyone', ofModules, ({ customer, sent }) =>
      customerLabels(store, customer.id)
        .filter(({ moduleId }) => moduleId.some((module) => sent.moduleIds.includes(module)))
        .map(send),
    );
    server.get('/tagging/getAllSystemTagsForCustomer', 'everyone', ({ customer }) =>
      customerSystemLabels(store, customer.id),
    );
    server.get('/tagging/getBuildingTag', 'everyone', ({ customer }) => {
      const structure = buildingLabel(store, customer.id);
      // A customer may have no building label; the answer is then undefined.
      return structure && send(structure);
    });

    server.post('/labelViews/getLabelViews', 'everyone', listedViews);
    unlimitedUsers(server).post('/labelViews/saveLabelViews', 'admin', labelViewsForm, saveViews);
  },
  sample: addSampleLabels,
};

/**
 * The conditions add up, and those that weren't sent let every label pass. A record view works as
 * a list of exclusions: it hides the labels and groups that it names. A label without a group is
 * looked up as group 0.
 */
function listedLabels(call: Call<typeof labelSearch>): StoredLabel[] {
  const { store, customer, sent } = call;
  const view = ownViews.find(call, sent.customerrecordviewId);
  return customerLabels(store, customer.id).filter(
    (label) =>
      (sent.moduleId === null || label.moduleId.includes(sent.moduleId)) &&
      !(sent.skipSubLabels && label.ownerTagId) &&
      (!sent.active || label.active) &&
      !view?.tagId.includes(label.id) &&
      !view?.tagGroupId.includes(label.tagGroupId ?? 0),
  );
}
