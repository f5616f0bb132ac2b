/*
 * Supplies the room-specific parts of the general `Picker`: the list, the text of a room, which
 * rooms are offered and why one is refused. The rooms come from the shared `RoomsService`, and the
 * wording and level of detail from translations and settings held in signals, so the texts follow
 * when these change. `roomChanged` has two sources: an effect on the current row, and `picked`
 * when several rooms can be chosen.
 */
import { booleanAttribute, Component, computed, effect, inject, input, output } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { map } from 'rxjs';

import { ConfigService } from '../core/config.service';
import { TranslationService } from '../core/translation.service';
import { injectSetUpAddress } from '../record-views/set-up-address';
import { Picker } from '../shared/pickers/picker';
import { PickerComponent } from '../shared/pickers/picker.component';
import type { RoomRecord } from './room.model';
import { roomText } from './room-text';
import { RoomsService } from './rooms.service';

/** Selects a room, or several rooms with `multi`. After the user has cleared the field, the value is 0. */
@Component({
  selector: 'app-room-select',
  imports: [PickerComponent],
  template: `
    <app-picker
      offersAll
      [picker]="this"
      [label]="word()"
      [link]="addressOf(row()?.customerTabletid)"
      [linkText]="'View ' + word()"
      [requiredText]="word() + ' required'"
      [submitted]="formSubmitted()"
    />
  `,
})
export class RoomSelectComponent extends Picker<RoomRecord> {
  readonly #rooms = inject(RoomsService);
  readonly #config = inject(ConfigService);
  /**
   * `requireSync` throws unless the stream emits as soon as it is subscribed to, so the source
   * must already hold a value.
   */
  readonly #translations = toSignal(inject(TranslationService).translationItems, { requireSync: true });
  protected readonly addressOf = injectSetUpAddress('room');

  readonly formSubmitted = input(false, { transform: booleanAttribute });
  /** Offers only rooms that can be used for a "reservation" or for "options". */
  readonly filter = input('');
  /** Offers only the rooms of this building. */
  readonly buildingId = input<number | string | null>();
  /** Emits the room that the user has chosen or that the host has set. */
  readonly roomChanged = output<RoomRecord>();

  readonly list = this.#rooms.roomList;
  protected override readonly nothing = 0;
  protected readonly word = computed(() => this.#translations().find(({ key }) => key === 'roomAlt')?.value || 'Room');
  readonly #textOptions = toSignal(
    this.#config.settingUpdate.pipe(
      map(() => ({
        detailed: Boolean(this.#config.check('UI_GUESTMANAGER_DETAILEDROOMS')),
        withoutType: Number(this.#config.check('UI_GUESTMANAGER_HIDEROOMTYPE')) === 1,
      })),
    ),
    { requireSync: true },
  );

  /** Room numbers that exist in several buildings. These rooms are shown with their building. */
  readonly #shared = computed(() => {
    // Numbers 11, 12 and 12 give a set with just "12". The empty array drops a number that exists
    // once.
    const alike = Map.groupBy(this.list.rows(), ({ LocationNumber }) => LocationNumber);
    return new Set([...alike].flatMap(([number, { length }]) => (length > 1 ? number : [])));
  });

  constructor() {
    super();
    this.#rooms.callRoomApi();
    // Runs when the current row changes, whether through the user or the host. An empty field
    // emits nothing.
    effect(() => {
      const room = this.row();
      if (room) this.roomChanged.emit(room);
    });
  }

  protected choiceOf(room: RoomRecord) {
    const { customerTabletid: id, LocationNumber: name } = room;
    // A shared number forces the detailed text for this room, even if the setting is off.
    // Otherwise two rooms 12 could both read "12 (Suite)".
    const options = this.#textOptions();
    return { id, name, text: roomText(room, this.#shared().has(name) ? { ...options, detailed: true } : options) };
  }

  /**
   * Status 0 or another building always excludes a room. Without a purpose, the rest are offered.
   * With one, a room without `tagId` needs status 1, while a room with `tagId` is judged by
   * `active`: 1 fits both purposes, and 2 fits "options" only.
   */
  protected override offers({ tagId, active, TabletStatus, tagvalueId }: RoomRecord): boolean {
    const [purpose, building] = [this.filter(), this.buildingId()];
    if (!Number(TabletStatus) || (building && Number(tagvalueId) !== Number(building))) return false;
    if (purpose !== 'reservation' && purpose !== 'options') return true;
    if (!tagId) return Number(TabletStatus) === 1;
    return Number(active) === 1 || (purpose === 'options' && Number(active) === 2);
  }

  /**
   * Status 0 gives "51 is inactive", and 2 gives "41 is for options only". An empty text means
   * that there is no special reason.
   */
  protected override whyNot({ LocationNumber, TabletStatus }: RoomRecord): string {
    if (!Number(TabletStatus)) return `${LocationNumber} is inactive`;
    return Number(TabletStatus) === 2 ? `${LocationNumber} is for options only` : '';
  }

  protected override picked(room: RoomRecord | null): void {
    // Emits for multiple choice only, since the effect in the constructor already reports a single
    // choice.
    if (room && this.isMulti()) this.roomChanged.emit(room);
  }
}
