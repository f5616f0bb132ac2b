/*
 * Offers the questions of active stay surveys that can be answered by a click, and turns such a
 * placeholder into a guest app link. The menu hands out ids, and `fill` checks them again, because
 * the ids in a text can be out of date or belong to another customer.
 */
import { quickAnswerTypes, SurveyType } from '../../../../src/app/posts/surveys/survey.model.ts';
import type { Store } from '../../../platform/store.ts';
import { groupsOf, levelsOf, ownSurveys, type StoredSurvey, surveys } from '../../surveys/surveys.service.ts';
import { guestApp, type TokenGroup } from '../render.service.ts';

/** Links with which a guest answers a survey question by one click: `[link."type":"Quick Answer"|survey|question|response]`. */
export function quickAnswerTokens(store: Store): TokenGroup {
  const answerable = (survey: StoredSurvey) =>
    groupsOf(store, survey)
      .flatMap(({ questions }) => questions)
      .filter(({ refQuestionTypeId }) => quickAnswerTypes.includes(refQuestionTypeId));
  return {
    name: 'link',
    offers: (asker) => [
      {
        title: 'Links',
        values: ownSurveys
          .list(asker)
          .filter((survey) => survey.active && survey.questionSurveyTypeId === SurveyType.stay)
          .filter((survey) => answerable(survey).length)
          .map((survey) => ({
            title: `Quick Answer: ${survey.surveyName}`,
            value: { questionSurveyId: survey.id, questions: answerable(survey).map(({ id }) => id) },
          })),
      },
    ],
    fill(field, about) {
      // The first element is the whole match, which becomes NaN and is skipped. Without a match
      // all three stay undefined, so no question is found.
      const [, surveyId, questionId, response] =
        /^"type":"Quick Answer"\|(\d+)\|(\d+)\|([\d.]+)$/.exec(field)?.map(Number) ?? [];
      const survey = surveys(store).get(surveyId ?? 0);
      const question =
        survey?.customerId === about.customer.id && answerable(survey).find(({ id }) => id === questionId);
      // Compares numbers, so "5.0" in the text matches a level of 5. A response that isn't among
      // the question's levels gets no link.
      if (!question || !levelsOf(store, question).some((level) => level.response === response)) return undefined;
      return guestApp(`answer/${surveyId}/${questionId}/${response}`, about);
    },
  };
}
