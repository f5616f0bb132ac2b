import { Component, effect, ElementRef, inject, Injector, input, untracked } from '@angular/core';
import { FormGroupDirective } from '@angular/forms';
import { MatButton } from '@angular/material/button';

import { EmptyStateComponent } from '../page/empty-state.component';
import type { AnyEditor } from './editor';
import { leadTo, mistakesIn } from './mistakes';

/**
 * `<form [formGroup]="form" [appForm]="editor">` shows its fields once the record is there, or why it isn't. Submitted, it
 * saves, or leads to the first mistake. Mark a way out of a failed load with `loadFailed`.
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

  /** What had the focus when the fields were closed. */
  #focused: HTMLElement | null = null;

  constructor() {
    effect(() => this.#close(this.editor().closed()));
    const form = inject(FormGroupDirective, { self: true, optional: true });
    // The empty fields of a form that starts over are no mistakes yet.
    effect(() => {
      if (this.editor().restarts() && form) untracked(() => startOver(form));
    });
  }

  /** The bar stays open, as it says what goes on. */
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

/** What has been typed for the next one by then stays, and stays unsaved. */
function startOver(directive: FormGroupDirective): void {
  const { form } = directive;
  const { dirty } = form;
  directive.resetForm(form.getRawValue());
  if (dirty) form.markAsDirty();
}
