/*
 * Holds the collections for scales, questions, groups and surveys, with their views by owner, and
 * turns stored records into the shapes that are sent out. A stored survey refers to groups and
 * questions only by id; groupsOf looks them up, and sentSurvey passes each question on to
 * sentQuestion. For an answer, raisesAlert asks levelOf for the chosen level, which picks it from
 * the active levels in levelsOf. Loading this module also registers how questions and surveys
 * refer to labels and messages.
 */
import {
  type CustomerQuestion,
  hasScale,
  type QuestionSurvey,
  QuestionType,
  type ResponseScale,
  type ScaleLevel,
  type SubQuestion,
  ungrouped,
} from '../../../src/app/posts/surveys/survey.model.ts';
import { foreignKey, inField } from '../../platform/dependents.ts';
import { Owned, type OwnedRecord } from '../../platform/owned.ts';
import type { Store } from '../../platform/store.ts';
import { sendsMessages } from '../guest-messages/stored-messages.service.ts';
import { labels, sentLabel } from '../labels/labels.service.ts';
import { holdsLabelFilter } from '../labels/value-holders.service.ts';

/**
 * The owner comes from OwnedRecord, and the id is stored as id; sentScale gives it back its outer
 * name.
 */
export type StoredScale = OwnedRecord & Omit<ResponseScale, 'scaleId' | 'customerId'>;

/**
 * The tag and its modules are not stored, because sentQuestion derives them from the label each
 * time.
 */
export type StoredQuestion = OwnedRecord &
  Omit<CustomerQuestion, 'customerquestionId' | 'customerId' | 'moduleIds' | 'tag'> & {
    subQuestions: SubQuestion[];
    /** The position among all questions, if users have sorted them. */
    position?: number;
  };

/**
 * Questions are stored once, as ids within their groups. Both lists that a sent survey carries are
 * built from these.
 */
export type StoredSurvey = OwnedRecord &
  Omit<QuestionSurvey, 'questionSurveyId' | 'customerId' | 'groupedQuestions' | 'questions'> & {
    groups: { groupId: number | null; questionIds: number[] }[];
    /** The language of the user who created the survey. */
    languageCode?: string;
  };

export const scales = (store: Store) => store.collection<StoredScale>('scales');
export const ownScales = new Owned('scale', scales);

export const questions = (store: Store) => store.collection<StoredQuestion>('questions');
export const ownQuestions = new Owned('question', questions, { name: ({ Description }) => Description });
foreignKey('label value', questions, inField('tagId'), { refuse: 'A survey question asks for this label' });

export const questionGroups = (store: Store) => store.collection<OwnedRecord & { groupName: string }>('questionGroups');
export const ownQuestionGroups = new Owned('question group', questionGroups);

export const surveys = (store: Store) => store.collection<StoredSurvey>('surveys');
sendsMessages(surveys, ({ customerMessageId }) => [customerMessageId]);
export const ownSurveys = new Owned('survey', surveys, { name: ({ surveyName }) => surveyName });
holdsLabelFilter(surveys, 'filterLines', { refuse: 'A survey filters by this label' });

/** The levels of a question's scale, lowest first. */
export const levelsOf = (store: Store, { responseScaleId }: StoredQuestion): ScaleLevel[] =>
  (scales(store).get(responseScaleId ?? 0)?.scaleList ?? [])
    .filter(({ active }) => active)
    .sort((a, b) => a.response - b.response);

/** The chosen level. A slider sends its position, all other questions send its value. */
export function levelOf(store: Store, question: StoredQuestion, response: number | null): ScaleLevel | undefined {
  // A slider's position counts from 1 among the active levels: with the active values 2, 5 and 9,
  // position 2 gives the level with value 5. Without an answer the index is -1, which finds
  // nothing, and for other questions null equals no value.
  const levels = levelsOf(store, question);
  return question.refQuestionTypeId === QuestionType.scale
    ? levels[(response ?? 0) - 1]
    : levels.find((level) => level.response === response);
}

/** Whether staff must be alerted of an answer: because of the question, the scale or a low rating. */
export function raisesAlert(store: Store, question: StoredQuestion, response: number | null): boolean {
  // For a type without a scale, both scale and level stay undefined, so only the question's own
  // flag can raise an alert.
  const scale = hasScale(question.refQuestionTypeId) ? scales(store).get(question.responseScaleId ?? 0) : undefined;
  const level = scale && levelOf(store, question, response);
  // The limit itself counts as low: with a low rating of 2, the values 1 and 2 raise an alert and
  // 3 does not. A missing low rating counts as 0.
  const isLow = level && level.response <= (scale.lowRating ?? 0);
  return Boolean(question.alertStaff || (level && scale.alertStaff) || isLow);
}

/** The questions of a survey by group. */
export const groupsOf = (store: Store, { groups }: StoredSurvey) =>
  groups.map(({ groupId, questionIds }) => ({
    groupId,
    groupName: questionGroups(store).get(groupId ?? 0)?.groupName ?? ungrouped,
    questions: questionIds.flatMap((id) => questions(store).get(id) ?? []),
  }));

/**
 * The position stays behind, since it serves only for sorting. Without a label, tag and moduleIds
 * are left out altogether; with one, the modules go out as a JSON string.
 */
export function sentQuestion(store: Store, { id, position: _position, ...question }: StoredQuestion): CustomerQuestion {
  const label = labels(store).get(question.tagId ?? 0);
  return {
    ...question,
    customerquestionId: id,
    ...(label && { tag: sentLabel(store, label), moduleIds: JSON.stringify(label.moduleId) }),
  };
}

/**
 * The questions go out twice: as a flat list of ids across the groups, and in full within each
 * group. An id that finds no question is left out of the groups.
 */
export function sentSurvey(store: Store, stored: StoredSurvey): QuestionSurvey {
  const { id, groups, ...survey } = stored;
  return {
    ...survey,
    questionSurveyId: id,
    questions: groups.flatMap(({ questionIds }) => questionIds),
    groupedQuestions: groupsOf(store, stored).map((group) => ({
      ...group,
      questions: group.questions.map((question) => sentQuestion(store, question)),
    })),
  };
}
