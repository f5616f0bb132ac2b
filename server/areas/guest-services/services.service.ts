import type { ServiceItem as ListedItem, ServiceType } from '../../../src/app/guest-services/service.model.ts';
import type { LabelFilterRow } from '../../../src/app/label-filter/label-filter.model.ts';
import { foreignKey, inField } from '../../platform/dependents.ts';
import { field } from '../../platform/fields.ts';
import { Owned } from '../../platform/owned.ts';
import type { Store, Stored } from '../../platform/store.ts';
import { sendsMessages } from '../guest-messages/stored-messages.service.ts';
import { holdsLabelFilter } from '../labels/value-holders.service.ts';

/** The types of services. They are the same for all customers. */
export const serviceTypes: ServiceType[] = [
  { refServiceId: 1, Description: 'Amenities' },
  { refServiceId: 2, Description: 'Dining' },
  { refServiceId: 3, Description: 'Transportation' },
];

export const typeName = (id: number): string =>
  serviceTypes.find(({ refServiceId }) => refServiceId === id)!.Description;

interface OfCustomer extends Stored {
  customerId: number;
}

export interface ServiceCategory extends OfCustomer {
  categoryName: string;
  categoryImage: string | null;
  position: number;
}

/** A named group of services of the same type. */
export interface ServiceFamily extends OfCustomer {
  familyName: string;
  refServiceId: number;
  position: number;
}

export interface ServiceItemFamilyLink extends OfCustomer {
  serviceItemId: number;
  familyId: number;
}

/** An option that several services can use. */
export interface ServiceOption extends OfCustomer {
  name: string;
  description: string;
}

/** An option of one service, with its price. */
export interface ServiceItemOption extends OfCustomer {
  serviceItemId: number;
  refServiceItemOptionId: number;
  value: number;
  selectLimit: number;
  isOptionAvailable: 0 | 1;
}

/** A service that can be ordered. */
export interface ServiceItem
  extends
    OfCustomer,
    Omit<ListedItem, 'ServiceItemID' | 'ServType' | 'ServCat' | 'serviceStartTime' | 'serviceEndTime'> {
  /** The position among the services of the same type and category. */
  position: number;
  /** The hours of the day at the property. */
  startHour: number;
  endHour: number;
  tagFilterLines: LabelFilterRow[];
}

export const serviceCategories = (store: Store) => store.collection<ServiceCategory>('serviceCategories');
export const serviceFamilies = (store: Store) => store.collection<ServiceFamily>('serviceFamilies');
export const serviceItemFamilies = (store: Store) => store.collection<ServiceItemFamilyLink>('serviceItemFamilies');
export const serviceOptions = (store: Store) => store.collection<ServiceOption>('serviceOptions');
export const serviceItemOptions = (store: Store) => store.collection<ServiceItemOption>('serviceItemOptions');
export const serviceItems = (store: Store) => store.collection<ServiceItem>('serviceItems');
sendsMessages(serviceItems, (item) => [item.customerMessageId, item.customerEventId, item.orderOverdueMessageId]);
export const ownServiceItems = new Owned('service', serviceItems, { name: ({ ServiceName }) => ServiceName });
export const ownServiceCategories = new Owned('category', serviceCategories);
export const ownServiceFamilies = new Owned('family', serviceFamilies);
foreignKey('service', serviceItemOptions, inField('serviceItemId'), 'remove');
foreignKey('service', serviceItemFamilies, inField('serviceItemId'), 'remove');
holdsLabelFilter(serviceItems, 'tagFilterLines', { refuse: 'A service filters by this label' });

/** The field for the service that a request changes. */
export const sentItem = field.record(ownServiceItems).sentAs('serviceId');

/** Sorts services by type, category and position. Services without a category come last in their type. */
export function inCatalogueOrder(store: Store, items: ServiceItem[]): ServiceItem[] {
  const category = ({ refServiceCategoryId }: ServiceItem) =>
    serviceCategories(store).get(refServiceCategoryId ?? 0)?.position ?? Number.MAX_SAFE_INTEGER;
  return items.toSorted(
    (a, b) => a.refServiceId - b.refServiceId || category(a) - category(b) || a.position - b.position,
  );
}

/** The options of a service, in the form in which the console gets them. */
export const optionsOf = (store: Store, item: ServiceItem) =>
  serviceItemOptions(store)
    .by('serviceItemId', item.id)
    .map(({ id, refServiceItemOptionId, value, selectLimit, isOptionAvailable }) => ({
      serviceItemOptionId: id,
      refServiceItemOptionId,
      name: serviceOptions(store).get(refServiceItemOptionId)!.name,
      value,
      selectLimit,
      isOptionAvailable,
    }));
