/*
 * Holds the form in which a task is created or edited, and sends the result. An `Editor` gets the
 * steps as callbacks: load the task, convert it to form values, report a problem, look up the
 * users behind selected labels, send, and load again. Signals computed from the editor's values
 * decide what the form offers, such as templates, label modules and date anchors. A request from
 * another page, in `exLink`, takes precedence over the user's own choice of link. `ngOnInit` fills
 * in the starting values before it sets the rules for enabling controls.
 */
import { Component, computed, inject, input, type OnInit, viewChild, DestroyRef } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { lastValueFrom, type Observable } from 'rxjs';

import { ConfigService } from '../../core/config.service';
import type { ExLinkRequest } from '../../core/data-share.service';
import { NoticeService } from '../../core/notices/notice.service';
import { withRows } from '../../core/requests/loaded-list';
import { RunningSaves } from '../../core/requests/running-saves';
import { LoginService } from '../../core/session/login.service';
import { UsersService } from '../../core/users.service';
import { AdditionalFieldsComponent } from '../../labels/additional-fields.component';
import { injectLabels } from '../../labels/inject-labels';
import { LabelDraft } from '../../labels/label-draft';
import { LabelValueType, ModuleId } from '../../labels/label.model';
import { RecordViewService } from '../../record-views/record-view.service';
import { GuestSelectComponent } from '../../records/guest-select.component';
import { RoomSelectComponent } from '../../rooms/room-select.component';
import { ShownDatePipe } from '../../shared/dates/shown-date.pipe';
import { injectDialogs } from '../../shared/dialogs/dialogs';
import { optional } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { enableWhen } from '../enable-when';
import { type LabelUser, OpenTaskService } from '../open-task.service';
import { fieldEntries, isField } from '../task-labels';
import { TaskTemplateLinkType } from '../task-template.model';
import { TaskTemplateService } from '../task-template.service';
import { injectWords } from '../task-texts';
import { TaskWorkService } from '../task-work.service';
import {
  isPutAside,
  labelAnchor,
  type Task,
  type TaskFormModel,
  type TaskLabelEntry,
  type TaskMemberRef,
} from '../task.model';
import { LabelAdderComponent } from './label-adder.component';
import { MemberFieldsComponent } from './member-fields.component';
import { injectPlanningLists } from './planning-lists';
import { SchedulerComponent } from './scheduler.component';
import { TaskBannersComponent } from './task-banners.component';
import {
  dateRules,
  handedOverValues,
  storedValues,
  taskForm,
  taskModel,
  type TaskValues,
  templateLink,
  templateValues,
} from './task-form';
import { WorkFieldsComponent } from './work-fields.component';

/** The form of a task. It edits the open task, or creates a new one if `isNew` is set. */
@Component({
  selector: 'task-form',
  imports: [
    AdditionalFieldsComponent,
    formParts,
    GuestSelectComponent,
    LabelAdderComponent,
    MemberFieldsComponent,
    RoomSelectComponent,
    SchedulerComponent,
    ShownDatePipe,
    TaskBannersComponent,
    WorkFieldsComponent,
  ],
  templateUrl: './task-form.component.html',
  styleUrl: './task-form.component.scss',
})
export class TaskFormComponent implements OnInit {
  readonly #config = inject(ConfigService);
  readonly #destroyed = inject(DestroyRef);
  readonly #dialogs = injectDialogs();
  readonly #notices = inject(NoticeService);
  readonly #open = inject(OpenTaskService);
  /**
   * Read once, so this form keeps loading the same task even if the service's active task changes
   * later.
   */
  readonly #taskId = this.#open.activeTask()?.maintenanceId;
  readonly #runningSaves = inject(RunningSaves);
  readonly #templates = inject(TaskTemplateService);
  readonly #userId = inject(LoginService).user.userId;
  readonly #users = inject(UsersService);
  protected readonly work = inject(TaskWorkService);
  /**
   * Tells whether the user sees the whole property. Users who are limited to one company can only create tasks for its stays.
   */
  protected readonly views = inject(RecordViewService);

  readonly isNew = input(false);
  readonly exLink = input<ExLinkRequest>();
  /** The room that is selected at first. */
  readonly room = input<number>();

