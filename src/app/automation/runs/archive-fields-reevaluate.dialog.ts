/*
 * Asks whether to re-evaluate a transaction with all automation rules or with one, and closes with
 * that choice. It doesn't send the re-evaluation itself: the editor's save step only wraps the
 * form values, and whoever opened the dialog receives them. The checkbox controls the rule field,
 * which takes part in the form only while the box isn't ticked.
 */
import { Component, computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { FormGroup } from '@angular/forms';
import { of } from 'rxjs';

import { isOn } from '../../core/stored-values.model';
import { injectDialog } from '../../shared/dialogs/dialog';
import { preset, required } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { WorkflowEngineService } from '../workflow-engine.service';

/** The id of the chosen rule, or null for all rules. */
interface Reevaluation {
  selectedRule: number | null;
}

const valueChange = 1;

@Component({
  selector: 'app-archive-fields-reevaluate',
  imports: [formParts],
  template: `
    <app-dialog heading="Re-evaluate Transaction" size="small">
      <p>
        Are you sure wish to proceed? Re-evaluating this transaction will trigger all or the selected automation rules,
        which could overwrite changed fields or send duplicate messages.
      </p>
      <form [formGroup]="form" [appForm]="editor">
        <mat-checkbox [formControl]="form.controls.all">All Automation Rules</mat-checkbox>
        @if (!form.controls.all.value) {
          <app-select-field
            label="Automation Rule"
            [control]="form.controls.rule"
            [options]="rules()"
            optionValue="transactionworkflowId"
            optionText="transactionworkflowname"
          />
        }
      </form>
      <app-save-bar label="Submit" [editor]="editor" />
    </app-dialog>
  `,
})
export class ArchiveFieldsReevaluateComponent {
  readonly dialog = injectDialog<void, Reevaluation>();
  readonly #engine = inject(WorkflowEngineService);
  /**
   * With `requireSync`, toSignal throws unless `workflowRules` emits at once on subscription, so
   * it must have a value even before the constructor requests the rules.
   */
  readonly #allRules = toSignal(this.#engine.workflowRules, { requireSync: true });

  /**
   * Offers only active rules that start on a value change.
   */
  readonly rules = computed(() =>
    this.#allRules().filter((rule) => isOn(rule.active) && rule.workflowtriggertypeId === valueChange),
  );
  readonly form = new FormGroup({ all: preset(true), rule: required<number>() });
  readonly editor = new Editor({
    form: this.form,
    // `of` emits immediately, so `saved` can follow without a request. The null for "all" also
    // hides a rule that was picked before the box was ticked again.
    save: ({ all, rule }) => of<Reevaluation>({ selectedRule: all ? null : rule }),
    saved: (choice) => this.dialog.close(choice),
  });

  constructor() {
    this.#engine.getWorkflowRules();
    // The rule is required unless "all" is ticked, because the server might take a request without a rule for all rules.
    const { all, rule } = this.form.controls;
    // `valueChanges` doesn't report the initial value, so the state for the ticked box is set
    // here. A disabled control doesn't count towards the form's validity.
    rule.disable();
    all.valueChanges.subscribe((isAll) => (isAll ? rule.disable() : rule.enable()));
  }
}
