/*
 * Handles the settings that users change for themselves, such as language, notices and
 * availability. Each request checks its fields and passes the changes to `save`, which writes them
 * to the record of the signed-in user. Most forms are saved as they are, so their field names must
 * match those of `User`.
 */
import { users, type User } from '../../platform/accounts.ts';
import type { Area } from '../../platform/area.ts';
import { field, read } from '../../platform/fields.ts';
import type { Asker } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import { channel, languages } from '../core/lists.service.ts';
import { availabilityGroups, groupsOf, ownAvailabilityGroups } from './availability.service.ts';

/**
 * The value stays unread at first, because its rules depend on the type of the setting, which is
 * known only after the lookup.
 */
const settingForm = { userConfigKeyId: field.id(), userConfigValue: field.unread() };
const noticesForm = { channelPref: channel.optional(), notificationFlag: field.flag() };
const languageCode = field.choice(languages, 'languageCode', 'languageName');
const availableUntil = field.moment().optional();
/**
 * The ids are stored as one text, so 3 and 7 become "3,7".
 */
const availableFor = field.list(field.idOf(ownAvailabilityGroups)).map((ids) => ids.join(','));

/** The settings that users change for themselves. */
export const userSettingsArea: Area = {
  name: 'user-settings',
  setUp(server) {
    // The id in the path isn't used. The reply has the settings of the signed-in user, whatever id
    // is sent.
    server.get('/userConfig/get/:userId', 'everyone', ({ user }) => user.settings);
    server.post('/userConfig/set', 'everyone', settingForm, (call) => {
      const { user, sent } = call;
      const setting = user.settings.find(({ userConfigKeyId }) => userConfigKeyId === sent.userConfigKeyId);
      if (!setting) throw new Refusal(404, "This setting doesn't exist");
      // Flags are turned into text too, so that all values are stored as strings.
      const kind = setting.userConfigType === 'boolean' ? field.flag().map(String) : field.exactText(5000).or('');
      const userConfigValue = read(call, kind, sent.userConfigValue, 'userConfigValue');
      return save(call, {
        settings: user.settings.map((current) => (current === setting ? { ...current, userConfigValue } : current)),
      });
    });
    // Without a channel in the request, the user keeps the current one.
    server.post('/userSettings', 'everyone', noticesForm, (call) =>
      save(call, { ...call.sent, channelPref: call.sent.channelPref ?? call.user.channelPref }),
    );
    server.post('/user/saveUserLanguage', 'everyone', { languageCode }, (call) => save(call, call.sent));
    server.post('/user/saveAvailableUntil', 'everyone', { availableUntil }, (call) => save(call, call.sent));
    server.post('/user/saveAvailableFor', 'everyone', { availableFor }, (call) => save(call, call.sent));
    server.post('/user/getConfigureGroupLable', 'everyone', groupsOf);
  },
  sample({ store }) {
    for (const groupName of ['Guest Requests', 'Night Calls', 'Maintenance Emergencies', 'Lease Viewings']) {
      availabilityGroups(store).insert({ customerId: 1, groupName });
    }
  },
};

/**
 * The id comes from the session's user and not from the request, so nobody can change another
 * user's settings here.
 */
function save({ store, user }: Asker, changes: Partial<User>) {
  users(store).update(user.id, changes);
  return { status: 'saved' };
}