  /**
   * Undefined while no label adder is rendered.
   */
  protected readonly adder = viewChild(LabelAdderComponent);
  protected readonly words = injectWords();
  protected readonly isPutAside = isPutAside;
  protected readonly form = taskForm();
  protected readonly template = optional<number>();
  readonly #chosenTemplate = toSignal(this.template.valueChanges);
  protected readonly fields = new LabelDraft((task: Task) => task.tags);
  /**
   * The last type argument is what `prepare` returns and `save` receives as its third argument.
   */
  protected readonly editor = new Editor<typeof this.form, Task, unknown, LabelUser[]>({
    form: this.form,
    drafts: [this.fields],
    // The stored due time wins. The standard one from the settings only fills a gap.
    values: (task: Task) => {
      const values = storedValues(task);
      return { ...values, dueTime: values.dueTime ?? this.#standardDueTime() };
    },
    captions: () => ({
      customerGuestInstanceId: this.words().guest,
      customerTabletId: this.words().room,
      tags: 'Labels',
      colorvalue: 'Color Code',
    }),
    shown: this.#open.activeTask,
    // A new task has nothing to load. Otherwise a task must have been active when the component
    // was created, as its id is used without a check.
    load: () => (this.isNew() ? undefined : this.#open.getNewest(this.#taskId!)),
    problem: (): string => this.#problem(),
    // Builds the same model that `#submitForm` will send, because the ids of the selected labels
    // are read from it.
    prepare: (values, stored) => this.#labelUsers(taskModel(values, stored, this.#userId)),
    save: (values, stored, users) => this.#submitForm(values, stored, users),
    // The server has replaced relative dates by fixed ones, so the task is loaded again.
    saved: (): unknown => this.isNew() || this.editor.refresh(),
  });
  protected readonly values = this.editor.values;

  /**
   * Whether the task is linked to a stay or to rooms. The user can change it, except in tasks that were created from another
   * page, or that have neither a stay nor a room.
   */
  protected readonly link = computed(() => this.#linkOf(this.values()));
  /**
   * Decides whether labels and dates of a stay are offered. `linkGuest` counts only without a
   * handed-over request. With one, its type decides, and a request of type "guest" counts only
   * through the stay id in the form.
   */
  protected readonly isAboutStay = computed(() => {
    const { customerGuestInstanceId, linkGuest } = this.values();
    const type = this.exLink()?.type;
    return Boolean(customerGuestInstanceId || (linkGuest && !type) || type === 'order' || type === 'bulk-link-guest');
  });
  protected readonly memberModules = computed(() => [this.isAboutStay() ? ModuleId.stay : ModuleId.room]);
  readonly #dateLabels = injectLabels(
    ({ tagValueTypeId, moduleId }) => tagValueTypeId === LabelValueType.date && moduleId.includes(ModuleId.stay),
  );
  /**
   * Dates of a stay can serve as anchors only if the task is about a stay. The prefix
   * `labelAnchor` marks these values as labels, apart from the ids of the loaded anchors.
   */
  protected readonly lists = injectPlanningLists(() =>
    this.isAboutStay()
      ? this.#dateLabels.rows().map(({ tagId, tagName }) => ({ value: labelAnchor + tagId, text: tagName }))
      : [],
  );
  /**
   * The entry with the id 0 stands before the loaded types, so "Default" can be chosen even before
   * they arrive.
   */
  protected readonly channels = computed(() => [
    { refNotificationTypeId: 0, refNotificationTypeDescription: 'Default' },
    ...this.#users.notificationTypes,
  ]);
  protected readonly templates = withRows(
    this.#templates.templateList,
    computed(() =>
      this.#templates.templates.filter(({ active, tasktemplatelinktypeId: type }) => {
        // For several rooms at once only templates for rooms are offered. In other cases the link
        // type matters only for reminders, which are left out.
        const fitsRooms = type === TaskTemplateLinkType.room || this.exLink()?.type !== 'bulk-link-room';
        return active && type !== TaskTemplateLinkType.reminder && fitsRooms;
      }),
    ),
  );
  /**
   * `index` is the position in the full list of tags, not in the shown rows, because
   * `removeLabelFromTask` cuts from the full list. If the first tag is a field and the second a
   * label, the only row has the index 1.
   */
  protected readonly labelRows = computed(() =>
    this.values().tags.flatMap((entry, index) => {
      // Labels added in this form have their label nested in `tag`, while stored entries are flat.
      if ('tag' in entry) return { index, name: entry.tag.tagName, text: entry.valuename ?? String(entry.value) };
      // Empty names are passed over, but a value of 0 is kept and shown as "0".
      const text = entry.valuename || entry.username || entry.companyname || (entry.value ?? '');
      return isField(entry) ? [] : { index, name: entry.tagName, text: String(text) };
    }),
  );

