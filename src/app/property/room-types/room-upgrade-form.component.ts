/*
 * Shows one upgrade from a room type as an editable row, or an empty row that adds one. Whether
 * `upgrade` is given decides the visible fields, the enabled controls and the request that `save`
 * returns. When adding, the chosen loyalty status narrows the target room types, and an effect
 * clears a target that is no longer among them. Saving runs through the `Editor`, whereas deleting
 * goes through a confirmation dialog and its own request. The lists are read from
 * `RoomTypesService` and are not loaded here.
 */
import { Component, computed, effect, inject, input, type OnInit } from '@angular/core';
import { FormGroup, Validators } from '@angular/forms';

import { NoticeService } from '../../core/notices/notice.service';
import { withRows } from '../../core/requests/loaded-list';
import { TranslationService } from '../../core/translation.service';
import { RoomTypesService } from '../../rooms/room-types.service';
import type { RoomUpgradeOffer } from '../../rooms/room.model';
import { injectDialogs } from '../../shared/dialogs/dialogs';
import { required } from '../../shared/forms/controls';
import { shownRow } from '../../shared/forms/edited-row';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';

/** The value that stands for "all other guests" in the list of loyalty statuses. */
const allOther = '0';

/** An upgrade from a room type. Without `upgrade`, it is the row that adds a new one. */
@Component({
  selector: 'room-upgrade-form',
  imports: [formParts],
  template: `
    <form [formGroup]="form" [appForm]="editor">
      @if (upgrade(); as offer) {
        <span class="text">
          <span class="word">FOR </span><b>{{ offer.description || 'All Other' }}</b>
          <span class="word"> GUESTS TO </span><b>{{ offer.roomTypeName }}</b>
        </span>
      } @else {
        <span class="word">FOR</span>
        <app-select-field
          [label]="words.items['loyaltyAlt'] || 'Loyalty'"
          [control]="form.controls.loyaltyId"
          [options]="statuses"
        />
        <span class="word">GUESTS TO</span>
        <app-select-field
          label="Options"
          optionValue="roomTypeId"
          optionText="roomTypeName"
          [control]="form.controls.toId"
          [options]="targets()"
        />
      }
      <span class="word">AT</span>
      <app-text-field class="rate" label="Rate" type="amount" [control]="form.controls.rate" />
      <button matButton="tonal" [disabled]="editor.invalid()">{{ upgrade() ? 'Update' : 'Submit' }}</button>
      @if (upgrade(); as offer) {
        <button matButton class="warn" type="button" (click)="remove(offer)">Delete</button>
      }
      <app-clash [editor]="editor" />
    </form>
  `,
  styleUrl: './row.scss',
})
export class RoomUpgradeFormComponent implements OnInit {
  readonly #dialogs = injectDialogs();
  readonly #notices = inject(NoticeService);
  protected readonly rooms = inject(RoomTypesService);
  /** Created now, because the list may hold the upgrades of another room type when this one is saved. */
  readonly #newest = this.rooms.lists.upgrades.newest();
  protected readonly words = inject(TranslationService);

  /**
   * Sent as `fromId` for a new upgrade, and kept out of the targets so that a room type is not
   * offered as an upgrade to itself.
   */
  readonly roomTypeId = input.required<number>();
  readonly upgrade = input<RoomUpgradeOffer>();

  protected readonly form = new FormGroup({
    loyaltyId: required<number | typeof allOther>(),
    toId: required<number>(),
    rate: required<number>(Validators.min(0)),
  });
  /**
   * The `upgrade` input is handed over as a signal and not read here, because Angular has not set
   * the inputs yet while fields are initialised.
   */
  protected readonly editor = new Editor({
    form: this.form,
    ...shownRow<RoomUpgradeOffer>(this.upgrade, 'lnkRoomTypeId', () => this.#newest),
    // Only the rate is filled from a stored upgrade. The guests and the target type are printed as
    // text from the row itself, so their controls stay empty.
    values: ({ nightlyUpgradeRate: rate }: RoomUpgradeOffer) => ({ rate }),
    save: ({ loyaltyId, toId, rate }) => {
      // A link id means that the upgrade is stored, and then only its rate is sent. Without one,
      // the request adds a new upgrade.
      const linkId = this.upgrade()?.lnkRoomTypeId;
      if (linkId) return this.rooms.updateRoomUpgrade({ linkId, rate });
      // Choosing "All Other" sends `loyaltyId` '0' with `defaultSelection` 1, while a status with
      // id 7 sends 7 with 0. The comparison is strict, so a numeric 0 would not count as "All
      // Other".
      const defaultSelection = loyaltyId === allOther ? 1 : 0;
      return this.rooms.addRoomUpgrade({ fromId: this.roomTypeId(), toId: toId!, rate, defaultSelection, loyaltyId });
    },
    next: () => ({}),
    saved: (notice) => void this.#notices.show(notice),
  });

  /**
   * "All Other" comes first and does not depend on any loyalty row. Its value is a string beside
   * the ids of the statuses, hence the widened type.
   */
  protected readonly statuses = withRows(
    this.rooms.lists.loyalties,
    computed(() => [
      { value: allOther as string | number, text: 'All Other' },
      ...this.rooms.lists.loyalties
        .rows()
        .map((loyalty) => ({ value: loyalty.gueststatusid, text: loyalty.description })),
    ]),
  );
  /** The room types that can be offered. Types that the chosen guests are already offered are left out. */
  protected readonly targets = computed(() => {
    const status = this.editor.values().loyaltyId;
    const { upgrades, roomTypes } = this.rooms.lists;
    // An offer without a guest status is the one for all other guests, so it is compared as '0'.
    // While no status is chosen, no offer matches and only the own room type is left out.
    const offers = upgrades.rows().filter(({ gueststatusId }) => (gueststatusId ?? allOther) === status);
    // For room type 3, with guests who are already offered type 5, the set is 3 and 5, so types 4
    // and 6 remain.
    const taken = new Set([this.roomTypeId(), ...offers.map(({ upgradeToRoomTypeId }) => upgradeToRoomTypeId)]);
    return roomTypes.rows().filter(({ roomTypeId }) => !taken.has(roomTypeId));
  });

  constructor() {
    const { toId } = this.form.controls;
    // Runs again when `targets` changes, for example after another status is chosen. The control's
    // value is not a signal and does not trigger it. For a stored upgrade the target control is
    // empty, so nothing is reset.
    effect(() => {
      const isOffered = this.targets().some(({ roomTypeId }) => roomTypeId === toId.value);
      if (toId.value && !isOffered) toId.reset();
    });
  }

  /** The price is the only field of a stored upgrade that can be changed. */
  ngOnInit(): void {
    // The input can be read here, unlike in the constructor. Disabled controls take no part in
    // validation, so the two required but empty selections do not make the form of a stored
    // upgrade invalid.
    if (!this.upgrade()) return;
    this.form.controls.loyaltyId.disable();
    this.form.controls.toId.disable();
  }

  /**
   * The same link id is called `upgradeId` in this request but `linkId` in the update. Nothing is
   * sent unless the user confirms.
   */
  protected async remove({ lnkRoomTypeId: upgradeId, roomTypeName }: RoomUpgradeOffer): Promise<void> {
    if (!(await this.#dialogs.confirm({ message: `Delete the upgrade to "${roomTypeName}"?` }))) return;
    this.rooms.removeRoomUpgrade({ upgradeId }).subscribe(this.#notices.outcome());
  }
}
