import { Component, inject, input, type OnChanges, type OnDestroy, signal, type SimpleChanges } from '@angular/core';
import { takeUntilDestroyed, toObservable, toSignal } from '@angular/core/rxjs-interop';
import { ControlContainer, type FormGroup } from '@angular/forms';
import { skip } from 'rxjs';

import { UsersService } from '../core/users.service';
import { type Label, ModuleId } from '../labels/label.model';
import { byText } from '../shared/lists/by-text';
import { buttonParts } from '../shared/page/button-parts';
import { injectNarrowScreen } from '../shared/page/narrow-screen';
import { FilterRowForm } from './filter-row-form';
import { LabelFilterRowComponent } from './label-filter-row.component';
import type { LabelFilter, LabelFilterRow } from './label-filter.model';

/**
 * The editor of a label filter, as a part of a form. It changes the given filter object directly. Its controls are added to the
 * surrounding form, which is invalid while a row is incomplete.
 */
@Component({
  selector: 'label-filter',
  imports: [buttonParts, LabelFilterRowComponent],
  templateUrl: './label-filter.component.html',
  styleUrl: './label-filter.component.scss',
})
export class LabelFilterComponent implements OnChanges, OnDestroy {
  readonly #form = inject(ControlContainer, { optional: true });
  readonly #users = inject(UsersService);

  readonly labelFilter = input<LabelFilter | null>();
  /** The labels to choose from. */
  readonly tags = input<Label[]>([]);
  /** The type of record that is filtered. The default is stays. */
  readonly moduleTypeId = input<number | string | null>();
  /** Added to the names of the controls, if a form contains several filters. */
  readonly nameSuffix = input<string | number>('');
  readonly noLabel = input(false);

  readonly tooNarrow = injectNarrowScreen(650);
  readonly users = toSignal(this.#users.userList, { requireSync: true });
  readonly labels = signal<Label[]>([]);
  readonly rows = signal<FilterRowForm[]>([]);
  #filter: LabelFilter = {};

  constructor() {
    this.#users.get();
    // On narrow screens, the filter has no controls and can't be changed.
    toObservable(this.tooNarrow)
      .pipe(skip(1), takeUntilDestroyed())
      .subscribe(() => this.#show());
  }

  /** Not an effect, because effects run too late: the form needs the controls before the parent checks whether it is valid. */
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
