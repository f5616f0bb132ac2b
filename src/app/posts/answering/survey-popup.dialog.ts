/*
 * Shows the questions of a survey in a dialog, with a switch between the original and the
 * translated texts. If the survey's language differs from the user's, the translation is requested
 * first, and the form appears when it has arrived or the request has failed. Sending the form
 * closes the dialog with true.
 */
import { Component, inject, signal, type WritableSignal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

import { failureText } from '../../core/notices/failure-text';
import { LoginService } from '../../core/session/login.service';
import { injectDialog } from '../../shared/dialogs/dialog';
import { DialogComponent } from '../../shared/dialogs/dialog.component';
import { buttonParts } from '../../shared/page/button-parts';
import { ProgressComponent } from '../../shared/page/progress.component';
import { FeedService } from '../feed.service';
import type { PostSurvey } from '../post.model';
import { SurveyQuestionsFormComponent } from './survey-questions-form.component';

/** A dialog for a survey with several questions. It returns true when the survey was sent. */
@Component({
  selector: 'tol-survey-popup',
  imports: [buttonParts, DialogComponent, ProgressComponent, SurveyQuestionsFormComponent],
  template: `
    <app-dialog cancel="Close" [heading]="(showTranslated() && survey.translatedSurveyName) || survey.surveyName">
      @if (questions(); as questions) {
        <app-survey-questions-form
          look="filled"
          [postItemId]="dialog.data.postItemId"
          [surveyId]="survey.questionsurveyId"
          [questions]="questions"
          [showTranslated]="showTranslated()"
          (submitted)="dialog.close(true)"
        />
      } @else {
        <app-progress aria-label="Translating" />
      }
      @if (failure()) {
        <span dialogAside role="status">Not translated. {{ failure() }}</span>
      } @else if (isForeign) {
        <button
          dialogAside
          matButton
          type="button"
          [attr.aria-pressed]="showTranslated()"
          (click)="showTranslated.set(!showTranslated())"
        >
          <mat-icon svgIcon="translate" />Translate
        </button>
      }
    </app-dialog>
  `,
})
export class SurveyPopupComponent {
  readonly dialog = injectDialog<
    { postItemId: number; survey: PostSurvey; showTranslated: WritableSignal<boolean> },
    boolean
  >();

  protected readonly survey = this.dialog.data.survey;
  protected readonly isForeign = this.survey.languageCode !== inject(LoginService).user.languageCode;
  /**
   * Undefined stands for a translation that is still awaited, and the template then shows the
   * progress bar instead of the form. A survey in the user's language has its questions at once.
   */
  protected readonly questions = signal(this.isForeign ? undefined : this.survey.questions);
  /** Whether the translation is shown. The card uses the same signal, so that both show the same language. */
  protected readonly showTranslated = this.dialog.data.showTranslated;
  protected readonly failure = signal('');

  constructor() {
    if (!this.isForeign) return;
    // The request is made in the constructor because `inject`, and `takeUntilDestroyed` without an
    // argument, need an injection context. The subscription ends when the dialog's component is
    // destroyed.
    inject(FeedService)
      .translateSurvey(this.survey)
      .pipe(takeUntilDestroyed())
      .subscribe({
        next: ({ questions }) => this.questions.set(questions),
        error: (failure: unknown) => {
          // The message takes the place of the switch, as there are no translated questions to
          // switch to.
          this.failure.set(failureText(failure));
          // Without this, the progress bar would stay. The survey can still be answered in its
          // original language.
          this.questions.set(this.survey.questions);
        },
      });
  }
}
