import type { Area } from '../index.ts';
import { addContactList } from './contact-list.ts';
import { contactOptions } from './contact-options.ts';
import { addRecordDetails } from './details.ts';
import { addGuestChat } from './guest-chat.ts';
import { addReferenceLists } from './reference-lists.ts';
import { addSampleRecords } from './sample.ts';
import { addStayLists } from './stay-list.ts';

export const recordsArea: Area = {
  name: 'records',
  setUp(server) {
    const { store } = server;
    server.get('/fieldsvisibility/getGuestForContactField', ({ customer }) => contactOptions(store, customer.id));
    addReferenceLists(server);
    addStayLists(server);
    addContactList(server);
    addRecordDetails(server);
    addGuestChat(server);
  },
  sample: addSampleRecords,
};
