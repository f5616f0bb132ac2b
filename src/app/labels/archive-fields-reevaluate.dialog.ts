import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { FormControl, FormGroup, ReactiveFormsModule, Validators } from '@angular/forms';
import { MatButton } from '@angular/material/button';
import { MatCheckbox } from '@angular/material/checkbox';
import { MatDialogModule, MatDialogRef } from '@angular/material/dialog';
import { MatSelectModule } from '@angular/material/select';

import { WorkflowEngineService } from '../workflowengine/workflow-engine.service';
import { isSet } from './label.model';

/** The chosen rule, or null for all of them. */
export interface Reevaluation {
  selectedRule: number | null;
}

const valueChange = 1;

@Component({
  selector: 'app-archive-fields-reevaluate',
  imports: [MatButton, MatCheckbox, MatDialogModule, MatSelectModule, ReactiveFormsModule],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <form [formGroup]="form" (ngSubmit)="submit()">
      <h2 mat-dialog-title>Re-evaluate Transaction</h2>
      <mat-dialog-content>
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
      </mat-dialog-content>
      <mat-dialog-actions align="end">
        <button matButton type="button" mat-dialog-close>Cancel</button>
        <button matButton="filled" [disabled]="!ready">Submit</button>
      </mat-dialog-actions>
    </form>
  `,
  styles: `
    p {
      max-width: 40rem;
    }
    mat-form-field {
      width: 100%;
      margin-top: 0.5rem;
    }
  `,
})
export class ArchiveFieldsReevaluateComponent {
  readonly #dialog = inject<MatDialogRef<unknown, Reevaluation>>(MatDialogRef);
  readonly #engine = inject(WorkflowEngineService);
  readonly #allRules = toSignal(this.#engine.workflowRules, { requireSync: true });

  readonly rules = computed(() =>
    this.#allRules().filter((rule) => isSet(rule.active) && rule.workflowtriggertypeId === valueChange),
  );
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
    if (this.ready) this.#dialog.close({ selectedRule: all ? null : rule });
  }
}
