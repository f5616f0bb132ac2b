/*
 * Lets the user choose the customers a room is shared with and saves after a choice. The room's id
 * loads a single info record, which supplies both the options and the stored selection. An effect
 * copies that selection into the control. Saving fetches the record again, merges the user's
 * changes into it, sends the result and keeps it as the new stored record, so the effect then
 * shows the merged selection.
 */
import { Component, computed, effect, inject, input } from '@angular/core';
import { map, switchMap } from 'rxjs';

import { LoadedList, withRows } from '../../core/loaded-list';
import { withTicks } from '../../core/newest';
import { NoticeService } from '../../core/notices/notice.service';
import { preset } from '../../shared/forms/controls';
import { SelectFieldComponent } from '../../shared/forms/select-field.component';
import { BuildingService } from '../building.service';

/** With whom one room is shared; each change is saved at once. */
@Component({
  selector: 'app-room-sharing',
  imports: [SelectFieldComponent],
  template: `
    @if (customers.rows().length || customers.failure()) {
      <app-select-field
        multiple
        label="Share with customer"
        optionValue="customerId"
        optionText="customerName"
        [control]="shared"
        [options]="customers"
        (chosen)="save()"
      />
    }
  `,
  styles: 'app-select-field { width: 12.5rem; margin-block: 0.375rem; }',
})
export class RoomSharingComponent {
  readonly #notices = inject(NoticeService);
  readonly #service = inject(BuildingService);

  readonly roomId = input.required<number>();

  /** Its one row is what is stored. */
  readonly #info = new LoadedList((id: number) => this.#service.getSharingCustomerInfo(id).pipe(map((info) => [info])));
  readonly #stored = computed(() => this.#info.rows()[0]);
  protected readonly customers = withRows(this.#info, () => this.#stored()?.allDestinationCustomer ?? []);
  protected readonly shared = preset<number[]>([]);

  constructor() {
    effect(() => this.#info.load(this.roomId()));
    // Runs again when the stored record changes, so the control follows a load, another room and a
    // finished save.
    effect(() => this.#showStored());
  }

  /** Sends what the user has changed over the newest list: a colleague may have ended a sharing since. */
  protected save(): void {
    // Both lists are read before the request starts, because their difference is what the user
    // changed: [1, 2] before and [1, 3] chosen means that 2 was cleared and 3 was ticked.
    const [before, chosen] = [this.#stored()?.roomSharedCustomer ?? [], this.shared.value];
    const request = this.#service.getSharingCustomerInfo(this.roomId()).pipe(
      map((info) => ({ ...info, roomSharedCustomer: withTicks(info.roomSharedCustomer ?? [], before, chosen) })),
      switchMap((info) =>
        this.#service.updateRoomSharing(info.roomSharedCustomer, this.roomId()).pipe(map(() => info)),
      ),
    );
    request.subscribe({
      next: (info) => {
        this.#info.set([info]);
        void this.#notices.show('Room sharing updated.');
      },
      error: (failure: unknown) => {
        // The stored record is unchanged after a failure, so this puts back the selection from
        // before the choice.
        this.#showStored();
        this.#notices.failed(failure);
      },
    });
  }

  #showStored(): void {
    this.shared.setValue(this.#stored()?.roomSharedCustomer ?? []);
  }
}
