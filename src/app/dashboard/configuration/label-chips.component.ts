/*
 * Edits the options of a record as a row of chips, with a text field that suggests labels. Typed
 * text narrows the suggestions and also feeds a hidden control, which is invalid until the text is
 * cleared or a label is picked. Adding and removing both end in one method, which writes to the
 * record, updates the chips and emits `changed`, in that order.
 */
import { Component, computed, linkedSignal, signal } from '@angular/core';
import { FormControl } from '@angular/forms';
import { MatAutocompleteModule } from '@angular/material/autocomplete';
import { MatChipsModule } from '@angular/material/chips';
import { MatFormFieldModule } from '@angular/material/form-field';
import { MatIcon } from '@angular/material/icon';

import { fold } from '../../core/fold.model';
import type { Label } from '../../labels/label.model';
import { holdForm } from '../../shared/forms/mistakes';
import type { OptionValue } from '../dashboard.model';
import { OptionEditor } from './option-editor';

/** Chooses several labels and keeps their order. The form can't be saved while the field contains text that isn't a label. */
@Component({
  selector: 'app-label-chips',
  imports: [MatAutocompleteModule, MatChipsModule, MatFormFieldModule, MatIcon],
  template: `
    <mat-form-field floatLabel="always">
      <mat-label>{{ record().dashboardConfigurationName }}</mat-label>
      <mat-chip-grid #chips [attr.aria-label]="record().dashboardConfigurationName">
        @for (option of options(); track option) {
          <mat-chip-row (removed)="removeOption(option)">
            {{ option.tagName }}
            <button matChipRemove [attr.aria-label]="'Remove ' + option.tagName"><mat-icon svgIcon="cancel" /></button>
          </mat-chip-row>
        }
      </mat-chip-grid>
      <input
        #box
        [placeholder]="labels().length ? 'Add a label' : 'There is no label of this kind yet'"
        [matChipInputFor]="chips"
        [matAutocomplete]="panel"
        (input)="type(box.value)"
      />
      <mat-autocomplete #panel autoActiveFirstOption (optionSelected)="addOption($event.option.value); box.value = ''">
        @for (label of suggestions(); track label.tagId) {
          <mat-option [value]="label">{{ label.tagName }}</mat-option>
        }
      </mat-autocomplete>
      @if (typed()) {
        <mat-hint class="list-failed">Choose a label from the list, or clear the field</mat-hint>
      }
    </mat-form-field>
  `,
  styles: 'mat-form-field { width: 100%; }',
})
export class LabelChipsComponent extends OptionEditor {
  /**
   * Invalid as long as it contains text. It isn't bound to the input element; `type` keeps it up
   * to date.
   */
  readonly #unpicked = new FormControl('', ({ value }) => (value ? { unpicked: true } : null));

  protected readonly typed = signal('');
  /**
   * Leaves out options without a label, so the stored form of an empty date list, [{}], shows no
   * chips.
   */
  protected readonly options = linkedSignal(() => this.record().options.filter(({ listValue }) => listValue));
  protected readonly suggestions = computed(() =>
    this.labels().filter(({ tagName }) => fold(tagName).includes(fold(this.typed()))),
  );

  constructor() {
    super();
    holdForm(this.#unpicked);
  }

  /**
   * Text is trimmed first, so a field with nothing but spaces counts as empty and doesn't block
   * saving.
   */
  protected type(text: string): void {
    this.typed.set(text.trim());
    this.#unpicked.setValue(this.typed());
  }

  protected addOption({ tagId, tagName }: Label): void {
    // Clears the typed text before the change is reported, so the leftover search text no longer
    // makes the control invalid. The template empties the input element itself.
    this.type('');
    // The new option goes to the end, which keeps the order in which labels were chosen.
    this.#take([...this.options(), { listValue: tagId, tagName }]);
  }

  protected removeOption(option: OptionValue): void {
    // Compares the objects and not the label ids, so only the chip that was clicked disappears.
    this.#take(this.options().filter((value) => value !== option));
  }

  /**
   * The record and the chips can differ here. Removing the last label of a `date-list` stores [{}]
   * in the record but leaves [] for the chips, while a `list` gets [] in both.
   */
  #take(options: OptionValue[]): void {
    const record = this.record();
    // An empty list of dates is stored as a list with one empty option.
    record.options = options.length || record.dashboardConfigurationType === 'list' ? options : [{}];
    // Has to be set explicitly, because replacing `options` inside the same record doesn't make
    // the linked signal compute again.
    this.options.set(options);
    this.changed.emit();
  }
}
