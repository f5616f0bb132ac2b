import { booleanAttribute, ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { MatSelectModule } from '@angular/material/select';

import { Field } from './field';

/**
 * A choice from a short list. `optionValue` and `optionText` name the members of its entries; without them the entries are
 * `{ value, text }` or plain texts. For a list that is searched there are the pickers.
 */
@Component({
  selector: 'app-select-field',
  imports: [MatSelectModule, ReactiveFormsModule],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <mat-form-field>
      <mat-label>{{ label() }}</mat-label>
      <mat-select
        [formControl]="control()"
        [errorStateMatcher]="afterTyping"
        [multiple]="multiple()"
        (selectionChange)="chosen.emit()"
      >
        @if (none()) {
          <mat-option [value]="null">{{ none() }}</mat-option>
        }
        @for (option of options(); track member(option, optionValue() ?? 'value')) {
          <mat-option [value]="member(option, optionValue() ?? 'value')">
            {{ member(option, optionText() ?? 'text') }}
          </mat-option>
        }
      </mat-select>
      <span matSuffix class="field-end"><ng-content select="[fieldEnd]" /></span>
      @if (hint()) {
        <mat-hint>{{ hint() }}</mat-hint>
      }
      <mat-error>{{ error() }}</mat-error>
    </mat-form-field>
  `,
})
export class SelectFieldComponent<T> extends Field {
  readonly options = input.required<readonly T[] | undefined>();
  readonly optionValue = input<keyof NoInfer<T>>();
  readonly optionText = input<keyof NoInfer<T>>();
  /** The text of a first entry that stands for no value. */
  readonly none = input('');
  readonly multiple = input(false, { transform: booleanAttribute });

  /** The user has chosen; the control holds what. */
  readonly chosen = output();

  protected member(option: T, name: PropertyKey): unknown {
    return typeof option === 'object' ? (option as Record<PropertyKey, unknown>)[name] : option;
  }
}
