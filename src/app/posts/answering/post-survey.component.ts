/*
 * Shows a survey inside a post and chooses how it can be answered. The questions are first reduced
 * to those that posts can ask, and their number decides between a message, a form on the card and
 * a button for the dialog. Both ways of answering set the same signal when the survey was sent,
 * which can close the survey. The choice of language is shared with the dialog as well.
 */
import { Component, computed, inject, input, signal } from '@angular/core';

import { LoginService } from '../../core/session/login.service';
import { injectDialogs, lazyDialog } from '../../shared/dialogs/dialogs';
import { buttonParts } from '../../shared/page/button-parts';
import type { PostSurvey } from '../post.model';
import { isAskedInPosts } from '../surveys/survey.model';
import { SurveyQuestionsFormComponent } from './survey-questions-form.component';

/**
 * The dynamic import keeps the dialog's code out of this component's own bundle.
 */
const surveyPopup = lazyDialog(() => import('./survey-popup.dialog'));

/**
 * A survey on the card of a post. A single question is answered on the card. For several questions, a button opens a dialog.
 */
@Component({
  selector: 'app-post-survey',
  imports: [buttonParts, SurveyQuestionsFormComponent],
  template: `
    @let asked = survey();
    @let count = asked.questions.length;
    @if (count) {
      <header>
        <p>
          {{
            (showTranslated() && asked.translatedDescription) ||
              asked.description ||
              (count === 1 ? 'One question for you' : count + ' questions for you')
          }}
        </p>
        @if (count === 1 && asked.languageCode !== login.user.languageCode) {
          <button
            matIconButton
            type="button"
            aria-label="Translate"
            [attr.aria-pressed]="showTranslated()"
            (click)="toggle()"
          >
            <mat-icon svgIcon="translate" />
          </button>
        }
      </header>
    }
    @if (count > 1) {
      <button matButton="outlined" type="button" [disabled]="isClosed()" (click)="open()">
        {{ (showTranslated() && asked.translatedSurveyName) || asked.surveyName }}
      </button>
    } @else if (count && !isClosed()) {
      <!-- The form is loaded separately, because its code is larger than that of the whole feed, and few posts have a survey.
           -->
      @defer (on immediate) {
        <app-survey-questions-form
          [postItemId]="postItemId()"
          [surveyId]="asked.questionsurveyId"
          [questions]="asked.questions"
          [showTranslated]="showTranslated()"
          (submitted)="submitted.set(true)"
        />
      } @placeholder {
        <div class="coming"></div>
      } @error {
        <p role="alert">The question couldn't be loaded. Please reload the page.</p>
      }
    } @else if (!count) {
      <p>
        {{ asked.surveyName }} has {{ asked.hasQuestions ? 'no questions that posts can ask' : 'no questions yet' }}.
      </p>
    }
    @if (isClosed()) {
      <p class="done"><mat-icon svgIcon="check_circle" />You have answered this survey. Thank you!</p>
    }
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: 0.625rem;
      padding: 0.75rem;
      border: 1px solid var(--mat-sys-outline-variant);
      border-radius: 0.5rem;
    }
    :host > button {
      justify-self: start;
    }
    header,
    .done {
      display: flex;
      align-items: center;
      gap: 0.5rem;
    }
    header {
      justify-content: space-between;
    }
    p {
      margin: 0;
      color: var(--mat-sys-on-surface-variant);
      overflow-wrap: anywhere;
    }
    .coming {
      height: 7.5rem;
    }
    .done {
      color: var(--success);
    }
  `,
})
export class PostSurveyComponent {
  readonly #dialogs = injectDialogs();
  protected readonly login = inject(LoginService);

  readonly postItemId = input.required<number>();
  /**
   * The filter runs before the template counts the questions, so a survey with one askable
   * question among three is answered on the card. `hasQuestions` looks at the unfiltered list,
   * because the message for an empty card differs between a survey without questions and one whose
   * questions posts can't ask.
   */
  readonly survey = input.required({
    transform: (survey: PostSurvey) => ({
      ...survey,
      questions: survey.questions.filter(isAskedInPosts),
      hasQuestions: survey.questions.length > 0,
    }),
  });

  protected readonly showTranslated = signal(false);
  /**
   * Records a submission made here, since nothing in this component updates the `survey` input.
   */
  protected readonly submitted = signal(false);
  /**
   * Having answered isn't enough to close a survey. Unless `restrictSubmission` is 1, as a number
   * or as text, the form or button stays usable for another answer.
   */
  protected readonly isClosed = computed(
    () => Boolean(this.submitted() || this.survey().submitted) && Number(this.survey().restrictSubmission) === 1,
  );

  protected toggle(): void {
    this.showTranslated.update((shown) => !shown);
  }

  protected async open(): Promise<void> {
    // Passes the signal itself and not its value, so that a switch of language in the dialog also
    // changes the card. With several questions, the card has no switch of its own.
    const shown = { postItemId: this.postItemId(), survey: this.survey(), showTranslated: this.showTranslated };
    // The result isn't written to `submitted` directly, because closing the dialog without sending
    // would then undo an earlier submission.
    if (await this.#dialogs.open(surveyPopup, shown)) this.submitted.set(true);
  }
}
