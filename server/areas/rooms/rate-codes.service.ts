/*
 * Keeps the rate codes in the store, and offers them through `Owned` for access on behalf of an
 * asker.
 */
import { Owned } from '../../platform/owned.ts';
import type { Store, Stored } from '../../platform/store.ts';

interface StoredRateCode extends Stored {
  customerId: number;
  rateCode: string;
  /**
   * Missing means the same as false.
   */
  excluded?: boolean;
}

export const rateCodes = (store: Store) => store.collection<StoredRateCode>('rateCodes');
export const ownRateCodes = new Owned('rate code', rateCodes, { name: ({ rateCode }) => rateCode });
