import { Component, computed, input, output } from '@angular/core';
import { MatRadioModule } from '@angular/material/radio';
import { MatSliderModule } from '@angular/material/slider';

import type { Label } from '../../labels/label.model';
import { LabelFieldComponent } from '../../labels/label-field.component';
import { FileSelectUploadComponent } from '../../shared/files/file-select-upload.component';
import { controlEvents } from '../../shared/forms/field';
import { formParts } from '../../shared/forms/form-parts';
import type { AnswerForm } from './answer-form';
import { type CustomerQuestion, QuestionType, type ScaleLevel } from './survey.model';

type Asked = Pick<CustomerQuestion, 'Description' | 'refQuestionTypeId' | 'required' | 'addText' | 'addFile' | 'tag'>;

/**
 * One question of a survey or a checklist, with the control that its type asks for. It checks nothing. A file may be one of the
 * `WaitingFiles`, and its host keeps the answers. What is marked `answerFile` or `additionalFile` stands in place of that file
 * field.
 */
@Component({
  selector: 'app-survey-answer',
  imports: [FileSelectUploadComponent, formParts, LabelFieldComponent, MatRadioModule, MatSliderModule],
  templateUrl: './survey-answer.component.html',
  styleUrl: './survey-answer.component.scss',
})
export class SurveyAnswerComponent {
  readonly question = input.required<Asked>();
  /** Those of its scale, lowest first. */
  readonly levels = input<readonly ScaleLevel[]>([]);
  readonly answer = input.required<AnswerForm>();
  /** The captions of its fields in the user's language, by the keys of the system texts. */
  readonly texts = input<Record<string, string | undefined>>();
  /** The id of the text that says what is wrong with the answer. */
  readonly mistake = input<string>();
  /** The user has chosen, let go of the slider or left the field. */
  readonly committed = output();

  readonly #events = controlEvents(this.answer);
  protected readonly type = QuestionType;
  protected readonly values = computed(() => (this.#events(), this.answer().getRawValue()));
  protected readonly caption = computed(
    () => this.question().Description + (this.question().required ? ' (required)' : ''),
  );
  /** The field of a label question is named by the question. */
  protected readonly label = computed((): Label | undefined => {
    const { tag } = this.question();
    return tag ? { ...tag, tagName: this.caption() } : undefined;
  });

  /** A finger that scrolls the page from here has moved the slider first: it hasn't answered. */
  protected remember(): void {
    const { response } = this.answer().controls;
    const { value, pristine } = response;
    this.takeBack = () => (pristine ? response.reset(value) : response.setValue(value));
  }

  protected takeBack = (): void => undefined;

  protected tick({ response }: ScaleLevel, isTicked: boolean): void {
    const others = this.values().ticked.filter((one) => one !== response);
    this.answer().controls.ticked.markAsDirty();
    this.answer().controls.ticked.setValue(isTicked ? [...others, response] : others);
    this.committed.emit();
  }
}
