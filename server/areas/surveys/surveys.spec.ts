/*
 * Runs the scale and survey endpoints on one test server that both tests share, signed in as a
 * manager. The tests go through requests, and the first also reads the store to see what was
 * really kept.
 */
import { afterAll, expect, test } from 'vitest';

import type { QuestionSurvey, ResponseScale } from '../../../src/app/posts/surveys/survey.model.ts';
import { startTestServer } from '../../test-client.ts';
import { scales } from './surveys.service.ts';

const { server, as, close } = await startTestServer();
afterAll(close);
const { call } = as('manager@demo.test');
/**
 * Has no id, so the server treats it as a new level.
 */
const level = (response: number) => ({ response, responseDescription: `Level ${response}`, active: 1 });

test('editing a scale returns the ids of new levels, keeps all levels, and changes nothing if it is invalid', async () => {
  const sent = { scaleName: 'Noise', lowRating: 1, active: true, scaleList: [level(1), level(2)] };
  const { data: scale } = await call<ResponseScale>('/management/addScale/', sent);
  const edit = (scaleList: object[]) => call('/management/editScale/', { ...scale, scaleName: 'Sound', scaleList });
  // The scale already has a level with the value 2. The refusal comes before the update, so the
  // new name must not be stored either.
  expect((await edit([...scale.scaleList, level(2)])).error).toBe('More than one matching response');
  expect(scales(server.store).get(scale.scaleId)!.scaleName).toBe('Noise');

  // Level 1 is left out of this request, so it moves to the end: 3, 2, 1. Only level 3 is new and
  // reports an id.
  const { data } = await edit([level(3), scale.scaleList[1]!]);
  const stored = scales(server.store).get(scale.scaleId)!.scaleList;
  expect(stored.map(({ response }) => response)).toEqual([3, 2, 1]);
  expect(data).toEqual([{ affectedRows: 1 }, { insertId: stored[0]!.refResponseId }, { insertId: 0 }]);
  // The scale is looked up among those of the asking account's customer, so this account doesn't
  // find it.
  expect((await as('admin@other.test').call('/management/editScale/', scale)).status).toBe(404);
});

test('each survey type has one default survey, and only one survey is used by the widget', async () => {
  const add = (surveyName: string, questionSurveyTypeId: number, more = {}) =>
    call('/management/addSurvey/', { surveyName, questionSurveyTypeId, defaultSurvey: true, ...more });
  await add('First', 1, { anomwebAuth: 3 });
  await add('Checks', 2);
  await add('Second', 1);
  // Third is refused before it is stored, so it can't take the default from Second. First lost the
  // default to Second but is still the widget survey, and Checks has a type of its own.
  expect((await add('Third', 1, { anomwebAuth: 3 })).status).toBe(409);
  const { data } = await call<QuestionSurvey[]>('/management/getSurveys');
  expect(data.filter(({ defaultSurvey }) => defaultSurvey).map(({ surveyName }) => surveyName)).toEqual([
    'Checks',
    'Second',
  ]);
});
