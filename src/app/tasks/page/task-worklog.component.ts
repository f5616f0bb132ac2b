/*
 * Shows the log of the open task and saves the values of its additional fields. `offered` supplies
 * the labels that count as fields, `fields` drafts their values from the task's tags, and `editor`
 * ties this draft to loading and saving through `OpenTaskService`. When the task's modification
 * date changes, an effect loads the history again.
 */
import { Component, computed, effect, inject, linkedSignal, untracked, viewChild } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { MatInputModule } from '@angular/material/input';

import { LoginService } from '../../core/session/login.service';
import { AdditionalFieldsComponent } from '../../labels/additional-fields.component';
import { ArchiveFieldsComponent } from '../../labels/history/archive-fields.component';
import { injectLabels } from '../../labels/inject-labels';
import { LabelDraft } from '../../labels/label-draft';
import { ShownDatePipe } from '../../shared/dates/shown-date.pipe';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { MarkupDirective } from '../../shared/html/markup.directive';
import { unchangedModel } from '../form/task-form';
import { OpenTaskService } from '../open-task.service';
import { fieldEntries, isField, isOfTasks } from '../task-labels';
import { injectWords, responsibleList } from '../task-texts';
import { TaskWorkService } from '../task-work.service';
import { canStart, isPutAside, type Task } from '../task.model';
import { TaskCommentsComponent } from './task-comments.component';

/** The tab "Log" of a task: its description, the periods of work, and the comments. */
@Component({
  selector: 'task-worklog',
  imports: [
    AdditionalFieldsComponent,
    ArchiveFieldsComponent,
    formParts,
    MarkupDirective,
    MatInputModule,
    ShownDatePipe,
    TaskCommentsComponent,
  ],
  host: { class: 'sections' },
  templateUrl: './task-worklog.component.html',
  styleUrl: './task-worklog.component.scss',
})
export class TaskWorklogComponent {
  readonly #open = inject(OpenTaskService);
  /**
   * Read once, when the component is created, so a task must be open by then; without one this
   * line throws. `load` keeps asking for this id.
   */
  readonly #taskId = this.#open.activeTask()!.maintenanceId;
  readonly #userId = inject(LoginService).user.userId;
  protected readonly work = inject(TaskWorkService);

  protected readonly history = viewChild(ArchiveFieldsComponent);
  protected readonly task = this.#open.activeTask;
  protected readonly words = injectWords();
  protected readonly canStart = canStart;
  protected readonly isPutAside = isPutAside;
  protected readonly responsibleList = responsibleList;
  /**
   * `toReversed` returns a new array. Reversing in place would change the task held by the shared
   * signal and turn the order round again at the next computation.
   */
  protected readonly newestFirst = computed(() => this.task()?.worklog?.toReversed() ?? []);

  protected readonly offered = injectLabels((label) => isOfTasks(label) && isField(label));
  /**
   * Whether the fields and comments have been loaded once. The content below them is shown only then, so that it doesn't move.
   */
  protected readonly hasCome = linkedSignal<boolean, boolean>({
    // A failure counts as an answer too, otherwise the content would stay hidden after the
    // comments couldn't be loaded. An empty array of comments is truthy, so it counts as loaded.
    source: () => !this.offered.loading() && Boolean(this.#open.comments() ?? this.#open.failure()),
    // Once true, the value stays true: if the source goes false, true, false, the results are
    // false, true, true. This needs the previous value, which a plain `computed` doesn't get.
    computation: (have, before) => have || (before?.value ?? false),
  });
  protected readonly fields = new LabelDraft((task: Task) => task.tags);
  /**
   * The form group is empty because all input is held by the draft in `fields`.
   */
  protected readonly editor = new Editor({
    form: new FormGroup({}),
    drafts: [this.fields],
    shown: this.#open.activeTask,
    load: () => this.#open.getNewest(this.#taskId),
    // The update consists of the model of the unchanged task, in which only `additionalFields` is
    // replaced by the drafted values.
    save: (_values, task) =>
      this.#open.sendTaskUpdate({
        ...unchangedModel(task!, this.#userId),
        additionalFields: fieldEntries(this.fields.offeredValues()),
      }),
  });

  constructor() {
    // Narrows the task to its date. The effect then runs again only if the date differs, not for
    // each new task object.
    const modified = computed(() => this.task()?.lastModifiedDate);
    effect(() => {
      modified();
      // Without `untracked`, the effect would also depend on `history` and on signals read during
      // `retry`, so a reload could trigger the next one. While no history is rendered, the call is
      // skipped.
      untracked(() => this.history()?.entries.retry());
    });
  }
}
