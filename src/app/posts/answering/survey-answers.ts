import { notBlank } from '../../shared/forms/controls';
import { filledIn } from '../../shared/forms/sent-values';
import type { PostQuestion } from '../post.model';
import { type AnswerForm, answerForm } from '../surveys/answer-form';
import { QuestionType as type, type SurveyResponse, typedInPosts } from '../surveys/survey.model';

/** The unsent answers to a survey of a post, by question. They are kept when the post is translated or the feed is reloaded. */
export class SurveyAnswers {
  readonly #forms = new Map<number, AnswerForm>();

  of({ customerquestionId: id }: PostQuestion): AnswerForm {
    if (!this.#forms.has(id)) this.#forms.set(id, answerForm());
    return this.#forms.get(id)!;
  }

  /** Whether the question must still be answered before the survey can be sent. A required photo doesn't block it. */
  isOpen(question: PostQuestion): boolean {
    const answer = this.of(question);
    if (answer.invalid) return true;
    if (!question.required) return false;
    const { response, ticked, responseText, day } = answer.getRawValue();
    const kind = question.refQuestionTypeId;
    if (kind === type.scale || kind === type.singleChoice) return !response;
    if (kind === type.multipleChoice) return !ticked.length;
    return typedInPosts.includes(kind) && !day && (!responseText || notBlank(answer.controls.responseText) !== null);
  }

  rows(questions: readonly PostQuestion[], userId: number): SurveyResponse[] {
    return questions.flatMap((question) =>
      rowsOf(question, this.of(question)).map((row) => ({
        ...row,
        customerquestionId: question.customerquestionId,
        userId,
      })),
    );
  }
}

function rowsOf({ refQuestionTypeId, responses = [] }: PostQuestion, answer: AnswerForm): Partial<SurveyResponse>[] {
  const { response, ticked, responseText, day, responseMedia, additionalText, additionalFile } = answer.getRawValue();
  const extras = filledIn({ additionalText, additionalFile });
  if (refQuestionTypeId === type.multipleChoice) {
    const rows = responses
      .filter((level) => ticked.includes(level.response))
      .map((level) => ({ response: level.response }));
    const wasCleared = answer.controls.ticked.dirty && !rows.length && !Object.keys(extras).length;
    // The additional text and file are sent only once, with the first selected choice.
    return wasCleared ? [] : [{ ...rows[0], ...extras }, ...rows.slice(1)];
  }
  if (refQuestionTypeId === type.scale) {
    const wasMoved = response > 0 || answer.controls.response.dirty;
    return [{ ...(wasMoved && { slider: response, response: responses[response - 1]?.response ?? null }), ...extras }];
  }
  return [
    {
      ...filledIn({ response: response || null, responseText: day?.toISO() ?? responseText, responseMedia }),
      ...extras,
    },
  ];
}
