/*
 * Chains the steps of a merge and checks which fields count as unsaved, as changed since sending
 * or as clashes. `settle` first sets the stored values. Each step returns a new `Merge`, so the
 * tests go on with the returned one. `take` first asks for the unsaved fields and then hands them
 * over with the newer version.
 */
import { Merge } from './merge';

/** A form for one city, which was opened with this value. */
const opened = (city?: string) => new Merge(() => false).settle({ city });

/** A colleague saves `newer`. The form shows it already, unless the user has changed the field. */
function take(merge: Merge, entered: string, newer: string): Merge {
  const own = merge.unsaved({ city: entered });
  // Only fields in `own` can clash, because the others show the newer value already.
  return merge.take({ city: newer }, { city: own.length ? entered : newer }, own);
}

// In the fourth row, "Bodø" differs from the stored "Oslo" but equals the newer value: no clash,
// and once that is stored, nothing is unsaved.
it.each([
  ['nobody has changed', 'Oslo', 'Oslo', [], []],
  ['a colleague has changed', 'Oslo', 'Bergen', [], []],
  ['the user has changed', 'Bodø', 'Oslo', ['city'], []],
  ['both have changed in the same way', 'Bodø', 'Bodø', [], []],
  ['both have changed', 'Bodø', 'Bergen', ['city'], ['city']],
  ['the user has emptied and a colleague has changed', '', 'Bergen', ['city'], ['city']],
])('merges a field that %s', (_what, entered, newer, unsaved, clashes) => {
  const merged = take(opened('Oslo'), entered, newer);
  const shown = { city: unsaved.length ? entered : newer };
  expect([merged.unsaved(shown), merged.clashes]).toEqual([unsaved, clashes]);
});

// After the first `take`, "Bergen" is the stored value and thus known. The same version keeps the
// clash only because it was there before.
it.each([
  ['stays when the same version comes again', (merge: Merge) => take(merge, 'Bodø', 'Bergen'), ['city']],
  ['ends when the colleague takes the change back', (merge: Merge) => take(merge, 'Bodø', 'Bodø'), []],
  ['ends when the user discards the change', (merge: Merge) => merge.discard(['city']), []],
  ['stays when the user discards another one', (merge: Merge) => merge.discard(['name']), ['city']],
  ['ends when the user saves over it', (merge: Merge) => merge.send({ city: 'Bodø' }).settle().end(), []],
  ['stays when that save fails', (merge: Merge) => merge.send({ city: 'Bodø' }).end(), ['city']],
])('a clash %s', (_when, next, clashes) => {
  expect(next(take(opened('Oslo'), 'Bodø', 'Bergen')).clashes).toEqual(clashes);
});

it.each([
  ['that has arrived by an event before the answer', 'Bodø'],
  ['that the server has trimmed', 'Bodø '],
])('does not take the user’s own save for a colleague’s: one %s', (_which, sent) => {
  // "Tromsø" differs from the newer "Bodø", but that matches the sent text once both are trimmed.
  expect(take(opened('Oslo').send({ city: sent }), 'Tromsø', 'Bodø').clashes).toEqual([]);
});

it('tells what was typed during a save from what a colleague has saved meanwhile', () => {
  const sent = new Merge(() => false).settle({ name: 'Ann', city: 'Oslo' }).send({ name: 'Bea', city: 'Oslo' });
  const merged = sent.take({ name: 'Ann', city: 'Bergen' }, { name: 'Bea', city: 'Bergen' }, ['name']);
  // `take` has put "Bergen" into the sent values too. Compared with the sent "Oslo", the city
  // would count as typed.
  expect(merged.changedSince({ name: 'Bea', city: 'Bergen' })).toEqual([]);
  expect(merged.changedSince({ name: 'Beate', city: 'Bergen' })).toEqual(['name']);
});

it('counts a field as unsaved that is changed back while the change is being saved', () => {
  const sent = opened('Oslo').send({ city: 'Bodø' });
  expect(sent.unsaved({ city: 'Oslo' })).toEqual(['city']);
  // `settle` makes "Bodø" the stored value, so "Oslo" differs. With `end` alone, "Oslo" is still
  // stored.
  expect(sent.settle().end().unsaved({ city: 'Oslo' })).toEqual(['city']);
  expect(sent.end().unsaved({ city: 'Oslo' })).toEqual([]);
});

it('counts half a name in a picker as unsaved, although the value is still the stored one', () => {
  expect(opened('Oslo').unsaved({ city: 'Oslo' }, ['city'])).toEqual(['city']);
});

it('treats 0 and an empty value alike in a check box only', () => {
  const merge = new Merge((name) => name === 'isOpen').settle({ isOpen: '0', rooms: '0' });
  expect(merge.unsaved({ isOpen: '', rooms: '' })).toEqual(['rooms']);
});
