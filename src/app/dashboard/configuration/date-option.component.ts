/*
 * Edits the first option of a record: a date label and, for the type `date-color`, also a color.
 * The form is filled once from the option, and later changes are copied back into the same object
 * and reported through `changed`.
 */
import { Component, type OnInit } from '@angular/core';
import { FormGroup } from '@angular/forms';

import { ColorFieldComponent } from '../../shared/fields/color-field.component';
import { SelectFieldComponent } from '../../shared/fields/select-field.component';
import { optional } from '../../shared/forms/controls';
import { OptionEditor } from './option-editor';

/** Chooses a date label. For a section of a bar, it also has a color. */
@Component({
  selector: 'app-date-option',
  imports: [ColorFieldComponent, SelectFieldComponent],
  template: `
    @let name = record().dashboardConfigurationName;
    <app-select-field
      none="None"
      optionValue="tagId"
      optionText="tagName"
      [label]="name"
      [control]="fields.controls.listValue"
      [options]="labels()"
    />
    @if (record().dashboardConfigurationType === 'date-color') {
      <app-color-field [name]="'Color of ' + name" [control]="fields.controls.colorValue" />
    }
  `,
  styles: `
    :host {
      display: flex;
      gap: 0.5rem;
    }
    app-select-field {
      flex: 1;
      min-width: 0;
    }
  `,
})
export class DateOptionComponent extends OptionEditor implements OnInit {
  protected readonly fields = new FormGroup({ listValue: optional<number>(), colorValue: optional() });

  /**
   * Required inputs can't be read in the constructor yet. Reading the record once is enough,
   * because the dialog tracks records by identity and creates a new component for another record.
   */
  ngOnInit(): void {
    const option = this.record().options[0]!;
    // Resetting before subscribing keeps the initial values from being reported as a change. The
    // record must have at least one option.
    this.fields.reset(option);
    this.fields.valueChanges.subscribe(({ listValue, colorValue }) => {
      // Null from an emptied field becomes undefined, which the dialog's comparison as JSON text
      // leaves out.
      Object.assign(option, { listValue: listValue ?? undefined, colorValue: colorValue ?? undefined });
      this.changed.emit();
    });
  }
}
