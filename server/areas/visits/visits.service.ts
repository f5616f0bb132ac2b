import type { UserTrackingAction } from '../../../src/app/core/user-security.service.ts';
import { Owned } from '../../platform/owned.ts';
import type { Store, Stored } from '../../platform/store.ts';

/** One page that a staff user opened. */
export interface Visit extends Stored, Omit<UserTrackingAction, 'id'> {
  customerId: number;
  userId: number;
  /** The sign-in that it belongs to, and when that was. */
  sessionId: number;
  signedInAt: number;
  /** The record that the page showed. */
  recordId: string | null;
  accessedOn: string;
}

export const visits = (store: Store) => store.collection<Visit>('visits');
export const ownVisits = new Owned('visit', visits);
