import { users, type User } from '../../platform/accounts.ts';
import { idList, isOn, optionalText, wholeNumber } from '../../platform/read.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { RequestCall } from '../../platform/server.ts';
import type { Area } from '../../platform/area.ts';
import { languages, notificationTypes } from '../core/lists.service.ts';
import { availabilityGroups, groupsOf } from './availability.service.ts';

/** What staff users arrange for themselves. */
export const userSettingsArea: Area = {
  name: 'user-settings',
  setUp(server) {
    const { store } = server;
    const save = (path: string, read: (call: RequestCall) => Partial<User>) =>
      server.post(path, 'everyone', (call) => {
        users(store).update(call.user.id, read(call));
        return { status: 'saved' };
      });

    server.get('/userConfig/get/:userId', 'everyone', ({ user }) => user.settings);
    save('/userConfig/set', ({ user, body }) => {
      const keyId = wholeNumber(body['userConfigKeyId'], 'userConfigKeyId');
      const setting = user.settings.find(({ userConfigKeyId }) => userConfigKeyId === keyId);
      if (!setting) throw new Refusal(404, 'There is no such setting');
      const given = body['userConfigValue'];
      const userConfigValue =
        setting.userConfigType === 'boolean'
          ? isOn(given)
            ? '1'
            : '0'
          : (optionalText(given, 'userConfigValue', 5000) ?? '');
      return { settings: user.settings.map((entry) => (entry === setting ? { ...entry, userConfigValue } : entry)) };
    });
    save('/userSettings', ({ user, body }) => {
      const channelPref = wholeNumber(body['channelPref'] ?? user.channelPref, 'channelPref');
      if (!notificationTypes.some(({ notificationTypeId }) => notificationTypeId === channelPref)) {
        throw new Refusal(400, 'There is no such message channel');
      }
      return { channelPref, notificationFlag: isOn(body['notificationFlag']) ? 1 : 0 };
    });
    save('/user/saveUserLanguage', ({ body }) => {
      const language = languages.find(({ languageCode }) => languageCode === body['languageCode']);
      if (!language) throw new Refusal(400, 'This language is not available');
      return { languageCode: language.languageCode };
    });
    save('/user/saveAvailableUntil', ({ body }) => {
      const until = optionalText(body['availableUntil'], 'availableUntil', 40);
      if (until && Number.isNaN(Date.parse(until))) throw new Refusal(400, '"availableUntil" must be a date and time');
      return { availableUntil: until ? new Date(until).toISOString() : null };
    });
    save('/user/saveAvailableFor', ({ body, customer }) => {
      const offered = groupsOf(store, customer.id).map(({ groupId }) => groupId);
      const chosen = idList(body['availableFor'], 'availableFor');
      if (!chosen.every((id) => offered.includes(id)))
        throw new Refusal(400, 'One of the chosen groups does not exist');
      return { availableFor: chosen.join(',') };
    });
    server.post('/user/getConfigureGroupLable', 'everyone', ({ customer }) => groupsOf(store, customer.id));
  },
  sample({ store }) {
    for (const groupName of ['Guest Requests', 'Night Calls', 'Maintenance Emergencies', 'Lease Viewings']) {
      availabilityGroups(store).insert({ customerId: 1, groupName });
    }
  },
};
