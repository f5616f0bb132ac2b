/*
 * Puts the records area together: `setUp` registers the requests of its lists, details and editing
 * on the server, and `sample` supplies its sample records. Most of the work is handed to the
 * `add…` functions, which receive the whole server. The few requests registered directly here
 * belong to functions that need no more than the store and the call.
 */
import { recordAddresses } from '../../../src/app/records/record-addresses.model.ts';
import type { Area } from '../../platform/area.ts';
import { availability } from './editing/availability.ts';
import { addBulkActions } from './editing/bulk.ts';
import { addContactList } from './lists/contact-list.ts';
import { contactOptions } from './lists/contact-options.ts';
import { addCreation } from './editing/create.ts';
import { addRecordDetails } from './details.ts';
import { addPaymentSettings } from './editing/payment.ts';
import { addReferenceLists } from './reference-lists.ts';
import { addSampleRecords } from './sample.ts';
import { addSavedFilters } from './lists/saved-filters.ts';
import { searchStays } from './lists/search.ts';
import { addStatusChanges } from './editing/status.ts';
import { addStayLists } from './lists/stay-list.ts';

export const recordsArea: Area = {
  name: 'records',
  setUp(server) {
    const { store } = server;
    addReferenceLists(server);
    addStayLists(server);
    addContactList(server);
    // `searchStays` itself reads just `text` from the path; it takes the customer from the call,
    // not from `:customerId`.
    server.get('/guest/search/:customerId/:text', 'everyone', (call) => searchStays(store, call));
    server.get('/fieldsvisibility/getGuestForContactField', 'everyone', ({ customer }) =>
      contactOptions(store, customer.id),
    );

    addRecordDetails(server);

    addStatusChanges(server);
    addCreation(server);
    addBulkActions(server);
    addPaymentSettings(server);
    addSavedFilters(server);
    server.post(recordAddresses.checkAvailability, 'everyone', (call) => availability(store, call));
  },
  sample: addSampleRecords,
};
