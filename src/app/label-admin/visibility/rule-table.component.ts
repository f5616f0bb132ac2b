/*
 * Shows rules as a table, one page at a time. The parent supplies the rules with their cell texts
 * already made; the first cell becomes a button that opens the rule. Clicks are only emitted, so
 * changing or deleting a rule is up to the parent. The pager sets the wanted page, from which the
 * shown page and its rows are computed.
 */
import { ChangeDetectionStrategy, Component, computed, input, output, signal } from '@angular/core';

import type { Choice } from '../../labels/visibility.model';
import { listParts } from '../../shared/lists/list-parts';
import { PagerComponent } from '../../shared/lists/pager.component';

const perPage = 15;

/** The names of the chosen entries; an id whose name isn't known stands for itself. */
export const namesOf = (ids: readonly number[] | undefined, choices: readonly Choice[] | undefined): string =>
  (ids ?? []).map((id) => choices?.find((choice) => choice.id === id)?.name ?? id).join(', ');

/** Rules about fields or panels: what each shows, then its conditions. */
@Component({
  selector: 'app-rule-table',
  imports: [listParts, PagerComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <app-table>
      <thead>
        <tr>
          @for (head of heads(); track head) {
            <th>{{ head }}</th>
          }
          <th class="row-actions">Edit</th>
          <th class="row-actions">Delete</th>
        </tr>
      </thead>
      <tbody>
        @for (row of shown(); track $index) {
          @let name = row.cells[0] || 'None';
          <tr>
            <td>
              <button class="opens" (click)="edit.emit(row.rule)">{{ name }}</button>
            </td>
            @for (cell of row.cells.slice(1); track $index) {
              <td class="named" [class.any]="!cell">{{ cell || 'Any' }}</td>
            }
            <td class="row-actions">
              <button matIconButton [attr.aria-label]="'Edit the rule for ' + name" (click)="edit.emit(row.rule)">
                <mat-icon svgIcon="edit" />
              </button>
            </td>
            <td class="row-actions">
              <button matIconButton [attr.aria-label]="'Delete the rule for ' + name" (click)="remove.emit(row.rule)">
                <mat-icon svgIcon="delete" />
              </button>
            </td>
          </tr>
        }
      </tbody>
    </app-table>
    <app-pager [page]="page()" [perPage]="perPage" [total]="rows().length" (pageChange)="wanted.set($event)" />
  `,
  styles: '.any { color: var(--mat-sys-on-surface-variant); }',
})
export class RuleTableComponent<Rule> {
  readonly heads = input.required<string[]>();
  readonly rows = input.required<{ rule: Rule; cells: string[] }[]>();
  readonly edit = output<Rule>();
  readonly remove = output<Rule>();

  protected readonly perPage = perPage;
  /**
   * The page last asked for, counted from 1. It can lie past the end after rows are deleted, so
   * read page instead.
   */
  protected readonly wanted = signal(1);
  /**
   * Limits the wanted page to the last one. 31 rows make 3 pages; if one row is deleted, 30 make
   * 2, and a wanted page 3 shows page 2. Without rows, 0 || 1 gives page 1.
   */
  protected readonly page = computed(() => Math.min(this.wanted(), Math.ceil(this.rows().length / perPage) || 1));
  /**
   * Page 2 takes the rows from index 15 up to, but not including, 30.
   */
  protected readonly shown = computed(() => this.rows().slice((this.page() - 1) * perPage, this.page() * perPage));
}
