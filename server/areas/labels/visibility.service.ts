import {
  type FieldRule,
  type FieldVisibilityRule,
  type PanelRule,
  type PanelVisibilityRule,
  recordPanels,
} from '../../../src/app/labels/visibility/visibility.model.ts';
import { foreignKey, inList } from '../../platform/dependents.ts';
import { Owned, type Asker } from '../../platform/owned.ts';
import type { Store, Stored } from '../../platform/store.ts';

export interface StoredFieldRule extends Stored, Omit<FieldVisibilityRule, 'fieldvisibilityId'> {
  customerId: number;
}

export interface StoredPanelRule extends Stored, Omit<PanelVisibilityRule, 'guestVisibilityId'> {
  customerId: number;
}

export const fieldRules = (store: Store) => store.collection<StoredFieldRule>('fieldRules');
export const ownFieldRules = new Owned('rule', fieldRules);
const namesLabel = inList<StoredFieldRule>('tagId');
/** Finds the rules that contain only this label and no other field. */
const namesLabelAlone: typeof namesLabel = {
  ...namesLabel,
  holders: (...asked) =>
    namesLabel.holders(...asked).filter((rule) => rule.tagId.length === 1 && !rule.standardfieldId.length),
};
foreignKey('label', fieldRules, namesLabelAlone, 'remove');
foreignKey('label', fieldRules, namesLabel, 'set null');

export const panelRules = (store: Store) => store.collection<StoredPanelRule>('panelRules');
export const ownPanelRules = new Owned('rule', panelRules);

const ids = (list: number[]) => (list.length ? list.join(',') : null);

/** The field rules for record pages. A status in a rule for contacts is left out, because stays have other statuses. */
export const testedFieldRules = (asker: Asker): FieldRule[] =>
  ownFieldRules.list(asker).map((rule) => ({
    tagId: ids(rule.tagId),
    standardfieldId: ids(rule.standardfieldId),
    contacttypeId: ids(rule.contacttypeId),
    guestinstancetypeId: ids(rule.guestinstancetypeId),
    instancetypeId: ids(rule.instancetypeId),
    statusflagId: rule.recordType === 2 ? null : ids(rule.statusflagId),
  }));

/** The panel rules for record pages, with one entry for each panel. */
export const testedPanelRules = (asker: Asker): PanelRule[] =>
  ownPanelRules.list(asker).flatMap((rule) =>
    rule.guestpanelsId.map((panel) => ({
      guestpanelsname: recordPanels[panel - 1]!,
      guestinstancetypeId: ids(rule.guestinstancetypeId),
      instancetypeId: ids(rule.instancetypeId),
      statusflagId: ids(rule.gueststatusId),
    })),
  );
