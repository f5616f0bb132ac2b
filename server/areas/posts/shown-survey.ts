import type { PostQuestion, PostSurvey } from '../../../src/app/posts/post.model.ts';
import { hasScale } from '../../../src/app/posts/surveys/survey.model.ts';
import type { Store } from '../../platform/store.ts';
import { groupsOf, scales, surveys } from '../surveys/surveys.service.ts';
import { postSubmissions, type StoredPost, type Submission } from './posts.service.ts';

/** The survey of a post for this user, with its active questions and levels. */
export function shownSurvey(
  store: Store,
  post: StoredPost,
  entry: NonNullable<StoredPost['surveys']>[number],
  userId: number,
): PostSurvey {
  const survey = surveys(store).get(entry.questionsurveyId)!;
  const questions = groupsOf(store, survey)
    .flatMap((group) => group.questions)
    .filter(({ active }) => active)
    .map(({ id, subQuestions: _conditional, ...question }): PostQuestion => {
      const scale = hasScale(question.refQuestionTypeId) ? scales(store).get(question.responseScaleId ?? 0) : undefined;
      return { ...question, customerquestionId: id, responses: scale?.scaleList.filter(({ active }) => active) ?? [] };
    });
  return {
    ...entry,
    surveyName: survey.surveyName,
    languageCode: survey.languageCode ?? 'en',
    submitted: postSubmissions(store)
      .by('userId', userId)
      .some((submission) => submission.surveyId === survey.id && isAnswerIn(post, submission)),
    questions,
  };
}

/** Whether these answers belong to the post. Older answers name no post: they count for all posts that existed at that time. */
const isAnswerIn = ({ id, startShowing }: StoredPost, { postId, submittedAt }: Submission): boolean =>
  postId ? postId === id : submittedAt >= (startShowing ?? '');
