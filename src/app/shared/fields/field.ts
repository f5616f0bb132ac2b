import { booleanAttribute, computed, Directive, effect, input, signal, type Signal } from '@angular/core';
import { toObservable, toSignal } from '@angular/core/rxjs-interop';
import type { AbstractControl, FormControl } from '@angular/forms';
import { switchMap } from 'rxjs';

import { fieldError } from './field-error';
import { afterTyping } from './form-fields';

/** The captions of the controls on the screen. */
export const captions = new WeakMap<AbstractControl, () => string>();
/** The controls of check boxes and switches. For them, `false` and an empty value are equal. */
export const checkBoxes = new WeakSet<AbstractControl>();

/** The controls of fields with text that isn't a value yet, such as a part of a name in a picker. */
export const typedInto = signal<ReadonlySet<AbstractControl>>(new Set());

/**
 * The events of a control as a signal. Read it in a `computed` that depends on the control's state, such as `dirty`. For its
 * value, use `controlValue`.
 */
export const controlEvents = (control: Signal<AbstractControl>): Signal<unknown> =>
  toSignal(toObservable(control).pipe(switchMap(({ events }) => events)));

/** The value of a control or group as a signal, also while it is disabled. For the form of an `Editor`, use its `values`. */
export function controlValue<C extends AbstractControl>(control: Signal<C>): Signal<ReturnType<C['getRawValue']>> {
  const events = controlEvents(control);
  return computed(() => (events(), control().getRawValue()));
}

/** Validates a control again without emitting `valueChanges`. */
export function revalidate(control: AbstractControl): void {
  const errors = control.enabled ? (control.validator?.(control) ?? null) : null;
  if (JSON.stringify(errors) !== JSON.stringify(control.errors)) control.setErrors(errors);
}

/** The base class of text, select and date fields. Icons and buttons with the attribute `fieldEnd` are shown at the end. */
@Directive({ host: { class: 'field' } })
export abstract class Field {
  readonly label = input.required<string>();
  readonly control = input.required<FormControl>();
  readonly hint = input('');
  readonly readonly = input(false, { transform: booleanAttribute });
  /** Error texts that replace the standard ones, by the name of the error: `{ pattern: 'Four digits' }`. */
  readonly errors = input<Record<string, string>>({});

  /** Bound in each template, because an imported Material module can replace the provided `ErrorStateMatcher`. */
  protected readonly afterTyping = afterTyping;
  protected readonly events = controlEvents(this.control);
  protected readonly error = computed(() => {
    this.events();
    return fieldError(this.control().errors, this.label(), this.errors());
  });

  constructor() {
    effect(() => captions.set(this.control(), this.label));
  }
}
