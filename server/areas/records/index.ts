import type { Area } from '../index.ts';
import { contactOptions } from './contact-options.ts';
import { addSampleRecords } from './sample.ts';

export const recordsArea: Area = {
  name: 'records',
  setUp(server) {
    const { store } = server;
    server.get('/fieldsvisibility/getGuestForContactField', ({ customer }) => contactOptions(store, customer.id));
  },
  sample: addSampleRecords,
};
