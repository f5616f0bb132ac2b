import type { Store } from '../../../platform/store.ts';
import { type StoredTask, tasks } from '../tasks.service.ts';
import { allSeries, planOf } from './series.ts';
import { datesAt } from './series-days.ts';
import { isUnstarted } from './unstarted.ts';

/**
 * Repetitions that an earlier version has stored have no plan of their own: theirs is what most of their open tasks are like,
 * and one that is left alone may be an exception. Their tasks knew their places (from 0, -1 for none) in place of their days.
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
