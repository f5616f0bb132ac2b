import { computed, effect, inject, Injectable, untracked } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import {
  type AbstractControl,
  FormArray,
  FormGroup,
  FormRecord,
  type ValidationErrors,
  Validators,
} from '@angular/forms';
import { map, merge, type Observable, Subject } from 'rxjs';

import { LoginService } from '../../../core/session/login.service';
import { isOn } from '../../../core/stored-values.model';
import { ConditionOperator } from '../../../posts/surveys/survey.model';
import { optional, preset, required } from '../../../shared/forms/controls';
import { type Draft, fieldsDraft } from '../../../shared/forms/draft';
import { conditionListErrors, moduleOfObject, showConditionsTab, targetOf, writtenTo } from '../../rule-needs.model';
import { WorkflowEngineService } from '../../workflow-engine.service';
import {
  Connector,
  type LoopRisk,
  RecordSet,
  type RuleStart,
  TargetRecordType,
  type WorkflowAction,
  type WorkflowRule,
  WorkflowTriggerType,
} from '../../workflow-rule.model';
import {
  type ActionGroup,
  createActionGroup,
  type ForeignMember,
  getActionTypeFromModuleAndGuestInstanceFlag,
  settleAction,
  unlinked,
} from './action-form';
import { type ConditionGroup, createValueTriggerGroup, settleCondition, watchedBy } from './condition-form';
import { LoopWatch } from './loop-watch';
import { partsDraft } from './parts-draft';
import { RuleLookups } from './rule-lookups';
import { usualStatus } from './status-condition';
import { createTimeTriggerGroup, sentTimeTrigger, settleTimeTrigger, type TimeTriggerGroup } from './time-trigger-form';

/**
 * The state of the rule editor, shared by the page and its steps. Which fields are required depends on the whole rule, so it is
 * calculated again after every change.
 */
@Injectable()
export class RuleForm {
  readonly #engine = inject(WorkflowEngineService);
  readonly #login = inject(LoginService);

