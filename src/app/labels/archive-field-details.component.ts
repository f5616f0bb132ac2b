/*
 * Shows the changed fields of one change as a table that can be sorted by its headers. The given
 * list is first turned into display rows, in which `shownValue` rewrites days, and `order` then
 * arranges these rows by the column of the clicked header. The given changes themselves are not
 * modified.
 */
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { MatSortModule } from '@angular/material/sort';
import { DateTime } from 'luxon';

import { TableOrder } from '../shared/lists/table-order';
import type { TransactionFieldChange } from './change-history.model';
import { LabelValueType } from './label.model';

/** The changed fields of one change. Their values are HTML of unknown origin, which Angular cleans. */
@Component({
  selector: 'app-archive-field-details',
  imports: [MatSortModule],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <table matSort (matSortChange)="order.change($event)">
      <thead>
        <tr>
          <th mat-sort-header="fieldname">Field Name</th>
          <th mat-sort-header="oldvalue">Old Value</th>
          <th mat-sort-header="newvalue">New Value</th>
        </tr>
      </thead>
      <tbody>
        @for (change of changes(); track $index) {
          <tr>
            <td>{{ change.fieldname }}</td>
            <td [innerHTML]="change.oldvalue"></td>
            <td [innerHTML]="change.newvalue"></td>
          </tr>
        }
      </tbody>
    </table>
  `,
  styles: `
    table {
      width: 100%;
      padding-block: 0.25rem 0.75rem;
      table-layout: fixed;
    }
    th,
    td {
      max-width: 350px;
      padding: 0.2rem 0.5rem 0.2rem 0;
      overflow-wrap: anywhere;
      text-align: start;
      vertical-align: top;
    }
    th {
      color: var(--mat-sys-on-surface-variant);
      font: var(--mat-sys-label-medium);
    }
  `,
})
export class ArchiveFieldDetailsComponent {
  readonly dataSource = input.required<TransactionFieldChange[]>();

  readonly order = new TableOrder();
  readonly changes = computed(() => {
    const shown = this.dataSource().map((change) => ({
      fieldname: change.fieldname,
      oldvalue: shownValue(change, change.oldvalue),
      newvalue: shownValue(change, change.newvalue),
    }));
    // The column is the id of a `mat-sort-header`, so these ids must equal the property names of a
    // display row.
    return this.order.of(shown, (change, column) => change[column as keyof typeof change]);
  });
}

/** Days arrive as "DD-MM-YYYY". */
function shownValue({ tagvaluetypeId }: TransactionFieldChange, value: string | null): string | null {
  // Empty values and those of other types are returned as they are. `Number` lets a type id given
  // as text match too.
  if (!value || Number(tagvaluetypeId) !== LabelValueType.date) return value;
  const day = DateTime.fromFormat(value, 'dd-MM-yyyy');
  // A text that is no day in this format, such as 31-02-2026, is shown unchanged, while 05-03-2026
  // becomes 03/05/2026.
  return day.isValid ? day.toFormat('MM/dd/yyyy') : value;
}
