import { StayStatus } from '../../../src/app/records/stay-status.model.ts';
import type { Store } from '../../platform/store.ts';
import { contactOf, stays, type Stay } from '../records/records.service.ts';

/** The sample stays that a newcomer opens first: those at the top of the list, and those with an alert. */
export function staysWithStory(store: Store): Stay[] {
  const listed = stays(store)
    .by('customerId', 1)
    .filter(({ statusFlag }) => statusFlag === StayStatus.reserved || statusFlag === StayStatus.checkedIn)
    .map((stay) => ({ stay, name: contactOf(store, stay).lastName }))
    .sort((one, other) => Number(one.name > other.name) - Number(one.name < other.name));
  return listed.map(({ stay }) => stay).filter((stay, place) => place < 8 || stay.guestAlert || stay.chatAlert);
}
