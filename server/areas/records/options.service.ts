import type { LabelValue } from '../../../src/app/labels/label.model.ts';
import { foreignKey, inField } from '../../platform/dependents.ts';
import { numbered } from '../../platform/lists.ts';
import { Owned } from '../../platform/owned.ts';
import type { Store, Stored } from '../../platform/store.ts';
import { holdsLabelValues } from '../labels/value-holders.service.ts';
import { ownContacts, ownStays } from './records.service.ts';

/** A room that is offered to a stay or a contact. Requests call it "deal". */
export interface Option extends Stored {
  customerId: number;
  stayId: number | null;
  contactId: number | null;
  roomId: number | null;
  statusId: number;
  openedDate: string | null;
  expirationDate: string | null;
  closedDate: string | null;
  estimatedSize: number | null;
  leaseratetypeId: number | null;
  realSize: number | null;
  reasonUnsuccessful: string | null;
  reasonRenegotiated: string | null;
  notes: string | null;
  /** Another contact to whom the option refers. */
  aboutContactId: number | null;
  /** The position in a quote. */
  dealIndex: number;
  labels: LabelValue[];
}

export const options = (store: Store) => store.collection<Option>('options');
foreignKey('stay', options, inField('stayId'), 'remove');
foreignKey('contact', options, inField('contactId'), 'remove');
foreignKey('contact', options, inField('aboutContactId'), 'set null');
foreignKey('room', options, inField('roomId'), 'set null');
holdsLabelValues(options);

/** Users who may see the stay or contact may see its options. */
export const ownOptions = new Owned('option', options, {
  reach:
    (asker) =>
    ({ stayId, contactId }) =>
      Boolean(stayId ? ownStays.find(asker, stayId) : ownContacts.find(asker, contactId)),
});

/** The statuses of an option. New options have the status 1. */
export const optionStatuses = numbered('dealStatusId', 'dealStatusName', [
  'Open',
  'Sent',
  'Booked',
  'Renegotiated',
  'Unsuccessful',
]);
export const refusedOption = 5;

export const leaseRateTypes = numbered('leaseratetypeId', 'leaseratetypeName', [
  'per month',
  'per week',
  'per night',
  'for the whole stay',
]);
