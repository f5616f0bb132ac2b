import { Component, computed, DestroyRef, effect, inject, input, type OnInit } from '@angular/core';

import { ConfigService } from '../../core/config.service';
import { RoomSelectComponent } from '../../rooms/room-select.component';
import { RoomsService } from '../../rooms/rooms.service';
import { typedInto } from '../../shared/fields/field';
import { formParts } from '../../shared/forms/form-parts';
import { countsDays } from '../counts-days';
import { GuestStatusService } from '../guest-status.service';
import { RecordTypesService } from '../record-types.service';
import { injectValues } from './form-state';
import type { RecordField, RecordForm } from './record-form';
import { injectRecordLabels } from './record-labels';
import { countNights, keepPeriod } from './stay-period';

/** The part of a record's form that describes the stay: the room, the dates, the type. */
@Component({
  selector: 'app-stay-fields',
  imports: [formParts, RoomSelectComponent],
  templateUrl: './stay-fields.component.html',
})
export class StayFieldsComponent implements OnInit {
  readonly #config = inject(ConfigService);
  readonly #destroyed = inject(DestroyRef);

  readonly form = input.required<RecordForm>();
  readonly shows = input.required<ReadonlySet<RecordField>>();
  /** Limits the rooms that are offered. See `RoomSelectComponent`. */
  readonly roomFilter = input('');
  readonly confirmationReadonly = input(false);

  readonly labels = injectRecordLabels();
  readonly rooms = inject(RoomsService);
  readonly statuses = inject(GuestStatusService).stayStatusList;
  readonly instanceTypes = inject(RecordTypesService).instanceTypeList;

  readonly #values = injectValues(this.form);
  readonly #room = computed(() =>
    this.rooms.obj.rooms.find(({ customerTabletid: id }) => Number(id) === this.#values().customerTabletid),
  );
  /**
   * The first allowed departure. A stored stay can have a departure before its arrival. It stays valid until the user edits its
   * dates, so that its other fields can be saved.
   */
  readonly earliestEnd = computed(() => {
    const { SessionStartDate: arrival = null } = this.#values();
    const { SessionStartDate, SessionEndDate, numberOfDays } = this.form().controls;
    return [SessionStartDate, SessionEndDate, numberOfDays].some(({ dirty }) => dirty) ? arrival : null;
  });

  constructor() {
    this.rooms.get();
    effect(() => this.updateRoomType());
    // The room type can be chosen only if the stay has no room. A room that the user has typed counts even before the list of
    // rooms is loaded.
    effect(() => {
      const { roomType, customerTabletid } = this.form().controls;
      const hasRoom = Number(this.#values().locationNumber ?? 0) !== 0 || typedInto().has(customerTabletid);
      if (!hasRoom) roomType.enable({ emitEvent: false });
      else roomType.disable({ emitEvent: false });
    });
  }

  ngOnInit(): void {
    const period = keepPeriod(this.form(), () => this.#extra);
    const settings = this.#config.settingUpdate.subscribe(() => this.countNights());
    this.#destroyed.onDestroy(() => {
      period.unsubscribe();
      settings.unsubscribe();
    });
  }

  countNights(): void {
    countNights(this.form(), this.#extra);
  }

  /** Takes the room number and the room type from the chosen room. Without a room, the chosen type is kept. */
  updateRoomType(): void {
    const room = this.#room();
    const { controls } = this.form();
    if (!room || room.LocationNumber === this.#values().locationNumber) return;
    controls.locationNumber.setValue(room.LocationNumber);
    controls.roomType.setValue(room.roomTypeId ?? null);
  }

  get #extra(): number {
    return countsDays(this.#config) ? 1 : 0;
  }
}
