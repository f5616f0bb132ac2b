/*
 * Takes a user's answers to a survey in a post and stores them as one submission. The posts that
 * the user can see now lead to the surveys in them, shownSurvey adds the questions and whether the
 * user has already submitted, and `check` tests the rows of each question. Nothing is stored until
 * all questions have passed.
 */
import type { PostQuestion } from '../../../src/app/posts/post.model.ts';
import { hasScale, QuestionType, typedInPosts } from '../../../src/app/posts/surveys/survey.model.ts';
import { field, type Sent } from '../../platform/fields.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import { optionalFile } from '../files/uploads.service.ts';
import { readings } from './feed.ts';
import { posts, postSubmissions } from './posts.service.ts';
import { shownSurvey } from './shown-survey.ts';

const text = field.text(10_000).optional();

/**
 * One chosen or typed answer. A multiple-choice question sends a row for each choice, all with the
 * same customerquestionId.
 */
const row = {
  customerquestionId: field.id(),
  response: field.number().optional(),
  responseText: text,
  responseMedia: optionalFile,
  additionalText: text,
  additionalFile: optionalFile,
};

export function addAnswering(server: Server): void {
  const form = {
    surveyId: field.id(),
    postId: field.id().optional().sentAs('postItemId'),
    answers: field.list(row, 2000).sentAs('guestresponse'),
  };
  server.post('/posts/submitPostSurvey', 'posts', form, (call) => {
    const { store, user, sent } = call;
    // If the request names no post, use any post in which the user still has to answer this survey.
    const surveys = readings(call)
      .map(({ postId }) => posts(store).get(postId)!)
      .filter(({ id }) => id === (sent.postId ?? id))
      .flatMap((post) => (post.surveys ?? []).map((entry) => ({ post, entry })))
      .filter(({ entry }) => entry.questionsurveyId === sent.surveyId)
      .map(({ post, entry }) => ({ postId: post.id, ...shownSurvey(store, post, entry, user.id) }));
    if (!surveys.length) throw new Refusal(404, "This survey doesn't exist");
    // A survey can be in several posts. If it is answered and restricted in the first but not in
    // the second, the answers count for the second; the 409 comes only when none is left.
    const open = surveys.find(({ submitted, restrictSubmission }) => !submitted || !restrictSubmission);
    if (!open) throw new Refusal(409, 'You have already answered this survey');
    const { questions, postId } = open;

    const answersTo = Map.groupBy(sent.answers, ({ customerquestionId }) => customerquestionId);
    if (answersTo.keys().some((id) => !questions.some(({ customerquestionId }) => customerquestionId === id))) {
      throw new Refusal(409, 'The survey has changed. Please open the feed again.');
    }
    // Goes through the questions and not the answers, so that a required question without any row
    // is noticed too.
    for (const question of questions) check(question, answersTo.get(question.customerquestionId) ?? []);
    // The postId must follow the spread, as it replaces the one in the request, which may be
    // missing.
    postSubmissions(store).insert({ ...sent, postId, userId: user.id, submittedAt: new Date().toISOString() });
    return { status: 'saved' };
  });
}

function check(
  { Description, refQuestionTypeId: type, required, responses = [] }: PostQuestion,
  rows: Sent<typeof row>[],
) {
  // Null means that no choice was made and passes. With the choices 1, 2 and 3, a 4 is refused.
  const isForeign = (given: number | null) => given !== null && !responses.some(({ response }) => response === given);
  if (rows.some(({ response }) => isForeign(response)) || (rows.length > 1 && type !== QuestionType.multipleChoice)) {
    throw new Refusal(400, `"${Description}" doesn't have this answer`);
  }
  // On a scale, 0 counts as no answer, just like null. Types that are neither on a scale nor typed
  // in posts are never found lacking, even if required.
  const lacks = hasScale(type)
    ? !rows.some(({ response }) => response)
    : typedInPosts.includes(type) && !rows.some(({ responseText }) => responseText);
  if (required && lacks) throw new Refusal(400, `"${Description}" needs an answer`);
}
