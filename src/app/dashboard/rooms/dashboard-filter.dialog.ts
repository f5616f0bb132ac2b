/*
 * Edits a copy of the dashboard's room filter and sends it back as one request. `#show` spreads a
 * filter over two form groups, one control and two label signals, and remembers it in `#started`.
 * On submit, `#request` lays the edits over that remembered filter, so conditions without a
 * control survive. The editor passes the result to the `getDashboard` stream of the service and
 * then closes the dialog. A reset uses the same path with the default filter.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { FormGroup } from '@angular/forms';
import { map, of } from 'rxjs';

import { CompanySelectComponent } from '../../companies/company-select.component';
import { ConfigService } from '../../core/config.service';
import { LoadedList } from '../../core/requests/loaded-list';
import { TranslationService } from '../../core/translation.service';
import { LabelFilterComponent } from '../../label-filter/label-filter.component';
import { bracketProblem, type LabelFilter } from '../../label-filter/label-filter.model';
import { type Label, ModuleId } from '../../labels/label.model';
import { LabelsService } from '../../labels/labels.service';
import { ContactFieldComponent } from '../../records/contact-field/contact-field.component';
import { BuildingFilterComponent } from '../../records/filters/building-filter.component';
import { GuestStatusService } from '../../records/guest-status.service';
import type { InstanceType } from '../../records/record-types.service';
import { RoomsService } from '../../rooms/rooms.service';
import { localMidnight } from '../../shared/dates/days';
import { injectDialog } from '../../shared/dialogs/dialog';
import { selectParts } from '../../shared/fields/select-parts';
import { optional } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { changes } from '../../shared/forms/sent-values';
import { type DashboardRoomFilter, type RoomConditions, type ShowRooms, showRoomsChoices } from '../dashboard.model';
import { DashboardService } from '../dashboard.service';
import { noConditions } from '../room-filter';

type Conditions = Pick<DashboardRoomFilter, 'filter' | 'roomLabels' | 'buildingFilter'>;

/** Edits the filter of the timeline: conditions for units and for stays. */
@Component({
  selector: 'app-dashboard-filter',
  imports: [
    BuildingFilterComponent,
    CompanySelectComponent,
    ContactFieldComponent,
    formParts,
    LabelFilterComponent,
    selectParts,
  ],
  templateUrl: './dashboard-filter.dialog.html',
  styles: `
    .all {
      display: block;
      padding-left: 0.5rem;
    }
    label-filter {
      display: block;
      margin-block: 0.75rem;
    }
  `,
})
export class DashboardFilterComponent {
  readonly #dashboard = inject(DashboardService);
  readonly dialog = injectDialog();
  protected readonly config = inject(ConfigService);
  protected readonly labels = inject(LabelsService);
  protected readonly rooms = inject(RoomsService);
  protected readonly words = inject(TranslationService).items;

  /**
   * The names match the fields of the filter, so `reset` can take the filter as it is and
   * `changes` can compare the two.
   */
  protected readonly unit = new FormGroup({
    customerTabletId: optional<number[]>(),
    roomType: optional<number[]>(),
    showRooms: optional<ShowRooms>(),
    roomStatus: optional<'0' | '1'>(),
    buildingStatus: optional<number[]>(),
    sort: optional<number>(),
  });
  /**
   * These conditions belong to `guestFilter`, one level deeper in the filter, and therefore have
   * their own group.
   */
  protected readonly stay = new FormGroup({
    guestStatus: optional<number[]>(),
    instanceTypeId: optional<number>(),
    payeeId: optional<number>(),
    companyId: optional<number>(),
  });
  protected readonly buildingFilter = optional<number[]>();
  /** The complete form. The label filters add their own controls to it. */
  protected readonly form = new FormGroup({ unit: this.unit, stay: this.stay, buildingFilter: this.buildingFilter });
  /**
   * The label conditions are read from these signals when the request is built, not from the
   * values of the form.
   */
  protected readonly roomLabels = signal<LabelFilter>({});
  protected readonly stayLabels = signal<LabelFilter>({});
  /** The conditions with which the form was filled. */
  #started!: RoomConditions;

