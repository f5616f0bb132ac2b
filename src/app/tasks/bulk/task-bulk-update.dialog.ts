/*
 * Collects the values for a bulk update of the selected tasks in one form and sends a request for
 * each kind of change. What counts as filled is derived from the form and from the additional
 * fields, which are held outside it. That one result drives the button's text, the form's validity
 * and the choice of requests. On saving, completing tasks first passes a check for unsent
 * checklist answers, then the requests go to the bulk service as one sequence, and the dialog
 * closes after it.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { FormGroup, Validators } from '@angular/forms';
import { MatExpansionModule } from '@angular/material/expansion';
import type { DateTime } from 'luxon';
import type { Observable } from 'rxjs';

import { withRows } from '../../core/requests/loaded-list';
import { UsersService } from '../../core/users.service';
import { AdditionalFieldsComponent } from '../../labels/additional-fields.component';
import { choosableUsers } from '../../labels/label-values';
import type { ValuedLabel } from '../../labels/label.model';
import { isForDepartment } from '../../posts/surveys/survey.model';
import { utcMidnight } from '../../shared/dates/days';
import { injectDialog } from '../../shared/dialogs/dialog';
import { injectDialogs } from '../../shared/dialogs/dialogs';
import { optional, preset, required } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { keptAnswers } from '../checklist/unsent-answers';
import { enableWhen } from '../enable-when';
import { fieldEntries } from '../task-labels';
import { TaskTemplateService } from '../task-template.service';
import { personName } from '../task-texts';
import { isClosed, statusNames, type TaskLabelEntry, type TaskMemberRef, TaskStatus } from '../task.model';
import type { BulkContext, TaskBulkFieldValues } from './task-bulk.model';
import { TaskBulkService } from './task-bulk.service';

const panels: Record<BulkContext, { name: string; action: string }> = {
  status: { name: 'Status', action: 'Update Tasks Status' },
  standard: { name: 'Standard Fields', action: 'Update Standard Fields' },
  additional: { name: 'Additional Fields', action: 'Update Additional Fields' },
  archive: { name: 'Archive', action: 'Archive Tasks' },
};

/**
 * The dialog for bulk updates of the selected tasks. It applies the values of all panels, open or not, so the button names the
 * filled ones.
 */
@Component({
  selector: 'app-task-bulk-update',
  imports: [AdditionalFieldsComponent, formParts, MatExpansionModule],
  templateUrl: './task-bulk-update.dialog.html',
  styles:
    'p { margin: 0 0 1rem; color: var(--mat-sys-on-surface-variant); font: var(--mat-sys-body-medium); letter-spacing: 0; }',
})
export class TaskBulkUpdateComponent {
  readonly #bulk = inject(TaskBulkService);
  readonly #dialogs = injectDialogs();
  readonly #users = inject(UsersService);
  readonly dialog = injectDialog();

