import { users } from '../../platform/accounts.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Area } from '../index.ts';
import { configMap, saveAutoReply } from './config.ts';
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

    server.post('/config/getConfigObject', ({ customer }) => configMap(customer));
    server.post('/chat/updateAutoReply', (call) => saveAutoReply(store, call), { right: 'recordManager' });
    server.get('/configuration/translate', ({ customer }) => translationEntries(customer));
    server.get('/configuration/groupedTranslate', ({ customer }) => groupedWords(customer), { right: 'admin' });
    server.post('/configuration/saveTranslate', (call) => saveWords(store, call), { right: 'admin' });
    server.post('/language/translate', () => {
      throw new Refusal(501, 'This server has no translator');
    });
    server.get('/languageOpen/getLanguageList', () => languages);
    server.get('/languageOpen/getSystemTranslation', ({ query }) => systemTexts(query['languageCode']));

    server.get('/security/getUserSecurity/:userId', () => securityOptions);
    server.post('/tolviAdmin/checkTolviAdminStatus', ({ user }) => ({ adminStatus: user.superAdmin }));
    server.get('/employee/getList', ({ customer }) => ({
      employeeDetails: users(store)
        .by('customerId', customer.id)
        .map((user) => listedEmployee(store, user)),
    }));
    const ownDepartments = (customerId: number) =>
      departments(store)
        .by('customerId', customerId)
        .map(({ id, departmentName }) => ({ departmentId: id, departmentName }));
    server.get('/management/getCustomersDepartments/:customerId', ({ customer }) => ownDepartments(customer.id));
    server.post('/user/getDepartmentsForCustomer', ({ customer }) => ownDepartments(customer.id));
    server.get('/customerMessage/fetchAllNotificationType', () => notificationTypes);
  },
  sample: addSampleCustomers,
};
