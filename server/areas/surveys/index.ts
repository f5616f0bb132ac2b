import type { Area } from '../../platform/area.ts';
import { addQuestionEndpoints } from './questions.ts';
import { addSampleSurveys } from './sample.ts';
import { addScaleEndpoints } from './scales.ts';
import { addSurveyEndpoints } from './surveys.ts';

/** Questions, their scales, and the surveys and checklists that are made of them. */
export const surveysArea: Area = {
  name: 'surveys',
  setUp(server) {
    addScaleEndpoints(server);
    addQuestionEndpoints(server);
    addSurveyEndpoints(server);
  },
  sample: addSampleSurveys,
};
