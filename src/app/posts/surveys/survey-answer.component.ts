import { Component, computed, input, output } from '@angular/core';
import { MatRadioModule } from '@angular/material/radio';
import { MatSliderModule } from '@angular/material/slider';

import { LabelFieldComponent } from '../../labels/label-field.component';
import type { Label } from '../../labels/label.model';
import { controlValue } from '../../shared/fields/field';
import { formParts } from '../../shared/forms/form-parts';
import type { AnswerForm } from './answer-form';
import { type CustomerQuestion, QuestionType, type ScaleLevel } from './survey.model';

type Asked = Pick<CustomerQuestion, 'Description' | 'refQuestionTypeId' | 'required' | 'addText' | 'addFile' | 'tag'>;

/**
 * A question of a survey or a checklist, with the control for its type. It doesn't validate the answer. A file can be one of
 * the `WaitingFiles`, so the parent must store the answers. Content that is marked with `answerFile` or `additionalFile`
 * replaces the respective file field.
 */
@Component({
  selector: 'app-survey-answer',
  imports: [formParts, LabelFieldComponent, MatRadioModule, MatSliderModule],
  templateUrl: './survey-answer.component.html',
  styleUrl: './survey-answer.component.scss',
})
export class SurveyAnswerComponent {
  readonly question = input.required<Asked>();
  /** The levels of the question's scale, lowest first. */
  readonly levels = input<readonly ScaleLevel[]>([]);
  readonly answer = input.required<AnswerForm>();
  /** The labels of the fields in the user's language, by the keys of the system texts. */
  readonly texts = input<Record<string, string | undefined>>();
  /** The id of the element with the error text. */
  readonly mistake = input<string>();
  /** Emits when an answer is complete: when the user has chosen it, released the slider or left the field. */
  readonly committed = output();

  protected readonly type = QuestionType;
  protected readonly values = controlValue(this.answer);
  protected readonly caption = computed(
    () => this.question().Description + (this.question().required ? ' (required)' : ''),
  );
  /** The label for a question about a label's value. Its field shows the text of the question. */
  protected readonly label = computed((): Label | undefined => {
    const { tag } = this.question();
    return tag ? { ...tag, tagName: this.caption() } : undefined;
  });

  /**
   * Remembers the slider's value. If the user scrolls the page by touching the slider, the slider moves first, and this value
   * is restored.
   */
  protected remember(): void {
    const { response } = this.answer().controls;
    const { value, pristine } = response;
    this.takeBack = () => (pristine ? response.reset(value) : response.setValue(value));
  }

  protected takeBack = (): void => undefined;

  protected tick({ response }: ScaleLevel, isTicked: boolean): void {
    const others = this.values().ticked.filter((number) => number !== response);
    this.answer().controls.ticked.markAsDirty();
    this.answer().controls.ticked.setValue(isTicked ? [...others, response] : others);
    this.committed.emit();
  }
}
