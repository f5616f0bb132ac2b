/*
 * Edits a stored task template or creates a new one, depending on whether `templateId` is 0. The
 * `Editor` loads the template into the form through `values`, and `#entered` turns the form back
 * into a template for saving. The link type steers much of the rest: it decides which due and
 * schedule fields count, what may end a repetition and which values are forced on saving. The
 * constructor also watches this type, to tell the user what happens when a stored reminder
 * template becomes something else.
 */
import { Component, computed, inject, input, numberAttribute } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { FormGroup } from '@angular/forms';
import { Router } from '@angular/router';
import { filter, map } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { injectDialogs } from '../../shared/dialogs/dialogs';
import { wholeNumber } from '../../shared/fields/whole-number';
import { optional, preset, required } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { changes } from '../../shared/forms/sent-values';
import { enableWhen } from '../enable-when';
import { MemberFieldsComponent } from '../form/member-fields.component';
import { memberKey, memberOf } from '../form/members';
import { injectPlanningLists } from '../form/planning-lists';
import { scheduleControls, scheduleRules, scheduleValues, withSchedule } from '../form/schedule-form';
import { SchedulerComponent } from '../form/scheduler.component';
import { WorkFieldsComponent } from '../form/work-fields.component';
import { type TaskTemplate, TaskTemplateLinkType as linkType } from '../task-template.model';
import { TaskTemplateService } from '../task-template.service';
import { injectLinkTypes } from './link-types';

const unlinking =
  'Changing the Link Type from Reminder to Customer or Room will unlink this task template to any message which has been linked with it.';

const withoutDefault =
  'This template is the default for reminders. After this, reminders have no default until you choose another template.';

/** The form of a task template. If the address has no id, it creates a new one. */
@Component({
  selector: 'app-task-template-form',
  imports: [formParts, MemberFieldsComponent, SchedulerComponent, WorkFieldsComponent],
  templateUrl: './task-template-form.page.html',
})
export class TaskTemplateFormComponent {
  readonly #dialogs = injectDialogs();
  readonly #notices = inject(NoticeService);
  readonly #router = inject(Router);
  readonly #service = inject(TaskTemplateService);

  /**
   * A missing or unreadable id becomes 0, which stands for a new template throughout: '12' gives
   * 12, 'abc' gives 0.
   */
  readonly templateId = input(0, { transform: (id: unknown) => numberAttribute(id, 0) });

  readonly linkTypes = injectLinkTypes();
  readonly lists = injectPlanningLists();
  readonly form = new FormGroup({
    templatename: required(),
    taskname: required(),
    colorvalue: optional(),
    tasktemplatelinktypeId: required<number>(),
    defaultTaskTemplate: preset(false),
    privacyflag: preset(false),
    departmentId: required<number>(),
    userRespIds: preset<string[]>([]),
    userMemberIds: preset<string[]>([]),
    tasksurveyId: optional<number>(),
    dueAfter: optional<number>(wholeNumber),
    dueAfterTypeId: required<number>(),
    dueAfterDynamicId: required<number>(),
    reminderBefore: optional<number>(wholeNumber),
    reminderBeforeTypeId: required<number>(),
    reminderBeforeDynamicId: required<number>(),
    createinvoiceitem: preset(false),
    hasSchedule: preset(false),
    ...scheduleControls(),
    active: preset(true),
  });
  readonly editor = new Editor<typeof this.form, TaskTemplate>({
    form: this.form,
    // The later keys replace those of the template. The member controls hold strings, so each
    // member becomes a key here, and `memberOf` reverses this in `#entered`.
    values: (template: TaskTemplate) => ({
      ...template,
      ...scheduleValues(template.schedule),
      userRespIds: template.userRespIds?.map(memberKey),
      userMemberIds: template.userMemberIds?.map(memberKey),
      active: Boolean(template.active),
    }),
    load: () =>
      this.templateId()
        ? this.#service.getObservable(this.templateId()).pipe(map(([template]) => template))
        : undefined,
    // Reads `values` and `isOfRooms`, which are declared further down, so it must not run while
    // the editor is being constructed. A repetition that ends at departure is refused for rooms.
    problem: (): string => {
      const { hasSchedule, endType } = this.values();
      return hasSchedule && endType === 'departure' && this.isOfRooms() ? 'Choose when the repetition ends' : '';
    },
    // A reply without a template id is filtered out, so it does not count as saved.
    save: (_values, stored) =>
      (stored ? this.#service.edit(this.#entered(stored)) : this.#service.add(this.#entered())).pipe(
        filter(({ tasktemplateId }) => Boolean(tasktemplateId)),
      ),
    // After an edit the user stays on the form. After an addition the list opens.
    saved: () => {
      void this.#notices.show(this.templateId() ? 'Template Edited' : 'Template Added');
      if (!this.templateId()) void this.#router.navigateByUrl('/main/task/template');
    },
  });
  readonly values = this.editor.values;
  readonly isReminder = computed(() => this.values().tasktemplatelinktypeId === linkType.reminder);
  readonly isOfRooms = computed(() => this.values().tasktemplatelinktypeId === linkType.room);
  readonly heading = computed(
    () => this.editor.stored()?.templatename ?? (this.templateId() ? 'Task Template' : 'New Task Template'),
  );
  #hasBeenReminder = false;

