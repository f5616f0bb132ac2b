/*
 * Makes one stored task from a template and a link. The due moment is worked out first, because
 * the reminder in the plan may count back from it, and the finished plan then takes the usual way
 * through addTasks.
 */
import { DateTime } from 'luxon';

import { zoneOf } from '../../../platform/days.ts';
import type { Asker } from '../../../platform/owned.ts';
import type { Server } from '../../../platform/server.ts';
import type { StoredTask, TaskLink } from '../tasks.service.ts';
import type { StoredTaskTemplate } from '../templates.service.ts';
import { relativeMoment } from './dates.ts';
import { addTasks, planFromTemplate } from './planning.service.ts';

/** Creates the same task as the task form does with this template. */
export function addTaskFromTemplate(
  server: Server,
  asker: Asker,
  template: StoredTaskTemplate,
  link: TaskLink,
): StoredTask {
  const { store, user } = asker;
  const zone = zoneOf(store, user.customerId);
  const now = DateTime.local({ zone });
  const after = {
    offset: template.dueAfter,
    timeframe: template.dueAfterTypeId,
    anchor: template.dueAfterDynamicId,
  };
  const due = after.offset ? relativeMoment(after, 1, { store, zone, stayId: link.stayId, own: now }) : now;
  const plan = planFromTemplate(asker, template, link, due);
  // The spread keeps the reminder rule that planFromTemplate may already have put into counted.
  if (after.offset) plan.counted = { ...plan.counted, due: { ...after, gave: plan.due! } };
  const schedule = template.schedule?.repeatCount ? template.schedule : null;
  // addTasks throws instead of returning an empty list, so there is a first task.
  return addTasks(server, asker, [plan], { schedule })[0]!;
}
