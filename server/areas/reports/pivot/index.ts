/*
 * Connects the pivot endpoints to the server. Definitions and settings are handled for the
 * signed-in user, while the pivot table loads its records through an open address that checks a
 * credential of its own and then the user's rights.
 */
import { findReportCaller, pivotDataPath } from '../../../platform/credentials.ts';
import { field } from '../../../platform/fields.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import { dataObjects, levelsFor } from './data-objects.ts';
import { dataOf } from './level.ts';
import {
  definitionRequest,
  deleteReport,
  reportRequest,
  saveDefinition,
  saveSettings,
  settingsRequest,
} from './reports.ts';

export function addPivotEndpoints(server: Server): void {
  server.post('/reports/getdatsources', 'everyone', (call) => dataObjects(call));
  server.post('/reports/saveFlexReportJson', 'everyone', definitionRequest, saveDefinition);
  server.post('/reports/saveSettingsFlexmonsterReport', 'everyone', settingsRequest, saveSettings);
  server.post('/reports/deleteReport', 'everyone', reportRequest, deleteReport);
  server.post('/reports/getShareUsersListByReportId', 'everyone', reportRequest, ({ sent }) =>
    sent.report.sharedWith.map((userId) => ({ userId })),
  );

  // The pivot table has its own credential, which works only for this address.
  server.open('POST', pivotDataPath, { index: field.text(200) }, ({ sent, http }) => {
    // `open` brings no signed-in user, so the asker is built from the credential here.
    const user = findReportCaller(server.store, http.headers.authorization)?.user;
    if (!user) throw new Refusal(401, 'Sign in again to load the data of this report');
    const asker = { store: server.store, user };
    // The index ends with the customer's id, such as `stays_1` for customer 1. An index of another
    // customer, or of a level that the user may not see, matches nothing and is refused.
    const level = levelsFor(asker).find(({ indexname }) => `${indexname}_${user.customerId}` === sent.index);
    if (!level) throw new Refusal(403, "You don't have the permission to see this data");
    return dataOf(asker, level);
  });
}
