/*
 * Connects the addresses of the configuration pages with their handlers and holds the small ones
 * for news, customer code and accounting itself. News and customer code are fields of the guest
 * app's settings, so both are read with `guestAppOf` and written with `changeGuestApp`. The
 * accounting connection is one option, `QB_ACCESS`: disconnecting clears it here, and
 * `AccountingSystem` sets it once an administrator has agreed.
 */
import type { NewsOption } from '../../../src/app/administration/configuration/configuration.model.ts';
import type { Area } from '../../platform/area.ts';
import { field } from '../../platform/fields.ts';
import { numbered } from '../../platform/lists.ts';
import { savingTexts } from '../guest-messages/saved-texts.service.ts';
import { unlimitedUsers } from '../record-views/record-view.service.ts';
import { AccountingSystem } from './accounting.ts';
import { autoReplyForm, configMap, saveAutoReply } from './config-map.ts';
import { changeGuestApp, guestAppOf } from './guest-app.ts';
import { addNavigation } from './navigation.ts';
import { groupedConfig, optionForm, saveOption, setConfig } from './options.ts';
import { addSampleGuestApp } from './sample.ts';
import { saveStyle, styleForm, styleOf } from './style.ts';
import { addWords } from './words.ts';

/**
 * Customers store the ids of these sources, so a source has to keep its id when the list changes.
 */
const newsSources = numbered('newsSourceId', 'label', ['World', 'Local', 'Business', 'Sports', 'Culture', 'Travel']);

const configData = field.list({
  newsSourceId: field.choice(newsSources, 'newsSourceId', 'label'),
  active: field.flag(),
});

/** The customer's settings: options, own words, the guests' app and the connection to the accounting system. */
export const configurationArea: Area = {
  name: 'configuration',
  setUp(server) {
    const unlimited = unlimitedUsers(server);
    const texts = savingTexts(server);
    server.get('/configuration/getGroupedConfig', 'admin', groupedConfig);
    texts.post('/configuration/saveConfigOption', 'admin', optionForm, saveOption);

    server.post('/config/getConfigObject', 'everyone', configMap);
    texts.post('/chat/updateAutoReply', 'recordManager', autoReplyForm, saveAutoReply);
    addWords(server);
    addNavigation(server);
    server.get('/concierge/getConfig', 'admin', styleOf);
    texts.post('/config/saveWebappConfig', 'admin', styleForm, saveStyle);

    // All sources are listed, with `active` as 1 or 0. The id is sent under two names, as
    // `newsSourceId` and `newsSourceMasterID`.
    server.get('/news/getNewsOptions', 'admin', (call): NewsOption[] =>
      newsSources.map((source) => ({
        ...source,
        newsSourceMasterID: source.newsSourceId,
        active: Number(guestAppOf(call).newsSourceIds.includes(source.newsSourceId)),
      })),
    );
    unlimited.post('/news/saveNewsOptions', 'admin', { configData }, (call) => {
      // Starting from the stored choice keeps sources that aren't sent. With 1 and 3 stored,
      // sending 3 as off and 5 as on leaves 1 and 5. The set also absorbs a source that is
      // switched on twice.
      const chosen = new Set(guestAppOf(call).newsSourceIds);
      for (const { newsSourceId, active } of call.sent.configData) chosen[active ? 'add' : 'delete'](newsSourceId);
      return changeGuestApp(call, { newsSourceIds: [...chosen] });
    });

    // The id in the path isn't read: the answer is the code of the asker's own customer.
    server.get('/customer/getCustomerCode/:customerId', 'admin', (call) => [
      { customerCode: guestAppOf(call).customerCode },
    ]);
    const code = field.exactText(100).or('').titled('Code');
    unlimited.post('/customer/saveCustomerCode', 'admin', { code }, (call) =>
      changeGuestApp(call, { customerCode: call.sent.code }),
    );

    // One instance serves all requests, because it holds the waiting secrets and the open
    // listeners. An instance for each request would not recognise the addresses of another.
    const accounting = new AccountingSystem(server);
    // The address is awaited first, since opening the port takes time. The returned function then
    // only builds the answer.
    unlimited.post('/qbConnection/quickbookauthUri', 'admin', async (call) => {
      const authURI = await accounting.authorisationAddress(call);
      return () => ({ status: 'SUCCESS', authURI });
    });
    unlimited.post('/qbConnection/qbDisconnect', 'admin', ({ store, customer }) => {
      setConfig(store, customer, 'QB_ACCESS', 0);
      return { status: 'QuickBooks has been disconnected' };
    });
  },
  sample: addSampleGuestApp,
};
