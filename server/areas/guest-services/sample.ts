/*
 * Fills the store with the same sample catalogue for each customer. Categories and one family come
 * first, because the services refer to their ids, and then each service is stored with its options
 * and links. Customers must exist before this runs, and departments too if the services are to
 * have one. Other sample data and tests can refer to these records by name or id, so the order of
 * the entries matters.
 */
import { predefinedIcons } from '../../../src/app/guest-services/service-codes.model.ts';
import { customers } from '../../platform/accounts.ts';
import type { Server } from '../../platform/server.ts';
import { samplePicture } from '../core/sample/pictures.service.ts';
import { departments } from '../staff/staff.service.ts';
import {
  serviceCategories,
  serviceFamilies,
  serviceItemFamilies,
  serviceItemOptions,
  serviceItems,
  serviceOptions,
  type ServiceItem,
} from './services.service.ts';

/**
 * The record of options goes from the name of an option to its price. The last part replaces any
 * field of the stored service, and an entry that needs it but has no options has to give an empty
 * record before it.
 */
type Sample = [
  type: number,
  category: string | null,
  name: string,
  description: string,
  price: number | null,
  options?: Record<string, number>,
  more?: Partial<ServiceItem>,
];

/**
 * The index of an entry becomes the position of its service, and categories are ordered by their
 * first appearance. This is why Other, at the end, comes last within Your room.
 */
const catalogue: Sample[] = [
  [1, 'Housekeeping', 'Extra towels', 'Two bath towels and two hand towels.', 0],
  [
    1,
    'Housekeeping',
    'Extra cleaning',
    'A full cleaning beside the weekly one.',
    45,
    { 'Change of linen': 12, Oven: 18, Balcony: 9.5 },
  ],
  [1, 'Housekeeping', 'Laundry', 'One bag, back within a day.', 18.5, { Ironing: 8, 'Same day': 6.25 }],
  [1, 'Your room', 'Baby cot', 'With mattress and bedding.', 0],
  [
    1,
    'Your room',
    'Late checkout',
    'Keep the room for longer.',
    20,
    { 'Until 14:00': 0, 'Until 18:00': 25 },
    { optionsRequired: 1, maxSelectedOptions: 1 },
  ],
  [1, 'Your room', 'Air conditioner', 'A portable one, in summer.', 30, {}, { ServiceAvailability: 0 }],
  [
    2,
    'Food and drink',
    'Breakfast basket',
    'At your door from 7:00.',
    12.5,
    { 'Orange juice': 2, 'Cheese and ham': 3.25, 'Gluten-free bread': 0 },
  ],
  [2, 'Food and drink', 'Welcome groceries', 'The fridge is filled when you arrive.', 39],
  [
    3,
    'Getting around',
    'Airport transfer',
    'A car for up to four people.',
    55,
    { 'Child seat': 5, 'Large luggage': 10 },
  ],
  [3, 'Getting around', 'Bike for a day', 'With lock and helmet.', 14],
  [1, 'Your room', 'Other', 'Tell us what you need.', 0, {}, { activateTextbox: 1 }],
];

/**
 * Needs an entry for each category name in the catalogue, because the lookup below assumes that it
 * finds one.
 */
const pictures: Record<string, string> = {
  Housekeeping: 'cleaning',
  'Your room': 'room',
  'Food and drink': 'dining',
  'Getting around': 'harbour',
};

export function addSampleServices(server: Server): void {
  const { store } = server;
  for (const { fileName } of predefinedIcons) samplePicture(server, fileName.replace('.png', ''));
  for (const { id: customerId, config } of customers(store).all()) {
    // An entry without a category adds nothing, and the set removes repeated names. The 11 entries
    // give four categories, from Housekeeping at position 0 to Getting around at position 3.
    const names = [...new Set(catalogue.flatMap(([, category]) => category ?? []))];
    const categories = names.map((categoryName, position) =>
      serviceCategories(store).insert({
        customerId,
        categoryName,
        categoryImage: customerId === 1 ? samplePicture(server, pictures[categoryName]!) : null,
        position,
      }),
    );
    const popular = serviceFamilies(store).insert({
      customerId,
      familyName: 'Most asked for',
      refServiceId: 1,
      position: 0,
    });
    // All departments of this customer. A service gets the one with the same name as its category,
    // or else the first one, or null if the customer has none.
    const staff = departments(store).by('customerId', customerId);

    for (const [
      position,
      [refServiceId, category, ServiceName, ServiceDesc, ServiceValue, options = {}, more],
    ] of catalogue.entries()) {
      // The order of the spreads matters: usual comes first and more comes last, so the air
      // conditioner ends up with ServiceAvailability 0 and not 1. An invoice item is created only
      // for a service with a price above 0, and only where the customer has invoices enabled.
      const { id: serviceItemId } = serviceItems(store).insert({
        ...usual,
        customerId,
        position,
        refServiceId,
        refServiceCategoryId: categories.find(({ categoryName }) => categoryName === category)?.id ?? null,
        departmentId: (staff.find(({ departmentName }) => departmentName === category) ?? staff[0])?.id ?? null,
        ServiceName,
        ServiceDesc,
        ServiceValue,
        createinvoiceitem: ServiceValue && config.INVOICES_ENABLED ? 1 : 0,
        ...more,
      });
      // Puts three services in the family: Extra towels, Extra cleaning and Laundry.
      if (category === 'Housekeeping')
        serviceItemFamilies(store).insert({ customerId, serviceItemId, familyId: popular.id });
      for (const [name, value] of Object.entries(options)) {
        // Each name creates a new option without looking for an existing one, so a name used with
        // two services would appear twice in the customer's list.
        const { id: refServiceItemOptionId } = serviceOptions(store).insert({ customerId, name, description: '' });
        serviceItemOptions(store).insert({
          customerId,
          serviceItemId,
          refServiceItemOptionId,
          value,
          selectLimit: 0,
          isOptionAvailable: 1,
        });
      }
    }
  }
}

/**
 * The values that a sample service has unless its entry says otherwise: open from 7 to 22,
 * available, and without limits on days, statuses or labels. It can stand below addSampleServices
 * because it is read only when that function runs, after the module has loaded.
 */
const usual = {
  serviceIcon: '',
  serviceImage: null,
  serviceVideoLink: null,
  startHour: 7,
  endHour: 22,
  daysAvailable: null,
  gueststatusId: [],
  tagFilterLines: [],
  IsSpecial: 0,
  deliveryTimePadding: 0,
  alert: null,
  customerMessageId: null,
  customerEventId: null,
  orderOverdueSettingId: null,
  orderOverdueMessageId: null,
  maxSelectedOptions: 0,
  ServiceAvailability: 1,
  activateTextbox: 0,
  textboxRequired: 0,
  optionsRequired: 0,
} satisfies Partial<ServiceItem>;
