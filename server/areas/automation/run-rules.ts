import type { JobStep } from '../../platform/jobs.ts';
import type { Server } from '../../platform/server.ts';
import { addRoomRules, customersWithoutRoomRule } from './room-rule.service.ts';
import { countUnseen, takeNewChanges } from './running/changes.ts';
import { dueActions } from './running/due-actions.ts';
import { runDue } from './running/run-action.ts';
import { dueTimeRules } from './running/time-rules.ts';
import { startValueRules } from './running/value-rules.ts';

/**
 * The job that runs automation rules, once a minute and shortly after each change. A schedule (`running/time-rules.ts`) or a
 * change (`running/value-rules.ts`) starts a rule, which adds its actions to a queue (`running/due-actions.ts`). Each action
 * then runs separately (`running/run-action.ts`). Its changes may start further rules.
 */
export function addRuleJob(server: Server): void {
  const { store } = server;
  server.jobs.add(
    'automation rules',
    function* (): Generator<JobStep> {
      if (customersWithoutRoomRule(store).length) yield () => addRoomRules(store);
      yield* dueTimeRules(store);
      const tried = new Set<number>();
      for (;;) {
        const unseen = countUnseen(store);
        if (unseen) {
          yield () => takeNewChanges(store, (change) => startValueRules(store, change));
          if (countUnseen(store) < unseen) continue;
        }
        const now = new Date().toISOString();
        const next = dueActions(store).find(({ id, runsFrom }) => runsFrom <= now && !tried.has(id));
        if (!next) return;
        // An action that fails is tried again with the next run, a minute later.
        tried.add(next.id);
        yield () => runDue(server, next);
      }
    },
    { afterChanges: true },
  );
}
