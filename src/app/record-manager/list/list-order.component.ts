/*
 * Shows two select fields that write straight into form controls owned by the parent. The
 * component has no outputs and keeps no state: the parent reads or observes its own controls to
 * learn of a new order.
 */
import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { type FormControl, ReactiveFormsModule } from '@angular/forms';
import { MatFormFieldModule } from '@angular/material/form-field';
import { MatSelectModule } from '@angular/material/select';

import type { OrderType, RecordOrder } from '../../records/record-filters.model';

/**
 * The value is what ends up in the control, and the name is the text shown. The value is also the
 * track key, so it may occur only once in a list.
 */
export interface OrderChoice {
  value: RecordOrder;
  name: string;
}

/** By what a list is sorted, and which way. */
@Component({
  selector: 'app-list-order',
  imports: [MatFormFieldModule, MatSelectModule, ReactiveFormsModule],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <mat-form-field>
      <mat-label>Sort By</mat-label>
      <mat-select [formControl]="orderBy()">
        @for (choice of choices(); track choice.value) {
          <mat-option [value]="choice.value">{{ choice.name }}</mat-option>
        }
      </mat-select>
    </mat-form-field>
    <mat-form-field>
      <mat-label>Sort Direction</mat-label>
      <mat-select [formControl]="orderType()">
        <mat-option value="ASC">Ascending</mat-option>
        <mat-option value="DESC">Descending</mat-option>
      </mat-select>
    </mat-form-field>
  `,
  styles: `
    :host {
      display: flex;
      gap: 0.5rem;
    }
    mat-form-field {
      flex: 1;
      width: 10rem;
      min-width: 0;

      --mat-select-trigger-text-size: 0.875rem;
      --mat-select-trigger-text-tracking: 0;
    }
  `,
})
export class ListOrderComponent {
  /**
   * Its value should be among the choices, otherwise the field appears empty.
   */
  readonly orderBy = input.required<FormControl<RecordOrder>>();
  /**
   * The direction has two fixed options, ASC and DESC, whatever the choices are.
   */
  readonly orderType = input.required<FormControl<OrderType>>();
  readonly choices = input.required<OrderChoice[]>();
}
