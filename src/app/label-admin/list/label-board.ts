import { computed, inject } from '@angular/core';
import { type Observable, tap } from 'rxjs';

import { versionOf } from '../../core/requests/version.model';
import { LabelAdminService } from '../../labels/label-admin.service';
import type { Label, LabelGroup } from '../../labels/label.model';
import { contains, ListView } from '../../shared/lists/list-view';
import { type Move, Ordering } from '../../shared/lists/ordering';
import {
  cardMoved,
  changedCards,
  groupEntries,
  groupLabels,
  type LabelCard,
  labelMoved,
  orderEntries,
} from '../label-cards';

/** The customer's labels, on a card for each group. Two pages use it to show and reorder them. */
export class LabelBoard {
  readonly #service = inject(LabelAdminService);
  readonly #reloads: boolean;
  readonly #order = new Ordering<Label>(this.#service.customList, { id: 'tagId' });

  /** The labels as the user has filtered them. `modules` is null if all types of record are selected. */
  readonly list = new ListView(this.#order, {
    filter: { text: '', modules: null as number[] | null },
    atOnce: 25,
    fits: ({ tagName, moduleId }, { text, modules }) =>
      contains(text, tagName) && (!modules || moduleId.some((module) => modules.includes(module))),
  });
  readonly cards = computed(() => groupLabels(this.list.rows()));
  /** The rendered cards, each with its rendered labels. */
  readonly drawn = computed(() => {
    const shown = new Set(this.list.shown());
    return this.cards()
      .map((card) => ({ card, labels: card.labels.filter((label) => shown.has(label)) }))
      .filter(({ labels }) => labels.length);
  });
  readonly fixed = computed(() => this.list.filter.text() !== '');

  /** With `reloads`, the labels are loaded again whenever a new order was saved. */
  constructor({ reloads = false } = {}) {
    this.#reloads = reloads;
    this.#service.getCustomLabels();
    this.#service.getLabelMeta();
    this.#service.getLabelGroups();
  }

  move(target: LabelCard, move: Move<Label>): void {
    this.#change(move.row, labelMoved(target, move), (rows, before) => {
      const cards = changedCards(rows, before, move.row);
      return this.#service.saveLabelOrder(
        cards.flatMap(cards.length === 1 ? orderEntries : groupEntries),
        versionOf(before),
      );
    });
  }

  moveToTop(card: LabelCard, row: Label): void {
    if (card.labels[0] !== row) this.move(card, { row, shown: [row, ...card.labels.filter((label) => label !== row)] });
  }

  /** Moves a label to the end of another group. If the group is empty, it gets a card. */
  moveToGroup({ tagGroupId, tagGroupName }: LabelGroup | LabelCard, row: Label): void {
    const card = this.cards().find((card) => card.tagGroupId === tagGroupId) ?? {
      tagGroupId,
      tagGroupName,
      labels: [],
    };
    this.move(card, { row, shown: [...card.labels.filter((label) => label !== row), row] });
  }

  orderGroup(from: number, to: number): void {
    const row = this.cards()[from]!;
    const step = cardMoved({ row, shown: this.cards().toSpliced(from, 1).toSpliced(to, 0, row) });
    this.#change(undefined, step, (rows, before) =>
      this.#service
        .reorderTagGroups(
          groupLabels(rows).map(({ tagGroupId }) => ({ tagGroupId })),
          versionOf(before),
        )
        .pipe(tap(() => this.#service.groupList.load())),
    );
  }

  #change(
    row: Label | undefined,
    step: (labels: Label[]) => Label[],
    send: (rows: Label[], before: Label[]) => Observable<unknown>,
  ): void {
    const stored = () => this.#reloads && this.#service.getCustomLabels(true);
    this.#order.change({
      row,
      step,
      save: (rows, before) => send(rows, before).pipe(tap({ complete: stored })),
    });
  }
}
