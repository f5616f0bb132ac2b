/*
 * Registers the endpoints for the two ways to group services: categories, of which a service has
 * at most one, and families, which are tied to services by separate link records. Ids in a request
 * are looked up among the records of the asking customer before a handler runs, so the handlers
 * work with records and not with ids. New groups go to the end of the customer's order, and a
 * reorder request rewrites the positions that the lists are sorted by.
 */
import type {
  ServiceCategory,
  ServiceFamily,
  ServiceItemFamilyLink,
} from '../../../src/app/guest-services/service.model.ts';
import { field } from '../../platform/fields.ts';
import { Owned } from '../../platform/owned.ts';
import { inOrder, nextPosition, putInOrder } from '../../platform/positions.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import { optionalFile } from '../files/uploads.service.ts';
import { unlimitedUsers } from '../record-views/record-view.service.ts';
import { serviceType } from './item-form.ts';
import {
  ownServiceCategories,
  ownServiceFamilies,
  sentItem as item,
  serviceCategories,
  serviceFamilies,
  serviceItemFamilies,
  typeName,
} from './services.service.ts';

/**
 * The handler gets the whole record under the key it is declared with, while the request names it
 * refServiceCategoryId. The same field also checks each id in the list of a reorder request.
 */
const category = field.record(ownServiceCategories).sentAs('refServiceCategoryId');
const categoryForm = { categoryName: field.text(200), categoryImage: optionalFile };

const family = field.record(ownServiceFamilies).sentAs('serviceFamilyId');
const familyForm = { familyName: field.text(200).sentAs('serviceFamily'), refServiceId: serviceType };
/**
 * This is the id of a link between a service and a family, although the request uses the same name
 * for it as for the id of a family.
 */
const link = field.record(new Owned('family', serviceItemFamilies)).sentAs('serviceFamilyId');

export function addCategories(server: Server): void {
  const unlimited = unlimitedUsers(server);
  const categories = serviceCategories(server.store);

  server.get('/services/fetchServiceCategoriesByProvider', 'admin', (call) =>
    inOrder(ownServiceCategories.list(call)).map(({ id, categoryName, categoryImage }): ServiceCategory => ({
      refServiceCategoryId: id,
      categoryName,
      categoryImage,
    })),
  );

  unlimited.post('/services/addServiceItemCategory', 'admin', categoryForm, (call) => {
    // Calculated from the customer's own categories, so the positions of one customer don't depend
    // on those of another.
    const position = nextPosition(ownServiceCategories.list(call));
    const { id } = categories.insert({ ...call.sent, position, customerId: call.customer.id });
    return { message: 'Category added', insertId: id };
  });

  unlimited.post('/services/updateServiceItemCategory', 'admin', { category, ...categoryForm }, ({ sent }) => {
    // The category is taken out of the form, because the rest is written to the record as it is.
    const { category, ...form } = sent;
    categories.update(category.id, form);
    return { message: 'Category updated' };
  });

  unlimited.post('/services/updateServiceCategoryOrder', 'admin', { IdList: field.list(category) }, (call) => {
    putInOrder(categories, ownServiceCategories.list(call), call.sent.IdList);
    return { message: 'Category order updated' };
  });
}

export function addFamilies(server: Server): void {
  const unlimited = unlimitedUsers(server);
  const [families, links] = [serviceFamilies(server.store), serviceItemFamilies(server.store)];

  // Without a type each family is compared with its own type, so all of them pass. The last sort
  // is stable and keeps the stored order within a type: types 2, 1, 1 at positions 0, 1, 2 are
  // listed as the two of type 1 in their order, then type 2.
  server.get('/services/fetchServiceFamilies', 'admin', { type: serviceType.optional() }, (call) =>
    inOrder(ownServiceFamilies.list(call))
      .filter(({ refServiceId }) => refServiceId === (call.sent.type ?? refServiceId))
      .sort((a, b) => a.refServiceId - b.refServiceId)
      .map(({ id, familyName, refServiceId }): ServiceFamily => ({
        customerServiceFamilyId: id,
        familyName,
        refServiceId,
        Description: typeName(refServiceId),
      })),
  );

  unlimited.post('/services/addServiceFamily', 'admin', familyForm, (call) => {
    const position = nextPosition(ownServiceFamilies.list(call));
    const { id } = families.insert({ ...call.sent, position, customerId: call.customer.id });
    return { message: 'Family added', insertId: id };
  });

  unlimited.post('/services/updateServiceFamilyOrder', 'admin', { IdList: field.list(family) }, (call) => {
    putInOrder(families, ownServiceFamilies.list(call), call.sent.IdList);
    return { message: 'Family order updated' };
  });

  // Here serviceFamilyId is the id of the link, which removeFamilyFromItem expects back, and
  // customerServiceFamilyId is that of the family. Each link must point to an existing family, or
  // reading its name throws.
  server.get('/services/fetchServiceItemFamiliesById', 'admin', { item }, ({ sent }) =>
    links.by('serviceItemId', sent.item.id).map(({ id, familyId }): ServiceItemFamilyLink => ({
      serviceFamilyId: id,
      customerServiceFamilyId: familyId,
      familyName: families.get(familyId)!.familyName,
    })),
  );

  unlimited.post('/services/addFamilyToItem', 'admin', { item, family }, ({ sent: { item, family } }) => {
    // A service can be in several families, but only once in each. A second link would list the
    // same family twice.
    if (links.by('serviceItemId', item.id).some(({ familyId }) => familyId === family.id))
      throw new Refusal(409, `${item.ServiceName} is in this family already`);
    const { id } = links.insert({ customerId: item.customerId, serviceItemId: item.id, familyId: family.id });
    return { message: 'Family added', insertId: id };
  });

  unlimited.post('/services/removeFamilyFromItem', 'admin', { link }, ({ sent }) => {
    // Removes only the link. The family and its other services stay as they are.
    links.remove(sent.link.id);
    return { message: 'Family removed' };
  });
}
