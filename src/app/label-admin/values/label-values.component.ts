import { Component, computed, effect, input, output, viewChild } from '@angular/core';
import { MatTabsModule } from '@angular/material/tabs';

import { type Label, type LabelListValue, LabelValueType } from '../../labels/label.model';
import { TakesFocusDirective } from '../../shared/fields/takes-focus.directive';
import { byText } from '../../shared/lists/by-text';
import { ListEndComponent } from '../../shared/lists/list-end.component';
import { contains, ListView } from '../../shared/lists/list-view';
import { EmptyStateComponent } from '../../shared/page/empty-state.component';
import { ChosenEntry, withSaved } from './chosen-entry';
import { DescribingLabelsComponent } from './describing-labels.component';
import { EntryPanesComponent } from './entry-panes.component';
import { EntryComponent } from './entry.component';
import { ValueFormComponent } from './value-form.component';

/**
 * Edits the values of a stored list label. If they are buildings, it also edits their additional-info labels. All changes are
 * saved here, and not with the label's form.
 */
@Component({
  selector: 'app-label-values',
  imports: [
    DescribingLabelsComponent,
    EmptyStateComponent,
    EntryComponent,
    EntryPanesComponent,
    ListEndComponent,

    MatTabsModule,
    ValueFormComponent,
    TakesFocusDirective,
  ],
  // Stops `submit` events, because this component is inside the label's form, which would be saved too.
  host: { '(submit)': '$event.stopPropagation()' },
  templateUrl: './label-values.component.html',
})
export class LabelValuesComponent {
  readonly parentTag = input.required<number>();
  readonly valueType = input.required<number>();
  readonly values = input.required<LabelListValue[]>();
  readonly additionalInfo = input.required<Label[]>();

  readonly valueChanged = output<LabelListValue[]>();
  readonly valueUpdated = output<LabelListValue>();
  readonly additionalInfoChanged = output<Label[]>();
  readonly additionalInfoUpdated = output<Label>();

  protected readonly form = viewChild(ValueFormComponent);
  protected readonly describing = viewChild(DescribingLabelsComponent);
  readonly areBuildings = computed(() => this.valueType() === LabelValueType.buildingList);
  readonly sorted = computed(() => this.values().toSorted(byText(({ valuename }) => valuename)));
  readonly list = new ListView(this.sorted, {
    filter: { search: '' },
    fits: ({ valuename }, { search }) => contains(search, valuename),
  });
  readonly chosen = new ChosenEntry<Partial<LabelListValue>>(() => this.form()?.editor);

  constructor() {
    effect(() => (this.parentTag(), this.chosen.clear()));
  }

  /** Saves the open forms. Returns false if a form couldn't be saved. */
  async saveOpen(): Promise<boolean> {
    const open = [this.form()?.editor, this.describing()?.form()?.editor].filter((editor) => editor?.changed());
    for (const editor of open) await editor!.save();
    return open.every((editor) => !editor!.form.dirty);
  }

  saved(value: LabelListValue): void {
    this.valueUpdated.emit(value);
    this.valueChanged.emit(withSaved(this.values(), value, 'tagvalueId'));
    this.chosen.clear();
  }
}
