/*
 * Checks how label values are merged and converted for the request, and that a text survives the
 * way there and back. The tests call the plain functions directly, without creating a component.
 */
import type { Label } from '../../labels/label.model';
import { assignedEntry, assignedText } from './assigned-entry';
import { mergedLabels } from './room-labels';

const label = (tagValueTypeId: number, more?: Partial<Label>): Label => ({
  tagId: 1,
  tagName: 'Any',
  moduleId: [3],
  tagValueTypeId,
  ...more,
});
/**
 * buildingstructure is what makes placeOf treat this label as the building; the type 5 plays no
 * part in that.
 */
const structure = label(5, { buildingstructure: 1 });

// Building 7 is stored in each case. The last two differ only in whether the building label is
// known, which separates "none chosen" from "not loaded".
it.each([
  ['a chosen building replaces the stored one', 8, structure, [8]],
  ['the stored building is removed if none is chosen', null, structure, []],
  ['the stored building is kept if the building label could not be loaded', null, undefined, [7]],
])('%s', (_name, building, known, sent) => {
  const stored = { assignedLabels: [{ ...structure, valuelist: 7 }] };
  const merged = mergedLabels(stored, { assigned: [], fields: [], building }, known);
  expect(merged.map(({ valuelist }) => valuelist)).toEqual(sent);
});

// The number 0 must not be taken for a missing value. The date is midday at +13:00, which is still
// 4 March in UTC, so the expected 5 March shows that the text is cut and not converted.
it.each([
  [1, {}, { valuebool: 1 }],
  [2, { valuestring: 'a\nb' }, { valuestring: 'a<br/>b', valueContent: 'a<br/>b' }],
  [3, { valueint: 0 }, { valueint: 0, valueContent: 0 }],
  [4, { valuelist: 2 }, { valuename: 'Sea', valueContent: 'Sea' }],
  [8, { valuedate: '2024-03-05T12:00:00+13:00' }, { valuedate: '2024-03-05', valueContent: '' }],
  [9, { valueuser: 3 }, { valueContent: 'Ada' }],
])('converts a value of label type %i to the format of the request', (type, value, entry) => {
  const values = [{ tagvalueId: 2, valuename: 'Sea', active: 1 }];
  expect(assignedEntry(label(type, { values }), value, [{ userId: 3, userName: 'Ada' }])).toMatchObject(entry);
});

it('shows a text with the line breaks that the user typed', () => {
  expect(assignedText(assignedEntry(label(2), { valuestring: 'a\nb' }, []))).toBe('a\nb');
});
