/*
 * Lists the additional-info labels in groups, lets the user search and reorder them, and opens the
 * form of the chosen one. The `labels` input is sorted, passed through `Ordering` and `ListView`,
 * and then grouped into cards. After a move or a save, the complete new list is emitted through
 * `changed`, and the sorted rows are computed again when it comes back through the input.
 */
import { Component, computed, inject, input, output, viewChild } from '@angular/core';
import { map, tap } from 'rxjs';

import { withRows } from '../../core/requests/loaded-list';
import { versionOf } from '../../core/requests/version.model';
import { LabelAdminService } from '../../labels/label-admin.service';
import type { Label } from '../../labels/label.model';
import { TakesFocusDirective } from '../../shared/fields/takes-focus.directive';
import { byText } from '../../shared/lists/by-text';
import { contains, ListView } from '../../shared/lists/list-view';
import { orderParts } from '../../shared/lists/orderable';
import { type Move, Ordering } from '../../shared/lists/ordering';
import { EmptyStateComponent } from '../../shared/page/empty-state.component';
import { changedCards, groupEntries, groupLabels, type LabelCard, labelMoved } from '../label-cards';
import { ChosenEntry, withSaved } from './chosen-entry';
import { DescribingLabelFormComponent } from './describing-label-form.component';
import { EntryPanesComponent } from './entry-panes.component';
import { EntryComponent } from './entry.component';

/** Sorts the groups by the first name in each, and the labels of a group by their order and then by name. */
const inOrder = (labels: readonly Label[]): Label[] =>
  groupLabels([...labels].sort(byText(({ tagName }) => tagName))).flatMap((card) =>
    card.labels.sort((a, b) => Number(a.order) - Number(b.order) || 0),
  );

/** The additional-info labels of a list of buildings. They are the fields that each building has. */
@Component({
  selector: 'app-describing-labels',
  imports: [
    DescribingLabelFormComponent,
    EmptyStateComponent,
    EntryComponent,
    EntryPanesComponent,
    orderParts,
    TakesFocusDirective,
  ],
  templateUrl: './describing-labels.component.html',
  styleUrl: './describing-labels.component.scss',
})
export class DescribingLabelsComponent {
  readonly #service = inject(LabelAdminService);

  readonly parentTag = input.required<number>();
  readonly labels = input.required<Label[]>();
  readonly changed = output<Label[]>();
  readonly updated = output<Label>();

  readonly form = viewChild(DescribingLabelFormComponent);
  readonly #sorted = computed(() => inOrder(this.labels()));
  readonly #order = new Ordering<Label>(
    {
      ...withRows(this.#service.customList, this.#sorted),
      // The newest labels are sorted in the same way as the shown ones, so that positions in the
      // two lists can be compared.
      newest: () =>
        this.#service.getNewestLabel(this.parentTag()).pipe(map((parent) => inOrder(parent?.additionalInfo ?? []))),
    },
    { id: 'tagId' },
  );
  readonly list = new ListView(this.#order, {
    filter: { search: '' },
    fits: ({ tagName }, { search }) => contains(search, tagName),
  });
  /**
   * Grouped from the filtered rows, so the cards follow the search text as well as the order.
   */
  readonly cards = computed(() => groupLabels(this.list.rows()));
  readonly chosen = new ChosenEntry<Partial<Label>>(() => this.form()?.editor);

  move(target: LabelCard, move: Move<Label>): void {
    const { row } = move;
    this.#order.change({
      row,
      step: labelMoved(target, move),
      // Only the entries of the cards that the move changed are sent, in reverse order of the
      // cards, with the version taken from the rows before the move. When the request has
      // succeeded, each label gets its index as its order. The numbers run on across groups:
      // groups of two and three labels get 0 to 1 and 2 to 4. That is enough for `inOrder`, which
      // compares orders only within a group.
      save: (rows, before) =>
        this.#service
          .saveLabelOrder(changedCards(rows, before, row).reverse().flatMap(groupEntries), versionOf(before))
          .pipe(tap(() => this.changed.emit(rows.map((label, order) => ({ ...label, order }))))),
    });
  }

  /**
   * Emits the single label and then the whole list with that label in it, both while the form is
   * still open. Clearing the choice comes last.
   */
  saved(label: Label): void {
    this.updated.emit(label);
    this.changed.emit(withSaved(this.labels(), label, 'tagId'));
    this.chosen.clear();
  }
}
