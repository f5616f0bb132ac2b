import { Component, effect, ElementRef, inject, Injector, input, untracked } from '@angular/core';
import { FormGroupDirective } from '@angular/forms';
import { MatButton } from '@angular/material/button';

import { EmptyStateComponent } from '../page/empty-state.component';
import type { AnyEditor } from './editor';
import { leadTo, mistakesIn } from './mistakes';

/**
 * `<form [formGroup]="form" [appForm]="editor">` shows its fields when the record has loaded, or an error. On submit, it saves,
 * or focuses the first invalid field. A link with the attribute `loadFailed` is shown below the error.
 */
@Component({
  selector: 'form[appForm]',
  imports: [EmptyStateComponent, MatButton],
  host: { class: 'sections', '[id]': 'editor().id', '(submit)': 'submit()' },
  template: `
    @if (editor().ready()) {
      <ng-content />
    } @else if (editor().failure(); as text) {
      <app-empty-state role="alert" icon="sync_problem" heading="This couldn't be opened" [text]="text">
        <div>
          <ng-content select="[loadFailed]" />
          <button type="button" matButton="tonal" (click)="editor().reload()">Try again</button>
        </div>
      </app-empty-state>
    }
  `,
})
export class FormComponent {
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #injector = inject(Injector);

  readonly editor = input.required<AnyEditor>({ alias: 'appForm' });

  /** The element that had the focus when the fields were locked. */
  #focused: HTMLElement | null = null;

  constructor() {
    effect(() => this.#close(this.editor().closed()));
    const form = inject(FormGroupDirective, { self: true, optional: true });
    // A form that was reset for the next record must not show errors of its empty fields.
    effect(() => {
      if (this.editor().restarts() && form) untracked(() => startOver(form));
    });
  }

  /** Locks or unlocks the fields, but not the save bar, which shows the progress. */
  #close(isClosed: boolean): void {
    const { activeElement, body } = this.#element.ownerDocument;
    if (isClosed) this.#focused = activeElement as HTMLElement;
    for (const part of this.#element.children) part.toggleAttribute('inert', isClosed && !part.matches('app-save-bar'));
    if (!isClosed && activeElement === body) this.#focused?.focus({ preventScroll: true });
  }

  protected submit(): void {
    void this.editor().save();
    if (this.editor().invalid()) leadTo(() => mistakesIn(this.#element)[0], this.#injector);
  }
}

/** Resets the state of the fields. Values that were typed for the next record stay and still count as unsaved. */
function startOver(directive: FormGroupDirective): void {
  const { form } = directive;
  const { dirty } = form;
  directive.resetForm(form.getRawValue());
  if (dirty) form.markAsDirty();
}
