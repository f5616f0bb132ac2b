/*
 * Serves the checklist of a task and takes in its answers. A question is identified by its id plus
 * the path of questions above it, because the same question can appear under several others.
 * Saving checks each answer against these places, adds a submission, sends alerts and then updates
 * the task's answer count and labels. Reading walks the same tree and fills it from the latest
 * submission for the task's current survey.
 */
import { type LabelValue, ModuleId, valueFieldOf } from '../../../../src/app/labels/label.model.ts';
import { QuestionType } from '../../../../src/app/posts/surveys/survey.model.ts';
import { noDate, type QuestionData, type QuestionRow } from '../../../../src/app/tasks/checklist/checklist.model.ts';
import { users } from '../../../platform/accounts.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { field, type Sent } from '../../../platform/fields.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import type { Store } from '../../../platform/store.ts';
import { optionalFile } from '../../files/uploads.service.ts';
import { labels } from '../../labels/labels.service.ts';
import { readLabelValue, shownValue } from '../../records/label-values.service.ts';
import {
  groupsOf,
  levelOf,
  levelsOf,
  ownQuestions,
  questions,
  sentQuestion,
  type StoredQuestion,
  surveys,
} from '../../surveys/surveys.service.ts';
import { deedOf, type StoredTask } from '../tasks.service.ts';
import { tellOfAnswers } from './answer-alerts.ts';
import { type Answer, saysSomething, submissions, type Submission } from './submissions.service.ts';
import { changeTask } from './work.service.ts';
import { task } from './work.ts';

/**
 * `above` is the path of parent question ids, from the top down. It may be absent, and answerOf
 * then works out the place.
 */
const record = {
  question: field.record(ownQuestions).sentAs('customerquestionId'),
  above: field.list(field.id(), 100).ifSent(),
  response: field.number().optional(),
  responseText: field.text(10_000).optional(),
  responseMedia: optionalFile,
  additionalText: field.text(10_000).optional(),
  additionalFile: optionalFile,
  tag: field.byName(field.unread()).optional(),
};
const submission = { task, responses: field.list(record, 2000), comment: field.text(10_000).optional() };

export function addChecklistEvents(server: Server): void {
  const { store, events } = server;

  events.on('getTaskQuestions', 'taskManager', { task }, ({ sent, reply }) => {
    reply('sendTaskQuestions', { maintenanceId: sent.task.id, questiondata: checklistOf(store, sent.task) });
  });

  events.on('saveTaskFeedback', 'taskManager', submission, (call) => {
    const { task, responses, comment } = call.sent;
    const asked = askedOn(store, task);
    if (!asked.length) throw new Refusal(400, 'This task has no checklist');
    // Flattens the tree once for the whole request, so that every answer is checked against the
    // same list of places.
    const places = asked.flatMap(({ question, groupName }) =>
      placesOf(store, question).map((place) => ({ ...place, groupName })),
    );
    const answers = responses.map((sent) => answerOf(call, sent, places));
    // Looks at top-level questions only. An answer whose place stayed open has no `above` and
    // matches by question id alone.
    const isAnswered = ({ id }: StoredQuestion) =>
      answers.some((answer) => isTo(answer, id, []) && saysSomething(answer));
    if (asked.some(({ question }) => question.required && !isAnswered(question))) {
      throw new Refusal(400, 'Please answer all required questions');
    }
    // Must be read before the insert. Afterwards it would return the new submission itself, so all
    // answers would seem known and the first notification would never be sent.
    const before = lastSubmission(store, task);
    // Each save adds a submission and leaves the earlier ones, which checklistOf lists as past
    // evaluations. The survey id is set here, since a task without a survey has no questions and
    // was refused above.
    submissions(store).insert({ taskId: task.id, surveyId: task.tasksurveyId!, comment, answers, ...deedOf(call) });
    tellOfAnswers(server, call, task, answers, before);
    changeTask(server, call, task, {
      answered: asked.filter(({ question }) => isAnswered(question)).length,
      labels: withAnswers(store, task.labels, answers),
    });
    // Waits for the commit, so the client doesn't hear of a save that was rolled back.
    store.afterCommit(() => call.reply('taskFeedbackUpdated', { maintenanceId: task.id }));
  });
}

