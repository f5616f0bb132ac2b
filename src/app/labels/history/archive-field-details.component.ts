/*
 * Turns the changed fields of one history entry into a sortable table of old and new values. The
 * rows derive from `dataSource`; dates are rewritten on the way, while other values go to the
 * markup directive unchanged.
 */
import { Component, input } from '@angular/core';

import { shownDate } from '../../shared/dates/shown-date.model';
import { MarkupDirective } from '../../shared/html/markup.directive';
import { listParts } from '../../shared/lists/list-parts';
import { ListView } from '../../shared/lists/list-view';
import { LabelValueType } from '../label.model';
import type { TransactionFieldChange } from './change-history.model';

/** Lists the changed fields of one change. Their values are HTML from an unknown source, which Angular sanitizes. */
@Component({
  selector: 'app-archive-field-details',
  imports: [listParts, MarkupDirective],
  template: `
    <app-table class="small" [list]="changes">
      <thead>
        <tr>
          <th sortBy="fieldname">Field Name</th>
          <th sortBy="oldvalue">Old Value</th>
          <th sortBy="newvalue">New Value</th>
        </tr>
      </thead>
      <tbody>
        @for (change of changes.shown(); track $index) {
          <tr>
            <td>{{ change.fieldname }}</td>
            <td [appMarkup]="change.oldvalue"></td>
            <td [appMarkup]="change.newvalue"></td>
          </tr>
        }
      </tbody>
    </app-table>
  `,
  styles: `
    td {
      width: 33%;
      overflow-wrap: anywhere;
    }
  `,
})
export class ArchiveFieldDetailsComponent {
  readonly dataSource = input.required<TransactionFieldChange[]>();

  readonly changes = new ListView(() =>
    this.dataSource().map((change) => ({
      fieldname: change.fieldname,
      oldvalue: shownValue(change, change.oldvalue),
      newvalue: shownValue(change, change.newvalue),
    })),
  );
}

/** Dates come as "DD-MM-YYYY". */
function shownValue({ tagvaluetypeId }: TransactionFieldChange, value: string | null): string | null {
  // Null and empty values return as they are. `Number` lets the type's id match whether it comes
  // as a number or as text.
  if (!value || Number(tagvaluetypeId) !== LabelValueType.date) return value;
  // "05-03-2024" is split and reversed to "2024-03-05" before `shownDate` formats it. If that
  // yields nothing, the stored text appears and the cell doesn't stay empty.
  return shownDate(value.split('-').reverse().join('-')) || value;
}
