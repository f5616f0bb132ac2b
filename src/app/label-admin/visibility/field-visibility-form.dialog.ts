/*
 * Creates or edits a rule that ties labels and standard fields to conditions on a record. The
 * chosen type of record decides which labels are offered, and the choices come from
 * `FieldVisibilityService`. `ruleEditor` connects the form, the dialog and the rule list. A new
 * rule passes through `#asShown` before it is added, while a stored rule is sent as the editor
 * gives it.
 */
import { Component, computed, inject } from '@angular/core';
import { FormGroup } from '@angular/forms';

import { isOn } from '../../core/stored-values.model';
import { FieldVisibilityService } from '../../labels/visibility/field-visibility.service';
import { type FieldVisibilityRule, standardFieldCaption } from '../../labels/visibility/visibility.model';
import { injectDialog } from '../../shared/dialogs/dialog';
import { type ControlsOf, preset, required } from '../../shared/forms/controls';
import { formParts } from '../../shared/forms/form-parts';
import { RuleChoiceComponent } from './rule-choice.component';
import { ruleEditor } from './rule-editor';

/**
 * A function, so that each condition gets its own control and its own empty array.
 */
const ids = () => preset<number[]>([]);

/** The form of a visibility rule for fields. */
@Component({
  selector: 'fieldvisibility-form',
  imports: [formParts, RuleChoiceComponent],
  templateUrl: './field-visibility-form.dialog.html',
  styles: 'h3 { margin: 0; font: var(--mat-sys-title-small); }',
})
export class FieldVisibilityFormComponent {
  readonly service = inject(FieldVisibilityService);
  readonly dialog = injectDialog<Partial<FieldVisibilityRule>, boolean>();
  /**
   * Dialog data without an id means a new rule, even if other fields are already filled in.
   */
  readonly isNew = !this.dialog.data.fieldvisibilityId;

  readonly recordTypes = [
    { value: 1, text: 'Guest' },
    { value: 2, text: 'Contact' },
  ];
  readonly form = new FormGroup({
    recordType: required<number>(),
    tagId: ids(),
    standardfieldId: ids(),
    contacttypeId: ids(),
    guestinstancetypeId: ids(),
    instancetypeId: ids(),
    statusflagId: ids(),
  } satisfies ControlsOf<FieldVisibilityRule>);
  readonly editor = ruleEditor<FieldVisibilityRule>(
    this.form,
    this.dialog,
    this.isNew,
    { list: this.service.ruleList, id: 'fieldvisibilityId' },
    (rule) => (this.isNew ? this.service.addFVmapping(this.#asShown(rule)) : this.service.editFVmapping(rule)),
  );
  /**
   * Follows the form, so `labels` is computed again when the user switches the type. Type 1 offers
   * labels with `isguestinstance` on. Any other type offers those with it off and
   * `updateGuestDisplay` on.
   */
  readonly recordType = computed(() => this.editor.values().recordType);
  /** The labels that can be chosen. Those in the stored rule are included, so that they can be removed. */
  readonly labels = computed(() =>
    this.service.fields.addtionalFields?.filter(
      ({ tagId, isguestinstance, updateGuestDisplay }) =>
        (!this.isNew && this.dialog.data.tagId?.includes(tagId)) ||
        (this.recordType() === 1 ? isOn(isguestinstance) : !isOn(isguestinstance) && isOn(updateGuestDisplay)),
    ),
  );
  readonly standardFields = computed(() =>
    this.service.fields.standardField?.map((field) => ({
      value: field.standardFieldId,
      text: standardFieldCaption(field),
    })),
  );

  constructor() {
    // Passes the id of the edited rule, which is undefined for a new one.
    this.service.getFields(this.dialog.data.fieldvisibilityId);
  }

  /**
   * Removes conditions that belong only to the other type of record. The form keeps them in case the user switches back, but
   * they must not apply unseen.
   */
  #asShown(rule: FieldVisibilityRule): FieldVisibilityRule {
    // Ids are kept if their list of choices is undefined, because nothing can be compared then.
    // Otherwise only ids that are offered for the current type remain. If labels 3 and 8 were
    // chosen for type 1 and only 8 is offered for type 2, `tagId` becomes [8] after the switch,
    // and both instance type conditions become empty.
    const { status, contactStatus } = this.service.conditions;
    const isStay = rule.recordType === 1;
    const statuses = isStay ? status : contactStatus;
    return {
      ...rule,
      tagId: rule.tagId.filter((id) => this.labels()?.some(({ tagId }) => tagId === id) ?? true),
      guestinstancetypeId: isStay ? rule.guestinstancetypeId : [],
      instancetypeId: isStay ? rule.instancetypeId : [],
      statusflagId: rule.statusflagId.filter((id) => statuses?.some((choice) => choice.id === id) ?? true),
    };
  }
}
