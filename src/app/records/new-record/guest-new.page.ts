/*
 * Collects a guest's names, dates, room and optional details in one form and sends them as a
 * single `addGuest` request. The constructor sets default dates and validators, and its effects
 * apply what depends on settings and the room list. On saving, the editor's callbacks ask about a
 * repeat, build the request through `submitGuest` and keep the notice in `#added`, which the next
 * question quotes. The room number leads and the room type follows, so code that sets the room
 * must call `updateRoomType` afterwards.
 */
import { Component, computed, effect, inject } from '@angular/core';
import { Validators } from '@angular/forms';
import { type Observable } from 'rxjs';

import { ConfigService } from '../../core/config.service';
import { NoticeService } from '../../core/notices/notice.service';
import { withRows } from '../../core/requests/loaded-list';
import { TranslationService } from '../../core/translation.service';
import { roomText } from '../../rooms/room-text';
import { RoomsService } from '../../rooms/rooms.service';
import { dayText, today, utcNoon } from '../../shared/dates/days';
import { startToday } from '../../shared/dates/passing-days';
import { injectDialogs } from '../../shared/dialogs/dialogs';
import { notBlank } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { filledIn } from '../../shared/forms/sent-values';
import { GuestsService } from '../guests.service';
import { addressFields } from '../record-form/person-fields.component';
import { recordForm, type RecordValues } from '../record-form/record-form';
import { injectRecordLabels } from '../record-form/record-labels';
import { LinkStayComponent } from './link-stay.component';

/**
 * A short form that creates a guest with one stay. It stays open, so that several guests can be entered one after the other.
 */
@Component({
  selector: 'app-guest-new',
  imports: [formParts, LinkStayComponent],
  templateUrl: './guest-new.page.html',
})
export class GuestNewComponent {
  readonly #config = inject(ConfigService);
  readonly #dialogs = injectDialogs();
  readonly #guests = inject(GuestsService);
  readonly #notices = inject(NoticeService);
  readonly #rooms = inject(RoomsService);
  readonly #translate = inject(TranslationService);

  readonly form = recordForm();
  /** The notice about the last saved guest. While the form is unchanged, "Save" asks before it creates the same guest again. */
  #added = '';
  readonly editor = new Editor({
    form: this.form,
    // Before the first save `#added` is empty, so this returns true without a question. The return
    // type has to be written out, because the function reads `editor` inside that field's own
    // initializer and TypeScript couldn't infer the type of either.
    prepare: (): boolean | Promise<boolean> =>
      !this.#added ||
      this.editor.changed() ||
      this.#dialogs.confirm({ message: `${this.#added}. Add the same guest once more?` }),
    save: (values) => this.submitGuest(values),
    saved: () => {
      const { firstName, lastName } = this.form.getRawValue();
      this.#added = `${firstName} ${lastName} has been added`;
      void this.#notices.show(this.#added);
    },
  });
  readonly labels = injectRecordLabels();
  readonly heading = computed(() => `New ${this.#translate.guestWord}`);
  /**
   * An empty translation also falls back to the default text, because `||` is used and not `??`.
   */
  readonly roomLabel = computed(() => this.#translate.items['roomAlt'] || 'Room #');

  readonly shows = computed(() => ({
    room: Boolean(this.#config.check('UI_GUESTMANAGER_ROOMNUM')),
    roomType: Boolean(this.#config.check('UI_GUESTMANAGER_ROOMTYPE')),
    dateOfBirth: this.#config.isOn('UI_GUESTMANAGER_DATEOFBIRTH'),
    address: this.#config.isOn('UI_GUESTMANAGER_ADDRESS'),
    checkout: this.#config.isOn('UI_GUESTMANAGER_CHECKOUT'),
    links: this.#config.isOn('UI_GUESTMANAGER_GUESTLINK'),
  }));
  readonly address = addressFields;
  readonly roomTypes = this.#rooms.roomTypeList;
  /**
   * `Number` accepts the status as text too: '1' keeps a room, while '0', null and undefined drop
   * it.
   */
  readonly rooms = computed(() => this.#rooms.obj.rooms.filter(({ TabletStatus }) => Number(TabletStatus) > 0));
  /**
   * The value of an option is the `LocationNumber`, the same key by which `updateRoomType` finds
   * the room again.
   */
  readonly roomOptions = withRows(
    this.#rooms.roomList,
    computed(() =>
      this.rooms().map((room) => ({
        value: room.LocationNumber,
        text: roomText(room, { detailed: false, withoutType: false }),
      })),
    ),
  );

  constructor() {
    const { SessionStartDate, SessionEndDate, checkouttime, firstName, lastName, locationNumber } = this.form.controls;
    this.#rooms.get();
    // The default is a stay of one night: opened on 3 May, the form proposes 4 May as departure.
    SessionEndDate.setValue(today().plus({ days: 1 }));
    startToday(SessionStartDate, { reckoned: [SessionEndDate] });
    // `Validators.required` alone would accept a name that consists of spaces.
    for (const control of [firstName, lastName, SessionStartDate, SessionEndDate])
      control.addValidators([Validators.required, notBlank]);
    // Setting a value in code leaves the control pristine, so a later change of the setting still
    // gets through. Once the user has edited the time, it is kept.
    effect(() => {
      const standard = this.#config.check('SETTINGS_STANDARDCHECKOUTTIME');
      if (standard && checkouttime.pristine) checkouttime.setValue(String(standard));
    });
    // Form values aren't signals, so this runs again when the room list changes, not when the user
    // picks a room. The null check keeps a room that is already chosen when the list is renewed.
    effect(() => {
      const [first] = this.rooms();
      if (!first || locationNumber.value !== null) return;
      locationNumber.setValue(first.LocationNumber);
      this.updateRoomType();
    });
    // The room is required only while its field is shown. Otherwise an empty hidden field would
    // make the form invalid.
    effect(() => {
      if (this.shows().room) locationNumber.addValidators(Validators.required);
      else locationNumber.removeValidators(Validators.required);
      // Adding or removing a validator doesn't check the present value again, so this call is
      // needed.
      locationNumber.updateValueAndValidity();
    });
  }

  /** The room type can be chosen only if the stay has no room. Otherwise it follows from the room. */
  updateRoomType(): void {
    const { locationNumber, roomType } = this.form.controls;
    const number = locationNumber.value;
    const room = this.rooms().find(({ LocationNumber }) => LocationNumber === number);
    roomType.setValue(room?.roomTypeId ?? null);
    // Null and '' also become 0 here, so no choice counts as no room. With room '101' of type 4,
    // the type is set to 4 and locked. A number that isn't in the list gives an empty, locked
    // type.
    if (Number(number) === 0) roomType.enable();
    else roomType.disable();
  }

  submitGuest({
    SessionStartDate,
    SessionEndDate,
    dateOfBirth,
    confirmationNumber,
    ...others
  }: RecordValues): Observable<unknown> {
    // The assertions rely on the required validators that the constructor adds to both dates.
    const [arrival, departure] = [SessionStartDate!, SessionEndDate!];
    // Each date of the stay is sent in two forms that are made from the same control value, so
    // they can't name different days. An empty date of birth skips the conversion.
    return this.#guests.addGuest({
      ...filledIn({
        ...others,
        confirmationNum: confirmationNumber,
        dateOfBirth: dateOfBirth && utcNoon(dateOfBirth),
      }),
      SessionStartDate: dayText(arrival),
      SessionEndDate: dayText(departure),
      arrivalDate: utcNoon(arrival),
      departureDate: utcNoon(departure),
    });
  }
}
