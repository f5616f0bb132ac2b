import { Component, computed, effect, input, output, viewChild } from '@angular/core';
import { MatTabsModule } from '@angular/material/tabs';

import { type Label, type LabelListValue, LabelValueType } from '../../labels/label.model';
import { TakesFocusDirective } from '../../shared/forms/takes-focus.directive';
import { ListEndComponent } from '../../shared/lists/list-end.component';
import { byText } from '../../shared/lists/by-text';
import { contains, ListView } from '../../shared/lists/list-view';
import { EmptyStateComponent } from '../../shared/page/empty-state.component';
import { ChosenEntry, withSaved } from './chosen-entry';
import { DescribingLabelsComponent } from './describing-labels.component';
import { EntryPanesComponent } from './entry-panes.component';
import { EntryComponent } from './entry.component';
import { ValueFormComponent } from './value-form.component';

/** The values of a stored list label and, where they are buildings, the labels that describe them. It saves by itself. */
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
  // It stands in the label's form, which its own forms must not save.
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
  readonly chosen = new ChosenEntry<Partial<LabelListValue>>(() => this.form()?.editor.changed());

  constructor() {
    effect(() => (this.parentTag(), this.chosen.clear()));
  }

  /** Saves what is entered in either form; false when something stays unsaved. */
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
