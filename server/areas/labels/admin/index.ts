/*
 * Combines the registration functions of the label administration and adds two endpoints of its
 * own, for the system fields and for a customer's links to system labels.
 */
import { field } from '../../../platform/fields.ts';
import type { Server } from '../../../platform/server.ts';
import { wholeHouse } from '../../record-views/record-view.service.ts';
import { systemFields } from '../lists.ts';
import { systemLabelLinks, systemLabels } from '../system-labels.service.ts';
import { addDefinitions } from './definitions.ts';
import { color } from './forms.ts';
import { addInfoTexts } from './info-texts.ts';
import { addGroupsAndOrder } from './order.ts';
import { addValues } from './values.ts';

/**
 * Each entry must name one of `systemLabels` by its `tagId` and brings a color. The list takes up
 * to 100 entries.
 */
const chosenLabels = { tags: field.list({ tagId: field.choice(systemLabels, 'tagId', 'tagName'), color }, 100) };

/** The endpoints for the administration of labels. */
export function addLabelAdministration(server: Server): void {
  addDefinitions(server);
  addGroupsAndOrder(server);
  addValues(server);
  addInfoTexts(server);

  server.get('/tag/getSystemFields', 'admin', () => systemFields);
  wholeHouse(server).post('/tagging/saveCustomerTagLinks', 'admin', chosenLabels, ({ store, customer, sent }) => {
    const links = systemLabelLinks(store);
    // The old links go first, so the sent list becomes the full set. An empty list leaves the
    // customer without links.
    for (const { id } of links.by('customerId', customer.id)) links.remove(id);
    for (const link of sent.tags) links.insert({ ...link, customerId: customer.id });
  });
}
