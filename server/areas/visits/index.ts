import { optionalText, text } from '../../platform/read.ts';
import type { Area } from '../../platform/area.ts';
import { actionLogs } from './action-logs.ts';
import { addSampleVisits } from './sample.ts';
import { visits } from './visits.service.ts';

export const visitsArea: Area = {
  name: 'visits',
  setUp(server) {
    server.post('/userTracking/saveUserAction', 'everyone', ({ body, customer, user, session }) => {
      const optional = (name: string) => optionalText(body[name], name, 200) ?? null;
      visits(server.store).insert({
        customerId: customer.id,
        userId: user.id,
        sessionId: session.id,
        signedInAt: session.startedAt,
        url: text(body['url'], 'url', 1000),
        module: text(body['module'], 'module', 200),
        submodule: optional('submodule'),
        action: optional('action'),
        recordId: optional('id'),
        accessedOn: new Date().toISOString(),
      });
      return { status: 'saved' };
    });
    server.post('/userTracking/getUserActionLogs', 'admin', (call) => actionLogs(server.store, call));
    server.post('/userTracking/userTrackingMetadata', 'admin', ({ customer }) => ({
      modules: [
        ...new Set(
          visits(server.store)
            .by('customerId', customer.id)
            .map(({ module }) => module),
        ),
      ].sort(),
    }));
  },
  sample: addSampleVisits,
};
