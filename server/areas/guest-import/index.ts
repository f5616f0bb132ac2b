import { field } from '../../platform/fields.ts';
import type { Area } from '../../platform/area.ts';
import { importRuns, ownImportRuns } from './import-runs.service.ts';

export const guestImportArea: Area = {
  name: 'guest-import',
  setUp(server) {
    // Every console asks whether the last import failed.
    server.get('/guestimport/getImportLog', 'everyone', { limit: field.wholeNumber().or(100) }, (call) =>
      ownImportRuns.list(call).reverse().slice(0, call.sent.limit),
    );
  },
  sample({ store }, { today }) {
    const hours = (count: number) => new Date(today.getTime() + count * 3_600_000).toISOString();
    const add = (customerId: number, at: number, successfullLogin: 0 | 1) =>
      importRuns(store).insert({
        customerId,
        startdate: hours(at),
        successfullLogin,
        passwordUpdated: hours(-24 * 60),
      });
    for (const at of [-70, -46, -22]) add(1, at, 1);
    // The other property has changed its password elsewhere.
    add(2, -46, 1);
    add(2, -22, 0);
  },
};
