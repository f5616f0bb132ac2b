import { Owned, type OwnedRecord } from '../../platform/owned.ts';
import type { Store } from '../../platform/store.ts';

/** A loyalty status. It can be switched off but not deleted, because stays, upgrades and offers refer to it. */
export interface LoyaltyStatus extends OwnedRecord {
  description: string;
  active: 0 | 1;
}

export const loyaltyStatuses = (store: Store) => store.collection<LoyaltyStatus>('loyaltyStatuses');
export const ownLoyaltyStatuses = new Owned('loyalty status', loyaltyStatuses, {
  name: ({ description }) => description,
});

export const loyaltyName = (store: Store, id: number | null): string | null =>
  loyaltyStatuses(store).get(id ?? 0)?.description ?? null;
