/*
 * Serves the questions that surveys are built from: one endpoint lists them with the question
 * types and scales, others add, edit and sort them. Adding and editing share one form, and what
 * depends on the type of question is checked afterwards by answerable, before anything is stored.
 * Neither of them touches the position; sorting writes it, and the list is read back in that
 * order.
 */
import {
  Combinator,
  ConditionOperator,
  hasScale,
  type QuestionsInfo,
  QuestionType as type,
} from '../../../src/app/posts/surveys/survey.model.ts';
import { arranged } from '../../../src/app/shared/lists/order.model.ts';
import type { Call } from '../../platform/endpoint.ts';
import { Field, field, type Sent } from '../../platform/fields.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import { ownLabels } from '../labels/labels.service.ts';
import { unlimitedUsers } from '../record-views/record-view.service.ts';
import { stayStatuses } from '../records/records.service.ts';
import { sentScale } from './scales.ts';
import { ownQuestions, ownScales, questions, sentQuestion } from './surveys.service.ts';

const questionTypes = (
  [
    [type.scale, 'Scale'],
    [type.multipleChoice, 'Multiple Choice'],
    [type.longText, 'Long Text'],
    [type.shortText, 'Short Text'],
    [type.file, 'Photo or File'],
    [type.singleChoice, 'Single Choice'],
    [type.date, 'Date'],
    [type.number, 'Number'],
    [type.label, 'Label'],
  ] as const
).map(([refQuestionTypeId, questionTypeName]) => ({ refQuestionTypeId, questionTypeName }));

/**
 * Only the reading parts of the two fields are taken, so that operand can choose between them for
 * each value.
 */
const [number, text] = [field.number().parts, field.text().parts];
/** A number must stay a number, because a level is found by it. */
const operand = new Field<number | string>({
  ...text,
  // The type of the sent value picks the reader: 3 goes through the number field, "3" through the
  // text field.
  read: (sent, name, asker) => (typeof sent === 'number' ? number : text).read(sent, name, asker),
}).optional();
/**
 * A row can open or close up to two brackets, or leave the count out.
 */
const brackets = field.wholeNumber(0, 2).optional();

const conditionRow = {
  combinator: field.oneOf(Object.values(Combinator)).optional(),
  openBrackets: brackets,
  operatorId: field.oneOf(Object.values(ConditionOperator)).titled('Operator'),
  value: operand,
  maxvalue: operand,
  closeBrackets: brackets,
};

/**
 * Both adding and editing use this form. A condition has 1 to 50 rows, and the first needs no
 * combinator because nothing stands before it: with three rows, the second and third must each
 * have one.
 */
const questionForm = {
  questionTitle: field.text(500).titled('Title'),
  Description: field.text(1000),
  refQuestionTypeId: field.oneOf(Object.values(type)).titled('Response Type'),
  responseScaleId: field.idOf(ownScales).optional().titled('Scale'),
  tagId: field.idOf(ownLabels).optional().titled('Label'),
  required: field.flag(),
  alertStaff: field.flag(),
  addText: field.flag(),
  addFile: field.flag(),
  active: field.flag(),
  subQuestions: field.list(
    {
      customerQuestionId: field.idOf(ownQuestions).titled('Sub-Question'),
      condition: field
        .list(conditionRow, 50)
        .must('at least one row', (rows) => rows.length)
        .must('joined by "And" or "Or"', (rows) => rows.slice(1).every(({ combinator }) => combinator)),
    },
    50,
  ),
};

export function addQuestionEndpoints(server: Server): void {
  const unlimited = unlimitedUsers(server);
  // The inner object is checked against QuestionsInfo on its own, and correctResponseList stands
  // outside that check.
  server.get('/management/getQuestionsInfo', ['manage', 'admin', 'invoices', 'posts'], (call) => ({
    ...({
      questions: sortedQuestions(call).map((question) => sentQuestion(call.store, question)),
      questionTypes,
      scaleDetails: ownScales.list(call).map(sentScale),
    } satisfies QuestionsInfo),
    correctResponseList: [],
  }));

  server.get('/management/getGuestStatuses', 'manage', () => stayStatuses);

  unlimited.post('/management/addQuestion', 'manage', questionForm, ({ store, customer, sent }) =>
    sentQuestion(store, questions(store).insert({ ...answerable(sent), customerId: customer.id })),
  );

  // The id in the request becomes the stored question. The handler takes it out of the sent
  // values, so that only form fields are written to the record.
  const edit = { question: field.record(ownQuestions).sentAs('customerquestionId'), ...questionForm };
  unlimited.post('/management/editQuestion', 'manage', edit, ({ store, sent: { question, ...sent } }) =>
    sentQuestion(store, questions(store).update(question.id, answerable(sent))),
  );

  // The current order goes in together with the sent list, and each question of the result gets
  // its index, counted from 0, as its position.
  unlimited.post('/management/sortQuestions', 'manage', { IdList: field.list(field.record(ownQuestions)) }, (call) => {
    for (const [position, { id }] of arranged(sortedQuestions(call), call.sent.IdList).entries())
      questions(call.store).update(id, { position });
  });
}

/** The questions in the order that users have given them. New questions come last. */
const sortedQuestions = (call: Call) => {
  // Infinity would not work here, because Infinity minus Infinity is NaN. With this number, two
  // questions without a position compare as equal, and the stable sort leaves them in the order of
  // the list.
  const last = Number.MAX_SAFE_INTEGER;
  return ownQuestions.list(call).toSorted((a, b) => (a.position ?? last) - (b.position ?? last));
};

/**
 * Checks the fields that a type of question needs. Only label questions keep a label, because it decides in which surveys they
 * can be used.
 */
function answerable(question: Sent<typeof questionForm>) {
  const asksForLabel = question.refQuestionTypeId === type.label;
  // The form can't demand a scale, since it is optional for types that have none.
  if (hasScale(question.refQuestionTypeId) && !question.responseScaleId) throw new Refusal(400, '"Scale" is missing');
  if (asksForLabel && !question.tagId) throw new Refusal(400, '"Label" is missing');
  // The label is set to null rather than left out, so that an edit from the label type to another
  // type clears the stored label.
  return { ...question, tagId: asksForLabel ? question.tagId : null };
}
