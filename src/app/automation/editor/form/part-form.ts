/*
 * Holds the tools that the forms of a rule's parts share: they make controls from a record, switch
 * validators and enabled states, and clear hidden mistakes. The switching functions do nothing if
 * a control already has the wanted state, so they can be called after every change without a chain
 * of new events. They update only the control itself, and requireOnly brings the group's validity
 * up to date at the end.
 */
import { type AbstractControl, FormArray, FormControl, FormGroup, type ValidatorFn, Validators } from '@angular/forms';
import type { DateTime } from 'luxon';

import { isOn } from '../../../core/stored-values.model';
import { pickedDay } from '../../../shared/dates/days';
import { notBlank } from '../../../shared/forms/controls';
import type { WorkflowConfiguration } from '../../workflow-rule.model';

type Controls<T> = { [Name in keyof T]-?: FormControl<Exclude<T[Name], undefined> | null> };

/**
 * Makes the controls of a rule's part from its record, by the kind of each member:
 * `const make = controlsFrom(action)`, then `{ ...make.plain('tagId'), ...make.flags('active') }`.
 */
export function controlsFrom<T>(given: Partial<T>) {
  // A missing member reaches the converter as null, never as undefined.
  const each = (names: (keyof T)[], held: (value: never) => unknown) =>
    Object.fromEntries(names.map((name) => [name, new FormControl(held((given[name] ?? null) as never))]));
  return {
    plain: <K extends keyof T>(...names: K[]) => each(names, (value) => value) as Controls<Pick<T, K>>,
    flags: <K extends keyof T>(...names: K[]) => each(names, isOn) as Controls<Record<K, boolean>>,
    /** For questions with the answers yes, no, or not answered yet (null). */
    answers: <K extends keyof T>(...names: K[]) =>
      each(names, (value) => (value === null ? null : isOn(value))) as Controls<Record<K, boolean>>,
    days: <K extends keyof T>(...names: K[]) => each(names, pickedDay) as Controls<Record<K, DateTime>>,
    // Cuts the seconds off, so 09:00:00 becomes 09:00.
    times: <K extends keyof T>(...names: K[]) =>
      each(names, (time: string | null) => time?.slice(0, 5) ?? null) as Controls<Record<K, string>>,
  };
}

/**
 * Validators.required accepts a text of spaces, so notBlank is needed too.
 */
const filled = [Validators.required, notBlank];

/** Makes exactly these controls required. Only controls whose state changes are validated again, which avoids extra events. */
export function requireOnly<C extends Record<string, AbstractControl>>(
  group: { controls: C } & AbstractControl,
  needed: readonly (keyof C)[],
): void {
  for (const [name, control] of Object.entries(group.controls)) applyRules(control, filled, needed.includes(name));
  // The controls were updated without their parent, so the group catches up here. With an event, a
  // subscriber that settles the form on each change would run once more.
  group.updateValueAndValidity({ onlySelf: true, emitEvent: false });
}

/** Adds or removes validators. */
export function applyRules(control: AbstractControl, rules: ValidatorFn[], apply: boolean): void {
  // The first rule stands for the whole set and is found by identity, so callers have to pass the
  // same function objects each time.
  if (apply === control.hasValidator(rules[0]!)) return;
  if (apply) control.addValidators(rules);
  else control.removeValidators(rules);
  control.updateValueAndValidity({ onlySelf: true });
}

export function setEnabled(control: AbstractControl, isEnabled: boolean): void {
  // A disabled control is left out of the group's value and validity, but getRawValue still
  // returns it.
  if (isEnabled === control.enabled) return;
  if (isEnabled) control.enable({ onlySelf: true });
  else control.disable({ onlySelf: true });
}

/** Clears invalid fields that are hidden now, because the user could not correct them. */
export function dropMistakes(...hidden: AbstractControl[]): void {
  // A field that is already null is left alone, since a reset would change nothing but emit an
  // event.
  for (const control of hidden) if (control.invalid && control.value !== null) control.reset(null, { onlySelf: true });
}

export function configurationGroup(given: Partial<WorkflowConfiguration>) {
  const make = controlsFrom(given);
  // A multiple choice is always held as an array: 1 becomes [1], a missing value becomes [], and
  // [1, 2] stays as it is.
  const values = isOn(given.multiSelect) ? [given.values ?? []].flat() : (given.values ?? null);
  // Only choices are enforced. A placeholder that is marked as required but has neither kind of
  // choice may stay empty.
  const isRequired = isOn(given.required) && (isOn(given.singleSelect) || isOn(given.multiSelect));
  return new FormGroup({
    ...make.plain(
      'transactionworkflowconfigurationId',
      'configurationId',
      'configurationname',
      'configurationdescription',
    ),
    ...make.plain('configurationtypeId', 'datasql', 'dataOptions', 'templateLabelName'),
    ...make.flags('singleSelect', 'multiSelect', 'required'),
    values: new FormControl(values, isRequired ? Validators.required : null),
  });
}

export type ConfigurationGroup = ReturnType<typeof configurationGroup>;

export const configurationList = (given: Partial<WorkflowConfiguration>[] | null | undefined) =>
  new FormArray((given ?? []).map(configurationGroup));
