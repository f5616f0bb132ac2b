import type { Store } from '../../../platform/store.ts';
import { type StoredTask, tasks } from '../tasks.service.ts';
import { allSeries, planOf } from './series.ts';
import { datesAt } from './series-days.ts';
import { isUnstarted } from './unstarted.ts';

/**
 * Earlier versions stored repetitions without their own plan. This fills it in with the values that most of their open tasks
 * have: a single task may be an exception. The tasks had an index in the repetition (from 0, or -1 for none) instead of a day.
 */
export function fillInPlans(store: Store): void {
  const older = allSeries(store).filter((series) => !('people' in series));
  store.transaction(() => {
    for (const series of older) {
      const own = tasks(store).by('seriesId', series.id) as (StoredTask & { occurrence: number })[];
      for (const { id, occurrence, due, archived, calledOff = archived } of own) {
        const day = occurrence < 0 ? due!.slice(0, 10) : datesAt(store, series, occurrence).day;
        tasks(store).update(id, { day, calledOff });
      }
      const open = own.filter((task) => isUnstarted(store, task));
      const alike = Map.groupBy(open.length > 1 ? open : own, (task) => JSON.stringify(planOf(task)));
      const [usual] = [...alike.values()].sort((one, other) => other.length - one.length).flat();
      if (usual) allSeries(store).update(series.id, { ...planOf(usual), stayId: series.stayId });
      else allSeries(store).remove(series.id);
    }
  });
}
