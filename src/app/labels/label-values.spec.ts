import { DateTime } from 'luxon';

import type { EmployeeRecord } from '../core/users.service';
import { type Label, type LabelValue, LabelValueType } from './label.model';
import { choosableUsers, grouped, type GuestType, heldText, holdsValue, isFor } from './label-values';

const label = (more: Partial<Label> = {}) =>
  ({ tagId: 1, tagName: 'Floor', moduleId: [1], tagValueTypeId: 2, ...more }) as Label;

test.each<[audience: number | null | undefined, kinds: GuestType[]]>([
  [undefined, [1, 2, 3]],
  [null, [1, 2, 3]],
  [0, [1, 2, 3]],
  [1, [1]],
  [2, [2]],
  [3, [3]],
  [4, [1, 2, 3]],
  [5, [1, 2]],
  [6, [1, 3]],
  [7, [2, 3]],
])('a label with the audience code %s is for these types of stay: %j', (guestinstancetypeId, kinds) => {
  for (const kind of [1, 2, 3]) {
    expect(isFor(label({ guestinstancetypeId }), kind)).toBe(kinds.includes(kind));
    expect(isFor(label({ guestinstancetypeId }), String(kind))).toBe(kinds.includes(kind));
  }
  expect(isFor(label({ guestinstancetypeId }), null)).toBe(true);
});

test('a label that belongs only to stays is not shown for contacts', () => {
  expect([0, 1, true, null].map((isguestinstance) => isFor(label({ isguestinstance }), 'contact'))).toEqual([
    true,
    false,
    false,
    true,
  ]);
});

test.each<[type: number, value: Partial<LabelValue>, holds: boolean]>([
  [LabelValueType.number, { valueint: 0 }, true],
  [LabelValueType.number, { valueint: null }, false],
  [LabelValueType.yesNo, { valuebool: true, valueint: 0 }, true],
  [LabelValueType.yesNo, { valuebool: false, valueint: 0 }, false],
  [LabelValueType.text, { valuestring: '' }, false],
  [LabelValueType.text, { valuestring: '0' }, true],
  [LabelValueType.company, { valuecompany: 4 }, true],
])('a label of the type %i with %o has a value: %s', (tagValueTypeId, value, holds) => {
  expect(holdsValue(label({ tagValueTypeId }), { tagId: 1, ...value })).toBe(holds);
});

test('recognizes changed values, whatever format the server uses for them', () => {
  const stored: LabelValue[] = [
    { tagId: 1, valueint: 0 },
    { tagId: 2, valuebool: 1 },
    { tagId: 3, valuebool: 0, valueint: 0 },
    { tagId: 4, valuedate: '2026-03-08' },
  ];
  const entered: LabelValue[] = [
    { tagId: 2, valuebool: true },
    { tagId: 4, valuedate: '2026-03-08T12:00:00-10:00' },
    { tagId: 5, valuebool: null, valueint: 0 },
  ];
  const held = (values: LabelValue[], tagId: number) =>
    heldText(values.find((value) => value.tagId === tagId) ?? { tagId });
  expect([1, 2, 3, 4, 5].filter((id) => held(stored, id) !== held(entered, id))).toEqual([1, 5]);
});

test('groups with a number as their name come first, and labels are sorted by their order', () => {
  const entry = (tagGroupName: string, tagName: string, order?: number) => label({ tagGroupName, tagName, order });
  const groups = grouped([
    entry('Stay', 'B', 2),
    entry('2019', 'C'),
    entry('Stay', 'A', 1),
    entry('7', 'D'),
    entry('Person', 'E'),
  ]);
  expect(groups.map(({ name, labels }) => [name, labels.map(({ tagName }) => tagName).join('')])).toEqual([
    ['7', 'D'],
    ['2019', 'C'],
    ['Stay', 'AB'],
    ['Person', 'E'],
  ]);
});

test('offers users who can still sign in, and the user who is already chosen', () => {
  const day = (days: number) => DateTime.now().plus({ days }).toISODate();
  const user = (userId: number, activeFlag: number, expiration: string | null) =>
    ({ userId, activeFlag, expiration }) as EmployeeRecord;
  const staff = [
    user(1, 1, null),
    user(2, 0, null),
    user(3, 1, '1899-11-30T00:00:00'),
    user(4, 1, day(-1)),
    user(5, 1, day(0)),
    user(6, 1, day(9)),
  ];
  const ids = (chosen?: number) => choosableUsers(staff, chosen).map(({ userId }) => userId);
  expect(ids()).toEqual([1, 3, 5, 6]);
  expect(ids(4)).toEqual([1, 3, 4, 5, 6]);
});
