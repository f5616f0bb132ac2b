/*
 * Edits one additional-info label, new or stored, and sends it to the service under the tag id of
 * its parent. `Editor` takes the stored label through `editedRow`, and its values fill the form
 * with the list values as rows. On saving, `#save` lays the entered changes over the stored label
 * and numbers the rows again. The first label of the answer goes out through `saved`. A new label
 * has no `tagId`, and that is what switches off the lookup of a stored row and the question about
 * the type.
 */
import { Component, computed, inject, input, type OnInit, output, signal } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { map, type Observable } from 'rxjs';

import { LabelAdminService } from '../../labels/label-admin.service';
import {
  type Flag,
  keepsValues,
  type Label,
  type LabelGroup,
  type LabelListValue,
  LabelValueType,
  ModuleId,
} from '../../labels/label.model';
import { injectDialogs } from '../../shared/dialogs/dialogs';
import { TakesFocusDirective } from '../../shared/fields/takes-focus.directive';
import { optional, preset, required } from '../../shared/forms/controls';
import { editedRow } from '../../shared/forms/edited-row';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { RowList } from '../../shared/forms/row-list';
import { changes } from '../../shared/forms/sent-values';
import { LabelViewFieldComponent } from '../label-view-field.component';
import { namingControls, suggestPlaceholder, typeQuestion } from '../naming';
import { NewGroupComponent } from '../new-group.component';

/**
 * Keeps the whole stored value beside the two fields that can be edited. `#save` spreads it back,
 * so that fields without a control, such as the identifier, aren't lost.
 */
const rowValues = (stored: Partial<LabelListValue>) => ({
  stored,
  valuename: stored.valuename ?? '',
  active: stored.active ?? 0,
});

function valueRow(value: Partial<LabelListValue> = {}) {
  const { stored, valuename, active } = rowValues(value);
  return new FormGroup({ stored: preset(stored), valuename: preset(valuename), active: preset(active) });
}

/**
 * A value without an order counts as 0. `toSorted` returns a copy, so the array inside the label
 * stays as it is.
 */
const inOrder = (values: readonly LabelListValue[]) =>
  values.toSorted((a, b) => (a.valueOrder ?? 0) - (b.valueOrder ?? 0));

const newRow = (name: string) =>
  valueRow({ valuename: name.trim(), active: true, identifier: null, additionalInfo: null });

/** The form of an additional-info label. If it is a list, its values are edited here too. */
@Component({
  selector: 'app-describing-label-form',
  imports: [formParts, LabelViewFieldComponent, NewGroupComponent, TakesFocusDirective],
  templateUrl: './describing-label-form.component.html',
  styleUrl: './pane-form.scss',
})
export class DescribingLabelFormComponent implements OnInit {
  readonly #dialogs = injectDialogs();
  readonly service = inject(LabelAdminService);
  protected readonly modules = [ModuleId.label];

  readonly label = input.required<Partial<Label>>();
  readonly parentTag = input.required<number>();
  readonly siblings = input.required<Label[]>();
  readonly saved = output<Label>();

  readonly rows = new RowList(() => valueRow());
  /**
   * The first function gives the labels of the custom list and the siblings, without the label
   * that is being edited. Otherwise a stored label would meet its own name there.
   */
  readonly form = new FormGroup({
    ...namingControls(
      () => [...this.service.customList.rows(), ...this.siblings()].filter(({ tagId }) => tagId !== this.label().tagId),
      () => this.label(),
    ),
    tagValueTypeId: required<number>(),
    tagGroupId: optional<number>(),
    active: optional<Flag>(),
    readonly: optional<Flag>(),
    labelViewIds: optional<number[]>(),
    importantField: optional<Flag>(),
    rows: this.rows,
    newValue: preset(''),
  });
  readonly editor = new Editor({
    form: this.form,
    ...editedRow<Partial<Label>>(
      () => (this.label().tagId ? this.label() : undefined),
      'tagId',
      () => this.service.getNewestLabel(this.parentTag()).pipe(map((parent) => parent?.additionalInfo ?? [])),
    ),
    // The rows must be sorted here, because their position in the form becomes their `valueOrder`
    // on saving.
    values: (label) => ({ ...label, rows: inOrder(label.values ?? []).map(rowValues) }),
    captions: () => ({ rows: 'the values' }),
    // Goes ahead without a question if the label is new or if `keepsValues` accepts the step from
    // the stored type to the entered one. Otherwise the answer to the dialog decides.
    prepare: ({ tagValueTypeId }, stored) =>
      !stored?.tagId ||
      keepsValues(stored.tagValueTypeId!, tagValueTypeId!) ||
      this.#dialogs.confirm(typeQuestion(stored)),
    save: (_values, stored) => this.#save(stored),
    saved: ([label]: Label[]) => this.saved.emit(label!),
  });
  readonly isList = computed(() => this.editor.values().tagValueTypeId === LabelValueType.list);
  readonly valueTypes = computed(() =>
    this.service.meta.valueTypes?.filter(({ tagValueTypeId }) => tagValueTypeId !== LabelValueType.buildingList),
  );
  readonly addsGroup = signal(false);

  ngOnInit(): void {
    // The editor gets no stored row for a new label, so the given start values are put into the
    // form here. This has to wait for `ngOnInit`, because a required input can't be read while the
    // class is being constructed.
    if (!this.label().tagId) this.form.reset(this.label());
  }

  named(): void {
    if (!this.label().tagId) suggestPlaceholder(this.form.controls.tagName.value, this.form.controls.placeholderident);
  }

  /**
   * Blanks around the name are dropped, and a name of blanks only adds no row. The field is
   * emptied in both cases, so `#save` doesn't find the same text again.
   */
  addValue(event?: Event): void {
    event?.preventDefault();
    const valuename = this.form.controls.newValue.value.trim();
    if (valuename) this.rows.add(newRow(valuename));
    this.form.controls.newValue.setValue('');
  }

  takeGroup({ tagGroupId }: LabelGroup): void {
    this.form.controls.tagGroupId.setValue(tagGroupId);
    this.addsGroup.set(false);
  }

  /**
   * The default applies when the editor has no stored label, which is the case for a new one.
   */
  #save(stored: Partial<Label> = this.label()): Observable<Label[]> {
    const { rows, newValue, ...entered } = this.form.getRawValue();
    // A value that was typed but not added with the button is saved too.
    if (this.isList() && newValue.trim()) rows.push(newRow(newValue).getRawValue());
    // The row comes after the stored value, so the edited name and state win. The index comes
    // last: rows with the old orders 5, 2 and 9, in that sequence, are sent as 0, 1 and 2.
    const values = rows.map(({ stored: value, ...row }, valueOrder) => ({ ...value, ...row, valueOrder }));
    // A typed value is only in the raw rows and not in the form, so it doesn't make `this.rows`
    // dirty. The lengths reveal it: with two rows in the form and one typed name, 3 > 2 and the
    // values are sent.
    const isChanged = values.length > 0 && (this.rows.dirty || rows.length > this.rows.length);
    const entry = { ...stored, ...changes(entered, stored), ...(isChanged && { values }) };
    return this.service.saveAdditionalInfo({ additionalInfo: [entry], tagId: this.parentTag() });
  }
}
