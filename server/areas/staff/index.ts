import type { ListedEmployee } from '../../../src/app/administration/users/employee.model.ts';
import { may } from '../../../src/app/core/session/rights.model.ts';
import { ownUsers, users } from '../../platform/accounts.ts';
import type { Area } from '../../platform/area.ts';
import { hangsOn, inField } from '../../platform/dependents.ts';
import { securityOptions } from '../core/lists.service.ts';
import { companyLimit, wholeHouse } from '../record-views/record-view.service.ts';
import { addSampleStaff } from './sample.ts';
import { addUser, changedUser, changeUser, newUser, roles } from './saving.ts';
import { administeredEmployees, listedDepartments, listedEmployees } from './staff.service.ts';

/** Administrators get more fields of each user. */
type Staff = { employeeDetails: ListedEmployee[] } | { employeeDetails: ReturnType<typeof listedEmployees> };

hangsOn('contact', users, inField('contactId'), 'let go');

/** The staff users with their departments and rights, and their administration. */
export const staffArea: Area = {
  name: 'staff',
  setUp(server) {
    const house = wholeHouse(server);
    server.get('/employee/getList', 'everyone', (call): Staff =>
      may(call.user, 'admin') && !companyLimit(call)
        ? { employeeDetails: administeredEmployees(call.store, ownUsers.list(call)) }
        : { employeeDetails: listedEmployees(call) },
    );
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
