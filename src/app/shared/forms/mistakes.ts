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

/** The invalid fields of a form in the order of the screen, also those in child components. */
export const mistakesIn = (form: Element | null): HTMLElement[] => [
  ...(form?.querySelectorAll<HTMLElement>('.ng-invalid:not(:has(.ng-invalid))') ?? []),
];

export function captionOf(field: HTMLElement): string {
  const label = (field.closest('mat-form-field') ?? field).querySelector('mat-label');
  return label?.textContent.trim() ?? field.ariaLabel ?? '';
}

/** After this time, an opened group has loaded all its fields. In milliseconds. */
const longestGrowth = 2000;

/** Focuses a field after the next render. The event `reveal` opens the groups and panels that hide the field. */
export function leadTo(find: () => HTMLElement | undefined, injector: Injector): void {
  // A group takes some frames to open. Until then, its fields can't be focused.
  const focus = (box: HTMLElement, framesLeft: number) => {
    box.focus({ preventScroll: true });
    if (document.activeElement !== box && framesLeft) requestAnimationFrame(() => focus(box, framesLeft - 1));
    else {
      box.scrollIntoView({ block: 'center' });
      // Other fields of the group may still be loading and would move this one out of view.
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

/** The controls of embedded editors with unsaved input, each with its surrounding form. */
const embedded = new Map<AbstractControl, FormGroup>();

/** Whether a changed form has input that isn't in its own controls. */
export const isChangedBeside = (form: FormGroup): boolean =>
  !Object.keys(form.controls).length || [...embedded.values()].includes(form);

/** For an embedded editor with its own control. It makes the surrounding form dirty or invalid when the control is. */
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
    // Text that isn't a value, such as an unknown name in a picker, counts as a change too.
    if (control.dirty && (event instanceof ValueChangeEvent || control.invalid)) around.form.markAsDirty();
    follow(control.invalid);
  });
  // When the form is saved or reset, this control has no unsaved changes either.
  afterNextRender(() => {
    const settled = around.form.events.pipe(filter((event) => event instanceof PristineChangeEvent && event.pristine));
    settled.pipe(takeUntilDestroyed(destroyed)).subscribe(() => control.markAsPristine());
  });
  // Fields are destroyed during change detection, when the form must not change. So wait for the end.
  destroyed.onDestroy(() => queueMicrotask(() => follow(false)));
  destroyed.onDestroy(() => embedded.delete(control));
}
