import { ChangeDetectionStrategy, Component, computed, input, signal } from '@angular/core';
import { MatSortModule, type Sort } from '@angular/material/sort';
import { MatTableModule } from '@angular/material/table';
import { DateTime } from 'luxon';

import type { TransactionFieldChange } from './change-history.model';
import { LabelValueType } from './label.model';

/** The changed fields of one change. Their values are HTML of unknown origin, which Angular cleans. */
@Component({
  selector: 'app-archive-field-details',
  imports: [MatSortModule, MatTableModule],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <table mat-table matSort [dataSource]="changes()" (matSortChange)="order.set($event)">
      <ng-container matColumnDef="fieldname">
        <th mat-header-cell mat-sort-header *matHeaderCellDef>Field Name</th>
        <td mat-cell *matCellDef="let change">{{ change.fieldname }}</td>
      </ng-container>
      <ng-container matColumnDef="oldvalue">
        <th mat-header-cell mat-sort-header *matHeaderCellDef>Old Value</th>
        <td mat-cell *matCellDef="let change"><div [innerHTML]="change.oldvalue"></div></td>
      </ng-container>
      <ng-container matColumnDef="newvalue">
        <th mat-header-cell mat-sort-header *matHeaderCellDef>New Value</th>
        <td mat-cell *matCellDef="let change"><div [innerHTML]="change.newvalue"></div></td>
      </ng-container>
      <tr mat-header-row *matHeaderRowDef="columns"></tr>
      <tr mat-row *matRowDef="let change; columns: columns"></tr>
    </table>
  `,
  styles: `
    table {
      background: var(--mat-sys-surface-container-low);
    }
    div {
      max-width: 350px;
      overflow-wrap: anywhere;
    }
  `,
})
export class ArchiveFieldDetailsComponent {
  readonly dataSource = input.required<TransactionFieldChange[]>();

  readonly columns = ['fieldname', 'oldvalue', 'newvalue'];
  readonly order = signal<Sort>({ active: '', direction: '' });
  readonly changes = computed(() => {
    const shown = this.dataSource().map((change) => ({
      ...change,
      oldvalue: shownValue(change, change.oldvalue),
      newvalue: shownValue(change, change.newvalue),
    }));
    const { active, direction } = this.order();
    if (!direction) return shown;
    const text = (change: TransactionFieldChange) => change[active as 'fieldname' | 'oldvalue' | 'newvalue'] ?? '';
    const sign = direction === 'asc' ? 1 : -1;
    return shown.sort((one, other) => sign * text(one).localeCompare(text(other), undefined, { numeric: true }));
  });
}

/** Days arrive as "DD-MM-YYYY". */
function shownValue({ tagvaluetypeId }: TransactionFieldChange, value: string | null): string | null {
  if (!value || tagvaluetypeId !== LabelValueType.date) return value;
  const day = DateTime.fromFormat(value, 'dd-MM-yyyy');
  return day.isValid ? day.toFormat('MM/dd/yyyy') : value;
}
