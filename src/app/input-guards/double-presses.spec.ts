/*
 * Checks with simulated clicks and a fake request counter that `DoublePresses` blocks a button
 * only while its request runs.
 */
import { TestBed } from '@angular/core/testing';

import { AppServerService } from '../core/requests/app-server.service';
import { DoublePresses } from './double-presses';

it('drops a second click on a button while its request is running, except in elements with `data-unguarded`', () => {
  const server = { submitCount: 0 };
  TestBed.configureTestingModule({ providers: [{ provide: AppServerService, useValue: server }] });
  TestBed.inject(DoublePresses);
  const clicksThatCount = (parent: string) => {
    document.body.innerHTML = `<div ${parent}><button>Pay</button></div>`;
    const button = document.querySelector('button')!;
    let count = 0;
    button.addEventListener('click', () => {
      count += 1;
      server.submitCount += 1;
    });
    // Untrusted clicks with `detail` 0 would be ignored by the guard. With 1 instead of 2, the
    // running request decides, not the double-click rule.
    const click = () => button.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true, detail: 1 }));
    click();
    click();
    // The request is over, so the third click counts again.
    server.submitCount = 0;
    click();
    return count;
  };
  expect(clicksThatCount('')).toBe(2);
  expect(clicksThatCount('data-unguarded')).toBe(3);
});
