/*
 * Checks the limit of 50 entries, the ranking and the empty result of `matching`.
 */
import { matching } from './choice';

const choices = Array.from({ length: 2000 }, (_, index) => ({ text: `Room ${index}`, value: index }));
const texts = (typed: string) => matching(choices, typed).choices.map(({ text }) => text);

it('draws a part of a long list and keeps the closest within reach', () => {
  expect(matching(choices, '').more).toBe(1950);
  // All 1111 matches start with the text, so the shortest comes first.
  expect(texts(' ROOM 1 ')[0]).toBe('Room 1');
  expect(texts('1234')).toEqual(['Room 1234']);
  expect(matching(choices, 'attic')).toEqual({ choices: [], more: 0 });
});
