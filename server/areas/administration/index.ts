import type { Area } from '../../platform/area.ts';
import { securityOptions } from '../core/lists.service.ts';
import { wholeHouse } from '../record-views/record-view.service.ts';
import { addSampleStaff } from './sample.ts';
import { addUser, changedUser, changeUser, newUser, roles } from './saving.ts';

/** The administration of staff users. */
export const administrationArea: Area = {
  name: 'administration',
  setUp(server) {
    const house = wholeHouse(server);
    server.get('/security/getUserSecurity/:userId', 'admin', () => securityOptions);
    server.get('/employee/getRoles', 'everyone', () => roles);
    house.post('/employee/newEmployee', 'admin', newUser, addUser);
    house.post('/employee/update', 'admin', changedUser, (call) => changeUser(server, call));
  },
  sample: addSampleStaff,
};
