/*
 * Registers the call with which an app or browser reports its push token, its device id or a
 * snooze time. It updates the entry of a known device and inserts one otherwise.
 */
import { field } from '../../platform/fields.ts';
import type { Area } from '../../platform/area.ts';
import { pushDevices } from './push.service.ts';

const deviceForm = {
  uuid: field.text(200).optional(),
  token: field.text(5000).optional().sentAs('fbcmId'),
  snoozeUntil: field.moment().optional(),
};

export const pushArea: Area = {
  name: 'push',
  setUp(server) {
    const devices = pushDevices(server.store);
    server.post('/concierge/setUserDevice', 'everyone', deviceForm, ({ sent, user }) => {
      const { uuid, token, snoozeUntil } = sent;
      // A device belongs to the user who signed in last.
      const known = devices.find((device) => (uuid ? device.uuid === uuid : token ? device.token === token : false));
      // Without a match by id or token, the user's entry that has neither is reused, so it can
      // later gain a token.
      const own = known ?? devices.by('userId', user.id).find((device) => !device.uuid && !device.token);
      // A snooze time isn't passed on when a device changes to another user.
      const kept = own?.userId === user.id ? own.snoozeUntil : null;
      const device = { userId: user.id, uuid, token, snoozeUntil: snoozeUntil ?? kept };
      if (own) devices.update(own.id, device);
      else devices.insert(device);
      return { status: 'saved' };
    });
  },
};