/**
 * Only submissions for the task's present survey count. After a switch to another checklist the
 * task starts without earlier answers.
 */
const lastSubmission = (store: Store, { id, tasksurveyId }: StoredTask): Submission | undefined =>
  submissions(store)
    .by('taskId', id)
    .findLast(({ surveyId }) => surveyId === tasksurveyId);

function askedOn(store: Store, { tasksurveyId }: StoredTask) {
  const survey = surveys(store).get(tasksurveyId ?? 0);
  return (survey ? groupsOf(store, survey) : []).flatMap(({ questions, groupId, groupName }) =>
    questions.filter(({ active }) => active).map((question) => ({ question, groupId, groupName })),
  );
}

/** The active sub-questions. A question that is its own sub-question is left out, because it would never end. */
function subQuestionsOf(store: Store, parent: StoredQuestion, above: number[]) {
  return parent.subQuestions.flatMap(({ customerQuestionId, condition }) => {
    const question = questions(store).get(customerQuestionId);
    // Checks the whole path, not just the parent. With 3 containing 5 and 5 containing 3, the walk
    // goes 3, 5 and stops, because 3 is already above.
    return question?.active && ![...above, parent.id].includes(question.id) ? { question, condition } : [];
  });
}

/**
 * If question 7 is under 5 and 5 is under 3, the place of 7 is `questionId` 7 with `above` [3, 5].
 * A top-level question has an empty path.
 */
type Place = Required<Pick<Answer, 'questionId' | 'above'>>;

/** All places in the checklist where a question and its sub-questions are asked. */
const placesOf = (store: Store, parent: StoredQuestion, above: number[] = []): Place[] => [
  { questionId: parent.id, above },
  ...subQuestionsOf(store, parent, above).flatMap(({ question }) => placesOf(store, question, [...above, parent.id])),
];

/** Whether an answer belongs to this place. The same question can be a sub-question of several others. */
const isTo = (answer: Pick<Answer, 'questionId' | 'above'>, questionId: number, above: number[]): boolean =>
  answer.questionId === questionId && (!answer.above || answer.above.join() === above.join());

/**
 * Checks one sent answer and makes the record to store. The group name, question text and level
 * description are copied into it, so past evaluations keep their wording when the survey is edited
 * later.
 */
function answerOf(
  call: Call,
  { above, ...sent }: Sent<typeof record>,
  places: (Place & { groupName: string })[],
): Answer {
  const { question, response, responseText, tag, ...extras } = sent;
  const possible = places.filter((place) => isTo({ questionId: question.id, above }, place.questionId, place.above));
  // If the request doesn't name the place, the answer belongs to the top-level question.
  const alone = possible.find((place) => !place.above.length);
  // Suppose 7 is asked only under 3 and under 5, and the request names no place. Both are
  // possible, so the group name comes from the first and `above` stays undefined. With a single
  // possible place, its path is filled in.
  const place = alone ?? possible[0];
  if (!place) throw new Refusal(400, 'The checklist has changed. Please open it again');
  const level = levelOf(call.store, question, response);
  // An empty or zero response passes, because a question may be answered by text, file or label
  // instead.
  if (response && !level) throw new Refusal(400, `"${question.Description}" doesn't have this answer`);
  const isNoDate = question.refQuestionTypeId === QuestionType.date && responseText === noDate;
  const answer = {
    ...extras,
    questionId: question.id,
    above: alone || possible.length === 1 ? place.above : undefined,
    groupName: place.groupName,
    questionText: question.Description,
    response,
    responseDescription: level?.responseDescription ?? null,
    responseText: isNoDate ? null : responseText,
  };
  const label = tag && labels(call.store).get(question.tagId ?? 0);
  if (!label) return answer;
  // The label's value type decides which field of the sent tag holds the value.
  const value = readLabelValue(call, label.id, tag[valueFieldOf(label.tagValueTypeId)]);
  // An emptied label keeps its `tagId`, so that withAnswers can still tell which value of the task
  // to remove.
  return {
    ...answer,
    label: value ?? { tagId: label.id },
    responseText: shownValue(call.store, value, label.tagValueTypeId),
  };
}

