/*
 * Loads one room into a form, lets the user edit it and saves it as a new or a changed room. The
 * Editor ties the steps together: #load reads the room, formValues turns it into field values,
 * prepare asks for confirmation, save sends what #entered puts together, and #saved handles the
 * reply. A room's labels are spread over three parts of the form, the building, the additional
 * fields and the assigned labels. placeOf decides the part, and mergedLabels joins them again for
 * the request. A stored customerTabletid separates a change from a creation.
 */
import { Component, computed, effect, inject, untracked, viewChild } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { FormGroup } from '@angular/forms';
import { ActivatedRoute, Router } from '@angular/router';
import { catchError, forkJoin, map, type Observable, of } from 'rxjs';

import { WidgetLinkComponent } from '../../booking-widget/widget-link.component';
import { ConfigService } from '../../core/config.service';
import { NoticeService } from '../../core/notices/notice.service';
import { isOn } from '../../core/stored-values.model';
import { AdditionalFieldsComponent } from '../../labels/additional-fields.component';
import { ArchiveFieldsComponent } from '../../labels/history/archive-fields.component';
import { LabelDraft } from '../../labels/label-draft';
import { leaseFields, type SyncEntry } from '../../labels/label.model';
import { LabelsService } from '../../labels/labels.service';
import { injectSyncEntries } from '../../labels/sync-entries';
import { injectClosingCheck } from '../../rooms/closing-check';
import { RoomTypesService } from '../../rooms/room-types.service';
import { injectRoomWord } from '../../rooms/room-word';
import type { AssignedLabel, RoomRecord, RoomSharingInfo, SavedRoom } from '../../rooms/room.model';
import { injectDialogs } from '../../shared/dialogs/dialogs';
import { SyncMarkComponent } from '../../shared/fields/sync-mark.component';
import { optional, preset, required } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { injectLeaveIfMissing } from '../../shared/forms/leave-if-missing';
import { changes } from '../../shared/forms/sent-values';
import { LabelAssignmentComponent } from './label-assignment.component';
import { RoomBuildingComponent } from './room-building.component';
import { labelsAt, mergedLabels, placeOf } from './room-labels';

interface Opened {
  /** A copied room has no id until it is saved. */
  room: Omit<RoomRecord, 'customerTabletid'> & { customerTabletid: number | null };
  /** Undefined for a copied room, or if loading has failed. */
  roomShare?: RoomSharingInfo;
}

/**
 * Maps the loaded room to the form's fields, where later keys replace those of the room. A
 * TabletStatus of 2 ticks "active" just as 1 does. If the sharing data is absent,
 * shareWithCustomer is undefined.
 */
const formValues = ({ room, roomShare }: Opened) => ({
  ...room,
  active: Number(room.TabletStatus) > 0,
  excludeocccheck: isOn(room.excludeocccheck),
  building: labelsAt('building', room)[0]?.valuelist,
  assigned: labelsAt('assigned', room),
  shareWithCustomer: roomShare?.roomSharedCustomer,
});

/**
 * The form for a room. Without an id in the address it creates a room: an empty one, or a copy that the room list has prepared.
 */
@Component({
  selector: 'room-form',
  imports: [
    AdditionalFieldsComponent,
    ArchiveFieldsComponent,
    formParts,
    LabelAssignmentComponent,
    RoomBuildingComponent,
    SyncMarkComponent,
    WidgetLinkComponent,
  ],
  templateUrl: './room-form.component.html',
  styles:
    ':host { display: block; } .check { display: flex; flex: none; align-items: center; max-width: none; min-height: var(--mat-form-field-container-height); }',
})
export class RoomFormComponent {
  readonly #appLabels = inject(LabelsService);
  readonly #config = inject(ConfigService);
  readonly #dialogs = injectDialogs();
  readonly #leaveIfMissing = injectLeaveIfMissing("You don't have access to this room", '/main/administration/rooms');
  readonly #mayClose = injectClosingCheck();
  readonly #notices = inject(NoticeService);
  readonly #rooms = inject(RoomTypesService);
  readonly #router = inject(Router);
  readonly #params = toSignal(inject(ActivatedRoute).paramMap, { requireSync: true });
  /**
   * Read once, while the form is created, so the room list has to set roomCopyData before it
   * navigates here. Only the id is used; #load fetches the source room again.
   */
  readonly #sourceId = this.#rooms.roomCopyData?.originalcustomertabletId;
  private readonly assignment = viewChild(LabelAssignmentComponent);

