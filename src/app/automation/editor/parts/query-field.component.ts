/*
 * Shows a query as an editor, as read-only text or as a short remark, depending on the user's
 * rights and on whether a query exists.
 */
import { Component, inject, input } from '@angular/core';
import type { FormControl } from '@angular/forms';

import { LoginService } from '../../../core/session/login.service';
import { CodeEditorComponent } from '../../../shared/code-editor/code-editor.component';

/** A database query in a rule. Only super-administrators may change it; others may read it. */
@Component({
  selector: 'app-query-field',
  imports: [CodeEditorComponent],
  template: `
    @if (mayWrite) {
      <app-code-editor [label]="label()" [control]="control()" [hint]="hint()" />
    } @else if (control().value) {
      <app-code-editor
        readonly
        hint="Only super-administrators change this query."
        [label]="label()"
        [control]="control()"
      />
    } @else {
      <p>{{ label() }} is written by super-administrators only.</p>
    }
  `,
  styles: `
    :host {
      display: block;
    }
    p {
      margin: 0;
      color: var(--mat-sys-on-surface-variant);
      font: var(--mat-sys-body-small);
    }
  `,
})
export class QueryFieldComponent {
  /**
   * Read once when the component is created, so a later change of rights shows only in a new
   * instance.
   */
  protected readonly mayWrite = inject(LoginService).may('superAdmin');

  readonly label = input.required<string>();
  /**
   * The control belongs to the parent's form, so edits reach that form directly and this component
   * emits nothing.
   */
  readonly control = input.required<FormControl<string | null>>();
  readonly hint = input('');
}
