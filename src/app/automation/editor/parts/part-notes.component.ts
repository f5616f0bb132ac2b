/*
 * Shows up to two notes for one part of a rule: the loop risks that the parent passes in, and the
 * fields that are touched and invalid. The risks are displayed as given, while the invalid fields
 * are worked out from the part's controls each time the rule's form changes.
 */
import { Component, computed, inject, input } from '@angular/core';
import type { AbstractControl } from '@angular/forms';
import { MatIcon } from '@angular/material/icon';

import type { LoopRisk } from '../../workflow-rule.model';
import type { FieldNames } from '../form/field-names';
import { RuleForm } from '../form/rule-form';

/** Notes below a schedule, condition or action: rules that may cause an endless loop with it, and incomplete fields. */
@Component({
  selector: 'app-part-notes',
  imports: [MatIcon],
  template: `
    @if (risks().length) {
      <div class="note warning" role="status">
        <mat-icon svgIcon="warning" aria-hidden="true" />
        <div>
          <b>{{ riskHeading() }}</b>
          @for (risk of risks(); track $index) {
            <div>
              {{ risk.transactionworkflowname }}{{ risk.workflowactionname ? ': ' + risk.workflowactionname : '' }}
            </div>
          }
        </div>
      </div>
    }
    @if (invalid().length) {
      <div class="note">
        <mat-icon svgIcon="error" aria-hidden="true" />
        <div>
          <b>{{ heading() }}</b>
          <ul>
            @for (name of invalid(); track $index) {
              <li>{{ name }}</li>
            }
          </ul>
        </div>
      </div>
    }
  `,
  styleUrl: './note.scss',
})
export class PartNotesComponent {
  readonly #form = inject(RuleForm);

  /**
   * Any object with named controls fits, so the same component serves different form groups.
   */
  readonly part = input.required<{ controls: Record<string, AbstractControl> }>();
  readonly heading = input.required<string>();
  readonly names = input.required<FieldNames>();
  readonly risks = input<LoopRisk[]>([]);
  readonly riskHeading = input('');

  protected readonly invalid = computed(() => {
    // Validity and touched are plain properties of a control, so this signal is what triggers a
    // new calculation.
    this.#form.changes();
    const { controls } = this.part();
    // Untouched fields are left out, so a new part doesn't start with a list of errors.
    const wrong = Object.keys(controls).filter((name) => controls[name]!.invalid && controls[name]!.touched);
    // Sorted by control name before the names are translated, so the order doesn't follow the
    // displayed text. A control without an entry in names appears under its own name.
    return wrong.sort().map((name) => this.names()[name] ?? name);
  });
}
