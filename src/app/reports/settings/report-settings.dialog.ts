import { Component } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { of } from 'rxjs';

import { injectDialog } from '../../shared/dialogs/dialog';
import { preset } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import type { ReportParameter } from '../report.model';
import { ReportParamsComponent } from './report-params.component';

export interface ReportSettings {
  title?: string | null;
  parameters: ReportParameter[];
  /** Null if no group is chosen, 0 for the group "General". */
  reportgroupId?: number | null;
  /** The page that opens the dialog. It doesn't change the fields. */
  origin?: string;
}

/**
 * Edits a report's title, parameters and group. Closes with true on "Save". It changes the given record while the user types,
 * because the dialog for placeholders reads it. Pass a copy if "Cancel" must discard the changes.
 */
@Component({
  selector: 'app-report-settings',
  imports: [formParts, ReportParamsComponent],
  template: `
    <app-dialog heading="Report Settings" size="small">
      <form autocomplete="off" [formGroup]="form" [appForm]="editor">
        <app-text-field label="Title" [control]="form.controls.title" />
        <app-report-params
          [params]="dialog.data.parameters"
          [selectedreportgroupId]="dialog.data.reportgroupId"
          (reportgroupChanged)="dialog.data.reportgroupId = $event"
        />
      </form>
      <app-save-bar [editor]="editor" />
    </app-dialog>
  `,
})
export class ReportSettingsComponent {
  readonly dialog = injectDialog<ReportSettings, true>();

  readonly form = new FormGroup({ title: preset(this.dialog.data.title ?? '') });
  readonly editor = new Editor({ form: this.form, save: () => of(true), saved: () => this.dialog.close(true) });

  constructor() {
    this.form.controls.title.valueChanges.subscribe((title) => (this.dialog.data.title = title));
  }
}
