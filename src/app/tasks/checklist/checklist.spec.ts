/*
 * Tests the checklist from the server's rows to the records that are sent back. Both tests build
 * questions with checklistOf; asked then yields the questions that the present answers show, and
 * records yields what is sent for each of them.
 */
import { ConditionOperator, QuestionType as type } from '../../posts/surveys/survey.model';
import { checklistOf } from './checklist';
import type { QuestionRow } from './checklist.model';

/**
 * The levels are deliberately out of order, because the checklist sorts them by value. A slider's
 * answer is a position among the sorted levels: position 2 has to satisfy "greater than 15", which
 * the number 2 itself wouldn't.
 */
const scales = [30, 10, 20].map((response) => ({
  responseScaleId: 1,
  refResponseId: response,
  response,
  responseDescription: '',
}));
const row = (customerquestionId: number, refQuestionTypeId: number, more: Partial<QuestionRow> = {}): QuestionRow => ({
  customerquestionId,
  refQuestionTypeId,
  questionTitle: '',
  Description: '',
  responseScaleId: 1,
  responses: scales,
  ...more,
});
const when = (name: keyof typeof ConditionOperator, value?: number) => ({
  condition: [{ operatorId: ConditionOperator[name], value }],
});
const opened = (...questions: QuestionRow[]) => checklistOf({ questions, scales }).questions;

test.each([
  ['the position of a slider', type.scale, { response: 2 }, when('greater', 15)],
  ['a single choice', type.singleChoice, { response: 20 }, when('equal', 20)],
  ['a selected choice', type.multipleChoice, { ticked: [10, 30] }, when('equal', 30)],
  ['an uploaded file', type.file, { responseMedia: 'a.png' }, when('any')],
  ['the number 0', type.number, { responseText: 0 }, when('less', 1)],
])('%s answers a required question and shows its sub-question', (_name, kind, answer, condition) => {
  const [question] = opened(row(1, kind, { required: 1, subQuestions: [row(2, type.shortText, condition)] }));
  expect([question!.lacksAnswer(), question!.asked().length]).toEqual([true, 1]);
  // No call of checkSubQuestions is needed after this, because asked checks the conditions again
  // itself. The case with the number 0 makes sure that 0 counts as an answer.
  question!.answer.patchValue(answer);
  expect([question!.lacksAnswer(), question!.asked().length]).toEqual([false, 2]);
});

test('stored answers are sent again unchanged, also those of nested questions, but not those of hidden questions', () => {
  const day = row(3, type.date, { responseText: '02-03-2030', ...when('equal', 10) });
  const choice = row(2, type.singleChoice, { response: [10], subQuestions: [day], ...when('equal', 30) });
  const hidden = row(4, type.shortText, { responseText: 'old', ...when('equal', 20) });
  // Two rows with the same id become one question with 10 and 30 ticked. The 30 shows question 2,
  // whose answer 10 shows question 3. Question 4 needs 20, so its old answer isn't sent.
  const ticks = [10, 30].map((response) =>
    row(1, type.multipleChoice, { response, additionalText: 'note', subQuestions: [choice, hidden] }),
  );
  const records = opened(...ticks, row(5, type.date))
    .flatMap((question) => question.asked())
    .flatMap((question) => question.records());
  // The records with 10 and 30 carry the note too, but their response is picked first. The note
  // shows up only in the extra record that a choice question adds for it.
  expect(
    records.map((record) => [
      record.customerquestionId,
      record.response ?? record.responseText ?? record.additionalText,
    ]),
  ).toEqual([
    [1, 10],
    [1, 30],
    [1, 'note'],
    [2, 10],
    [3, '02-03-2030'],
    [5, 'Invalid date'],
  ]);
});
