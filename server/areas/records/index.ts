import { recordAddresses } from '../../../src/app/records/record-addresses.model.ts';
import type { Area } from '../index.ts';
import { availability } from './availability.ts';
import { addBackgroundChecks } from './background-checks.ts';
import { addBulkActions } from './bulk.ts';
import { addContactList } from './contact-list.ts';
import { contactOptions } from './contact-options.ts';
import { addCreation } from './create.ts';
import { addRecordDetails } from './details.ts';
import { importEmail } from './email-import.ts';
import { addGuestChat } from './guest-chat.ts';
import { addNotes } from './notes.ts';
import { addOptions } from './options.ts';
import { addPaymentSettings } from './payment.ts';
import { addReferenceLists } from './reference-lists.ts';
import { addSampleRecords } from './sample.ts';
import { addSavedFilters } from './saved-filters.ts';
import { addSaves } from './save.ts';
import { searchStays } from './search.ts';
import { addStatusChanges } from './status.ts';
import { addStayLists } from './stay-list.ts';

export const recordsArea: Area = {
  name: 'records',
  setUp(server) {
    const { store } = server;
    addReferenceLists(server);
    addStayLists(server);
    addContactList(server);
    server.get('/guest/search/:customerId/:text', (call) => searchStays(store, call));
    server.get('/fieldsvisibility/getGuestForContactField', ({ customer }) => contactOptions(store, customer.id));

    addRecordDetails(server);
    addGuestChat(server);

    addSaves(server);
    addStatusChanges(server);
    addCreation(server);
    addBulkActions(server);
    addNotes(server);
    addOptions(server);
    addPaymentSettings(server);
    addBackgroundChecks(server);
    addSavedFilters(server);
    server.post(recordAddresses.importEmail, (call) => importEmail(server, call), {
      right: ['recordJourney', 'manage', 'admin'],
    });
    server.post(recordAddresses.checkAvailability, (call) => availability(store, call));
  },
  sample: addSampleRecords,
};
