import { booleanAttribute, Component, input, model } from '@angular/core';
import { MatFormFieldModule } from '@angular/material/form-field';

import { selectParts } from '../fields/select-parts';

/** A drop-down filter beside a list's search field, for example "Active" or "In-active". */
@Component({
  selector: 'app-list-choice',
  imports: [MatFormFieldModule, selectParts],
  template: `
    <mat-form-field appearance="outline" subscriptSizing="dynamic">
      <mat-select
        canSelectNullableOptions
        [panelWidth]="null"
        [aria-label]="name()"
        [multiple]="multiple()"
        [(value)]="value"
      >
        @for (choice of choices(); track choice[0]) {
          <mat-option [value]="choice[0]" [disabled]="isLast(choice[0])">{{ choice[1] }}</mat-option>
        }
      </mat-select>
    </mat-form-field>
  `,
  styles: `
    :host {
      flex: 0 1 8rem;
      min-width: 0;
    }
    mat-form-field {
      width: 100%;

      --mat-select-trigger-text-size: 0.875rem;
      --mat-form-field-container-height: 2.5rem;
      --mat-form-field-container-vertical-padding: 0.5rem;
      --mat-form-field-outlined-container-shape: 1.25rem;
    }
  `,
})
export class ListChoiceComponent<T> {
  readonly name = input.required<string>();
  /** Pairs of a value and its caption. */
  readonly choices = input.required<readonly (readonly unknown[])[]>();
  readonly value = model.required<T>();
  /** Allows several choices. `value` is then an array, and the last choice can't be removed. */
  readonly multiple = input(false, { transform: booleanAttribute });

  protected isLast(choice: unknown): boolean {
    const value = this.value();
    return this.multiple() && Array.isArray(value) && value.length === 1 && value[0] === choice;
  }
}
