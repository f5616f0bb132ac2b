/*
 * Edits the name and the nested items of a financial list through an `Editor`. On loading,
 * `values` supplies the name and `itemsDraft` turns the items into rows; on saving, the form
 * values go to the service together with the list's id, and `#saved` then opens the list's page.
 * Deleting a stored item doesn't wait for that save, because `remove` sends its own request. Rows
 * contain further rows, so `add` and `remove` are given the array they work on.
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, inject, input } from '@angular/core';
import { FormArray, FormGroup } from '@angular/forms';
import { Router } from '@angular/router';

import { NoticeService } from '../../core/notices/notice.service';
import { basedOn } from '../../core/requests/version.model';
import { injectDialogs } from '../../shared/dialogs/dialogs';
import { followedControls } from '../../shared/forms/asked-while';
import { required } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import type { FinancialListFormData, SavedFinancialList } from '../billing-setup.model';
import { FinancialListsService } from './financial-lists.service';
import { type ItemRow, itemRow, itemsDraft } from './item-rows';

/** The form for one of the customer's own financial lists: its name and its tree of items. */
@Component({
  selector: 'app-finanicial-lists-form',
  imports: [formParts, NgTemplateOutlet],
  templateUrl: './list-form.component.html',
  styles: `
    ul {
      display: grid;
      gap: 0.875rem;
      margin: 0;
      padding: 0;
      list-style: none;
    }
    li ul {
      margin-inline-start: min(0.75rem, 1vw);
      padding-inline-start: min(1rem, 2vw);
      border-inline-start: 2px solid var(--mat-sys-outline-variant);
    }
    .field-row > app-text-field {
      flex-basis: 13rem;
      max-width: none;
    }
    .field-row > .buttons {
      display: flex;
      flex: 0 0 7.5rem;
      align-items: center;
      min-height: var(--mat-form-field-container-height);
    }
  `,
})
export class FinancialListFormComponent {
  readonly #dialogs = injectDialogs();
  readonly #notices = inject(NoticeService);
  readonly #router = inject(Router);
  readonly #service = inject(FinancialListsService);

  /** 0 for a new list. */
  readonly financiallisttypeId = input.required<number>();

  protected readonly listAddress = '/main/invoices/financial-lists/view';
  protected readonly statuses = [
    { value: '1', text: 'Yes' },
    { value: '0', text: 'No' },
  ];

  /**
   * Starts with one empty row, just as `itemsDraft` opens a list without items.
   */
  readonly form = new FormGroup({ listName: required(), listItems: new FormArray([itemRow()]) });
  readonly editor = new Editor({
    form: this.form,
    derived: ['listItems'],
    drafts: [itemsDraft(this.form.controls.listItems)],
    // Supplies the name alone, because the draft above fills `listItems`.
    values: ({ listDetails }: FinancialListFormData) => ({ listName: listDetails?.financiallisttypename }),
    // A new list has the id 0, so there is nothing to load.
    load: () => (this.financiallisttypeId() ? this.#service.getListFormData(this.financiallisttypeId()) : undefined),
    // `saveCustomFinancialList` reads the version from the object it gets, so the values are
    // combined with the stored data. The id is added because the form has no control for it. The
    // cast hides mismatches from the compiler, so change the form and `SavedFinancialList`
    // together.
    save: (values, stored) =>
      this.#service.saveCustomFinancialList(
        basedOn(stored, {
          ...values,
          financiallisttypeId: this.financiallisttypeId(),
        } as SavedFinancialList),
      ),
    saved: ({ financiallisttypeId }) => this.#saved(financiallisttypeId),
  });
  protected readonly fields = followedControls(this.form);

  protected add(rows: FormArray<ItemRow>): void {
    // The new row has the item id 0, which marks it as not yet stored.
    rows.push(itemRow());
  }

  /** Deletes a stored item immediately. If the server refuses, the item appears again. */
  protected async remove(rows: FormArray<ItemRow>, row: ItemRow): Promise<void> {
    const { financiallistId, name } = row.getRawValue();
    // A row that isn't stored is removed without a question or a request.
    if (financiallistId && !(await this.#dialogs.confirm({ message: `Delete "${name}"?` }))) return;
    const index = rows.controls.indexOf(row);
    // While the question was open, a save may have replaced the rows of the form.
    if (index < 0) return;
    // The row disappears before the server answers. `row` and `index` are kept to restore it after
    // a failure.
    rows.removeAt(index);
    if (!financiallistId) return;
    this.#service
      .deleteFinancialListItem({ financiallistId, financiallisttypeId: this.financiallisttypeId() })
      .subscribe({
        next: () => void this.#notices.show('List Item Deleted!'),
        error: (failure: unknown) => {
          // The same row object returns to its former index, together with its sub-items.
          rows.insert(index, row);
          this.#notices.failed(failure);
        },
      });
  }

  #saved(newId = 0): void {
    void this.#notices.show('List Saved!');
    // An existing list keeps its id: 12 stays 12. For a new list, 0 gives way to the id from the
    // reply, such as 31. `replaceUrl` replaces the form's entry in the history, so going back
    // doesn't lead to the form again.
    void this.#router.navigate([this.listAddress, this.financiallisttypeId() || newId], { replaceUrl: true });
  }
}
