import type { QuestionsInfo } from '../../../src/app/posts/surveys/survey.model.ts';
import type { Area } from '../../platform/area.ts';
import { field } from '../../platform/fields.ts';
import { addSampleSurveys } from './sample.ts';
import { ownQuestions, ownSurveys, scales, sentQuestion, sentSurvey } from './surveys.service.ts';

/** Questions, their scales, and the surveys and checklists that are made of them. */
export const surveysArea: Area = {
  name: 'surveys',
  setUp(server) {
    const type = field.wholeNumber();
    server.get('/management/getSurveysByType', ['taskManager', 'recordTasks', 'manage', 'admin'], { type }, (call) =>
      ownSurveys
        .list(call)
        .filter(({ active, questionSurveyTypeId }) => active && questionSurveyTypeId === call.sent.type)
        .map((survey) => sentSurvey(call.store, survey)),
    );

    server.get('/management/getQuestionsInfo', ['manage', 'admin', 'invoices'], (call): QuestionsInfo => ({
      questions: ownQuestions.list(call).map((question) => sentQuestion(call.store, question)),
      scaleDetails: scales(call.store)
        .by('customerId', call.customer.id)
        .map(({ id, ...scale }) => ({ ...scale, scaleId: id })),
    }));
  },
  sample: addSampleSurveys,
};
