/*
 * Puts together the requests for finding, showing and changing records. The area hands one server
 * to a number of add functions, which register their own requests on it, and binds a few addresses
 * directly to their rights, fields and handler. The sample records are kept apart from the setup,
 * as a function of their own.
 */
import { recordAddresses } from '../../../src/app/records/record-addresses.model.ts';
import type { Area } from '../../platform/area.ts';
import { contactLinkRights, stayLinkRights } from '../records/records.service.ts';
import { addRecordDetails } from './details.ts';
import { availability, wantedRoom } from './editing/availability.service.ts';
import { addBulkActions } from './editing/bulk.ts';
import { addCreation } from './editing/create.service.ts';
import { addPaymentSettings } from './editing/payment.ts';
import { addStatusChanges } from './editing/status.ts';
import { bookedGuests, closedPlace } from './lists/booked-guests.ts';
import { addContactList } from './lists/contact-list.ts';
import { contactOptions } from './lists/contact-options.ts';
import { addReferenceLists } from './lists/reference-lists.ts';
import { addSavedFilters } from './lists/saved-filters.ts';
import { searchStays, staySearch } from './lists/search.ts';
import { addStayLists } from './lists/stay-list.ts';
import { addSampleRecords } from './sample.ts';

export const recordManagerArea: Area = {
  name: 'record-manager',
  setUp(server) {
    addReferenceLists(server);
    addStayLists(server);
    addContactList(server);
    addSavedFilters(server);
    // Users without one of these rights are refused. Those who are limited to a company find only
    // its stays.
    server.get('/guest/search/:customerId/:text', stayLinkRights, staySearch, searchStays);
    // Every form can contain a label whose value is a contact. Users without the right to choose contacts get an empty list.
    server.get('/fieldsvisibility/getGuestForContactField', 'everyone', contactOptions);

    addRecordDetails(server);
    addStatusChanges(server);
    addCreation(server);
    addBulkActions(server);
    addPaymentSettings(server);
    // Answers with a question if the room is taken, and the user may still continue. It is not a
    // refusal.
    server.post(recordAddresses.checkAvailability, contactLinkRights, wantedRoom, availability);
    server.post('/customerTablet/getBookedGuests', 'admin', closedPlace, bookedGuests);
  },
  sample: addSampleRecords,
};
