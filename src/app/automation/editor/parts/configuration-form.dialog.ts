/*
 * Edits one placeholder in a dialog and hands the result back to the code that opened it. The data
 * passed in fills the form, and the chosen type decides whether a query is required. On submit,
 * the editor passes the values through #withOptions, which adds the options that the query
 * returns, and the dialog closes with the combined result. If the query fails, the reason appears
 * in the form.
 */
import { Component, inject, signal } from '@angular/core';
import { FormGroup, Validators } from '@angular/forms';
import { firstValueFrom } from 'rxjs';

import { failureText } from '../../../core/notices/failure-text';
import { NoticeService } from '../../../core/notices/notice.service';
import { LoadedList } from '../../../core/requests/loaded-list';
import { CodeEditorComponent } from '../../../shared/code-editor/code-editor.component';
import { injectDialog } from '../../../shared/dialogs/dialog';
import { notBlank, optional, required } from '../../../shared/forms/controls';
import { Editor } from '../../../shared/forms/editor';
import { formParts } from '../../../shared/forms/form-parts';
import { WorkflowEngineService } from '../../workflow-engine.service';
import { ConfigurationType, type WorkflowConfiguration } from '../../workflow-rule.model';
import type { ConfigurationGroup } from '../form/part-form';

type Result = Partial<WorkflowConfiguration>;

/** Defines a placeholder for a query. On submit, the placeholder's own query runs and returns the options. */
@Component({
  selector: 'app-workflow-configuration-form',
  imports: [CodeEditorComponent, formParts],
  template: `
    <app-dialog heading="Configuration">
      @let c = form.controls;
      @let type = c.configurationtypeId.value;
      <form [formGroup]="form" [appForm]="editor">
        <div class="field-row">
          <app-text-field label="Name" [control]="c.configurationname" />
          <app-text-field label="Description" [control]="c.configurationdescription" />
        </div>
        <div class="field-row">
          <app-text-field label="Placeholder" hint="The query uses this name." [control]="c.configurationId" />
          <app-select-field
            label="Type"
            optionValue="configurationtypeId"
            optionText="configurationtypename"
            [control]="c.configurationtypeId"
            [options]="types"
          />
        </div>
        @if (type === Type.options) {
          <app-code-editor
            label="Query"
            hint="Write one SELECT. The first column is stored. The second column is shown."
            [control]="c.datasql"
          />
        }
        @if (failure()) {
          <p class="list-failure" role="alert">{{ failure() }}</p>
        }
        <div class="check-row">
          @if (type === Type.labels || type === Type.options) {
            <mat-checkbox [formControl]="c.singleSelect">Only one value</mat-checkbox>
          }
          <mat-slide-toggle [formControl]="c.required">Required</mat-slide-toggle>
        </div>
      </form>
      <app-save-bar label="Submit" [editor]="editor" />
    </app-dialog>
  `,
  styles: '.list-failure { padding-block: 0.5rem; }',
})
export class ConfigurationFormComponent {
  readonly #engine = inject(WorkflowEngineService);
  readonly #notices = inject(NoticeService);
  /**
   * The data is the placeholder to change, or undefined for a new one. The result has the shape of
   * a configuration group's raw value, and undefined means that nothing was submitted.
   */
  readonly dialog = injectDialog<ReturnType<ConfigurationGroup['getRawValue']> | undefined, Result>();
  protected readonly Type = ConfigurationType;

  protected readonly types = new LoadedList(() => this.#engine.getworkflowconfigurationtypes());
  protected readonly failure = signal('');
  protected readonly form = new FormGroup({
    configurationname: required(Validators.maxLength(200)),
    configurationdescription: required(Validators.maxLength(1000)),
    configurationId: required(Validators.maxLength(100)),
    configurationtypeId: required<number>(),
    datasql: optional(),
    singleSelect: optional<boolean>(),
    required: optional<boolean>(),
  });
  /**
   * No request to store the placeholder is made here. The result only reaches the opener, which
   * puts it into the rule's form.
   */
  protected readonly editor = new Editor({
    form: this.form,
    prepare: (values) => this.#withOptions(values),
    saved: (result: Result) => this.dialog.close(result),
  });

  constructor() {
    this.types.load();
    const { configurationtypeId, datasql } = this.form.controls;
    // Subscribed before the form is filled below, so that the type of an existing placeholder also
    // sets the validators of its query. In the reverse order, an edited placeholder would have no
    // required query until its type changed.
    configurationtypeId.valueChanges.subscribe((type) => {
      // Validators.required accepts text that consists of spaces, so notBlank is added. Other
      // types hide the query field and therefore get no validators, or a field that users can't
      // see would block the form.
      datasql.setValidators(type === ConfigurationType.options ? [Validators.required, notBlank] : null);
      // Angular applies new validators only at the next validation, so this starts one.
      datasql.updateValueAndValidity();
    });
    // patchValue skips properties that have no control, such as dataOptions. That is why
    // #withOptions takes the earlier options from the dialog's data and not from the form.
    this.form.patchValue(this.dialog.data ?? {});
  }

  /**
   * Completes the form's values with dataOptions. Without a query, the options that came with the
   * placeholder are kept, or an empty list for a new one.
   */
  async #withOptions(values: Result): Promise<Result | false> {
    if (!values.datasql) return { ...values, dataOptions: this.dialog.data?.dataOptions ?? [] };
    try {
      // The first response is taken as the list of options. The await has to stay inside the try
      // block, or a failed request would not reach the catch below.
      return {
        ...values,
        dataOptions: await firstValueFrom(this.#engine.executeworkflowconfigurationsql(values.datasql)),
      };
    } catch (failure) {
      // The text stays in the dialog, next to the query that needs changing, while the notice is
      // separate from the form.
      this.failure.set(failureText(failure));
      void this.#notices.show('Error In getting DATA OPTIONS', 'Please try again');
      // Returns false in place of values, so there is no result to close the dialog with and the
      // entries remain.
      return false;
    }
  }
}
