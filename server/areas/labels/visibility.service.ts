import {
  type FieldRule,
  type FieldVisibilityRule,
  type PanelRule,
  type PanelVisibilityRule,
  recordPanels,
} from '../../../src/app/labels/visibility.model.ts';
import { hangsOn, inList } from '../../platform/dependents.ts';
import type { Store, Stored } from '../../platform/store.ts';

export interface StoredFieldRule extends Stored, Omit<FieldVisibilityRule, 'fieldvisibilityId'> {
  customerId: number;
}

export interface StoredPanelRule extends Stored, Omit<PanelVisibilityRule, 'guestVisibilityId'> {
  customerId: number;
}

export const fieldRules = (store: Store) => store.collection<StoredFieldRule>('fieldRules');
hangsOn('label', fieldRules, inList('tagId'), 'let go');

export const panelRules = (store: Store) => store.collection<StoredPanelRule>('panelRules');

const ids = (list: number[]) => (list.length ? list.join(',') : null);

/** The rules about fields as record pages test them. The statuses of a contact rule say nothing about a stay. */
export const testedFieldRules = (store: Store, customerId: number): FieldRule[] =>
  fieldRules(store)
    .by('customerId', customerId)
    .map((rule) => ({
      tagId: ids(rule.tagId),
      standardfieldId: ids(rule.standardfieldId),
      contacttypeId: ids(rule.contacttypeId),
      guestinstancetypeId: ids(rule.guestinstancetypeId),
      instancetypeId: ids(rule.instancetypeId),
      statusflagId: rule.recordType === 2 ? null : ids(rule.statusflagId),
    }));

/** The rules about panels as the record page tests them: one entry a panel. */
export const testedPanelRules = (store: Store, customerId: number): PanelRule[] =>
  panelRules(store)
    .by('customerId', customerId)
    .flatMap((rule) =>
      rule.guestpanelsId.map((panel) => ({
        guestpanelsname: recordPanels[panel - 1]!,
        guestinstancetypeId: ids(rule.guestinstancetypeId),
        instancetypeId: ids(rule.instancetypeId),
        statusflagId: ids(rule.gueststatusId),
      })),
    );
