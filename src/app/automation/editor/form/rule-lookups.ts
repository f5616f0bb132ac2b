import { computed, inject, Injector, runInInjectionContext, type Signal, signal, untracked } from '@angular/core';

import { type ListSource, LoadedList, withRows } from '../../../core/requests/loaded-list';
import { TranslationService } from '../../../core/translation.service';
import { isList, type Label, LabelValueType } from '../../../labels/label.model';
import { LabelsService } from '../../../labels/labels.service';
import { moduleOfObject, setsAround } from '../../rule-needs.model';
import { WorkflowEngineService } from '../../workflow-engine.service';
import { type ListOption, RecordSet } from '../../workflow-rule.model';
import { filterLabels, objectOfModule, sqlLabels } from './rule-labels';

/** The standard field or label that a condition, schedule or action uses. */
export interface Subject {
  fieldId: number | null;
  labelId: number | null;
}

/** The fields, labels and list values that a rule can use, depending on its object and its records. */
export class RuleLookups {
  readonly #injector = inject(Injector);
  readonly #engine = inject(WorkflowEngineService);
  readonly #translation = inject(TranslationService);
  readonly #labelsService = inject(LabelsService);
  readonly #labels = new LoadedList(() => this.#labelsService.getAllLabels());
  readonly #fieldValues = new Map<number, LoadedList<ListOption>>();
  readonly #object: Signal<number | null>;
  readonly #recordSet: Signal<number | null>;

  readonly requests = [...this.#engine.choices, this.#labels];
  readonly meta = this.#engine.meta;
  readonly customerValues = this.#engine.customerValues;
  /** What the customer has made for the actions of rules. */
  readonly forActions = {
    tasktemplates: this.#engine.customerList('tasktemplates'),
    customermessages: this.#engine.customerList('customermessages'),
    serviceitems: this.#engine.customerList('serviceitems'),
    invoiceitemtemplates: this.#engine.customerList('invoiceitemtemplates'),
  };
  readonly sqlLabels = computed(() => sqlLabels(this.#labels.rows(), this.#translation.items));
  /** Names of users, contacts and companies that the user has picked, by kind and id, e.g. "company 4". */
  readonly pickedNames = signal<Record<string, string | undefined>>({});

  /** Some of the labels, for a select field: with the loading state of all labels. */
  readonly asOptions = (labels: () => readonly Label[]): ListSource<Label> => withRows(this.#labels, labels);

  readonly #offeredFields = computed(() => this.meta().workflowenginefield.filter(({ isRetired }) => !isRetired));
  readonly workflowengineFieldList = computed(() => {
    const sets = setsAround(this.#recordSet());
    return this.#offeredFields().filter(({ workflowenginerecordId }) => sets.includes(workflowenginerecordId));
  });
  readonly statusField = computed(() =>
    this.meta().workflowenginefield.find(
      (field) => field.workflowenginerecordId === RecordSet.stay && field.workflowenginefieldname === 'Status',
    ),
  );
  readonly labelList = computed(() => this.filterLabels(moduleOfObject[this.#object() ?? 0]));
  readonly dateFields = computed(() =>
    this.workflowengineFieldList().filter(({ fieldvaluetypeId }) => fieldvaluetypeId === LabelValueType.date),
  );
  readonly dateLabels = computed(() =>
    this.labelList().filter(({ tagValueTypeId }) => tagValueTypeId === LabelValueType.date),
  );

  constructor(object: Signal<number | null>, recordSet: Signal<number | null>) {
    this.#object = object;
    this.#recordSet = recordSet;
    this.#engine.loadChoices();
    this.#labels.load();
  }

  filterLabels(module: number | null | undefined) {
    return filterLabels(this.sqlLabels(), module, this.#recordSet() === RecordSet.contact);
  }

  filterFields(module: number | null) {
    const object = objectOfModule[module ?? 0];
    return this.#offeredFields().filter((field) => (field.workflowengineobjectId ?? null) === object);
  }

  field(id: number | null) {
    return this.meta().workflowenginefield.find(({ workflowenginefieldId }) => workflowenginefieldId === id);
  }

  label(id: number | null) {
    return this.sqlLabels().find(({ tagId }) => tagId === id);
  }

  /** The name of a field or label without its module, for use in a sentence. */
  nameOf({ fieldId, labelId }: Subject): string | undefined {
    return this.field(fieldId)?.workflowenginefieldname ?? this.label(labelId)?.tagName.replace(/ - [^-]*$/, '');
  }

  /** Whether a field or label doesn't exist for the rule's records, because it was chosen for another object. */
  isForeign({ fieldId, labelId }: Subject): boolean {
    const [field, label] = [this.field(fieldId), this.label(labelId)];
    if (field) return !this.workflowengineFieldList().includes(field);
    return Boolean(label) && !this.labelList().some(({ tagId }) => tagId === labelId);
  }

  valueType({ fieldId, labelId }: Subject): number | null {
    return this.field(fieldId)?.fieldvaluetypeId ?? this.label(labelId)?.tagValueTypeId ?? null;
  }

  /** The entries of a list. Those of a standard field are loaded when they are first needed. */
  listValues(subject: Subject): ListSource<ListOption> | undefined {
    const { fieldId, labelId } = subject;
    if (!isList(this.valueType(subject))) return undefined;
    if (fieldId) return this.#fieldValues.get(fieldId) ?? untracked(() => this.#askValues(fieldId));
    const values = (this.label(labelId)?.values ?? []).map(({ tagvalueId, valuename }) => ({
      id: tagvalueId,
      value: valuename,
    }));
    return withRows(this.#labels, () => values);
  }

  #askValues(fieldId: number): LoadedList<ListOption> {
    const list = runInInjectionContext(
      this.#injector,
      () => new LoadedList(() => this.#engine.getFieldListValues(fieldId)),
    );
    this.#fieldValues.set(fieldId, list);
    list.load();
    return list;
  }
}

/** Adds the chosen entry to the options if it is no longer offered, so that it stays visible. */
export const withChosen = <T>(offered: readonly T[], chosen: T | undefined, id: keyof T): readonly T[] =>
  !chosen || offered.some((entry) => entry[id] === chosen[id]) ? offered : [...offered, chosen];