  readonly ruleForm = new FormGroup({
    transactionworkflowId: optional<number>(),
    workflowId: optional<number>(),
    transactionworkflowname: required(Validators.maxLength(200)),
    description: required(Validators.maxLength(1000)),
    workflowengineobjectId: required<number>(),
    workflowtriggertypeId: required<number>(),
    workflowenginerecordId: required<number>(),
    goalaactionId: optional<number>(),
    transactionworkflowtypeId: preset(2),
    singleexecution: optional<boolean>(),
    active: optional<boolean>(),
    executeimmediately: preset(true),
    template: optional<boolean>(),
    fieldscreenId: optional<number>(),
  });
  readonly timeTriggers = new FormArray<TimeTriggerGroup>([], Validators.required);
  readonly valueTriggers = new FormArray<ConditionGroup>([], () => this.#conditionListErrors());
  readonly actions = new FormArray<ActionGroup>([], Validators.required);
  /** Contains only the visible steps. Hidden steps keep their values, but their errors don't prevent saving. */
  readonly form = new FormRecord<AbstractControl>({ rule: this.ruleForm, actions: this.actions });

  /** Emits when the user leaves a field. Angular's form events only report the first field that was left. */
  readonly fieldLeft = new Subject<Event>();
  /** Changes with every form event. Read it in each `computed` that depends on the form. */
  readonly changes = toSignal(merge(this.form.events, this.fieldLeft));
  readonly rule = computed(() => (this.changes(), this.ruleForm.getRawValue()));
  readonly isTimeRule = computed(() => this.rule().workflowtriggertypeId === WorkflowTriggerType.time);
  readonly hasConditions = computed(() => (this.changes(), this.#hasConditions()));
  readonly lookups = new RuleLookups(
    computed(() => this.rule().workflowengineobjectId),
    computed(() => this.rule().workflowenginerecordId),
  );
  readonly recordGroupOptions = computed(() => {
    const { customerquestions, serviceitems } = this.lookups.customerValues();
    const recordSet = this.rule().workflowenginerecordId;
    return recordSet === RecordSet.surveyAnswer
      ? customerquestions
      : recordSet === RecordSet.serviceOrder
        ? serviceitems
        : null;
  });

  readonly conditionLoops = new LoopWatch<ConditionGroup>({
    about: (row) => {
      const { fieldId, labelId } = watchedBy(row.getRawValue());
      return !this.#isTimeRule() && (fieldId || labelId) ? `${fieldId} ${labelId}` : '';
    },
    ask: (row): Observable<LoopRisk[]> =>
      this.#engine.checkValueTrigger(this.#sentCondition(row)).pipe(map((risks) => this.#ofOthers(risks))),
  });
  readonly actionLoops = new LoopWatch<ActionGroup>({
    about: ({ value }) => (value.tagId || value.targetfieldId ? JSON.stringify(value) : ''),
    ask: (action): Observable<LoopRisk[]> =>
      this.#engine.checkAction(this.#sentAction(action)).pipe(map((risks) => this.#ofOthers(risks))),
  });
  /** Whether one of the present conditions or actions may cause an endless loop. */
  readonly mayLoop = computed(() => {
    this.changes();
    const triggeredByAction = this.valueTriggers.controls.some((row) => this.conditionLoops.risks(row).length);
    const triggersRule = this.actions.controls.some(
      (control) => control.value.active && this.actionLoops.risks(control).length,
    );
    return triggeredByAction && triggersRule;
  });

  /**
   * The status that a new rule about stays asks for, by its schedule. Null if it doesn't count from a date of the stay. The date
   * in a label tells nothing about the status: a deposit may be due before the arrival or after it.
   */
  readonly #usualStatus = computed(() => {
    this.changes();
    const [trigger] = this.timeTriggers.getRawValue();
    if (!trigger?.startdatefieldId || !this.#isTimeRule() || !this.#isAboutStays() || !this.#hasConditions())
      return null;
    const start = { fieldId: trigger.startdatefieldId, labelId: null };
    const end = { fieldId: trigger.enddatefieldId, labelId: trigger.enddatelabelId };
    return usualStatus({ ...trigger, startName: this.lookups.nameOf(start), endName: this.lookups.nameOf(end) });
  });
  /** The condition on the status that follows the schedule, with its values. After the user has edited it, they differ. */
  #followed?: { row: ConditionGroup; values: string };

  /** True for a new rule from a template. The template's id is not the rule's own id. */
  usingTemplate = () => false;

  readonly drafts: Draft<WorkflowRule>[] = [
    fieldsDraft({
      form: this.ruleForm,
      values: (rule: WorkflowRule) => ({
        ...rule,
        active: isOn(rule.active),
        singleexecution: isOn(rule.singleexecution),
        executeimmediately: isOn(rule.executeimmediately),
        template: isOn(rule.template) && !this.usingTemplate(),
      }),
      captions: () => ({ active: 'Active', template: 'Template' }),
    }),
    partsDraft('the schedule', this.timeTriggers, {
      partsOf: ({ workflowtriggertypeId, timeTriggers }) =>
        workflowtriggertypeId === WorkflowTriggerType.time
          ? (timeTriggers?.length ? timeTriggers : [{}]).map(createTimeTriggerGroup)
          : [],
      counts: () => this.#isTimeRule(),
    }),
    partsDraft('the conditions', this.valueTriggers, {
      partsOf: (rule) =>
        (rule.valueTriggers ?? []).map((row, index) => createValueTriggerGroup({ ...row, linenumber: index + 1 })),
      added: (row) => this.conditionLoops.watch(row),
    }),
    partsDraft('the actions', this.actions, {
      partsOf: (rule) => (rule.actions ?? []).map(createActionGroup),
      added: (action) => this.actionLoops.watch(action),
    }),
  ];

  constructor() {
    this.form.valueChanges.subscribe(() => this.#settle());
    // The type of a field or label is unknown until the lists have been loaded.
    effect(() => {
      this.lookups.meta();
      this.lookups.sqlLabels();
      untracked(() => this.form.updateValueAndValidity());
    });
    effect(() => {
      const [status, field] = [this.#usualStatus(), this.lookups.statusField()];
      untracked(() => field && this.#followSchedule(status, field.workflowenginefieldId));
    });
  }

  triggerTypeChosen(): void {
    if (!this.#isTimeRule()) return;
    this.timeTriggers.clear({ emitEvent: false });
    const { transactionworkflowname: name, description } = this.ruleForm.getRawValue();
    this.timeTriggers.push(
      createTimeTriggerGroup({ workflowtimetriggername: name, workflowtimetriggerdescription: description }),
    );
    for (const { controls } of this.valueTriggers.controls) {
      controls.oldvalueoperatorId.setValue(ConditionOperator.any);
      if (controls.newvalueoperatorId.value === ConditionOperator.changed) controls.newvalueoperatorId.reset();
    }
  }

  /** Schedules have no field for a name. One that was created before the rule had a name gets it now. */
  nameEntered(): void {
    const name = this.ruleForm.controls.transactionworkflowname.value;
    for (const { controls } of this.timeTriggers.controls)
      if (!controls.workflowtimetriggername.value?.trim()) controls.workflowtimetriggername.setValue(name);
  }

  /** After the user has chosen another object, actions on the starting record apply to records of that object. */
  objectChosen(): void {
    const module = moduleOfObject[this.ruleForm.value.workflowengineobjectId ?? 0] ?? null;
    for (const { controls } of this.actions.controls)
      if (controls.targetrecordtypeId.value === TargetRecordType.own) controls.moduleId.setValue(module);
  }

  recordSetChosen(): void {
    for (const row of this.valueTriggers.controls) row.controls.groupId.reset();
    for (const { controls } of this.timeTriggers.controls) {
      for (const edge of ['start', 'end'] as const) {
        const [field, label] = [controls[`${edge}datefieldId`], controls[`${edge}datelabelId`]];
        if (this.lookups.isForeign({ fieldId: field.value, labelId: label.value }))
          for (const control of [field, label]) control.reset();
      }
    }
    for (const action of this.actions.controls) action.controls.guestinstance.setValue(this.#isAboutStays());
  }

  addValueTrigger(): void {
    const oldvalueoperatorId = this.ruleForm.value.workflowtriggertypeId ? ConditionOperator.any : null;
    this.#add(this.valueTriggers, this.conditionLoops.watch(createValueTriggerGroup({ oldvalueoperatorId })));
  }

  /** Adds the condition that a value-change rule needs, for the field or label of its first condition. */
  addChange(): void {
    const [first] = this.valueTriggers.getRawValue();
    const { changedfieldId, changedlabelId, groupId } = first!;
    const operators = { oldvalueoperatorId: ConditionOperator.any, newvalueoperatorId: ConditionOperator.changed };
    const watched = { connectorId: Connector.and, changedfieldId, changedlabelId, groupId };
    this.#add(this.valueTriggers, this.conditionLoops.watch(createValueTriggerGroup({ ...watched, ...operators })));
  }

  removeValueTrigger(index: number): void {
    this.form.markAsDirty();
    this.valueTriggers.removeAt(index);
    if (index === 0) this.valueTriggers.controls[0]?.controls.connectorId.setValue(0);
  }

  addAction(): void {
    this.#addAction(createActionGroup({ active: true, guestinstance: this.#isAboutStays() }));
  }

  importAction(action: WorkflowAction): void {
    this.#addAction(unlinked(createActionGroup(action)));
  }

  duplicateAction(index: number): void {
    this.#addAction(unlinked(this.actions.at(index)));
  }

  removeAction(index: number): void {
    this.form.markAsDirty();
    this.actions.removeAt(index);
  }

  availableActionTypes({ value }: ActionGroup) {
    const offered = getActionTypeFromModuleAndGuestInstanceFlag(value.moduleId ?? null, value.guestinstance ?? null);
    return this.lookups
      .meta()
      .workflowactiontype.filter(({ workflowactiontypeId }) => offered.includes(workflowactiontypeId));
  }

  /** The values that decide when a time rule runs, and for which records. Undefined while they are incomplete. */
  readonly start = computed((): RuleStart | undefined => {
    this.changes();
    const kind = ['workflowengineobjectId', 'workflowenginerecordId', 'workflowtriggertypeId'] as const;
    const parts: AbstractControl[] = [...kind.map((name) => this.ruleForm.controls[name]), this.timeTriggers];
    if (this.#hasConditions()) parts.push(this.valueTriggers);
    if (!this.#isTimeRule() || parts.some(({ invalid }) => invalid)) return undefined;
    const rule = this.payload();
    return {
      transactionworkflowId: rule.transactionworkflowId,
      usingTemplate: rule.usingTemplate,
      workflowengineobjectId: rule.workflowengineobjectId,
      workflowenginerecordId: rule.workflowenginerecordId,
      workflowtriggertypeId: rule.workflowtriggertypeId,
      goalaactionId: rule.goalaactionId,
      singleexecution: rule.singleexecution,
      timeTriggers: rule.timeTriggers,
      valueTriggers: rule.valueTriggers,
    };
  });

  /** The whole rule as a save request sends it. */
  payload() {
    const { timeZone } = this.#login.user;
    return {
      ...this.ruleForm.getRawValue(),
      recordGroupOptions: this.recordGroupOptions(),
      timeTriggers: this.#isTimeRule()
        ? this.timeTriggers.controls.map((control) => sentTimeTrigger(control, timeZone))
        : null,
      valueTriggers: this.valueTriggers.controls.map((row) => this.#sentCondition(row)),
      actions: this.actions.controls.map((action) => this.#sentAction(action)),
      usingTemplate: this.usingTemplate(),
    };
  }

  #sentCondition(group: ConditionGroup) {
    const row = group.getRawValue();
    const risks = this.conditionLoops.risks(group);
    return {
      ...row,
      listValues: this.lookups.listValues(watchedBy(row))?.rows() ?? null,
      valueType: this.lookups.valueType(watchedBy(row)),
      triggeredByAction: risks.length > 0 && risks,
    };
  }

  /** Leaves out the module if the user can't choose it. */
  #sentAction(group: ActionGroup) {
    const subject = writtenTo(group.getRawValue());
    const risks = this.actionLoops.risks(group);
    return {
      ...group.value,
      availableActionTypes: this.availableActionTypes(group),
      targetList: this.lookups.listValues(subject)?.rows() ?? null,
      valueType: this.lookups.valueType(subject),
      triggersRule: risks.length > 0 && risks,
      labelOptions: null,
      fieldOptions: null,
    };
  }

  /** Removes the rule itself from the server's list. The server can't do that, because new rows have no id. */
  #ofOthers(risks: LoopRisk[]): LoopRisk[] {
    const ownId = this.usingTemplate() ? null : this.ruleForm.value.transactionworkflowId;
    return risks.filter(({ transactionworkflowId }) => !ownId || transactionworkflowId !== ownId);
  }

  /** Adds, changes or removes the condition on the status of a new rule, unless the user has edited it. */
  #followSchedule(status: number | null, changedfieldId: number): void {
    if (this.ruleForm.value.transactionworkflowId) return;
    const { controls } = this.valueTriggers;
    const valuesOf = (row: ConditionGroup) => JSON.stringify(row.getRawValue());
    let row = this.#followed?.row;
    if (row && (!controls.includes(row) || valuesOf(row) !== this.#followed!.values)) return;
    if (!status) {
      if (row) this.removeValueTrigger(controls.indexOf(row));
      this.#followed = undefined;
      return;
    }
    if (row) row.controls.newvaluelist.setValue(status);
    else {
      if (controls.some((control) => control.value.changedfieldId === changedfieldId)) return;
      const operators = { oldvalueoperatorId: ConditionOperator.any, newvalueoperatorId: ConditionOperator.equal };
      row = createValueTriggerGroup({ changedfieldId, newvaluelist: status, ...operators });
      controls[0]?.controls.connectorId.setValue(Connector.and);
      this.valueTriggers.insert(0, this.conditionLoops.watch(row));
    }
    this.#followed = { row, values: valuesOf(row) };
  }

  #addAction(action: ActionGroup): void {
    this.#add(this.actions, this.actionLoops.watch(action));
  }

  #add<Part extends FormGroup>(list: FormArray<Part>, part: Part): void {
    list.markAsDirty();
    list.push(part);
  }

  #isTimeRule(): boolean {
    return this.ruleForm.controls.workflowtriggertypeId.value === WorkflowTriggerType.time;
  }

  #isAboutStays(): boolean {
    return this.ruleForm.controls.workflowenginerecordId.value === RecordSet.stay;
  }

  #hasConditions(): boolean {
    return showConditionsTab(this.timeTriggers.getRawValue(), this.ruleForm.controls.workflowtriggertypeId.value);
  }

  #conditionListErrors(): ValidationErrors | null {
    const { workflowtriggertypeId, goalaactionId } = this.ruleForm.getRawValue();
    // Angular calls this first while the list is still being created.
    const rows = this.valueTriggers?.getRawValue() ?? [];
    const errors = {
      ...conditionListErrors(rows, workflowtriggertypeId, goalaactionId),
      foreign: rows.flatMap((row, index) => (this.lookups.isForeign(watchedBy(row)) ? index + 1 : [])).join(', '),
    };
    return Object.values(errors).some(Boolean) ? errors : null;
  }

  /** Values that were chosen for another module, and that this action's records don't have or support. */
  #foreignIn(group: ActionGroup): ForeignMember[] {
    const { guestinstance, workflowactiontypeId: type, tagId, targetfieldId, ...on } = group.getRawValue();
    const moduleId = on.targetrecordtypeId === TargetRecordType.none ? null : on.moduleId;
    if (!moduleId && on.targetrecordtypeId !== TargetRecordType.none) return [];
    const { lookups } = this;
    const [label, field] = [lookups.label(tagId), lookups.field(targetfieldId)];
    const isForeign = {
      workflowactiontypeId:
        type && !getActionTypeFromModuleAndGuestInstanceFlag(moduleId, guestinstance).includes(type),
      tagId: label && !lookups.filterLabels(moduleId).some((candidate) => candidate.tagId === tagId),
      targetfieldId: field && !lookups.filterFields(moduleId).includes(field),
    };
    return (['workflowactiontypeId', targetOf(type)] as ForeignMember[]).filter((name) => isForeign[name]);
  }

  #settle(): void {
    const quietly = { onlySelf: true, emitEvent: false };
    const triggerType = this.ruleForm.controls.workflowtriggertypeId.value;
    this.timeTriggers.controls.forEach(settleTimeTrigger);
    for (const [index, row] of this.valueTriggers.controls.entries()) {
      settleCondition(row, index === 0, this.lookups.valueType(watchedBy(row.getRawValue())), triggerType);
    }
    for (const action of this.actions.controls)
      settleAction(action, this.lookups.valueType(writtenTo(action.getRawValue())), this.#foreignIn(action));
    for (const list of [this.timeTriggers, this.valueTriggers, this.actions]) list.updateValueAndValidity(quietly);

    const steps = [
      ['timeTriggers', this.timeTriggers, this.#isTimeRule()],
      ['valueTriggers', this.valueTriggers, this.#hasConditions()],
    ] as const;
    for (const [name, list, isShown] of steps) {
      if (isShown) this.form.addControl(name, list, quietly);
      else this.form.removeControl(name, quietly);
    }
  }
}
