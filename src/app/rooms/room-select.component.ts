import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  computed,
  forwardRef,
  inject,
  input,
  output,
  signal,
} from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import {
  type AbstractControl,
  type ControlValueAccessor,
  NG_VALIDATORS,
  NG_VALUE_ACCESSOR,
  type Validator,
} from '@angular/forms';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatTooltip } from '@angular/material/tooltip';
import { map } from 'rxjs';

import { ConfigService } from '../core/config.service';
import { LoginService } from '../core/login.service';
import { TranslationService } from '../core/translation.service';
import type { Choice } from '../shared/forms/choice';
import { ChoiceFieldComponent } from '../shared/forms/choice-field.component';
import type { RoomRecord } from './room.model';
import { roomText } from './room-text';
import { RoomsService } from './rooms.service';

/**
 * Chooses a room, or with `multi` several. The value is the room's id (0 once the user has emptied the field) or the
 * list of ids.
 */
@Component({
  selector: 'app-room-select',
  imports: [ChoiceFieldComponent, MatIcon, MatIconButton, MatTooltip],
  providers: [
    { provide: NG_VALUE_ACCESSOR, useExisting: forwardRef(() => RoomSelectComponent), multi: true },
    { provide: NG_VALIDATORS, useExisting: forwardRef(() => RoomSelectComponent), multi: true },
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <app-choice-field
      offersAll
      [label]="word()"
      [choices]="choices"
      [chosenText]="room()?.text ?? ''"
      [chips]="multi() ? chips() : undefined"
      [required]="required()"
      [requiredText]="word() + ' required'"
      [submitted]="formSubmitted()"
      [readonly]="readonly()"
      [disabled]="disabled()"
      (chosen)="choose($event)"
      (cleared)="empty()"
      (removed)="remove($event)"
      (left)="touched()"
    >
      @if (opensRooms && room(); as room) {
        <a
          fieldEnd
          matIconButton
          target="_blank"
          matTooltipPosition="above"
          [href]="'/main/administration/room/' + room.value.customerTabletid"
          [matTooltip]="'View ' + word()"
          [attr.aria-label]="'View ' + word()"
        >
          <mat-icon svgIcon="open_in_browser" />
        </a>
      }
    </app-choice-field>
  `,
})
export class RoomSelectComponent implements ControlValueAccessor, Validator {
  readonly #rooms = inject(RoomsService);
  readonly #config = inject(ConfigService);
  readonly #translations = toSignal(inject(TranslationService).translationItems, { requireSync: true });
  readonly #active = toSignal(this.#rooms.activeRooms, { requireSync: true });

  readonly multi = input(false, { transform: booleanAttribute });
  readonly required = input(false, { transform: booleanAttribute });
  readonly formSubmitted = input(false, { transform: booleanAttribute });
  readonly readonly = input(false, { transform: booleanAttribute });
  /** "reservation" or "options" offers only the rooms fit for one. */
  readonly filter = input('');
  /** Offers only the rooms of this building. */
  readonly buildingId = input<number | string | null>();
  /** The room that the user has chosen. */
  readonly roomChanged = output<RoomRecord>();

  readonly #textOptions = toSignal(
    this.#config.settingUpdate.pipe(
      map(() => ({
        detailed: Boolean(this.#config.check('UI_GUESTMANAGER_DETAILEDROOMS')),
        withoutType: Number(this.#config.check('UI_GUESTMANAGER_HIDEROOMTYPE')) === 1,
      })),
    ),
    { requireSync: true },
  );
  readonly #ids = signal<number[]>([]);
  readonly disabled = signal(false);
  /** The page of a room needs the right to administrate; opened without it, it would end the sign-in. */
  readonly opensRooms = inject(LoginService).may('admin');

  readonly word = computed(() => this.#translations().find(({ key }) => key === 'roomAlt')?.value || 'Room');
  readonly choices = computed(() =>
    this.#active()
      .filter(
        (room) =>
          fits(room, this.filter()) && (!this.buildingId() || Number(room.tagvalueId) === Number(this.buildingId())),
      )
      .map((room) => this.#choice(room)),
  );
  /** Found among all rooms: a chosen room may have become inactive since. */
  readonly chips = computed(() => {
    const all = this.#rooms.obj.rooms;
    return this.#ids()
      .flatMap((id) => all.find(({ customerTabletid }) => Number(customerTabletid) === id) ?? [])
      .map((room) => this.#choice(room));
  });
  readonly room = computed(() => (this.multi() ? undefined : this.chips()[0]));

  #report: (value: number | number[]) => void = () => undefined;
  touched: () => void = () => undefined;

  constructor() {
    this.#rooms.callRoomApi();
  }

  writeValue(value: number | string | number[] | null | undefined): void {
    this.#ids.set([value ?? []].flat().map(Number).filter(Boolean));
  }

  registerOnChange(report: (value: number | number[]) => void): void {
    this.#report = report;
  }

  registerOnTouched(touched: () => void): void {
    this.touched = touched;
  }

  setDisabledState(disabled: boolean): void {
    this.disabled.set(disabled);
  }

  /** "No room" is 0, which the form's own rule takes for a value. */
  validate({ value }: AbstractControl): { required: true } | null {
    return this.required() && value === 0 ? { required: true } : null;
  }

  choose(room: RoomRecord): void {
    const id = Number(room.customerTabletid);
    this.#set(this.multi() ? [...this.#ids(), id] : [id]);
    this.roomChanged.emit(room);
  }

  remove(room: RoomRecord): void {
    this.#set(this.#ids().toSpliced(this.#ids().indexOf(Number(room.customerTabletid)), 1));
  }

  empty(): void {
    this.#set([]);
  }

  #set(ids: number[]): void {
    this.#ids.set(ids);
    this.#report(this.multi() ? ids : (ids[0] ?? 0));
  }

  #choice(room: RoomRecord): Choice<RoomRecord> {
    return { value: room, text: roomText(room, this.#textOptions()) };
  }
}

function fits({ tagId, active, TabletStatus }: RoomRecord, purpose: string): boolean {
  if (purpose !== 'reservation' && purpose !== 'options') return true;
  if (!tagId) return Number(TabletStatus) === 1;
  return Number(active) === 1 || (purpose === 'options' && Number(active) === 2);
}
