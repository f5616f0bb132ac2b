import { foreignKey, inField } from '../../platform/dependents.ts';
import { Owned } from '../../platform/owned.ts';
import type { Store, Stored } from '../../platform/store.ts';
import { ownStays } from '../records/records.service.ts';

/** A person's application for a background check. */
export interface Application extends Stored {
  customerId: number;
  stayId: number;
  groupId: number;
  statusId: number;
  firstName: string;
  lastName: string;
  email: string;
  createdDate: string;
  lastModifiedDate: string;
  /** The result that the agency will return after some seconds. */
  verdict: number | null;
}

export const applications = (store: Store) => store.collection<Application>('backgroundChecks');
foreignKey('stay', applications, inField('stayId'), 'remove');

/** Users who may see the stay may see its applications. */
export const ownApplications = new Owned('application', applications, {
  reach:
    (asker) =>
    ({ stayId }) =>
      ownStays.find(asker, stayId) !== undefined,
});

export const status = { invited: 1, processing: 2, accepted: 3, rejected: 4, cancelled: 5 } as const;
