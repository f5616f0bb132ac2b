/*
 * Collects the actions of the loaded rules in one sorted list and closes the dialog with the one
 * chosen. The constructor requests the rules, and the list fills from the shared rule list of the
 * service. The control holds only an id, which is looked up in the rows for the hint and for the
 * result.
 */
import { Component, computed, inject } from '@angular/core';
import { MatButton } from '@angular/material/button';

import { withRows } from '../../../core/requests/loaded-list';
import { injectDialog } from '../../../shared/dialogs/dialog';
import { DialogComponent } from '../../../shared/dialogs/dialog.component';
import { SelectFieldComponent } from '../../../shared/fields/select-field.component';
import { optional } from '../../../shared/forms/controls';
import { byText } from '../../../shared/lists/by-text';
import { WorkflowEngineService } from '../../workflow-engine.service';
import type { WorkflowAction } from '../../workflow-rule.model';

/** Lets the user choose an action from any rule of the customer, to copy it. */
@Component({
  selector: 'app-workflow-action-import',
  imports: [DialogComponent, MatButton, SelectFieldComponent],
  template: `
    <app-dialog heading="Import Workflow Action" size="small">
      <div class="field-row">
        <app-select-field
          class="wide"
          label="Action"
          optionValue="workflowactionId"
          optionText="workflowactionname"
          [control]="chosen"
          [options]="actions"
          [hint]="selected() ? 'From: ' + selected()!.rule : ''"
        />
      </div>
      <button dialogActions matButton="filled" type="button" (click)="dialog.close(selected())">Import</button>
    </app-dialog>
  `,
})
export class ActionImportComponent {
  readonly #engine = inject(WorkflowEngineService);
  readonly dialog = injectDialog<void, WorkflowAction | undefined>();

  protected readonly chosen = optional<number>();
  /**
   * Each action is copied with the name of its rule, so the shared rules stay unchanged, and
   * sorting affects only the new array. A rule without actions adds nothing.
   */
  protected readonly actions = withRows(
    this.#engine.ruleList,
    computed(() =>
      this.#engine.ruleList
        .rows()
        .flatMap((rule) => (rule.actions ?? []).map((action) => ({ ...action, rule: rule.transactionworkflowname })))
        .sort(byText(({ workflowactionname }) => workflowactionname)),
    ),
  );

  constructor() {
    this.#engine.getWorkflowRules();
  }

  /**
   * Not a computed, because the control's value is no signal and its changes would go unnoticed.
   * Returns undefined while nothing is chosen, and the dialog then closes without an action.
   */
  protected selected() {
    return this.actions.rows().find(({ workflowactionId }) => workflowactionId === this.chosen.value);
  }
}
