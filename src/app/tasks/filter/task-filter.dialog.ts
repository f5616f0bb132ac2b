import { Component, inject, signal } from '@angular/core';
import { FormGroup, Validators } from '@angular/forms';
import { map, type Observable, of, tap } from 'rxjs';

import { LoadedList } from '../../core/requests/loaded-list';
import { bracketProblem } from '../../label-filter/label-filter.model';
import { injectDialog } from '../../shared/dialogs/dialog';
import { optional, preset } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { storeTaskFilter } from './stored-task-filter';
import { TaskFilterComponent } from './task-filter.component';
import type { SavedTaskFilter, TaskFilter } from './task-filter.model';
import { TaskFilterService } from './task-filter.service';

/**
 * Edits a copy of the stored task filter, which can also be saved under a name. It returns true when the filter has been
 * stored.
 */
@Component({
  selector: 'app-task-filter-dialog',
  imports: [formParts, TaskFilterComponent],
  templateUrl: './task-filter.dialog.html',
  styles: `
    .field-row {
      flex-wrap: nowrap;
    }
    @media (width <= 40.625em) {
      .more {
        display: none;
      }
      button:has(.more) > mat-icon {
        margin: 0;
      }
    }
  `,
})
export class TaskFilterDialog {
  readonly #service = inject(TaskFilterService);
  readonly dialog = injectDialog<TaskFilter, boolean>();

  /** `started` is the filter with which the form was filled, `taskFilter` is its present state. */
  protected readonly started = signal(this.dialog.data);
  protected readonly taskFilter = signal(this.dialog.data);
  protected readonly selectedFilterId = optional<number>();
  protected readonly taskFilterList = new LoadedList(() =>
    this.#service.getTaskFilters().pipe(tap((saved) => this.#showNamed(saved))),
  );

  protected readonly taskFilterName = preset('', Validators.maxLength(100));
  protected readonly form = new FormGroup({ taskFilterName: this.taskFilterName });
  protected readonly editor = new Editor({
    form: this.form,
    problem: () => bracketProblem(this.taskFilter().labels ?? []),
    save: () => this.#saved(),
    saved: (filter) => storeTaskFilter(filter).then(() => this.dialog.close(true)),
  });
  #byName = false;

  constructor() {
    this.taskFilterList.load();
  }

  protected loadFilter(saved = this.taskFilterList.rows()): void {
    const id = this.selectedFilterId.value;
    const chosen = saved.find(({ lnksavedguestfilterId }) => lnksavedguestfilterId === id);
    if (!chosen) return this.resetFilters();
    this.#edit({ ...chosen.savedguestfilterobject, selectedFilterId: id }, chosen.savedguestfiltername);
  }

  protected resetFilters(): void {
    this.selectedFilterId.reset();
    this.#edit({}, '');
  }

  protected async saveFilter(): Promise<void> {
    const name = this.taskFilterName.value.trim();
    const isTaken = this.taskFilterList.rows().some(({ savedguestfiltername }) => savedguestfiltername === name);
    if (isTaken && !this.selectedFilterId.value) this.taskFilterName.setErrors({ taken: true });
    this.#byName = true;
    await this.editor.save();
    this.#byName = false;
  }

  /** Returns the filter for the list. If it has a name, it is first saved on the server. */
  #saved(): Observable<TaskFilter> {
    if (!this.#byName) return of(this.taskFilter());
    const id = this.selectedFilterId.value;
    const filter = { ...this.taskFilter(), selectedFilterId: id };
    return this.#service.saveTaskFilter(filter, this.taskFilterName.value.trim(), id).pipe(map(() => filter));
  }

  /**
   * Shows the newest version of the saved filter on which the stored one is based, unless the user has already edited the form.
   */
  #showNamed(saved: SavedTaskFilter[]): void {
    const id = this.started().selectedFilterId;
    if (!id || !saved.some(({ lnksavedguestfilterId }) => lnksavedguestfilterId === id)) return;
    this.selectedFilterId.setValue(id);
    if (this.form.pristine) this.loadFilter(saved);
  }

  #edit(filter: TaskFilter, name: string): void {
    this.started.set(filter);
    this.taskFilter.set(filter);
    this.taskFilterName.reset(name);
  }
}
