/*
 * Shows the selected financial list items as chips and changes the selection through a dialog. The
 * component passes itself to the dialog, whose checkboxes call `has` and `toggle` here. `toggle`
 * sets `value`, and `chosen` derives the chips from it and from the loaded lists. Removing a chip
 * takes the same path through `toggle`.
 */
import { booleanAttribute, Component, computed, inject, input, model, output } from '@angular/core';
import { MatChipsModule } from '@angular/material/chips';
import { MatFormFieldModule } from '@angular/material/form-field';

import { injectDialogs, lazyDialog } from '../../shared/dialogs/dialogs';
import { RetryDirective } from '../../shared/fields/retry.directive';
import { buttonParts } from '../../shared/page/button-parts';
import { FinancialListsService } from './financial-lists.service';

/**
 * The dynamic import keeps the dialog out of this module's static imports, so its code can be
 * loaded separately.
 */
const financialListsDialog = lazyDialog(() => import('./financial-lists.dialog'));

/** A form control that selects items of the financial lists for bookkeeping. Its value is a list of item ids. */
@Component({
  selector: 'app-financial-form-control',
  imports: [buttonParts, MatChipsModule, MatFormFieldModule, RetryDirective],
  host: { class: 'field' },
  template: `
    <mat-form-field>
      <mat-label>{{ label() }}</mat-label>
      <mat-chip-grid #grid aria-label="Select Finanical List" [required]="required()" [disabled]="disabled()">
        @for (chip of chosen(); track chip.id) {
          <mat-chip-row (removed)="toggle(chip.id)">
            {{ chip.text }}
            <button matChipRemove [attr.aria-label]="'Remove ' + chip.text"><mat-icon svgIcon="cancel" /></button>
          </mat-chip-row>
        }
      </mat-chip-grid>
      <input
        readonly
        [matChipInputFor]="grid"
        [placeholder]="chosen().length ? '' : 'Financial List Items'"
        (click)="open()"
      />
      <button
        matSuffix
        matIconButton
        type="button"
        [attr.aria-label]="toolTip()"
        [matTooltip]="toolTip()"
        [disabled]="disabled()"
        (click)="open()"
      >
        <mat-icon svgIcon="add" />
      </button>
      @if (lists.failure()) {
        <button matSuffix matIconButton type="button" aria-label="Try again" matTooltip="Try again" [appRetry]="lists">
          <mat-icon svgIcon="refresh" />
        </button>
      }
      @if (lists.failure()) {
        <mat-hint class="list-failed">The list couldn't be loaded</mat-hint>
      }
    </mat-form-field>
  `,
  styles: `
    :host {
      --mat-chip-container-height: 1.5rem;
    }
    mat-form-field {
      vertical-align: top;
    }
    mat-chip-grid:has(mat-chip-row) + input {
      position: absolute;
      width: 0;
    }
  `,
})
export class FinancialFormControlComponent {
  readonly #dialogs = injectDialogs();
  readonly #service = inject(FinancialListsService);
  /**
   * The dialog reads this same object from the service, so the field and the dialog work with the
   * same rows.
   */
  protected readonly lists = this.#service.financialListWithData;

  /** Ids that are missing in the lists have no chip, but stay in the value. */
  readonly value = model<number[] | null>();
  readonly label = input('Financial Lists');
  readonly toolTip = input('Add Items');
  // Angular sets these inputs by name when the control is bound to a form field.
  readonly required = input(false, { transform: booleanAttribute });
  readonly disabled = input(false, { transform: booleanAttribute });
  readonly touch = output();

  /**
   * If the list "Regions" has an item 7 named "North" and the value is [7], the result is one
   * chip, "Regions : North". The chips follow the order of the lists, not the order of selection.
   */
  protected readonly chosen = computed(() =>
    this.lists
      .rows()
      .flatMap(({ financiallisttypename, data }) =>
        (data ?? [])
          .filter(({ financiallistId }) => this.has(financiallistId))
          .map((item) => ({ id: item.financiallistId, text: `${financiallisttypename} : ${item.listitemname}` })),
      ),
  );

  constructor() {
    // Forms create this field only when the first request has ended. After a failure, don't send the same request again.
    if (!this.lists.failure()) this.#service.getFinancialListWithData();
  }

  has(id: number): boolean {
    // A null value counts as an empty selection.
    return Boolean(this.value()?.includes(id));
  }

  toggle(id: number): void {
    const ids = this.value() ?? [];
    // Sets a new array, because a signal compares by identity and wouldn't report a change inside
    // the old one. With [3, 5], toggling 5 gives [3] and toggling 8 gives [3, 5, 8]. Removing the
    // last id leaves an empty array, not null.
    this.value.set(this.has(id) ? ids.filter((other) => other !== id) : [...ids, id]);
  }

  protected async open(): Promise<void> {
    // The result of the dialog isn't needed, since each checkbox has already changed `value`.
    // `touch` follows once the dialog is done, even if the selection is still the same.
    await this.#dialogs.open(financialListsDialog, this);
    this.touch.emit();
  }
}
