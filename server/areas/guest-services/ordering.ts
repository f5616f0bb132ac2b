/*
 * Registers the endpoints with which staff see what can be ordered for a guest and place the
 * orders. The list and the order both rely on isOffered, so a service that is hidden from the list
 * is also refused when it is ordered. The rules for options and prices are in placeOrder, and the
 * handlers here only find the record and pass on the lines.
 */
import type { OrderableService } from '../../../src/app/journey-item/orders/service-order.model.ts';
import { field, read } from '../../platform/fields.ts';
import type { Server } from '../../platform/server.ts';
import { openRecord, recordIds } from '../records/parts.service.ts';
import { availableOptions, isOffered, orderedItem, orderLine, placeOrder } from './ordering.service.ts';
import { inCatalogueOrder, ownServiceItems } from './services.service.ts';

/**
 * An order has 1 to 50 lines. The length of the list serves as the answer of the check, so an
 * empty list is refused.
 */
const placedOrder = {
  guestId: recordIds.guestId.sentAs('customerGuestInstanceId'),
  guestMasterId: recordIds.guestMasterId,
  orders: field.list(orderLine, 50).must('a list of orders', (orders) => orders.length),
};

/** The page of a contact sends the text "null" as the id of its stay. */
const askedStay = field
  .text(20)
  .optional()
  .map((id, asker) => read(asker, recordIds.guestId, id === 'null' ? null : id, 'customerguestinstanceId'))
  .like('null');

export function addOrdering(server: Server): void {
  const { store } = server;

  const forStay = { customerguestinstanceId: askedStay };
  server.get('/serviceItem/fetchServiceItems/Amenities', 'recordJourney', forStay, (call) => {
    // Without a stay, as on the page of a contact, only the availability of a service counts. With
    // one, its labels and status have to fit as well.
    const offered = ownServiceItems
      .list(call)
      .filter((item) => isOffered(store, item, call.sent.customerguestinstanceId));
    // Options that are switched off don't count for hasOptions, so the flag agrees with what
    // fetchSubOptions returns.
    const serviceItems = inCatalogueOrder(store, offered).map((item): OrderableService => ({
      ServiceItemID: item.id,
      ServiceName: item.ServiceName,
      ServiceValue: item.ServiceValue,
      hasOptions: availableOptions(store, item).length > 0,
      createinvoiceitem: item.createinvoiceitem,
    }));
    return { serviceItems };
  });

  server.get('/serviceItemOptions/fetchSubOptions/:serviceItemId', 'recordJourney', { item: orderedItem }, ({ sent }) =>
    availableOptions(store, sent.item),
  );

  server.post('/concierge/PlaceOrder', 'recordJourney', placedOrder, (call) => {
    const { stay, contact } = openRecord(call, call.sent);
    // The order belongs to the stay if there is one, and otherwise to the contact. Lines are
    // placed one after the other, and a refused line throws, so the lines after it are not reached
    // and no success is reported.
    for (const line of call.sent.orders) placeOrder(server, call, stay ?? contact, line);
    return { Result: 'Success' };
  });
}
