import { booleanAttribute, computed, Directive, effect, input, signal, type Signal } from '@angular/core';
import { toObservable, toSignal } from '@angular/core/rxjs-interop';
import type { AbstractControl, FormControl } from '@angular/forms';
import { switchMap } from 'rxjs';

import { fieldError } from './field-error';
import { afterTyping } from './form-fields';

/** What the fields on the screen call their controls. */
export const captions = new WeakMap<AbstractControl, () => string>();
/** Off and never touched are the same there. */
export const checkBoxes = new WeakSet<AbstractControl>();

/** In their fields stands text that isn't their value yet, like a part of a name. */
export const typedInto = signal<ReadonlySet<AbstractControl>>(new Set());

/** Read it in a computation that has to follow a control's value, validity or state. */
export const controlEvents = (control: Signal<AbstractControl>): Signal<unknown> =>
  toSignal(toObservable(control).pipe(switchMap(({ events }) => events)));

/** What text, select and date fields have in common. Mark icons and buttons for the end of a field with `fieldEnd`. */
@Directive({ host: { class: 'field' } })
export abstract class Field {
  readonly label = input.required<string>();
  readonly control = input.required<FormControl>();
  readonly hint = input('');
  readonly readonly = input(false, { transform: booleanAttribute });
  /** In place of the standard texts, by the name of the error: `{ pattern: 'Four digits' }`. */
  readonly errors = input<Record<string, string>>({});

  /** Bound in each template: a module of the kit that a host imports can bring its own rule in place of the provided one. */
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
