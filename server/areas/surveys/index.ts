/*
 * Joins the endpoints for scales, questions and surveys into one area, which also names the
 * function that fills a store with sample surveys.
 */
import type { Area } from '../../platform/area.ts';
import { addQuestionEndpoints } from './questions.ts';
import { addSampleSurveys } from './sample.ts';
import { addScaleEndpoints } from './scales.ts';
import { addSurveyEndpoints } from './surveys.ts';

/** Surveys and checklists, with their questions and answer scales. */
export const surveysArea: Area = {
  name: 'surveys',
  setUp(server) {
    addScaleEndpoints(server);
    addQuestionEndpoints(server);
    addSurveyEndpoints(server);
  },
  sample: addSampleSurveys,
};
