/*
 * Serves the admin endpoints for guest information, which consists of sections and the items
 * inside them. Both are stored per customer with a position, and both get renamed ids on their way
 * to the client. An item stores just the id of its section, so the combined list walks the
 * customer's sections in order and copies title and category from the section onto its items.
 * Handlers that change something are registered through `unlimitedUsers`, the two lists directly
 * on the server.
 */
import {
  type GuestInfoItem,
  type GuestInfoSubCategory,
  infoCategories,
} from '../../../src/app/administration/info/info.model.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field } from '../../platform/fields.ts';
import { Owned, type OwnedRecord } from '../../platform/owned.ts';
import { inOrder, nextPosition, putInOrder } from '../../platform/positions.ts';
import type { Server } from '../../platform/server.ts';
import type { Store } from '../../platform/store.ts';
import { optionalFile } from '../files/uploads.service.ts';
import { unlimitedUsers } from '../record-views/record-view.service.ts';

/**
 * The client's name for the id is left out because the stored record has its own `id`.
 * `listedSection` puts the name back.
 */
type Section = OwnedRecord & Omit<GuestInfoSubCategory, 'customerInfoCategoryId'> & { position: number };
type Item = OwnedRecord & Omit<GuestInfoItem, 'customerinformationid' | 'title' | 'category'> & { position: number };

export const infoSections = (store: Store) => store.collection<Section>('infoSections');
export const infoItems = (store: Store) => store.collection<Item>('infoItems');
const ownSections = new Owned('sub-category', infoSections);
const ownItems = new Owned('item', infoItems);

/**
 * The values of an item that nobody has filled in yet. Owner, section and position are missing
 * here, so whoever inserts it must add these three.
 */
export const blankItem = {
  itemName: '',
  description: null,
  url: null,
  address: null,
  bookingAvailable: 0,
  itemimage: null,
  itemVideoLink: null,
};

/**
 * The client sends an id under this name, but the handlers get the stored record and can read its
 * old values from it.
 */
const section = field.record(ownSections).sentAs('customerInfoCategoryId');
const sectionForm = { title: field.text(200).titled('Title'), titleimage: optionalFile.sentAs('titleImage') };

const item = field.record(ownItems).sentAs('customerInfoId');
const itemForm = {
  itemName: field.text(200).titled('Item Name'),
  description: field.html(2_000_000).optional(),
  url: field.text(2000).optional().titled('URL'),
  address: field.text(500).optional().titled('Address'),
  customerInfoCategoryId: field.idOf(ownSections).titled('Sub Category'),
  bookingAvailable: field.flag(),
  itemimage: optionalFile.sentAs('image'),
  itemVideoLink: field.exactText(5000).optional().sentAs('videoLink'),
};

export function addInformation(server: Server): void {
  addSections(server);
  addItems(server);
}

/**
 * `position` is taken out by name so that the spread doesn't pass it on. The client sees the order
 * from the list itself.
 */
const listedSection = ({ id, position: _position, ...section }: Section): GuestInfoSubCategory => ({
  customerInfoCategoryId: id,
  ...section,
});

function addSections(server: Server): void {
  const unlimited = unlimitedUsers(server);
  const sections = infoSections(server.store);
  const newSection = { ...sectionForm, category: field.choice(infoCategories, 'value', 'text') };

  server.get('/customerInfo/getInfoTitles', 'admin', (call) => inOrder(ownSections.list(call)).map(listedSection));

  unlimited.post('/customerInfo/addCustomerInfoTitle', 'admin', newSection, (call) => {
    const customerId = call.customer.id;
    // The position is counted among this customer's sections before the new one is in the store.
    const added = sections.insert({ ...call.sent, customerId, position: nextPosition(ownSections.list(call)) });
    // Add an empty item, because the page lists only sub-categories that have one.
    infoItems(call.store).insert({
      ...blankItem,
      customerId,
      customerInfoCategoryId: added.id,
      position: lastPlace(call),
    });
    return [listedSection(added)];
  });

  const changedSection = { section, ...sectionForm };
  // Without a new picture the section keeps the one it has. The category isn't part of this form,
  // so a section stays in the category it was created in.
  unlimited.post('/customerInfo/updateTitle', 'admin', changedSection, ({ sent: { section, title, titleimage } }) =>
    listedSection(sections.update(section.id, { title, titleimage: titleimage ?? section.titleimage })),
  );

  unlimited.post('/customerInfo/updateCustomerInfoCategoryOrder', 'admin', { sortedIds: field.list(section) }, (call) =>
    putInOrder(sections, ownSections.list(call), call.sent.sortedIds),
  );
}

/**
 * Counts over all items of the customer, not just those of one section. Positions inside a section
 * can therefore have gaps, which does no harm because they are used for sorting.
 */
const lastPlace = (call: Call): number => nextPosition(ownItems.list(call));

function addItems(server: Server): void {
  const unlimited = unlimitedUsers(server);
  const items = infoItems(server.store);

  // Items are looked up by section id alone. They belong to the right customer because the
  // sections come from `ownSections`. The inner `id` is the item's and hides the section's.
  server.get('/customerinformation/getOpen', 'admin', (call) =>
    inOrder(ownSections.list(call)).flatMap(({ id, title, category }) =>
      inOrder(items.by('customerInfoCategoryId', id)).map(({ id, position: _position, ...item }): GuestInfoItem => ({
        customerinformationid: id,
        ...item,
        title,
        category,
      })),
    ),
  );

  unlimited.post('/customerInfo/addCustomerInfo', 'admin', itemForm, (call) => ({
    insertId: items.insert({ ...call.sent, customerId: call.customer.id, position: lastPlace(call) }).id,
  }));

  unlimited.post('/customerInfo/updateCustomerInfo', 'admin', { item, ...itemForm }, (call) => {
    const { item, ...form } = call.sent;
    // An item that stays in its section keeps its place. One that moves goes to the end, as its
    // old position would put it somewhere in the middle of the new section.
    const stays = form.customerInfoCategoryId === item.customerInfoCategoryId;
    items.update(item.id, { ...form, position: stays ? item.position : lastPlace(call) });
  });

  unlimited.post('/customerInfo/deleteItem', 'admin', { item: item.sentAs('infoId') }, ({ sent }) =>
    items.remove(sent.item.id),
  );

  // `void` drops the updated record, so this endpoint answers without data.
  unlimited.post(
    '/customerInfo/removeInfoImage',
    'admin',
    { item },
    ({ sent }) => void items.update(sent.item.id, { itemimage: null }),
  );

  unlimited.put(
    '/customerInfo/toggleBookingAvailability/:customerInfoId/:avail',
    'admin',
    { item, avail: field.oneOf([0, 1]) },
    ({ sent }) => void items.update(sent.item.id, { bookingAvailable: sent.avail }),
  );

  unlimited.post('/customerInfo/updateCustomerInfoItemOrder', 'admin', { sortedIds: field.list(item) }, (call) =>
    putInOrder(items, ownItems.list(call), call.sent.sortedIds),
  );
}
