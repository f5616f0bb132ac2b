/*
 * Creates a view, or changes the name and options of one that is passed in. The editor connects
 * the form to the service, and the dialog closes once saving has succeeded. In both cases, the
 * present configuration and filter become the content of the view.
 */
import { Component } from '@angular/core';
import { FormGroup, Validators } from '@angular/forms';

import { injectDialog } from '../../shared/dialogs/dialog';
import { preset } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import type { DashboardPreset } from '../dashboard.model';
import type { SavedViews } from './saved-views';

/** Asks for a name, and saves the present configuration and filter under it. */
@Component({
  selector: 'app-view-name',
  imports: [formParts],
  template: `
    <app-dialog heading="Dashboard View Name" size="small">
      <form [formGroup]="form" [appForm]="editor">
        <app-text-field label="Name" [control]="form.controls.savedguestfiltername" />
        <mat-checkbox [formControl]="form.controls.readOnly">Read Only</mat-checkbox>
      </form>
      <app-save-bar [editor]="editor" />
    </app-dialog>
  `,
})
export class ViewNameDialog {
  /**
   * The service comes from the caller, so the menu and this dialog work on the same list and
   * selection.
   */
  readonly dialog = injectDialog<{ views: SavedViews; view?: DashboardPreset }>();

  protected readonly form = new FormGroup({
    savedguestfiltername: preset(this.dialog.data.view?.savedguestfiltername ?? '', Validators.maxLength(100)),
    readOnly: preset(Boolean(this.dialog.data.view?.readOnly)),
  });
  protected readonly editor = new Editor({
    form: this.form,
    save: ({ savedguestfiltername: typed, readOnly }) => {
      const [{ views, view }, savedguestfiltername] = [this.dialog.data, typed.trim()];
      // Only a new view is checked, because an existing one would find its own name. The name is
      // compared without surrounding spaces, as it is saved.
      if (!view && views.named(savedguestfiltername)) throw new Error('There is already a view with this name');
      return views.saveDashboardPreset({ savedguestfiltername, readOnly }, view?.lnksavedguestfilterId);
    },
    saved: () => this.dialog.close(),
  });
}