  protected readonly editor = new Editor({
    form: this.form,
    // The labels of units are checked first, so their problem is the one reported if both label
    // filters have one.
    problem: () => bracketProblem(this.roomLabels().labels ?? []) || bracketProblem(this.stayLabels().labels ?? []),
    // Passing the request on is synchronous. `of` wraps it because the editor expects an
    // observable, which then completes at once.
    save: () => of(this.#dashboard.getDashboard.next(this.#request())),
    saved: () => this.dialog.close(),
  });

  /**
   * Leaves out units whose status is 0 or not a number, and the unit with the number "0". "Select
   * all" uses this list too, so it can't tick a unit that is left out.
   */
  protected readonly roomList = computed(() =>
    this.rooms.roomList
      .rows()
      .filter(({ TabletStatus, LocationNumber }) => Number(TabletStatus) && LocationNumber !== '0'),
  );
  protected readonly showRoomsChoices = showRoomsChoices;
  protected readonly roomStatuses = [
    { value: '1', text: 'Active' },
    { value: '0', text: 'In-Active' },
  ];
  protected readonly statuses = inject(GuestStatusService).stayStatusList;
  /**
   * If the answer has no types, the list is empty instead of undefined.
   */
  protected readonly instanceTypes = new LoadedList(() =>
    this.#dashboard.guestFilterMetadata().pipe(map(({ instanceTypes = [] }) => instanceTypes as InstanceType[])),
  );
  protected readonly labelList = toSignal(this.labels.filteredLabelsObservable(ModuleId.room, -1), {
    initialValue: [],
  });
  readonly #stayLabelList = toSignal(this.labels.filteredLabelsObservable(ModuleId.stay, -1, true));
  /**
   * The signal above has no initial value, so it is undefined until the labels arrive. The
   * template gets an empty list meanwhile.
   */
  protected readonly guestLabels = computed(() => (this.#stayLabelList() ?? []) as Label[]);

  constructor() {
    this.rooms.callRoomApi();
    this.rooms.getRoomTypes();
    this.instanceTypes.load();
    // A deep copy, because the filter holds nested arrays and objects. Edits that are never
    // submitted must not reach the filter that the dashboard uses.
    const held = structuredClone(this.#dashboard.roomViewFilter());
    // Takes the start from the period on the screen, so that applying other conditions doesn't
    // move the timeline to another day.
    this.#show({ ...held, filter: { ...held.filter, startDate: localMidnight(this.#dashboard.period().start) } });
  }

  protected selectAll(isTicked: boolean): void {
    const { customerTabletId } = this.unit.controls;
    // Setting a value from code doesn't mark a control as changed, unlike input by the user.
    customerTabletId.markAsDirty();
    customerTabletId.setValue(isTicked ? this.roomList().map(({ customerTabletid }) => customerTabletid) : []);
  }

  /** Whether this building status can't be deselected, because it is the only selected one. */
  protected isActiveFilterOptionDisabled(value: number): boolean {
    // An array with one entry reads like that entry: `[1]` becomes "1" and equals the value 1.
    // With `[1, 2]` the text is "1,2", so neither status is locked.
    return String(this.unit.controls.buildingStatus.value) === String(value);
  }

  /** Resets the form. The default filter has no start date, so the period starts today again. */
  protected resetFilter(): void {
    this.#show(noConditions());
    // `#show` resets the controls and so makes them count as untouched. Without this line, a reset
    // wouldn't look like a change of the form.
    this.form.markAsDirty();
  }

  #show({ filter, roomLabels, buildingFilter = [] }: Conditions): void {
    // Has to be the same filter that fills the controls, because `#request` compares the form with
    // it.
    this.#started = filter;
    this.unit.reset(filter);
    // A filter without conditions for stays gives undefined here, which resets the controls to
    // their defaults.
    this.stay.reset(filter.guestFilter);
    this.buildingFilter.reset(buildingFilter);
    this.roomLabels.set(roomLabels);
    this.stayLabels.set({ labels: filter.guestFilter?.labels ?? [] });
  }

  #request(): Partial<DashboardRoomFilter> {
    const [started, stay] = [this.#started, this.#started.guestFilter ?? {}];
    // Later spreads win: first the former conditions, including those without a control, then the
    // edited ones, then the labels from their signal.
    const guestFilter = { ...stay, ...changes(this.stay.getRawValue(), stay), ...this.stayLabels() };
    // Turns null, the value of an emptied field, into undefined, which JSON leaves out.
    guestFilter.instanceTypeId ??= undefined;
    const filter = { ...started, ...changes(this.unit.getRawValue(), started), guestFilter } as RoomConditions;
    // Taken straight from the control instead of from the comparison. A cleared field gives
    // undefined, while "select none" leaves an empty list.
    filter.customerTabletId = this.unit.controls.customerTabletId.value ?? undefined;
    const roomLabels = this.roomLabels();
    const buildingFilter = this.buildingFilter.value ?? [];
    // Two values are sent twice: the start date at the top and inside `filter`, and the unit
    // labels as `roomLabels` and as the plain list `labels`.
    return { startDate: filter.startDate, filter, roomLabels, labels: roomLabels.labels, buildingFilter };
  }
}
