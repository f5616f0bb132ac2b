/*
 * Fills the store with scales, questions, groups and surveys for one customer. The helpers insert
 * a record and give back its id, so nested calls run from the inside out: a sub-question is stored
 * before the question that refers to it, and questions before their survey. The label "Cost
 * Estimate" and the document "Short Stay Terms" are looked up, not created, so both must be in the
 * store before this runs.
 */
import {
  ConditionOperator as operator,
  QuestionType as type,
  type SubQuestion,
  SurveyType,
} from '../../../src/app/posts/surveys/survey.model.ts';
import type { Server } from '../../platform/server.ts';
import { documents } from '../documents/documents.service.ts';
import { labels } from '../labels/labels.service.ts';
import { questionGroups, questions, scales, type StoredQuestion, surveys } from './surveys.service.ts';

export function addSampleSurveys({ store }: Server): void {
  const customerId = 1;
  // Counts on across all scales, so that no two levels share an id: Rating gets 1 to 5, Yes or No
  // 6 and 7, Supplies 8 to 11 and Evenings 12 to 14.
  let lastLevel = 0;
  // Returns an object with the scale's id under the name that a question uses, ready to be spread
  // into one. Values count from 1 in the order of the levels, so the default low rating of 0
  // matches no level.
  const scale = (scaleName: string, levels: string[], lowRating = 0) => ({
    responseScaleId: scales(store).insert({
      customerId,
      scaleName,
      active: 1,
      lowRating,
      alertStaff: 0,
      scaleList: levels.map((responseDescription, index) => ({
        refResponseId: ++lastLevel,
        response: index + 1,
        responseDescription,
        active: 1,
      })),
    }).id,
  });
  // The extra fields are spread last, so they replace the defaults, such as the empty list of
  // sub-questions.
  const ask = (
    questionTitle: string,
    Description: string,
    refQuestionTypeId: number,
    more: Partial<StoredQuestion> = {},
  ) =>
    questions(store).insert({
      customerId,
      questionTitle,
      Description,
      refQuestionTypeId,
      active: 1,
      subQuestions: [],
      ...more,
    }).id;
  // A condition with a single row, which therefore needs no combinator.
  const when = (operatorId: number, value: number, customerQuestionId: number): SubQuestion => ({
    customerQuestionId,
    condition: [{ operatorId, value }],
  });
  // A named group is inserted as a new record while the survey is put together. A group without a
  // name gets null as its id and no record.
  const survey = (surveyName: string, questionSurveyTypeId: number, groups: [string | null, number[]][]) =>
    surveys(store).insert({
      customerId,
      surveyName,
      questionSurveyTypeId,
      active: 1,
      groups: groups.map(([groupName, questionIds]) => ({
        groupId: groupName ? questionGroups(store).insert({ customerId, groupName }).id : null,
        questionIds,
      })),
    });

  // With a low rating of 2, Poor (1) and Fair (2) count as low, but Good (3) does not.
  const rating = scale('Rating', ['Poor', 'Fair', 'Good', 'Very good', 'Excellent'], 2);
  const yesNo = scale('Yes or No', ['Yes', 'No']);
  const supplies = scale('Supplies', ['Towels', 'Toiletries', 'Coffee and tea', 'Light bulbs']);
  // The first two are the values that the levels of the Yes or No scale get from their order, so
  // swapping those levels would turn the conditions below around.
  const [yes, no, required] = [1, 2, 1];

  // This question is not listed in a group. It is reached through Damage and has a sub-question
  // itself, which makes a chain of three: Damage, Contractor, Repair date.
  const repair = ask('Contractor', 'Does it need a contractor?', type.singleChoice, {
    ...yesNo,
    required,
    subQuestions: [when(operator.equal, yes, ask('Repair date', 'Repair needed by', type.date, { required }))],
  });
  // Groups list only the top questions, and sub-questions hang from their parents. The condition
  // "less than 3" on Cleanliness covers the same two levels, Poor and Fair, that the scale counts
  // as low.
  survey('Room Inspection', SurveyType.checklist, [
    [
      'Condition',
      [
        ask('Cleanliness', 'How clean is the room?', type.scale, {
          ...rating,
          required,
          subQuestions: [
            when(operator.less, 3, ask('Rework', 'What has to be done again?', type.longText, { required })),
          ],
        }),
        ask('Damage', 'Is anything damaged?', type.singleChoice, {
          ...yesNo,
          required,
          subQuestions: [
            when(operator.equal, yes, ask('Damage photo', 'Photo of the damage', type.file)),
            when(operator.equal, yes, repair),
          ],
        }),
        ask('Restocking', 'What was restocked?', type.multipleChoice, { ...supplies, addText: 1 }),
      ],
    ],
    [
      'Safety',
      [
        ask('Smoke detector', 'Smoke detector tested on', type.date),
        ask('Hot water', 'Water temperature in °F', type.number, {
          subQuestions: [
            when(operator.greater, 120, ask('Reported to', 'Who has been told?', type.shortText, { required })),
          ],
        }),
      ],
    ],
    [
      null,
      [
        ask('Found items', 'Lost property', type.shortText, { addFile: 1 }),
        ask('Repair cost', 'Estimated cost of repairs', type.label, {
          tagId: labels(store).by('tagName', 'Cost Estimate')[0]!.id,
        }),
      ],
    ],
  ]);

  // Here the follow-up question belongs to the answer No, which has the value 2.
  survey('Departure Clean', SurveyType.checklist, [
    [
      null,
      [
        ask('Linen', 'Linen changed?', type.singleChoice, { ...yesNo, required }),
        ask('Keys', 'All keys returned?', type.singleChoice, {
          ...yesNo,
          required,
          subQuestions: [
            when(operator.equal, no, ask('Missing keys', 'How many are missing?', type.number, { required })),
          ],
        }),
        ask('Handover', 'Notes for the front desk', type.longText),
      ],
    ],
  ]);

  // The stored survey is kept in a variable because its document is added further down.
  const stay = survey('How was your stay?', SurveyType.stay, [
    [
      null,
      [
        ask('Overall rating', 'How would you rate your stay?', type.scale, { ...rating, required }),
        ask('Recommendation', 'Would you recommend us?', type.singleChoice, yesNo),
        ask('Suggestions', 'What can we do better?', type.longText),
      ],
    ],
  ]);

  const arrival = survey('Before you arrive', SurveyType.stay, [
    [
      'Arrival',
      [
        ask('Arrival time', 'When do you expect to arrive?', type.shortText),
        ask('Transport', 'How are you travelling?', type.shortText, { addText: 1 }),
      ],
    ],
    [null, [ask('Pillows', 'Which pillows do you like?', type.shortText)]],
  ]);
  // The lookup must find the document, or reading its id throws. The update names only this one
  // field, and the two surveys keep the rest.
  const [terms] = documents(store).by('documentName', 'Short Stay Terms');
  for (const { id } of [stay, arrival]) surveys(store).update(id, { customerDocumentId: terms!.id });

  const evenings = scale('Evenings', ['Tuesday', 'Wednesday', 'Thursday']);
  survey('Staff Dinner', SurveyType.stay, [
    [null, [ask('Dinner evening', 'Which evenings suit you?', type.multipleChoice, { ...evenings, required })]],
  ]);
  // Rating and Yes or No are referred to by id, so this survey shares them with the surveys above,
  // and a change to either scale shows in all of them.
  survey('Shift Plan Feedback', SurveyType.stay, [
    [
      null,
      [
        ask('Shift plan rating', 'How well does the plan work for you?', type.scale, { ...rating, required }),
        ask('Shift plan notice', 'Do you get it early enough?', type.singleChoice, { ...yesNo, required }),
        ask('Shift plan ideas', 'What would you change?', type.longText, { addFile: 1 }),
      ],
    ],
  ]);
}
