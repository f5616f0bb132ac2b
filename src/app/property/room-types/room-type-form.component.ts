/*
 * Edits a room type or creates one, depending on the `room` input. The editor first prepares the
 * picture and then calls `#send`, which translates the form values into the names the service
 * expects. The base room is stored by a request of its own, so one save can take two requests, the
 * second starting after the first has answered. The notice and the values sent then reach `saved`.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import { FormGroup, Validators } from '@angular/forms';
import { MatExpansionModule } from '@angular/material/expansion';
import { catchError, map, type Observable, of, switchMap, tap } from 'rxjs';

import { failureText } from '../../core/notices/failure-text';
import { NoticeService } from '../../core/notices/notice.service';
import { basedOn } from '../../core/requests/version.model';
import { RoomTypesService } from '../../rooms/room-types.service';
import { injectRoomWord } from '../../rooms/room-word';
import type { RoomTypeRecord } from '../../rooms/room.model';
import { injectStoredPicture, type Picture } from '../../shared/files/picture';
import { optional, preset, required } from '../../shared/forms/controls';
import { editedRow } from '../../shared/forms/edited-row';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { filledIn } from '../../shared/forms/sent-values';
import { RoomCodeFormComponent } from './room-code-form.component';
import { RoomUpgradeFormComponent } from './room-upgrade-form.component';

/** The form for a room type with its upgrades and codes. Without `room`, it creates one. */
@Component({
  selector: 'room-type-from',
  imports: [formParts, MatExpansionModule, RoomCodeFormComponent, RoomUpgradeFormComponent],
  templateUrl: './room-type-form.component.html',
  styles: `
    form {
      padding-top: 0.375rem;
    }
    .panels {
      flex-flow: row wrap;
      align-items: start;
      margin-top: 0.75rem;

      > * {
        flex: 1 1 15rem;
        min-width: 0;
      }
      > :first-child {
        flex: 2 1 36rem;
      }
    }
  `,
})
export class RoomTypeFormComponent {
  readonly #notices = inject(NoticeService);
  readonly #storedPicture = injectStoredPicture();
  protected readonly service = inject(RoomTypesService);

  readonly room = input<RoomTypeRecord>();

  protected readonly word = injectRoomWord();
  protected readonly lists = this.service.lists;
  /**
   * Numbers rather than booleans, matching the default of 1 for `upgradePossible` in the form.
   */
  protected readonly yesNo = [
    { value: 1, text: 'Yes' },
    { value: 0, text: 'No' },
  ];
  /**
   * The two package fields accept numbers as well as booleans, and `#send` turns both into 1 or 0.
   */
  protected readonly form = new FormGroup({
    roomTypeName: required(),
    roomTypeDescription: optional(),
    roomTypeBaseId: optional<number>(),
    standardRoomTypeId: optional<number>(),
    roomTypeImage: optional<Picture>(),
    upgradePossible: preset(1, Validators.required),
    isUpgradePackage: preset<number | boolean>(false),
    packagePerStay: preset<number | boolean>(false),
    roomTypeOrder: preset<number | null>(0),
  });
  protected readonly editor = new Editor({
    form: this.form,
    ...editedRow<RoomTypeRecord>(this.room, 'roomTypeId', () => this.service.lists.roomTypes.newest()),
    // Runs before `save` and turns the picture into the text, or `null`, that is sent. `save` gets
    // the result as its third argument.
    prepare: ({ roomTypeImage }) => this.#storedPicture(roomTypeImage),
    // The values are passed on together with the notice, because `saved` needs them to update the
    // form.
    save: (values, stored: RoomTypeRecord | undefined, roomTypeImage) => {
      const type = { ...values, roomTypeImage };
      return this.#send(type, stored).pipe(map((notice) => ({ notice, type: type as Partial<RoomTypeRecord> })));
    },
    next: () => ({}),
    saved: ({ notice, type }): void => {
      void this.#notices.show(notice);
      // After saving, a new file has its final name. The form takes it over.
      if (this.room()) this.editor.learn(type);
    },
  });
  protected readonly entered = this.editor.values;
  /** The rooms that can be the base room: those of this type, or for a new type, rooms without a type. */
  protected readonly rooms = computed(() =>
    this.lists.allRooms.rows().filter(({ roomTypeId }) => (roomTypeId || undefined) === this.room()?.roomTypeId),
  );

  /** The service stores the upgrades and codes of only one type. So opening them for another type closes these. */
  protected readonly upgradesOpen = signal(false);
  /**
   * Separate from `upgradesOpen`, so that both panels can be open at the same time.
   */
  protected readonly codesOpen = signal(false);

  /**
   * Requests the lists that the form offers as choices, among them the rooms from which `rooms`
   * picks the possible base rooms.
   */
  constructor() {
    this.service.getCustomerRooms();
    this.service.getStandardRoomTypes();
    this.service.getLoyaltyTypesByCustomer();
  }

  /**
   * `stored` decides between editing and adding. The result is the text of the notice for the
   * user.
   */
  #send(
    values: ReturnType<typeof this.form.getRawValue> & { roomTypeImage: string | null },
    stored?: RoomTypeRecord,
  ): Observable<string> {
    // `perStay` counts only for a package: if `packagePerStay` is still ticked but
    // `isUpgradePackage` is not, 0 is sent. The base room is left out here because `#saveBase`
    // sends it.
    const sent = {
      name: values.roomTypeName,
      desc: values.roomTypeDescription,
      standardRoomTypeId: values.standardRoomTypeId,
      upgrade: values.upgradePossible,
      roomTypeOrder: values.roomTypeOrder,
      isPackage: values.isUpgradePackage ? 1 : 0,
      perStay: values.isUpgradePackage && values.packagePerStay ? 1 : 0,
      roomTypeImage: values.roomTypeImage,
    };
    const { roomTypeBaseId: base } = values;
    if (stored) {
      const { roomTypeId } = stored;
      const edited = this.service.editRoomType(basedOn(stored, { ...sent, roomTypeId }));
      // A missing base room may be `undefined` in the record but is `null` in the form, so `??`
      // makes them equal and saves a request. If the record has 4 and the form `null`, they
      // differ, and `null` is sent to remove the base.
      if ((stored.roomTypeBaseId ?? null) === base) return edited;
      // `switchMap` waits for the edit, so the base room is not touched if the edit fails.
      return edited.pipe(switchMap((notice) => this.#saveBase(roomTypeId, base, notice)));
    }
    const added = 'New Room Type Added';
    // The room type has been created already. A failure here must not make the next attempt create it again.
    const addBase = (type: RoomTypeRecord | undefined, room: number) =>
      this.#saveBase(type?.roomTypeId, room, added).pipe(
        catchError((failure: unknown) => of(`${added}. Base room: ${failureText(failure)}`)),
      );
    // The picture is set again after `filledIn`, so the request has this field even when it is
    // `null`. Without a base room, the added notice is returned at once and no second request
    // follows.
    return this.service
      .addRoomType({ ...filledIn(sent), roomTypeImage: values.roomTypeImage })
      .pipe(switchMap((type) => (base ? addBase(type, base) : of(added))));
  }

  /**
   * Gives back the notice of the caller instead of the answer to this request. The room types are
   * loaded again only after a success, since `tap` doesn't run on a failure.
   */
  #saveBase(roomTypeId: number | undefined, base: number | null, notice: string): Observable<string> {
    return this.service.saveBaseRoom(roomTypeId, base).pipe(
      tap(() => this.service.getRoomTypes()),
      map(() => notice),
    );
  }
}
