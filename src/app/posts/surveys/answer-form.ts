import { FormGroup } from '@angular/forms';
import type { DateTime } from 'luxon';

import type { LabelValue } from '../../labels/label.model';
import { dayText } from '../../shared/dates/days';
import { optional, preset } from '../../shared/forms/controls';
import type { ParentAnswer } from './check-condition';
import { QuestionType as type, type ScaleLevel } from './survey.model';

/** The form for the answer to a question, for `app-survey-answer`. The type of the question decides which control is used. */
export const answerForm = () =>
  new FormGroup({
    /** The position on a scale, or the chosen level. 0 means no answer. */
    response: preset(0),
    /** The selected levels of a multiple choice. */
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

/** Converts an answer into the format that the conditions of sub-questions need. */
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