  constructor() {
    this.#service.getDateTypes();
    // A disabled control is left out of Angular's validation, so these required fields hold up
    // saving only while they matter. With `dueAfter` 2 on a room template, its unit and starting
    // point must be chosen. With 0, no value or a reminder, they need not be.
    enableWhen(this.form, (values) => {
      const isReminder = values.tasktemplatelinktypeId === linkType.reminder;
      const counts = values.dueAfter && !isReminder;
      return {
        dueAfterTypeId: counts,
        dueAfterDynamicId: counts,
        reminderBeforeTypeId: values.reminderBefore,
        reminderBeforeDynamicId: values.reminderBefore,
        ...scheduleRules(Boolean(values.hasSchedule) && !isReminder, values),
      };
    });
    const control = this.form.controls.tasktemplatelinktypeId;
    // Holds the type before the present event, so it must be updated after the check. From
    // Reminder to Room the message appears, and from Room on to the guest type it does not.
    // `dirty` keeps it from appearing for values that the user did not choose.
    let wasReminder = false;
    control.valueChanges.pipe(takeUntilDestroyed()).subscribe((type) => {
      if (wasReminder && control.dirty && type !== linkType.reminder && this.templateId()) {
        const message = this.editor.stored()?.defaultTaskTemplate ? `${unlinking} ${withoutDefault}` : unlinking;
        // Only informs: the answer is not used, and the new type stays selected.
        void this.#dialogs.ask({ message, buttons: [{ label: 'Ok', value: true }] });
      }
      wasReminder = type === linkType.reminder;
      // Once true, it stays true, even if the user switches away from the reminder type again.
      // `#entered` then tells the server that a reminder template is concerned.
      this.#hasBeenReminder ||= wasReminder;
    });
  }

  #entered(stored?: TaskTemplate): Partial<TaskTemplate> {
    // `getRawValue` also includes disabled controls, which `value` would leave out.
    const { userRespIds, userMemberIds, ...values } = withSchedule(this.form.getRawValue(), stored?.schedule);
    // Starts from the stored template and lays the changed values over it. The conditional parts
    // come later so that they win: a reminder is always due in days from its creation and has no
    // schedule, whatever the form still holds. A false condition spreads nothing.
    return {
      ...stored,
      ...changes(values, stored ?? {}),
      ...(values.defaultTaskTemplate && { defaultTaskTemplate: 1 }),
      ...(this.isReminder() && { dueAfterType: 'days', dueAfterDynamic: 'created', hasSchedule: false }),
      ...(this.#hasBeenReminder && { reminderTemplateChanged: true }),
      userRespIds: userRespIds.map(memberOf),
      userMemberIds: userMemberIds.map(memberOf),
    };
  }
}
