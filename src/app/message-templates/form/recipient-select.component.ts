/*
 * Offers recipients in a multiple select that writes straight into the control of the surrounding
 * form. The offered options are merged by value into `choices`, and chosen values without an
 * option are added through `former`. The checkbox has no state of its own: it is derived from the
 * number of chosen choices.
 */
import { Component, computed, input } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { MatCheckbox } from '@angular/material/checkbox';

import type { MessageRecipientOption } from '../../guest-messages/stored-message.model';
import { Field } from '../../shared/fields/field';
import { selectParts } from '../../shared/fields/select-parts';

/** Chooses several recipients, or all of them with one checkbox. */
@Component({
  selector: 'message-recipient-select',
  imports: [MatCheckbox, ReactiveFormsModule, selectParts],
  template: `
    <mat-form-field>
      <mat-label>{{ label() }}</mat-label>
      <mat-select multiple aria-description="Ctrl + A selects all" [formControl]="control()">
        @let count = chosenCount();
        <mat-checkbox
          aria-hidden="true"
          [tabIndex]="-1"
          [checked]="count > 0 && count === choices().length"
          [indeterminate]="count > 0 && count < choices().length"
          (change)="selectAll($event.checked)"
        >
          Select All <kbd>Ctrl + A</kbd>
        </mat-checkbox>
        @for (choice of choices(); track choice.value) {
          <mat-option [value]="choice.value">
            {{ choice.title }}
            @if (choice.modules) {
              <small>{{ choice.modules }}</small>
            }
          </mat-option>
        }
        @for (value of former(); track value) {
          <mat-option [value]="value">No longer offered</mat-option>
        }
      </mat-select>
    </mat-form-field>
  `,
  styles: `
    mat-checkbox {
      display: block;
      padding-inline: 0.5rem;
      border-bottom: 1px solid var(--mat-sys-outline-variant);
    }
    kbd,
    small {
      color: var(--mat-sys-on-surface-variant);
    }
  `,
})
export class RecipientSelectComponent extends Field {
  readonly options = input.required<MessageRecipientOption[]>();

  /** The choices. A label that belongs to two types of record is listed only once. */
  protected readonly choices = computed(() =>
    [...Map.groupBy(this.options(), ({ value }) => value)].map(([value, same]) => ({
      value,
      title: same[0]!.title,
      modules: same.flatMap(({ module }) => module ?? []).join(', '),
    })),
  );

  /** Chosen recipients who are no longer offered. They are shown because they still get the message. */
  protected readonly former = computed((): string[] => {
    // Read only for the dependency. The value of a control isn't a signal, so without this line
    // the result wouldn't follow a new choice.
    this.events();
    const chosen = (this.control().value ?? []) as string[];
    // With no options at all, nothing counts as former. Otherwise an empty list would mark every
    // chosen recipient as no longer offered.
    return this.options().length
      ? chosen.filter((value) => this.options().every((option) => option.value !== value))
      : [];
  });

  /**
   * Replaces the whole value, so former recipients are dropped either way: with the choices a and
   * b, ticking turns [a, x] into [a, b], and unticking gives []. `setValue` doesn't mark the
   * control as dirty, so that is done by hand, and first, so that listeners to the new value
   * already find it dirty.
   */
  selectAll(isTicked: boolean): void {
    this.control().markAsDirty();
    this.control().setValue(isTicked ? this.choices().map(({ value }) => value) : []);
  }

  /**
   * Counts choices, not chosen values, so former recipients don't distort the checkbox. With the
   * choices a and b, the value [a, x] gives 1, which shows as partly ticked.
   */
  protected chosenCount(): number {
    const chosen = (this.control().value ?? []) as string[];
    return this.choices().filter(({ value }) => chosen.includes(value)).length;
  }
}
