/*
 * Checks how typed text narrows a list of choices: `matching` filters, ranks and cuts what is
 * shown, while `candidates` decides which rows the text can mean.
 */
import { candidates, matching } from './choice';

const choices = Array.from({ length: 2000 }, (_, index) => ({ text: `Room ${index}`, id: index }));
const texts = (typed: string) => matching(choices, typed).choices.map(({ text }) => text);

it('draws a part of a long list and keeps the closest within reach', () => {
  // Empty text fits all 2000 rows and 50 are shown, so 1950 remain.
  expect(matching(choices, '').more).toBe(1950);
  // Far more than 50 texts begin with "room 1", so the shortest comes first.
  expect(texts(' ROOM 1 ')[0]).toBe('Room 1');
  expect(texts('1234')).toEqual(['Room 1234']);
  expect(matching(choices, 'attic')).toEqual({ choices: [], more: 0 });
});

it('begins with what begins with the typed text', () => {
  const rooms = ['L104 (One Bedroom)', 'L105 (Loft)', 'B101 (Studio)'].map((text, id) => ({ id, text }));
  // B101 begins with "b", while L104 only contains it, in "Bedroom".
  expect(matching(rooms, 'b').choices.map(({ id }) => id)).toEqual([2, 0]);
});

it('takes an exact name before the longer ones that contain it, and never one of two namesakes', () => {
  const rooms = [
    { id: 1, name: '101', text: '101 (Suite)' },
    { id: 2, name: '1101', text: '1101 (Loft)' },
    { id: 3, name: '7', text: '7 (East)' },
    { id: 4, name: '7', text: '7 (West)' },
  ];
  const meant = (typed: string) => candidates(rooms, typed).map(({ id }) => id);
  // "10" is nobody's exact name, so both rows containing it remain.
  expect(['101', '10', 'loft', '7', '7 (west)', '9'].map(meant)).toEqual([[1], [1, 2], [2], [3, 4], [4], []]);
});

it('finds a name that is typed without its accents, or with the apostrophe of a phone', () => {
  const people = ['José Müller', "Nora O'Brien"].map((text, id) => ({ id, text }));
  const found = (typed: string) =>
    [matching(people, typed).choices, candidates(people, typed)].flat().map(({ id }) => id);
  expect(['muller', 'o’brien', 'josé m'].map(found)).toEqual([
    [0, 0],
    [1, 1],
    [0, 0],
  ]);
});
