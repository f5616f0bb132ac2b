/*
 * Registers the endpoints to list, add, change and remove entries of two simple lists, review
 * sites and dining rooms. Both use the same function, which gets the path, the collection, the
 * form fields and the client's name for the id. Its handlers share one collection for writing and
 * one owner check for reading and for finding the sent entry.
 */
import { field, type Fields } from '../../platform/fields.ts';
import { Owned, type OwnedRecord } from '../../platform/owned.ts';
import type { Server } from '../../platform/server.ts';
import type { Collection, Store } from '../../platform/store.ts';
import { uploadedFile } from '../files/uploads.service.ts';
import { unlimitedUsers } from '../record-views/record-view.service.ts';

/**
 * The fields differ from list to list, so the type leaves them open and the form given to
 * `addLookup` decides what is stored.
 */
type Entry = OwnedRecord & Record<string, unknown>;

export const reviewSites = (store: Store) => store.collection<Entry>('reviewSites');
export const diningRooms = (store: Store) => store.collection<Entry>('diningRooms');

export function addLookups(server: Server): void {
  addLookup(server, '/externalReviewSites', reviewSites, 'review site', 'externalReviewSiteId', {
    externalReviewSiteName: field.text(200).titled('Review Site Name'),
    externalReviewSiteURL: field.exactText(2000).titled('Review Site URL'),
    externalReviewSiteOrder: field.number().titled('Review Site Order'),
  });
  addLookup(server, '/diningRooms', diningRooms, 'dining room', 'diningRoomId', {
    diningRoomName: field.text(200).titled('Dining Room Name'),
    diningRoomDescription: field.text(2000).titled('Dining Room Description'),
    bannerImage: uploadedFile.or('').like(''),
  });
}

/** Adds the endpoints for a simple list. This server doesn't use its entries elsewhere. */
function addLookup(
  server: Server,
  path: string,
  collection: (store: Store) => Collection<Entry>,
  noun: string,
  idName: string,
  fields: Fields,
): void {
  const unlimited = unlimitedUsers(server);
  const [entries, own] = [collection(server.store), new Owned(noun, collection)];
  const entry = field.record(own).sentAs(idName);
  // Gives the id its list-specific name, so entry 3 becomes `{ result: [{ diningRoomId: 3, … }]
  // }`. Adding and updating answer with a list of one, in the same shape as the full list.
  const result = (list: Entry[]) => ({ result: list.map(({ id, ...rest }) => ({ [idName]: id, ...rest })) });

  server.get(`${path}/get`, 'admin', (call) => result(own.list(call)));
  // The owner comes after the spread, so it is taken from the call whatever the form contains.
  unlimited.post(`${path}/add`, 'admin', fields, ({ sent, customer }) =>
    result([entries.insert({ ...sent, customerId: customer.id })]),
  );
  // `entry` is the stored record and is split off, because otherwise it would be written into
  // itself as a field.
  unlimited.post(`${path}/update`, 'admin', { ...fields, entry }, ({ sent: { entry, ...form } }) =>
    result([entries.update(entry.id, form)]),
  );
  unlimited.post(`${path}/remove`, 'admin', { entry }, ({ sent }) => entries.remove(sent.entry.id));
}
