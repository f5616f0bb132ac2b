import { users } from '../../platform/accounts.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Area } from '../../platform/area.ts';
import { configMap, saveAutoReply } from './config.ts';
import { countries } from './countries.service.ts';
import { departments, listedEmployee } from './employee.service.ts';
import { languages, notificationTypes, securityOptions } from './lists.service.ts';
import { addFileEndpoints } from './files.ts';
import { addOutboxPage } from './outbox-page.ts';
import { addSampleCustomers } from './sample.ts';
import { groupedWords, saveWords, systemTexts, translationEntries } from './words.ts';

export const core: Area = {
  name: 'core',
  setUp(server) {
    const { store } = server;
    addFileEndpoints(server);
    addOutboxPage(server);
    server.open('GET', '/ip', (request) => ({ ip: request.ip }));

    server.post('/config/getConfigObject', 'everyone', ({ customer }) => configMap(customer));
    server.post('/chat/updateAutoReply', 'recordManager', (call) => saveAutoReply(store, call));
    server.get('/configuration/translate', 'everyone', ({ customer }) => translationEntries(customer));
    server.get('/configuration/groupedTranslate', 'admin', ({ customer }) => groupedWords(customer));
    server.post('/configuration/saveTranslate', 'admin', (call) => saveWords(store, call));
    server.post('/language/translate', 'everyone', () => {
      throw new Refusal(501, 'This server has no translator');
    });
    server.get('/country/getCountryList', 'everyone', () => countries);
    server.get('/languageOpen/getLanguageList', 'everyone', () => languages);
    server.get('/languageOpen/getSystemTranslation', 'everyone', ({ query }) => systemTexts(query['languageCode']));

    server.get('/security/getUserSecurity/:userId', 'everyone', () => securityOptions);
    server.post('/tolviAdmin/checkTolviAdminStatus', 'everyone', ({ user }) => ({ adminStatus: user.superAdmin }));
    server.get('/employee/getList', 'everyone', ({ customer }) => ({
      employeeDetails: users(store)
        .by('customerId', customer.id)
        .map((user) => listedEmployee(store, user)),
    }));
    const ownDepartments = (customerId: number) =>
      departments(store)
        .by('customerId', customerId)
        .map(({ id, departmentName }) => ({ departmentId: id, departmentName }));
    server.get('/management/getCustomersDepartments/:customerId', 'everyone', ({ customer }) =>
      ownDepartments(customer.id),
    );
    server.post('/user/getDepartmentsForCustomer', 'everyone', ({ customer }) => ownDepartments(customer.id));
    server.get('/customerMessage/fetchAllNotificationType', 'everyone', () => notificationTypes);
  },
  sample: addSampleCustomers,
};
