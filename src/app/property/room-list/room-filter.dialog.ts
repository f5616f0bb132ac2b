/*
 * Edits the filter of the room list and stores it for the list to read. The constructor loads the
 * stored values, #show puts them into the form, and saving writes them back before the dialog
 * closes. The input lives in three places: the form group, the signal for labels and the separate
 * control for buildings. The buildings have their own key, "buildingTree", and are also copied
 * into "roomfilter" on saving.
 */
import { Component, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { FormGroup } from '@angular/forms';

import { ConfigService } from '../../core/config.service';
import { LoginService } from '../../core/session/login.service';
import { readStored, store } from '../../core/stored-input/preferences';
import { LabelFilterComponent } from '../../label-filter/label-filter.component';
import { bracketProblem, type LabelFilter } from '../../label-filter/label-filter.model';
import { BuildingFilterComponent } from '../../records/filters/building-filter.component';
import { RoomTypesService } from '../../rooms/room-types.service';
import { injectRoomWord } from '../../rooms/room-word';
import type { RoomFilter } from '../../rooms/room.model';
import { injectDialog } from '../../shared/dialogs/dialog';
import { optional, preset } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';

/** The filter of the room list. It is stored on this device. */
@Component({
  selector: 'app-room-filter',
  imports: [BuildingFilterComponent, formParts, LabelFilterComponent],
  template: `
    <app-dialog filter size="large" [heading]="'Filter ' + word() + 's'">
      <form [formGroup]="form" [appForm]="editor">
        <app-load-failure [lists]="[lists.roomTypes, lists.labelsForCustomer]" />
        <div class="field-row">
          <app-text-field label="Room Number" [control]="form.controls.roomNum" />
          @if (lists.roomTypes.rows().length) {
            <app-select-field
              label="Room Type"
              optionValue="roomTypeId"
              optionText="roomTypeName"
              [control]="form.controls.roomTypeId"
              [options]="lists.roomTypes"
            />
          }
          <app-select-field label="Status" none="--" [control]="form.controls.TabletStatus" [options]="statuses" />
        </div>
        <label-filter [moduleTypeId]="3" [labelFilter]="roomLabels()" [tags]="lists.labelsForCustomer.rows()" />
        <app-building-filter [spreads]="false" [formControl]="buildings" />
      </form>
      <app-save-bar [label]="'Get ' + word() + 's'" [editor]="editor">
        <button matButton class="warn" type="button" (click)="resetFilter()">Reset Filters</button>
      </app-save-bar>
    </app-dialog>
  `,
})
export class RoomFilterDialog {
  readonly #config = inject(ConfigService);
  readonly #login = inject(LoginService);
  readonly #rooms = inject(RoomTypesService);
  readonly dialog = injectDialog();
  /**
   * The filter as it was last shown. It carries settings without a field in this dialog, such as
   * filterBy and orderBy, through to the next save.
   */
  #roomfilter: RoomFilter = {};

  protected readonly word = injectRoomWord();
  protected readonly lists = this.#rooms.lists;
  protected readonly statuses = [
    { value: 0, text: 'Inactive' },
    { value: 1, text: 'Active' },
  ];
  protected readonly roomLabels = signal<LabelFilter>({ labels: [] });
  /** A chosen building is stored immediately, so closing the dialog can't lose it. */
  protected readonly buildings = preset<number[]>([]);
  protected readonly form = new FormGroup({
    roomNum: preset(''),
    roomTypeId: optional<number>(),
    TabletStatus: optional<0 | 1>(),
  });
  protected readonly editor = new Editor({
    form: this.form,
    problem: () => bracketProblem(this.roomLabels().labels ?? []),
    // The spread comes first, so the visible fields replace the older values. An empty room type
    // is stored as undefined instead of null.
    prepare: ({ roomNum, roomTypeId, TabletStatus }) =>
      store('roomfilter', {
        ...this.#roomfilter,
        roomNum,
        roomTypeId: roomTypeId ?? undefined,
        TabletStatus,
        labels: this.roomLabels().labels,
        buildingFilter: this.buildings.value,
      } satisfies RoomFilter),
    saved: () => this.dialog.close(),
  });

  constructor() {
    this.#rooms.getRoomTypes();
    this.#rooms.getLabelsForCustomer();
    // The default applies if nothing is stored. Both reads finish later, so the form first appears
    // with its initial values.
    void readStored<RoomFilter>('roomfilter').then((stored = {}) => this.#show(stored));
    // Without emitEvent: false, loading the buildings would run the subscription below and write
    // the same ids straight back.
    void readStored<number[]>('buildingTree').then((ids = []) => this.buildings.setValue(ids, { emitEvent: false }));
    this.buildings.valueChanges.pipe(takeUntilDestroyed()).subscribe((ids) => void store('buildingTree', ids));
  }

  /**
   * Resets what is shown; "roomfilter" keeps its old content until the user saves. The buildings
   * differ: setting them to an empty list emits, so "buildingTree" is overwritten at once.
   */
  protected resetFilter(): void {
    // An empty setting counts as absent because of ||. The user's configuration comes first, then
    // the general one, and finally "currentlyStaying".
    const shown = this.#login.getConfig('"Show Me" Default') || this.#config.check('SETTINGS_DEFAULTFILTER_SHOWME');
    this.#show({ filterBy: (shown as string | null) || 'currentlyStaying', orderBy: 'lastName' });
    this.buildings.setValue([]);
  }

  #show(filter: RoomFilter): void {
    this.#roomfilter = filter;
    // Fields that the filter lacks return to their defaults. The labels aren't part of the form
    // group and have to be set separately.
    this.form.reset(filter);
    this.roomLabels.set({ labels: filter.labels ?? [] });
  }
}
