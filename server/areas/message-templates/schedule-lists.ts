import type { MessageInterval } from '../../../src/app/message-templates/template-lists.model.ts';
import { Owned } from '../../platform/owned.ts';
import type { Store, Stored } from '../../platform/store.ts';

export const intervals: MessageInterval[] = ['Once', 'Daily', 'Weekly', 'Monthly'].map((Description, index) => ({
  refIntervalId: index + 1,
  Description,
}));

interface StoredRateCode extends Stored {
  customerId: number;
  rateCode: string;
}

export const rateCodes = (store: Store) => store.collection<StoredRateCode>('rateCodes');
export const ownRateCodes = new Owned('rate code', rateCodes, { name: ({ rateCode }) => rateCode });
