/*
 * Registers the endpoints to list, add, change, order and delete services. Requests are read with
 * the shared item form, and their results go to the store, where a service, its family links and
 * its option links are separate records. Changes find the service among those of the asking
 * customer, so an id of another customer is refused before anything is written. The list turns the
 * stored records into what the console expects, with names for types and categories and with times
 * instead of hours.
 */
import type { ServiceItem as ListedItem } from '../../../src/app/guest-services/service.model.ts';
import { releaseDependents } from '../../platform/dependents.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field } from '../../platform/fields.ts';
import { nextPosition, putInOrder } from '../../platform/positions.ts';
import type { Server } from '../../platform/server.ts';
import { unlimitedUsers } from '../record-views/record-view.service.ts';
import { stayStatuses } from '../records/records.service.ts';
import { listedDepartments } from '../staff/staff.service.ts';
import { listedHour } from './hours.ts';
import { departmentId, itemForm } from './item-form.ts';
import { optionLink } from './options.ts';
import {
  inCatalogueOrder,
  ownServiceFamilies,
  ownServiceItems,
  sentItem as item,
  serviceCategories,
  serviceItemFamilies,
  serviceItemOptions,
  serviceItems,
  serviceTypes,
  typeName,
} from './services.service.ts';

/**
 * A family and options can be sent only with a new service. Later they are changed through
 * endpoints of their own.
 */
const newItem = {
  ...itemForm,
  familyId: field.idOf(ownServiceFamilies).optional().sentAs('serviceFamily'),
  options: field.list(optionLink, 200).sentAs('serviceItemOptions'),
};

export function addItems(server: Server): void {
  const { store } = server;
  const unlimited = unlimitedUsers(server);
  const items = serviceItems(store);

  // All users can ask, because the form of a post also lists the services.
  server.get('/services/serviceItemsByProvider', 'everyone', listedItems);
  server.get('/services/fetchServiceTypes', 'admin', () => serviceTypes);
  server.get('/services/statusofGuestServiceList', 'admin', () => stayStatuses);
  // The filter has its own endpoint because listedItems leaves it out.
  server.get('/services/getTagFilterLines', 'admin', { item }, ({ sent }) => sent.item.tagFilterLines);
  server.get('/services/getAssignDepartments', 'admin', (call) =>
    listedDepartments(call).map((department) => ({ ...department, showInTaskManager: 1 })),
  );

  unlimited.post('/services/addServiceItem', 'admin', newItem, (call) => {
    // The family and the options are not fields of the stored service, so they are separated from
    // the form before it is inserted.
    const { familyId, options, ...form } = call.sent;
    const customerId = call.customer.id;
    // The service has to be inserted first, because the links need its id. Its position comes
    // after the customer's other services, whatever their category.
    const { id } = items.insert({ ...form, customerId, position: nextPosition(ownServiceItems.list(call)) });
    if (familyId) serviceItemFamilies(store).insert({ customerId, serviceItemId: id, familyId });
    for (const option of options) serviceItemOptions(store).insert({ ...option, customerId, serviceItemId: id });
    return { message: 'Service added', insertId: id };
  });

  // The request contains the options of the service too. They are ignored, because each one was stored when it was added.
  unlimited.post('/services/updateServiceItem', 'admin', { item: item.sentAs('id'), ...itemForm }, ({ sent }) => {
    // The rest of the form is written as it is. It contains no position or customer, so an update
    // leaves both unchanged.
    const { item, ...form } = sent;
    items.update(item.id, form);
    return { message: 'Service updated' };
  });

  unlimited.post('/services/removeServiceItem', 'admin', { item }, ({ sent: { item } }) => {
    // Clears what refers to the service, such as its option links and its place in posts, before
    // the record itself is removed. Without this they would keep the id of a service that no
    // longer exists.
    releaseDependents(store, 'service', item.id);
    items.remove(item.id);
    return { message: 'Service deleted' };
  });

  unlimited.post('/services/toggleServiceItemAvailability', 'admin', { item, avail: field.flag() }, ({ sent }) => {
    items.update(sent.item.id, { ServiceAvailability: sent.avail });
    return { message: sent.avail ? 'The service is available' : 'The service is not available' };
  });

  unlimited.post('/services/updateServiceDepartment', 'admin', { item, departmentId }, ({ sent }) => {
    // Changes this one field, so the console doesn't have to send the whole form.
    items.update(sent.item.id, { departmentId: sent.departmentId });
    return { message: 'Department updated' };
  });

  unlimited.post('/services/updateServiceItemOrder', 'admin', { IdList: field.list(item) }, (call) => {
    // The whole list of the customer is passed along with the sent ids, since the request may name
    // only some of the services.
    putInOrder(items, ownServiceItems.list(call), call.sent.IdList);
    return { message: 'Service order updated' };
  });
}

/**
 * Every stored field that is not taken out here goes into the answer, so a field added to the
 * stored service also reaches all users who can ask for the list. A service without a category is
 * looked up with id 0, and null is sent when no category is found.
 */
function listedItems(call: Call): ListedItem[] {
  const hours: string[] = [];
  // Keeps each result by its hour for the length of this call. Services that are all open from 7
  // to 22 need two calculations, however many there are.
  const timeOf = (hour: number) => (hours[hour] ??= listedHour(hour, call.customer.timeZone));
  return inCatalogueOrder(call.store, ownServiceItems.list(call)).map(
    ({ id, position: _position, tagFilterLines: _filter, ...item }) => ({
      ...item,
      ServiceItemID: id,
      ServType: typeName(item.refServiceId),
      ServCat: serviceCategories(call.store).get(item.refServiceCategoryId ?? 0)?.categoryName ?? null,
      serviceStartTime: timeOf(item.startHour),
      serviceEndTime: timeOf(item.endHour),
    }),
  );
}
