/*
 * Connects the filter form and the label filter with the surrounding page. A new `init` fills both
 * and records the result as already told. Later changes of the form are gathered briefly, turned
 * into a complete filter and emitted through `changed`, but only if that filter differs from the
 * last one told. The lists of users, departments, room types, buildings and rooms come from shared
 * services, and the rooms are requested again whenever the buildings change.
 */
import { booleanAttribute, Component, computed, inject, input, type OnChanges, output, signal } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { FormGroup } from '@angular/forms';
import { asapScheduler, debounceTime } from 'rxjs';

import { BuildingService } from '../../buildings/building.service';
import { withRows } from '../../core/requests/loaded-list';
import { TranslationService } from '../../core/translation.service';
import { UsersService } from '../../core/users.service';
import { LabelFilterComponent } from '../../label-filter/label-filter.component';
import type { LabelFilter } from '../../label-filter/label-filter.model';
import { ModuleId } from '../../labels/label.model';
import { LabelsService } from '../../labels/labels.service';
import { RoomTypesService } from '../../rooms/room-types.service';
import { formParts } from '../../shared/forms/form-parts';
import { holdForm } from '../../shared/forms/mistakes';
import { injectWords } from '../task-texts';
import { filterChoices, filterOf, showFilter, taskFilterForm } from './task-filter-form';
import { MemberOption, type TaskFilter } from './task-filter.model';
import { TaskFilterService } from './task-filter.service';

/**
 * The fields of a task filter. The component stores nothing: it reports each change to the surrounding form, which is invalid
 * while this one is.
 */
@Component({
  selector: 'task-filter',
  imports: [formParts, LabelFilterComponent],
  templateUrl: './task-filter.component.html',
  styles: '.sections { max-width: none; }',
})
export class TaskFilterComponent implements OnChanges {
  readonly #service = inject(TaskFilterService);
  readonly #users = inject(UsersService);
  protected readonly translate = inject(TranslationService);

  /** Whether this is part of the filter of another list. Then the fields for the calendar are hidden. */
  readonly subFilter = input(false, { transform: booleanAttribute });
  /** The filter to show. A new object fills the form again. */
  readonly init = input<TaskFilter | null>();
  readonly changed = output<TaskFilter>();

  protected readonly fields = taskFilterForm();
  /** `labels` contains the controls of the label filter. */
  protected readonly form = new FormGroup({ fields: this.fields, labels: new FormGroup({}) });
  protected readonly taskLabels = signal<LabelFilter>({ labels: [] });
  /**
   * The filter that last filled the form. `filterOf` takes from it the fields that have no
   * control.
   */
  #started: TaskFilter = {};
  /**
   * The last filter that was filled in or emitted, as JSON, so that it can be compared by content.
   */
  #told = '';

  protected readonly words = injectWords();
  protected readonly choices = filterChoices;
  protected readonly module = ModuleId.task;
  protected readonly labels = inject(LabelsService);
  protected readonly labelList = toSignal(this.labels.filteredLabelsObservable(ModuleId.task, -1), {
    initialValue: [],
  });
  protected readonly staff = this.#users.staff;
  protected readonly roomTypes = inject(RoomTypesService).lists.roomTypesByCustomer;
  protected readonly buildingList = inject(BuildingService).choosable;
  /**
   * Puts "General" with the id 0 before the loaded departments.
   */
  protected readonly departments = withRows(
    this.#users.taskDepartments,
    computed(() => [{ refDepartmentid: 0, Description: 'General' }, ...this.#users.taskDepartments.rows()]),
  );
  /**
   * A room reads like "101-Suite:Sea view". The type and the description are left out with their
   * separators if they are empty.
   */
  protected readonly rooms = withRows(
    this.#service.roomsData,
    computed(() =>
      this.#service.roomsData.rows().map(({ customerTabletid, LocationNumber, roomTypeName, LocationDescription }) => ({
        value: customerTabletid,
        text:
          LocationNumber +
          (roomTypeName ? `-${roomTypeName}` : '') +
          (LocationDescription ? `:${LocationDescription}` : ''),
      })),
    ),
  );

  constructor() {
    this.#users.get();
    this.#users.getTaskDepartments();
    this.roomTypes.load();
    this.buildingList.load();
    holdForm(this.form);
    // Waits until the label filter has updated its rows, which happens after its controls have emitted.
    this.form.valueChanges.pipe(debounceTime(0, asapScheduler), takeUntilDestroyed()).subscribe(() => this.#tell());
  }

  ngOnChanges(): void {
    // Without a filter, the calendar option starts as "Show all users".
    this.#started = this.init() ?? { memberOptions: MemberOption.all };
    showFilter(this.fields, this.#started);
    // Cloned, because editing the labels in place would otherwise change the object that the
    // parent passed in.
    this.taskLabels.set({ labels: structuredClone(this.#started.labels ?? []) });
    // Must come after the fields and labels are filled. Filling makes the form emit, and the
    // delayed `#tell` then finds the same JSON and stays silent instead of reporting a change that
    // the user didn't make.
    this.#told = JSON.stringify(this.#record());
    this.#service.getRooms(this.#started.building ?? []);
  }

  protected chooseMemberOption(): void {
    // Clears both lists, so that users picked under the former option don't carry over to the new
    // one.
    this.fields.patchValue({ taskUsers: null, selectedUsers: null });
  }

  protected chooseBuildings(): void {
    // The chosen rooms may lie outside the new buildings, so they are dropped before the new list
    // is requested.
    this.fields.controls.rooms.setValue(null);
    this.#service.getRooms(this.fields.controls.building.value ?? []);
  }

  #record(): TaskFilter {
    const { labels } = this.taskLabels();
    // Without labels the key is absent, not an empty list. The clone keeps later edits out of a
    // filter that has already been emitted.
    return { ...filterOf(this.fields, this.#started), ...(labels?.length && { labels: structuredClone(labels) }) };
  }

  #tell(): void {
    const record = this.#record();
    if (JSON.stringify(record) === this.#told) return;
    // Stored before emitting, so that the same state isn't reported twice.
    this.#told = JSON.stringify(record);
    this.changed.emit(record);
  }
}
