import { optionalText } from '../../platform/read.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Area } from '../../platform/area.ts';
import { pushDevices } from './push.service.ts';

export const pushArea: Area = {
  name: 'push',
  setUp(server) {
    const devices = pushDevices(server.store);
    server.post('/concierge/setUserDevice', 'everyone', ({ body, user }) => {
      const uuid = optionalText(body['uuid'], 'uuid', 200) ?? null;
      const token = optionalText(body['fbcmId'], 'fbcmId', 5000) ?? null;
      const snoozeUntil = optionalText(body['snoozeUntil'], 'snoozeUntil', 40);
      if (snoozeUntil && Number.isNaN(Date.parse(snoozeUntil)))
        throw new Refusal(400, '"snoozeUntil" must be a date and time');

      // A device belongs to whoever signed in there last.
      const known = devices.find((device) => (uuid ? device.uuid === uuid : token ? device.token === token : false));
      const own = known ?? devices.by('userId', user.id).find((device) => !device.uuid && !device.token);
      const kept = own?.userId === user.id ? own.snoozeUntil : null;
      const device = { userId: user.id, uuid, token, snoozeUntil: snoozeUntil ?? kept };
      if (own) devices.update(own.id, device);
      else devices.insert(device);
      return { status: 'saved' };
    });
  },
};
