/*
 * Lets users pick several selectors and shows the picks as badges that can be moved. The control
 * holds the selector strings in their current order. Picking an option and moving a badge both set
 * its value, and the badges are drawn from that value again.
 */
import { Component, input } from '@angular/core';
import { type FormControl, ReactiveFormsModule } from '@angular/forms';

import { controlValue } from '../../shared/fields/field';
import { selectParts } from '../../shared/fields/select-parts';
import { orderParts } from '../../shared/lists/orderable';
import type { ExtensionSelectorOption } from './extension-config.model';

/**
 * Shows the selectors of a label as chips. Users can sort them, but only on this page: a save sends them in the server's order.
 */
@Component({
  selector: 'app-selector-list',
  imports: [orderParts, ReactiveFormsModule, selectParts],
  template: `
    <mat-form-field>
      <mat-label>CSS Selector List</mat-label>
      <mat-select multiple [formControl]="control()">
        <mat-select-trigger
          orientation="horizontal"
          [appOrderable]="chosen()"
          (moved)="control().setValue([...$event.shown])"
        >
          @for (selector of chosen(); track selector) {
            <span class="badge" [appOrderRow]="selector">{{ nameOf(selector) }}</span>
          }
        </mat-select-trigger>
        @for (option of selectors(); track option.selector) {
          <mat-option [value]="option.selector">{{ option.selectorName }}</mat-option>
        }
      </mat-select>
      <mat-hint>This text says where the value is on the page.</mat-hint>
    </mat-form-field>
  `,
  styles: `
    mat-form-field {
      width: 100%;
    }
    mat-select-trigger {
      display: flex;
      flex-wrap: wrap;
      gap: 0.25rem;
    }
  `,
})
export class SelectorListComponent {
  /**
   * A move sets a copy of the new order as the value, so the array the control held before isn't
   * changed.
   */
  readonly control = input.required<FormControl<string[]>>();
  readonly selectors = input.required<ExtensionSelectorOption[]>();

  /**
   * Follows the value of whichever control the input holds.
   */
  protected readonly chosen = controlValue(this.control);

  /**
   * Looks the name up because the control stores just the selector text. A selector that isn't
   * among the options gives undefined, which leaves its badge blank.
   */
  protected nameOf(selector: string): string | undefined {
    return this.selectors().find((option) => option.selector === selector)?.selectorName;
  }
}
