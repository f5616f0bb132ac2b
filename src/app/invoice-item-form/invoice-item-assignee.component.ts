import { booleanAttribute, Component, computed, effect, inject, input, output, signal, untracked } from '@angular/core';
import { map, type Observable, tap } from 'rxjs';

import { AppServerService } from '../core/requests/app-server.service';
import { type ListSource, LoadedList } from '../core/requests/loaded-list';
import { LoginService } from '../core/session/login.service';
import { FindRecordsService, type FoundStay } from '../records/find-records.service';
import { Picker } from '../shared/pickers/picker';
import { PickerComponent } from '../shared/pickers/picker.component';

/** Selects the stay to which something is billed. Before the user types, it offers the stays related to `selfId`. */
@Component({
  selector: 'app-invoice-item-assignee',
  imports: [PickerComponent],
  template: `<app-picker offersAll label="Assigned Record" noneText="None" [picker]="this" />`,
})
export class InvoiceItemAssigneeComponent extends Picker<FoundStay> {
  readonly #appServer = inject(AppServerService);
  readonly #find = inject(FindRecordsService);
  readonly #login = inject(LoginService);

  /** The stay on whose page this field is shown. */
  readonly selfId = input<string | number | null>();
  /** Selects the first related stay if the field is empty, also after the form was reset. */
  readonly startWithDefault = input(false, { transform: booleanAttribute });
  readonly assigneeUpdated = output<{ customerguestinstanceId: number; guestName: string }>();

  readonly #sought = signal('');
  readonly #found = new LoadedList((text: string) => this.#find.guestSearch(text.toLowerCase()));
  readonly #around = new LoadedList((id: number) => this.#defaultRecords(id));
  /** Loads the stay's name for a value that the form has set. */
  readonly #written = new LoadedList((id: number) =>
    this.#defaultRecords(id).pipe(
      map((stays) => stays.filter(({ value }) => Number(value) === id)),
      tap(([stay]) => stay && this.remember(stay)),
    ),
  );

  readonly list: ListSource<FoundStay> = {
    rows: () => (this.typed() ? this.#found : this.#around).rows(),
    loading: () => Boolean(this.typed() && this.#sought()) && this.#found.loading(),
    failure: () => (this.typed() ? this.#found.failure() : this.#written.failure() || this.#around.failure()),
    retry: () => [this.#found, this.#written, this.#around].forEach((list) => list.failure() && list.retry()),
  };

  constructor() {
    super();
    const [self, written] = [computed(() => Number(this.selfId()) || 0), computed(() => Number(this.value()) || 0)];
    effect(() => (self() ? this.#around.load(self()) : untracked(() => this.#around.clear())));
    effect(() => {
      if (written() && !untracked(this.row)) this.#written.load(written());
    });
    effect(() => {
      const [first] = this.#around.rows();
      const isUntouched = !this.value() && !this.typed() && !this.changedByUser();
      if (first && this.startWithDefault() && isUntouched) untracked(() => this.choose(first));
    });
  }

  /**
   * The server also finds stays by words that the label doesn't contain. The search text is added, so that they aren't hidden.
   */
  protected choiceOf({ value, label }: FoundStay) {
    return { id: value, text: label, words: `${this.#sought()} ${label}` };
  }

  protected override search(text: string): void {
    this.#sought.set(text);
    this.#found.load(text);
  }

  protected override picked(stay: FoundStay | null): void {
    if (stay) this.assigneeUpdated.emit({ customerguestinstanceId: stay.value, guestName: stay.label });
  }

  #defaultRecords(id: number): Observable<FoundStay[]> {
    const path = `/guest/search/${this.#login.user.customerId}/ /?assignedguestinstanceId=${id}&anytime=true`;
    return this.#appServer.getURL(path);
  }
}
