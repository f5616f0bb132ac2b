/*
 * Lists the tasks of the open record and narrows them by two switches, one for archived tasks and
 * one for tasks of the contact. The tasks stay in OpenRecordService: the constructor asks for
 * them, and the rows shown are computed from them. Changes announced by TaskService are merged
 * into the record there, so the list follows without a new request.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { MatCheckbox } from '@angular/material/checkbox';
import { MatSlideToggle } from '@angular/material/slide-toggle';

import { withRows } from '../../../core/requests/loaded-list';
import { LoginService } from '../../../core/session/login.service';
import { JourneyActionsService } from '../../../journey-item/journey-actions.service';
import { RecordDataType } from '../../../records/open-record.model';
import { OpenRecordService } from '../../../records/open-record.service';
import { ListStateComponent } from '../../../shared/lists/list-state.component';
import { buttonParts } from '../../../shared/page/button-parts';
import { injectBulkUpdate } from '../../../tasks/bulk/bulk-update';
import { TaskSummaryComponent } from '../../../tasks/summary/task-summary.component';
import type { Task } from '../../../tasks/task.model';
import { TaskService } from '../../../tasks/task.service';
import { partList } from '../part-list';

/** The panel with the tasks of the open record. */
@Component({
  selector: 'app-record-tasks',
  imports: [buttonParts, ListStateComponent, MatCheckbox, MatSlideToggle, TaskSummaryComponent],
  templateUrl: './record-tasks.component.html',
  styles: `
    @use '../../../shared/blocks/tools';
  `,
})
export class RecordTasksComponent {
  readonly #openRecord = inject(OpenRecordService);
  /**
   * Read once, so the panel may only be created while a record is open. RecordPanels removes it
   * when the active record changes.
   */
  readonly #record = this.#openRecord.record()!;
  readonly #tasks = inject(TaskService);
  readonly #all = partList(({ tasks }) => tasks);
  /**
   * Both arguments are functions because guestTasks is initialized further down and would still be
   * undefined here.
   */
  protected readonly bulk = injectBulkUpdate(
    () => this.#openRecord.getRecordData(RecordDataType.tasks),
    () => this.guestTasks.rows(),
  );

  protected readonly actions = inject(JourneyActionsService);
  protected readonly opensTasks = inject(LoginService).may('taskManager');
  protected readonly isContact = this.#record.kind === 'contact';
  protected readonly includeArchivedTask = signal(false);
  protected readonly contactTasks = signal(false);
  /**
   * Looks at the unfiltered tasks; the filtered rows would lack archived tasks while these are
   * switched off.
   */
  protected readonly hasArchived = computed(() => this.#all.rows().some(({ archived }) => archived));
  protected readonly guestTasks = withRows(
    this.#all,
    computed(() => this.#all.rows().filter((task) => this.#isListed(task))),
  );

  constructor() {
    this.#openRecord.getRecordData(RecordDataType.tasks);
    this.#tasks.changes.pipe(takeUntilDestroyed()).subscribe((change) => {
      // Fields in the change replace those of the task with the same id, and its other fields
      // stay.
      const changed = (task: Task) => (task.maintenanceId === change.maintenanceId ? { ...task, ...change } : task);
      this.#openRecord.change(this.#record, ({ tasks }) => ({ tasks: tasks?.map(changed) }));
    });
  }

  /**
   * A task with only a guestMasterId is listed for a contact, but for a stay only while
   * contactTasks is on. The archive switch applies in both cases.
   */
  #isListed({ customerGuestInstanceId, guestMasterId, archived }: Task): boolean {
    if (archived && !this.includeArchivedTask()) return false;
    if (this.contactTasks()) return Boolean(guestMasterId);
    return Boolean(customerGuestInstanceId || (this.isContact && guestMasterId));
  }
}
