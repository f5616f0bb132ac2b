/*
 * Configures the shared rule page for panel rules. The rules object supplies the texts, the list,
 * the cells and the callbacks, which RulePageComponent uses to build the rows, open the dialog and
 * delete. The constructor requests the conditions along with the rules, because the rules contain
 * only ids and the cells need names.
 */
import { Component, inject } from '@angular/core';

import { PanelVisibilityService } from '../../labels/visibility/panel-visibility.service';
import { panelChoices, type PanelVisibilityRule } from '../../labels/visibility/visibility.model';
import { injectDialogs, lazyDialog } from '../../shared/dialogs/dialogs';
import { namesOf, RulePageComponent, type Rules } from './rule-page.component';

const panelVisibilityFormDialog = lazyDialog(() => import('./panel-visibility-form.dialog'));

/** The list of rules that decide which stays show a panel. */
@Component({
  selector: 'app-PanelVisibility',
  imports: [RulePageComponent],
  template: `<app-rule-page [rules]="rules" />`,
})
export class PanelVisibilityComponent {
  readonly #dialogs = injectDialogs();
  readonly #service = inject(PanelVisibilityService);

  readonly rules: Rules<PanelVisibilityRule> = {
    heading: 'Panel Visibility',
    addText: 'Add New Guest Visibility',
    emptyText: 'Every stay shows every panel. A rule shows a panel on some stays only.',
    list: this.#service.ruleList,
    nameLists: [this.#service.conditionList],
    heads: ['Panel Name', 'Hierarchy Type', 'Guest Instance Type(s)', 'Guest Status(es)'],
    idOf: ({ guestVisibilityId }) => guestVisibilityId,
    // The order matches heads. An unchosen condition gives an empty text, and an id without a
    // known name is shown as it is: [3, 9], with only 3 known as "Suite", becomes "Suite, 9".
    cells: (rule) => {
      const { conditions } = this.#service;
      return [
        namesOf(rule.guestpanelsId, panelChoices()),
        namesOf(rule.guestinstancetypeId, conditions.hierarchyTypeVal),
        namesOf(rule.instancetypeId, conditions.instacneTypeVal),
        namesOf(rule.gueststatusId, conditions.status),
      ];
    },
    edit: (rule) => this.#dialogs.open(panelVisibilityFormDialog, rule),
    remove: (rule) => this.#service.delGuestVisibilityMapping(rule),
  };

  constructor() {
    this.#service.getGuestVisibiity();
    this.#service.getConditions();
  }
}
