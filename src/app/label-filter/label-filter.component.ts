import { Component, inject, input, type OnChanges, type OnDestroy, signal, type SimpleChanges } from '@angular/core';
import { takeUntilDestroyed, toObservable, toSignal } from '@angular/core/rxjs-interop';
import { ControlContainer, type FormGroup } from '@angular/forms';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatTooltip } from '@angular/material/tooltip';
import { skip } from 'rxjs';

import { UsersService } from '../core/users.service';
import { type Label, ModuleId } from '../labels/label.model';
import { byText } from '../shared/lists/by-text';
import { injectNarrowScreen } from '../shared/page/narrow-screen';
import { FilterRowForm } from './filter-row-form';
import { LabelFilterRowComponent } from './label-filter-row.component';
import type { LabelFilter, LabelFilterRow } from './label-filter.model';

/**
 * The part of a form in which a label filter is put together. It edits the given filter in place; its controls are
 * controls of the form around it, which is invalid while a row lacks something.
 */
@Component({
  selector: 'label-filter',
  imports: [LabelFilterRowComponent, MatIcon, MatIconButton, MatTooltip],
  templateUrl: './label-filter.component.html',
  styleUrl: './label-filter.component.scss',
})
export class LabelFilterComponent implements OnChanges, OnDestroy {
  readonly #form = inject(ControlContainer, { optional: true });
  readonly #users = inject(UsersService);

  readonly labelFilter = input<LabelFilter | null>();
  /** The labels to choose from. */
  readonly tags = input<Label[]>([]);
  /** The kind of entity that is filtered; stays when it is left out. */
  readonly moduleTypeId = input<number | string | null>();
  /** Keeps several filters in one form apart. */
  readonly nameSuffix = input<string | number>('');
  readonly noLabel = input(false);

  readonly tooNarrow = injectNarrowScreen(650);
  readonly users = toSignal(this.#users.userList, { requireSync: true });
  readonly labels = signal<Label[]>([]);
  readonly rows = signal<FilterRowForm[]>([]);
  #filter: LabelFilter = {};

  constructor() {
    this.#users.get();
    // On a narrow window there are no controls, and the rows stay as they are.
    toObservable(this.tooNarrow)
      .pipe(skip(1), takeUntilDestroyed())
      .subscribe(() => this.#show());
  }

  /** Not an effect: the form has to know its controls before the host reads whether it is valid. */
  ngOnChanges({ labelFilter, tags }: SimpleChanges): void {
    if (tags && this.tags().length) {
      this.labels.set([...this.tags()].sort(byText(({ tagName }) => tagName)));
      for (const row of this.rows()) row.bind();
    }
    if (!labelFilter) return;
    this.#filter = this.labelFilter() ?? {};
    this.#filter.labels ??= [];
    this.#show();
  }

  ngOnDestroy(): void {
    this.#leaveForm();
  }

  add(): void {
    const rows = this.#filter.labels ?? [];
    const row: LabelFilterRow = rows.length ? { connectorId: 1 } : {};
    this.#filter.labels = [...rows, row];
    this.rows.update((shown) => [...shown, this.#rowForm(row, shown.length)]);
  }

  remove(): void {
    this.rows().at(-1)?.leave();
    this.rows.update((shown) => shown.slice(0, -1));
    this.#filter.labels = this.#filter.labels?.slice(0, -1) ?? [];
  }

  #show(): void {
    this.#leaveForm();
    this.rows.set(this.tooNarrow() ? [] : (this.#filter.labels ?? []).map((row, index) => this.#rowForm(row, index)));
  }

  #rowForm(row: LabelFilterRow, index: number): FilterRowForm {
    return new FilterRowForm(row, index, {
      labels: this.labels,
      moduleId: () => Number(this.moduleTypeId() || ModuleId.stay),
      form: (this.#form?.control as FormGroup | null | undefined) ?? null,
      nameSuffix: String(this.nameSuffix()),
    });
  }

  #leaveForm(): void {
    for (const row of this.rows()) row.leave();
  }
}
