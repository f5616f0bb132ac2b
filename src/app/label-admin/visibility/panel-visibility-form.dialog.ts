/*
 * Edits one visibility rule in a dialog. The rule passed in as the dialog's data settles the mode:
 * without guestVisibilityId it is added, with one it is updated. ruleEditor ties the form to that
 * data and to the loaded list, and calls back here to send the rule.
 */
import { Component, inject } from '@angular/core';
import { FormGroup, Validators } from '@angular/forms';

import { PanelVisibilityService } from '../../labels/visibility/panel-visibility.service';
import { panelChoices, type PanelVisibilityRule } from '../../labels/visibility/visibility.model';
import { injectDialog } from '../../shared/dialogs/dialog';
import { type ControlsOf, preset } from '../../shared/forms/controls';
import { formParts } from '../../shared/forms/form-parts';
import { RuleChoiceComponent } from './rule-choice.component';
import { ruleEditor } from './rule-editor';

/** The form of a visibility rule for panels of the record page. */
@Component({
  selector: 'PanelVisibility-form',
  imports: [formParts, RuleChoiceComponent],
  templateUrl: './panel-visibility-form.dialog.html',
})
export class PanelVisibilityFormComponent {
  readonly service = inject(PanelVisibilityService);
  readonly dialog = injectDialog<Partial<PanelVisibilityRule>, boolean>();
  readonly #isNew = !this.dialog.data.guestVisibilityId;

  readonly panels = panelChoices();
  readonly form = new FormGroup({
    guestpanelsId: preset<number[]>([], Validators.required),
    guestinstancetypeId: preset<number[]>([]),
    instancetypeId: preset<number[]>([]),
    gueststatusId: preset<number[]>([]),
  } satisfies ControlsOf<PanelVisibilityRule>);
  /**
   * Has to stand below form, dialog and #isNew, because field initializers run in order and this
   * one reads them. ruleEditor also calls inject, which works only while the component is being
   * constructed.
   */
  readonly editor = ruleEditor<PanelVisibilityRule>(
    this.form,
    this.dialog,
    this.#isNew,
    { list: this.service.ruleList, id: 'guestVisibilityId' },
    (rule) => (this.#isNew ? this.service.addGuestVisibility(rule) : this.service.updateGuestVisibility(rule)),
  );

  constructor() {
    this.service.getConditions();
  }
}
