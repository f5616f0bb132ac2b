import { Component, computed, effect, inject, input, output, signal, untracked } from '@angular/core';

import { failureText } from '../core/notices/failure-text';
import { type ListSource, LoadedList } from '../core/requests/loaded-list';
import { LoginService } from '../core/session/login.service';
import { Picker } from '../shared/pickers/picker';
import { PickerComponent } from '../shared/pickers/picker.component';
import { FindRecordsService, type FoundStay } from './find-records.service';

/** A picker for a stay. The server searches by a part of the name, the room number or the confirmation number. */
@Component({
  selector: 'app-guest-select',
  imports: [PickerComponent],
  template: `
    <app-picker
      noneText="--"
      icon="person"
      [picker]="this"
      [label]="placeholder()"
      [hint]="hint()"
      [link]="opensStays && '/main/records/guest/' + row()?.value"
    />
  `,
})
export class GuestSelectComponent extends Picker<FoundStay> {
  readonly #find = inject(FindRecordsService);
  protected readonly opensStays = inject(LoginService).may('recordManager');

  /** The label of the field. */
  readonly placeholder = input('');
  readonly hint = input('');
  /**
   * Which stays are searched: "expenses" all, also past ones; "guests" present and future ones; "records" present and future
   * ones without a master stay.
   */
  readonly searchObserverType = input<'expenses' | 'guests' | 'records' | ''>('expenses');
  /** These two limit the search if the type is "expenses". */
  readonly customerTabletId = input<number | null>();
  readonly buildingId = input<number | null>();
  readonly selectGuest = output<FoundStay>();

  readonly #sought = signal('');
  readonly #found = new LoadedList((text: string) => {
    const type = this.searchObserverType() || 'expenses';
    return type === 'expenses'
      ? this.#find.searchAnytime(text, { customerTabletId: this.customerTabletId(), buildingId: this.buildingId() })
      : this.#find.guestSearch(text, type === 'records');
  });
  /** The error text if the name of the chosen stay couldn't be loaded. */
  readonly #unnamed = signal('');
  readonly #attempt = signal(0);

  readonly list: ListSource<FoundStay> = {
    rows: this.#found.rows,
    loading: () => Boolean(this.#sought()) && this.#found.loading(),
    failure: () => (this.typed() ? this.#found.failure() : this.#unnamed()),
    retry: () => (this.typed() ? this.#found.retry() : this.#attempt.update((attempt) => attempt + 1)),
  };

  constructor() {
    super();
    const written = computed(() => Number(this.value()) || 0);
    effect((onCleanup) => {
      const id = written();
      this.#attempt();
      this.#unnamed.set('');
      if (!id || untracked(this.row)) return;
      const request = this.#find.foundStay(id).subscribe({
        next: (stay) => stay && this.remember(stay),
        error: (failure: unknown) => this.#unnamed.set(failureText(failure)),
      });
      onCleanup(() => request.unsubscribe());
    });
  }

  /**
   * The search text is added to the words, because the server also finds stays by words that aren't in their label. Otherwise
   * the picker would hide these results.
   */
  protected choiceOf({ value, label }: FoundStay) {
    return { id: value, text: label, words: `${this.#sought()} ${label}` };
  }

  protected override search(text: string): void {
    this.#sought.set(text);
    this.#found.load(text);
  }

  protected override picked(stay: FoundStay | null): void {
    if (stay) this.selectGuest.emit(stay);
  }
}
