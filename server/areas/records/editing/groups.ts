import type { Caller } from '../../../platform/credentials.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Store } from '../../../platform/store.ts';
import { fieldChanges, writeHistory } from '../../history/history.service.ts';
import { contacts, personName, stays, type Stay } from '../records.service.ts';

/** Puts a stay under a master, with all that stood under it. A group has one level: a child has no children. */
export function linkToMaster(store: Store, caller: Caller, stay: Stay, master: Stay): void {
  if (stay.id === master.id) return;
  if (master.masterId === stay.id)
    throw new Refusal(400, 'The chosen master is one of the selected stay’s own sub tenants');
  if (master.masterId) throw new Refusal(400, 'The chosen master is a sub tenant itself');
  const left = stay.masterId;
  for (const member of [stay, ...stays(store).by('masterId', stay.id)]) {
    const linked = stays(store).update(member.id, { masterId: master.id, guestinstancetypeId: 3 });
    const masterOf = ({ masterId }: Stay) => masterId && stayInWords(store, stays(store).get(masterId)!);
    writeHistory(store, caller, 'stay', member.id, fieldChanges([['Master', masterOf]], member, linked));
  }
  stays(store).update(master.id, { guestinstancetypeId: 2 });
  if (left && left !== master.id) settleType(store, left);
}

/** How a history names a stay. */
export const stayInWords = (store: Store, { contactId, confirmationNumber }: Stay): string =>
  [personName(contacts(store).get(contactId)!), confirmationNumber].filter(Boolean).join(', ');

/** A master whose last child has left is a single stay again. */
export function settleType(store: Store, id: number): void {
  const stay = stays(store).get(id);
  if (stay?.guestinstancetypeId === 2 && !stays(store).by('masterId', id).length)
    stays(store).update(id, { guestinstancetypeId: 1 });
}
