/*
 * Assembles the endpoints of label administration. setUp hands the server to the add functions of
 * the neighbouring modules and then registers three endpoints of its own. Two of them answer with
 * constant lists and don't read the store; the third replaces the customer's links to system
 * labels.
 */
import type { Area } from '../../platform/area.ts';
import { field } from '../../platform/fields.ts';
import { systemLabelLinks, systemLabels } from '../labels/system-labels.service.ts';
import { unlimitedUsers } from '../record-views/record-view.service.ts';
import { addDefinitions } from './definitions.ts';
import { color } from './forms.ts';
import { addInfoTexts } from './info-texts.ts';
import { labelMetadata, systemFields } from './lists.ts';
import { addGroupsAndOrder } from './order.ts';
import { addValues } from './values.ts';
import { addVisibilityEndpoints } from './visibility.ts';

const chosenLabels = { tags: field.list({ tagId: field.choice(systemLabels, 'tagId', 'tagName'), color }, 100) };

/** The administration of labels, and the rules for the fields and panels of a record page. */
export const labelAdminArea: Area = {
  name: 'label-admin',
  setUp(server) {
    addDefinitions(server);
    addGroupsAndOrder(server);
    addValues(server);
    addInfoTexts(server);
    addVisibilityEndpoints(server);

    server.get('/tagging/getTagMetaData', 'everyone', () => labelMetadata);
    server.get('/tag/getSystemFields', 'admin', () => systemFields);
    unlimitedUsers(server).post('/tagging/saveCustomerTagLinks', 'admin', chosenLabels, ({ store, customer, sent }) => {
      const links = systemLabelLinks(store);
      // The old links go first, so the sent list is the complete new state: an empty list leaves
      // the customer without links.
      for (const { id } of links.by('customerId', customer.id)) links.remove(id);
      for (const link of sent.tags) links.insert({ ...link, customerId: customer.id });
    });
  },
};
