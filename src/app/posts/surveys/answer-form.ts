import { FormGroup } from '@angular/forms';
import type { DateTime } from 'luxon';

import type { LabelValue } from '../../labels/label.model';
import { dayText } from '../../shared/dates/days';
import { optional, preset } from '../../shared/forms/controls';
import type { ParentAnswer } from './check-condition';
import { QuestionType as type, type ScaleLevel } from './survey.model';

/** The answer to one question, for `app-survey-answer`. The question's type says which control holds it. */
export const answerForm = () =>
  new FormGroup({
    /** A scale's position, or the level of a single choice; 0 is no answer. */
    response: preset(0),
    /** The ticked levels of a multiple choice. */
    ticked: preset<number[]>([]),
    responseText: optional<string | number>(),
    day: optional<DateTime>(),
    responseMedia: optional(),
    label: optional<LabelValue>(),
    additionalText: optional(),
    additionalFile: optional(),
  });

export type AnswerForm = ReturnType<typeof answerForm>;
export type Answer = ReturnType<AnswerForm['getRawValue']>;

/** The answer as the conditions of sub-questions read it. */
export function parentAnswer(questionType: number, levels: readonly ScaleLevel[], answer: Answer): ParentAnswer {
  switch (questionType) {
    case type.scale:
      return levels[answer.response - 1]?.response;
    case type.multipleChoice:
      return answer.ticked;
    case type.singleChoice:
      return answer.response ? [answer.response] : [];
    case type.file:
      return answer.responseMedia;
    case type.date:
      return answer.day && { day: dayText(answer.day) };
    default:
      return answer.responseText;
  }
}