  protected readonly word = injectRoomWord();
  protected readonly lists = this.#rooms.lists;
  /** NaN if the address contains no valid id. */
  protected readonly roomId = computed(() => {
    // A missing parameter means a new room, so null is kept apart from an invalid id. Number(null)
    // would be 0 and hide that difference.
    const id = this.#params().get('roomId');
    return id === null ? null : Number(id);
  });
  /**
   * The callback receives the name of the form field whose typed value the synchronised one
   * replaces.
   */
  protected readonly sync = injectSyncEntries((control) => void this.reloadLabels(control));

  protected readonly form = new FormGroup({
    LocationNumber: required(),
    LocationDescription: optional(),
    roomTypeId: optional<number>(),
    identifier: optional(),
    active: preset(true),
    excludeocccheck: preset(false),
    building: optional<number>(),
    assigned: preset<AssignedLabel[]>([]),
    shareWithCustomer: preset<number[]>([]),
  });
  protected readonly fields = new LabelDraft(({ room }: Opened) => labelsAt('field', room));
  /**
   * The form and the fields have to be declared above, because they are handed over while the
   * class is still being initialised.
   */
  readonly editor = new Editor({
    form: this.form,
    drafts: [this.fields],
    values: formValues,
    captions: () => ({ building: 'Building', active: 'Active', assigned: 'Labels' }),
    // A label that is chosen but not added isn't in the control "assigned", so saving would leave
    // it out. Before the assignment part is rendered there is nothing to report.
    problem: () => (this.assignment()?.pending() ? 'Add the chosen label, or clear the field' : ''),
    load: () => this.#load(),
    // Collects the questions that a change raises before it is saved, and yields true if there is
    // nothing to ask. The stored room is compared with the entered one, so only differences lead
    // to a question.
    prepare: ({ active, shareWithCustomer }, opened): boolean | Promise<boolean> => {
      const { customerTabletid, TabletStatus, LocationNumber } = opened?.room ?? {};
      const entered = this.#entered(opened);
      // A new or copied room has no id, so there is nothing to close. Its number is just compared
      // with the loaded rooms.
      if (!customerTabletid) return this.#acceptsNumber(entered.LocationNumber.trim());
      const name = `${this.word()} ${LocationNumber}`;
      // Switching off a room that was in use concerns the whole room. This one question therefore
      // replaces those about sharing and the end of the lease below.
      if (!active && Number(TabletStatus)) return this.#mayClose({ customerTabletid }, name);
      // Finds the customers who lose access: with 4 and 7 stored and 7 still chosen, the result is
      // 4. It is undefined if no sharing data was loaded.
      const endsSharingWith = opened?.roomShare?.roomSharedCustomer?.filter((id) => !shareWithCustomer.includes(id));
      const until = this.#leaseEnd(entered);
      // Holds up to two questions. An end of lease counts only if it is set and differs from the
      // stored one, so removing the date asks nothing.
      const closes = [
        ...(endsSharingWith?.length ? [{ customerTabletid, endsSharingWith }] : []),
        ...(until && until !== this.#leaseEnd(opened!.room) ? [{ customerTabletid, until }] : []),
      ];
      // Waits for the previous answer first. A refusal ends the chain, so the second question
      // isn't shown after a "no" to the first, and two dialogs don't open at once.
      const ask = async (before: Promise<boolean>, place: (typeof closes)[number]) =>
        (await before) && this.#mayClose(place, name);
      return !closes.length || closes.reduce(ask, Promise.resolve(true));
    },
    // A copy has been opened too, but its id is null, so it is added like an empty new room.
    save: (_values, opened): Observable<unknown> =>
      opened?.room.customerTabletid ? this.#update(opened) : this.#rooms.addRoom(this.#entered(opened)),
    saved: (reply) => this.#saved(reply as string | { notice: string; room: RoomRecord }),
  });

  readonly heading = computed(() =>
    this.roomId() === null ? `New ${this.word()}` : `${this.word()} ${this.editor.stored()?.room.LocationNumber ?? ''}`,
  );
  protected readonly buildingLabel = computed(() => {
    const label = this.lists.labelsForCustomer.rows().find((label) => placeOf(label) === 'building');
    // The status is taken from the sync entry that targets this label. It is left undefined for a
    // room without an id, which has nothing to synchronise.
    const synced = this.sync.entries().find(({ destinationtagId }) => destinationtagId === label?.tagId);
    return label && { ...label, syncstatus: this.roomId() ? synced?.syncstatus : undefined };
  });
  /**
   * Stays false while the labels are loading or after a failure, so a list that is merely absent
   * isn't taken for a customer without buildings.
   */
  protected readonly lacksBuildings = computed(() => {
    const { loading, failure } = this.lists.labelsForCustomer;
    return !loading() && !failure() && !this.buildingLabel();
  });
  /**
   * Limits what can be added, not what is shown: a label that is already assigned stays in the
   * room even if it is now inactive or read-only.
   */
  protected readonly assignable = computed(() =>
    this.lists.labelsForCustomer
      .rows()
      .filter((label) => placeOf(label) === 'assigned' && isOn(label.active) && !isOn(label.readonly)),
  );
  protected readonly entered = this.editor.values;
  protected readonly assigned = computed(() => this.entered().assigned);
  protected readonly isSharing = computed(() => Boolean(this.roomId()) && this.#config.isOn('ROOM_SHARING'));

  constructor() {
    this.#rooms.getRoomTypesByCustomer();
    this.#rooms.getLabelsForCustomer();
    // A copy isn't synchronised with an outside source, even if the original is.
    const storedId = computed(() => this.editor.stored()?.room.customerTabletid);
    // Depends on the computed id alone, so reading the same room again doesn't trigger it.
    // untracked keeps signals that the list reads from becoming further triggers. This is why
    // reloadLabels has to retry the list itself.
    effect(() => {
      const roomId = storedId();
      untracked(() => (roomId ? this.sync.list.load({ roomId }) : this.sync.list.clear()));
    });
  }

  /** After a value was synchronised with its outside source, discards what the user has typed in that field. */
  protected async reloadLabels(replaced?: string): Promise<void> {
    // Gives up that one field before the room is read again; other input isn't named here. After a
    // normal save no field is passed and this step is skipped.
    if (replaced) this.editor.giveUp([replaced]);
    this.sync.list.retry();
    await this.editor.refresh();
  }

  protected syncRefresh({ interfacefieldId }: SyncEntry, control: string): void {
    this.#syncRoom({ interfacefieldIds: [interfacefieldId!] }, control);
  }

  protected syncBuildingField(tagId: number): void {
    this.#syncRoom({ destinationtagIds: [tagId] }, 'building');
  }

  protected labelAssigned(entry: AssignedLabel): void {
    // A tagId may occur once in the list. labelRemoved filters by tagId, so a second entry would
    // disappear together with the first.
    if (this.assigned().some(({ tagId }) => tagId === entry.tagId)) {
      void this.#notices.show('Label is already assigned to room', 'Error');
    } else this.#assign([...this.assigned(), entry]);
  }

  protected labelRemoved({ tagId }: { tagId: number }): void {
    this.#assign(this.assigned().filter((entry) => entry.tagId !== tagId));
  }

  #assign(entries: AssignedLabel[]): void {
    // setValue in code doesn't mark a control as changed, so this is done by hand. It comes first
    // so that listeners to the new value already find the control dirty.
    this.form.controls.assigned.markAsDirty();
    this.form.controls.assigned.setValue(entries);
  }

  /**
   * Needs a room with an id, which the ! takes for granted. The request names either interface
   * fields or target labels, depending on which of the two methods above calls it.
   */
  #syncRoom(what: { interfacefieldIds: number[] } | { destinationtagIds: number[] }, control: string): void {
    this.sync.refresh(this.#appLabels.syncRoomLabel({ destinationcustomertabletId: this.roomId()!, ...what }), control);
  }

  #load(): Observable<Opened | undefined> | undefined {
    const id = this.roomId();
    if (id !== null) {
      // Failing to load the sharing data must not block the form. forkJoin would fail as a whole,
      // so the error becomes undefined here, and #entered then sends no sharing list.
      const sharing = this.#rooms.getRoomSharingCutomerInfo(id).pipe(catchError(() => of(undefined)));
      return forkJoin([this.#getRoom(id), sharing]).pipe(map(([room, roomShare]) => room && { room, roomShare }));
    }
    if (!this.#sourceId) return undefined;
    // Spread after the source, so these values win: the copy loses its id, number and identifier
    // and keeps the rest. The id of the original travels along as originalcustomertabletId.
    const emptied = { customerTabletid: null, LocationNumber: '', identifier: null };
    return this.#getRoom(this.#sourceId).pipe(
      map((source) => source && { room: { ...source, ...emptied, originalcustomertabletId: this.#sourceId } }),
    );
  }

  #getRoom(id: number): Observable<RoomRecord | undefined> {
    // An id of NaN or 0 sends no request for the room. It yields undefined, which #leaveIfMissing
    // receives just like the result of a request.
    return (id ? this.#rooms.getCustomerRooms(id) : of(undefined)).pipe(this.#leaveIfMissing);
  }

  /**
   * Gives the day on which the lease ends, found through the labels that refer to that system
   * field. Cutting to ten characters turns "2024-03-05T12:00" into "2024-03-05", so prepare
   * compares days and ignores the time. Without loaded labels or a matching entry it is undefined.
   */
  #leaseEnd({ assignedLabels = [] }: Pick<RoomRecord, 'assignedLabels'>): string | undefined {
    const ends = this.lists.labelsForCustomer
      .rows()
      .filter((label) => Number(label.refsystemfieldId) === leaseFields.end);
    return assignedLabels.find(({ tagId }) => ends.some((label) => label.tagId === tagId))?.valuedate?.slice(0, 10);
  }

  /**
   * Builds the room for the request by laying the input over the stored room; later keys win. For
   * example, a TabletStatus of 2 stays 2 while the box remains ticked, and unticking it sends
   * false. The sharing list is included only if one was loaded, even an empty one, so a failed
   * load can't send an empty list in its place.
   */
  #entered(opened: Opened | undefined): SavedRoom {
    const { active, building, assigned, shareWithCustomer, ...own } = this.form.getRawValue();
    const stored = opened?.room;
    // The box "active" can't express "only for options". If the user doesn't change the box, the stored status is kept.
    const status = active === Number(stored?.TabletStatus) > 0 ? {} : { TabletStatus: active };
    const entered = { assigned, building, fields: this.fields.allValues() };
    return {
      ...stored,
      ...changes(own, { excludeocccheck: false, ...stored }),
      ...status,
      LocationNumber: own.LocationNumber!,
      assignedLabels: mergedLabels(stored, entered, this.buildingLabel()),
      additionalFields: null,
      fullUpdate: true,
      ...(opened?.roomShare?.roomSharedCustomer && { shareWithCustomer }),
    };
  }

  #update(opened: Opened): Observable<string> {
    // Tells the request which labels the form could edit, apart from the assigned ones. Offered
    // fields 4 and 6 with building label 9 give 4, 6, 9.
    const availableTagIds = [...this.fields.offeredIds(), this.buildingLabel()?.tagId ?? ('' as const)];
    return this.#rooms.editRoom({ ...this.#entered(opened), availableTagIds });
  }

  /**
   * Compares the number exactly with the rooms that are currently loaded. A duplicate is allowed
   * if the user confirms it.
   */
  async #acceptsNumber(number: string): Promise<boolean> {
    if (!this.lists.customerRooms.rows().some(({ LocationNumber }) => LocationNumber === number)) return true;
    const word = this.word();
    return this.#dialogs.confirm({
      title: `Duplicate ${word} Number`,
      message: `The ${word} number is being used for another ${word}. Would you like to continue?`,
    });
  }

  #saved(reply: string | { notice: string; room: RoomRecord }): void {
    // Changing a room replies with a text, and the form stays open and reads the stored state
    // again. Adding one replies with the room, whose new id is needed for the address. replaceUrl
    // drops the address of the empty form from the history, so going back doesn't return to it.
    if (typeof reply === 'string') {
      void this.#notices.show(reply);
      void this.reloadLabels();
      return;
    }
    void this.#notices.show(reply.notice);
    void this.#router.navigate(['/main/administration/room', reply.room.customerTabletid], { replaceUrl: true });
  }
}
