/*
 * Plays two people changing one list of ticks: the draft opens on `before`, one choice goes into
 * the control, and `take` merges the other's list.
 */
import { preset } from './controls';
import { ticksDraft } from './ticks-draft';

it.each([
  ['keeps what each of two has ticked', [1], [1, 2], [1, 3], [1, 3, 2]],
  ['leaves out what either has taken away', [1, 2, 3], [1, 2], [2, 3], [2]],
  ['has nothing twice', [], [4], [4], [4]],
])('a list of ticks %s', (_what, before, chosen, stored, both) => {
  const control = preset<number[]>([]);
  const draft = ticksDraft(control, (ticks: number[]) => ticks);
  draft.open(before);
  const baseline = draft.stored(before);
  control.setValue(chosen);
  const entered = draft.entered();
  // A tick first seen after `baseline` has no entry there and counts as unticked: [1] to [1, 2]
  // gives only `tick 2`.
  const own = Object.keys(entered).filter((name) => (entered[name] ?? '') !== (baseline[name] ?? ''));
  draft.take(stored, new Set(own));
  expect(control.value).toEqual(both);
});
