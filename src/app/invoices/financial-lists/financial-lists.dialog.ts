/*
 * Shows each financial list as a panel with a checkbox per item. The dialog keeps no selection of
 * its own: it asks `has` of the object it was opened with for each state and reports each change
 * to `toggle`. Closing it therefore submits nothing. Items are indented by 1.5rem per level, so
 * level 2 gets 3rem and an item without a level gets none.
 */
import { Component, inject } from '@angular/core';
import { MatCheckbox } from '@angular/material/checkbox';
import { MatExpansionModule } from '@angular/material/expansion';

import { injectDialog } from '../../shared/dialogs/dialog';
import { DialogComponent } from '../../shared/dialogs/dialog.component';
import { ListStateComponent } from '../../shared/lists/list-state.component';
import { FinancialListsService } from './financial-lists.service';

/** Selects items of the financial lists. Each selected item is passed to the form field immediately. */
@Component({
  selector: 'app-financial-lists-dialog',
  imports: [DialogComponent, ListStateComponent, MatCheckbox, MatExpansionModule],
  template: `
    <app-dialog heading="Select Financial Lists" cancel="Done">
      <app-list-state what="financial lists" emptyHeading="No financial list available" [list]="lists">
        <mat-accordion class="panels">
          @for (list of lists.rows(); track list.financiallisttypeId) {
            <mat-expansion-panel [expanded]="$first">
              <mat-expansion-panel-header>
                <mat-panel-title>{{ list.financiallisttypename }}</mat-panel-title>
                <mat-panel-description>{{ list.financiallisttypedesc }}</mat-panel-description>
              </mat-expansion-panel-header>
              <ng-template matExpansionPanelContent>
                @for (item of list.data; track item.financiallistId) {
                  <mat-checkbox
                    [style.margin-left.rem]="1.5 * (item.level ?? 0)"
                    [checked]="dialog.data.has(item.financiallistId)"
                    (change)="dialog.data.toggle(item.financiallistId)"
                  >
                    {{ item.listitemname }}
                  </mat-checkbox>
                } @empty {
                  No items in this financial list
                }
              </ng-template>
            </mat-expansion-panel>
          }
        </mat-accordion>
      </app-list-state>
    </app-dialog>
  `,
  styles: `
    mat-checkbox {
      display: block;
    }
  `,
})
export class FinancialListsDialogComponent {
  /**
   * Whoever opens the dialog must pass an object with both methods. `has` should read a signal, as
   * the form field's does, so that the checkboxes follow a change made by `toggle`.
   */
  readonly dialog = injectDialog<{ has(id: number): boolean; toggle(id: number): void }>();
  /**
   * The dialog starts no request itself. The form field asks for these lists in its constructor,
   * and they may still be loading when the dialog opens.
   */
  readonly lists = inject(FinancialListsService).financialListWithData;
}
