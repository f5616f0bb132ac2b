/*
 * Loads the questions of the active task together with the changes kept on the device, and lays
 * those changes over the server's answers in a new form. From then on each change of the form is
 * compared with the server's state, and the difference is written to the device. Submitting
 * validates the questions that are asked, uploads their files, sends the records, deletes the kept
 * changes and loads again. Each load or discard replaces the whole checklist, including its form.
 */
import {
  Component,
  computed,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  Injector,
  signal,
  untracked,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { FormArray, FormGroup } from '@angular/forms';
import { finalize, firstValueFrom, forkJoin, from, switchMap } from 'rxjs';

import { failureText } from '../../core/notices/failure-text';
import { NoticeService } from '../../core/notices/notice.service';
import { LoginService } from '../../core/session/login.service';
import { UsersService } from '../../core/users.service';
import { ungrouped } from '../../posts/surveys/survey.model';
import { dayText, pickedDay } from '../../shared/dates/days';
import { WaitingFiles } from '../../shared/files/waiting-files';
import { preset } from '../../shared/forms/controls';
import { formParts } from '../../shared/forms/form-parts';
import { leadTo, mistakesIn } from '../../shared/forms/mistakes';
import { EmptyStateComponent } from '../../shared/page/empty-state.component';
import { OpenTaskService } from '../open-task.service';
import { type ChecklistQuestion, checklistOf } from './checklist';
import type { QuestionData } from './checklist.model';
import { PastResultsComponent } from './past-results.component';
import { TaskEvaluationQuestionComponent } from './task-evaluation-question.component';
import { forgetAnswers, isUnsent, keepAnswers, keptAnswers, type UnsentAnswers } from './unsent-answers';

/**
 * The tab "Checklist" of a task. Answers are stored on the device until the server has them. Answers that a colleague submits
 * meanwhile appear, except where the user has entered their own.
 */
@Component({
  selector: 'task-evaluation',
  imports: [EmptyStateComponent, formParts, PastResultsComponent, TaskEvaluationQuestionComponent],
  host: { class: 'sections' },
  templateUrl: './task-evaluation.component.html',
  styleUrl: './task-evaluation.component.scss',
})
export class TaskEvaluationComponent {
  readonly #destroyed = inject(DestroyRef);
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #injector = inject(Injector);
  readonly #notices = inject(NoticeService);
  readonly #open = inject(OpenTaskService);
  readonly #userId = inject(LoginService).user.userId;
  /**
   * Read once, so a task must be active when the component is created.
   */
  readonly #taskId = this.#open.activeTask()!.maintenanceId;
  readonly #waitingFiles = inject(WaitingFiles);

  protected readonly ungrouped = ungrouped;
  protected readonly checklist = signal<ReturnType<typeof opened> | undefined>(undefined);
  protected readonly loadFailure = signal('');
  protected readonly sendFailure = signal('');
  protected readonly isUnsent = signal(false);
  protected readonly sending = signal(false);
  protected readonly tried = signal(false);

  constructor() {
    inject(UsersService).get();
    // The computed value keeps the effect from running when the task object is replaced but its
    // date stays the same.
    const modified = computed(() => this.#open.activeTask()?.lastModifiedDate);
    effect(() => {
      modified();
      // The first run of the effect does the initial load. `untracked` keeps signals that are read
      // while loading from becoming further triggers.
      untracked(() => this.load());
    });
  }

  protected load(): void {
    this.loadFailure.set('');
    forkJoin([this.#open.getTaskQuestions(this.#taskId), keptAnswers(this.#taskId)])
      .pipe(takeUntilDestroyed(this.#destroyed))
      .subscribe({
        next: ([data, kept]) => {
          // What was kept on the device counts only for the first load. Later the form on screen
          // is newer, so its own changes are carried over. After a submission `isUnsent` is false,
          // hence nothing is laid over the server's answers.
          const own = this.isUnsent() ? this.checklist()?.changes() : undefined;
          this.#show(opened(data, this.checklist() ? own : kept));
        },
        // Once a checklist is shown, a failed refresh is only logged, so the user can go on
        // working with it.
        error: (failure: unknown) =>
          this.checklist() ? console.error(failure) : this.loadFailure.set(failureText(failure)),
      });
  }

  protected async discard(): Promise<void> {
    await forgetAnswers(this.#taskId);
    // Builds the form again from the data already loaded, without a request.
    this.#show(opened(this.checklist()!.data));
  }

  protected submit(): void {
    const { questions, form } = this.checklist()!;
    if (this.sending()) return;
    const asked = questions.flatMap((question) => question.asked());
    const isIncomplete = asked.some((question) => question.lacksAnswer());
    this.tried.set(isIncomplete);
    if (isIncomplete || form.errors || asked.some(({ answer }) => answer.invalid)) {
      void this.#notices.show(isIncomplete ? 'Please answer all required questions' : 'Please check the marked answer');
      // Passed as a function because the class `missing` appears only after `tried` has been
      // rendered.
      const first = () => this.#element.querySelector<HTMLElement>('.missing') ?? mistakesIn(this.#element)[0];
      return leadTo(first, this.#injector);
    }

    const sender = { userId: this.#userId, maintenanceId: this.#taskId };
    // A function, so that the records are built after the uploads and contain what these have
    // changed in the questions.
    const records = () => asked.flatMap((question) => question.records()).map((record) => ({ ...record, ...sender }));
    const { questionSurveyId } = questions[0]!.row;
    this.sending.set(true);
    this.sendFailure.set('');
    // Not bound to the life of the component: a submission that has started goes on when the user
    // leaves the tab. That is why the success handler checks `destroyed` before it loads again.
    from(this.#uploadFiles(asked))
      .pipe(
        switchMap(() =>
          this.#open.saveEvaluation(records(), form.controls.comment.value, this.#taskId, questionSurveyId),
        ),
        finalize(() => this.sending.set(false)),
      )
      .subscribe({
        next: () => {
          // Must be reset before `load`, which would otherwise take the submitted answers for
          // unsent ones and lay them over the new data.
          this.isUnsent.set(false);
          void forgetAnswers(this.#taskId).then(() => this.#destroyed.destroyed || this.load());
        },
        error: (failure: unknown) => this.sendFailure.set(failureText(failure)),
      });
  }

  async #uploadFiles(asked: ChecklistQuestion[]): Promise<void> {
    // Files are uploaded one after another. The first failure ends the loop and reaches the error
    // handler of `submit`, so no records are sent.
    for (const question of asked)
      await question.uploadFiles((value) => firstValueFrom(this.#waitingFiles.upload(value)));
  }

  #show(checklist: ReturnType<typeof opened>): void {
    checklist.form.valueChanges.subscribe(() => {
      const changes = checklist.changes();
      this.isUnsent.set(isUnsent(changes));
      void keepAnswers(this.#taskId, changes);
    });
    this.checklist.set(checklist);
    // `opened` restored the kept changes before the subscription above existed, so the flag has to
    // be set here once.
    this.isUnsent.set(isUnsent(checklist.changes()));
    this.sendFailure.set('');
  }
}

function opened(data: QuestionData, unsent?: UnsentAnswers) {
  const { questions, grouped } = checklistOf(data);
  const all = questions.flatMap((question) => question.all());
  const comment = preset(data.responseInfo?.[0]?.comment ?? '');
  const form = new FormGroup({ answers: new FormArray(all.map(({ answer }) => answer)), comment });

  const asText = ({ answer }: ChecklistQuestion) => JSON.stringify(answer.getRawValue());
  // This snapshot must be taken before the kept changes are applied below, or they would count as
  // stored and `changes` would miss them. If the stored comment is "ok" and the user types "ok,
  // done", `changes` contains the comment; typing "ok" again removes it.
  const [storedComment, stored] = [comment.value, new Map(all.map((question) => [question, asText(question)]))];
  const changes = (): UnsentAnswers => ({
    ...(comment.value !== storedComment && { comment: comment.value }),
    answers: Object.fromEntries(
      all
        .filter((question) => asText(question) !== stored.get(question))
        .map(({ place, answer }) => {
          // The day is kept as text, because the changes are stored on the device. `pickedDay`
          // converts it back when they are restored.
          const { day, ...others } = answer.getRawValue();
          return [place, { ...others, day: day && dayText(day) }];
        }),
    ),
  });

  // An id that is also a place isn't used as a fallback: the entry "5" belongs to the question at
  // place "5", not to another one whose id is 5.
  const places = new Set(all.map(({ place }) => place));
  for (const question of all) {
    const id = `${question.row.customerquestionId}`;
    // Earlier versions stored answers only by the id of the question.
    const kept = unsent?.answers[question.place] ?? (places.has(id) ? undefined : unsent?.answers[id]);
    if (kept) question.answer.patchValue({ ...kept, day: pickedDay(kept.day) });
    question.checkSubQuestions();
  }
  // Compared with undefined, so that a comment which the user has emptied is restored as empty.
  if (unsent?.comment !== undefined) comment.setValue(unsent.comment);
  return { data, questions, grouped, form, changes };
}
