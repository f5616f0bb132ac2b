/*
 * Prepares everything that the form for one action shows. The card reads its own group but takes
 * lookups, the rule and the change signal from the shared RuleForm. A snapshot of the group feeds
 * a chain of computed values: from the action come its target and subject, then the control for
 * the value to write, and the options for each list. Two methods adjust the group after a choice
 * in the form, and their writes flow back through the same snapshot.
 */
import { Component, computed, inject, input } from '@angular/core';

import { LoginService } from '../../../core/session/login.service';
import { ModuleId } from '../../../labels/label.model';
import { formParts } from '../../../shared/forms/form-parts';
import { moduleOfObject, targetOf, writtenMember, writtenTo } from '../../rule-needs.model';
import { ActionType, DataType, TargetRecordType } from '../../workflow-rule.model';
import type { ActionGroup } from '../form/action-form';
import { actionNameMap } from '../form/field-names';
import { RuleForm } from '../form/rule-form';
import { withChosen } from '../form/rule-lookups';
import { ConfigurationsComponent } from '../parts/configurations.component';
import { PartNotesComponent } from '../parts/part-notes.component';
import { QueryFieldComponent } from '../parts/query-field.component';
import { ValueInputComponent } from '../parts/value-input.component';

/**
 * The numbers are the values of addTag: 1 adds the label and 0 removes it. The code for the
 * written control below compares with 1, so both places must agree.
 */
const addOrRemove = (add: string) => [
  { value: 1, text: add },
  { value: 0, text: 'Remove' },
];

/** The modules whose records belong to a guest. Actions on them can also change the guest, or create a task. */
const ofGuests: (number | null)[] = [ModuleId.task, ModuleId.invoice, ModuleId.option];

/** The form for one action: the record, what to do with it, and the values for it. */
@Component({
  selector: 'app-action-card',
  imports: [ConfigurationsComponent, formParts, PartNotesComponent, QueryFieldComponent, ValueInputComponent],
  templateUrl: './action-card.component.html',
  styleUrl: './action-card.component.scss',
})
export class ActionCardComponent {
  readonly #mayWriteQueries = inject(LoginService).may('superAdmin');
  protected readonly form = inject(RuleForm);
  protected readonly names = actionNameMap;
  protected readonly ActionType = ActionType;
  protected readonly DataType = DataType;
  protected readonly ModuleId = ModuleId;
  protected readonly Target = TargetRecordType;
  protected readonly labelWays = addOrRemove('Add/Update');
  protected readonly ways = addOrRemove('Add');

  readonly group = input.required<ActionGroup>();
  readonly index = input.required<number>();

  /**
   * Reading form.changes() first makes the snapshot follow edits, since getRawValue() is not a
   * signal. The raw value also includes disabled controls.
   */
  protected readonly action = computed(() => (this.form.changes(), this.group().getRawValue()));
  protected readonly target = computed(() => targetOf(this.action().workflowactiontypeId));
  protected readonly subject = computed(() => writtenTo(this.action()));
  /** The control for the value that the action writes. Undefined if it needs none. */
  protected readonly written = computed(() => {
    const { addTag, targetfieldId, workflowactiontypeId: type } = this.action();
    // A label action writes a value only when it adds the label, and a field action only once a
    // field is chosen. Removing a label, with addTag 0, therefore gives no control.
    const writes = type === ActionType.label ? addTag === 1 : type === ActionType.field && targetfieldId;
    // The type of the subject's value decides which member of the group holds it. An unknown type
    // may give no member, and then no control is offered.
    const member = writtenMember(this.form.lookups.valueType(this.subject()));
    return writes && member ? this.group().controls[member] : undefined;
  });
  /**
   * Wherever withChosen is used, the current choice is looked up separately and passed along with
   * the filtered list, since the filter for the module may not contain it.
   */
  protected readonly choices = computed(() => {
    const { lookups } = this.form;
    const { datatypeId, moduleId, tagId, targetfieldId, targetrecordtypeId, workflowactiontypeId } = this.action();
    const { refdatatype, targetrecordtype, workflowactiontype } = lookups.meta();
    // Returns a filter that lets every entry pass except the query. The query passes for a
    // superAdmin, or if it is already chosen, so that other users still see the stored choice. For
    // example, with a chosen value of null and no such right, only the query entry is removed.
    const offersQuery = (query: number, chosen: number | null) => (number: number) =>
      number !== query || number === chosen || this.#mayWriteQueries;
    const [target, dataType] = [
      offersQuery(TargetRecordType.query, targetrecordtypeId),
      offersQuery(DataType.query, datatypeId),
    ];
    // Undefined until a type is chosen. The note then falls back to the advice about "Create
    // Task", which is given only for the modules in ofGuests.
    const type = workflowactiontype.find((actionType) => actionType.workflowactiontypeId === workflowactiontypeId);
    return {
      targets: targetrecordtype
        .filter((recordType) => target(recordType.targetrecordtypeId))
        .map((recordType) => ({
          value: recordType.targetrecordtypeId,
          text: `${recordType.targetrecordtypename} (${recordType.targetrecordtypedescription})`,
        })),
      dataTypes: refdatatype.filter((type) => dataType(type.datatypeId)),
      types: withChosen(this.form.availableActionTypes(this.group()), type, 'workflowactiontypeId'),
      typeNote:
        type?.workflowactiontypedescription ??
        (ofGuests.includes(moduleId) ? 'For "Create Task", choose the module "Guest"' : ''),
      labelOptions: lookups.asOptions(() => withChosen(lookups.filterLabels(moduleId), lookups.label(tagId), 'tagId')),
      fieldOptions: withChosen(lookups.filterFields(moduleId), lookups.field(targetfieldId), 'workflowenginefieldId'),
    };
  });

  /**
   * Only the rule's own record determines the module, through the rule's object. For any other
   * target, or an object without a module, the module is emptied, so that a former choice does not
   * linger.
   */
  protected setTargetObject(): void {
    const isOwn = this.action().targetrecordtypeId === TargetRecordType.own;
    const module = isOwn ? moduleOfObject[this.form.rule().workflowengineobjectId ?? 0] : null;
    this.group().controls.moduleId.setValue(module ?? null);
  }

  /** Clears the chosen list entry, because it belongs to the former field's list. */
  protected dropListValue(): void {
    this.group().controls.targetvaluelist.reset();
  }

  /** The template's suggestion. It is also shown as the error, which replaces a hint when the field is invalid. */
  protected hint(chosen: number | null, meant: string | null): string {
    // A suggestion "VIP" with nothing chosen gives "The template suggests: VIP". As soon as an id
    // is chosen, the text is empty.
    return meant && !chosen ? `The template suggests: ${meant}` : '';
  }
}