  /**
   * The inputs are read here because they are not yet set in the constructor.
   */
  ngOnInit(): void {
    const [exLink, room] = [this.exLink(), this.room()];
    if (this.isNew()) {
      this.#templates.get();
      this.form.patchValue({ linkGuest: !this.views.seesWholeHouse });
      // The handed-over values are spread last, so they win over the room from the input where
      // both set the same control.
      this.form.patchValue({ ...(room && { customerTabletId: [room] }), ...(exLink && handedOverValues(exLink)) });
      // Settings can change while the form is open. The standard due time is then filled in only
      // if the field is still empty, so a time that was entered stays.
      this.#config.settingUpdate.pipe(takeUntilDestroyed(this.#destroyed)).subscribe(() => {
        const [{ dueTime }, standard] = [this.form.controls, this.#standardDueTime()];
        if (standard && !dueTime.value) dueTime.setValue(standard);
      });
    }
    this.#users.getNotificationTypes();
    // At most one of the two link fields is enabled, and neither if the link is "fixed". In a
    // stored task, `acknowledge` is locked once a user has acknowledged it.
    enableWhen(this.form, (values) => ({
      ...dateRules(values),
      customerGuestInstanceId: this.#linkOf(values) === 'stay',
      customerTabletId: this.#linkOf(values) === 'rooms',
      acknowledge: this.isNew() || !this.#open.activeTask()?.acknowledgeuserId,
    }));
  }

  protected unlink(): void {
    // Both are cleared together, so no stay or room from the earlier link remains in the form.
    this.form.patchValue({ customerGuestInstanceId: null, customerTabletId: null });
  }

  protected fillTaskFromTemplate(): void {
    const template = this.#templates.templates.find(({ tasktemplateId }) => tasktemplateId === this.template.value);
    if (!template) return;
    // `patchValue` does not mark a form as changed, so this is done by hand.
    this.form.markAsDirty();
    this.form.patchValue(templateValues(template, this.#userId));
    // Runs after the values are filled in, so the link is worked out from the updated form. A
    // template does not replace a link that came from another page, nor the link of users who are
    // limited to one company.
    if (!this.exLink() && this.views.seesWholeHouse)
      this.form.patchValue(templateLink(template, this.form.getRawValue()));
  }

  /**
   * Handles what the label adder emits. When a label is refused, the adder is not reset, so the
   * user can correct the entry.
   */
  protected addLabelToTask({ tag, value, valuename }: TaskLabelEntry): void {
    const { tags } = this.form.getRawValue();
    const isYesNo = tag.tagValueTypeId === LabelValueType.yesNo;
    // Adding a yes/no label means "yes", so 1 is stored whatever value was emitted.
    const tagvalue = isYesNo ? 1 : value;
    // The id is compared in both shapes of entry, so a label can be neither added twice here nor
    // added again to a task that already has it.
    if (tags.some((entry) => ('tag' in entry ? entry.tag : entry).tagId === tag.tagId)) {
      return void this.#notices.show('Label Already Added');
    }
    // Refuses null and an empty text, but also the number 0.
    if (!tagvalue) return void this.#notices.show('Plese enter a value');
    const entry = { tag: { ...tag, tagvalue }, value: tagvalue, valuename: isYesNo ? 'Yes' : valuename };
    this.#setTags([...tags, entry]);
    // Resetting the choice also empties the value and ends the warning about a label that was not
    // added.
    this.adder()!.choice.reset();
  }

  protected removeLabelFromTask(index: number): void {
    // `toSpliced` gives a new array and leaves the form's current one unchanged.
    this.#setTags(this.values().tags.toSpliced(index, 1));
  }

  protected async taskCanceled(task: Task): Promise<void> {
    if (await this.#dialogs.confirm({ message: 'Cancel this task?' })) this.work.canceledTask(task);
  }

  #standardDueTime(): string | null {
    // A missing or empty setting becomes null, so callers can test for it or use `??`.
    return String(this.#config.check('SETTINGS_TASK_DUETIME') ?? '') || null;
  }

  #setTags(tags: TaskValues['tags']): void {
    // Setting a value from code does not mark the control as changed. It is marked first, so that
    // listeners to the new value already find it changed.
    this.form.controls.tags.markAsDirty();
    this.form.controls.tags.setValue(tags);
  }

  #linkOf({ linkGuest }: TaskValues): 'stay' | 'rooms' | 'fixed' {
    // For a new task the service's active task is ignored, since it may be another one that is
    // still open.
    const [exLink, task] = [this.exLink(), this.isNew() ? undefined : this.#open.activeTask()];
    if (exLink) return exLink.type === 'bulk-link-room' ? 'rooms' : 'fixed';
    // This looks at the stored task, not at the form. Clearing the stay or the rooms while editing
    // therefore does not turn the link into "fixed".
    if (task && (task.orderId || !(task.customerGuestInstanceId || task.customerTabletId))) return 'fixed';
    return linkGuest ? 'stay' : 'rooms';
  }

  /**
   * Returns the first reason not to save, or an empty string if there is none.
   */
  #problem(): string {
    const { reccurring, endType } = this.values();
    // The departure is a date of a stay, so a task about rooms cannot end with it. This can arise
    // when the link is changed after the end was chosen.
    if (reccurring && endType === 'departure' && !this.isAboutStay()) return 'Choose when the repetition ends';
    // A label that is chosen but not added is not among the tags and would be missing from the
    // saved task.
    const waiting = this.adder()?.chosen();
    if (waiting) return `Add the label "${waiting.tagName}", or clear the field "Label"`;
    // A template that is chosen but not filled in is reported in the same way. Once the form's
    // `tasktemplateId` equals the choice, the message goes away. Without a choice, no row matches.
    const id = this.#chosenTemplate();
    const template =
      id !== this.values().tasktemplateId && this.templates.rows().find((template) => template.tasktemplateId === id);
    return template ? `Fill in the task from "${template.templatename}", or clear the field "Template"` : '';
  }

  #submitForm(values: TaskValues, stored: Task | undefined, users: LabelUser[]): Observable<unknown> {
    const exLink = this.exLink();
    const additionalFields = fieldEntries(this.fields.offeredValues());
    const model = taskModel(values, stored, this.#userId);
    // Adds to a label the user it stands for. If rows for label 12 name user 5 and then user 8,
    // the last one counts and user 8 is sent. Plain users, and labels without a row, stay as they
    // are.
    const named = (ref: TaskMemberRef): TaskMemberRef => {
      const row = ref.type === 'tag' && users.findLast(({ tagId }) => tagId === ref.id);
      return row ? { ...ref, userId: row.userId } : ref;
    };
    const sent = {
      ...model,
      userRespIds: model.userRespIds.map(named),
      userMemberIds: model.userMemberIds.map(named),
      ...(additionalFields && { additionalFields }),
    };
    // The ids of all chosen stays, only for a request that links several stays. Otherwise this is
    // false and the spread below adds nothing.
    const stays = exLink?.type === 'bulk-link-guest' && exLink.list.map((stay) => stay.customerguestinstanceId);
    // Whether there is a stored task decides between update and creation. The handed-over request
    // is sent only with a new task.
    return stored
      ? this.#open.sendTaskUpdate(sent)
      : this.#open.sendTaskNew({ ...sent, exLink, ...(stays && { customerGuestInstanceArray: stays }) });
  }

  /** Loads the users to whom the selected labels refer, on the stay or the rooms of the task. */
  #labelUsers(model: TaskFormModel): LabelUser[] | Promise<LabelUser[]> {
    const { userRespIds, userMemberIds, customerGuestInstanceId: guestid = null, customerTabletId = null } = model;
    // Returning an empty array drops the plain users, so only the ids of labels remain.
    const tagids = [...userRespIds, ...userMemberIds].flatMap(({ id, type }) => (type === 'tag' ? id! : []));
    // Without a label, or without a stay or rooms to look it up on, no request is sent. If both
    // are set, the stay is used and the rooms are not sent.
    if (!tagids.length || !(guestid || customerTabletId)) return [];
    // Counts as a running save, so that leaving the page waits for it.
    const users = this.#runningSaves.track(
      this.#open.getTagValues({ tagids, guestid, unitId: guestid ? null : customerTabletId }),
    );
    // A request that fails, or ends without a result, gives an empty list. The task can then still
    // be saved, just without the users behind its labels.
    return lastValueFrom(users, { defaultValue: [] }).catch(() => []);
  }
}
