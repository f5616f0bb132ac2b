/*
 * Registers the requests for settings that reach across customers, and their sample data.
 */
import type { Area } from '../../platform/area.ts';
import { addApiAccess } from './api-access.ts';
import { addSampleOperations } from './sample.ts';
import { addTaxPlaces } from './tax-places.ts';
import { addTwoFactorReset } from './two-factor-reset.ts';

/** The settings that super-admins manage for all customers. */
export const tolviAdminArea: Area = {
  name: 'tolvi-admin',
  setUp(server) {
    // Open to everyone, because the answer tells users only whether they are super-admins
    // themselves.
    server.post('/tolviAdmin/checkTolviAdminStatus', 'everyone', ({ user }) => ({ adminStatus: user.superAdmin }));
    addTaxPlaces(server);
    addApiAccess(server);
    addTwoFactorReset(server);
  },
  sample: addSampleOperations,
};
