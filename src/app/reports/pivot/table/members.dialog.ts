/*
 * Lets the user tick members of a field and returns a copy of its slice entry with a new filter.
 * The list and the ticks both work with codes, the indexes of the members, so a tick stays in
 * place while a search hides its row. Ticks live only in the dialog until `apply` turns them into
 * a filter and closes it.
 */
import { Component, computed, signal } from '@angular/core';

import { injectDialog } from '../../../shared/dialogs/dialog';
import { DialogComponent } from '../../../shared/dialogs/dialog.component';
import { listParts } from '../../../shared/lists/list-parts';
import { contains, ListView } from '../../../shared/lists/list-view';
import type { SliceField } from '../../pivot.model';
import { keyOf, type UsedField } from '../sheet/data-set';

/** Edits the filter of a field: which of its members are included. It returns the field with its filter. */
@Component({
  selector: 'app-pivot-members',
  imports: [DialogComponent, listParts],
  template: `
    <app-dialog size="small" [heading]="dialog.data.field.name">
      <app-search-field name="Search" [(text)]="list.filter.search" />
      <app-list-state what="members" [list]="list">
        <app-table class="small" [list]="list">
          <thead>
            <tr>
              <th>
                <label>
                  <input
                    type="checkbox"
                    [checked]="foundTicked() === list.rows().length"
                    [indeterminate]="foundTicked() > 0 && foundTicked() < list.rows().length"
                    (change)="tick(list.rows(), foundTicked() < list.rows().length)"
                  />
                  {{ list.narrowed() ? 'All that were found' : 'All' }}
                </label>
              </th>
            </tr>
          </thead>
          <tbody>
            @for (code of list.shown(); track code) {
              <tr>
                <td>
                  <label>
                    <input type="checkbox" [checked]="ticked()[code]" (change)="tick([code], !ticked()[code])" />
                    {{ captionOf(code) }}
                  </label>
                </td>
              </tr>
            }
          </tbody>
        </app-table>
      </app-list-state>
      <span dialogAside>{{ count() }} of {{ ticked().length }} chosen</span>
      <button dialogActions matButton="filled" [disabled]="!count()" (click)="apply()">Apply</button>
    </app-dialog>
  `,
  styles: `
    app-list-state {
      margin-top: 0.75rem;
    }
    label {
      display: flex;
      align-items: center;
      gap: 0.5rem;
      cursor: pointer;
    }
    input {
      flex: none;
      width: 1.125rem;
      height: 1.125rem;
      accent-color: var(--mat-sys-primary);
    }
  `,
})
export class PivotMembersDialog {
  readonly dialog = injectDialog<UsedField, SliceField>();
  readonly #field = this.dialog.data.field;

  protected readonly list = new ListView(() => this.#field.sorted, {
    filter: { search: '' },
    // Compares the search with the caption in the row, not with the stored member, so users find
    // what they see. An empty search fits every member.
    fits: (code, { search }) => !search || contains(search, this.captionOf(code)),
  });
  /** Whether each member is selected, by its code. */
  protected readonly ticked = signal(this.#field.passing(this.dialog.data.entry.filter));
  protected readonly count = computed(() => this.ticked().filter(Boolean).length);
  /**
   * Counts ticks only among the rows that the search found. The checkbox in the heading uses it to
   * show all, some or none, and to decide whether a click ticks or clears those rows.
   */
  protected readonly foundTicked = computed(() => this.list.rows().filter((code) => this.ticked()[code]).length);

  protected captionOf(code: number): string {
    return this.#field.heading(code);
  }

  protected tick(codes: number[], isTicked: boolean): void {
    // Works on a copy, because a signal that is set to the same array doesn't notify its readers.
    const ticked = [...this.ticked()];
    for (const code of codes) ticked[code] = isTicked;
    this.ticked.set(ticked);
  }

  /**
   * Stores the shorter list: included or excluded members. If only a few members are excluded, new members appear in the report
   * automatically.
   */
  protected apply(): void {
    const { entry } = this.dialog.data;
    // `filter` passes the original index of each member, which is its code, so it can be used to
    // look up the tick.
    const keys = (isTicked: boolean) =>
      this.#field.members.filter((_member, code) => this.ticked()[code] === isTicked).map(keyOf);
    const [members, exclude] = [keys(true), keys(false)];
    // Takes both former lists out, so that an old one can't remain beside the new one. Other
    // properties of the filter are kept.
    const { members: _members, exclude: _exclude, ...unknown } = entry.filter ?? {};
    // With 2 of 10 members cleared, the 2 are stored as `exclude`. With 6 cleared, the 4 ticked
    // ones are stored as `members`, as they are for 5 and 5. With none cleared, neither list is
    // added, and a filter without other properties becomes undefined.
    const filter = { ...unknown, ...(exclude.length && (exclude.length < members.length ? { exclude } : { members })) };
    this.dialog.close({ ...entry, filter: Object.keys(filter).length ? filter : undefined });
  }
}
