import { videoPlayers } from '../../../src/app/shared/html/video-players.model.ts';
import { notificationChannels } from '../../../src/app/core/channels.model.ts';
import type { Area } from '../../platform/area.ts';
import { field } from '../../platform/fields.ts';
import type { Asker } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import { autoReplyForm, configMap, saveAutoReply } from './config.ts';
import { countries } from './countries.service.ts';
import { listedEmployees, ownDepartments } from './employee.service.ts';
import { languages, securityOptions } from './lists.service.ts';
import { addFileEndpoints } from './files.ts';
import { addOutboxPage } from './outbox-page.ts';
import { addSampleCustomers } from './sample.ts';
import { groupedWords, saveWords, systemTexts, translationEntries, wordsForm } from './words.ts';

const listedDepartments = (asker: Asker) =>
  ownDepartments.list(asker).map(({ id, departmentName }) => ({ refDepartmentid: id, Description: departmentName }));

export const core: Area = {
  name: 'core',
  setUp(server) {
    addFileEndpoints(server);
    addOutboxPage(server);
    server.open('GET', '/ip', {}, ({ http }) => ({ ip: http.ip }));

    server.post('/config/getConfigObject', 'everyone', ({ customer }) => configMap(customer));
    server.post('/chat/updateAutoReply', 'recordManager', autoReplyForm, saveAutoReply);
    server.get('/configuration/translate', 'everyone', ({ customer }) => translationEntries(customer));
    server.get('/configuration/groupedTranslate', 'admin', ({ customer }) => groupedWords(customer));
    server.post('/configuration/saveTranslate', 'admin', wordsForm, saveWords);
    server.post('/language/translate', 'everyone', () => {
      throw new Refusal(501, 'This server has no translator');
    });
    server.get('/country/getCountryList', 'everyone', () => countries);
    server.get('/languageOpen/getLanguageList', 'everyone', () => languages);
    server.get(
      '/languageOpen/getSystemTranslation',
      'everyone',
      { languageCode: field.text(20).or('en') },
      ({ sent }) => systemTexts(sent.languageCode),
    );

    server.get('/security/getUserSecurity/:userId', 'admin', () => securityOptions);
    server.post('/tolviAdmin/checkTolviAdminStatus', 'everyone', ({ user }) => ({ adminStatus: user.superAdmin }));
    server.get('/employee/getList', 'everyone', (call) => ({ employeeDetails: listedEmployees(call) }));
    server.policy.allow({ 'frame-src': videoPlayers });
    server.get('/management/getCustomersDepartments/:customerId', 'everyone', listedDepartments);
    server.post('/employee/getDepartments', 'everyone', listedDepartments);
    server.post('/user/getDepartmentsForCustomer', 'everyone', listedDepartments);
    server.get('/customerMessage/fetchAllNotificationType', 'everyone', () => notificationChannels);
  },
  sample: addSampleCustomers,
};
