/*
 * Passes the server to the set-up functions of the import area in a fixed order, and offers a
 * function that fills in sample data.
 */
import type { Area } from '../../platform/area.ts';
import { addEmailTemplates } from './email-templates.ts';
import { addSampleImports } from './sample.ts';
import { addSources } from './sources.ts';
import { addWorkbooks } from './workbooks.ts';

/** Imports from reservation systems, workbooks and e-mails. */
export const guestImportArea: Area = {
  name: 'guest-import',
  setUp(server) {
    addSources(server);
    addWorkbooks(server);
    addEmailTemplates(server);
  },
  sample: addSampleImports,
};
