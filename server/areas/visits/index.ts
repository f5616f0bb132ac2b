/*
 * Records the pages that users open and lets administrators search them. Any user may save a
 * visit, while the logs and the list of modules to filter by are for administrators.
 */
import { field } from '../../platform/fields.ts';
import type { Area } from '../../platform/area.ts';
import { unlimitedUsers } from '../record-views/record-view.service.ts';
import { actionLogs, logSearch } from './action-logs.ts';
import { addSampleVisits } from './sample.ts';
import { ownVisits, visits } from './visits.service.ts';

/**
 * The sent `id` is kept as `recordId`, because a stored visit has an `id` of its own.
 */
const visitForm = {
  url: field.text(1000),
  module: field.text(200),
  submodule: field.text(200).optional(),
  action: field.text(200).optional(),
  recordId: field.text(200).optional().sentAs('id'),
};

export const visitsArea: Area = {
  name: 'visits',
  setUp(server) {
    server.post('/userTracking/saveUserAction', 'everyone', visitForm, ({ sent, customer, user, session }) => {
      // The sent fields are spread first, so the owner, session and times set here win over them.
      visits(server.store).insert({
        ...sent,
        customerId: customer.id,
        userId: user.id,
        sessionId: session.id,
        signedInAt: session.startedAt,
        accessedOn: new Date().toISOString(),
      });
      return { status: 'saved' };
    });
    unlimitedUsers(server).post('/userTracking/getUserActionLogs', 'admin', logSearch, actionLogs);
    server.post('/userTracking/userTrackingMetadata', 'admin', (call) => ({
      modules: [...new Set(ownVisits.list(call).map(({ module }) => module))].sort(),
    }));
  },
  sample: addSampleVisits,
};
