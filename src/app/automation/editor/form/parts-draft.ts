/*
 * Compares a rule's list of parts with the stored rule as JSON text, so one string stands for the
 * whole list. The stored side is built through `partsOf`, as when a rule is opened, so both sides
 * have the same controls and defaults. Opening replaces the list's controls.
 */
import type { AbstractControl, FormArray } from '@angular/forms';

import type { Draft } from '../../../shared/forms/draft';
import type { WorkflowRule } from '../../workflow-rule.model';

/** Fields that the server sets. They don't count as changes by the user. */
const notEntered = new Set([
  ...['workflowtimetriggerId', 'workflowvaluetriggerId', 'workflowactionId', 'transactionworkflowconfigurationId'],
  ...['transactionworkflowId', 'linenumber', 'changedLabelName', 'configurations'],
]);

/**
 * A `connectorId` of 0 equals a missing one, but 0 or false in other fields still counts: `[{
 * connectorId: 0, active: false }]` becomes `[{"active":false}]`.
 */
const isNothing = (name: string, value: unknown) =>
  value === null || value === '' || (Array.isArray(value) && !value.length) || (name === 'connectorId' && !value);

function asText(parts: readonly AbstractControl[]): string {
  const values = parts.map((part): unknown => part.getRawValue());
  // The replacer also drops an empty outer array, so no parts gives '', the same as a list that
  // doesn't count.
  return (
    JSON.stringify(values, (name, value: unknown) =>
      notEntered.has(name) || isNothing(name, value) ? undefined : value,
    ) ?? ''
  );
}

/** Treats a rule's list of schedules, conditions or actions as a single field of the `Editor`. */
export function partsDraft<Part extends AbstractControl>(
  caption: string,
  list: FormArray<Part>,
  options: { partsOf(rule: WorkflowRule): Part[]; added?(part: Part): void; counts?(): boolean },
): Draft<WorkflowRule> {
  const entered = () => (options.counts?.() === false ? '' : asText(list.controls));
  const stored = (rule: WorkflowRule) => asText(options.partsOf(rule));
  const open = (rule: WorkflowRule | undefined) => {
    const parts = rule ? options.partsOf(rule) : [];
    // Silent, so that listeners hear only the push, with the new parts already in place.
    list.clear({ emitEvent: false });
    for (const part of parts) options.added?.(part);
    list.push(parts);
  };
  return {
    entered: () => ({ [caption]: entered() }),
    stored: (rule) => ({ [caption]: stored(rule) }),
    open,
    take(rule, kept) {
      if (!kept.has(caption) && stored(rule) !== entered()) open(rule);
    },
    caption: (name) => (name === caption ? caption : undefined),
  };
}
