/*
 * Collects the answers to a survey's questions in one reactive form and sends them as rows through
 * FeedService. The controls come from a SurveyAnswers object, which feeds both the form and the
 * question components, so an entry in a question changes the form directly. A count of open
 * questions follows the control events and holds back sending until it is zero. After a successful
 * request a new SurveyAnswers object replaces the old one, and the form is rebuilt from it.
 */
import { Component, computed, inject, input, output, signal } from '@angular/core';
import { FormArray, FormGroup, ReactiveFormsModule } from '@angular/forms';
import { MatButton } from '@angular/material/button';

import { NoticeService } from '../../core/notices/notice.service';
import { LoginService } from '../../core/session/login.service';
import { keepUnsaved } from '../../shared/dialogs/may-leave';
import { controlEvents } from '../../shared/fields/field';
import { FeedService } from '../feed.service';
import type { PostQuestion } from '../post.model';
import { SurveyAnswers } from './survey-answers';
import { SurveyQuestionComponent } from './survey-question.component';
import { injectSurveyTexts } from './survey-texts';

/** The questions of a survey and the button to send the answers. It is used on cards and in the dialog. */
@Component({
  selector: 'app-survey-questions-form',
  imports: [MatButton, ReactiveFormsModule, SurveyQuestionComponent],
  template: `
    <form autocomplete="off" [formGroup]="form()" (submit)="submit()">
      @for (question of questions(); track question.customerquestionId) {
        <tol-survey-question
          [question]="question"
          [answer]="answers().of(question)"
          [showTranslated]="showTranslated()"
        />
      }
      <div>
        @if (open() && questions().length > 1) {
          <span>{{ open() }} still to answer</span>
        }
        <button [matButton]="look()" [disabled]="open() > 0">{{ texts().any_submit }}</button>
      </div>
    </form>
  `,
  styles: `
    form {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: 1.25rem;
    }
    div {
      display: flex;
      align-items: center;
      justify-content: end;
      gap: 0.75rem;
    }
    span {
      color: var(--mat-sys-on-surface-variant);
    }
  `,
})
export class SurveyQuestionsFormComponent {
  readonly #feed = inject(FeedService);
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);

  readonly postItemId = input.required<number>();
  readonly surveyId = input.required<number>();
  readonly questions = input.required<PostQuestion[]>();
  readonly showTranslated = input(false);
  readonly look = input<'filled' | 'outlined'>('outlined');
  readonly submitted = output();

  protected readonly texts = injectSurveyTexts();
  protected readonly answers = signal(new SurveyAnswers());
  /**
   * The template passes the result of the same call to the question component, so this relies on
   * getting the same control for the same question each time.
   */
  protected readonly form = computed(
    () => new FormGroup({ answers: new FormArray(this.questions().map((question) => this.answers().of(question))) }),
  );
  readonly #events = controlEvents(this.form);
  /**
   * Control values are not signals, so the events are read first just to make this recompute;
   * without that read the count would keep its cached value. With three questions of which one is
   * open it is 1, and the button stays disabled.
   */
  protected readonly open = computed(
    () => (this.#events(), this.questions().filter((question) => this.answers().isOpen(question)).length),
  );

  constructor() {
    keepUnsaved(() => this.form().dirty);
  }

  protected submit(): void {
    if (this.open()) return;
    const rows = this.answers().rows(this.questions(), this.#login.user.userId);
    this.#feed.submitSurvey(this.postItemId(), this.surveyId(), rows).subscribe({
      next: () => {
        void this.#notices.show(this.texts().snackbar_surveysubmitted);
        // The form built from the fresh answers is not dirty, so nothing counts as unsaved when a
        // parent reacts to the event below. After a failure this is not reached, and the answers
        // stay for another attempt.
        this.answers.set(new SurveyAnswers());
        this.submitted.emit();
      },
      error: (failure: unknown) => this.#notices.failed(failure),
    });
  }
}
