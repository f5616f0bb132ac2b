import { recordAddresses } from '../../../src/app/records/record-addresses.model.ts';
import type { Area } from '../../platform/area.ts';
import { importEmail } from './email-import.ts';
import { addNotes } from './notes.ts';
import { addSampleJourneys } from './sample.ts';

/** What happened to a stay, a contact or a room: messages, requests, surveys, notes and imported mails. */
export const journeyArea: Area = {
  name: 'journey',
  setUp(server) {
    addNotes(server);
    server.post(recordAddresses.importEmail, ['recordJourney', 'manage', 'admin'], (call) => importEmail(server, call));
  },
  sample: addSampleJourneys,
};
