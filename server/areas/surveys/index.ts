import type { Area } from '../../platform/area.ts';
import { field } from '../../platform/fields.ts';
import { addSampleSurveys } from './sample.ts';
import { ownSurveys, sentSurvey } from './surveys.service.ts';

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
  },
  sample: addSampleSurveys,
};
