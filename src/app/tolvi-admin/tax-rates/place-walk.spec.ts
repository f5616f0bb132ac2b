/*
 * Walks through a small tree of places to check which one follows. A key is the path to a place,
 * and its value lists the names directly below; a path without a key has none.
 */
import { nextPlace } from './place-walk';

const names: Record<string, string[]> = {
  '': ['S1', 'S2', 'S3'],
  S1: ['C1', 'C2'],
  'S1 C1': ['Y1', 'Y2', 'Y3'],
  'S1 C1 Y1': ['Z1', 'Z2'],
  'S1 C1 Y3': ['Z3'],
  'S1 C2': ['Y4'],
  S3: ['C3'],
};

// After `S1 C1 Y1 Z2` the zip list is used up. `Y2` has nothing below it and is skipped, so the
// walk goes down into `Y3`. From `S1` alone it stays at the state level and doesn't go down.
test.each([
  ['S1 C1 Y1 Z1', 'S1 C1 Y1 Z2'],
  ['S1 C1 Y1 Z2', 'S1 C1 Y3 Z3'],
  ['S1 C1 Y3 Z3', 'S1 C2 Y4'],
  ['S1 C2 Y4', 'S3 C3'],
  ['S1', 'S2'],
  ['S3 C3', undefined],
  ['S3', undefined],
])('the place after %s is %s', async (from, to) => {
  const next = await nextPlace(from.split(' '), (above) => Promise.resolve(names[above.join(' ')] ?? []));
  expect(next?.join(' ')).toBe(to);
});
