import type { JobStep } from '../../../platform/jobs.ts';
import type { Server } from '../../../platform/server.ts';
import { addRoomRules, customersWithoutRoomRule } from '../room-rule.service.ts';
import { countUnseen, takeNewChanges } from './changes.ts';
import { dueActions } from './due-actions.ts';
import { runDue } from './run-action.ts';
import { dueTimeRules } from './time-rules.ts';
import { startValueRules } from './value-rules.ts';

/**
 * Here the automation rules run. A rule is started by its schedule (`time-rules.ts`) or by a change (`value-rules.ts`), which
 * puts its actions in line (`due-actions.ts`). Then each runs by itself (`run-action.ts`), and may change something that starts
 * the next rule. The job runs once a minute, and shortly after each change.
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
        // One that fails has its next turn in a minute.
        tried.add(next.id);
        yield () => runDue(server, next);
      }
    },
    { afterChanges: true },
  );
}
