import { users } from '../../platform/accounts.ts';
import type { Area } from '../../platform/area.ts';
import { hangsOn, inField } from '../../platform/dependents.ts';
import { securityOptions } from '../core/lists.service.ts';
import { wholeHouse } from '../record-views/record-view.service.ts';
import { addSampleStaff } from './sample.ts';
import { addUser, changedUser, changeUser, newUser, roles } from './saving.ts';
import { listedDepartments, listedEmployees } from './staff.service.ts';

hangsOn('contact', users, inField('contactId'), 'let go');

/** The staff with its departments and rights, and what administrators arrange for it. */
export const staffArea: Area = {
  name: 'staff',
  setUp(server) {
    const house = wholeHouse(server);
    server.get('/employee/getList', 'everyone', (call) => ({ employeeDetails: listedEmployees(call) }));
    server.get('/management/getCustomersDepartments/:customerId', 'everyone', listedDepartments);
    server.post('/employee/getDepartments', 'everyone', listedDepartments);
    server.post('/user/getDepartmentsForCustomer', 'everyone', listedDepartments);
    server.get('/security/getUserSecurity/:userId', 'admin', () => securityOptions);
    server.get('/employee/getRoles', 'everyone', () => roles);
    house.post('/employee/newEmployee', 'admin', newUser, addUser);
    house.post('/employee/update', 'admin', changedUser, (call) => changeUser(server, call));
  },
  sample: addSampleStaff,
};
