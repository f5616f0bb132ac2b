import { Component, computed, inject, input, type OnInit, output, signal } from '@angular/core';
import { FormArray, FormGroup } from '@angular/forms';
import { MatButton, MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { firstValueFrom } from 'rxjs';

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
import { optional, preset, required } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { changes } from '../../shared/forms/sent-values';
import { LabelViewFieldComponent } from '../label-view-field.component';
import { namingControls, suggestPlaceholder, typeQuestion } from '../naming';
import { NewGroupComponent } from '../new-group.component';

const valueRow = (value: Partial<LabelListValue>) =>
  new FormGroup({ stored: preset(value), valuename: preset(value.valuename ?? ''), active: preset(value.active ?? 0) });

const newRow = (name: string) =>
  valueRow({ valuename: name.trim(), active: true, identifier: null, additionalInfo: null });

/** One additional-info label, with its values if it is a list. */
@Component({
  selector: 'app-describing-label-form',
  imports: [formParts, LabelViewFieldComponent, MatButton, MatIcon, MatIconButton, NewGroupComponent],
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

  readonly rows = new FormArray<ReturnType<typeof valueRow>>([]);
  readonly form = new FormGroup({
    ...namingControls(() =>
      [...this.service.customList.rows(), ...this.siblings()].filter(({ tagId }) => tagId !== this.label().tagId),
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
    save: () => this.#save(),
    saved: ([label]: Label[]) => this.saved.emit(label!),
  });
  readonly isList = computed(() => (this.editor.events(), this.form.value.tagValueTypeId === LabelValueType.list));
  readonly valueTypes = computed(() =>
    this.service.meta.valueTypes?.filter(({ tagValueTypeId }) => tagValueTypeId !== LabelValueType.buildingList),
  );
  readonly addsGroup = signal(false);

  ngOnInit(): void {
    this.form.reset(this.label());
    const values = [...(this.label().values ?? [])].sort(
      (one, other) => (one.valueOrder ?? 0) - (other.valueOrder ?? 0),
    );
    for (const value of values) this.rows.push(valueRow(value));
  }

  named(): void {
    if (!this.label().tagId) suggestPlaceholder(this.form.controls.tagName.value, this.form.controls.placeholderident);
  }

  addValue(event?: Event): void {
    event?.preventDefault();
    const valuename = this.form.controls.newValue.value.trim();
    if (valuename) this.rows.push(newRow(valuename));
    this.form.controls.newValue.setValue('');
  }

  takeGroup({ tagGroupId }: LabelGroup): void {
    this.form.controls.tagGroupId.setValue(tagGroupId);
    this.addsGroup.set(false);
  }

  async #save(): Promise<Label[] | false> {
    const { rows, newValue, ...entered } = this.form.getRawValue();
    const before = this.label();
    const losesValues = before.tagId && !keepsValues(before.tagValueTypeId!, entered.tagValueTypeId!);
    if (losesValues && !(await this.#dialogs.confirm(typeQuestion(before)))) return false;
    // A value that was typed last counts without its button.
    if (this.isList() && newValue.trim()) rows.push(newRow(newValue).getRawValue());
    const values = rows.map(({ stored, ...row }, valueOrder) => ({ ...stored, ...row, valueOrder }));
    // A colleague may have changed what was left alone here.
    const parent = before.tagId && (await firstValueFrom(this.service.getNewestLabel(this.parentTag())));
    const stored = (parent && parent.additionalInfo?.find(({ tagId }) => tagId === before.tagId)) || before;
    const isChanged = values.length > 0 && (this.rows.dirty || rows.length > this.rows.length);
    const entry = { ...stored, ...changes(entered, before), ...(isChanged && { values }) };
    return firstValueFrom(this.service.saveAdditionalInfo({ additionalInfo: [entry], tagId: this.parentTag() }));
  }
}
