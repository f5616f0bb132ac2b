import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';

import { LoadedList } from '../../core/loaded-list';
import { NoticeService } from '../../core/notices/notice.service';
import { FieldVisibilityService } from '../../labels/field-visibility.service';
import { ModuleId } from '../../labels/label.model';
import { LabelsService } from '../../labels/labels.service';
import { type FieldVisibilityRule, standardFieldCaption, standardFields } from '../../labels/visibility.model';
import { injectDialogs } from '../../shared/dialogs/dialogs';
import { listParts } from '../../shared/lists/list-parts';
import { LoadFailureComponent } from '../../shared/lists/load-failure.component';
import { namesOf, RuleTableComponent } from './rule-table.component';

const standardChoices = standardFields.map((field) => ({
  id: field.standardFieldId,
  name: standardFieldCaption(field),
}));

/** The rules that say on which records a field is shown. */
@Component({
  selector: 'app-fieldvisibility',
  imports: [listParts, LoadFailureComponent, RuleTableComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <app-list-page
      heading="Field Visibility"
      [list]="service.ruleList"
      what="rules"
      icon="visibility"
      emptyText="Every record shows every field. A rule shows a field on some records only."
    >
      <button pageActions matButton="filled" (click)="open()">
        <mat-icon svgIcon="add" />Add New Field Visibility
      </button>
      <app-load-failure aboveList what="names" [lists]="[service.conditionList, labels]" />
      <app-rule-table [heads]="heads" [rows]="rows()" (edit)="open($event)" (remove)="remove($event)" />
    </app-list-page>
  `,
})
export class FieldVisibilityComponent {
  readonly #dialogs = injectDialogs();
  readonly #labels = inject(LabelsService);
  readonly #notices = inject(NoticeService);
  readonly service = inject(FieldVisibilityService);
  #newRule: Partial<FieldVisibilityRule> = {};

  /** For their names: the choices of a rule lack the fields that other rules have. */
  readonly labels = new LoadedList(() => this.#labels.getCustomerLabelsDirect([ModuleId.stay]));
  readonly heads = ['Field Name', 'Specific Contact Type(s)', 'Hierarchy Type', 'Instance Type(s)', 'Status(es)'];
  readonly rows = computed(() => {
    const { conditions } = this.service;
    const labels = this.labels.rows().map(({ tagId, tagName }) => ({ id: tagId, name: tagName }));
    return this.service.ruleList.rows().map((rule) => ({
      rule,
      cells: [
        [namesOf(rule.tagId, labels), namesOf(rule.standardfieldId, standardChoices)].filter(Boolean).join(', '),
        namesOf(rule.contacttypeId, conditions.contactTypeVal),
        namesOf(rule.guestinstancetypeId, conditions.hierarchyTypeVal),
        namesOf(rule.instancetypeId, conditions.instacneTypeVal),
        namesOf(rule.statusflagId, rule.recordType === 2 ? conditions.contactStatus : conditions.status),
      ],
    }));
  });

  constructor() {
    this.service.getFieldcondition();
    this.service.getConditions();
    this.service.getFields();
    this.labels.load();
  }

  async open(rule = this.#newRule): Promise<void> {
    const isSaved = await this.#dialogs.open(import('./field-visibility-form.dialog'), rule);
    if (isSaved && rule === this.#newRule) this.#newRule = {};
  }

  remove(rule: FieldVisibilityRule): void {
    this.service.delConditionMapping(rule).subscribe({
      next: (message) => void this.#notices.show(message),
      error: (failure: unknown) => this.#notices.failed(failure),
    });
  }
}
