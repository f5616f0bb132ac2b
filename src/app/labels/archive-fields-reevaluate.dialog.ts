/*
 * Asks which automation rules to run again for a transaction and hands the choice back to whoever
 * opened the dialog. The form starts with all rules ticked; clearing the box reveals a select of
 * the active rules whose trigger type is 1. Submitting closes the dialog with a null rule for all
 * of them, or with the id of the picked one. The request for the re-evaluation itself is left to
 * the opener.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { FormControl, FormGroup, ReactiveFormsModule, Validators } from '@angular/forms';
import { MatButton } from '@angular/material/button';
import { MatCheckbox } from '@angular/material/checkbox';
import { MatSelectModule } from '@angular/material/select';

import { WorkflowEngineService } from '../workflowengine/workflow-engine.service';
import { injectDialog } from '../shared/dialogs/dialog';
import { DialogComponent } from '../shared/dialogs/dialog.component';
import { isSet } from './label.model';

/** The chosen rule, or null for all of them. */
interface Reevaluation {
  selectedRule: number | null;
}

const valueChange = 1;

@Component({
  selector: 'app-archive-fields-reevaluate',
  imports: [DialogComponent, MatButton, MatCheckbox, MatSelectModule, ReactiveFormsModule],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <form [formGroup]="form" (ngSubmit)="submit()">
      <app-dialog heading="Re-evaluate Transaction" size="small">
        <p>
          Are you sure wish to proceed? Re-evaluating this transaction will trigger all or the selected automation
          rules, which could overwrite changed fields or send duplicate messages.
        </p>
        <mat-checkbox formControlName="all">All Automation Rules</mat-checkbox>
        @if (!form.controls.all.value) {
          <mat-form-field>
            <mat-label>Automation Rule</mat-label>
            <mat-select formControlName="rule">
              @for (rule of rules(); track rule.transactionworkflowId) {
                <mat-option [value]="rule.transactionworkflowId">{{ rule.transactionworkflowname }}</mat-option>
              }
            </mat-select>
          </mat-form-field>
        }
        <button dialogActions matButton="filled" [disabled]="!ready">Submit</button>
      </app-dialog>
    </form>
  `,
  styles: `
    mat-form-field {
      width: 100%;
      margin-top: 0.5rem;
    }
  `,
})
export class ArchiveFieldsReevaluateComponent {
  readonly dialog = injectDialog<void, Reevaluation>();
  readonly #engine = inject(WorkflowEngineService);
  /**
   * With `requireSync`, `toSignal` throws unless the stream emits on subscription, so
   * `workflowRules` has to hold a current value. In return the signal is never undefined and
   * `rules` can filter at once.
   */
  readonly #allRules = toSignal(this.#engine.workflowRules, { requireSync: true });

  readonly rules = computed(() =>
    this.#allRules().filter((rule) => isSet(rule.active) && rule.workflowtriggertypeId === valueChange),
  );
  /**
   * The rule is required even while the box is ticked, so the group as a whole starts out invalid.
   * That is why `ready` asks the two controls and not the form.
   */
  readonly form = new FormGroup({
    all: new FormControl(true, { nonNullable: true }),
    rule: new FormControl<number | null>(null, Validators.required),
  });

  constructor() {
    this.#engine.getWorkflowRules();
  }

  /** Without a chosen rule the server might take the request for all of them. */
  get ready(): boolean {
    return this.form.controls.all.value || this.form.controls.rule.valid;
  }

  submit(): void {
    const { all, rule } = this.form.getRawValue();
    // A rule picked before the box was ticked again stays in its control, so `all` has to win:
    // `all` true with rule 12 still closes with null.
    if (this.ready) this.dialog.close({ selectedRule: all ? null : rule });
  }
}
