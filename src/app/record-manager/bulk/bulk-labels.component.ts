/*
 * Adds one label, with a value if its type calls for one, to the stays selected in the dialog.
 * Choosing a label sets the `label` signal, from which the kind of input field and its choices
 * follow, and swaps in a new value control with matching rules. On saving, the details of the
 * stays are fetched and searched for the label before a single request goes out for all of them.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { FormGroup, Validators } from '@angular/forms';
import { forkJoin, throwError } from 'rxjs';

import { LoadedList } from '../../core/requests/loaded-list';
import { type Label, LabelValueType, ModuleId } from '../../labels/label.model';
import { choicesOf } from '../../labels/label-values';
import { LabelsService } from '../../labels/labels.service';
import { GuestsService } from '../../records/guests.service';
import type { RecordDetails } from '../../records/open-record.model';
import { OpenRecordService } from '../../records/open-record.service';
import { optional, required } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { injectBulk } from './bulk-form';

/** The input field for the value of a label, by its type. Labels of other types are added without a value. */
const valueFields: Record<number, 'text' | 'amount' | 'email' | 'tel' | 'list' | 'date' | undefined> = {
  [LabelValueType.text]: 'text',
  [LabelValueType.number]: 'amount',
  [LabelValueType.list]: 'list',
  [LabelValueType.buildingList]: 'list',
  [LabelValueType.email]: 'email',
  [LabelValueType.phone]: 'tel',
  [LabelValueType.date]: 'date',
};

/** Adds a label to all selected stays. */
@Component({
  selector: 'app-bulk-labels',
  imports: [formParts],
  template: `
    <app-dialog [heading]="bulk.heading" [subheading]="bulk.subheading">
      <form [formGroup]="form" [appForm]="editor">
        <div class="field-row">
          <app-select-field
            label="Label"
            optionValue="tagId"
            optionText="tagName"
            [control]="form.controls.tagId"
            [options]="labelList"
            [hint]="hasNone() ? 'No label can be added to several guests at once' : ''"
            (chosen)="choose()"
          />
          <app-fields-to-come [while]="labelList.loading()" />
          <!-- The field is created anew for each label, so that text typed for one label is never used for another. -->
          @for (control of [form.controls.tagvalue]; track control) {
            @let kind = valueField();
            @if (kind === 'list') {
              <app-select-field
                label="Value"
                optionValue="tagvalueId"
                optionText="valuename"
                [control]="control"
                [options]="choices()"
              />
            } @else if (kind === 'date') {
              <app-date-field label="Value" [control]="control" />
            } @else if (kind) {
              <app-text-field label="Value" [type]="kind" [control]="control" />
            }
          }
        </div>
      </form>
      <app-save-bar label="Add Label" close="Close" [editor]="editor" />
    </app-dialog>
  `,
})
export class BulkLabelsComponent {
  readonly #guests = inject(GuestsService);
  readonly #labels = inject(LabelsService);
  readonly #records = inject(OpenRecordService);
  protected readonly bulk = injectBulk();

  protected readonly labelList = new LoadedList(() => this.#labels.getChipLabels(ModuleId.stay));
  /**
   * Without the check for loading, the hint would already show while the labels are on their way.
   */
  protected readonly hasNone = computed(() => !this.labelList.loading() && !this.labelList.rows().length);
  protected readonly label = signal<Label | undefined>(undefined);
  protected readonly valueField = computed(() => valueFields[this.label()?.tagValueTypeId ?? 0]);
  /**
   * The label may be asserted because this is computed only when the template reads it, which it
   * does for a label of a list type.
   */
  protected readonly choices = computed(() => choicesOf(this.label()!));

  readonly form = new FormGroup({ tagId: required<number>(), tagvalue: optional<unknown>() });
  readonly editor = new Editor({
    form: this.form,
    // Sends one request per selected stay and emits once all have completed. If one fails, the
    // whole check fails.
    newest: () => forkJoin(this.bulk.guests.map((stay) => this.#records.getStay(stay.customerguestinstanceId))),
    // The value goes into a copy, so the label in the list stays unchanged.
    save: ({ tagvalue }, stays) => this.addLabels({ ...this.label()!, tagvalue }, stays!),
    saved: () => this.bulk.done('Labels added to guests'),
  });

  constructor() {
    this.labelList.load();
  }

  /**
   * All or nothing: if one of five stays already has the label, none of the five gets it. The
   * details are needed for this, as the check looks at `addfields`.
   */
  addLabels(label: Label & { tagvalue: unknown }, stays: NonNullable<RecordDetails['generalinfotab']>[]) {
    return stays.some(({ addfields }) => addfields.some(({ tagId }) => tagId === label.tagId))
      ? throwError(() => 'A selected guest already has this label')
      : this.bulk.shownInList(this.#guests.bulkTag([label], this.bulk.guests));
  }

  protected choose(): void {
    // Has to be set first, because `valueField` in the next line is computed from it.
    this.label.set(this.labelList.rows().find(({ tagId }) => tagId === this.form.controls.tagId.value));
    const kind = this.valueField();
    const rules = kind === 'email' ? [Validators.email] : [];
    this.form.setControl('tagvalue', kind ? required<unknown>(...rules) : optional<unknown>());
  }
}
