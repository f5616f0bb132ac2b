/*
 * Collects the type, id and name of an input field and closes with the placeholder text built from
 * them. The form checks the characters, the editor turns its values into the token, and the dialog
 * returns that token to its opener. The text is built locally, without a request.
 */
import { Component } from '@angular/core';
import { type AbstractControl, FormGroup } from '@angular/forms';
import { of } from 'rxjs';

import { injectDialog } from '../shared/dialogs/dialog';
import { preset, required } from '../shared/forms/controls';
import { Editor } from '../shared/forms/editor';
import { formParts } from '../shared/forms/form-parts';
import { type DocumentInput, documentInputToken } from './tokens';

/** Rejects characters that would end the placeholder or be read as HTML by the editor. */
const fitsToken = ({ value }: AbstractControl<string | null>) =>
  /[|[\]<>]/.test(value ?? '') ? { token: 'Leave out | [ ] < and >' } : null;

/** Defines a field that the signer of a document fills in. It returns the placeholder for this field. */
@Component({
  selector: 'app-placeholder-document-input',
  imports: [formParts],
  template: `
    <app-dialog heading="Document Input" size="small">
      <form [formGroup]="form" [appForm]="editor">
        <app-select-field label="Input Type" [control]="form.controls.type" [options]="types" />
        <app-text-field label="Uniqe ID" [control]="form.controls.uniqueId" />
        <app-text-field label="Name" [control]="form.controls.placeholder" />
        <div class="check-row">
          <mat-checkbox formControlName="required">Required</mat-checkbox>
          <mat-checkbox formControlName="redacted">Redacted</mat-checkbox>
        </div>
      </form>
      <app-save-bar label="SUBMIT" [editor]="editor" />
    </app-dialog>
  `,
})
export class PlaceholderDocumentInputComponent {
  readonly dialog = injectDialog<void, string>();

  /**
   * The `value` goes into the form and from there to `documentInputToken`; `text` is just what the
   * user reads. They can differ: 'file' is shown as Image.
   */
  protected readonly types = [
    { value: 'text', text: 'Text' },
    { value: 'textarea', text: 'Text Area' },
    { value: 'number', text: 'Number' },
    { value: 'file', text: 'Image' },
    { value: 'checkbox', text: 'Checkbox' },
    { value: 'creditcard', text: 'Credit Card' },
  ];
  /**
   * The id and name become part of the placeholder text, so both use `fitsToken`: 'a|b' is
   * rejected, 'a-b' passes. An empty value passes `fitsToken` as well, which leaves that case to
   * `required`.
   */
  readonly form = new FormGroup({
    type: required(),
    uniqueId: required(fitsToken),
    placeholder: required(fitsToken),
    required: preset(false),
    redacted: preset(false),
  });
  readonly editor = new Editor({
    form: this.form,
    // `of` wraps the finished text in an observable, the same shape that a request would have.
    save: (values) => of(documentInputToken(values as DocumentInput)),
    saved: (token) => this.dialog.close(token),
  });
}
