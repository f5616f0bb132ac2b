/*
 * Runs the additional fields component with a faked server and login, and checks what it reports
 * to its parent and how its groups open. `open` builds the component for one test and records the
 * emissions of both outputs, so a test reads the latest one as the current state. Effects have run
 * once an awaited `set` returns, which is why `set({})` follows direct calls such as `change`.
 */
import { TestBed } from '@angular/core/testing';
import { Preferences } from '@capacitor/preferences';
import { of, Subject } from 'rxjs';

import { AppServerService } from '../core/requests/app-server.service';
import { LoginService } from '../core/session/login.service';
import { AdditionalFieldsComponent } from './additional-fields.component';
import type { Label, LabelValue, ValuedLabel } from './label.model';

const label = (tagId: number, tagName: string, tagGroupName: string, more: Partial<Label> = {}) =>
  ({
    tagId,
    tagName,
    tagGroupName,
    moduleId: [1],
    tagValueTypeId: 2,
    active: 1,
    updateGuestDisplay: 1,
    ...more,
  }) as Label;

/**
 * Label 4 is inactive: it is offered but gets no field. Label 5 is not offered at all, because its
 * `updateGuestDisplay` is 0, so its group Marks doesn't appear.
 */
const labels = [
  label(1, 'Parking Space', 'Stay', { labelViewIds: [8] }),
  label(2, 'Adults', 'Stay', { tagValueTypeId: 3 }),
  label(3, 'Allergies', 'Person'),
  label(4, 'Old Field', 'Person', { active: 0 }),
  label(5, 'Urgent', 'Marks', { updateGuestDisplay: 0 }),
];

async function open(inputs: Record<string, unknown> = {}, storedView: number | null = null, offered = labels) {
  // Must be stored before the component starts, because `ngOnInit` reads this key, which begins
  // with the type.
  await Preferences.set({ key: 'guestLabelView', value: JSON.stringify(storedView) });
  const answers: Record<string, unknown> = { getAllLabelsForCustomer: offered, getFvUiCondition: [] };
  const answer = (path: string) => of(answers[Object.keys(answers).find((name) => path.includes(name)) ?? ''] ?? []);
  const login = { user: { userId: 1, customerId: 1 }, sessionStarted: new Subject(), sessionEnded: new Subject() };
  const views = [{ labelviewId: 8, labelviewname: 'Check-in', moduleIds: [1] }];
  TestBed.configureTestingModule({
    providers: [
      { provide: AppServerService, useValue: { getURL: answer, query: () => of(views) } },
      { provide: LoginService, useValue: login },
    ],
  });
  const fixture = TestBed.createComponent(AdditionalFieldsComponent);
  const editor = fixture.componentInstance;
  const handedOn: ValuedLabel[][] = [];
  const available: number[][] = [];
  // Subscribed before the inputs are set, so that the first emission is recorded too.
  editor.labelChanged.subscribe((list) => handedOn.push(list));
  editor.availableLabels.subscribe((list) => available.push(list));
  const set = async (changes: Record<string, unknown>) => {
    for (const [name, value] of Object.entries(changes)) fixture.componentRef.setInput(name, value);
    await fixture.whenStable();
  };
  await set({ type: 'guest', objLabels: [], ...inputs });
  const values = () => handedOn.at(-1)!.map(({ tagId, valuestring, valueint }) => [tagId, valuestring ?? valueint]);
  return { editor, fixture, set, values, handedOn, available };
}

test('reports the values of all offered labels, also of hidden ones, and the ids of these labels', async () => {
  const objLabels: LabelValue[] = [
    { tagId: 2, valueint: 0 },
    { tagId: 4, valuestring: 'kept' },
    { tagId: 5, valuestring: 'no field' },
  ];
  const { editor, values, available, set } = await open({ objLabels });
  expect(available.at(-1)).toEqual([1, 2, 3, 4]);
  // The 0 of label 2 counts as a value, and label 5 is dropped because it is not offered.
  expect(values()).toEqual([
    [2, 0],
    [4, 'kept'],
  ]);
  editor.change({ tagId: 1, valuestring: 'B 12' });
  await set({});
  expect(values()).toEqual([
    [1, 'B 12'],
    [2, 0],
    [4, 'kept'],
  ]);
  // A list other than the one handed on replaces the user's input.
  await set({ objLabels: [] });
  expect(values()).toEqual([]);
});

test('keeps typed text when the labels are reloaded or the form returns the values, but not for another record', async () => {
  const { editor, values, handedOn, set } = await open({ record: { customerGuestInstanceId: 42 } });
  editor.change({ tagId: 3, valuestring: 'Peanuts' });
  await set({});
  editor.custom.set([...labels]);
  // The very list that was handed on is passed back, so the current values stay. A copy would
  // count as new values and rebuild the map.
  await set({ objLabels: handedOn.at(-1) });
  expect(values()).toEqual([[3, 'Peanuts']]);
  await set({ record: { customerGuestInstanceId: 43 }, objLabels: [] });
  expect(values()).toEqual([]);
});

test('groups expand during a search or with a label view, and collapse after it', async () => {
  const { editor, set } = await open();
  const shown = async () => {
    await set({});
    return [editor.groups().map(({ name }) => name), [...editor.open()]];
  };
  expect(await shown()).toEqual([['Stay', 'Person'], []]);
  editor.search.setValue('ALL');
  expect(await shown()).toEqual([['Person'], ['Person']]);
  // Two groups remain after the search is cleared, so both collapse; a single one would stay open.
  editor.search.setValue('');
  expect(await shown()).toEqual([['Stay', 'Person'], []]);
  editor.chooseView(8);
  expect(await shown()).toEqual([['Stay'], ['Stay']]);
  editor.chooseView(null);
  expect(await shown()).toEqual([['Stay', 'Person'], []]);
  editor.toggle('Person', true);
  // The reload recomputes the groups, but search and view are the same, so the group opened by
  // hand stays open.
  editor.custom.set([...labels]);
  expect(await shown()).toEqual([['Stay', 'Person'], ['Person']]);
});

test('a stored label view that no longer exists hides no labels', async () => {
  // No view has the id 99, so `view` is null and filters nothing.
  const { editor } = await open({}, 99);
  expect(editor.view()).toBeNull();
  expect(editor.groups()).toHaveLength(2);
});

test('reports no values until labels are loaded', async () => {
  const { handedOn, available } = await open({ objLabels: [{ tagId: 3, valuestring: 'Peanuts' }] }, null, []);
  expect([handedOn, available]).toEqual([[], []]);
});
