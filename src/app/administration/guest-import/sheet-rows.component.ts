/*
 * Shows a table that serves both for checking a workbook and for reading the outcome of its
 * import. Both inputs are brought into the same form in `lines`, where rows that haven't been
 * imported lack a type. The template uses the type for the row's colour and icon. `columns` is
 * derived separately from all results, so the headers stay the same on every page.
 */
import { Component, computed, input } from '@angular/core';
import { MatIcon } from '@angular/material/icon';

import { PagerComponent } from '../../shared/lists/pager.component';
import { Pages } from '../../shared/lists/pages';
import { TableComponent } from '../../shared/lists/table.component';
import type { GuestImportResultItem } from './import-run';
import type { ImportSheet } from './workbook';

/** Shows the rows of a sheet in pages, before the import as they were read, and later with their results. */
@Component({
  selector: 'app-sheet-rows',
  imports: [MatIcon, PagerComponent, TableComponent],
  template: `
    <app-table class="small wide" tabindex="0" role="group" [attr.aria-label]="name()">
      <thead>
        <tr>
          @if (results()) {
            <th class="tick"><span class="cdk-visually-hidden">Result</span></th>
          }
          @for (column of columns(); track column) {
            <th>{{ column }}</th>
          }
        </tr>
      </thead>
      <tbody>
        @for (line of pages.shown(); track $index) {
          <tr [class]="line.type">
            @if (line.type) {
              <td class="tick">
                <mat-icon aria-hidden="true" [svgIcon]="icons[line.type]" />
                <span class="cdk-visually-hidden">{{ line.type === 'error' ? 'Not imported' : 'Imported' }}</span>
              </td>
            }
            @for (column of columns(); track column) {
              <td [class.reason]="column === 'Reason'">{{ line.data[column] }}</td>
            }
          </tr>
        }
      </tbody>
    </app-table>
    @if (lines().length > pages.size) {
      <app-pager
        [page]="pages.page()"
        [perPage]="pages.size"
        [total]="lines().length"
        (pageChange)="pages.page.set($event)"
      />
    }
  `,
  styles: `
    :host {
      display: block;
      margin-block: 0.75rem;
    }
    td {
      white-space: nowrap;
    }
    .reason {
      min-width: min(28rem, 75vw);
      white-space: normal;
    }
    mat-icon {
      display: block;
      width: 1.125rem;
      height: 1.125rem;
    }
    .error {
      color: var(--mat-sys-on-error-container);
      background: var(--mat-sys-error-container);
    }
    .warning {
      color: var(--warning);
      background: var(--warning-container);
    }
    .success {
      color: var(--success);
      background: var(--success-container);
    }
  `,
})
export class SheetRowsComponent {
  readonly name = input.required<string>();
  /**
   * Still useful together with `results`, because it supplies the order of the columns.
   */
  readonly sheet = input<ImportSheet>();
  readonly results = input<GuestImportResultItem[]>();

  /**
   * The keys are the result types, so a new type needs an icon here.
   */
  protected readonly icons = { error: 'error', warning: 'warning', success: 'check_circle' };
  /**
   * Results take precedence even if they are empty: an empty array isn't nullish, so the table
   * then has no lines instead of the sheet's rows. Without either input it is empty too.
   */
  protected readonly lines = computed(
    (): (Pick<GuestImportResultItem, 'data'> & Partial<GuestImportResultItem>)[] =>
      this.results() ?? this.sheet()?.rows.map((data) => ({ data })) ?? [],
  );
  /** Columns that the server has added, e.g. the reason, come first. The others keep the order of the workbook. */
  protected readonly columns = computed(() => {
    const [own, results] = [this.sheet()?.columns ?? [], this.results()];
    if (!results) return own;
    // A row lists only the columns for which it has a key, so the columns of all results are
    // combined. A workbook column that occurs in no result disappears.
    const answered = new Set(results.flatMap(({ columns }) => columns));
    // Added columns aren't in `own` and get the index -1. With "Name" and "Arrival" in the
    // workbook, the answered "Arrival", "Reason", "Name" become "Reason", "Name", "Arrival".
    // Several added columns keep the order in which they first occurred.
    return [...answered].sort((a, b) => own.indexOf(a) - own.indexOf(b));
  });
  /**
   * Must stay below `lines`, because fields are initialized in order. The template shows the pager
   * from the 16th line on.
   */
  protected readonly pages = new Pages(this.lines, 15);
}
