import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';

import { NoticeService } from '../../core/notices/notice.service';
import { PanelVisibilityService } from '../../labels/panel-visibility.service';
import { panelChoices, type PanelVisibilityRule } from '../../labels/visibility.model';
import { injectDialogs } from '../../shared/dialogs/dialogs';
import { listParts } from '../../shared/lists/list-parts';
import { LoadFailureComponent } from '../../shared/lists/load-failure.component';
import { namesOf, RuleTableComponent } from './rule-table.component';

/** The rules that say on which stays a panel is shown. */
@Component({
  selector: 'app-PanelVisibility',
  imports: [listParts, LoadFailureComponent, RuleTableComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <app-list-page
      heading="Panel Visibility"
      [list]="service.ruleList"
      what="rules"
      icon="visibility"
      emptyText="Every stay shows every panel. A rule shows a panel on some stays only."
    >
      <button pageActions matButton="filled" (click)="open()">
        <mat-icon svgIcon="add" />Add New Guest Visibility
      </button>
      <app-load-failure aboveList what="names" [lists]="[service.conditionList]" />
      <app-rule-table [heads]="heads" [rows]="rows()" (edit)="open($event)" (remove)="remove($event)" />
    </app-list-page>
  `,
})
export class PanelVisibilityComponent {
  readonly #dialogs = injectDialogs();
  readonly #notices = inject(NoticeService);
  readonly service = inject(PanelVisibilityService);
  #newRule: Partial<PanelVisibilityRule> = {};

  readonly heads = ['Panel Name', 'Hierarchy Type', 'Guest Instance Type(s)', 'Guest Status(es)'];
  readonly rows = computed(() => {
    const { conditions } = this.service;
    return this.service.ruleList.rows().map((rule) => ({
      rule,
      cells: [
        namesOf(rule.guestpanelsId, panelChoices()),
        namesOf(rule.guestinstancetypeId, conditions.hierarchyTypeVal),
        namesOf(rule.instancetypeId, conditions.instacneTypeVal),
        namesOf(rule.gueststatusId, conditions.status),
      ],
    }));
  });

  constructor() {
    this.service.getGuestVisibiity();
    this.service.getConditions();
  }

  async open(rule = this.#newRule): Promise<void> {
    const isSaved = await this.#dialogs.open(import('./panel-visibility-form.dialog'), rule);
    if (isSaved && rule === this.#newRule) this.#newRule = {};
  }

  remove(rule: PanelVisibilityRule): void {
    this.service.delGuestVisibilityMapping(rule).subscribe({
      next: (message) => void this.#notices.show(message),
      error: (failure: unknown) => this.#notices.failed(failure),
    });
  }
}
