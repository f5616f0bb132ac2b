/*
 * Loads the upgrade offers for the chosen room type and loyalty status and pairs each with a small
 * price form. A price is saved either for one offer or for all offers in the list, and both ways
 * end in the same step, which resets the forms concerned to the saved price. The forms are kept by
 * offer id, apart from the loaded rows, so they outlast a reload of the list.
 */
import { Component, computed, inject } from '@angular/core';
import { FormControl, FormGroup, type FormGroupDirective, Validators } from '@angular/forms';

import { NoticeService } from '../../core/notices/notice.service';
import { LoadedList, withRows } from '../../core/requests/loaded-list';
import { TranslationService } from '../../core/translation.service';
import { GuestsService } from '../../records/guests.service';
import type { RoomUpgradeOffer } from '../../rooms/room.model';
import { RoomsService } from '../../rooms/rooms.service';
import { injectDialog } from '../../shared/dialogs/dialog';
import { optional, required } from '../../shared/forms/controls';
import { formParts } from '../../shared/forms/form-parts';
import { ListStateComponent } from '../../shared/lists/list-state.component';
import { amountFormat } from '../../shared/money/amount-rules';

/**
 * Shared by the single prices and the common price. Validators.min accepts an empty field, so only
 * the common price, which is also required, has to be filled in.
 */
const priceRules = [Validators.min(0), amountFormat()];

/** Edits the prices of room upgrades, one by one or all listed ones at once. */
@Component({
  selector: 'app-room-upgrade-popup',
  imports: [formParts, ListStateComponent],
  templateUrl: './room-upgrade-popup.dialog.html',
  styleUrl: './room-upgrade-popup.dialog.scss',
})
export class RoomUpgradePopupComponent {
  readonly #guests = inject(GuestsService);
  readonly #notices = inject(NoticeService);
  readonly #rooms = inject(RoomsService);
  readonly #words = inject(TranslationService).items;
  readonly dialog = injectDialog();

  /**
   * The fallback also applies if the customer's word is an empty string.
   */
  protected readonly roomWord = this.#words['roomAlt'] || 'Room';
  protected readonly loyaltyWord = this.#words['loyaltyAlt'] || 'Loyalty';
  protected readonly roomTypes = withRows(
    this.#rooms.roomTypeList,
    computed(() => [
      { value: 'ALL', text: 'All' },
      ...this.#rooms.obj.roomTypes.map(({ roomTypeId, roomTypeName }) => ({ value: roomTypeId, text: roomTypeName })),
    ]),
  );
  /**
   * The loyalty statuses may not be there yet, in which case only the two fixed choices are
   * offered.
   */
  protected readonly loyalties = withRows(
    this.#guests.filterMetaList,
    computed(() => [
      { value: 'NONE', text: 'None' },
      { value: 'ALL', text: 'All' },
      ...(this.#guests.filterMeta.loyalty ?? []).map((status) => ({
        value: status.loyaltyStatusId,
        text: status.loyaltyStatusDescription,
      })),
    ]),
  );

  readonly roomTypeFilter = optional<string | number>();
  readonly loyaltyFilter = optional<string | number>();
  readonly all = new FormGroup({ nightlyUpgradeRateAll: required<number>(...priceRules) });
  /**
   * The filters are read inside the function, so a load uses their current values. An empty filter
   * is null and is passed as undefined.
   */
  readonly roomUpgrades = new LoadedList(() =>
    this.#rooms.roomUpgrades(this.loyaltyFilter.value ?? undefined, this.roomTypeFilter.value ?? undefined),
  );

  /** The form of each offer, by its id. So an unsaved price is kept when the filter changes. */
  readonly #forms = new Map<number, ReturnType<typeof priceForm>>();
  protected readonly lines = computed(() =>
    this.roomUpgrades.rows().map((offer) => ({ offer, form: this.#formOf(offer) })),
  );

  constructor() {
    this.#rooms.get();
    this.#guests.getGuestFilterMetaData();
    this.getUpgrades();
  }

  getUpgrades(): void {
    // The filters don't count as unsaved input, so closing the dialog doesn't ask about them.
    this.roomTypeFilter.markAsPristine();
    this.loyaltyFilter.markAsPristine();
    // Clears the list at once, so that "Update All" can't change the offers of the former filter.
    this.roomUpgrades.clear();
    this.roomUpgrades.load();
  }

  /**
   * Sends the whole offer with the rate from its form. A rate of -5 stops here and shows its
   * error; if the request fails, the input stays as typed.
   */
  upgrade(offer: RoomUpgradeOffer): void {
    const form = this.#formOf(offer);
    form.markAllAsTouched();
    if (form.invalid) return;
    const nightlyUpgradeRate = form.controls.rate.value;
    this.#rooms.setRoomUpgrade({ ...offer, nightlyUpgradeRate }).subscribe({
      next: () => this.#saved([offer.lnkRoomTypeId], nightlyUpgradeRate, 'Room Upgrades Updated'),
      error: (failure: unknown) => this.#notices.failed(failure),
    });
  }

  upgradeAll(sent: FormGroupDirective): void {
    this.all.markAllAsTouched();
    if (this.all.invalid) return;
    // The ids are collected before the request, so the forms reset afterwards are those of the
    // offers sent, even if the filter has changed meanwhile.
    const upgrades = this.roomUpgrades.rows().map(({ lnkRoomTypeId }) => lnkRoomTypeId);
    // Can't be null, because the control is required and the form has just been found valid.
    const rate = this.all.controls.nightlyUpgradeRateAll.value!;
    this.#rooms.setRoomUpgradeAll({ upgrades, rate }).subscribe({
      next: () => {
        // Also clears the submitted state, which a plain reset of the group would leave, so the
        // emptied required field doesn't show an error.
        sent.resetForm();
        this.#saved(upgrades, rate, 'All Room Upgrades Updated');
      },
      error: (failure: unknown) => this.#notices.failed(failure),
    });
  }

  #saved(ids: number[], rate: number | null, notice: string): void {
    // After a common rate of 20 for the offers 4 and 9, both forms hold 20 and are pristine, so
    // they no longer count as unsaved. An id without a form is skipped.
    for (const id of ids) this.#forms.get(id)?.reset({ rate });
    void this.#notices.show(notice);
  }

  /**
   * The offer's rate only fills a form when it is created. Later calls with the same id return
   * that form with whatever it holds.
   */
  #formOf({ lnkRoomTypeId, nightlyUpgradeRate }: RoomUpgradeOffer) {
    if (!this.#forms.has(lnkRoomTypeId)) this.#forms.set(lnkRoomTypeId, priceForm(nightlyUpgradeRate));
    return this.#forms.get(lnkRoomTypeId)!;
  }
}

const priceForm = (rate: number | null) => new FormGroup({ rate: new FormControl(rate, priceRules) });
