/*
 * Sends real key events to a handle inside a small page that, like a form, takes its new order
 * from `$event.shown`.
 */
import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { orderParts } from './orderable';

@Component({
  imports: [orderParts],
  template: `
    <ul [appOrderable]="rows()" (moved)="rows.set($event.shown)">
      @for (row of rows(); track row) {
        <li [appOrderRow]="row"><button [appOrderHandle]="row"></button></li>
      }
    </ul>
  `,
})
class RowsPage {
  readonly rows = signal(['Ann', 'Bea', 'Cleo', 'Dora']);
}

it('moves a row by every key, however soon the next one comes', async () => {
  const page = TestBed.createComponent(RowsPage);
  await page.whenStable();
  const handle = page.nativeElement.querySelector('[aria-label="Move Ann"]') as HTMLElement;
  const press = (...keys: string[]) =>
    keys.forEach((key) => handle.dispatchEvent(new KeyboardEvent('keydown', { key })));
  // No rendering happens between these keys, so each must continue from the pending order, not
  // from the input: Ann goes through places 1, 2, 3 and back to 2.
  press('ArrowDown', 'ArrowDown', 'ArrowDown', 'ArrowUp');
  expect(page.componentInstance.rows()).toEqual(['Bea', 'Cleo', 'Ann', 'Dora']);
  await page.whenStable();
  // Home steps by -Infinity, which is limited to place 0.
  press('Home', 'ArrowDown');
  expect(page.componentInstance.rows()).toEqual(['Bea', 'Ann', 'Cleo', 'Dora']);
});
