import type { Store } from '../../../platform/store.ts';
import { tasks } from '../tasks.service.ts';
import { allSeries, planOf } from './series.ts';
import { isUnstarted } from './unstarted.ts';

/** Repetitions that an earlier version has stored have no plan of their own: theirs is what most of their open tasks are like. */
export function fillInPlans(store: Store): void {
  const older = allSeries(store).filter((series) => !('people' in series));
  store.transaction(() => {
    for (const { id, stayId } of older) {
      const own = tasks(store).by('seriesId', id).toReversed();
      const open = own.filter((task) => isUnstarted(store, task));
      const alike = Map.groupBy(open.length ? open : own, (task) => JSON.stringify(planOf(task)));
      const [usual] = [...alike.values()].sort((one, other) => other.length - one.length).flat();
      if (usual) allSeries(store).update(id, { ...planOf(usual), stayId });
      else allSeries(store).remove(id);
    }
  });
}
