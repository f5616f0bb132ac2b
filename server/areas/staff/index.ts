/*
 * Connects the staff area to the server: the routes that list users and departments, the link from
 * users to contacts, and the sample customers. The user list has two shapes, chosen per call by
 * the caller's rights, while the three department paths share one handler.
 */
import type { ListedEmployee } from '../../../src/app/administration/users/employee.model.ts';
import { may } from '../../../src/app/core/session/rights.model.ts';
import { ownUsers, users } from '../../platform/accounts.ts';
import type { Area } from '../../platform/area.ts';
import { foreignKey, inField } from '../../platform/dependents.ts';
import { companyLimit } from '../record-views/record-view.service.ts';
import { addSampleCustomers } from './sample-customers.ts';
import { administeredEmployees, listedDepartments, listedEmployees } from './staff.service.ts';

/** Administrators get more fields of each user. */
type Staff = { employeeDetails: ListedEmployee[] } | { employeeDetails: ReturnType<typeof listedEmployees> };

// Removing a contact keeps the user and only clears the reference.
foreignKey('contact', users, inField('contactId'), 'set null');

/** The staff users with their departments and rights. The sample customers come with their staff. */
export const staffArea: Area = {
  name: 'staff',
  setUp(server) {
    // The admin right alone isn't enough. An administrator limited to a company gets the short
    // list, because administeredEmployees doesn't filter by company.
    server.get('/employee/getList', 'everyone', (call): Staff =>
      may(call.user, 'admin') && !companyLimit(call)
        ? { employeeDetails: administeredEmployees(call.store, ownUsers.list(call)) }
        : { employeeDetails: listedEmployees(call) },
    );
    server.get('/management/getCustomersDepartments/:customerId', 'everyone', listedDepartments);
    server.post('/employee/getDepartments', 'everyone', listedDepartments);
    server.post('/user/getDepartmentsForCustomer', 'everyone', listedDepartments);
  },
  sample: addSampleCustomers,
};
