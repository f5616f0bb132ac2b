/*
 * Supplies the shared rule page with all it needs to list, add, edit and remove field visibility
 * rules. The rules hold only ids, so the columns are filled by looking up names in the service's
 * conditions, in the customer's labels and in the fixed standard fields. The constructor starts
 * the requests for these data, and the form opens in a dialog of its own.
 */
import { Component, computed, inject } from '@angular/core';

import { LoadedList } from '../../core/requests/loaded-list';
import { ModuleId } from '../../labels/label.model';
import { LabelsService } from '../../labels/labels.service';
import { FieldVisibilityService } from '../../labels/visibility/field-visibility.service';
import {
  type FieldVisibilityRule,
  standardFieldCaption,
  standardFields,
} from '../../labels/visibility/visibility.model';
import { injectDialogs, lazyDialog } from '../../shared/dialogs/dialogs';
import { namesOf, RulePageComponent, type Rules } from './rule-page.component';

const fieldVisibilityFormDialog = lazyDialog(() => import('./field-visibility-form.dialog'));

/**
 * The standard fields are a constant, so their names are prepared once and not for each page.
 */
const standardChoices = standardFields.map((field) => ({
  id: field.standardFieldId,
  name: standardFieldCaption(field),
}));

/** The list of rules that decide which records show a field. */
@Component({
  selector: 'app-fieldvisibility',
  imports: [RulePageComponent],
  template: `<app-rule-page [rules]="rules" />`,
})
export class FieldVisibilityComponent {
  readonly #dialogs = injectDialogs();
  readonly #labels = inject(LabelsService);
  readonly #service = inject(FieldVisibilityService);

  /** All labels, for their names. The choices for a new rule don't contain labels that other rules already use. */
  readonly #labelList = new LoadedList(() => this.#labels.getCustomerLabelsDirect([ModuleId.stay]));
  /**
   * Brings the labels into the shape with `id` and `name` that `standardChoices` has too, so that
   * `namesOf` can look up both.
   */
  readonly #labelChoices = computed(() =>
    this.#labelList.rows().map(({ tagId, tagName }) => ({ id: tagId, name: tagName })),
  );

  readonly rules: Rules<FieldVisibilityRule> = {
    heading: 'Field Visibility',
    addText: 'Add New Field Visibility',
    emptyText: 'Every record shows every field. A rule shows a field on some records only.',
    list: this.#service.ruleList,
    nameLists: [this.#service.conditionList, this.#labelList],
    heads: ['Field Name', 'Specific Contact Type(s)', 'Hierarchy Type', 'Instance Type(s)', 'Status(es)'],
    idOf: ({ fieldvisibilityId }) => fieldvisibilityId,
    // The texts must stand in the same sequence as `heads`. The last one depends on the type of
    // record: statuses are looked up among the contact statuses for type 2 and among the others
    // for the rest, because the ids refer to different lists.
    cells: (rule) => {
      const { conditions } = this.#service;
      // A rule can name labels, standard fields or both, and they share the first column. Empty
      // texts are filtered out before joining, so a rule with only one kind gets no stray comma.
      const fields = [namesOf(rule.tagId, this.#labelChoices()), namesOf(rule.standardfieldId, standardChoices)];
      return [
        fields.filter(Boolean).join(', '),
        namesOf(rule.contacttypeId, conditions.contactTypeVal),
        namesOf(rule.guestinstancetypeId, conditions.hierarchyTypeVal),
        namesOf(rule.instancetypeId, conditions.instacneTypeVal),
        namesOf(rule.statusflagId, rule.recordType === 2 ? conditions.contactStatus : conditions.status),
      ];
    },
    // The rule becomes the data of the dialog, whose form tells from `fieldvisibilityId` whether
    // it edits or adds.
    edit: (rule) => this.#dialogs.open(fieldVisibilityFormDialog, rule),
    remove: (rule) => this.#service.delConditionMapping(rule),
  };

  constructor() {
    // None of these calls waits for another. Names of labels may therefore arrive after the rules,
    // and `#labelChoices` is computed again when they do.
    this.#service.getFieldcondition();
    this.#service.getConditions();
    this.#service.getFields();
    this.#labelList.load();
  }
}
