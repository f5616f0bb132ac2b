import type { Call } from '../../../platform/endpoint.ts';
import type { Asker } from '../../../platform/owned.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import type { Store } from '../../../platform/store.ts';
import { ownStays, stays, type Stay } from '../../records/records.service.ts';
import { changeStay } from './change-stay.service.ts';

/** Links a stay and all its children to a master. A group has only one level: a child can't have children. */
export function linkToMaster(server: Server, call: Call, stay: Stay, master: Stay): void {
  const { store } = call;
  if (stay.id === master.id) return;
  if (master.masterId === stay.id)
    throw new Refusal(400, 'The chosen master is one of the selected stay’s own sub tenants');
  if (master.masterId) throw new Refusal(400, 'The chosen master is a sub tenant itself');
  const left = stay.masterId;
  for (const member of [stay, ...childrenToMove(call, stay)])
    changeStay(server, call, member, { masterId: master.id, guestinstancetypeId: 3 });
  stays(store).update(master.id, { guestinstancetypeId: 2 });
  if (left && left !== master.id) settleType(store, left);
}

/** Removes a child from its master, so that it is a single stay again. Returns the former master. */
export function leaveMaster(server: Server, call: Call, stay: Stay): Stay | undefined {
  const { store } = call;
  if (!stay.masterId) return undefined;
  const master = ownStays.find(call, stay.masterId);
  if (!master) throw linkedToOthers();
  changeStay(server, call, stay, { masterId: null, guestinstancetypeId: 1 });
  settleType(store, master.id);
  return master;
}

const linkedToOthers = () => new Refusal(403, 'This stay is linked to stays that you can not change');

/**
 * The children of a stay, which move along when the stay joins another group. Refuses the move if the user may not see all
 * stays of the group.
 */
export function childrenToMove(asker: Asker, { id, masterId }: Stay): readonly Stay[] {
  const children = stays(asker.store).by('masterId', id);
  if (!children.every(ownStays.reachedBy(asker)) || (masterId && !ownStays.find(asker, masterId)))
    throw linkedToOthers();
  return children;
}

/** Turns a master without children back into a single stay. */
export function settleType(store: Store, id: number): void {
  const stay = stays(store).get(id);
  if (stay?.guestinstancetypeId === 2 && !stays(store).by('masterId', id).length)
    stays(store).update(id, { guestinstancetypeId: 1 });
}
