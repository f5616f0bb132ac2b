/*
 * Shows the conditions of a rule as one sentence and as a list of editable rows, with a note about
 * mistakes below. Both views come from one computed list, which joins each row's control group
 * with its wording and its drawn brackets. The rows edit their groups directly, and buttons ask
 * the shared RuleForm to add conditions. The form array's errors are turned into messages here,
 * while the rules behind them live in the form.
 */
import { Component, computed, inject } from '@angular/core';

import { buttonParts } from '../../../shared/page/button-parts';
import { watchedBy } from '../form/condition-form';
import { RuleForm } from '../form/rule-form';
import { ConditionRowComponent } from './condition-row.component';
import { bracketsAround, conditionWords } from './condition-words';

/** The conditions of a rule: first summarised as a sentence, then as rows with drawn brackets. */
@Component({
  selector: 'app-conditions-step',
  imports: [buttonParts, ConditionRowComponent],
  template: `
    <p class="sentence">
      @if (rows().length) {
        {{ form.isTimeRule() ? 'For the records where' : 'When' }}
      } @else {
        {{ errors() ? 'Choose which change starts the rule.' : 'Without conditions, the rule runs for every record.' }}
      }
      @for (row of rows(); track row.group) {
        <i>{{ row.connector }}</i>{{ row.before }}<b>{{ row.subject }}</b> {{ row.says }}{{ row.after }}
      }
    </p>

    @for (row of rows(); track row.group; let index = $index) {
      <div class="row">
        @for (bracket of row.brackets; track $index) {
          <span class="bracket" [class.opens]="bracket.opens" [class.closes]="bracket.closes"></span>
        }
        <app-condition-row [group]="row.group" [line]="index + 1" />
      </div>
    }

    <button matButton="outlined" type="button" (click)="form.addValueTrigger()"><mat-icon svgIcon="add" />Add</button>

    @if (hasMistakes()) {
      <div class="note" role="group" tabindex="-1" aria-label="Conditions" [class.ng-invalid]="errors()">
        <mat-icon svgIcon="error" aria-hidden="true" />
        <div>
          <b>Invalid Trigger</b>
          @if (incomplete(); as lines) {
            <div>Something is missing in condition {{ lines }}</div>
          }
          @if (errors()?.['foreign']; as lines) {
            <div>
              The records of this rule don't have the field or label of condition {{ lines }}. Choose another one.
            </div>
          }
          @if (errors()?.['bracketCountMismatch']) {
            <div>Each opening bracket needs a closing bracket</div>
          }
          @if (errors()?.['missingChangedOperator']) {
            <div>
              Value triggers must have at least one row where the <b>New Operator</b> field equals <b>Changed</b>
            </div>
            @if (changeable(); as name) {
              <button matButton="outlined" type="button" (click)="form.addChange()">Add “{{ name }} Changed”</button>
            }
          }
        </div>
      </div>
    }
  `,
  styleUrls: ['./conditions-step.component.scss', '../parts/note.scss'],
})
export class ConditionsStepComponent {
  protected readonly form = inject(RuleForm);

  /**
   * The errors of a form array are plain properties. Each computed value here that reads validity
   * first calls form.changes(), or it would keep its first result.
   */
  protected readonly errors = computed(() => (this.form.changes(), this.form.valueTriggers.errors));
  /** Errors appear after the user has left a field or tried to leave the step. */
  protected readonly hasMistakes = computed(() => {
    this.form.changes();
    return this.form.valueTriggers.invalid && this.form.valueTriggers.touched;
  });
  /** The incomplete conditions. Each of them names its invalid fields. */
  protected readonly incomplete = computed(() => {
    this.form.changes();
    // Counts from 1, like the line number given to each row. If the first and third conditions are
    // invalid, the text is "1, 3"; if none is, the text is empty and the template leaves the
    // message out.
    return this.form.valueTriggers.controls.flatMap((row, index) => (row.invalid ? index + 1 : [])).join(', ');
  });
  /** The name of the field or label of the first condition. */
  protected readonly changeable = computed(() => {
    // Used to label the button that adds a "Changed" condition. Without conditions, or without a
    // name for the first one's subject, it is undefined and the button is not shown.
    this.form.changes();
    const [first] = this.form.valueTriggers.getRawValue();
    return first && this.form.lookups.nameOf(watchedBy(first));
  });
  protected readonly rows = computed(() => {
    const { lookups, valueTriggers } = this.form;
    const { workflowtriggertypeId } = this.form.rule();
    const values = valueTriggers.getRawValue();
    // Nesting depends on all the rows before, so the brackets are computed for the whole list at
    // once. The result has one entry for each row in the same order, which is why the lookup by
    // index below can't miss.
    const brackets = bracketsAround(values);
    // New row objects are created on each run. The template therefore tracks the group, whose
    // identity stays the same, so that a row component and its focus survive an edit.
    return values.map((row, index) => {
      const connector = lookups.meta().refconnector.find(({ connectorId }) => connectorId === row.connectorId);
      // The first condition has nothing before it to connect to, so its connector is left out even
      // if one is stored. For later rows, an ellipsis shows that none is chosen.
      return {
        group: valueTriggers.at(index),
        brackets: brackets[index]!,
        connector: index ? `${connector?.connectorname.toLowerCase() ?? '…'} ` : '',
        before: '('.repeat(row.numberopenbrackets ?? 0) + (row.negation ? 'NOT ' : ''),
        after: ')'.repeat(row.numberclosebrackets ?? 0),
        ...conditionWords(row, lookups, workflowtriggertypeId),
      };
    });
  });
}
