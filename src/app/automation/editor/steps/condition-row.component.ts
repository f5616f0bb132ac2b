/*
 * Prepares the options and value fields for one condition of a rule. A snapshot of the row's group
 * tells which field or label is watched, and the type of that subject, together with the trigger
 * type and the chosen operators, determines which value controls appear on each side. Lookups and
 * the rule come from the shared RuleForm, so a change to the rule also changes what each row
 * offers. When another subject is chosen, the old comparison values are dropped.
 */
import { Component, computed, inject, input } from '@angular/core';

import { InvoiceStatus } from '../../../invoices/invoice.model';
import { ModuleId } from '../../../labels/label.model';
import { ConditionOperator } from '../../../posts/surveys/survey.model';
import { formParts } from '../../../shared/forms/form-parts';
import { comparedMembers, moduleOfObject, sidesOf } from '../../rule-needs.model';
import { type ConditionGroup, dropComparedValues, watchedBy } from '../form/condition-form';
import { valueTriggerNameMap } from '../form/field-names';
import { RuleForm } from '../form/rule-form';
import { withChosen } from '../form/rule-lookups';
import { ConfigurationsComponent } from '../parts/configurations.component';
import { PartNotesComponent } from '../parts/part-notes.component';
import { QueryFieldComponent } from '../parts/query-field.component';
import { ValueInputComponent } from '../parts/value-input.component';

/**
 * Offers zero to three brackets. The value 2 for "(" has the text "((", and 0 has no text.
 */
const brackets = (sign: string) => [0, 1, 2, 3].map((value) => ({ value, text: sign.repeat(value) }));

/** The form for one condition: the field or label, its old value, and its new value. */
@Component({
  selector: 'app-condition-row',
  imports: [ConfigurationsComponent, formParts, PartNotesComponent, QueryFieldComponent, ValueInputComponent],
  templateUrl: './condition-row.component.html',
  styleUrls: ['./condition-row.component.scss', '../parts/note.scss'],
})
export class ConditionRowComponent {
  protected readonly form = inject(RuleForm);
  protected readonly names = valueTriggerNameMap;
  protected readonly opening = brackets('(');
  protected readonly closing = brackets(')');

  readonly group = input.required<ConditionGroup>();
  readonly line = input.required<number>();

  /**
   * The call to form.changes() is what makes this follow edits, because getRawValue() is not a
   * signal. The computed values that read row() or watched() depend on it.
   */
  protected readonly row = computed(() => (this.form.changes(), this.group().getRawValue()));
  protected readonly watched = computed(() => watchedBy(this.row()));
  /**
   * The watched field is passed in addition to the list, so that a field missing from the list can
   * still be shown as the choice. The labels below work the same way.
   */
  protected readonly fields = computed(() => {
    const { lookups } = this.form;
    return withChosen(
      lookups.workflowengineFieldList(),
      lookups.field(this.watched().fieldId),
      'workflowenginefieldId',
    );
  });
  protected readonly labels = computed(() => {
    const { lookups } = this.form;
    return withChosen(lookups.labelList(), lookups.label(this.watched().labelId), 'tagId');
  });
  /**
   * The options come in two shapes, told apart by the key serviceitemId. If the form has no group
   * options, the result stays undefined rather than becoming an empty list.
   */
  protected readonly groups = computed(() =>
    this.form
      .recordGroupOptions()
      ?.map((option) =>
        'serviceitemId' in option
          ? { value: option.serviceitemId, text: option.serviceitemname }
          : { value: option.customerquestionId, text: option.description },
      ),
  );
  /**
   * A time rule checks records at a point in time and sees no change, so it isn't offered the
   * operator "changed".
   */
  protected readonly operators = computed(() =>
    this.form.lookups
      .meta()
      .refvalueoperator.filter(
        ({ valueoperatorId }) => !this.form.isTimeRule() || valueoperatorId !== ConditionOperator.changed,
      ),
  );
  /**
   * The trigger type decides whether there is an old side, a new side, or both.
   */
  protected readonly sides = computed(() => {
    const { controls } = this.group();
    const type = this.form.lookups.valueType(this.watched());
    return sidesOf(this.form.rule().workflowtriggertypeId).map((side) => {
      // Control names start with the side: "old" leads to oldvalueoperatorId. The operator's value
      // is read from the control, which is not a signal; the update comes through watched(), which
      // follows the form's changes.
      const operator = controls[`${side}valueoperatorId`];
      const [word, name] = side === 'old' ? ['was', 'Old Value'] : ['is', 'New Value'];
      // The operator and the type together tell which members are compared, so an operator that
      // compares with nothing leaves this list empty.
      const values = [...comparedMembers(side, operator.value, type)].map((member) => controls[member]);
      return { word, name, operator, values };
    });
  });

  /**
   * True for a rule that would never start: invoices become past due with time, not through a change that the rule could
   * notice.
   */
  protected readonly waitsForPastDue = computed(() => {
    const isAboutInvoices = moduleOfObject[this.form.rule().workflowengineobjectId ?? 0] === ModuleId.invoice;
    // The list value is compared only when a field is chosen. Time rules are excluded because they
    // run by schedule and do not wait for a change.
    const { changedfieldId, newvaluelist } = this.row();
    return isAboutInvoices && !this.form.isTimeRule() && changedfieldId && newvaluelist === InvoiceStatus.pastDue;
  });

  /**
   * The values belong to the former subject and may not fit the new one's type. For a time rule,
   * the old side is then set to "any", which the summary sentence leaves out.
   */
  protected watchedChosen(): void {
    dropComparedValues(this.group());
    if (this.form.isTimeRule()) this.group().controls.oldvalueoperatorId.setValue(ConditionOperator.any);
  }
}
