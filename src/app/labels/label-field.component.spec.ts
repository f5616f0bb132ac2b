/*
 * Plays the part of the form around a date field: it types into the box, collects what the field
 * emits, and passes those values back in as a form would.
 */
import { TestBed } from '@angular/core/testing';

import { LoginService } from '../core/session/login.service';
import { formProviders } from '../shared/fields/form-providers';
import { LabelFieldComponent } from './label-field.component';
import { type Label, type LabelValue, LabelValueType } from './label.model';

test('keeps newly typed text when the form returns an older date late', async () => {
  TestBed.configureTestingModule({
    providers: [formProviders, { provide: LoginService, useValue: { user: {} } }],
  });
  const fixture = TestBed.createComponent(LabelFieldComponent);
  const show = async (value?: LabelValue) => {
    fixture.componentRef.setInput('value', value);
    await fixture.whenStable();
  };
  // `label` is a required input, so it must be set before the first rendering.
  fixture.componentRef.setInput('label', { tagId: 1, tagName: 'Due', tagValueTypeId: LabelValueType.date } as Label);
  await show();
  const box = (fixture.nativeElement as HTMLElement).querySelector('input')!;
  const type = (text: string) => {
    box.value = text;
    box.dispatchEvent(new Event('input'));
  };
  const handedOn: LabelValue[] = [];
  fixture.componentInstance.changed.subscribe((value) => handedOn.push(value));

  type('01/05/20');
  type('01/05/202');
  // The returned value equals the last one that the field reported, so `#show` stops before it
  // overwrites the box.
  await show(handedOn.at(-1));
  expect(box.value).toBe('01/05/202');
  type('01/05/2027');
  await show(handedOn.at(-1));
  expect(handedOn.at(-1)?.valuedate).toMatch('2027-01-05');
  // This date differs from the reported one, so it counts as a change from outside and replaces
  // the text.
  await show({ ...handedOn.at(-1)!, valuedate: '2028-02-03T12:00:00Z' });
  expect(box.value).toBe('02/03/2028');
});
