/*
 * Answers the search in the staff's page visits. The visits of the chosen users, or of all, are
 * filtered by module and day, then grouped by session and cut to the newest sign-ins. Since
 * filtering comes first, a sign-in without a matching visit is missing, and others list only their
 * matching pages.
 */
import { mostSignIns } from '../../../src/app/administration/tracking/action-log.model.ts';
import type { UserActionLogFilter } from '../../../src/app/core/user-security.service.ts';
import { users } from '../../platform/accounts.ts';
import { withinDays } from '../../platform/days.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field, type FieldsOf } from '../../platform/fields.ts';
import { ownVisits } from './visits.service.ts';

export const logSearch = {
  module: field.list(field.text()),
  userIds: field.list(field.id()),
  timeframe: field.group({ start: field.day().optional(), end: field.day().optional() }).optional(),
  timeZone: field.timeZone().optional(),
} satisfies FieldsOf<UserActionLogFilter>;

/**
 * The pages that staff have opened, grouped by sign-in, newest first. The first and the last day of the period are included, in
 * the time zone in which the rows are shown.
 */
export function actionLogs(call: Call<typeof logSearch>) {
  const { module: modules, userIds, timeframe, timeZone } = call.sent;
  const isWithin = withinDays(timeZone ?? call.customer.timeZone, timeframe?.start, timeframe?.end);

  // The Set drops repeated ids, which would bring the same visits twice: [4, 4, 7] looks up 4
  // once.
  const made = userIds.length
    ? [...new Set(userIds)].flatMap((id) => ownVisits.by(call, 'userId', id))
    : ownVisits.list(call);
  const found = made.filter(
    ({ module, accessedOn }) => (!modules.length || modules.includes(module)) && isWithin(accessedOn),
  );
  // A group has at least one visit, so `opened[0]` exists and can speak for the sign-in. Sorting
  // has to precede the cut, or newer sign-ins could be lost.
  return [...Map.groupBy(found, ({ sessionId }) => sessionId).values()]
    .sort(([visit], [other]) => other!.signedInAt - visit!.signedInAt)
    .slice(0, mostSignIns)
    .map((opened) => ({
      username: users(call.store).get(opened[0]!.userId)?.username ?? '',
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
