/*
 * Registers the staff administration's operations: two answer with fixed lists, and two store
 * users through `saving.ts`, which declares both the accepted fields and the handlers.
 */
import type { Area } from '../../platform/area.ts';
import { securityOptions } from '../core/lists.service.ts';
import { unlimitedUsers } from '../record-views/record-view.service.ts';
import { addSampleStaff } from './sample.ts';
import { addUser, changedUser, changeUser, newUser, roles } from './saving.ts';

/** The administration of staff users. */
export const administrationArea: Area = {
  name: 'administration',
  setUp(server) {
    const unlimited = unlimitedUsers(server);
    server.get('/security/getUserSecurity/:userId', 'admin', () => securityOptions);
    server.get('/employee/getRoles', 'everyone', () => roles);
    unlimited.post('/employee/newEmployee', 'admin', newUser, addUser);
    // The handler also needs the server, because a change can end the user's sessions.
    unlimited.post('/employee/update', 'admin', changedUser, (call) => changeUser(server, call));
  },
  sample: addSampleStaff,
};
