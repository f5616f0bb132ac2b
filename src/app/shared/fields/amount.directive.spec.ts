/*
 * Types each text into an amount field one character at a time, then checks the box, the control
 * and the error shown. In the table, `refused` stands for an invalid control.
 */
import { TestBed } from '@angular/core/testing';

import { required } from '../forms/controls';
import { TextFieldComponent } from './text-field.component';

test.each([
  ['1.50', 1.5],
  ['$1,200.5', 1200.5],
  ['-20', -20],
  ['1,50', 'refused'],
  ['1,2345', 'refused'],
  ['0,125', 'refused'],
  ['$1,250,000', 1250000],
  ['1e3', 'refused'],
  ['$', 'refused'],
  ['', 'refused'],
])('an amount typed as "%s" is %s', async (text, expected) => {
  const control = required<number>();
  control.setValue(150);
  const fixture = TestBed.createComponent(TextFieldComponent);
  for (const [name, value] of Object.entries({ label: 'Price', type: 'amount', prefix: '$', control }))
    fixture.componentRef.setInput(name, value);
  await fixture.whenStable();
  const box = (fixture.nativeElement as HTMLElement).querySelector('input')!;
  expect(box.value).toBe('150');
  control.markAsDirty();
  // Length 0 empties the box of "150" first. On the way to "1.50" the box holds "1.", which has to
  // stay as typed.
  for (let length = 0; length <= text.length; length++) {
    box.value = text.slice(0, length);
    box.dispatchEvent(new Event('input', { bubbles: true }));
  }
  expect(box.value).toBe(text);
  expect(control.valid ? control.value : 'refused').toBe(expected);
  control.markAllAsTouched();
  await fixture.whenStable();
  const told = (fixture.nativeElement as HTMLElement).querySelector('mat-error')?.textContent.trim();
  expect(told).toBe(control.valid ? undefined : text ? 'Type a number like 1.50' : 'Price is required');

  // A value set by code replaces even a refused text, and the control is valid again.
  control.setValue(7);
  expect([box.value, control.valid]).toEqual(['7', true]);
});
