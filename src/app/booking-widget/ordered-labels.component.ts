/*
 * Keeps an ordered list of label ids in a form control that the parent provides. The select field
 * works on a separate control, `ticked`, which an effect refills whenever the ids change. A choice
 * there is merged into the existing order, while moving a chip writes the new order directly. Both
 * ways end in `write`, so the parent's control alone decides the order.
 */
import { Component, effect, input, type Signal } from '@angular/core';
import type { FormControl } from '@angular/forms';

import type { ListSource } from '../core/requests/loaded-list';
import type { Label } from '../labels/label.model';
import { controlValue } from '../shared/fields/field';
import { SelectFieldComponent } from '../shared/fields/select-field.component';
import { preset } from '../shared/forms/controls';
import { orderParts } from '../shared/lists/orderable';

/** Selects labels and sorts them. The value is the list of their ids. */
@Component({
  selector: 'app-ordered-labels',
  imports: [orderParts, SelectFieldComponent],
  template: `
    <app-select-field
      multiple
      optionValue="tagId"
      optionText="tagName"
      [label]="label()"
      [hint]="hint()"
      [control]="ticked"
      [options]="labels()"
      (chosen)="takeTicked()"
    />
    <div class="chips" orientation="mixed" [appOrderable]="ids()" (moved)="write($event.shown)">
      @for (id of ids(); track id) {
        <div class="chip" [appOrderRow]="id">
          <button type="button" [appOrderHandle]="nameOf(id)"></button>{{ nameOf(id) }}
        </div>
      }
    </div>
  `,
  styles: `
    .chips {
      display: flex;
      flex-wrap: wrap;
      gap: 0.375rem;

      &:has(.chip) {
        margin-top: 0.5rem;
      }
    }
    .chip {
      display: flex;
      align-items: center;
      padding-right: 0.75rem;
      border-radius: 0.5rem;
      background: var(--mat-sys-surface-container);
    }
  `,
})
export class OrderedLabelsComponent {
  readonly label = input.required<string>();
  readonly hint = input('');
  readonly control = input.required<FormControl>();
  readonly labels = input.required<ListSource<Label>>();

  protected readonly ids = controlValue(this.control) as Signal<number[]>;
  /** The selected labels. A select field has its own order, so the user's order is stored separately. */
  protected readonly ticked = preset<number[]>([]);

  constructor() {
    effect(() => this.ticked.setValue(this.ids()));
  }

  /**
   * An id that isn't among the loaded labels gets an empty name. Its chip is still shown, and the
   * id stays in the value.
   */
  protected nameOf(id: number): string {
    return (
      this.labels()
        .rows()
        .find(({ tagId }) => tagId === id)?.tagName ?? ''
    );
  }

  protected takeTicked(): void {
    const ticked = this.ticked.value;
    // Ids that are still ticked keep their places, new ones follow, and the set drops the repeated
    // ones. With the ids [7, 3, 9] and the ticks [3, 5, 7], the result is [7, 3, 5].
    this.write([...new Set([...this.ids().filter((id) => ticked.includes(id)), ...ticked])]);
  }

  protected write(ids: readonly number[]): void {
    // Setting a value from code doesn't mark a control as dirty, so the user's change is marked
    // here, before listeners learn of the new value.
    this.control().markAsDirty();
    this.control().setValue(ids);
  }
}
