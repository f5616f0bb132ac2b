import { isDeepStrictEqual } from 'node:util';

import {
  ConfigurationType,
  TargetRecordType,
  WorkflowTriggerType,
} from '../../../src/app/automation/workflow-rule.model.ts';
import { ModuleId } from '../../../src/app/labels/label.model.ts';
import { type Anchor, foreignKey, type Link } from '../../platform/dependents.ts';
import type { Sent } from '../../platform/fields.ts';
import { type Asker, Owned, type OwnedRecord } from '../../platform/owned.ts';
import { inOrder } from '../../platform/positions.ts';
import type { Store, Stored } from '../../platform/store.ts';
import type { ruleFields, ruleStart } from './rule-fields.ts';

export type RuleForm = Sent<typeof ruleFields>;
/** The fields that define when a rule starts, and for which records. */
export type RuleStart = Sent<typeof ruleStart>;
export type StoredTimeTrigger = RuleForm['timeTriggers'][number];
export type StoredCondition = RuleForm['valueTriggers'][number];
export type StoredAction = RuleForm['actions'][number];

/** An automation rule. Dates and times of its schedule are in the property's local time. */
export interface StoredWorkflowRule extends OwnedRecord, RuleForm {
  position: number;
  /** The rule ignores changes before this moment. Null while the rule is switched off. */
  activeSince: string | null;
}

/** A request to evaluate the rules again for an earlier change. */
export interface Reevaluation extends Stored {
  transactionId: number;
  /** Null means all rules. */
  ruleId: number | null;
  userId: number;
  at: string;
}

/** Stored in place of a customer's id in templates that all customers can use. */
export const everyCustomer = 0;

export const workflowRules = (store: Store) => store.collection<StoredWorkflowRule>('workflowRules');
export const ownWorkflowRules = new Owned('automation rule', workflowRules);
export const reevaluations = (store: Store) => store.collection<Reevaluation>('reevaluations');

export const orderedRules = (asker: Asker): StoredWorkflowRule[] => inOrder(ownWorkflowRules.list(asker));

export const activeRules = (store: Store, customerId: number, triggerType: number): StoredWorkflowRule[] =>
  inOrder(workflowRules(store).by('customerId', customerId)).filter(
    (rule) => rule.activeSince && rule.workflowtriggertypeId === triggerType,
  );

/** The values that define when a rule starts. */
const startOf = (rule: RuleStart) => [
  rule.workflowtriggertypeId,
  rule.workflowenginerecordId,
  rule.goalaactionId,
  rule.workflowtriggertypeId === WorkflowTriggerType.time ? rule.timeTriggers : rule.valueTriggers,
];

/** The new `activeSince` of a rule that is saved or switched on. It stays the same if the rule's start hasn't changed. */
export function activeFrom(rule: RuleStart & Pick<RuleForm, 'active'>, before?: StoredWorkflowRule): string | null {
  if (!rule.active) return null;
  const startsAsBefore = before?.activeSince && isDeepStrictEqual(startOf(rule), startOf(before));
  return startsAsBefore ? before.activeSince : new Date().toISOString();
}

/** The templates that a customer can use: those for all customers, and the customer's own. */
export const templateRules = (asker: Asker): StoredWorkflowRule[] =>
  [...workflowRules(asker.store).by('customerId', everyCustomer), ...orderedRules(asker)].filter(
    ({ template }) => template,
  );

export const configurationsOf = ({ timeTriggers, valueTriggers, actions }: RuleForm) => [
  ...timeTriggers.flatMap((part) => part.configHintTimeTrigger),
  ...valueTriggers.flatMap((part) => part.configHintTrigger),
  ...actions.flatMap((part) => part.configHintAction),
];

/** The module of an action's fixed record. Stays and contacts count as different modules. */
export function fixedModule({ targetrecordtypeId, moduleId, guestinstance }: StoredAction): number | null {
  if (targetrecordtypeId !== TargetRecordType.fixed) return null;
  return moduleId === ModuleId.stay && !guestinstance ? ModuleId.contact : moduleId;
}

type Place = [holder: object, member: PropertyKey];

/** All fields of a rule that can contain the id of such a record. */
function placesOf(rule: RuleForm, anchor: Anchor): Place[] {
  const each = <T extends object>(parts: T[], ...members: (keyof T)[]) =>
    parts.flatMap((part) => members.map((member): Place => [part, member]));
  if (anchor === 'label' || anchor === 'label value') {
    const chosen = configurationsOf(rule).filter((other) => other.configurationtypeId === ConfigurationType.labels);
    return [
      ...each(rule.timeTriggers, 'startdatelabelId', 'enddatelabelId'),
      ...each(rule.valueTriggers, 'changedlabelId'),
      ...each(rule.actions, 'tagId'),
      ...chosen.flatMap((configuration) =>
        Array.isArray(configuration.values)
          ? each([configuration.values], ...configuration.values.keys())
          : each([configuration], 'values'),
      ),
    ];
  }
  if (anchor !== 'stay' && anchor !== 'contact' && anchor !== 'room') return [];
  const fixed = each(
    rule.actions.filter((action) => fixedModule(action) === ModuleId[anchor]),
    'staticrecordId',
  );
  if (anchor !== 'contact') return fixed;
  return [
    ...fixed,
    ...each(rule.valueTriggers, 'oldvaluecontact', 'newvaluecontact'),
    ...each(rule.actions, 'targetvaluecontact'),
  ];
}

const holding = (rule: RuleForm, anchor: Anchor, id: number) =>
  placesOf(rule, anchor).filter(([holder, member]) => Reflect.get(holder, member) === id);

const inParts: Link<StoredWorkflowRule> = {
  holders: (rules, id, anchor) => rules.filter((rule) => holding(rule, anchor, id).length > 0),
  repoint(rule, from, to, anchor) {
    const copy = structuredClone(rule);
    for (const [holder, member] of holding(copy, anchor, from)) Reflect.set(holder, member, to);
    return copy;
  },
};

// A rule must not lose these records. Without them, it would still run, but with another meaning.
foreignKey('label value', workflowRules, inParts, { refuse: 'An automation rule uses this label' });
foreignKey('stay', workflowRules, inParts, { refuse: 'An automation rule names this stay' });
foreignKey('contact', workflowRules, inParts, { refuse: 'An automation rule names this contact' });
foreignKey('room', workflowRules, inParts, { refuse: 'An automation rule names this room' });
