/*
 * Checks that the root component stops an Enter that completes a composed word before an input
 * hears it, and lets a plain Enter through.
 */
import { TestBed } from '@angular/core/testing';

import { AppComponent } from './app.component';

test.each([
  ['completes a word', { isComposing: true }, 0],
  ['completes a word in Safari', { keyCode: 229 }, 0],
  ['is meant for the field', {}, 1],
])('only an Enter that completes no word reaches the field: an Enter that %s', (_what, press, heard) => {
  // With this reply the component doesn't import its replacement for field-sizing.
  vi.stubGlobal('CSS', { supports: () => true });
  TestBed.createComponent(AppComponent);
  const listen = vi.fn();
  const field = document.body.appendChild(document.createElement('input'));
  field.addEventListener('keydown', listen);
  field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, ...press }));
  field.remove();
  expect(listen).toHaveBeenCalledTimes(heard);
});
