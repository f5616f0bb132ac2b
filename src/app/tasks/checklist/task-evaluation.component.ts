import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  ElementRef,
  inject,
  Injector,
  signal,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { FormArray, FormGroup } from '@angular/forms';
import { MatButton } from '@angular/material/button';
import { RouterLink } from '@angular/router';
import { finalize, forkJoin } from 'rxjs';

import { LoginService } from '../../core/login.service';
import { failureText } from '../../core/notices/failure-text';
import { NoticeService } from '../../core/notices/notice.service';
import { forget, readStored, store } from '../../core/preferences';
import { UsersService } from '../../core/users.service';
import type { Answer } from '../../posts/surveys/answer-form';
import { ungrouped } from '../../posts/surveys/survey.model';
import { pickedDay } from '../../shared/dates/days';
import { preset } from '../../shared/forms/controls';
import { formParts } from '../../shared/forms/form-parts';
import { leadTo, mistakesIn } from '../../shared/forms/mistakes';
import { EmptyStateComponent } from '../../shared/page/empty-state.component';
import { OpenTaskService } from '../open-task.service';
import { checklistOf } from './checklist';
import type { QuestionData } from './checklist.model';
import { PastResultsComponent } from './past-results.component';
import { TaskEvaluationQuestionComponent } from './task-evaluation-question.component';

/** What the device keeps of a checklist that isn't sent; the answers by question. */
interface Unsent {
  comment: string;
  answers: Record<number, (Omit<Answer, 'day'> & { day: string | null }) | undefined>;
}

/** The tab "Checklist". What is entered stays on the device until the server has it. */
@Component({
  selector: 'task-evaluation',
  imports: [
    EmptyStateComponent,
    formParts,
    MatButton,
    PastResultsComponent,
    RouterLink,
    TaskEvaluationQuestionComponent,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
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
  readonly #taskId = this.#open.activeTask()!.maintenanceId;
  readonly #key = `taskChecklist ${this.#taskId}`;

  protected readonly ungrouped = ungrouped;
  protected readonly checklist = signal<ReturnType<typeof opened> | undefined>(undefined);
  protected readonly loadFailure = signal('');
  protected readonly sendFailure = signal('');
  protected readonly isUnsent = signal(false);
  protected readonly sending = signal(false);
  protected readonly tried = signal(false);

  constructor() {
    inject(UsersService).get();
    this.load();
  }

  protected load(): void {
    this.loadFailure.set('');
    forkJoin([this.#open.getTaskQuestions(this.#taskId), readStored<Unsent>(this.#key)])
      .pipe(takeUntilDestroyed(this.#destroyed))
      .subscribe({
        next: ([data, unsent]) => this.#show(opened(data, unsent), Boolean(unsent)),
        error: (failure: unknown) => this.loadFailure.set(failureText(failure)),
      });
  }

  protected async discard(): Promise<void> {
    await forget(this.#key);
    this.#show(opened(this.checklist()!.data), false);
  }

  protected submit(): void {
    const { questions, form } = this.checklist()!;
    if (this.sending()) return;
    const asked = questions.flatMap((question) => question.asked());
    const isIncomplete = asked.some((question) => question.lacksAnswer());
    this.tried.set(isIncomplete);
    if (isIncomplete || form.errors || asked.some(({ answer }) => answer.invalid)) {
      void this.#notices.show(isIncomplete ? 'Please answer all required questions' : 'Please check the marked answer');
      const first = () => this.#element.querySelector<HTMLElement>('.missing') ?? mistakesIn(this.#element)[0];
      return void afterNextRender(() => leadTo(first(), this.#injector), { injector: this.#injector });
    }

    const sender = { userId: this.#userId, maintenanceId: this.#taskId };
    const records = asked.flatMap((question) => question.records()).map((record) => ({ ...record, ...sender }));
    this.sending.set(true);
    this.sendFailure.set('');
    this.#open
      .saveEvaluation(records, form.controls.comment.value, this.#taskId, questions[0]!.row.questionSurveyId)
      .pipe(finalize(() => this.sending.set(false)))
      .subscribe({
        next: () => {
          this.isUnsent.set(false);
          void forget(this.#key).then(() => this.#destroyed.destroyed || this.load());
        },
        error: (failure: unknown) => this.sendFailure.set(failureText(failure)),
      });
  }

  #show(checklist: ReturnType<typeof opened>, isUnsent: boolean): void {
    const { all, form } = checklist;
    const entered = () => ({
      comment: form.controls.comment.value,
      answers: Object.fromEntries(all.map(({ row, answer }) => [row.customerquestionId, answer.getRawValue()])),
    });
    // A field that appears tells the form of its value, which is no entry.
    let before = JSON.stringify(entered());
    form.valueChanges.subscribe(() => {
      if (before === (before = JSON.stringify(entered()))) return;
      this.isUnsent.set(true);
      void store(this.#key, entered());
    });
    this.checklist.set(checklist);
    this.isUnsent.set(isUnsent);
    this.sendFailure.set('');
  }
}

function opened(data: QuestionData, unsent?: Unsent) {
  const { questions, grouped } = checklistOf(data);
  const all = questions.flatMap((question) => question.all());
  for (const question of all) {
    const kept = unsent?.answers[question.row.customerquestionId];
    if (kept) question.answer.patchValue({ ...kept, day: pickedDay(kept.day) });
    question.checkSubQuestions();
  }
  const form = new FormGroup({
    answers: new FormArray(all.map(({ answer }) => answer)),
    comment: preset(unsent?.comment ?? data.responseInfo?.[0]?.comment ?? ''),
  });
  return { data, questions, grouped, all, form };
}
