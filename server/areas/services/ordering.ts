/*
 * Shows staff what a guest can order and turns their orders into entries of the journey. One route
 * lists the items on offer for a stay or a contact, a second gives the options of one item, and
 * the third places orders. Placing repeats the check of isOffered and then lets orderDetails check
 * the options and work out the price, so an outdated page can't order what has been withdrawn. An
 * entry goes to the stay if there is one, otherwise to the contact.
 */
import type { OrderableService } from '../../../src/app/journey-item/orders/service-order.model.ts';
import { product, sum } from '../../../src/app/shared/money/money.model.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field, read, readPlain, type Sent } from '../../platform/fields.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import type { Store } from '../../platform/store.ts';
import { addToJourney } from '../journey/journey.service.ts';
import { labelFilter, labelTest } from '../labels/label-filter.service.ts';
import { stayValues } from '../records/lists/system-values.service.ts';
import { openRecord, recordIds } from '../records/parts.service.ts';
import type { Stay } from '../records/records.service.ts';
import { fullName } from '../staff/staff.service.ts';
import {
  inCatalogueOrder,
  optionsOf,
  ownServiceItems,
  serviceCategories,
  type ServiceItem,
  typeName,
} from './services.service.ts';

const item = field.record(ownServiceItems).sentAs('serviceItemId');

/** The price is the catalogue's, whatever an order says. */
const orderLine = {
  item,
  orderQty: field.wholeNumber(1, 1000).or(1),
  specialInstructions: field.text(5000).or(''),
  itemOptions: field.list({ serviceItemOptionId: field.id() }, 100).like([]),
  orderETA: field.moment().optional(),
};

/**
 * At least one order line is needed: an empty list has length 0 and fails the check.
 */
const placedOrder = {
  guestId: recordIds.guestId.sentAs('customerGuestInstanceId'),
  guestMasterId: recordIds.guestMasterId,
  orders: field.list(orderLine, 50).must('a list of orders', (orders) => orders.length),
};

/** A contact's page asks with the text "null". */
const askedStay = field
  .text(20)
  .optional()
  .map((id, asker) => read(asker, recordIds.guestId, id === 'null' ? null : id, 'customerguestinstanceId'))
  .like('null');

export function addOrdering(server: Server): void {
  const { store } = server;

  server.get(
    '/serviceItem/fetchServiceItems/Amenities',
    'recordJourney',
    { customerguestinstanceId: askedStay },
    (call) => {
      const offered = ownServiceItems
        .list(call)
        .filter((item) => isOffered(store, item, call.sent.customerguestinstanceId));
      const serviceItems = inCatalogueOrder(store, offered).map((item): OrderableService => ({
        ServiceItemID: item.id,
        ServiceName: item.ServiceName,
        ServiceValue: item.ServiceValue,
        hasOptions: availableOptions(store, item).length > 0,
      }));
      return { serviceItems };
    },
  );

  server.get('/serviceItemOptions/fetchSubOptions/:serviceItemId', 'recordJourney', { item }, ({ sent }) =>
    availableOptions(store, sent.item),
  );

  server.post('/concierge/PlaceOrder', 'recordJourney', placedOrder, (call) => {
    const { stay, contact } = openRecord(call, call.sent);
    for (const line of call.sent.orders) {
      if (!isOffered(store, line.item, stay)) throw new Refusal(400, `${line.item.ServiceName} is not on offer`);
      const entry = {
        customerId: call.customer.id,
        type: 'order',
        status: 0,
        details: orderDetails(call, line),
      } as const;
      addToJourney(server, stay ? 'stay' : 'contact', (stay ?? contact).id, entry, call.user);
    }
    return { Result: 'Success' };
  });
}

const availableOptions = (store: Store, item: ServiceItem) =>
  optionsOf(store, item).filter(({ isOptionAvailable }) => isOptionAvailable);

/** Staff also order outside an item's days and hours. */
function isOffered(store: Store, item: ServiceItem, stay: Stay | null | undefined): boolean {
  // Without a stay there are no labels or status to test, so availability alone decides.
  if (!item.ServiceAvailability || !stay) return Boolean(item.ServiceAvailability);
  const rows = readPlain(labelFilter, item.tagFilterLines);
  // labelTest may give no test at all; then the labels don't limit the item. An empty
  // gueststatusId list likewise admits every status, while a list such as [2, 3] shuts out a stay
  // with statusFlag 1.
  const fitsLabels = labelTest(rows)?.(stayValues(store, stay, rows)) ?? true;
  return fitsLabels && (!item.gueststatusId.length || item.gueststatusId.includes(stay.statusFlag));
}

/**
 * Checks the chosen options of one order line and builds the details of its journey entry.
 * PlaceOrder calls it before addToJourney, so a line that is refused here leaves no entry.
 */
function orderDetails({ store, user }: Call<typeof placedOrder>, line: Sent<typeof orderLine>) {
  const { item, orderQty, specialInstructions } = line;
  const ticked = new Set(line.itemOptions.map(({ serviceItemOptionId }) => serviceItemOptionId));
  const options = availableOptions(store, item).filter(({ serviceItemOptionId }) => ticked.has(serviceItemOptionId));
  // The ticked ids are a set, so an id sent twice counts once. If 3 were ticked and 2 are found,
  // one is unavailable or belongs to another item.
  if (options.length < ticked.size) throw new Refusal(400, 'One of these options is no longer on offer');
  // An item that requires a choice can still be ordered when none of its options is available.
  if (item.optionsRequired && !options.length && availableOptions(store, item).length)
    throw new Refusal(400, `Choose an option for ${item.ServiceName}`);
  // A maxSelectedOptions of 0 or null means no limit.
  if (item.maxSelectedOptions && options.length > item.maxSelectedOptions)
    throw new Refusal(400, `Choose at most ${item.maxSelectedOptions} of the options for ${item.ServiceName}`);

  // Options are priced per piece: an item at 10 with options at 2 and 1.50, ordered 3 times, gives
  // (10 + 3.50) × 3 = '40.50'.
  const value = product([sum([item.ServiceValue, ...options.map(({ value }) => value)]), orderQty]);
  return {
    message: [item.ServiceName, options.map(({ name }) => name).join(', '), specialInstructions]
      .filter(Boolean)
      .join('\n'),
    displayname: fullName(store, user.id),
    requestTime: line.orderETA ?? new Date().toISOString(),
    orderQty,
    orderValue: value.toFixed(2),
    serviceItemId: item.id,
    serviceName: item.ServiceName,
    serviceType: typeName(item.refServiceId),
    serviceCategory: serviceCategories(store).get(item.refServiceCategoryId ?? 0)?.categoryName,
    specialInstructions,
  };
}
