/*
 * Connects a form control to a code editor that is created only after the first render. Text flows
 * both ways: edits reach the control through `typed`, and changes of the control reach the editor
 * through an effect. Until the editor exists, `view` is undefined and the effects do nothing;
 * setting it makes them run again and fill the editor. If loading fails, a plain text area uses
 * the same `text` and `typed`.
 */
import {
  afterNextRender,
  Component,
  computed,
  DestroyRef,
  effect,
  type ElementRef,
  inject,
  input,
  signal,
  viewChild,
} from '@angular/core';
import { MatLabel } from '@angular/material/form-field';

import { Field } from '../fields/field';
import type { CodeLanguage, CodeMark, CodeView } from './code-library';

/**
 * A form field for a query or for HTML source. It grows with its text, from `--code-height` to `--code-max-height`. The
 * positions in `marks` count the characters of the control's value, with "\n" as the end of a line. The editor library is
 * loaded on first use.
 */
@Component({
  selector: 'app-code-editor',
  imports: [MatLabel],
  host: {
    tabindex: '-1',
    '[class.ng-invalid]': 'state().invalid',
    '[class.ng-dirty]': 'state().dirty',
    '[class.ng-touched]': 'state().touched',
    '(focus)': 'view()?.focus()',
    '(focusout)': 'control().markAsTouched()',
  },
  template: `
    <mat-label>{{ label() }}</mat-label>
    <div #box class="box" [class.locked]="state().locked">
      @if (isAway()) {
        <textarea
          #plain
          [attr.aria-label]="label()"
          [readOnly]="state().locked"
          [value]="text()"
          (input)="typed(plain.value)"
        ></textarea>
      }
    </div>
    @if (state().touched && error()) {
      <p class="error" role="alert">{{ error() }}</p>
    } @else if (hint()) {
      <p>{{ hint() }}</p>
    }
  `,
  styles: `
    :host {
      outline: 0;
    }
    mat-label,
    p {
      display: block;
      margin: 0.125rem 1rem;
      color: var(--mat-sys-on-surface-variant);
      font: var(--mat-sys-body-small);
    }
    .box {
      display: flex;
      min-height: var(--code-height, 3.5rem);
      max-height: var(--code-max-height, var(--code-height, 18rem));
      border: 1px solid var(--mat-sys-outline);
      border-radius: 0.375rem;
      background: var(--mat-sys-surface-container-lowest);
      overflow: hidden;

      &.locked {
        border-color: var(--mat-sys-outline-variant);
        background: var(--mat-sys-surface-container-low);
      }
      &:focus-within {
        border-color: var(--mat-sys-primary);
        outline: 1px solid var(--mat-sys-primary);
      }
    }
    :host(.ng-invalid.ng-touched) .box {
      border-color: var(--mat-sys-error);
    }
    .error {
      color: var(--mat-sys-error);
    }
    textarea {
      flex: 1;
      padding: 0.5rem;
      border: 0;
      outline: 0;
      background: none;
      resize: none;
    }
  `,
})
export class CodeEditorComponent extends Field {
  /**
   * Read once, when the editor is created. A later change doesn't affect an existing editor.
   */
  readonly language = input<CodeLanguage>('sql');
  readonly marks = input<readonly CodeMark[]>([]);

  private readonly box = viewChild.required<ElementRef<HTMLElement>>('box');
  protected readonly view = signal<CodeView | undefined>(undefined);
  /** The library couldn't be loaded, so a plain text area is shown. */
  protected readonly isAway = signal(false);
  /**
   * Reading `events()` makes the text follow that signal too, not just a change to another
   * control; the comma operator discards its value. A null value becomes an empty string.
   */
  protected readonly text = computed(() => (this.events(), String(this.control().value ?? '')));
  protected readonly state = computed(() => {
    this.events();
    const { invalid, dirty, touched, disabled } = this.control();
    return { invalid, dirty, touched, locked: disabled || this.readonly() };
  });

  constructor() {
    super();
    const destroyRef = inject(DestroyRef);
    // `state` returns a new object at each run. This boolean changes only when the lock does,
    // which spares the editor needless reconfiguration.
    const locked = computed(() => this.state().locked);
    // The editor needs the rendered `box` as its parent. The component may be closed while the
    // library loads; the cleanup below has then already run without a view, so the late view is
    // destroyed at once. A failed import or a failed creation ends in the second handler.
    afterNextRender(() => {
      import('./code-library')
        .then(({ createCodeView }) =>
          createCodeView(this.box().nativeElement, this.language(), (text) => this.typed(text)),
        )
        .then(
          (view) => (destroyRef.destroyed ? view.destroy() : this.view.set(view)),
          () => this.isAway.set(true),
        );
    });
    destroyRef.onDestroy(() => this.view()?.destroy());
    effect(() => this.view()?.describe(this.label(), locked()));
    // The order matters: marks are positions in the new text, and `mark` drops those that lie
    // beyond the end of the text in the editor.
    effect(() => {
      this.view()?.show(this.text());
      this.view()?.mark(this.marks());
    });
  }

  /**
   * Marks the control as dirty first, so that code reacting to the new value already sees that
   * state. The effect then passes the same text to `show`, which ends early because nothing
   * differs.
   */
  protected typed(text: string): void {
    this.control().markAsDirty();
    this.control().setValue(text);
  }
}
