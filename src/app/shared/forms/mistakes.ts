import { afterNextRender, DestroyRef, inject, type Injector } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import {
  type AbstractControl,
  type FormGroup,
  FormGroupDirective,
  PristineChangeEvent,
  type ValidatorFn,
  ValueChangeEvent,
} from '@angular/forms';
import { filter } from 'rxjs';

import { keepInPlace } from '../page/keep-in-place';
import { asText } from './draft';

/** The invalid fields of a form in the order of the screen, whichever component draws them. */
export const mistakesIn = (form: Element | null): HTMLElement[] => [
  ...(form?.querySelectorAll<HTMLElement>('.ng-invalid:not(:has(.ng-invalid))') ?? []),
];

export function captionOf(field: HTMLElement): string {
  const label = (field.closest('mat-form-field') ?? field).querySelector('mat-label');
  return label?.textContent.trim() ?? field.ariaLabel ?? '';
}

/** In milliseconds: so long after a group has been opened, all of it is there. */
const longestGrowth = 2000;

/** Leads there once the page is drawn. What can hide a field, like a closed group, opens on the event `reveal`. */
export function leadTo(find: () => HTMLElement | undefined, injector: Injector): void {
  // A group takes some frames to open, and until then nothing in it takes the focus.
  const focus = (box: HTMLElement, framesLeft: number) => {
    box.focus({ preventScroll: true });
    if (document.activeElement !== box && framesLeft) requestAnimationFrame(() => focus(box, framesLeft - 1));
    else {
      box.scrollIntoView({ block: 'center' });
      // The group's other fields may still be on their way.
      setTimeout(keepInPlace(box, box.closest('form') ?? document.body, { block: 'center' }), longestGrowth);
    }
  };
  const lead = () => {
    const field = find();
    if (!field) return;
    field.dispatchEvent(new Event('reveal', { bubbles: true }));
    focus(field.querySelector<HTMLElement>('input:not([hidden]), textarea:not([hidden]), mat-select') ?? field, 30);
  };
  afterNextRender(lead, { injector });
}

/** The embedded fields that hold input, each with the form around it. */
const embedded = new Map<AbstractControl, FormGroup>();

/** Whether a changed form holds input that its own fields don't show. */
export const isChangedBeside = (form: FormGroup): boolean =>
  !Object.keys(form.controls).length || [...embedded.values()].includes(form);

/** For an embedded editor with a control of its own: the form around it is changed with it, and invalid while it is. */
export function holdForm(control: AbstractControl): void {
  const around = inject(FormGroupDirective, { optional: true });
  if (!around) return;
  const destroyed = inject(DestroyRef);
  const hold: ValidatorFn = () => ({ embedded: true });
  const follow = (holds: boolean) => {
    const { form } = around;
    if (!holds && !form.hasValidator(hold)) return;
    if (holds) form.addValidators(hold);
    else form.removeValidators(hold);
    form.updateValueAndValidity();
  };
  let start = asText(control.value);
  control.events.pipe(takeUntilDestroyed()).subscribe((event) => {
    if (control.pristine) start = asText(control.value);
    if (control.dirty && (control.invalid || asText(control.value) !== start)) embedded.set(control, around.form);
    else embedded.delete(control);
    // Text that is no value, like an unknown name in a picker, is an entry too.
    if (control.dirty && (event instanceof ValueChangeEvent || control.invalid)) around.form.markAsDirty();
    follow(control.invalid);
  });
  // Once the form is saved or starts over, what was entered here is no change either.
  afterNextRender(() => {
    const settled = around.form.events.pipe(filter((event) => event instanceof PristineChangeEvent && event.pristine));
    settled.pipe(takeUntilDestroyed(destroyed)).subscribe(() => control.markAsPristine());
  });
  // A field goes while the page is being drawn, which is no time to change its form.
  destroyed.onDestroy(() => queueMicrotask(() => follow(false)));
  destroyed.onDestroy(() => embedded.delete(control));
}

/** Tells the form without announcing a new value. */
export function revalidate(control: AbstractControl): void {
  const errors = control.enabled ? (control.validator?.(control) ?? null) : null;
  if (JSON.stringify(errors) !== JSON.stringify(control.errors)) control.setErrors(errors);
}