const isTaskLabel = (store: Store, tagId: number) => labels(store).get(tagId)?.moduleId.includes(ModuleId.task);

/** Stores the answers to questions about the task's own labels as label values of the task. */
function withAnswers(store: Store, values: LabelValue[], answers: Answer[]): LabelValue[] {
  // If several answers concern the same label, the last one wins.
  const own = new Map(
    answers.flatMap((answer) =>
      answer.label && isTaskLabel(store, answer.label.tagId) ? [[answer.label.tagId, answer]] : [],
    ),
  );
  // Values of answered labels are dropped first and then added anew if the answer says something.
  // With labels 4 and 9 on the task and an empty answer for 9, only 4 remains.
  return [
    ...values.filter(({ tagId }) => !own.has(tagId)),
    ...[...own.values()].filter(saysSomething).map(({ label }) => label!),
  ];
}

function checklistOf(store: Store, task: StoredTask): QuestionData {
  // Newest first, and including submissions for other surveys the task had before.
  const past = submissions(store).by('taskId', task.id).toReversed();
  const last = lastSubmission(store, task);
  const asked = askedOn(store, task);
  // Used to place old answers. For stored answers to 3, 7, 5, 7 with 3 and 5 at the top level, the
  // first 7 belongs under 3 and the second under 5. The order of stored answers therefore matters.
  const alone = new Set(asked.map(({ question }) => question.id));
  /** Older answers don't name their place. They belong to the nearest top-level question before them. */
  const follows = (index: number, [top]: number[]) =>
    !top ||
    last!.answers.findLast(({ questionId }, place) => place < index && alone.has(questionId))?.questionId === top;

  const rowOf = (question: StoredQuestion, above: number[]): QuestionRow & { response: number[] } => {
    const isGiven = (answer: Answer, index: number) =>
      isTo(answer, question.id, above) && (answer.above || follows(index, above));
    // A question with several chosen levels has one answer for each. Their responses are collected
    // below, while text, files and label come from the first.
    const given = last?.answers.filter(isGiven) ?? [];
    const { responseText, responseMedia, additionalText, additionalFile, label } = given[0] ?? {};
    const { tag, ...sent } = sentQuestion(store, question);
    // For a label of the task itself, the task's current value is shown, as it may have changed
    // since the checklist was sent. Other labels show the value stored with the answer.
    const value = tag && isTaskLabel(store, tag.tagId) ? task.labels.find(({ tagId }) => tagId === tag.tagId) : label;
    return {
      ...sent,
      responseText,
      responseMedia,
      additionalText,
      additionalFile,
      tag: tag && { ...tag, ...value },
      response: given.flatMap(({ response }) => response || []),
      subQuestions: subQuestionsOf(store, question, above).map((sub) => ({
        ...rowOf(sub.question, [...above, question.id]),
        responses: levelsOf(store, sub.question),
        condition: sub.condition,
      })),
    };
  };

  // Keyed by scale, so questions sharing a scale list its levels once. Sub-questions carry their
  // levels in their own `responses`.
  const scaled = new Map(asked.map(({ question }) => [question.responseScaleId ?? 0, levelsOf(store, question)]));
  return {
    questions: asked.flatMap(({ question, groupId, groupName }) => {
      const row = rowOf(question, []);
      const place = { questionSurveyId: task.tasksurveyId!, surveyQuestionGroupId: groupId, groupName };
      // A top-level question gets one row per chosen level: responses [2, 4] give two rows, and no
      // response gives one row with null.
      return (row.response.length ? row.response : [null]).map((response) => ({ ...row, ...place, response }));
    }),
    scales: [...scaled].flatMap(([responseScaleId, levels]) => levels.map((level) => ({ ...level, responseScaleId }))),
    responseInfo: last ? [{ comment: last.comment }] : [],
    pastEvaluations: past.map(({ userId, at, comment, answers }) => ({
      firstname: users(store).get(userId)?.firstName ?? '',
      lastname: users(store).get(userId)?.lastName ?? '',
      createddate: at,
      comment,
      responses: answers.filter((answer) => saysSomething(answer) || answer.additionalText || answer.additionalFile),
    })),
  };
}
