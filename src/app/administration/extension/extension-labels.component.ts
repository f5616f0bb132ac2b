/*
 * Shows a row per label with a handle to move it, a checkbox and, if it is ticked, its selectors.
 * Checkbox and selector list write straight into the row's controls, and a move hands the new
 * order to the list's arrange method. Such changes come back through the control events, which
 * make the template render fresh rows. Unticking a label hides its selectors but leaves them in
 * the control.
 */
import { Component, computed, input } from '@angular/core';

import { controlEvents } from '../../shared/fields/field';
import { formParts } from '../../shared/forms/form-parts';
import type { RowList } from '../../shared/forms/row-list';
import { orderParts } from '../../shared/lists/orderable';
import { EmptyStateComponent } from '../../shared/page/empty-state.component';
import type { ExtensionSelectorOption } from './extension-config.model';
import { SelectorListComponent } from './selector-list.component';
import type { LabelRow } from './used-labels';

/** Chooses which labels the extension fills in, their order, and the selectors that find their values. */
@Component({
  selector: 'app-extension-labels',
  imports: [EmptyStateComponent, formParts, orderParts, SelectorListComponent],
  template: `
    @let shown = rows();
    <div [appOrderable]="shown" (moved)="list().arrange($event.shown)">
      @for (row of shown; track row) {
        @let label = row.controls.label.value;
        <div class="row" role="group" [attr.aria-label]="label?.tagName" [appOrderRow]="row">
          <button [appOrderHandle]="label?.tagName ?? ''"></button>
          <mat-checkbox [formControl]="row.controls.extensionActive"
            >{{ label?.tagName }} <small>{{ label?.valueTypeName }}</small></mat-checkbox
          >
          @if (row.controls.extensionActive.value) {
            <app-selector-list [control]="row.controls.selectorList" [selectors]="selectors()" />
          }
        </div>
      } @empty {
        <app-empty-state icon="label" heading="No labels of this type yet" text="Add them under Labels." />
      }
    </div>
  `,
  styles: `
    .row {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: 0.5rem;
      min-height: 2.5rem;
      padding-block: 0.5rem;
      border-bottom: 1px solid var(--mat-sys-outline-variant);

      &:last-child {
        border: 0;
      }
    }
    mat-checkbox {
      flex: 1 1 12rem;
      overflow-wrap: anywhere;
    }
    small {
      margin-inline-start: 0.25rem;
      color: var(--mat-sys-on-surface-variant);
    }
    app-selector-list {
      flex: 0 1 30rem;
      min-width: 0;
    }
  `,
})
export class ExtensionLabelsComponent {
  /**
   * Belongs to the caller and is changed in place. On the configuration page it is the list of a
   * UsedLabels draft, which is why no output is needed here.
   */
  readonly list = input.required<RowList<LabelRow>>();
  readonly selectors = input.required<ExtensionSelectorOption[]>();

  /**
   * Read in rows just to depend on it, and its value is dropped by the comma expression. Form
   * controls aren't signals, so a ticked checkbox alone wouldn't make rows compute again. It takes
   * the input itself, since a required input has no value yet at this point.
   */
  readonly #events = controlEvents(this.list);
  /** A new array after each change of a row, so that Angular notices the change. */
  protected readonly rows = computed(() => (this.#events(), [...this.list().rows()]));
}