  protected readonly count = computed(() => this.#bulk.selectedTasksForBulkUpdate.rows().length);
  protected readonly activeAccordion = signal<BulkContext>('status');
  /**
   * With several filled panels the text joins their names, for example "Update Standard Fields and
   * Status". With one, its own action is shown even if another panel is open, and with none, that
   * of the open panel.
   */
  protected readonly action = computed(() => {
    // The form's raw value is not a signal. This read is there for its dependency, so that the
    // text is computed again when the form changes.
    this.editor.events();
    const filled = this.#filledPanels();
    if (filled.length > 1) return `Update ${filled.map((panel) => panels[panel].name).join(' and ')}`;
    return panels[filled[0] ?? this.activeAccordion()].action;
  });
  /**
   * Neither a form control nor a signal, so whoever sets it must also make the form validate
   * again, as `takeFields` does.
   */
  #additionalFields: TaskLabelEntry[] = [];

  protected readonly statuses = [TaskStatus.inProgress, TaskStatus.hold, TaskStatus.complete, TaskStatus.canceled].map(
    (value) => ({ value, text: statusNames[value] }),
  );
  readonly #allChecklists = inject(TaskTemplateService).taskSurveys;
  /** The checklists that fit the departments of all selected tasks. */
  protected readonly checklists = withRows(
    this.#allChecklists,
    computed(() => {
      // A checklist is dropped as soon as one selected task's department doesn't fit. With nothing
      // selected, `every` is true and all checklists remain.
      const tasks = this.#bulk.selectedTasksForBulkUpdate.rows();
      return this.#allChecklists
        .rows()
        .filter((checklist) => tasks.every((task) => isForDepartment(checklist, task.departmentId)));
    }),
  );
  protected readonly availableUsers = withRows(
    this.#users.staff,
    computed(() =>
      choosableUsers(this.#users.staff.rows(), null).map((user) => ({
        value: user.userId,
        text: personName(user) ? `${personName(user)}(${user.userName})` : user.userName,
      })),
    ),
  );

  /**
   * `reminderDate` is required, but a disabled control doesn't count for validity. It therefore
   * blocks saving only while `enableWhen` has it enabled, that is, with a reminder that doesn't
   * use the due date.
   */
  protected readonly form = new FormGroup({
    status: optional<number>(),
    sendNotifications: preset(false),
    archiveStatus: preset(false),
    archive: preset(false),
    notifyOfArchive: preset(false),
    issueDesc: optional(Validators.maxLength(10_000)),
    tasksurveyId: optional<number>(),
    respMembers: optional<number[]>(),
    sendNotificationToNewRespUsers: preset(false),
    dueDate: optional<DateTime>(),
    reminder: preset(false),
    useDue: preset(false),
    reminderDate: required<DateTime>(),
  });
  protected readonly editor = new Editor({
    form: this.form,
    problem: () => (this.count() ? '' : 'Select the tasks first'),
    // Only completing needs the question about unsent answers. Any other status, or none, goes on
    // without it.
    prepare: ({ status }) => status !== TaskStatus.complete || this.#mayLeaveAnswers(),
    save: () => this.#update(),
    saved: () => this.dialog.close(),
  });

  constructor() {
    this.#users.get();
    this.#allChecklists.load();
    enableWhen(this.form, ({ status, reminder, useDue }) => ({
      archiveStatus: isClosed({ maintenancestatusId: status ?? 0 }),
      reminderDate: reminder && !useDue,
    }));
    // Makes the form invalid while no panel is filled, so that there is always a request to send
    // from a valid form.
    this.form.addValidators(() => (this.#filledPanels().length ? null : { idle: true }));
    // Adding a validator doesn't run it. Without this call the untouched form would count as valid
    // until its first change.
    this.form.updateValueAndValidity();
  }

  protected takeFields(labels: ValuedLabel[]): void {
    // An empty list instead of a missing one, because `#bulkTaskData` and `#filledPanels` rely on
    // its length.
    this.#additionalFields = fieldEntries(labels) ?? [];
    this.form.updateValueAndValidity();
  }

  /**
   * Asks before tasks are completed whose checklist answers are only stored on this device, as the button of a single task
   * does.
   */
  async #mayLeaveAnswers(): Promise<boolean> {
    const tasks = this.#bulk.selectedTasksForBulkUpdate.rows();
    // The results have the same order as `tasks`, which is why the filter below can match them by
    // index.
    const kept = await Promise.all(tasks.map(({ maintenanceId }) => keptAnswers(maintenanceId)));
    const names = tasks.filter((_task, index) => kept[index]).map(({ issueDesc }) => `"${issueDesc}"`);
    if (!names.length) return true;
    return this.#dialogs.confirm({
      title: `Complete without the ${names.length === 1 ? 'checklist' : 'checklists'}?`,
      message: `The answers for ${names.join(', ')} are not sent yet. They are stored on this device only.`,
      buttons: [
        { label: 'Cancel', value: '' },
        { label: 'Complete anyway', value: true },
      ],
    });
  }

  /**
   * The order of the keys in `isFilled` is also the order in the button's text and the order in
   * which the requests are sent: standard, additional, status, archive.
   */
  #filledPanels(): BulkContext[] {
    const { status, archive } = this.form.getRawValue();
    // `schedule` is present in every result and the additional fields have a panel of their own.
    // If either stayed in `standard`, its count of keys would report that panel as filled without
    // any input.
    const { schedule: _schedule, additionalFields, ...standard } = this.#bulkTaskData();
    const isFilled = {
      standard: Object.keys(standard).length,
      additional: additionalFields?.length,
      status,
      archive,
    };
    return (Object.keys(isFilled) as BulkContext[]).filter((panel) => isFilled[panel]);
  }

  /**
   * Contains only what the user has filled in, since a missing field means that it stays
   * unchanged. A reminder that uses the due date gives `reminder` and `useDue` but no
   * `reminderDate`. A description of spaces only is left out, while any other is sent untrimmed.
   */
  #bulkTaskData(): TaskBulkFieldValues {
    // The raw value also includes disabled controls. A reminder date that was picked earlier is
    // still in it after `useDue` is ticked, so the conditions below have to drop it.
    const { issueDesc, tasksurveyId, respMembers, dueDate, reminder, useDue, reminderDate, ...values } =
      this.form.getRawValue();
    return {
      schedule: {},
      ...(issueDesc?.trim() && { issueDesc }),
      ...(tasksurveyId && { tasksurveyId }),
      ...(respMembers?.length && {
        respMembers: respMembers.map((id): TaskMemberRef => ({ id, type: 'user' })),
        sendNotificationToNewRespUsers: values.sendNotificationToNewRespUsers,
      }),
      ...(dueDate && { dueDate: utcMidnight(dueDate) }),
      ...(reminder && { reminder, useDue }),
      ...(reminder && !useDue && reminderDate && { reminderDate: utcMidnight(reminderDate) }),
      ...(this.#additionalFields.length && { additionalFields: this.#additionalFields }),
    };
  }

  #update(): Observable<unknown> {
    const { status, sendNotifications, archiveStatus, notifyOfArchive } = this.form.getRawValue();
    // The checkbox is disabled while it is hidden, and then has no effect.
    const archives = this.form.controls.archiveStatus.enabled && archiveStatus;
    // These are functions so that a request is built only for a filled panel. `status!` relies on
    // this, as the status is null or undefined when its panel is empty.
    const requests: Record<BulkContext, () => Observable<unknown>> = {
      standard: () => this.#bulk.taskStandardFieldBulkUpdate(this.#bulkTaskData()),
      additional: () => this.#bulk.taskAdditionalFieldBulkUpdate(this.#additionalFields),
      status: () => this.#bulk.taskStatusFieldBulkUpdate(status!, sendNotifications, archives),
      archive: () => this.#bulk.taskArchiveFieldBulkUpdate(notifyOfArchive),
    };
    const filled = this.#filledPanels();
    // The request for the standard fields also contains the additional fields.
    const sent = filled.filter((panel) => panel !== 'additional' || !filled.includes('standard'));
    // All requests are built here, before the first one is sent, so they all name the same
    // selected tasks. With standard, additional and status filled, two are sent: standard, then
    // status.
    return this.#bulk.updateBy(...sent.map((panel) => requests[panel]()));
  }
}
