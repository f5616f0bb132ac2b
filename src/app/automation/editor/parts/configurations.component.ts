/*
 * Shows the placeholders of a query and changes them directly in the form array that it is given.
 * Adding and editing go through a dialog, whose result becomes a new group in the array, while
 * typed values are written to the group's own control. The rows are derived from the array
 * whenever the rule's form reports a change, so the methods change only the form and never the
 * rows.
 */
import { booleanAttribute, Component, computed, inject, input } from '@angular/core';
import type { FormArray } from '@angular/forms';
import { type MatChipInputEvent, MatChipsModule } from '@angular/material/chips';
import { MatFormFieldModule } from '@angular/material/form-field';

import { injectDialogs, lazyDialog } from '../../../shared/dialogs/dialogs';
import { formParts } from '../../../shared/forms/form-parts';
import { ConfigurationType, type ConfigurationValue } from '../../workflow-rule.model';
import { type ConfigurationGroup, configurationGroup } from '../form/part-form';
import { RuleForm } from '../form/rule-form';
import { distinct } from '../form/rule-labels';

/**
 * The dynamic import keeps the dialog and its code editor out of this component's own imports
 * until they are needed.
 */
const configurationFormDialog = lazyDialog(() => import('./configuration-form.dialog'));

/** The chosen values. A new placeholder contains one empty value, which isn't shown. */
const chosen = ({ controls }: ConfigurationGroup) =>
  [controls.values.value ?? []].flat().filter((value) => value !== '');

/** Lists the placeholders of a query, with a field for the value of each. */
@Component({
  selector: 'app-rule-configurations',
  imports: [formParts, MatChipsModule, MatFormFieldModule],
  templateUrl: './configurations.component.html',
  styles: `
    :host {
      display: block;
    }
    header {
      display: flex;
      align-items: center;
      margin-block: 0.5rem 0.25rem;

      > span {
        margin-inline-end: 0.5rem;
        overflow-wrap: anywhere;
      }
    }
    :host > button {
      margin-top: 0.5rem;
    }
  `,
})
export class ConfigurationsComponent {
  readonly #dialogs = injectDialogs();
  readonly #form = inject(RuleForm);
  protected readonly Type = ConfigurationType;

  readonly list = input.required<FormArray<ConfigurationGroup>>();
  readonly offersNew = input(true, { transform: booleanAttribute });
  /** True while there is no query that could use a placeholder. */
  readonly waitsForQuery = input(false);

  protected readonly labels = this.#form.lookups.asOptions(() => distinct(this.#form.lookups.sqlLabels()));
  protected readonly rows = computed(() => {
    // Form controls are not signals. Reading changes() makes the rows follow edits inside the
    // array, which the list input alone wouldn't report.
    this.#form.changes();
    return this.list().controls.map((group) => ({ group, ...group.getRawValue(), chosen: chosen(group) }));
  });

  /** Adds or changes a placeholder. A change clears its chosen values. */
  protected async openAddConfiguration(index?: number): Promise<void> {
    // Compared with undefined because index 0 is a valid placeholder.
    const edited = index === undefined ? undefined : this.list().at(index).getRawValue();
    const result = await this.#dialogs.open(configurationFormDialog, edited);
    if (!result) return;
    // A new group replaces the old one, but keeps its id, so the placeholder is still recognised
    // as the stored one. An unset singleSelect makes multiSelect true.
    const group = configurationGroup({
      ...result,
      transactionworkflowconfigurationId: edited?.transactionworkflowconfigurationId,
      multiSelect: !result.singleSelect,
      values: [''],
    });
    // Angular doesn't mark an array as dirty when code changes it. Marking it first means that
    // listeners to the change already find it dirty.
    this.list().markAsDirty();
    if (index === undefined) this.list().push(group);
    else this.list().setControl(index, group);
  }

  /**
   * Later placeholders move down by one, so an index is valid only until the next removal.
   */
  protected deleteConfigurations(index: number): void {
    this.list().markAsDirty();
    this.list().removeAt(index);
  }

  /**
   * Blank input adds nothing, but is cleared too. Other text is stored as typed, including spaces
   * around it.
   */
  protected addConfigTextOption(group: ConfigurationGroup, { value, chipInput }: MatChipInputEvent): void {
    if (value.trim()) this.#set(group, [...chosen(group), value]);
    chipInput.clear();
  }

  protected removeConfigTextOption(group: ConfigurationGroup, text: ConfigurationValue): void {
    // Removes only the first match: taking "a" from "a, b, a" leaves "b, a". The text must be one
    // of the chosen values, because an index of -1 would remove the last one.
    this.#set(group, chosen(group).toSpliced(chosen(group).indexOf(text), 1));
  }

  #set({ controls }: ConfigurationGroup, values: ConfigurationValue[]): void {
    controls.values.markAsDirty();
    controls.values.setValue(values);
  }
}
