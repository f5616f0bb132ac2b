/*
 * Checks that repeats, order and unknown types don't change the code, and that no known type gives
 * 0.
 */
import type { StayRecord } from '../../records/record.model';
import { audienceOf } from './audience';

it.each([
  [[2, 2], 2],
  [[3, 1, 2], 4],
  [[2, 1], 5],
  [[3, 1, 3], 6],
  [[3, 2, 9], 7],
  [[null, 9], 0],
])('gives stays of the types %j the audience code %i', (kinds, code) => {
  expect(audienceOf(kinds.map((guestinstancetypeId) => ({ guestinstancetypeId }) as StayRecord))).toBe(code);
});
