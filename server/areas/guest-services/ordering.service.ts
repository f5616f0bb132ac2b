import { product, sum } from '../../../src/app/shared/money/money.model.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field, readPlain, type Sent } from '../../platform/fields.ts';
import { perServer } from '../../platform/per-server.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import type { Store } from '../../platform/store.ts';
import { addToJourney, type StoredEntry } from '../journey/journey.service.ts';
import { labelFilter, labelTest } from '../labels/label-filter.service.ts';
import { stayValues } from '../records/system-values.service.ts';
import { type Contact, isStay, type Stay } from '../records/records.service.ts';
import { fullName } from '../staff/staff.service.ts';
import { optionsOf, ownServiceItems, serviceCategories, type ServiceItem, typeName } from './services.service.ts';

/** The field for the service that is ordered. */
export const orderedItem = field.record(ownServiceItems).sentAs('serviceItemId');

/** The fields of an order. The price is not read from the request: it is that of the service. */
export const orderLine = {
  item: orderedItem,
  orderQty: field.wholeNumber(1, 1000).or(1),
  specialInstructions: field.text(5000).or(''),
  itemOptions: field.list({ serviceItemOptionId: field.id() }, 100).like([]),
  orderETA: field.moment().optional(),
};

interface Order {
  record: Stay | Contact;
  item: ServiceItem;
  /** The price, including the chosen options. */
  value: number;
  entry: StoredEntry;
}

type AfterOrder = (order: Order) => void;
const afterOrders = perServer((): AfterOrder[] => []);

/** Registers a step that runs after each order, in the same transaction. Areas call it in their `setUp`. */
export function onOrdered(server: Server, step: AfterOrder): void {
  afterOrders(server).push(step);
}

/** Orders a service for a stay or a contact. The journey gets an open entry for it. */
export function placeOrder(server: Server, call: Call, record: Stay | Contact, line: Sent<typeof orderLine>): void {
  const { item } = line;
  const stay = isStay(record) ? record : undefined;
  if (!isOffered(call.store, item, stay)) throw new Refusal(400, `${item.ServiceName} is not on offer`);
  const details = orderDetails(call, line);
  const draft = { customerId: call.customer.id, type: 'order', status: 0, details } as const;
  const entry = addToJourney(server, stay ? 'stay' : 'contact', record.id, draft, call.user);
  for (const step of afterOrders(server)) step({ record, item, value: Number(details.orderValue), entry });
}

export const availableOptions = (store: Store, item: ServiceItem) =>
  optionsOf(store, item).filter(({ isOptionAvailable }) => isOptionAvailable);

/** Whether staff can order a service for this stay. The days and hours of the service don't matter to staff. */
export function isOffered(store: Store, item: ServiceItem, stay: Stay | null | undefined): boolean {
  if (!item.ServiceAvailability || !stay) return Boolean(item.ServiceAvailability);
  const rows = readPlain(labelFilter, item.tagFilterLines);
  const fitsLabels = labelTest(rows)?.(stayValues(store, stay, rows)) ?? true;
  return fitsLabels && (!item.gueststatusId.length || item.gueststatusId.includes(stay.statusFlag));
}

function orderDetails({ store, user }: Call, line: Sent<typeof orderLine>) {
  const { item, orderQty, specialInstructions } = line;
  const ticked = new Set(line.itemOptions.map(({ serviceItemOptionId }) => serviceItemOptionId));
  const options = availableOptions(store, item).filter(({ serviceItemOptionId }) => ticked.has(serviceItemOptionId));
  if (options.length < ticked.size) throw new Refusal(400, 'One of these options is no longer on offer');
  if (item.optionsRequired && !options.length && availableOptions(store, item).length)
    throw new Refusal(400, `Choose an option for ${item.ServiceName}`);
  if (item.maxSelectedOptions && options.length > item.maxSelectedOptions)
    throw new Refusal(400, `Choose at most ${item.maxSelectedOptions} of the options for ${item.ServiceName}`);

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
