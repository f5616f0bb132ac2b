import { users } from '../../platform/accounts.ts';
import type { Area } from '../../platform/area.ts';
import { hangsOn, inField } from '../../platform/dependents.ts';
import { addSampleStaff } from './sample.ts';
import { addUser, changedUser, changeUser, newUser, roles } from './saving.ts';

hangsOn('contact', users, inField('contactId'), 'let go');

/** What administrators arrange for the staff. */
export const staffArea: Area = {
  name: 'staff',
  setUp(server) {
    server.get('/employee/getRoles', 'everyone', () => roles);
    server.post('/employee/newEmployee', 'admin', newUser, addUser);
    server.post('/employee/update', 'admin', changedUser, (call) => changeUser(server, call));
  },
  sample: addSampleStaff,
};
