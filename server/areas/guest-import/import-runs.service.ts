import { Owned } from '../../platform/owned.ts';
import type { Store, Stored } from '../../platform/store.ts';

/** One run that fetched guests from an outside reservation system. */
export interface ImportRun extends Stored {
  customerId: number;
  startdate: string;
  /** Whether the outside system accepted the stored password, and since when that is the stored one. */
  successfullLogin: 0 | 1;
  passwordUpdated: string;
}

export const importRuns = (store: Store) => store.collection<ImportRun>('importRuns');
export const ownImportRuns = new Owned('import', importRuns);
