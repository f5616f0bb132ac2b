import { ChangeDetectionStrategy, Component, computed, effect, inject } from '@angular/core';
import { ReactiveFormsModule, Validators } from '@angular/forms';
import { MatButton } from '@angular/material/button';
import { MatDatepickerModule } from '@angular/material/datepicker';
import { MatInput } from '@angular/material/input';
import { MatSelectModule } from '@angular/material/select';

import { ConfigService } from '../../core/config.service';
import { TranslationService } from '../../core/translation.service';
import type { RoomRecord } from '../../rooms/room.model';
import { roomText } from '../../rooms/room-text';
import { RoomsService } from '../../rooms/rooms.service';
import { dayText, today, utcNoon } from '../../shared/dates/days';
import { PageComponent } from '../../shared/page/page.component';
import { GuestsService } from '../guests.service';
import { fieldError } from '../record-form/field-error';
import { injectInvalidFields } from '../record-form/form-state';
import { type RecordField, recordForm } from '../record-form/record-form';
import { injectRecordLabels } from '../record-form/record-labels';
import { LinkStayComponent } from './link-stay.component';

/** A short form that hands a new guest with one stay to the server and stays open for the next. */
@Component({
  selector: 'app-guest-new',
  imports: [
    LinkStayComponent,
    MatButton,
    MatDatepickerModule,
    MatInput,
    MatSelectModule,
    PageComponent,
    ReactiveFormsModule,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './guest-new.page.html',
})
export class GuestNewComponent {
  readonly #config = inject(ConfigService);
  readonly #guests = inject(GuestsService);
  readonly #rooms = inject(RoomsService);
  readonly #translate = inject(TranslationService);

  readonly form = recordForm();
  readonly labels = injectRecordLabels();
  readonly error = fieldError;
  readonly heading = computed(() => `New ${this.#translate.guestWord}`);
  readonly roomLabel = computed(() => this.#translate.items['roomAlt'] || 'Room #');

  readonly shows = computed(() => ({
    room: Boolean(this.#config.check('UI_GUESTMANAGER_ROOMNUM')),
    roomType: Boolean(this.#config.check('UI_GUESTMANAGER_ROOMTYPE')),
    dateOfBirth: this.#config.isOn('UI_GUESTMANAGER_DATEOFBIRTH'),
    address: this.#config.isOn('UI_GUESTMANAGER_ADDRESS'),
    checkout: this.#config.isOn('UI_GUESTMANAGER_CHECKOUT'),
    links: this.#config.isOn('UI_GUESTMANAGER_GUESTLINK'),
  }));
  readonly names: RecordField[] = ['firstName', 'middleName', 'lastName'];
  readonly address: RecordField[] = ['address1_home', 'city_home', 'state_home', 'postal_home', 'country_home'];
  readonly roomTypes = computed(() => this.#rooms.obj.roomTypes);
  readonly rooms = computed(() => this.#rooms.obj.rooms.filter(({ TabletStatus }) => Number(TabletStatus) > 0));
  readonly roomText = (room: RoomRecord) => roomText(room, { detailed: false, withoutType: false });

  readonly #invalid = injectInvalidFields(this.form);
  readonly isValid = computed(() => !this.#invalid().length);

  constructor() {
    const { SessionStartDate, SessionEndDate, checkouttime, firstName, lastName, locationNumber } = this.form.controls;
    this.#rooms.get();
    SessionStartDate.setValue(today());
    SessionEndDate.setValue(today().plus({ days: 1 }));
    for (const control of [firstName, lastName, SessionStartDate, SessionEndDate])
      control.addValidators(Validators.required);
    effect(() => {
      const standard = this.#config.check('SETTINGS_STANDARDCHECKOUTTIME');
      if (standard && checkouttime.pristine) checkouttime.setValue(String(standard));
    });
    effect(() => {
      const [first] = this.rooms();
      if (first && locationNumber.value === null) this.chooseRoom(first.LocationNumber);
    });
    effect(() => {
      if (this.shows().room) locationNumber.addValidators(Validators.required);
      else locationNumber.removeValidators(Validators.required);
      locationNumber.updateValueAndValidity();
    });
  }

  /** Only a stay without a room of its own says which type it wants. */
  chooseRoom(number: string): void {
    const { locationNumber, roomType } = this.form.controls;
    const room = this.rooms().find(({ LocationNumber }) => LocationNumber === number);
    locationNumber.setValue(number);
    roomType.setValue(room?.roomTypeId ?? null);
    if (Number(number) === 0) roomType.enable();
    else roomType.disable();
  }

  submitGuest(): void {
    const {
      SessionStartDate: arrival,
      SessionEndDate: departure,
      dateOfBirth,
      confirmationNumber,
      ...others
    } = this.form.getRawValue();
    if (!arrival || !departure || !this.isValid()) return;
    const guest = {
      ...others,
      confirmationNum: confirmationNumber,
      dateOfBirth: dateOfBirth && utcNoon(dateOfBirth),
      SessionStartDate: dayText(arrival),
      SessionEndDate: dayText(departure),
    };
    const held = Object.fromEntries(Object.entries(guest).filter(([, value]) => value !== null && value !== ''));
    this.#guests.addGuest({ ...held, arrivalDate: utcNoon(arrival), departureDate: utcNoon(departure) });
  }
}
