/*
 * Runs `LabelDraft` without a component: plain arrays serve as records, and the test sets the
 * signals that the fields would otherwise fill.
 */
import { LabelDraft } from './label-draft';
import type { Label, LabelValue, ValuedLabel } from './label.model';

it("updates to a newer version, and keeps the user's changes and the values that the form doesn't offer", () => {
  const draft = new LabelDraft((values: LabelValue[]) => values);
  const hidden = { tagId: 9, valueint: 1 };
  const stored = [
    { tagId: 1, valuestring: 'old' },
    { tagId: 2, valuebool: 1 },
    { tagId: 3, valuedate: '2026-03-08' },
    hidden,
  ];
  draft.open(stored);
  draft.offered.set([1, 2, 3].map((tagId) => ({ tagId, tagName: '' }) as Label));
  const typed = { tagId: 1, valuestring: 'typed' };
  draft.handedOn.set([typed, { tagId: 3, valuedate: '2026-03-08T12:00:00-05:00' }] as ValuedLabel[]);
  // Label 2 is offered but not handed on, so it counts as cleared. Label 3 is unchanged, because
  // only the first ten characters of a date are compared.
  expect(draft.entered()).toEqual({
    'label 1': 'typed',
    'label 2': undefined,
    'label 3': draft.stored(stored)['label 3'],
  });
  expect(draft.allValues()).toContain(hidden);

  const newer = { tagId: 3, valuedate: '2026-03-09' };
  // Label 3 isn't kept, so the newer record replaces it.
  draft.take([stored[0]!, stored[1]!, newer, hidden], new Set(['label 1', 'label 2']));
  expect(draft.allValues()).toEqual([typed, newer, hidden]);
  expect(draft.offeredValues()).toMatchObject([typed, newer]);
});
