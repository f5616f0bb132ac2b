import type { UserTrackingAction } from '../../../src/app/core/user-security.service.ts';
import { Owned } from '../../platform/owned.ts';
import type { Store, Stored } from '../../platform/store.ts';

/** A page that a user has opened. */
export interface Visit extends Stored, Omit<UserTrackingAction, 'id'> {
  customerId: number;
  userId: number;
  /** The sign-in during which it was opened. `signedInAt` is its time. */
  sessionId: number;
  signedInAt: number;
  /** The id of the record that the page showed. */
  recordId: string | null;
  accessedOn: string;
}

export const visits = (store: Store) => store.collection<Visit>('visits');
export const ownVisits = new Owned('visit', visits);
