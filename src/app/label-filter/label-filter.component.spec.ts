/*
 * Tests the filter editor inside a host form, the way a page uses it. The open function renders
 * the host and returns helpers that set controls by name and read back the rows. The editor
 * changes the given filter object and adds its controls to the surrounding form, so the tests
 * mainly check these two.
 */
import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { MatIconTestingModule } from '@angular/material/icon/testing';
import { FormGroup, ReactiveFormsModule } from '@angular/forms';
import { DateTime } from 'luxon';
import { BehaviorSubject } from 'rxjs';

import { UsersService } from '../core/users.service';
import { type Label, LabelValueType as type } from '../labels/label.model';
import { bracketedRows } from './bracketed-rows.model';
import { LabelFilterComponent } from './label-filter.component';
import type { LabelFilter, LabelFilterRow } from './label-filter.model';

const label = (tagId: number, tagName: string, tagValueTypeId: number, more: Partial<Label> = {}) =>
  ({ tagId, tagName, tagValueTypeId, moduleId: [1], ...more }) as Label;

/**
 * Not in alphabetical order and with one inactive entry, so that the sorting and filtering of the
 * choices can be seen.
 */
const choices = [
  { tagvalueId: 21, valuename: 'Leisure', active: 1 },
  { tagvalueId: 22, valuename: 'Business', active: 1 },
  { tagvalueId: 23, valuename: 'Gone', active: 0 },
];
const tags = [
  label(1, 'Purpose', type.list, { values: choices }),
  label(2, 'Adults', type.number, { isguestinstance: 1 }),
  label(3, 'Parking', type.yesNo, { isguestinstance: 1 }),
  label(4, 'VIP', type.yesNo),
  label(5, 'Allergies', type.text),
  label(6, 'Deposit Due', type.date),
];

@Component({
  imports: [LabelFilterComponent, ReactiveFormsModule],
  template: `
    <form [formGroup]="form">
      <label-filter [labelFilter]="filter()" [tags]="tags()" nameSuffix="_x" />
      <button [disabled]="form.invalid">Save</button>
    </form>
  `,
})
class HostComponent {
  /**
   * Starts empty: the rows add their own controls, with names such as tagId_0_x, where 0 is the
   * row and _x the nameSuffix.
   */
  readonly form = new FormGroup({});
  readonly filter = signal<LabelFilter>({});
  readonly tags = signal<Label[]>([]);
}

async function open(labels?: LabelFilterRow[], offered = tags) {
  // The users service is a stub whose list emits an empty array at once, and the icon module
  // spares the test from registering icons.
  TestBed.configureTestingModule({
    imports: [MatIconTestingModule],
    providers: [{ provide: UsersService, useValue: { get: () => undefined, userList: new BehaviorSubject([]) } }],
  });
  const fixture = TestBed.createComponent(HostComponent);
  const host = fixture.componentInstance;
  host.filter.set({ labels });
  host.tags.set(offered);
  await fixture.whenStable();
  const builder = fixture.debugElement.query(
    ({ componentInstance }) => componentInstance instanceof LabelFilterComponent,
  ).componentInstance as LabelFilterComponent;
  const choose = (row: number, changes: Record<string, unknown>) => {
    // Looks up each control only when its turn comes, because setting tagId or valueOperator adds
    // and removes others. So tagId has to come before valueOperator, and that before the value.
    for (const [name, value] of Object.entries(changes)) host.form.get(`${name}_${row}_x`)!.setValue(value as never);
  };
  const controls = () => Object.keys(host.form.controls).filter((name) => name.startsWith('value'));
  const rows = () => host.filter().labels!.map(({ tag: _tag, ...row }) => row);
  return { fixture, host, builder, choose, controls, rows };
}

test('builds a filter with brackets, and changes the given object and the surrounding form', async () => {
  const { host, builder, choose, rows } = await open();
  builder.remove();
  expect(rows()).toEqual([]);
  builder.add();
  expect(host.form.invalid).toBe(true);
  choose(0, { openBracket: 1, tagId: 2 });
  choose(0, { valueOperator: 1, valueint: 1 });
  builder.add();
  choose(1, { tagId: 3, closeBrackets: 1 });
  builder.add();
  choose(2, { connector: 2, negation: 1, tagId: 4 });
  // tagValueTypeId, moduleId and isguestinstance were never chosen here; bind filled them in when
  // the label was set. For VIP isguestinstance is undefined, which toEqual treats as absent.
  expect(rows()).toEqual(bracketedRows(2, 3, 4));
  expect(host.form.valid).toBe(true);
  builder.remove();
  expect([rows().length, 'tagId_2_x' in host.form.controls]).toEqual([2, false]);
});

test('opens the list of labels as soon as they arrive, if it was clicked before', async () => {
  const { fixture, host } = await open([{}], []);
  fixture.nativeElement.querySelector('.label .mat-mdc-select-trigger').click();
  host.tags.set(tags);
  await fixture.whenStable();
  // The options open in an overlay outside the component's element, so the whole document is
  // searched.
  expect(document.querySelectorAll('mat-option')).toHaveLength(tags.length);
});

test('offers the operators and value fields that the label and the operator need', async () => {
  const { builder, choose, controls, rows, host } = await open([
    { tagId: 5, tagValueTypeId: 2, valueOperatorId: 13, valuestring: 'nuts' },
  ]);
  expect(controls()).toEqual(['valueOperator_0_x', 'valuestring_0_x']);
  choose(0, { tagId: 2 });
  // The former operator is removed, because it would apply unseen. The text is kept, in case the user returns to the former
  // label.
  expect(rows()[0]).toMatchObject({ tagId: 2, valuestring: 'nuts' });
  expect(rows()[0]).not.toHaveProperty('valueOperatorId');
  choose(0, { valueOperator: 5 });
  expect(controls()).toEqual(['valueOperator_0_x', 'valueint_0_x', 'valueintmax_0_x']);
  choose(0, { valueOperator: 10 });
  // Operator 10 needs no value, so both required value fields have to leave the form; left empty,
  // they would keep it invalid.
  expect([controls(), host.form.valid]).toEqual([['valueOperator_0_x'], true]);

  choose(0, { tagId: 6, valueOperator: 4 });
  choose(0, { valuedate: DateTime.utc(2026, 3, 5) });
  // The picked day is stored as noon in local time. Months count from 1 in Luxon and from 0 in
  // Date, so 3 and 2 both mean March.
  expect(new Date(rows()[0]!.valuedate!)).toEqual(new Date(2026, 2, 5, 12));
  choose(0, { tagId: 1 });
  expect(
    builder
      .rows()[0]!
      .tag()!
      .values!.map(({ valuename }) => valuename),
  ).toEqual(['Business', 'Leisure']);
  // bind gives the row a copy of the label with the shortened list, so the shared label keeps its
  // three choices.
  expect(tags[0]!.values).toHaveLength(3);
});

test('shows "is empty" for a stored row with `emptycheck`, until another operator is chosen', async () => {
  const { fixture, host, choose, rows } = await open(
    [{ tagId: 2, tagValueTypeId: 3, valueOperatorId: 0, emptycheck: 1 }],
    [],
  );
  expect(rows()[0]!.valueOperatorId).toBe(10);
  // Choosing an operator also deletes emptycheck. Otherwise bind would set the operator back to 10
  // the next time it runs.
  choose(0, { valueOperator: 2 });
  host.tags.set(tags);
  await fixture.whenStable();
  expect(rows()[0]!.valueOperatorId).toBe(2);
});
