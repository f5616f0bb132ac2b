/*
 * Lists the expenses of the open stay, or explains that a stay is needed when the record has none.
 */
import { Component, inject } from '@angular/core';

import { ExpensesListComponent } from '../../expenses/list/expenses-list.component';
import { OpenRecordService } from '../../records/open-record.service';
import { EmptyStateComponent } from '../../shared/page/empty-state.component';

@Component({
  selector: 'app-record-expenses',
  imports: [EmptyStateComponent, ExpensesListComponent],
  template: `
    @if (stayId) {
      <app-expenses-list [guestId]="stayId" />
    } @else {
      <app-empty-state
        icon="receipt_long"
        heading="Expenses belong to a stay"
        text="Open a stay of this contact to see its expenses or to enter new ones."
      />
    }
  `,
})
export class RecordExpensesComponent {
  /**
   * Read once without a signal, so a record must be open at creation, and a later change of record
   * isn't followed here.
   */
  protected readonly stayId = inject(OpenRecordService).record()!.stayId;
}
