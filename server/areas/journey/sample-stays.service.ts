import { StayStatus } from '../../../src/app/records/stay-status.model.ts';
import type { Store } from '../../platform/store.ts';
import { contactOf, stays, type Stay } from '../records/records.service.ts';

/** The sample stays that new users probably open first: those at the top of the lists and those with an alert. */
export function staysWithStory(store: Store): Stay[] {
  const nameOf = (stay: Stay) => contactOf(store, stay).lastName;
  return [StayStatus.reserved, StayStatus.checkedIn].flatMap((status) =>
    stays(store)
      .filter(({ customerId, statusFlag }) => customerId === 1 && statusFlag === status)
      .sort((a, b) => nameOf(a).localeCompare(nameOf(b)))
      .filter((stay, place) => place < 6 || stay.guestAlert || stay.chatAlert),
  );
}
