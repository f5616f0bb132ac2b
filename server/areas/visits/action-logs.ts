import { users } from '../../platform/accounts.ts';
import { idList, list, optionalDay, record } from '../../platform/read.ts';
import type { RequestCall } from '../../platform/server.ts';
import type { Store } from '../../platform/store.ts';
import { visits } from './visits.service.ts';

/** What staff opened, sign-in by sign-in, the newest first. Both days of a time frame belong to it. */
export function actionLogs(store: Store, { customer, body }: RequestCall) {
  const modules = list(body['module'], 'module');
  const userIds = idList(body['userIds'], 'userIds');
  const timeframe = record(body['timeframe'] ?? {}, 'timeframe');
  const start = optionalDay(timeframe['start'], 'start') ?? '';
  const end = optionalDay(timeframe['end'], 'end') ?? '9999';

  const found = visits(store)
    .by('customerId', customer.id)
    .filter(({ module }) => !modules.length || modules.includes(module))
    .filter(({ userId }) => !userIds.length || userIds.includes(userId))
    .filter(({ accessedOn }) => accessedOn.slice(0, 10) >= start && accessedOn.slice(0, 10) <= end);
  return [...Map.groupBy(found, ({ sessionId }) => sessionId).values()]
    .sort(([one], [other]) => other!.signedInAt - one!.signedInAt)
    .map((opened) => ({
      username: users(store).get(opened[0]!.userId)?.username ?? '',
      loginTime: new Date(opened[0]!.signedInAt).toISOString(),
      list: opened.map(({ url, module, submodule, action, recordId, accessedOn }) => ({
        url,
        module,
        submodule,
        action,
        id: recordId,
        accessedOn,
      })),
    }));
}
