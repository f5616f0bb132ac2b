import type { Label, LabelListValue } from '../../../src/app/labels/label.model.ts';
import type { Store, Stored } from '../../platform/store.ts';

/** A label's definition. Its choices are records of their own; the rest of the wire's fields is derived. */
export type StoredLabel = Stored &
  Omit<Label, 'tagId' | 'values' | 'tagGroupName' | 'moduleNames' | 'additionalInfo' | 'customerId'> & {
    customerId: number;
    /** The list label that an additional-info label belongs to. */
    ownerTagId?: number | null;
  };

export type StoredListValue = Stored &
  Omit<LabelListValue, 'tagvalueId' | 'tagValueId'> & { customerId: number; tagId: number };

export interface StoredLabelGroup extends Stored {
  customerId: number;
  tagGroupName: string;
  order: number;
}

export interface StoredLabelView extends Stored {
  customerId: number;
  labelviewname: string;
  moduleIds: number[];
}

export const labels = (store: Store) => store.collection<StoredLabel>('labels');
export const listValues = (store: Store) => store.collection<StoredListValue>('listValues');
export const labelGroups = (store: Store) => store.collection<StoredLabelGroup>('labelGroups');
export const labelViews = (store: Store) => store.collection<StoredLabelView>('labelViews');

/** The one label whose choices are the customer's buildings. */
export const buildingLabel = (store: Store, customerId: number): StoredLabel | undefined =>
  labels(store).by('customerId', customerId).find((label) => label.buildingstructure);

export function buildings(store: Store, customerId: number): StoredListValue[] {
  const structure = buildingLabel(store, customerId);
  return structure ? listValues(store).by('tagId', structure.id) : [];
}
